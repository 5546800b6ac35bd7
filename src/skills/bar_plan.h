#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"

// Where all that a fight is led with stands on the screen, for the right hand. In interface units;
// what has no size is not shown.
namespace kv {

enum class BarForm : std::uint8_t {
    classic,  // one or two rows of twelve cells
    arc,      // round cells in two arcs around the attack
    stripes,  // two rows of six large cells
    ring,     // two half rings around the attack
    trio,     // three large cells in place of the attack, and an arc
};
BarForm bar_form(std::string_view setting);  // "classic", "A" to "D"

struct BarRoom {
    Vec2 screen{0, 0};
    float top = 0;  // where the buttons and the map in the corner above end
    int rows = 2;   // of the classic form
};

struct BarCell {
    Rect place;
    bool round = false;
};

struct BarPlan {
    std::array<BarCell, 24> cells;  // the second half only of the classic form

    struct Pager {
        Rect up, page, down;
    };
    std::array<Pager, 2> pagers;  // of the classic rows
    Rect dial;                    // the same for round forms
    Rect previous, page, next;    // and for stripes

    Rect attack, ctrl, shift, target, auto_use;
    Rect whole;
    float cell = 0;  // edge of the usual ones

    struct Column {
        float x = 0, bottom = 0, cell = 0;
        int cells = 0;
    } column;  // of the belt beside stripes
};
BarPlan plan_bar(BarForm form, const BarRoom& room, float scale = 1);

// The largest scale with which a round form stays below the buttons in the corner, if any does.
float fitting_scale(BarForm form, const BarRoom& room);

// A few cells more, close to the other thumb; the classic form has none. They stay below `top`.
struct BeltPlan {
    std::array<BarCell, 12> cells;
    Rect dial, more;
};
BeltPlan plan_belt(BarForm form, const BarPlan& bar, const Rect& stick, float top, bool all_cells);

std::vector<Rect> shown_parts(const BarPlan& bar, const BeltPlan& belt);

// Of a small button that both leave room for.
Rect lock_place(BarForm form, const BarPlan& bar, const BeltPlan& belt, const BarRoom& room);

}  // namespace kv
