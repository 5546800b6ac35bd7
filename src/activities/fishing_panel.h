#pragma once

#include <functional>

#include "activities/fishing_messages.h"
#include "engine/ui/picture.h"
#include "kit/game_window.h"

namespace kv {

class DeedButton;
class PushButton;
class StatBar;

// How the player's fishing goes.
struct FishingState {
    bool fishing = false;
    bool fight = false;       // with a fish on the hook
    double seconds_left = 0;  // of the fight
    int hp = 0, max_hp = 1;   // of the fish; it may recover beyond what it had
    Fish fish;
    bool night_lure = false;
};

// Shows the fish, what it does, and which skill suits that.
class FishingPanel : public GameWindow {
public:
    FishingPanel(const FishingState& state, std::function<void(std::int32_t)> use_skill);

    void show(bool night);
    void show_end(bool caught);
    void show_result(Phrase text, Colour colour);  // for a while
    void set_fish(TexturePtr picture) { picture_->set_texture(std::move(picture)); }

    void ready() override;
    void update(double dt) override;

private:
    void show(PushButton& button, FishingSkill skill, bool on);

    const FishingState& state_;
    Label *time_, *story_, *advice_, *result_;
    StatBar* life_;
    Picture* picture_;
    PushButton *pumping_, *reeling_;
    DeedButton* cancel_;
    Timer result_end_;
    double swaying_ = 0;  // seconds
};

}  // namespace kv
