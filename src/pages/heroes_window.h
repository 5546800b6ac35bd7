/*
 * Declares the window of heroes, which fills and opens itself when their list arrives.
 */
#pragma once

#include <vector>

#include "kit/window_module.h"

namespace kv {

class List;
struct Hero;
struct HeroList;

// Opens when the server names the heroes.
class HeroesWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "53_heroes";

    HeroesWindow();
    ~HeroesWindow() override;
    void ready() override;

private:
    void take_heroes(const HeroList& list);
    void show_again();
    void add_row(const Hero& hero);

    Label& count_;
    List& list_;
    // An own copy, for the rows are made from it again when a crest arrives.
    std::vector<Hero> heroes_;
    Coalesced show_again_{*this, &HeroesWindow::show_again};
};

}  // namespace kv
