/*
 * Shows lasting effects as a grid of cells with icon, frame and time left. EffectRow::show()
 * matches the number of cells to the items and refills them by position, so a cell may stand for
 * another effect after a call; show_times() renews just the texts. A press on a cell passes
 * through its own signal to that of the row.
 */
#include "hud/effect_row.h"

#include "engine/base/tree.h"
#include "kit/palette.h"

namespace kv {

void EffectCell::show(const LastingEffect& effect, Colour frame, float side) {
    // The icon is looked up again only for another skill or level; the same effect with a new end
    // keeps its picture.
    const bool other = effect.skill != effect_.skill || effect.level != effect_.level;
    effect_ = effect;
    frame_ = frame;
    if (other) icon_ = effect.icon(*this);
    set_min_size(Vec2(side));
    show_time();
    redraw();
}

void EffectCell::show_time() {
    std::string time = effect_.time_left(*this);
    // exchange() stores the new text and returns the old, so an unchanged text causes no redraw.
    if (std::exchange(time_, time) != time) redraw();
}

void EffectCell::draw(Canvas& canvas) {
    constexpr float LARGE = 40;
    const float font = size().x > LARGE ? 14.0f : 10.0f;
    if (icon_)
        canvas.texture(icon_, area());
    else
        canvas.text({0, size().y / 2 + 6}, "?", {.size = 16, .colour = DIM}, size().x,
                    Align::centre);
    canvas.frame(area(), frame_);
    canvas.text({0, size().y - 2}, time_, {.size = font, .colour = TEXT, .outline = 3}, size().x,
                Align::centre);
}

void EffectCell::on_pointer(PointerEvent& event) {
    if (event.kind != PointerEvent::Kind::down || !event.presses()) return;
    event.taken = true;
    tapped.emit(*this);
}

void EffectRow::show(const std::vector<Item>& items, float side) {
    while (children().size() > items.size()) children().back()->free_now();
    while (children().size() < items.size())
        make<EffectCell>().tapped.connect(*this, [this](EffectCell& cell) { tapped.emit(cell); });
    for (std::size_t i = 0; i < items.size(); ++i)
        cell(i).show(items[i].effect, items[i].frame, side);
}

void EffectRow::show_times() {
    for (std::size_t i = 0; i < children().size(); ++i) cell(i).show_time();
}

// The level doesn't count. Gives nullptr if no cell shows the skill; a later show() may free the
// cell or refill it.
EffectCell* EffectRow::find(int skill) const {
    for (std::size_t i = 0; i < children().size(); ++i)
        if (cell(i).effect().skill == skill) return &cell(i);
    return nullptr;
}

}  // namespace kv
