#pragma once

#include "items/item_place.h"

namespace kv {

class Picture;

// Taps and long presses on the cells of items. What is held is lifted as a picture that follows the
// finger, to the shortcut bar, onto the body, into the bag or away.
class ItemDrag : public Control {
public:
    ItemDrag();

    void watch(ItemPlace& place);
    bool dragging() const { return item_ != 0; }

    Signal<std::int32_t> tapped;  // with the object
    Signal<const ItemRecord&> lifted;
    Signal<std::int32_t, std::optional<Vec2>> dropped;  // there on the screen; none: it was lost

    bool on_ground(Vec2 screen) const;  // where it is thrown away
    void keep_clear(const Rect& bar);   // on the screen: that place comes above it
    void lift(std::int32_t obj, Vec2 screen);
    void drop(std::optional<Vec2> screen);

private:
    void press(ItemPlace& place);
    void move(const PointerEvent& event);

    Ref<ItemPlace> held_;  // by the first finger: others touch nothing meanwhile
    Picture* ghost_;
    Button* ground_;
    bool lost_ = false;         // the press has been cancelled
    std::int32_t pressed_ = 0;  // what lay in the cell when it was pressed
    std::int32_t item_ = 0;     // the lifted one
    Vec2 at_{0, 0};
    Vec2 pressed_at_{0, 0};
    Timer hold_;
};

}  // namespace kv
