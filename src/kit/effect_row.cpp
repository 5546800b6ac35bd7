/*
 * Shows lasting effects as a grid of small pictures, followed by a count of those that don't fit.
 * A new list reuses the cells by position, making or removing only the difference. Between lists a
 * timer twice a second lets each cell update its remaining time, and a cell redraws only if that
 * text has changed.
 */
#include "kit/effect_row.h"

#include <algorithm>

#include "engine/base/fill.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "kit/palette.h"

namespace kv {
namespace {

Colour frame_of(LastingEffect::Kind kind) {
    switch (kind) {
        case LastingEffect::good:
            return GOLD.with_alpha(0.45f);
        case LastingEffect::brief:
            return Colour::hex(0x60c060);
        case LastingEffect::kept:
            return GOLD;
        case LastingEffect::harmful:
            break;
    }
    // Harmful effects end here, and so would a value outside the enum.
    return Colour::hex(0xd04030);
}

}  // namespace

// --- cell ---

EffectCell::EffectCell(Tap tap) : tap_(std::move(tap)) {
    // Only a cell with a handler stops the pointer.
    if (tap_) catches = Catch::stop;
}

void EffectCell::show(const LastingEffect& effect) {
    // Compared before effect_ is overwritten: the picture is fetched again only for another skill
    // or level, not for each new time.
    const bool other = effect.skill != effect_.skill || effect.level != effect_.level;
    effect_ = effect;
    if (other) icon_ = effect.icon(*this);
    show_time();
    redraw();
}

void EffectCell::show_time() {
    // What is over stays until the server takes it away.
    tint.a = effect_.is_over(tree().clock().ms()) ? 0.35f : 1;
    std::string time = effect_.time_left(*this);
    if (std::exchange(time_, time) != time) redraw();
}

void EffectCell::draw(Canvas& canvas) {
    constexpr float LEGIBLE = 24;  // the time needs as much room
    // A third of the width within 10 to 14: a side of 24 gives 10, 36 gives 12, 60 gives 14.
    const float font = std::clamp(size().x / 3, 10.0f, 14.0f);
    if (icon_)
        canvas.texture(icon_, area());
    else
        canvas.text({0, size().y / 2 + 6}, "?", {.size = 16, .colour = DIM}, size().x,
                    Align::centre);
    canvas.frame(area(), frame_of(effect_.kind));
    if (size().x < LEGIBLE) return;
    canvas.text({0, size().y - 2}, time_, {.size = font, .colour = TEXT, .outline = 3}, size().x,
                Align::centre);
}

void EffectCell::on_pointer(PointerEvent& event) {
    if (event.kind != PointerEvent::Kind::down || !event.presses() || !tap_) return;
    event.taken = true;
    tap_(*this);
}

// --- row ---

EffectRow::EffectRow(float side, EffectCell::Tap tap)
    : Row(GAP),
      side_(side),
      tap_(std::move(tap)),
      cells_(make<Grid>(1, Vec2(GAP))),
      others_(make<Label>("", 13, DIM)) {
    others_.set_visible(false);
}

void EffectRow::ready() {
    every(0.5, [this] {
        for (int i = 0; i < count(); ++i) cell(i).show_time();
    });
}

void EffectRow::show(const std::vector<LastingEffect>& effects) {
    // With 50 effects and room for 48, the label says "+2".
    const std::size_t shown = std::min(effects.size(), most);
    while (cells_.children().size() > shown) cells_.children().back()->free_now();
    while (cells_.children().size() < shown)
        cells_.make<EffectCell>(tap_).set_min_size(Vec2(side_));
    for (int i = 0; i < count(); ++i) cell(i).show(effects[i]);
    others_.set_visible(effects.size() > shown);
    others_.set_text(fill("+%d", effects.size() - shown));
    fit();
}

void EffectRow::set_side(float side) {
    if (std::exchange(side_, side) == side) return;
    for (int i = 0; i < count(); ++i) cell(i).set_min_size(Vec2(side));
}

void EffectRow::set_in_line(int most) {
    in_line_ = most;
    fit();
}

// As many columns as cells, up to in_line_: 5 cells make 5 columns, 30 make 12. An empty row keeps
// one. in_line_ must be at least 1, or clamp() has its bounds the wrong way round.
void EffectRow::fit() { cells_.set_columns(std::clamp(count(), 1, in_line_)); }

// The cell found may show another effect, or be gone, after the next show().
EffectCell* EffectRow::find(int skill) const {
    for (int i = 0; i < count(); ++i)
        if (cell(i).effect().skill == skill) return &cell(i);
    return nullptr;
}

}  // namespace kv
