/*
 * Draws one cell of the shortcut bar and turns what a finger does on it into a tap, a menu, a page
 * turn or a carry. A press begins as a tap; the hold timer or a movement may change its kind, and
 * its end acts on the kind it has by then. What the cell shows is read from the bar model at each
 * drawing, so a change there needs no more than a redraw. The drawing goes from back to front:
 * ground, picture or caption, ring, notes, macro, glow, cooldown, key.
 */
#include "skills/shortcut_cell.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>
#include <numbers>

#include "engine/base/fill.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "kit/fitting_text.h"
#include "kit/items.h"
#include "kit/palette.h"
#include "kit/ui_style.h"
#include "skills/auto_glow.h"
#include "skills/macro_icon.h"

namespace kv {

// Both references are kept, so the model and the holder must outlive the cell.
ShortcutCell::ShortcutCell(BarModel& bar, CellHolder& holder, int i)
    : index(i), bar_(bar), holder_(holder) {
    catches = Catch::stop;
    second_tap = SecondTap::always;  // its neighbours lie close
    bar.changed.connect(*this, [this] { redraw(); });
}

// A round cell leaves the corners of its square to its neighbours. If it is 60 wide and high, the
// point (5, 5) lies about 35 from the centre, beyond the radius of 30, and is not its own.
bool ShortcutCell::contains(Vec2 local) const {
    if (!round) return Control::contains(local);
    return glm::distance(local, area().centre()) <= size().x / 2;
}

void ShortcutCell::mark(bool on) {
    marked_ = on;
    redraw();
}

// Two redraws are needed: the first shows the light, the second, once the time is over, takes it
// away. `draw_key` compares the clock with the moment kept here.
void ShortcutCell::flash() {
    constexpr double SECONDS = 0.16;
    flash_until_ms_ = tree().clock().ms() + static_cast<std::int64_t>(SECONDS * 1000);
    redraw();
    after_real(SECONDS, [this] { redraw(); });
}

// --- gestures ---

void ShortcutCell::on_pointer(PointerEvent& event) {
    if (!event.presses()) return;
    event.taken = true;
    // One press at a time: while one lasts, another finger going down falls through to the next
    // check and is dropped there.
    if (event.kind == PointerEvent::Kind::down && !press_) return begin(event);
    if (!press_ || event.pointer != press_->pointer) return;
    if (event.kind == PointerEvent::Kind::move) follow(event);
    if (event.kind == PointerEvent::Kind::up) end(event);
}

void ShortcutCell::begin(const PointerEvent& event) {
    constexpr double LONG = 0.55;
    // The meaning is noted now, so that `end` can tell whether the bar has changed under the
    // finger.
    press_ = {event.pointer, event.local, tree().clock().ms(), bar_.meaning_of(index)};
    hold_ = after_real(LONG, [this] { hold(); });
}

// Runs only while a press lasts, because `end` stops the timer; so `press_` may be read unchecked.
// A menu keeps the later release from counting as a tap, yet a finger that then moves far enough
// can still turn it into a carry.
void ShortcutCell::hold() {
    if (press_->kind != Press::tap || !press_->calm || bar_.picking()) return;
    press_->kind = Press::menu;
    holder_.open_menu(index);
}

void ShortcutCell::follow(const PointerEvent& event) {
    constexpr float NEAR = 18, SIDEWAYS = 1.3f;
    constexpr int SWIPE_MS = 300, CARRY_MS = 400;
    if (event.pointer != PointerEvent::FIRST) return;  // further fingers only tap and hold
    Press& press = *press_;
    // From here on the place is told in screen coordinates, since the finger leaves the cell.
    if (press.kind == Press::carry) return holder_.carry_to(event.screen);
    const Vec2 way = event.local - press.from;
    // Up to 18 units away from the start the finger counts as resting. While a choice is being
    // made, movement means nothing, and a swipe stays a swipe.
    if (press.kind == Press::swipe || bar_.picking() || glm::length(way) <= NEAR) return;

    const std::int64_t ms = tree().clock().ms() - press.since_ms;
    // Sideways must clearly outweigh up and down: 30 across and 20 down is a swipe, as 30 > 26; 30
    // across and 25 down is not, as 30 < 32.5.
    if (turns_pages && ms < SWIPE_MS && std::abs(way.x) > SIDEWAYS * std::abs(way.y)) {
        press.kind = Press::swipe;
        return;
    }
    // Leaving too early spoils the press for good: however long it lasts after that, it becomes
    // neither a menu nor a carry. It remains a tap.
    if (ms < CARRY_MS) press.calm = false;
    // The big cells are never carried from, and an empty one has nothing to give.
    if (!press.calm || index >= BarModel::FIRST_BIG || !bar_.shortcut_of(index)) return;
    if (!bar_.is_locked()) {
        // The kind is set first, so later moves take the short way at the top. The holder hears of
        // the beginning before it gets a place.
        press.kind = Press::carry;
        holder_.begin_carrying(index);
        holder_.carry_to(event.screen);
    } else if (press.kind == Press::tap && !std::exchange(press.refused, true)) {
        // Each further move comes by here again; the exchange of `refused` lets the hint appear
        // once a press.
        bar_.hint("Панель закреплена - снимите замок, чтобы перетаскивать ярлыки");
    }
}

void ShortcutCell::end(const PointerEvent& event) {
    constexpr float PAGE = 50;
    // The press is taken out before anything else is called, so the cell is already free for the
    // next one while the release is being handled.
    const Press press = *std::exchange(press_, {});
    hold_.stop();
    redraw();  // it may have been lit
    // This stands before the check for cancelling, because a carry has to be ended in either case:
    // without a place when the finger was lost.
    if (press.kind == Press::carry)
        return holder_.end_carrying(event.cancelled ? std::nullopt : std::optional(event.screen));
    if (event.cancelled) return;
    const float way = event.local.x - press.from.x;
    // A finger going left by 50 or more turns to the next page, one going right to the previous
    // one: from page 2, a way of -60 asks for 3. A shorter swipe does nothing, for it is no tap
    // either.
    if (press.kind == Press::swipe && std::abs(way) >= PAGE)
        bar_.show_page(0, bar_.pages()[0] + (way < 0 ? 1 : -1));
    // If something else has come to lie here since the finger went down, it must not be used by
    // mistake.
    if (press.kind != Press::tap || press.meaning != bar_.meaning_of(index)) return;
    // Only what is used may be tapped quickly.
    constexpr int SAME_TAP_MS = 300;
    const std::int64_t now = tree().clock().ms();
    // After a tap that began or ended a choice, the next 300 ms are deaf; otherwise the second
    // half of a double tap would act on what the first has just changed.
    if (now - decided_ms_ < SAME_TAP_MS) return;
    // Read before the press, which may itself begin or end the choice.
    const bool picked = bar_.picking();
    flash();
    bar_.press(index);
    if (picked || bar_.picking()) decided_ms_ = now;
}

// --- drawing ---

namespace {

constexpr Colour PICK = Colour::hex(0x6fb6ff), DARK{0.08f, 0.08f, 0.1f, 0.8f},
                 LIT{0.35f, 0.28f, 0.1f, 0.85f};

// Page and cell, both counted from 1. Were `CELLS` 12, slot 13 would read "2-2".
std::string place_name(int slot) {
    return fill("%d-%d", slot / Shortcuts::CELLS + 1, slot % Shortcuts::CELLS + 1);
}

// As much of the picture as lies in the largest circle.
void draw_round(Canvas& canvas, const TexturePtr& picture, Vec2 centre, float radius, Colour tint) {
    // The 40 corners of a circle of radius 1, worked out once and then only scaled and shifted.
    static const auto CIRCLE = [] {
        std::array<Vec2, 40> points;
        for (std::size_t i = 0; i < points.size(); ++i) {
            const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) /
                                static_cast<float>(points.size());
            points[i] = {std::cos(angle), std::sin(angle)};
        }
        return points;
    }();
    std::array<Vec2, CIRCLE.size()> points, coordinates;
    for (std::size_t i = 0; i < points.size(); ++i) {
        points[i] = centre + radius * CIRCLE[i];
        // Takes -1..1 to the 0..1 of a texture: the rightmost point (1, 0) becomes (1, 0.5).
        coordinates[i] = 0.5f + 0.5f * CIRCLE[i];
    }
    canvas.textured_polygon(picture, points, coordinates, tint);
}

// From the top clockwise.
void draw_sector(Canvas& canvas, Vec2 centre, float radius, float share, Colour colour) {
    constexpr int WHOLE = 48;
    constexpr float TURN = 2 * std::numbers::pi_v<float>;
    // The arc is as fine as it is long: half a turn takes 24 steps. A sliver of 0.01 would come to
    // 0 and divide by it below, hence at least 3.
    const int steps = std::max(3, static_cast<int>(WHOLE * share));
    std::vector<Vec2> points{centre};
    for (int i = 0; i <= steps; ++i) {
        // Taking off a quarter turn puts the start at the top, as y grows downwards; growing
        // angles then run clockwise.
        const float angle =
            TURN * (share * static_cast<float>(i) / static_cast<float>(steps) - 0.25f);
        points.push_back(centre + radius * Vec2(std::cos(angle), std::sin(angle)));
    }
    canvas.polygon(points, colour);
}

}  // namespace

