/*
 * Covers the layer with a sheet that stops the pointer, and closes on Escape or the back key if
 * nothing else has handled it. A dialog also shades the sheet, takes the focus away and reports
 * the dismissal.
 */
#include "engine/ui/popup.h"

#include "engine/ui/picture.h"
#include "engine/ui/ui.h"

namespace kv {

Popup::Popup() : CanvasLayer(TOP), sheet_(make<Control>()) {
    sheet_.fill_parent();
    sheet_.catches = Catch::stop;
    sheet_.input.connect(*this, [this](PointerEvent& event) {
        if (event.kind == PointerEvent::Kind::down) press_beside();
    });
}

void Popup::enter() {
    service<Ui>().input.listen_unhandled(*this, [this](Event& event) {
        auto* key = std::get_if<KeyEvent>(&event);
        // Only the press of the key counts; its release is left untaken.
        if (!key || !key->pressed || (key->key != Key::escape && key->key != Key::back)) return;
        key->taken = true;
        dismiss();
    });
}

Dialog::Dialog() { sheet_.make<ColourRect>(BLACK.with_alpha(0.5f)).fill_parent(); }

void Dialog::enter() {
    Popup::enter();
    service<Ui>().input.focus(nullptr);
}

void Dialog::dismiss() {
    free();
    cancelled.emit();
}

}  // namespace kv
