/*
 * Turns pointer events of the watched cells into taps and drags. watch() ties a cell to one shared
 * press: held still long enough, it becomes a drag through lift(), and the release ends it through
 * drop(). One press is followed at a time, and item_ tells whether anything is lifted. Who listens
 * to `dropped` decides what the release means.
 */
#include "items/item_drag.h"

#include <glm/geometric.hpp>

#include "core/game_data.h"
#include "engine/base/tree.h"
#include "engine/ui/picture.h"
#include "engine/ui/ui.h"
#include "kit/bag.h"

namespace kv {

constexpr Vec2 GHOST{72, 72};
constexpr float LOWEST = 30;  // of the place for what is thrown away

ItemDrag::ItemDrag() {
    fill_parent();
    ground_ = &make<PushButton>("Выбросить", Task(), Vec2(200, 70), 22.0f);
    ground_->dock({0.5f, 1}, {0, LOWEST});
    ground_->catches = Catch::ignore;
    ghost_ = &make<Picture>(nullptr, GHOST);
    ground_->set_visible(false);
    ghost_->set_visible(false);
}

void ItemDrag::watch(ItemPlace& place) {
    place.input.connect(place, [this, &place](PointerEvent& event) {
        if (!held_ && event.kind == PointerEvent::Kind::down) at_ = pressed_at_ = event.screen;
        if (held_.get() == &place) lost_ = event.cancelled;
    });
    place.down.connect(place, [this, &place] {
        if (!held_) press(place);
    });
    place.dragged.connect(place, [this, &place](PointerEvent& event) {
        if (held_.get() == &place) move(event);
    });
    place.pressed.connect(place, [this, &place] {
        // A tap needs the same object still in the cell and in the bag, and nothing lifted. It has
        // to come before `up`, which lets go of held_.
        if (held_.get() == &place && !dragging() && place.obj() == pressed_ &&
            service<Bag>().find(pressed_))
            tapped.emit(pressed_);
    });
    place.up.connect(place, [this, &place] {
        if (held_.get() != &place) return;
        held_ = nullptr;
        hold_.stop();
        // A cancelled press drops nowhere, whatever the last position was.
        drop(lost_ ? std::nullopt : std::optional(at_));
    });
}

void ItemDrag::press(ItemPlace& place) {
    constexpr double LONG_PRESS = 0.35;
    held_ = &place;
    pressed_ = place.obj();
    // An empty cell is held too, so that other fingers stay shut out, but no timer starts.
    if (!service<Bag>().find(pressed_)) return;
    hold_ = after(LONG_PRESS, [this] {
        // All is checked again, for the cell may have been released, hidden or refilled during the
        // wait.
        if (held_ && held_->held() && held_->shown() && held_->obj() == pressed_)
            lift(pressed_, at_);
    });
}

void ItemDrag::move(const PointerEvent& event) {
    constexpr float SLOP = 14;
    at_ = event.screen;
    if (!dragging()) {
        // A finger that wanders further than this does not mean a long press, so nothing will be
        // lifted.
        if (glm::distance(at_, pressed_at_) > SLOP) hold_.stop();
        return;
    }
    // The picture is 72 high and starts 96 above the finger, so its lower edge stays 24 above it.
    const Vec2 above_the_finger{GHOST.x / 2, GHOST.y / 2 + 60};
    ghost_->set_position(to_local(at_) - above_the_finger);
}

void ItemDrag::lift(std::int32_t obj, Vec2 screen) {
    const ItemRecord* item = service<Bag>().find(obj);
    if (!item) return;
    item_ = obj;
    ghost_->set_texture(service<GameData>().item_icon(item->id));
    ghost_->set_visible(true);
    // What is worn gets no place to be thrown away, and on_ground() is then false.
    ground_->set_visible(!item->equipped);
    // This puts the picture under way at once; item_ must be set by now, or move() would return
    // early.
    move({.screen = screen});
    lifted.emit(*item);
}

void ItemDrag::keep_clear(const Rect& bar) {
    constexpr float GAP = 10;
    const float above = size().y - to_local(bar.at).y + GAP;
    const bool lies_low = above < size().y / 2;
    // On a height of 720 a bar that starts at 640 gives 80 + 10 = 90. One that starts at 100 gives
    // 630, more than half, so the button stays at 30.
    ground_->dock({0.5f, 1}, {0, lies_low ? std::max(above, LOWEST) : LOWEST});
}

bool ItemDrag::on_ground(Vec2 screen) const {
    return ground_->visible() && ground_->screen_rect().contains(screen);
}

void ItemDrag::drop(std::optional<Vec2> screen) {
    if (!dragging()) return;
    const std::int32_t obj = std::exchange(item_, 0);
    // item_ is 0 already, so listeners see no drag, but the button is still visible because
    // on_ground() needs it to answer them.
    dropped.emit(obj, screen);
    ghost_->set_visible(false);
    ground_->set_visible(false);
}

}  // namespace kv
