#pragma once

#include "engine/base/space.h"
#include "engine/platform/events.h"
#include "faces/auto_target.h"
#include "faces/hud_editor.h"
#include "kit/module.h"

namespace kv {

class HudEditor;
class World;

// Turns the camera, chooses targets and arranges the HUD as the player wants
// it.
class Controls : public Module, public AutoTargetFace, public HudEditorFace {
public:
    using AutoTargetFace::MODULE;

    void enter_edit() override;
    void edit_element(const std::string& id) override;
    bool is_open() const override;
    bool stays_in_front() const override { return is_open(); }
    void close() override;

    bool auto_target() override;

    void ready() override;
    void update(double dt) override;

private:
    void hear_drag(Event& event);
    void follow_camera(World& world, double dt);
    void vibrate(const Control& button);
    void leave_edit();

    std::int64_t dragged_at_ = 0;     // ms: the camera, by the player
    std::optional<Vec3> last_place_;  // of the character

    bool can_vibrate_ = true;

    Ref<HudEditor> editor_;
    std::vector<Ref<Control>> put_away_;  // windows, while it is open
};

}  // namespace kv
