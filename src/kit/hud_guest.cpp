/*
 * Places its parent control on the screen where the other controls leave room. Signals and a timer
 * lead to `settle`, which gathers the others, keeps the present place if it still holds and
 * otherwise asks `find`; `put` then applies the result. `rect_` is the place without the player's
 * drag, and `dragged_` is the offset from there. Once `dragged_` is not zero, the search is
 * skipped and the wanted place is the base.
 */
#include "kit/hud_guest.h"

#include <algorithm>

#include "core/platform.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "kit/game_window.h"
#include "kit/hud_element.h"
#include "kit/settings_ui.h"

namespace kv {

HudGuest::HudGuest(Vec2 place, Vec2 distance, std::vector<Task> looks)
    : place(place), distance(distance), looks_(std::move(looks)) {}

Control& HudGuest::guest() const { return static_cast<Control&>(*parent()); }

void HudGuest::ready() {
    mark_taken(guest());
    guest().visibility_changed.connect(*this, [this] {
        // Forgetting the place makes the next showing search from the wanted one again.
        rect_.reset();
        settle_();
    });
    guest().resized.connect(*this, [this] { settle_(); });
    guest().ui().size_changed.connect(*this, [this, before = guest().ui().size()]() mutable {
        // Goes on only if the size differs from the last one seen, so that a signal without a
        // change doesn't move the guest.
        if (std::exchange(before, guest().ui().size()) == guest().ui().size()) return;
        rect_.reset();
        settle_();
    });
    // Others can move or appear without a signal to this node, so it looks again four times a
    // second.
    every(0.25, [this] { settle(); });
    settle_();
}

namespace {

float surface(const Control& control) { return control.size().x * control.size().y; }

// A pet's panel finds another place, and so do smaller guests.
bool makes_way(const Control& other, const Control& guest) {
    const auto* mark = other.extra<HudElement>();
    // Strictly smaller, so that of two guests at most one makes way for the other and they don't
    // chase each other around.
    return (mark && mark->id == "pet") ||
           (other.child<HudGuest>() && surface(other) < surface(guest));
}

}  // namespace

void HudGuest::settle() {
    if (!guest().shown()) return;
    const Rect room = service<Platform>().safe_rect();
    const std::vector<const Control*> others = other_parts(guest());
    Others now;
    for (const Control* other : others)
        (makes_way(*other, guest()) ? now.soft : now.firm).push_back(other->screen_rect());
    if (above_windows)
        for (const Node* node : tree().group(GameWindow::GROUP))
            if (const auto& window = static_cast<const GameWindow&>(*node); window.shown())
                now.firm.push_back(window.screen_rect());
    const Vec2 size = guest().measure();
    // With the same size and the same others the place stands, and the timer costs no search.
    if (rect_ && rect_->size == size && now == others_) return;
    others_ = std::move(now);

    // Tests against the firm ones alone, and without the air that `free_place` demands: a guest
    // that has a place leaves it only for a real overlap.
    const auto is_free = [&](const Rect& place) {
        return place.clamped_into(room) == place &&
               std::ranges::none_of(others_.firm, [&](const Rect& o) { return o.overlaps(place); });
    };
    // Keeps the anchor point when the size changes: with `place` 0.5, a width going from 300 to
    // 200 moves the left edge from 100 to 150, and the centre stays at 250.
    if (rect_) rect_ = {rect_->at + (rect_->size - size) * place, size};
    if (dragged_ != Vec2(0))
        rect_ = wanted(room);
    else if (!rect_ || !is_free(*rect_))
        rect_ = find(room);
    put();
}

void HudGuest::put() {
    if (!rect_) return;
    const Control* parent = guest().parent_control();  // a layer has none, and fills the screen
    guest().set_position(parent ? parent->to_local(rect_->at) : rect_->at);
    const Rect dragged = rect_->moved(glm::round(dragged_));
    // `rect_` stays as it is; the drag goes into `shift`, limited to the safe part.
    guest().shift = dragged.clamped_into(service<Platform>().safe_rect()).at - rect_->at;
}

void HudGuest::let_drag(Control& handle, const std::string& id) {
    auto& settings = service<SettingsUi>();
    dragged_ = settings.win_offset(id);
    settings.layout_reset.connect(*this, [this] {
        dragged_ = {0, 0};
        rect_.reset();
        settle_();
    });
    handle.catches = Catch::stop;
    handle.input.connect(*this, [this, id](PointerEvent& event) {
        using Kind = PointerEvent::Kind;
        if (!event.presses()) return;
        const Rect usual = wanted(service<Platform>().safe_rect());
        if (event.kind == Kind::move) {
            // The search may have put the guest away from the wanted place. The first move turns
            // that distance into a drag offset, so it doesn't jump when the base changes to
            // `usual`.
            if (dragged_ == Vec2(0) && rect_) dragged_ = rect_->at - usual.at;
            dragged_ += event.relative;
            rect_ = usual;
            put();
        }
        if (event.kind != Kind::up) return;
        // Keeps what could be shown, not how far the pointer went.
        dragged_ = guest().shift;
        service<SettingsUi>().set_win_offset(id, dragged_);
    });
}

Rect HudGuest::wanted(const Rect& room) const {
    // Turns the distance around at the far edge: 1 for a `place` below 1, -1 for 1. In a room 800
    // wide, a guest of 200 with `place` 1 and distance 10 starts at 600 - 10 = 590.
    const Vec2 size = guest().measure(), inwards = Vec2(1) - 2.0f * glm::floor(place);
    return {room.at + (room.size - size) * place + distance * inwards, size};
}

// Where a target shows is no room, also before there is one, unless there is no other.
Rect HudGuest::find(const Rect& room) const {
    const Sides BESIDE_TARGET{0, 0, 70, 28};  // a menu and effects
    const Control* target = hud_control(*this, "target");
    std::vector<Rect> all = others_.firm, firm = others_.firm;
    all.insert(all.end(), others_.soft.begin(), others_.soft.end());
    // `hud_control` also finds a hidden target, so its place is kept free in advance.
    if (target)
        for (auto* others : {&all, &firm})
            others->push_back(target->screen_rect().grown(BESIDE_TARGET));
    // Each look is tried against all the others before the demands are lowered, first by the soft
    // ones, then by the target: a smaller look is preferred to covering a pet's panel.
    for (const std::vector<Rect>* others :
         std::initializer_list<const std::vector<Rect>*>{&all, &firm, &others_.firm})
        for (std::size_t look = 0; look < std::max<std::size_t>(looks_.size(), 1); ++look) {
            // The look changes the size, so it must be applied before `wanted` measures. The one
            // that finds room stays on.
            if (!looks_.empty()) looks_[look]();
            const Rect usual = wanted(room);
            const bool on_left = usual.centre().x < room.centre().x;
            if (const auto free =
                    free_place(room, usual, on_left, *others, room.size.x + room.size.y))
                return {*free, usual.size};
        }
    // Nothing is free in any look: the wanted place is used all the same, in the last look tried.
    if (!above_windows) return wanted(room).clamped_into(room);
    // Of a window that fills the screen it covers the title.
    if (!looks_.empty()) looks_.front()();
    const Vec2 size = guest().measure();
    return {{room.centre().x - size.x / 2, room.at.y}, size};
}

}  // namespace kv
