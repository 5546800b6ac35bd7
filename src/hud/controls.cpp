/*
 * Follows the running character with the camera, picks targets on request, opens the editor of the
 * HUD and lets buttons vibrate. Each update caps the camera's distance and may turn it a little,
 * unless the player has dragged it shortly before; hear_drag notes the time of that. While the
 * editor is open, the game's windows are hidden by an overlay, and leave_edit lifts it again when
 * the editor reports that it is closed.
 */
#include "hud/controls.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/hang_watch.h"
#include "core/platform.h"
#include "engine/base/log.h"
#include "engine/platform/process.h"
#include "engine/ui/button.h"
#include "engine/ui/ui.h"
#include "hud/hud_editor.h"
#include "hud/joystick.h"
#include "hud/stick.h"
#include "kit/game_window.h"
#include "kit/settings_ui.h"
#include "net/input_modifiers.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "world/entities.h"
#include "world/play_camera.h"
#include "world/target_search.h"
#include "world/targeting.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {

void Controls::ready() {
    // The camera is turned by how far the character has come since the last frame, so his move in
    // this frame has to be done first.
    constexpr int AFTER_ALL_OTHERS = 100;
    set_updating(true);
    set_update_priority(AFTER_ALL_OTHERS);
    ui().input.listen_unhandled(*this, [this](Event& event) { hear_drag(event); });
    ui().button_down.connect(*this, [this](Button& button) { vibrate(button); });
}

void Controls::update(double dt) {
    service<HangWatch>().at(HangWatch::PHASE_CONTROLS);
    World& world = service<World>();
    if (world.avatar()) follow_camera(world, dt);
}

// --- the editor of the HUD ---

void Controls::enter_edit() {
    if (editor_) return;
    // Their modules may open and close them meanwhile.
    for (Node* node : tree().group(GameWindow::GROUP)) {
        auto& window = static_cast<Control&>(*node);
        // The overlay hides a window without changing its own state, so what its module does to it
        // still holds afterwards.
        window.set_overlay({.hidden = true});
        put_away_.emplace_back(window);
    }
    editor_ = make<HudEditor>(service<HudLayout>(), service<Files>());
    lift_module(*this);
    editor_->closed.connect(*this, &Controls::leave_edit);
}

void Controls::edit_element(const std::string& id) {
    if (editor_) editor_->select(id);
}

bool Controls::is_open() const { return editor_.get() != nullptr; }

void Controls::close() {
    if (editor_) editor_->cancel();
}

void Controls::leave_edit() {
    editor_->free();
    editor_ = {};
    lower_module(*this);
    // The list is emptied before the walk, and a window that was freed meanwhile has left an empty
    // reference.
    for (const Ref<Control>& window : std::exchange(put_away_, {}))
        if (window) window->set_overlay({});
}

// --- the camera ---

// Comes before the camera itself, which turns by what is left in the event.
void Controls::hear_drag(Event& event) {
    auto* pointer = std::get_if<PointerEvent>(&event);
    if (!pointer || pointer->kind != PointerEvent::Kind::move) return;
    // With a second finger down the move is no plain turn and is left as it is. The right button
    // counts in any case.
    const bool only_finger = pointer->presses() && service<World>().view.touches().size() <= 1;
    if (!only_finger && pointer->pointer != PointerEvent::RIGHT) return;
    dragged_at_ = tree().clock().ms();
    const auto& settings = service<SettingsUi>();
    if (settings.value("cam_inv_x").as_bool()) pointer->relative.x *= -1;
    if (settings.value("cam_inv_y").as_bool()) pointer->relative.y *= -1;
}

// Swings it behind the running character.
void Controls::follow_camera(World& world, double dt) {
    constexpr int AFTER_DRAG_MS = 1200;
    constexpr float SLOWEST = 0.4f, FASTEST = 30;  // beyond, he has been moved otherwise
    constexpr float SIDEWAYS = 0.35f;
    constexpr float TOWARDS = glm::radians(120.0f);
    const auto& settings = service<SettingsUi>();
    PlayCamera& view = world.view;
    // Stands before all the returns, so the limit also holds when the camera does not follow.
    view.distance =
        std::min(view.distance, static_cast<float>(settings.value("cam_max").as_real()));

    const Vec3 place = world.entities.own.at();
    // In the first frame there is no last place, so the way is zero and the speed check below ends
    // it. The place is stored before any return; otherwise the first step after a pause would be
    // one long jump.
    const Vec3 way = place - std::exchange(last_place_, place).value_or(place);
    const std::string pace = settings.value("cam_auto").as_text();
    // Any other setting gives 0, which turns the following off.
    const float rate = pace == "slow" ? 1.2f : pace == "fast" ? 3.0f : 0.0f;
    if (rate == 0 || dt <= 0 || world.walker.looks_on() ||
        tree().clock().ms() - dragged_at_ < AFTER_DRAG_MS)
        return;
    // Height does not count. A way of 0.1 in 0.02 s is a speed of 5 and is followed; a jump of 10
    // in the same time gives 500 and is not.
    const float speed = glm::length(Vec2(way.x, way.z)) / static_cast<float>(dt);
    if (speed < SLOWEST || speed > FASTEST) return;
    const float turn = turn_between(view.yaw, PlayCamera::yaw_along(way));
    const auto* joystick = module<Joystick>(*this);
    // A character who runs more or less towards the camera is not followed, nor one who is steered
    // well to the side.
    if (std::abs(turn) > TOWARDS || (joystick && std::abs(joystick->stick().value().x) > SIDEWAYS))
        return;
    // Takes a share of the remaining turn that does not depend on the frame rate: at rate 3 and
    // 0.016 s about 4.7%, and two half steps come to the same as a whole one.
    view.yaw += turn * (1 - std::exp(-static_cast<float>(dt) * rate));
}

// --- targets ---

bool Controls::auto_target() {
    World& world = service<World>();
    const auto& settings = service<SettingsUi>();
    // 0 stands both for a setting that is off and for nobody found.
    const std::int32_t found = settings.value("auto_target").as_bool() ? nearest_target(world) : 0;
    if (found == 0) return false;
    world.entities.targeting.choose(found);
    if (settings.value("tgt_filter").as_text() != "party") world.entities.targeting.attack();
    return true;
}

// --- buttons ---

void Controls::vibrate(const Control& button) {
    constexpr int MS = 14;
    if (!can_vibrate_ || !button.is_below(*parent()) || !service<Platform>().is_mobile() ||
        !service<SettingsUi>().value("vibrate").as_bool())
        return;
    can_vibrate_ = service<Process>().vibrate(MS);
    // Logged just once, since the cleared flag ends all later calls before they try.
    if (!can_vibrate_)
        log::print("[controls] вибрация кнопок выключена: в APK нет разрешения VIBRATE");
}

}  // namespace kv
