/*
 * Opens a small keypad on a tap on a text field and writes its keys into that field. `attach()`
 * listens for taps and makes the pad as a child of the field; the pad then places itself and stays
 * until OK, a change of focus or a press elsewhere. Each key rewrites the whole text and emits
 * `changed`, so that the field's own rules still apply.
 */
#include "kit/num_pad.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/text.h"
#include "engine/platform/process.h"
#include "engine/ui/ui.h"
#include "kit/game_window.h"
#include "kit/widgets.h"

namespace kv {
namespace {

constexpr int LAYER = 120;
constexpr Vec2 KEY{68, 56};
constexpr float KEY_GAP = 4;
constexpr float EDGE_MARGIN = 6;
constexpr float TAP_SLOP = 14;  // a longer way between press and release is no tap

struct PadPanel : Panel {
    Widget widget() const override { return Widget::popup; }
};

}  // namespace

void NumPad::attach(TextField& field, const Control& row) {
    if (!field.service<Process>().keyboard().present) return;
    field.keyboard = TextInput::off;
    field.has_menu = false;
    // The handler keeps a reference to `row`, which therefore has to live as long as the field
    // takes input. `pressed_at` lives in the handler between press and release.
    field.input.connect(field, [&field, &row, pressed_at = Vec2(0)](PointerEvent& event) mutable {
        if (event.kind == PointerEvent::Kind::down) pressed_at = event.screen;
        if (event.kind != PointerEvent::Kind::up || event.cancelled || field.read_only()) return;
        if (glm::distance(event.screen, pressed_at) >= TAP_SLOP) return;
        // A tap while the pad is open makes no second one; it only lets the next key replace the
        // text again.
        if (auto* pad = field.child<NumPad>())
            pad->fresh_ = true;
        else
            field.make<NumPad>(field, row);
    });
}

NumPad::NumPad(TextField& field, const Control& row)
    : CanvasLayer(LAYER), field_(field), row_(row), panel_(make<PadPanel>()) {
    auto& keys = panel_.make<Grid>(3, Vec2(KEY_GAP));
    const auto add_key = [&](std::string text, std::function<void()> action) {
        keys.make<PushButton>(std::move(text), std::move(action), KEY, 24).second_tap =
            SecondTap::always;
    };
    for (const char key : std::string_view("123456789<0"))
        add_key(std::string(1, key), [this, key] { press(key); });
    add_key("OK", [this] {
        free();
        field_.submitted.emit();
    });
}

void NumPad::ready() {
    place();
    Input& input = service<Ui>().input;
    input.focus_changed.connect(*this, [this] { free(); });
    input.watchers.connect(*this, [this](const Event& event) {
        const auto* pointer = std::get_if<PointerEvent>(&event);
        if (!pointer || pointer->kind != PointerEvent::Kind::down) return;
        const Vec2 at = pointer->screen;
        // A press on the field is spared, since its release is what restarts the entry. Other
        // buttons of the row do close the pad.
        if (!panel_.screen_rect().contains(at) && !field_.screen_rect().contains(at)) free();
    });
}

// Beside the window of the field, else beside the field, else below or above it.
void NumPad::place() {
    const Vec2 screen = service<Ui>().size(), size = panel_.measure();
    const Rect room = Rect{{0, 0}, screen}.shrunk(EDGE_MARGIN);
    const Rect field = row_.screen_rect();
    const auto* window = field_.ancestor<Sheet>();

    Vec2 at{field.centre().x - size.x / 2, field.end().y + EDGE_MARGIN};
    if (at.y + size.y > room.end().y) at.y = field.at.y - EDGE_MARGIN - size.y;
    // Tries the window first, then the row, each on the right before the left. With the room
    // ending at 1274, a pad 220 wide beside a window that ends at 1000 starts at 1006 and fits. If
    // nothing fits, the place below or above from before the loop stands.
    for (const Rect& beside : {window ? window->screen_rect() : field, field}) {
        const float right = beside.end().x + EDGE_MARGIN;
        const float left = beside.at.x - EDGE_MARGIN - size.x;
        if (right + size.x > room.end().x && left < room.at.x) continue;
        at = {right + size.x <= room.end().x ? right : left, field.centre().y - size.y / 2};
        break;
    }
    panel_.dock({0, 0}, Rect{at, size}.clamped_into(room).at);
}

void NumPad::press(char key) {
    // The first key starts from an empty text, so a first '<' clears the field.
    std::string text = std::exchange(fresh_, false) ? "" : field_.text();
    if (key == '<') {
        if (!text.empty()) text = text::cut(text, text::length(text) - 1);
    } else {
        text += key;
        // Drops leading zeros but keeps the last character: "05" becomes "5" and "00" becomes "0".
        text.erase(0, std::min(text.find_first_not_of('0'), text.size() - 1));
    }
    field_.set_text(text);
    field_.caret_to_end();
    // NumberField limits its value in answer to this signal.
    field_.changed.emit();
}

}  // namespace kv