void ShortcutCell::draw(Canvas& canvas) {
    const Shortcut* shortcut = bar_.shortcut_of(index);
    const auto rest = shortcut ? bar_.shortcuts.cooldown(*shortcut) : std::nullopt;
    const bool automatic = shortcut && bar_.auto_use.is_on(*shortcut);
    // Cooldowns, the glow and a running macro change with the clock alone, without news from the
    // model, so `is_moving` has to report them. It is worked out anew at each drawing.
    moving_ = rest || automatic || runs_macro();
    const bool lit = is_lit(shortcut);
    round ? draw_disc(canvas, lit) : draw_box(canvas, lit);
    shortcut ? draw_shortcut(canvas, *shortcut) : draw_caption(canvas);
    // The ring comes after the picture, whose edge it is to cover; the key comes last of all, to
    // stay readable above the shade of a cooldown.
    if (round) draw_ring(canvas, lit);
    if (shortcut) draw_notes(canvas, *shortcut);
    if (shortcut && shortcut->type == Shortcut::MACRO) draw_macro(canvas, shortcut->id);
    if (automatic) draw_glow(canvas);
    if (rest) draw_rest(canvas, *rest);
    draw_key(canvas);
}

// The player has switched it on, or is busy with it.
bool ShortcutCell::is_lit(const Shortcut* shortcut) const {
    if (marked_ || (press_ && press_->kind == Press::carry)) return true;
    return shortcut && (bar_.moves(bar_.slot_of(index)) ||
                        (shortcut->type == Shortcut::SKILL && bar_.shortcuts.is_on(shortcut->id)));
}

