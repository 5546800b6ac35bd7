/*
 * Draws small icons from strokes, arcs and discs, with no image files. LineIcon::draw() handles
 * the plain line and the title ornaments itself, since these use the full width; other kinds go to
 * draw_icon() with a Pen. The Pen maps coordinates from 0 to 1 onto a centred square, so one set
 * of numbers serves every size. set() swaps the kind and colour and asks for a redraw.
 */
#include "login/line_icon.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <numbers>

namespace kv {
namespace {

constexpr float PI = std::numbers::pi_v<float>;

// Draws in a square whose sides are 1 long.
class Pen {
public:
    // The shorter side of the area decides the size, and the square is centred along the longer
    // one. Strokes are 8.5% of the side but at least 2 thick: a side of 24 gives 2.04, while 20
    // would give 1.7 and is raised to 2.
    Pen(Canvas& canvas, const Rect& area, Colour colour)
        : canvas_(canvas),
          side_(std::min(area.size.x, area.size.y)),
          start_(area.centre() - side_ / 2),
          width_(std::max(2.0f, 0.085f * side_)),
          colour_(colour) {}

    void line(std::initializer_list<Vec2> points) {
        std::vector<Vec2> placed;
        for (const Vec2 point : points) placed.push_back(at(point));
        canvas_.line(placed, colour_, width_);
    }
    // Angles run from the right and, with y growing downwards, through the bottom: 0 to 1 is the
    // lower half and 1 to 2 the upper one.
    void arc(Vec2 centre, float radius, float from, float to) {  // in half turns
        canvas_.arc(at(centre), radius * side_, from * PI, to * PI, colour_, width_);
    }
    void ring(Vec2 centre, float radius) { arc(centre, radius, 0, 2); }
    void disc(Vec2 centre, float radius, float alpha = 1) {
        canvas_.disc(at(centre), radius * side_, colour_.with_alpha(colour_.a * alpha));
    }
    // Moves by a share of the side, not by interface units, so offsets scale with the icon.
    void move(Vec2 by) { start_ += by * side_; }
    void fade(float alpha) { colour_.a *= alpha; }

private:
    Vec2 at(Vec2 point) const { return start_ + point * side_; }

