/*
 * Pins down where the shortcut bar, the belt and the lock button lie, first by exact numbers for
 * single forms, then by a search for overlaps over several screens, menus and forms. The layout is
 * made in steps: the bar is planned from the room, the belt from that bar and the stick, and the
 * lock is placed last with both at hand. The exact numbers are mainly distances from the lower
 * right corner of the screen, so they read as margins. The last test flattens both plans into one
 * list of parts and measures them pair by pair.
 */
#include "skills/bar_plan.h"

#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "skills/big_places.h"

namespace kv {
namespace {

// Only the overlap test walks this list, so a new form gets no check there until it is added.
constexpr BarForm FORMS[]{BarForm::classic, BarForm::arc, BarForm::stripes, BarForm::ring,
                          BarForm::trio};
constexpr Vec2 SCREEN{1280, 720};
constexpr float MENU = 260, TOP = 124;  // where the buttons and the player's panel end
constexpr Rect STICK{{18, 395}, {172, 172}};

// Distances of its corners from the lower right one of the screen, as whole numbers.
std::array<long, 4> from_end(const Rect& rect, Vec2 screen = SCREEN) {
    const Vec2 at = screen - rect.at, end = screen - rect.end();
    return {std::lround(at.x), std::lround(at.y), std::lround(end.x), std::lround(end.y)};
}
using Corners = std::array<long, 4>;

TEST(BarPlan, classic_rows_keep_the_corner) {
    const BarRoom room{SCREEN, MENU};
    const BarPlan bar = plan_bar(BarForm::classic, room);
    EXPECT_EQ(bar.cell, 47);
    EXPECT_EQ(from_end(bar.cells[0].place), (Corners{614, 108, 567, 61}));
    // A row has twelve cells of 47 with gaps of 4, so its last one starts 11 * 51 = 561 to the
    // right of its first: 614 - 561 = 53.
    EXPECT_EQ(from_end(bar.cells[23].place), (Corners{53, 57, 6, 10}));
    EXPECT_EQ(from_end(bar.pagers[1].up), (Corners{728, 57, 688, 10}));
    EXPECT_EQ(from_end(bar.whole), (Corners{728, 108, 6, 10}));
    EXPECT_EQ(from_end(bar.attack), (Corners{86, 192, 6, 112}));
    EXPECT_EQ(from_end(bar.shift), (Corners{62, 254, 6, 198}));
    EXPECT_EQ(from_end(bar.auto_use), (Corners{154, 172, 94, 112}));
    EXPECT_EQ(from_end(lock_place(BarForm::classic, bar, {}, room)), (Corners{728, 152, 688, 112}));

    // With a single row the first cells move down to the lower edge, from 61 to 10, and cell 12
    // keeps its slot in the array with an empty place.
    const BarPlan one = plan_bar(BarForm::classic, {SCREEN, MENU, 1});
    EXPECT_EQ(from_end(one.cells[0].place), (Corners{614, 57, 567, 10}));
    EXPECT_TRUE(one.cells[12].place.empty());
    // The cell does not grow evenly with the screen: widths of 1000, 1280 and 1600 give 44, 47 and
    // 58.
    EXPECT_EQ(plan_bar(BarForm::classic, {{1000, 720}, MENU}).cell, 44);
    EXPECT_EQ(plan_bar(BarForm::classic, {{1600, 720}, MENU}).cell, 58);
}

TEST(BarPlan, round_forms_shrink_below_the_menu) {
    struct {
        BarForm form;
        Corners attack;  // or the largest cell
        long radius;     // of the outer ring
        float scale;     // below a long menu
    } const cases[]{{BarForm::arc, {136, 176, 32, 72}, 229, 0.72f},
                    {BarForm::ring, {136, 176, 32, 72}, 221, 0.8f},
                    {BarForm::trio, {124, 164, 32, 72}, 252, 0.72f}};
    for (const auto& [form, attack, radius, scale] : cases) {
        EXPECT_EQ(fitting_scale(form, {SCREEN, MENU}), 1);
        EXPECT_EQ(fitting_scale(form, {SCREEN, 400}), scale);
        const BarPlan bar = plan_bar(form, {SCREEN, MENU});
        const Rect middle = form == BarForm::trio ? bar.cells[0].place : bar.attack;
        EXPECT_EQ(from_end(middle), attack);
        // The whole starts half a cell to the left of the outermost centre, so taking off cell / 2
        // leaves the distance between two centres.
        EXPECT_EQ(std::lround(middle.centre().x - bar.whole.at.x - bar.cell / 2), radius);
    }
}

TEST(BarPlan, stripes_leave_a_column_to_the_belt) {
    const BarPlan bar = plan_bar(BarForm::stripes, {SCREEN, MENU});
    // Six columns of 70 with gaps of 6: cell 11 ends the second row, 5 * 76 = 380 to the right of
    // cell 0, and stops 239 short of the screen's edge.
    EXPECT_EQ(from_end(bar.cells[0].place), (Corners{689, 156, 619, 86}));
    EXPECT_EQ(from_end(bar.cells[11].place), (Corners{309, 80, 239, 10}));
    EXPECT_EQ(bar.previous.at.y, 510);
    const BeltPlan belt = plan_belt(BarForm::stripes, bar, STICK, TOP, false);
    EXPECT_EQ(from_end(belt.cells[4].place), (Corners{54, 232, 6, 184}));
    EXPECT_TRUE(belt.cells[5].place.empty());
}

// Round ones are as near to each other as their circles.
struct Part {
    Rect place;
    bool round = false;