bool ShortcutCell::runs_macro() const {
    const Shortcut* shortcut = bar_.shortcut_of(index);
    return shortcut && shortcut->type == Shortcut::MACRO &&
           bar_.shortcuts.macros.runs(shortcut->id);
}

void ShortcutCell::draw_disc(Canvas& canvas, bool lit) const {
    canvas.disc(area().centre(), radius() - 1, lit ? LIT : DARK);
}

void ShortcutCell::draw_ring(Canvas& canvas, bool lit) const {
    struct Ring {
        Colour colour;
        float width;
    };
    // The first that fits wins: a lit cell keeps its gold even during a choice, and a choice hides
    // the difference between big and small cells.
    const Ring ring = lit                            ? Ring{GOLD, 4}
                      : bar_.picking()               ? Ring{PICK, 3}
                      : index >= BarModel::FIRST_BIG ? Ring{{0.85f, 0.7f, 0.4f, 0.95f}, 3}
                                                     : Ring{{0.55f, 0.47f, 0.3f, 0.95f}, 2};
    // Half the width and half a unit more are taken off, so a ring 4 wide gets a radius 2.5
    // smaller and stays inside the cell.
    canvas.ring(area().centre(), radius() - ring.width / 2 - 0.5f, ring.colour, ring.width);
}

void ShortcutCell::draw_box(Canvas& canvas, bool lit) const {
    constexpr float MARGIN = 3;
    constexpr Colour PICK_TINT{0.6f, 0.85f, 1.4f};
    const bool offered = bar_.picking() && !lit;
    const StyleBoxPtr box =
        service<UiStyle>().slot_box_cached(lit || offered ? BoxState::selected : BoxState::normal,
                                           MARGIN, offered ? PICK_TINT : WHITE);
    // A picture can show the offer by its tint. A box that is a plain shape goes on below instead,
    // to have its border recoloured.
    if (box && (!offered || (*box)->kind == StyleBox::Kind::picture))
        return box->draw(canvas, area());
    BoxShape shape{.fill = lit ? LIT : DARK,
                   .border = lit ? GOLD : Colour{0.45f, 0.4f, 0.3f, 0.9f},
                   .border_width = lit ? 4.0f : 2.0f,
                   .radius = {8, 8, 8, 8}};
    // A copy: the border set next does not reach the cached box.
    if (box) shape = (*box)->shape;
    if (offered) shape.border = PICK;
    canvas.box(area(), shape);
}

