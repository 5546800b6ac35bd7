/*
 * Turns the thumb on the screen into running, climbing and taps on the world. On each update the
 * settings are read again if they changed, the stick is set above the chat, and its push goes to
 * the steering as a direction on the ground. Touches on the large zone are handed on to the stick,
 * and a short, still one ends as a tap on the world. ready() has to come before update(), for it
 * makes both the zone and the steering.
 */
#include "hud/joystick.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/hang_watch.h"
#include "core/platform.h"
#include "engine/ui/ui.h"
#include "faces/chat.h"
#include "hud/height_buttons.h"
#include "hud/stick.h"
#include "hud/stick_steering.h"
#include "kit/hud_element.h"
#include "kit/hud_layout.h"
#include "kit/settings_ui.h"
#include "world/entities.h"
#include "world/play_camera.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {

Joystick::Joystick() : stick_(make<Stick>()), height_(make<HeightButtons>()) {}

Joystick::~Joystick() = default;

void Joystick::ready() {
    steering_ = std::make_unique<StickSteering>(service<World>());
    // A child of the parent and not of this module, so hiding the joystick does not hide the zone:
    // read_settings() has to do that as well.
    zone_ = &parent()->make<Control>();
    zone_->move_to(0);
    zone_->catches = Catch::stop;
    zone_->steers = true;
    zone_->input.connect(*this, &Joystick::hear_zone);
    stick_.released.connect(*this, [this] { steering_->release(); });
    mark_hud(stick_, {.id = "joystick"});
    place_above_chat();
    set_updating(true);
}

void Joystick::update(double dt) {
    service<HangWatch>().at(HangWatch::PHASE_JOYSTICK);
    read_settings();
    place_above_chat();
    const World& world = service<World>();
    height_.follow(world, stick_);
    // The settings and the place are kept up to date even while there is no character to steer.
    if (!world.avatar()) return;

    const Vec2 pushed = stick_.value();
    const bool rests = glm::length(pushed) < dead_zone_;
    steering_->climb(height_.step(), rests, dt);
    // Right is forward turned by a quarter on the ground: forward (0, 0, -1) gives right (1, 0,
    // 0). A push up the screen has a negative y, hence the minus below. Normalizing leaves the
    // direction only, so a half push steers like a full one.
    const Vec3 forward = world.view.forward(), right{-forward.z, 0, forward.x};
    steering_->steer(
        rests ? std::nullopt : std::optional(glm::normalize(right * pushed.x - forward * pushed.y)),
        dt);
}

void Joystick::read_settings() {
    constexpr float ZONE_WIDTH = 0.45f, ZONE_TOP = 0.32f;  // of the screen
    const auto& settings = service<SettingsUi>();
    if (std::exchange(seen_rev_, settings.rev()) == settings.rev()) return;
    set_visible(settings.value("joystick").as_bool());
    const std::string kind = settings.value("joy_type").as_text();
    stick_.set_kind(kind == "float"     ? Stick::Kind::floating
                    : kind == "dynamic" ? Stick::Kind::dynamic
                                        : Stick::Kind::fixed);
    // Set in percent: 15 becomes 0.15, 0 is raised to 0.02 and 90 cut to 0.6. The lower bound also
    // keeps a push of no length away from normalize() in update().
    dead_zone_ =
        std::clamp(static_cast<float>(settings.value("joy_dead").as_real()) / 100, 0.02f, 0.6f);
    const float left = settings.value("lefty").as_bool() ? 1 - ZONE_WIDTH : 0;
    zone_->set_anchors({left, ZONE_TOP, left + ZONE_WIDTH, 1});
    zone_->set_visible(visible() && kind != "fixed");
}

void Joystick::place_above_chat() {
    constexpr float LEFT = 18, GAP = 12, USUAL_CHAT = 151, HIGHEST = 150;
    const auto* chat = module<ChatFace>(*this);
    const auto& layout = service<HudLayout>();
    const bool moved = layout.element_values("chat").is_moved();
    const Rect room = service<Platform>().safe_rect();
    // A chat that the player has moved no longer carries the stick, which then stands as if above
    // a usual chat. With a safe bottom of 720 that is 720 - 151 - 12 = 557, less the edge of the
    // stick.
    const float chat_top = chat && !moved ? chat->top() : room.end().y - USUAL_CHAT;
    const float top = chat_top - GAP - Stick::EDGE;
    stick_.set_position({room.at.x + LEFT, top});
    const auto* panel = module<Module>(*this, ChatFace::MODULE);
    const bool pushed =
        panel && panel->is_open() && !moved && !layout.element_values("joystick").is_moved();
    // has_room() measures the stick where it stands, so the position has to be set before this.
    const bool fits = top >= HIGHEST && (!pushed || has_room());
    if (stick_.visible() && !fits) stick_.let_go();  // the finger may lie on the zone
    stick_.set_visible(fits);
}

// An open chat may push it up to other panels. Of a party the first member stays in sight.
bool Joystick::has_room() const {
    constexpr float FIRST_MEMBER = 95;
    const Rect place = stick_.rect();
    for (const char* part : {"hud", "minimap", "menu", "party"}) {
        auto other = hud_rect(*this, part);
        if (!other) continue;
        if (part == std::string_view("party")) other->size.y = FIRST_MEMBER;
        if (as_planned(*this, *other).overlaps(place)) return false;
    }
    return true;
}

void Joystick::hear_zone(PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    constexpr float TAP_PX = 14;
    constexpr int TAP_MS = 350;
    const std::int64_t now = tree().clock().ms();
    // Asked before hear(), which may begin or end the hold: otherwise the lifting of the finger
    // would not count as its own.
    const bool held = stick_.is_held_by(event.pointer);
    stick_.hear(event, true);
    if (!held && stick_.is_held_by(event.pointer)) touch_ = {event.screen, now};
    if (!held) return;
    if (event.kind == Kind::move) touch_.way += glm::length(event.relative);
    // The way is the sum of all moves, so a finger that circles back to where it began makes no
    // tap.
    const bool tap = event.kind == Kind::up && !event.cancelled && touch_.way < TAP_PX &&
                     now - touch_.since_ms < TAP_MS;
    if (!tap) return;
    World& world = service<World>();
    if (service<SettingsUi>().value("tap_move").as_bool())
        world.tap(touch_.from);
    else
        world.entities.targeting.pick(touch_.from);
}

}  // namespace kv
