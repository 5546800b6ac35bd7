/*
 * Works out where the cells and buttons of the shortcut bar stand, in screen units with y growing
 * downwards. It draws nothing and keeps nothing: each plan follows from the form, the room and the
 * scale. plan_bar() lays out the main part at the lower right, and plan_belt() then sets more
 * cells around the stick, for which the striped form needs the column from the first plan.
 * shown_parts() gathers what is really there, and lock_place() uses it to find a free spot.
 * fitting_scale() tries whole plans until one stays below the top of the room.
 */
#include "skills/bar_plan.h"

#include <algorithm>
#include <cmath>
#include <glm/trigonometric.hpp>
#include <span>
#include <vector>

namespace kv {
namespace {

constexpr Vec2 MARGIN{6, 10};       // to the right and below
constexpr float CHAT = 542;         // at the left, that the bar keeps free
constexpr float NARROW_CHAT = 318;  // where there is less room
constexpr float LEAST_CELL = 44, GAP = 6, MODIFIER = 56, AUTO_USE = 60;

Rect square(Vec2 centre, float edge) { return {centre - edge / 2, Vec2(edge)}; }

// The clamp keeps ratios beyond 1 from giving NaN: 1.2 counts as 1 and gives 90 degrees.
float asin_degrees(float ratio) { return glm::degrees(std::asin(std::clamp(ratio, -1.0f, 1.0f))); }
float acos_degrees(float ratio) { return 90 - asin_degrees(ratio); }

// Since y grows downwards, 0 degrees is right, 90 below, 180 left and 270 above. The arcs further
// down rely on this.
Vec2 on_circle(Vec2 centre, float radius, float degrees) {
    const float angle = glm::radians(degrees);
    return centre + radius * Vec2(std::cos(angle), std::sin(angle));
}

// Lines the three up to the left from the lower right corner given: Shift, Ctrl, then the target
// button. Together they are 196 wide, 56 + 6 + 56 + 6 + 72, and the scale does not change them.
void place_modifiers(BarPlan& plan, Vec2 end) {
    constexpr Vec2 TARGET{72, MODIFIER};
    plan.shift = {end - MODIFIER, Vec2(MODIFIER)};
    plan.ctrl = plan.shift.moved({-MODIFIER - GAP, 0});
    plan.target = {plan.ctrl.at - Vec2(TARGET.x + GAP, 0), TARGET};
}

// Stands 8 to the left of the attack button with their lower edges level, so the attack button
// must have its place first.
void place_auto_use(BarPlan& plan) {
    constexpr float BESIDE = 8;
    const Vec2 end{plan.attack.at.x - BESIDE, plan.attack.end().y};
    plan.auto_use = {end - AUTO_USE, Vec2(AUTO_USE)};
}

BarPlan plan_classic(const BarRoom& room) {
    constexpr int IN_ROW = 12;
    constexpr float MOST_CELL = 58, SMALLEST_CELL = 36, CELL_GAP = 4, ATTACK = 80;
    constexpr float ARROW = 40, PAGE = 24, PAGER_GAP = 2, PAGER = 2 * (ARROW + PAGER_GAP) + PAGE;
    const Vec2 end = room.screen - MARGIN;
    const auto cell_beside = [&](float chat, float pager) {
        // Twelve cells have eleven gaps between them, so one gap is added to the room before
        // dividing. On a screen 1280 wide, with the wide chat and the full pager of 108, (1274 -
        // 542 - 108 - 6 + 4) / 12 - 4 is 47.8, which gives cells of 47.
        return std::floor((end.x - chat - pager - GAP + CELL_GAP) / IN_ROW - CELL_GAP);
    };
    BarPlan plan;
    // If the wide chat leaves too little room, the cells stay at 44 and the bar reaches into its
    // strip. Arrows remain as long as such cells fit beside the narrow chat, that is from a screen
    // width of 1010 on. Below that the pager shrinks to 40 and the cells may go down to 36.
    plan.cell = std::clamp(cell_beside(CHAT, PAGER), LEAST_CELL, MOST_CELL);
    // In the end the page's number stands alone, which opens the menu of all pages.
    const bool has_arrows = cell_beside(NARROW_CHAT, PAGER) >= LEAST_CELL;
    if (!has_arrows)
        plan.cell = std::clamp(cell_beside(NARROW_CHAT, ARROW), SMALLEST_CELL, LEAST_CELL);
    const float step = plan.cell + CELL_GAP;
    // The gap after the last cell falls outside the margin, so the last column and the bottom row
    // end exactly at the corner.
    const Vec2 start = end + CELL_GAP - step * Vec2(IN_ROW, room.rows);
    const float pager = start.x - GAP - (has_arrows ? PAGER : ARROW);
    for (int row = 0; row < room.rows; ++row) {
        const float y = start.y + static_cast<float>(row) * step;
        for (int i = 0; i < IN_ROW; ++i)
            plan.cells[row * IN_ROW + i].place = {{start.x + static_cast<float>(i) * step, y},
                                                  Vec2(plan.cell)};
        const Vec2 arrow{ARROW, plan.cell};
        if (has_arrows)
            plan.pagers[row] = {.up = {{pager, y}, arrow},
                                .page = {{pager + ARROW + PAGER_GAP, y}, {PAGE, plan.cell}},
                                .down = {{pager + PAGER - ARROW, y}, arrow}};
        else
            plan.pagers[row].page = {{pager, y}, arrow};
    }
    // Covers the rows and their pagers only. The attack button, the modifiers and the auto-use
    // button stand above it.
    plan.whole = {{pager, start.y}, end - Vec2(pager, start.y)};
    plan.attack = {{end.x - ATTACK, start.y - CELL_GAP - ATTACK}, Vec2(ATTACK)};
    place_modifiers(plan, {end.x, plan.attack.at.y - GAP});
    place_auto_use(plan);
    return plan;
}

BarPlan plan_stripes(const BarRoom& room) {
    constexpr int IN_ROW = 6, ON_BELT = 5;
    constexpr float ATTACK = 104, MOST_CELL = 70, MOST_BELT_CELL = 56, NARROW_GAP = 4, BESIDE = 8;
    constexpr Vec2 ARROW{56, 46}, PAGE{160, 46};
    const Vec2 end = room.screen - MARGIN;
    BarPlan plan;
    place_modifiers(plan, end);
    plan.attack = {{end.x - ATTACK, plan.shift.at.y - GAP - ATTACK}, Vec2(ATTACK)};
    place_auto_use(plan);

    const float left = CHAT - 4, right = plan.auto_use.at.x - BESIDE;
    const auto cell_with = [&](float gap) {
        // Six cells share the room left by five gaps. If that makes them smaller than 44, the gap
        // drops from 6 to 4 before the cell is clamped.
        return std::floor((right - left - (IN_ROW - 1) * gap) / IN_ROW);
    };
    const float gap = cell_with(GAP) < LEAST_CELL ? NARROW_GAP : GAP;
    plan.cell = std::clamp(cell_with(gap), LEAST_CELL, MOST_CELL);
    const float step = plan.cell + gap, width = IN_ROW * step - gap;
    // The rows are centred between the chat and the auto-use button, but must end before that
    // button and before the target button, so the smallest start wins. On a screen 1280 wide the
    // cells are 70 and the row 450, and the candidates are 591, 644 and 622, so it starts at 591.
    // When room is short the rows give way to the left.
    const float middle = (left + right - width) / 2, latest = plan.target.at.x - GAP - width;
    const Vec2 start{std::min({middle, right - width, latest}), end.y + gap - 2 * step};
    for (int i = 0; i < 2 * IN_ROW; ++i)
        plan.cells[i].place = {start + step * Vec2(i % IN_ROW, i / IN_ROW), Vec2(plan.cell)};

    // The page strip is 280 wide around the middle of the rows: an arrow of 56, the page of 160
    // and another arrow, with 4 between them.
    const float centre = start.x + width / 2, above = start.y - BESIDE - ARROW.y;
    plan.previous = {{centre - 140, above}, ARROW};
    plan.page = {{centre - 80, above}, PAGE};
    plan.next = {{centre + 84, above}, ARROW};
    plan.whole = {{start.x, above}, end - Vec2(start.x, above)};

    auto& belt = plan.column;
    belt.bottom = plan.attack.at.y - BESIDE;
    // The column fills the height from 8 above the attack button up to 8 below the room's top. One
    // gap is added because the last cell needs none after it. A height of 338 would hold six cells
    // of 44, is cut to five, and gives 61 for each, which is clamped to 56. At least one cell
    // remains, however low the room.
    const float height = belt.bottom - room.top - BESIDE + GAP;
    belt.cells = std::clamp(static_cast<int>(height / (LEAST_CELL + GAP)), 1, ON_BELT);
    belt.cell = std::clamp(std::floor(height / static_cast<float>(belt.cells) - GAP), LEAST_CELL,
                           MOST_BELT_CELL);
    // This is the middle of the column, whose right edge lies on the margin.
    belt.x = end.x - belt.cell / 2;
    return plan;
}

// --- round forms ---

// Circles of cells around the corner's largest button, as far as they lie on the screen and off the
// modifiers.
class Rings {
public:
    Rings(BarPlan& plan, const BarRoom& room, float scale, float middle)
        : plan_(plan), end_(room.screen - MARGIN) {
        constexpr float INWARDS = 26;
        place_modifiers(plan, end_);
        // Uniting the outer two covers Ctrl between them. The border of 6 keeps cells from
        // touching the modifiers.
        modifiers_ = plan.target.united(plan.shift).grown(GAP);
        // Lifts the large button over the modifiers by one gap. For a button of 104 at scale 1 the
        // centre lies 78 to the left of the corner and 114 above it.
        centre = end_ - middle / 2 - Vec2(INWARDS * scale, MODIFIER + GAP);
    }

