/*
 * Builds a small menu of a title, a note and one button per choice, and lays it above a given
 * cell. The control fills its parent and stops touches, so one beside the panel closes the menu.
 * Either way out emits `closed`, and the listener decides what becomes of the menu.
 */
#include "skills/slot_menu.h"

#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "kit/palette.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"

namespace kv {
namespace {

constexpr float WIDTH = 170;

void add_line(Column& column, Phrase text, float font, Colour colour) {
    auto& label = column.make<Label>(std::move(text), font, colour);
    label.set_align(Align::centre);
    label.set_ellipsis(true);
    label.set_wrap(true, 2);
    label.set_min_size({WIDTH, font * 1.35f});
}

}  // namespace

SlotMenu::SlotMenu(Phrase title, Phrase note, std::vector<Choice> choices) {
    fill_parent();
    catches = Catch::stop;
    panel_ = &make<Panel>(UiStyle::panel(0.92f, 6));
    auto& column = panel_->make<Column>(4);
    add_line(column, std::move(title), 16, GOLD);
    add_line(column, std::move(note), 13, Colour::hex(0xbfbfbf));
    for (auto& [text, action] : choices)
        column.make<PushButton>(
            text,
            [this, action = std::move(action)] {
                // Listeners hear of the closing before the action runs. An empty action makes a
                // button that only closes.
                closed.emit();
                if (action) action();
            },
            Vec2(WIDTH, 50), 18);
}

// Needs a parent already, since it works in the parent's coordinates. A panel of 190 by 150 over a
// cell whose top centre is (300, 500) gets its corner at (205, 344), and is then pushed inside the
// parent's area less the margin.
void SlotMenu::stand_above(const Control& cell) {
    constexpr float GAP = 6, MARGIN = 4;
    const Rect place = cell.screen_rect();
    const Vec2 size = panel_->measure();
    const Vec2 above = parent_control()->to_local({place.centre().x, place.at.y});
    const Rect room = parent_control()->area().shrunk(MARGIN);
    panel_->set_position(Rect{above - Vec2(size.x / 2, size.y + GAP), size}.clamped_into(room).at);
}

void SlotMenu::on_pointer(PointerEvent& event) {
    if (!event.presses()) return;
    event.taken = true;
    if (event.kind == PointerEvent::Kind::up && !event.cancelled) closed.emit();
}

}  // namespace kv
