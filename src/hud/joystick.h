#pragma once

#include <memory>

#include "kit/module.h"

namespace kv {

class HeightButtons;
class Stick;
class StickSteering;

// The stick with which the player runs, in the corner above the chat, and
// perhaps a large zone where it comes to the finger.
class Joystick : public Module {
public:
    static constexpr std::string_view MODULE = "15_joystick";

    Joystick();
    ~Joystick() override;

    const Stick& stick() const { return stick_; }

    void ready() override;
    void update(double dt) override;

private:
    void read_settings();
    void place_above_chat();
    bool has_room() const;
    void hear_zone(PointerEvent& event);

    Control* zone_ = nullptr;  // behind the whole HUD: it takes only what nobody else wants
    Stick& stick_;
    HeightButtons& height_;
    std::unique_ptr<StickSteering> steering_;
    float dead_zone_ = 0;
    int seen_rev_ = -1;  // of the settings

    // A short touch on the zone is a tap on the world below.
    struct Touch {
        Vec2 from{0, 0};
        std::int64_t since_ms = 0;
        float way = 0;
    } touch_;
};

}  // namespace kv