    Canvas& canvas_;
    float side_;
    Vec2 start_;
    float width_;
    Colour colour_;
};

void draw_user(Pen& pen) {
    pen.ring({0.5f, 0.3f}, 0.17f);
    pen.arc({0.5f, 0.88f}, 0.33f, 1, 2);
}

// The pen is taken by value and copied once more, so the shift and the fade of the figure behind
// touch neither the front one nor the caller's pen. The faded figure is drawn first and lies
// underneath.
void draw_users(Pen pen) {
    Pen behind = pen;
    behind.move({0.2f, -0.04f});
    behind.fade(0.5f);
    draw_user(behind);
    pen.move({-0.12f, 0.02f});
    draw_user(pen);
}

void draw_lock(Pen& pen) {
    // The outline runs a little past its starting height, from 0.45 up to 0.42, so that the corner
    // closes.
    pen.line({{0.2f, 0.45f}, {0.8f, 0.45f}, {0.8f, 0.88f}, {0.2f, 0.88f}, {0.2f, 0.42f}});
    pen.arc({0.5f, 0.42f}, 0.2f, 1, 2);
    pen.disc({0.5f, 0.66f}, 0.07f);
}

// Two flat arcs of radius 0.5, with centres 0.28 below and above the middle, form the lids. The
// upper one peaks at 0.78 - 0.5 = 0.28, the lower one ends at 0.72, and they nearly meet at the
// sides around x = 0.08.
void draw_eye(Pen& pen) {
    pen.arc({0.5f, 0.78f}, 0.5f, 1.18f, 1.82f);
    pen.arc({0.5f, 0.22f}, 0.5f, 0.18f, 0.82f);
    pen.disc({0.5f, 0.5f}, 0.12f);
}

void draw_trash(Pen& pen) {
    pen.line({{0.14f, 0.27f}, {0.86f, 0.27f}});
    pen.line({{0.38f, 0.27f}, {0.38f, 0.14f}, {0.62f, 0.14f}, {0.62f, 0.27f}});
    pen.line({{0.24f, 0.27f}, {0.29f, 0.88f}, {0.71f, 0.88f}, {0.76f, 0.27f}});
    pen.line({{0.5f, 0.42f}, {0.5f, 0.72f}});
}

void draw_door(Pen& pen) {
    pen.line({{0.54f, 0.12f}, {0.16f, 0.12f}, {0.16f, 0.88f}, {0.54f, 0.88f}});
    pen.line({{0.4f, 0.5f}, {0.88f, 0.5f}});
    pen.line({{0.72f, 0.33f}, {0.89f, 0.5f}, {0.72f, 0.67f}});
}

void draw_refresh(Pen& pen) {
    // The arc starts at 0.5 + 0.34 * cos(45°) = 0.74 across and 0.26 down, which is the corner of
    // the arrowhead below. A change of radius or start angle has to move that corner too.
    pen.arc({0.5f, 0.5f}, 0.34f, -0.25f, 1.4f);
    pen.line({{0.74f, 0.02f}, {0.74f, 0.26f}, {0.5f, 0.26f}});
}

void draw_gear(Pen& pen) {
    constexpr int TEETH = 8;
    for (int i = 0; i < TEETH; ++i) {
        const float angle = PI * 2 * static_cast<float>(i) / TEETH;
        const Vec2 way{std::cos(angle), std::sin(angle)};
        // Teeth start at 0.3, just outside the middle of the ring's stroke at 0.29, so the two
        // join without a gap.
        pen.line({Vec2(0.5f) + way * 0.3f, Vec2(0.5f) + way * 0.44f});
    }
    pen.ring({0.5f, 0.5f}, 0.29f);
    pen.disc({0.5f, 0.5f}, 0.09f);
}

void draw_help(Pen& pen) {
    pen.ring({0.5f, 0.5f}, 0.42f);
    // Goes from the left over the top to the lower right and ends close to where the stem begins.
    pen.arc({0.5f, 0.4f}, 0.12f, -1, 0.4f);
    pen.line({{0.5f, 0.5f}, {0.5f, 0.6f}});
    pen.disc({0.5f, 0.73f}, 0.05f);
}

void draw_icon(Pen pen, LineIcon::Kind kind) {
    switch (kind) {
        case LineIcon::USER:
            return draw_user(pen);
        case LineIcon::USERS:
            return draw_users(pen);
        case LineIcon::LOCK:
            return draw_lock(pen);
        case LineIcon::EYE_OFF:
            // The crossed-out eye is the stroke plus the ordinary eye, hence the fallthrough.
            pen.line({{0.16f, 0.86f}, {0.84f, 0.14f}});
            [[fallthrough]];
        case LineIcon::EYE:
            return draw_eye(pen);
        case LineIcon::TRASH:
            return draw_trash(pen);
        case LineIcon::DOOR:
            return draw_door(pen);
        case LineIcon::REFRESH:
            return draw_refresh(pen);
        case LineIcon::GEAR:
            return draw_gear(pen);
        case LineIcon::HELP:
            return draw_help(pen);
        default:
            // DOT ends up here: a faint halo as wide as the square with a solid disc in it.
            pen.disc({0.5f, 0.5f}, 0.5f, 0.22f);
            return pen.disc({0.5f, 0.5f}, 0.26f);
    }
}

// Grows from nothing towards the diamond at the title.
void draw_ornament(Canvas& canvas, const Rect& area, Colour colour, bool left) {
    constexpr int STEPS = 16;
    constexpr float DIAMOND = 4;
    // The line stops three half-diagonals before the edge and the diamond takes the last two,
    // which leaves a gap of one. At a width of 100 the line ends at 88 and the diamond spans 92 to
    // 100.
    const float y = area.centre().y, length = area.size.x - 3 * DIAMOND;
    // Mirrors the whole drawing for the right-hand ornament, so that the loop below needs only one
    // direction.
    const auto x = [&](float way) { return left ? way : area.size.x - way; };
    for (int i = 0; i < STEPS; ++i) {
        const float from = length * static_cast<float>(i) / STEPS;
        // Opacity rises from 1/16 of the colour's own in the first piece to all of it in the last.
        canvas.line({x(from), y}, {x(from + length / STEPS), y},
                    colour.with_alpha(colour.a * static_cast<float>(i + 1) / STEPS), 1.5f);
    }
    const Vec2 centre{x(area.size.x - DIAMOND), y};
    const Vec2 diamond[]{centre - Vec2(DIAMOND, 0), centre - Vec2(0, DIAMOND),
                         centre + Vec2(DIAMOND, 0), centre + Vec2(0, DIAMOND)};
    canvas.polygon(diamond, colour);
}

}  // namespace

LineIcon::LineIcon(Kind kind, Colour colour, float size) : kind_(kind), colour_(colour) {
    set_min_size(Vec2(size));
    // A fixed size is centred in its slot. With 0 the default sizing stays, so the container
    // decides.
    if (size > 0) set_sizing({Fill::centre, Fill::centre});
}

void LineIcon::set(Kind kind, Colour colour) {
    kind_ = kind;
    colour_ = colour;
    redraw();
}

void LineIcon::draw(Canvas& canvas) {
    const float middle = area().centre().y;
    if (kind_ == LINE) return canvas.line({0, middle}, {size().x, middle}, colour_);
    if (kind_ == ORNAMENT_LEFT || kind_ == ORNAMENT_RIGHT)
        return draw_ornament(canvas, area(), colour_, kind_ == ORNAMENT_LEFT);
    draw_icon(Pen(canvas, area(), colour_), kind_);
}

}  // namespace kv
