#pragma once

#include <vector>

#include "faces/own_effects.h"
#include "kit/lasting_effect.h"
#include "kit/module.h"

namespace kv {

class EffectCard;
class EffectCell;
class EffectRow;
class Hud;
class TargetPanel;
struct AbnormalStatusUpdate;
struct PartySpelled;
struct ShortBuffStatusUpdate;

// What works on the player, beside the own panel, and what harms the target,
// below its panel. A tap enlarges the player's effects, another one tells about one of them.
class Buffs : public Module, public OwnEffectsFace {
public:
    Buffs();

    bool has_effect(int skill) const override;

    void ready() override;

private:
    void take_own(const AbnormalStatusUpdate& news);
    void take_short(const ShortBuffStatusUpdate& news);
    void take_others(const PartySpelled& news);

    void show_own();
    void show_targets();
    void place();
    float free_until(const Rect& place) const;  // x of the screen
    void tick();

    void tap(EffectRow& row, EffectCell& cell);
    void enlarge(bool on);
    void show_card();
    void dispel();
    float side() const;

    std::vector<LastingEffect> buffs_, debuffs_, targets_;
    std::optional<LastingEffect> short_;

    EffectRow &buff_row_, &debuff_row_, &target_row_;
    EffectCard& card_;
    const Hud* hud_ = nullptr;
    TargetPanel* target_ = nullptr;

    bool large_ = false;
    std::int64_t small_at_ = 0;  // ms, as the next ones
    std::int64_t tapped_at_ = 0;
    std::int64_t card_until_ = 0;
    struct {
        EffectRow* row = nullptr;
        int skill = 0;
    } carded_;  // that the card tells about

    Coalesced redraw_own_{*this, &Buffs::show_own};
};

}  // namespace kv
