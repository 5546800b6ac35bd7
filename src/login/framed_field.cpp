/*
 * Puts an icon and a text field in one row and draws a single frame around both. The frame follows
 * the focus of the inner field, and a press on the frame is handed on to that field, so the whole
 * behaves like one input.
 */
#include "login/framed_field.h"

#include "engine/ui/ui.h"
#include "kit/lobby_ui.h"

namespace kv {

FramedField::FramedField(LineIcon::Kind kind, std::string placeholder)
    : row(make<Row>(8)),
      icon(row.make<LineIcon>(kind, LobbyUi::GOLD_DIM, 24.0f)),
      field(expand(row.make<TextField>(std::move(placeholder)))) {
    // The inner field gets an empty box in these states, or a second frame would show inside the
    // one from draw().
    const auto bare = std::make_shared<StyleBox>();
    for (const Box slot : {Box::normal, Box::focus, Box::read_only}) field.set_style(slot, bare);
    set_min_size({0, 50});
    catches = Catch::stop;
}

void FramedField::ready() {
    ui().input.focus_changed.connect(*this, [this] {
        icon.set(icon.kind(), field.has_focus() ? LobbyUi::GOLD : LobbyUi::GOLD_DIM);
        redraw();
    });
}

void FramedField::draw(Canvas& canvas) {
    style(field.has_focus() ? Box::focus : Box::normal)->draw(canvas, area());
}

void FramedField::on_pointer(PointerEvent& event) {
    if (event.kind != PointerEvent::Kind::down) return;
    field.grab_focus();
    event.taken = true;
}

}  // namespace kv