    float distance_to(const Part& other) const {
        // After this swap a round part, if there is one, is always this one, so the code below
        // needs no case for a rectangle against a circle.
        if (!round && other.round) return other.distance_to(*this);
        const Vec2 here = place.centre();
        const Vec2 there = other.round ? other.place.centre() : other.place.nearest(here);
        // The radius is taken from the width alone, so round parts have to be square. Two circles
        // of 80 with centres 79 apart give -1.
        if (round)
            return glm::distance(here, there) - place.size.x / 2 -
                   (other.round ? other.place.size.x / 2 : 0);
        // Two rectangles get a verdict and not a real gap: -1 fails the limit of -0.5 in the
        // overlap test, 0 passes it.
        return place.overlaps(other.place) ? -1.0f : 0.0f;
    }
};

std::vector<Part> parts_of(const BarPlan& bar, const BeltPlan& belt) {
    const bool round = bar.cells[0].round;
    std::vector<Part> parts{
        {bar.dial, true},  {bar.previous}, {bar.page},        {bar.next},
        {bar.ctrl},        {bar.shift},    {bar.target},      {bar.auto_use, round},
        {belt.dial, true}, {belt.more},    {bar.attack, true}};
    for (const auto& [up, page, down] : bar.pagers)
        parts.insert(parts.end(), {{up}, {page}, {down}});
    for (const BarCell& cell : bar.cells) parts.push_back({cell.place, cell.round});
    for (const BarCell& cell : belt.cells) parts.push_back({cell.place, cell.round});
    std::erase_if(parts, [](const Part& part) { return part.place.empty(); });
    return parts;
}

// On screens of phones, tablets and desktops; the menu is longer where it has more buttons.
TEST(BarPlan, nothing_covers_anything) {
    for (const Vec2 screen : {SCREEN, Vec2(1600, 720), Vec2(1280, 960), Vec2(1024, 576)})
        for (const float menu : {76.0f, MENU})
            for (const BarForm form : FORMS)
                for (const bool all_cells : {false, true}) {
                    const BarRoom room{screen, menu};
                    const BarPlan bar = plan_bar(form, room, fitting_scale(form, room));
                    // The stick keeps its 153 pixels to the lower edge: on a screen 576 high it
                    // moves up by 144, from 395 to 251.
                    const Rect stick = STICK.moved({0, screen.y - SCREEN.y});
                    const BeltPlan belt = plan_belt(form, bar, stick, TOP, all_cells);
                    std::vector<Part> parts = parts_of(bar, belt);
                    parts.push_back({lock_place(form, bar, belt, room)});
                    parts.push_back({stick.shrunk(14), true});  // its ring
                    SCOPED_TRACE(testing::Message()
                                 << "form " << static_cast<int>(form) << " on " << screen.x << " x "
                                 << screen.y << ", menu " << menu << ", all " << all_cells);
                    for (std::size_t i = 0; i < parts.size(); ++i) {
                        const Rect& place = parts[i].place;
                        // Clamping leaves a place alone if it is already inside, so equality means
                        // that nothing sticks out of the screen.
                        EXPECT_EQ(place.clamped_into({{0, 0}, screen}), place);
                        // As k stays below i, a pair is measured once and no part meets itself.
                        // Circles may cut into each other by less than half a pixel.
                        for (std::size_t k = 0; k < i; ++k)
                            EXPECT_GT(parts[i].distance_to(parts[k]), -0.5f)
                                << place.at.x << ", " << place.at.y << " and "
                                << parts[k].place.at.x << ", " << parts[k].place.at.y;
                    }
                }
}

}  // namespace
}  // namespace kv
