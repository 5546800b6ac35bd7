#pragma once

#include "engine/base/node.h"
#include "engine/ui/phrase.h"
#include "kit/palette.h"
#include "trade/craft_recipe.h"

namespace kv {

struct CraftAnswer;
struct MessageNumber;
struct UserInfo;

// Has the server make things from the player's recipes: one, or a series, which waits for mana when
// it runs short. Tells how it goes.
class Crafting : public Node {
public:
    void ready() override;

    Signal<const Phrase&, Colour> told;
    Signal<> changed;  // what the player can do now

    void make_one(std::int32_t recipe);
    void make_series(std::int32_t recipe, std::int64_t count);
    void stop(const Phrase& why, Colour colour = DIM);  // the series

    bool busy() const { return awaited_ != 0; }
    bool in_series() const { return series_.recipe != 0; }

    bool has_mana_for(const CraftRecipe& recipe) const;

private:
    void take_answer(const CraftAnswer& answer);
    void take_message(const MessageNumber& message);
    void request(std::int32_t recipe, double longest_wait);
    void end_wait();
    void no_answer();

    void next();   // of the series
    void go_on();  // as soon as there is enough for it
    void count(bool made);
    void wait_for_mana(const CraftRecipe& recipe);
    std::string summary() const;
    const UserInfo& own() const;  // the player

    std::int32_t awaited_ = 0;  // recipe whose result the server owes
    bool failed_ = false;       // and has announced as a failure
    Timer waiting_, pause_;

    struct Series {
        std::int32_t recipe = 0;
        std::int64_t wanted = 0, tries = 0, made = 0;
        bool waits_for_mana = false;
    } series_;
};

}  // namespace kv
