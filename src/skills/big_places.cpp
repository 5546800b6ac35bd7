/*
 * Picks free spots for large buttons by trying candidates in order of preference and keeping the
 * first that fit. A pattern close to the bar comes first, rings or rows by its form; then a fine
 * grid over the whole area, nearest first, outside the middle strip of the screen and at last
 * inside it. Every spot taken joins the obstacles, so later candidates keep clear of it.
 */
#include "skills/big_places.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>

namespace kv {
namespace {

constexpr float GAP = 12, STEP = BIG_BUTTON + GAP, HALF = BIG_BUTTON / 2;
constexpr Vec2 MARGIN{6, 10};  // to the right and below

Rect button_at(Vec2 centre) { return {centre - HALF, Vec2(BIG_BUTTON)}; }

// On rings around a round bar, from below over the left to the top.
std::vector<Vec2> around(const BarPlan& bar, Vec2 centre, float middle) {
    constexpr int RINGS = 5;
    // y grows downwards: 90 is straight below the centre, 180 to the left, 270 above it.
    constexpr float FROM = 90, TO = 290;  // degrees
    float radius = 0;
    // The outermost edge of the parts in the right half counts: 150 away and 60 wide reaches 180,
    // so the first ring runs at 180 + 12 + 48 = 240.
    for (const Rect& part : shown_parts(bar, {}))
        if (part.centre().x >= middle)
            radius = std::max(radius, glm::distance(centre, part.centre()) + part.size.x / 2);
    radius += GAP + HALF;
    std::vector<Vec2> places;
    for (int ring = 0; ring < RINGS; ++ring, radius += STEP) {
        // The angle whose chord is STEP, so neighbours stand 108 apart: at radius 240 about 26
        // degrees, which gives 8 places.
        const float step = 2 * glm::degrees(std::asin(std::min(STEP / 2 / radius, 1.0f)));
        for (float angle = FROM; angle <= TO; angle += step)
            places.push_back(centre + radius * Vec2(std::cos(glm::radians(angle)),
                                                    std::sin(glm::radians(angle))));
    }
    return places;
}

// In rows above a straight bar, from the right.
std::vector<Vec2> above(const BarPlan& bar, const BarRoom& room) {
    constexpr int ROWS = 5, IN_ROW = 8;
    const Vec2 first{room.screen.x - MARGIN.x - HALF, bar.whole.at.y - GAP - HALF};
    std::vector<Vec2> places;
    // Place 9 is in column 1 of row 1: 108 to the left of the first and 108 above it.
    for (int i = 0; i < ROWS * IN_ROW; ++i)
        places.push_back(first - STEP * Vec2(i % IN_ROW, i / IN_ROW));
    return places;
}

std::vector<Vec2> anywhere(const Rect& area, Vec2 near) {
    std::vector<Vec2> places;
    for (float y = area.end().y - HALF; y > area.at.y; y -= STEP / 2)
        for (float x = area.end().x - HALF; x > area.at.x; x -= STEP / 2) places.emplace_back(x, y);
    std::ranges::stable_sort(places, {}, [&](Vec2 place) { return glm::distance(place, near); });
    return places;
}

}  // namespace

std::vector<Vec2> find_big_places(const BarPlan& bar, const BarRoom& room, std::vector<Rect> hud,
                                  const std::vector<Vec2>& standing, std::size_t more) {
    constexpr float APART = 6, HIGHEST = 0.3f, BELOW = 8;
    constexpr float MIDDLE = 340;
    constexpr Vec2 USUAL_CENTRE{52, 56};
    const Vec2 screen = room.screen;
    // At a height of 720 with room.top 150: max(150, 216) + 8 = 224.
    const float top = std::max(room.top, HIGHEST * screen.y) + BELOW;
    const Rect area{{MARGIN.x, top}, {screen.x - 2 * MARGIN.x, screen.y - MARGIN.y - top}};
    const Rect middle{{(screen.x - MIDDLE) / 2, 0}, {MIDDLE, screen.y}};
    const Vec2 centre = bar.attack.empty() ? screen - USUAL_CENTRE : bar.attack.centre();

    hud.push_back({{0, screen.y - 170}, {632, 170}});  // the chat
    for (const Vec2 place : standing) hud.push_back(button_at(place));

    std::vector<Vec2> found;
    const auto search = [&](const std::vector<Vec2>& places, bool in_middle) {
        for (const Vec2 place : places) {
            if (found.size() == more) return;
            const Rect button = button_at(place);
            if (button.clamped_into(area) != button) continue;
            if (!in_middle && button.overlaps(middle)) continue;
            if (std::ranges::any_of(
                    hud, [&](const Rect& part) { return part.grown(APART).overlaps(button); }))
                continue;
            found.push_back(place);
            hud.push_back(button);
        }
    };
    search(bar.cells[0].round ? around(bar, centre, screen.x / 2) : above(bar, room), false);
    const std::vector<Vec2> rest = anywhere(area, centre);
    search(rest, false);
    // Spots found before are obstacles by now, so the same list can be gone through again.
    search(rest, true);
    return found;
}

}  // namespace kv
