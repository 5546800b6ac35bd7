#include "engine/ui/popup.h"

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
        if (!key || key->key != Key::escape || !key->pressed) return;
        key->taken = true;
        dismiss();
    });
}

}  // namespace kv
