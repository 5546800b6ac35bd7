#pragma once

#include "engine/ui/containers.h"

namespace kv {

// Shows a part of its content, which is as wide as the area, or as high where it scrolls across.
// Its bars have a place of their own, which the content takes while there is nothing to scroll.
class ScrollArea : public Container {
public:
    enum class Axes : std::uint8_t { horizontal = 1, vertical, both };
    explicit ScrollArea(Axes axes = Axes::vertical);

    // In whole units; a new layout keeps it as far as the content reaches.
    Vec2 offset() const { return offset_; }
    Vec2 greatest_offset() const { return content_ - view().size; }
    Rect visible_part() const { return {offset_, view().size}; }  // of the content

    bool scroll_to(Vec2 offset);  // whether anything moved
    bool scroll_by(Vec2 way);     // fractions wait for the next call; false at the end
    // After the next layout, so that content which was just made counts.
    void show_child(const Control& child);
    void show(const Rect& part);  // of the content
    void to_end();

    bool follows_end = false;  // where it stands there, it stays there
    bool drags = true;         // the content follows a quick drag
    Signal<> scrolled;         // by the player or the program
    Signal<> drag_started, drag_ended;

    Widget widget() const override { return Widget::scroll_area; }
    Rect view() const override { return {{0, 0}, size() - bars_}; }
    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;
    void on_hover(bool inside) override;
    bool keeps_drag(Vec2) const override { return held_bar_ != NONE; }

protected:
    float content_width() override;
    float content_height(float width) override;
    void arrange() override;

private:
    static constexpr int NONE = -1;  // an axis is an index into a vector

    bool scrolls(int axis) const { return static_cast<int>(axes_) >> axis & 1; }
    float bar_room(int axis) const;  // with the gap that keeps it off the content
    Rect bar(int axis) const;
    Rect grabber(int axis) const;
    int bar_at(Vec2 point) const;
    bool grab_bar(const PointerEvent& event);
    void drag_bar(Vec2 point);
    void light_bar(int axis);
    Vec2 content_in(Vec2 room);
    void place_content();
    bool near_end() const { return offset_.y >= greatest_offset().y - 2; }

    Axes axes_;
    Vec2 bars_{0, 0};  // widths of the bars at the right and at the bottom
    Vec2 content_{0, 0}, offset_{0, 0};
    Vec2 rest_{0, 0};  // of a unit, to be scrolled yet
    bool at_end_ = true;
    int lit_bar_ = NONE, held_bar_ = NONE;
    int holder_ = 0;  // the pointer that holds it
    float grip_ = 0;  // where on the grabber
};

}  // namespace kv
