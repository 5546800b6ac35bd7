/*
 * Declares the module that holds the state of the player's fishing and joins the button, the gear
 * window and the panel of the fight. Other code can open or close the gear window, ask how the
 * fishing stands and send skills through it.
 */
#pragma once

#include "activities/fishing_gear.h"
#include "activities/fishing_panel.h"
#include "faces/fishing.h"
#include "kit/module.h"
#include "net/world_messages.h"

namespace kv {

class SlotButton;
struct TeleportNotice;

// The player's own fishing, and below it `Anglers`, who show everybody's.
class Fishing : public Module, public FishingFace {
public:
    Fishing();

    // Open and closed refer to the gear window alone; the panel of the fight doesn't count.
    bool is_open() const override { return gear_.visible(); }
    void close() override { gear_.set_visible(false); }
    void toggle() override;

    const FishingState& state() const { return state_; }
    bool is_fishing() const override { return state_.fishing; }
    void use_skill(std::int32_t skill);
    bool wears_rod() const;
    // Depends on the game's time as well as on the fish, so the answer can change when night
    // falls.
    std::int32_t recommended() const { return state_.fish.weakness(night()); }

    void ready() override;
    void update(double dt) override;

private:
    bool night() const;
    bool is_own(std::int32_t obj) const;
    void cast();
    void show_panel();
    void offer_gear();

    void take_time(const ClientSetTime& time);
    void take_start(const FishingStart& start);
    void take_bite(const FishingFightStart& bite);
    void take_fight(const FishingFightUpdate& fight);
    void take_end(const FishingEnd& end);
    void take_teleport(const TeleportNotice& notice);
    void take_death(const Die& death);
    void stop(std::int32_t obj);  // if it is the player

    // Stands before panel_, which is given it during construction.
    FishingState state_;
    // Empty until the first message about the time, and night() is false till then.
    std::optional<int> minutes_;      // of the game's day, as the server has told
    std::int64_t minutes_at_ms_ = 0;  // when
    FishingPanel& panel_;
    FishingGear& gear_;
    SlotButton& rod_;
};

}  // namespace kv