void ShortcutCell::draw_caption(Canvas& canvas) const {
    const int slot = bar_.slot_of(index);
    // A plus stands where no slot is bound, and in an empty big cell as long as no choice is going
    // on.
    const bool to_bind = slot < 0 || (index >= BarModel::FIRST_BIG && !bar_.picking());
    const TextStyle style{.size = to_bind ? 36.0f : 12.0f, .colour = WHITE.with_alpha(0.25f)};
    const std::string text = to_bind ? "+" : bar_.picking() ? place_name(slot) : caption;
    if (round)
        canvas.text({0, size().y / 2 + 0.4f * style.size}, text, style, size().x, Align::centre);
    else if (key.empty() || bar_.picking())  // which has the same corner
        canvas.text({5, 16}, text, style);
}

void ShortcutCell::draw_shortcut(Canvas& canvas, const Shortcut& shortcut) const {
    constexpr float FRAME = 4, IN_ROUND = 0.68f;  // of the radius
    const Vec2 centre = area().centre();
    const ShortcutLook look = bar_.shortcuts.look(shortcut);
    // A square reaching 0.68 of the radius to each side has its corners at about 0.96 of it, so
    // text in it stays within the circle.
    const Rect room =
        round ? Rect{centre, {0, 0}}.grown(IN_ROUND * radius()) : area().shrunk(FRAME);
    const Colour tint = WHITE.with_alpha(look.used_up ? 0.3f : 1);
    if (look.icon)
        return round ? draw_round(canvas, look.icon, centre, radius() - 3, tint)
                     : canvas.texture(look.icon, room, tint);

    constexpr int MOST_LINES = 3;
    constexpr std::size_t SHORT = 7;
    Fonts& fonts = canvas.fonts();
    const TextStyle style{.size = text::length(look.name) <= SHORT ? 13.0f : 11.0f, .colour = TEXT};
    // The lines are counted beforehand to centre the block: two lines of height 14 make 28, so it
    // starts 14 above the middle.
    const auto lines = fonts.wrap(look.name, style.size, room.size.x, MOST_LINES).size();
    const float height = static_cast<float>(lines) * fonts.line_height(style.size);
    canvas.text_block({{room.at.x, centre.y - height / 2}, {room.size.x, height}}, look.name, style,
                      MOST_LINES, Align::centre);
}

// The level of a skill, or how many there are of an item.
void ShortcutCell::draw_notes(Canvas& canvas, const Shortcut& shortcut) const {
    const float height = size().y;
    if (shortcut.type == Shortcut::SKILL && shortcut.level > 0 && !round)
        canvas.text({4, height - 6}, std::to_string(shortcut.level),
                    {.size = 12, .colour = Colour::hex(0xcccccc)});
    const ItemRecord* item =
        shortcut.type == Shortcut::ITEM ? inventory(*this).find(shortcut.id) : nullptr;
    // A single item shows no number, and neither does one the inventory no longer has.
    if (item && item->count > 1) {
        constexpr float FONT = 13, LEAST = 8;
        Fonts& fonts = canvas.fonts();
        const float room = size().x - (round ? 0 : 8);
        std::string count = std::to_string(item->count);
        // First the number is shortened, and only then may the font shrink, from 13 down to 8.
        if (fonts.width(count, FONT) > room) count = short_count(item->count);
        const TextStyle style{.size = fitting_size(fonts, count, room, FONT, LEAST), .outline = 4};
        if (round)
            canvas.text({0, height / 2 + 0.8f * radius()}, count, style, room, Align::centre);
        else
            canvas.text({4, height - 4}, count, style, room, Align::end);
    }
    if (bar_.picking())
        canvas.text({0, round ? height / 2 - 0.45f * radius() : 14},
                    place_name(bar_.slot_of(index)), {.size = 12, .colour = PICK, .outline = 4},
                    size().x, Align::centre);
}

