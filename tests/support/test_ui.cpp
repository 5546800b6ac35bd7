/*
 * Turns the gestures of a test into input events and finds controls the way a player would. The
 * low level pushes pointer, key and text events into `ui.input`; the methods that take a text or a
 * field number search the tree, scroll the control into sight and then use the low level. Events
 * are only queued here, so a frame has to pass before the toolkit has surely dealt with them.
 * Unless `hasty` is set, a press that nobody heard is repeated after a wait.
 */
#include "support/test_ui.h"

#include "engine/ui/label.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/text_entry.h"

namespace kv {

void TestUi::down(Vec2 at, int pointer) {
    point(PointerEvent::Kind::down, at, pointer);
    if (hasty || ui.input.is_heard(pointer)) return;
    look_before(pointer);
    point(PointerEvent::Kind::down, at, pointer);
}

// Lets the finger go until everything has lain there long enough.
void TestUi::look_before(int pointer) {
    up(pointer);
    ui.input.cancel_all();
    // First a frame without time, so that the release is dealt with, then the wait itself.
    frame(0);
    frame(300);
}

void TestUi::tap(Vec2 at, int pointer) {
    down(at, pointer);
    up(pointer);
}

void TestUi::tap(const Control& control, int pointer) {
    const auto press = [&] {
        // The place is read anew at each press, since the control may have moved during the wait.
        point(PointerEvent::Kind::down, control.screen_rect().centre(), pointer);
    };
    const auto* button = dynamic_cast<const Button*>(&control);
    const auto is_heard = [&] {
        // A button must be held as well, as another control could own the pointer. A disabled one
        // is never waited for.
        return ui.input.owner(pointer) && (!button || button->disabled() || button->held());
    };
    press();
    // At most two more tries, so a control that cannot be pressed does not hang the test.
    for (int looks = 0; !hasty && !is_heard() && looks < 2; ++looks) look_before(pointer), press();
    up(pointer);
}

void TestUi::drag(Vec2 from, Vec2 to, double ms) {
    down(from);
    for (int step = 1; step <= 5; ++step) {
        // Five equal steps: 100 ms from x = 0 to x = 50 gives frames of 20 ms and moves to 10, 20,
        // 30, 40 and 50. The last move and the release wait for the next frame.
        frame(ms / 5);
        move(from + (to - from) * (static_cast<float>(step) / 5));
    }
    up();
}

void TestUi::type(std::string text) { ui.input.push(TextEvent{std::move(text)}); }

void TestUi::press(Key key, Mods mods) {
    ui.input.push(KeyEvent{.key = key, .physical = key, .mods = mods});
}

Button* TestUi::button(Node& below, std::string_view text) {
    // Depth first, and the first match wins. Hidden buttons count too, unlike in `find_shown`.
    auto* found = dynamic_cast<Button*>(&below);
    if (found && found->text() == text) return found;
    for (const auto& child : below.children())
        if ((found = button(*child, text))) return found;
    return nullptr;
}

namespace {

// Collects in the order of the tree, parents before children. A hidden control takes all below it
// out of the search; nodes that are no controls are passed through.
template <class T>
void find_shown(Node& below, std::vector<T*>& found) {
    for (const auto& child : below.children()) {
        const auto* control = dynamic_cast<Control*>(child.get());
        if (control && !control->visible()) continue;
        if (auto* wanted = dynamic_cast<T*>(child.get())) found.push_back(wanted);
        find_shown(*child, found);
    }
}

}  // namespace

void TestUi::bring_into_sight(const Control& control) {
    // From the innermost area outwards, with a frame after each, so that the next one works with
    // settled positions.
    for (auto* area = control.ancestor<ScrollArea>(); area; area = area->ancestor<ScrollArea>())
        area->show_child(control), frame(0);
    frame(0);
}

void TestUi::press(std::string_view text) {
    frame();
    std::vector<Button*> buttons;
    find_shown(tree.root(), buttons);
    std::erase_if(buttons, [&](Button* b) {
        // A button without a text of its own is judged by a label inside it.
        const auto* line = b->text().empty() ? b->find_below<Label>() : nullptr;
        return b->text() != text && b->shown_text() != text && (!line || line->text() != text);
    });
    ASSERT_FALSE(buttons.empty()) << "no button says " << text;
    Button& wanted = *buttons.back();  // the one on top
    ASSERT_FALSE(wanted.disabled()) << text << " is grey";
    bring_into_sight(wanted);
    const Control* hit = ui.hit(wanted.screen_rect().centre());
    // The hit may be a child of the button, such as its label, which is no cover.
    ASSERT_TRUE(hit == &wanted || (hit && hit->is_below(wanted))) << text << " is covered";
    tap(wanted);
    frame();
}

void TestUi::fill_in(int field, std::string_view text) {
    frame();
    std::vector<TextEntry*> fields;
    find_shown(tree.root(), fields);
    ASSERT_LT(field, static_cast<int>(fields.size())) << "no such field";
    TextEntry& wanted = *fields[field];
    bring_into_sight(wanted);
    wanted.grab_focus();
    wanted.select_all();
    // Typing nothing would leave the selected text in place, so it is deleted instead.
    text.empty() ? press(Key::backspace) : type(std::string(text));
    frame();
}

void TestUi::point(PointerEvent::Kind kind, Vec2 at, int pointer) {
    // Measured from the last place of this pointer. A new touch reports zero below, as the jump
    // from where the finger was last lifted is no movement.
    const Vec2 relative = at - fingers_[pointer];
    fingers_[pointer] = at;
    ui.input.push(PointerEvent{.kind = kind,
                               .pointer = pointer,
                               .touch = touch,
                               .screen = at,
                               .relative = kind == PointerEvent::Kind::down ? Vec2(0) : relative});
}

}  // namespace kv