    Vec2 centre{0, 0};

    // The smallest one that has room for so many.
    float radius(float least, int count, float cell, float gap) const {
        // Tries wider and wider circles, 2 at a time, until the free arc holds all the steps
        // between the cells. A step is the angle under which a cell and its gap are seen from the
        // centre: 62 + 6 at radius 200 takes 19.6 degrees, so six cells need about 98. If nothing
        // fits, the widest circle is returned all the same.
        constexpr float STEP = 2, MOST = 800;
        for (float radius = least; radius < least + MOST; radius += STEP) {
            const float step = 2 * asin_degrees((cell + gap) / 2 / radius);
            const auto [from, to] = free_arc(radius, cell);
            if (to - from >= step * static_cast<float>(count - 1)) return radius;
        }
        return least + MOST;
    }

    // From below, over the left, to the top.
    std::vector<Vec2> places(float radius, int count, float cell) const {
        // Spreads the places evenly over the whole free arc, so gaps may be wider than asked for.
        // The radius should come from radius() with the same count, or cells could overlap. The
        // count must be at least 2, as it is divided by one less.
        const auto [from, to] = free_arc(radius, cell);
        const float step = (to - from) / static_cast<float>(count - 1);
        std::vector<Vec2> places;
        for (int i = 0; i < count; ++i)
            places.push_back(on_circle(centre, radius, from + step * static_cast<float>(i)));
        return places;
    }