// Its letters, and how far it is.
void ShortcutCell::draw_macro(Canvas& canvas, std::int32_t id) const {
    constexpr float PULSE = 0.01f;  // radians a millisecond
    const MacroList& macros = bar_.shortcuts.macros;
    const Macro* macro = macros.find(id);
    if (macro) draw_acronym(canvas, macro->acronym, round ? area().shrunk(6) : area(), 20);
    // What follows reads `progress()` unchecked, so it must stay behind this return.
    if (!runs_macro()) return;

    const auto ms = static_cast<double>(tree().clock().ms());
    // The opacity swings between 0.1 and 1, once in about 628 ms.
    const Colour light = GOLD.with_alpha(0.55f + 0.45f * static_cast<float>(std::sin(PULSE * ms)));
    round ? canvas.ring(area().centre(), radius() - 4, light, 4)
          : canvas.frame(area().shrunk(2), light, 4);

    const auto& [running, step, steps] = *macros.progress();
    const Sides free =
        round ? Sides{0.5f * radius(), 0, 0.5f * radius(), 0.44f * radius()} : Sides{5, 0, 5, 10};
    Rect strip{{free.left, size().y - free.bottom}, {size().x - free.left - free.right, 6}};
    canvas.rect(strip, BLACK.with_alpha(0.7f));
    // Steps count from 0, and the one under way is included: step 1 of 4 fills half the strip and
    // reads "2/4".
    strip.size.x *= static_cast<float>(step + 1) / static_cast<float>(steps);
    canvas.rect(strip, GOLD);
    canvas.text({0, 17}, fill("%d/%d", step + 1, steps), {.size = 13, .colour = GOLD, .outline = 4},
                size().x - (round ? 0 : 5), round ? Align::centre : Align::end);
}

void ShortcutCell::draw_glow(Canvas& canvas) const {
    const double seconds = static_cast<double>(tree().clock().ms()) / 1000;
    round ? draw_round_auto_glow(canvas, area().centre(), radius(), seconds)
          : draw_auto_glow(canvas, area(), seconds);
}

// It grows lighter from the top, or clockwise.
void ShortcutCell::draw_rest(Canvas& canvas, const Cooldowns::Left& left) const {
    constexpr Colour SHADE = BLACK.with_alpha(0.65f);
    // The shade covers what is left. At 0.25 that is the upper right quarter of a round cell, or
    // the lowest 15 of a square one 60 high.
    const float share = std::clamp(left.share, 0.0f, 1.0f);
    if (round) {
        draw_sector(canvas, area().centre(), radius() - 2, share, SHADE);
        canvas.disc(area().centre(), radius() - 2, BLACK.with_alpha(0.2f));
    } else {
        const float height = share * size().y;
        canvas.rect({{0, size().y - height}, {size().x, height}}, SHADE);
        canvas.rect(area(), BLACK.with_alpha(0.25f));
    }
    // Whole seconds are rounded up, so 6.1 reads "7"; below one second tenths are shown, so 0.5
    // reads "0.5".
    const std::string text =
        left.seconds >= 1 ? fill("%d", std::ceil(left.seconds)) : fill("%.1f", left.seconds);
    constexpr float LEAST = 8;
    const float font = std::clamp(std::floor(0.4f * size().x), 16.0f, 26.0f);
    canvas.text({0, 0.62f * size().y}, text,
                {.size = fitting_size(canvas.fonts(), text, size().x, font, LEAST),
                 .colour = GOLD,
                 .outline = 6},
                size().x, Align::centre);
}

void ShortcutCell::draw_key(Canvas& canvas) const {
    constexpr Colour LIGHT{1, 0.95f, 0.75f, 0.35f};
    // Stands before the return below, so that a press lights up even where no key is written.
    if (tree().clock().ms() < flash_until_ms_)
        round ? canvas.disc(area().centre(), radius() - 2, LIGHT)
              : canvas.rect(area().shrunk(2), LIGHT);
    if (bar_.picking() || runs_macro()) return;  // something else stands there
    const float font = std::clamp(std::floor(0.22f * size().x), 10.0f, 14.0f);
    // A circle has no corner to write in, so the key moves further in and down.
    const Vec2 place = round ? Vec2(0.2f * size().x, font + 3) : Vec2(0.12f * size().x, font + 1);
    canvas.text(place, key, {.size = font, .colour = {0.85f, 0.85f, 0.85f, 0.9f}, .outline = 4});
}

}  // namespace kv
