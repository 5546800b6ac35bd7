/*
 * Declares the clan window, which holds the records and hands them to all its tabs.
 */
#pragma once

#include "kit/window_module.h"

namespace kv {

class ClanRecords;
class ClanTab;
class Tabs;

// The player's clan.
class ClanWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "65_clan";

    ClanWindow();
    void ready() override;
    void exit() override;
    void open() override;

private:
    void show_tab(int tab);
    void show_title();
    void redraw();

    ClanRecords& records_;
    Row& crests_;
    std::vector<ClanTab*> tabs_;
    int tab_ = 0;
    // Bit n belongs to tab n; bits gather here until redraw() takes them all at once.
    unsigned outdated_ = 0;  // parts of the records
    Coalesced redraw_{*this, &ClanWindow::redraw};
};

}  // namespace kv
