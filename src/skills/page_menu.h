#pragma once

#include "engine/ui/control.h"
#include "skills/bar_model.h"

namespace kv {

// Tells which page a row of the bar shows.
class PageDial : public Control {
public:
    PageDial(BarModel& bar, int row);
    bool contains(Vec2 local) const override;
    void draw(Canvas& canvas) override;
    void on_language() override { redraw(); }

private:
    const BarModel& bar_;
    const int row_;
};

// A ring of all pages over the screen. It comes at a press of what shows the page of a row; the
// finger may slide on to another page, or be lifted and tap one.
class PageMenu : public Control {
public:
    explicit PageMenu(BarModel& bar);

    void open_from(Control& sign, int row);  // from now on when it is pressed
    bool classic = true;                     // both rows are alike
    void close() { set_visible(false); }
    Vec2 place_of(int page) const;  // while it is open

    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;

private:
    void open(int row, Vec2 centre);
    void slide(PointerEvent& event);
    int page_at(Vec2 point) const;  // -1: none
    void choose(int page);

    BarModel& bar_;
    int row_ = 0;
    Vec2 centre_{0, 0}, pressed_at_{0, 0};
    int pointed_ = -1;  // page under the finger
};

}  // namespace kv