    void put_cells(int first, std::span<const Vec2> places, float edge) {
        for (const Vec2 place : places) plan_.cells[first++] = {square(place, edge), true};
    }
    // Needs the outermost radius, because the far edge of that circle's cells marks the upper left
    // corner of the whole bar.
    void end_with(float radius, float cell) {
        const Vec2 start = centre - radius - cell / 2;
        plan_.whole = {start, end_ - start};
        plan_.cell = std::floor(cell);
    }

private:
    // Finds the first and last angle at which a cell on this circle keeps inside the margins. The
    // room to the corner is measured in radii: 0.5 downwards starts the arc at 150 degrees, 0.5 to
    // the right ends it at 300. The start then climbs degree by degree until the cell is off the
    // modifiers, but gives up at about 200.
    std::pair<float, float> free_arc(float radius, float cell) const {
        constexpr float LEFT = 180, TOP = 270, LATEST = 200;
        const Vec2 room = (end_ - cell / 2 - centre) / radius;
        float from = LEFT - asin_degrees(room.y);
        while (from < LATEST && square(on_circle(centre, radius, from), cell).overlaps(modifiers_))
            ++from;
        return {from, TOP + asin_degrees(room.x)};
    }

    BarPlan& plan_;
    const Vec2 end_;
    Rect modifiers_;
};

// Two circles around the attack button: six cells on the inner one, and on the outer one six more
// between two buttons.
BarPlan plan_arc(const BarRoom& room, float scale) {
    constexpr int INNER = 6, OUTER = 6;
    const float attack = 104 * scale, cell = 62 * scale, gap = GAP * scale;
    BarPlan plan;
    Rings rings(plan, room, scale, attack);
    const float inner = rings.radius(attack / 2 + gap + cell / 2 + 4 * scale, INNER, cell, gap);
    // Asks for two places more than there are cells: the first, at the bottom, goes to the dial
    // and the last, near the top, to the auto-use button. The search begins one cell and gap
    // beyond the inner circle.
    const float outer = rings.radius(inner + cell + gap, OUTER + 2, cell, gap);
    plan.attack = square(rings.centre, attack);
    rings.put_cells(0, rings.places(inner, INNER, cell), cell);
    const std::vector<Vec2> places = rings.places(outer, OUTER + 2, cell);
    plan.dial = square(places.front(), cell);
    rings.put_cells(INNER, std::span(places).subspan(1, OUTER), cell);
    plan.auto_use = square(places.back(), AUTO_USE * scale);
    rings.end_with(outer, cell);
    return plan;
}

// The outer circle holds cells 0 to 6 and the inner one 7 to 11, so here the numbering starts
// outside.
BarPlan plan_ring(const BarRoom& room, float scale) {
    constexpr int OUTER = 7, INNER = 5;
    constexpr float AUTO_USE_AT = 196, DIAL_AT = 248;  // degrees
    const float attack = 104 * scale, cell = 58 * scale, gap = GAP * scale;
    BarPlan plan;
    Rings rings(plan, room, scale, attack);
    // Radius of the small circle right around the attack button, 93 at scale 1. Only the auto-use
    // button and the dial stand on it, at fixed angles to the left and near the top, and the
    // circles of cells begin beyond it.
    const float first = attack / 2 + 12 * scale + cell / 2;
    const float inner = rings.radius(first + cell + gap, INNER, cell, gap);
    const float outer = rings.radius(inner + cell + gap, OUTER, cell, gap);
    plan.attack = square(rings.centre, attack);
    rings.put_cells(0, rings.places(outer, OUTER, cell), cell);
    rings.put_cells(OUTER, rings.places(inner, INNER, cell), cell);
    plan.auto_use = square(on_circle(rings.centre, first, AUTO_USE_AT), AUTO_USE * scale);
    plan.dial = square(on_circle(rings.centre, first, DIAL_AT), cell);
    rings.end_with(outer, cell);
    return plan;
}

// Cells 0 to 2 are large and form a corner: one at the centre, one to its left, one above it. The
// other nine lie on an arc around them.
BarPlan plan_trio(const BarRoom& room, float scale) {
    constexpr int LARGE = 3, ON_ARC = 9;
    constexpr Vec2 DIAL{-1.8f, -0.77f};  // in steps
    const float large = 92 * scale, cell = 54 * scale, gap = GAP * scale, step = large + gap;
    BarPlan plan;
    Rings rings(plan, room, scale, large);
    const Vec2 centre = rings.centre;
    const Vec2 trio[LARGE]{centre, centre - Vec2(step, 0), centre - Vec2(0, step)};
    // The arc must clear the dial, the farthest thing inside it. At scale 1 a step is 98, so the
    // dial is about 192 from the centre and the search starts near 252.
    const float radius =
        rings.radius(std::hypot(DIAL.x, DIAL.y) * step + cell + gap, ON_ARC, cell, gap);
    rings.put_cells(0, trio, large);
    rings.put_cells(LARGE, rings.places(radius, ON_ARC, cell), cell);
    // Fills the corner between the left large cell and the upper one.
    plan.auto_use = square(centre - step, AUTO_USE * scale);
    plan.dial = square(centre + DIAL * step, cell);
    rings.end_with(radius, cell);
    return plan;
}

}  // namespace

BarForm bar_form(std::string_view setting) {
    constexpr std::pair<std::string_view, BarForm> FORMS[]{
        {"A", BarForm::arc}, {"B", BarForm::stripes}, {"C", BarForm::ring}, {"D", BarForm::trio}};
    const auto* form =
        std::ranges::find(FORMS, setting, &std::pair<std::string_view, BarForm>::first);
    // Any setting without an entry in the table means the classic form.
    return form == std::end(FORMS) ? BarForm::classic : form->second;
}

// The scale matters to the round forms only; the other two fit themselves to the room.
BarPlan plan_bar(BarForm form, const BarRoom& room, float scale) {
    switch (form) {
        case BarForm::classic:
            return plan_classic(room);
        case BarForm::stripes:
            return plan_stripes(room);
        case BarForm::arc:
            return plan_arc(room, scale);
        case BarForm::ring:
            return plan_ring(room, scale);
        case BarForm::trio:
            return plan_trio(room, scale);
    }
    return {};
}

// Tries 100, 96 and so on down to 76 percent and takes the first scale whose plan begins at least
// one gap below the room's top. 72 is returned without a trial, so the plan may still reach higher
// then. Counting in whole percent keeps the steps exact.
float fitting_scale(BarForm form, const BarRoom& room) {
    constexpr int LARGEST = 100, LEAST = 72, STEP = 4;  // percent
    for (int percent = LARGEST; percent > LEAST; percent -= STEP) {
        const float scale = static_cast<float>(percent) / 100;
        if (plan_bar(form, room, scale).whole.at.y >= room.top + GAP) return scale;
    }
    return static_cast<float>(LEAST) / 100;
}

// --- the belt ---

namespace {

constexpr int ON_BELT = 5;  // unless all cells show
constexpr float BELT_CELL = 56;

// Sets two buttons of 46: the dial around the first point, the other one shifted from it by the
// way given, which decides whether they stand side by side or one above the other.
void put_belt_buttons(BeltPlan& belt, Vec2 first, Vec2 way) {
    constexpr float BUTTON = 46;
    belt.dial = square(first, BUTTON);
    belt.more = square(first + way, BUTTON);
}

// Two rows above the stick, or else beside it.
BeltPlan whole_belt(const Rect& stick, float top) {
    constexpr int IN_ROW = 6;
    constexpr float CELL = 50, STEP = CELL + GAP, BESIDE = 8;
    // Two rows of 50 with a gap of 6 take 106, and their lower edge ends 8 above the stick. If
    // they would pass the top, they start to the right of the stick instead.
    const float above = stick.at.y - BESIDE - STEP - CELL;
    const Vec2 start = above >= top ? Vec2(stick.at.x, above)
                                    : Vec2(stick.end().x + BESIDE, std::max(stick.at.y, top));
    const Vec2 first = start + CELL / 2;
    BeltPlan belt;
    for (int i = 0; i < 2 * IN_ROW; ++i)
        belt.cells[i].place = square(first + STEP * Vec2(i % IN_ROW, i / IN_ROW), CELL);
    // The buttons form a seventh column, one in each row.
    put_belt_buttons(belt, first + STEP * Vec2(IN_ROW, 0), {0, STEP});
    return belt;
}

BeltPlan belt_row(Vec2 start) {
    constexpr float STEP = BELT_CELL + GAP;
    const Vec2 first = start + BELT_CELL / 2;
    BeltPlan belt;
    for (int i = 0; i < ON_BELT; ++i)
        belt.cells[i].place = square(first + Vec2(static_cast<float>(i) * STEP, 0), BELT_CELL);
    // The fifth cell ends 276 from the middle of the first one. A button of 46 centred at 305
    // begins at 282, again a gap of 6, and 52 is a button and its gap.
    put_belt_buttons(belt, first + Vec2(305, 0), {52, 0});
    return belt;
}

BeltPlan belt_column(const BarPlan::Column& column) {
    const float step = column.cell + GAP;
    // Counts upwards from the bottom, so the last cell ends at the column's lower edge. The
    // buttons stand to the left: 29 is half a button and a gap.
    const float top = column.bottom + GAP - static_cast<float>(column.cells) * step;
    BeltPlan belt;
    for (int i = 0; i < column.cells; ++i)
        belt.cells[i].place = {{column.x - column.cell / 2, top + static_cast<float>(i) * step},
                               Vec2(column.cell)};
    put_belt_buttons(belt, {column.x - column.cell / 2 - 29, top + 23}, {0, 52});
    return belt;
}

constexpr float AROUND = 116;  // radius

BeltPlan belt_around(const Rect& stick) {
    constexpr float LAST = 375;
    const Vec2 centre = stick.centre();
    // The arc starts as far left as a cell can stand without crossing the margin. A stick centred
    // at x = 150 lets it begin at 180 degrees; at x = 92 the ratio is 0.5 and it begins at 240.
    // From there five cells are spread evenly up to 375, which is 15 degrees below the right.
    const float first = 180 + acos_degrees((centre.x - MARGIN.x - BELT_CELL / 2) / AROUND);
    BeltPlan belt;
    for (int i = 0; i < ON_BELT; ++i) {
        const float share = static_cast<float>(i) / (ON_BELT - 1);
        const Vec2 place = on_circle(centre, AROUND, std::lerp(first, LAST, share));
        belt.cells[i] = {square(place, BELT_CELL), true};
    }
    put_belt_buttons(belt, centre + Vec2(175, -26), {0, 52});
    return belt;
}

// In two arcs that are no higher than the stick.
BeltPlan belt_beside(const Rect& stick) {
    constexpr int IN_FIRST = 3;
    constexpr float STEP = 31, NEXT = AROUND + BELT_CELL + GAP, NEXT_STEP = 20.2f;  // degrees
    const Vec2 centre = stick.centre();
    BeltPlan belt;
    for (int i = 0; i < ON_BELT; ++i) {
        // Three cells stand at -31, 0 and 31 degrees, and two on the next circle at -10.1 and
        // 10.1, facing the spaces between them. Both steps set neighbours about 62 apart, a cell
        // and its gap.
        const Vec2 place =
            i < IN_FIRST ? on_circle(centre, AROUND, STEP * static_cast<float>(i - 1))
                         : on_circle(centre, NEXT, NEXT_STEP * (static_cast<float>(i) - 3.5f));
        belt.cells[i] = {square(place, BELT_CELL), true};
    }
    put_belt_buttons(belt, centre + Vec2(NEXT + 57, -26), {0, 52});
    return belt;
}

}  // namespace

BeltPlan plan_belt(BarForm form, const BarPlan& bar, const Rect& stick, float top, bool all_cells) {
    constexpr float ABOVE = 10;
    const Vec2 row = stick.at - Vec2(0, ABOVE + BELT_CELL);
    // The order of these checks matters. The classic form has no belt, and showing all cells
    // overrides the form. The arc form gets a row above the stick if it fits below the top. What
    // is left goes around the stick when a cell at its highest point, 144 above the centre, stays
    // below the top, and beside it otherwise.
    if (form == BarForm::classic) return {};
    if (all_cells) return whole_belt(stick, top);
    if (form == BarForm::stripes) return belt_column(bar.column);
    if (form == BarForm::arc && row.y >= top) return belt_row(row);
    return stick.centre().y - AROUND - BELT_CELL / 2 >= top ? belt_around(stick)
                                                            : belt_beside(stick);
}

// --- what is beside them ---

std::vector<Rect> shown_parts(const BarPlan& bar, const BeltPlan& belt) {
    std::vector<Rect> parts{bar.dial,  bar.previous, bar.page,     bar.next,  bar.attack, bar.ctrl,
                            bar.shift, bar.target,   bar.auto_use, belt.dial, belt.more};
    for (const auto& [up, page, down] : bar.pagers) parts.insert(parts.end(), {up, page, down});
    for (const BarCell& cell : bar.cells) parts.push_back(cell.place);
    for (const BarCell& cell : belt.cells) parts.push_back(cell.place);
    // A form leaves the places it does not use empty. They are dropped here so that nobody has to
    // avoid a button that is not shown.
    std::erase_if(parts, [](const Rect& part) { return part.empty(); });
    return parts;
}

namespace {

// The lower left corner of what stands at the bottom of the right half.
Vec2 before_lowest(const std::vector<Rect>& taken, const BarRoom& room) {
    constexpr float ABOUT = 12;
    Vec2 corner{room.screen.x, 0};
    // First finds the lowest edge of all, then the leftmost part in the right half that ends
    // within 12 of it. With a lowest edge at 710, parts that end at 698 or below count. If there
    // is none, the corner stays at the right edge of the screen.
    for (const Rect& rect : taken) corner.y = std::max(corner.y, rect.end().y);
    for (const Rect& rect : taken)
        if (rect.at.x >= room.screen.x / 2 && rect.end().y >= corner.y - ABOUT)
            corner.x = std::min(corner.x, rect.at.x);
    return corner;
}

}  // namespace

Rect lock_place(BarForm form, const BarPlan& bar, const BeltPlan& belt, const BarRoom& room) {
    constexpr float EDGE = 40, ABOVE = 4, APART = 2;
    const float top = room.top + ABOVE;
    // The way out when no other place is free: the upper left corner of the bar, used without
    // testing whether something stands there.
    const Rect last{{bar.whole.at.x, std::max(bar.whole.at.y, top)}, Vec2(EDGE)};
    // Here the lock stands above the left end of the rows, but not over the chat's strip and not
    // above the top.
    if (form == BarForm::classic)
        return {{std::max(last.at.x, CHAT), std::max(bar.whole.at.y - EDGE - ABOVE, top)},
                Vec2(EDGE)};

    const std::vector<Rect> taken = shown_parts(bar, belt);
    const auto above = [](const Rect& button) {
        return Vec2(button.centre().x - EDGE / 2, button.at.y - EDGE - GAP);
    };
    const float beside = bar.target.at.x - EDGE - GAP;
    // In order of preference, since the first free one wins: next to the modifiers, above them,
    // above the auto-use button, and last the corners of the bar and of what stands lowest.
    const Vec2 places[]{{beside, bar.target.end().y - EDGE},
                        above(bar.ctrl),
                        above(bar.shift),
                        above(bar.target),
                        {beside, above(bar.target).y},
                        above(bar.auto_use),
                        bar.whole.at - Vec2(0, EDGE + GAP),
                        before_lowest(taken, room) - Vec2(EDGE + GAP, EDGE)};
    const Rect allowed{{0, top}, room.screen - Vec2(0, top)};
    for (const Vec2 place : places) {
        const Rect lock{place, Vec2(EDGE)};
        const auto meets = [&](const Rect& other) { return other.grown(APART).overlaps(lock); };
        // Clamping changes a place that sticks out of the screen or above the top, so an unchanged
        // one lies inside. It must also keep 2 away from each shown part.
        if (lock.clamped_into(allowed) == lock && std::ranges::none_of(taken, meets)) return lock;
    }
    return last;
}

}  // namespace kv
