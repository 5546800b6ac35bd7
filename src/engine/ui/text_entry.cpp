/*
 * Handles the editing that text fields share: keys, typed and composed text, pointers, the
 * clipboard, the menu and the move to the next field. Edits by the player end in type(), which
 * refuses them when read-only and emits changed; set_text() doesn't emit it. Moves and edits call
 * text_changed() first and show_caret() after it, hooks through which a field such as TextArea
 * updates its layout and scrolls. Places are byte offsets into the text, and text still being
 * composed is kept apart in composed_ until it is final.
 */
#include "engine/ui/text_entry.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/base/text.h"
#include "engine/platform/process.h"
#include "engine/ui/menu.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/ui.h"

namespace kv {
namespace {

// Such a key types a character, so it is nobody's shortcut while somebody writes.
bool types(const KeyEvent& key) {
    constexpr auto KEYPAD_FIRST = static_cast<Key>(0x40000054);
    constexpr auto KEYPAD_LAST = static_cast<Key>(0x40000063);
    const bool letter = key.key >= Key::space && key.key < Key{0x40000000};
    const bool keypad = key.key >= KEYPAD_FIRST && key.key <= KEYPAD_LAST;
    // Ctrl and Alt count as typing when both are down or neither is, since AltGr is often reported
    // as the two together.
    return (letter || keypad) && !key.mods.meta && key.mods.ctrl == key.mods.alt;
}

void find_fields(const Node& below, std::vector<TextEntry*>& fields) {
    for_each_control(below, [&fields](Control& control) {
        // Returns before going deeper, so fields inside something hidden are left out as well.
        if (!control.visible()) return;
        if (auto* field = dynamic_cast<TextEntry*>(&control)) fields.push_back(field);
        find_fields(control, fields);
    });
}

}  // namespace

// By a key with Ctrl, wherever the layout has it, or from the menu.
struct TextEntry::Command {
    Key physical;
    const char* title;
    // Such a command is missing from the menu of a read-only field. Its key still runs it, and
    // type() then refuses the change, so cutting only copies.
    bool edits;
    void (TextEntry::*run)();
};

std::span<const TextEntry::Command> TextEntry::commands() {
    static constexpr Command ALL[]{
        {Key{'x'}, "Вырезать", true, &TextEntry::cut},
        {Key{'c'}, "Копировать", false, &TextEntry::copy},
        {Key{'v'}, "Вставить", true, &TextEntry::paste},
        {Key{'a'}, "Выделить всё", false, &TextEntry::select_all},
    };
    return ALL;
}

TextEntry::TextEntry() { catches = Catch::stop; }

// --- what the program sets ---

void TextEntry::set_text(std::string_view text) {
    if (edited_.set_text(text)) text_changed();
}

void TextEntry::set_placeholder(Phrase text) {
    if (placeholder_.set(std::move(text))) redraw();
}

void TextEntry::set_limit(std::size_t characters) {
    edited_.set_limit(characters);
    text_changed();
}

void TextEntry::set_read_only(bool on) {
    if (std::exchange(read_only_, on) == on) return;
    redraw();
    if (has_focus()) call_keyboard();
}

std::size_t TextEntry::caret() const {
    // Bytes become characters here: behind the two letters of "Да" the inner caret is at 4, and
    // this gives 2.
    return text::length(std::string_view(text()).substr(0, edited_.caret()));
}

void TextEntry::select_all() {
    move(0);
    move(text().size(), true);
}

void TextEntry::on_language() {
    placeholder_.language_changed();
    redraw();
}

// --- what the player does ---

void TextEntry::move(std::size_t to, bool selecting) {
    edited_.move(to, selecting);
    // Needed although the text is the same: the caret has moved, and shown() puts composed text at
    // the caret.
    text_changed();
    show_caret();
}

void TextEntry::type(std::string_view text) {
    if (read_only_) return;
    const bool other = edited_.put(text);
    text_changed();
    show_caret();
    if (other) changed.emit();
}

void TextEntry::on_text(TextEvent& event) {
    if (read_only_) return;
    event.taken = true;
    // Some input methods say so whenever the window gets or loses the focus.
    const bool nothing = event.text.empty() && composed_.empty();
    // Going on would call type(""), which deletes the selection. An empty text after a composed
    // one has to pass, because it ends the composing.
    if (nothing) return;
    composed_ = event.composing ? event.text : "";
    // While composing, only the selection is removed; the composed text is merely shown.
    type(event.composing ? "" : event.text);
}

std::optional<std::size_t> TextEntry::target(const KeyEvent& key) const {
    using Step = EditedText::Step;
    const Step step = key.mods.ctrl ? Step::word : Step::character;
    switch (key.key) {
        case Key::left:
            return edited_.before(edited_.caret(), step);
        case Key::right:
            return edited_.after(edited_.caret(), step);
        case Key::home:
            return 0;
        case Key::end:
            return text().size();
        default:
            return {};
    }
}

void TextEntry::on_key(KeyEvent& event) {
    if (!event.pressed) return;
    // Set first so that each return below leaves the key taken. Only a key that gets to the last
    // line may be given back for shortcuts.
    event.taken = true;
    // Asked before all else, so a key that names a place moves the caret, in a read-only field
    // too.
    if (const auto place = target(event)) return move(*place, event.mods.shift);

    if (event.key == Key::backspace || event.key == Key::del) return erase(event);
    if (event.key == Key::enter || event.key == Key::keypad_enter) return enter_pressed();
    if (event.key == Key::tab) return leave(event.mods.shift);
    if (event.mods.ctrl && !event.mods.alt)
        for (const Command& command : commands())
            if (command.physical == event.physical) return (this->*command.run)();
    // The character itself comes through on_text(); this only keeps its key from others. A
    // read-only field lets it go.
    event.taken = !read_only_ && types(event);
}

// For the next field of the same window, which is the outermost panel around it.
void TextEntry::leave(bool back) {
    const Panel* window = nullptr;
    for (auto* panel = ancestor<Panel>(); panel; panel = panel->ancestor<Panel>()) window = panel;
    std::vector<TextEntry*> fields;
    if (window) find_fields(*window, fields);
    // This field stays even if read-only, since the order is counted from it.
    std::erase_if(fields, [this](auto* field) { return field->read_only() && field != this; });
    if (fields.size() < 2) return;
    if (back) std::ranges::reverse(fields);
    // Puts this field first, so the next is at 1 and the last leads round to the first: from C in
    // A, B, C the order becomes C, A, B. Going back, A in C, B, A leads to C.
    std::ranges::rotate(fields, std::ranges::find(fields, this));
    TextEntry& next = *fields[1];
    next.grab_focus();
    if (auto* area = next.ancestor<ScrollArea>()) area->show_child(next);
}

// The selection, else what lies between the caret and the place to which an arrow would bring it.
void TextEntry::erase(KeyEvent key) {
    // type() would refuse as well, but by then the move below would have changed the selection.
    if (read_only_) return;
    key.key = key.key == Key::backspace ? Key::left : Key::right;
    // Left and right give a place in each target(), so there is a value to take. With Ctrl held it
    // is a word away, and the whole word goes.
    if (selected().empty()) edited_.move(*target(key), true);
    type("");
}

// The second press in a row selects the word there.
void TextEntry::take_press(bool selecting) {
    if (!twice_) return move(pressed_, selecting);
    // A secret text is selected whole, which doesn't show where its words end.
    if (secret()) return select_all();
    edited_.select_word(pressed_);
    text_changed();
    show_caret();
}

// The mouse selects at once. A finger may be about to scroll, so its tap counts when it ends.
void TextEntry::on_pointer(PointerEvent& event) {
    constexpr double LONG_PRESS = 0.5;  // seconds
    constexpr int TWICE_MS = 400;
    constexpr float STILL = 12;  // units: a finger never quite rests
    using Kind = PointerEvent::Kind;
    if (event.kind == Kind::down) grab_focus();
    if (event.pointer == PointerEvent::RIGHT && event.kind == Kind::up && !event.cancelled)
        return open_menu(event.screen);
    if (event.pointer != PointerEvent::FIRST) return;

    if (event.kind == Kind::down) {
        composed_.clear();
        text_changed();
        touched_ = event.touch;
        const std::int64_t now = tree().clock().ms();
        // Compared with the press before, so pressed_at_ may be overwritten only afterwards. The
        // time is exchanged even when the press turns out to be a single one.
        twice_ = now - std::exchange(pressed_ms_, now) < TWICE_MS &&
                 glm::distance(event.screen, pressed_at_) < STILL;
        pressed_at_ = event.screen;
        pressed_ = place_at(event.local);
        if (touched_)
            long_press_ = after_real(LONG_PRESS, [this] { open_menu(pressed_at_); });
        else
            take_press(event.mods.shift);
        return;
    }
    // A single press of the mouse selects from the first move on. After a double one it has to go
    // 12 units, or a slight shake would undo the selected word.
    const bool still = (touched_ || twice_) && glm::distance(event.screen, pressed_at_) < STILL;
    // The timer isn't running once it has opened the menu or a drag has stopped it. Either way the
    // release is no longer a tap.
    const bool pressed_long = touched_ && !long_press_.running();
    if (event.kind == Kind::move && !still) {
        // Only the first move of a finger gets here, as the stop below ends the timer. It sets the
        // start of the selection where the finger came down.
        if (touched_ && !pressed_long) edited_.move(pressed_);
        move(place_at(event.local), true);
        long_press_.stop();
    } else if (event.kind == Kind::up) {
        long_press_.stop();
        // Cleared before the check for cancelling, so that a cancelled press doesn't leave it for
        // the next one.
        const bool first = std::exchange(just_focused_, false);
        if (event.cancelled) return;
        if (still && !pressed_long) take_press();
        // The press that gave the focus also moved the caret and so dropped the selection made by
        // on_focus(). It is made again here, unless a drag has selected something.
        if (first && selects_on_focus && selected().empty()) select_all();
        if (editing()) call_keyboard();  // the player may have put it away
    }
}

void TextEntry::on_focus(bool focused) {
    // Only a focus that came with a press needs the second select_all() when the pointer goes up.
    just_focused_ = focused && ui().input.is_down(PointerEvent::FIRST);
    composed_.clear();
    if (focused && selects_on_focus) select_all();
    redraw();
    text_changed();
    call_keyboard();
}

// --- the system's keyboard and clipboard ---

void TextEntry::call_keyboard() {
    const float k = ui().pixels_per_unit();
    // The caret's line goes from the field to the screen in units, then to pixels, so that the
    // system knows where the writing happens.
    const Rect line = to_screen().bounds(caret_line());
    service<Window>().set_text_input(editing() ? keyboard : TextInput::off,
                                     {line.at * k, line.size * k});
}

void TextEntry::cut() {
    copy();
    // A secret text is neither copied nor removed, so nothing is lost that the clipboard didn't
    // get.
    if (!secret()) type("");
}

void TextEntry::copy() {
    if (!secret() && !selected().empty()) service<Process>().set_clipboard(std::string(selected()));
}

void TextEntry::paste() {
    // Windows line ends become single ones, and other control characters become spaces: "a\r\n\tb"
    // turns into "a\n b".
    std::string text = text::replace(service<Process>().clipboard(), "\r", "");
    std::ranges::replace_if(
        text, [](unsigned char c) { return c < ' ' && c != '\n'; }, ' ');
    type(text);
}

void TextEntry::open_menu(Vec2 screen) {
    if (!has_menu) return;
    // Without a selection the caret goes to where the menu opens, so pasting lands there. A
    // selection stays, for cutting and copying.
    if (selected().empty()) move(place_at(to_local(screen)));
    std::vector<Choice> choices;
    for (const Command& command : commands())
        if (!command.edits || !read_only_)
            choices.push_back({command.title, [this, run = command.run] { (this->*run)(); }});
    kv::open_menu(*this, {screen, {0, 0}}, std::move(choices));
}

// --- how it looks ---

std::string TextEntry::shown() const {
    // Places behind the caret lie further on here than in text(), by the size of composed_.
    return std::string(text()).insert(edited_.caret(), composed_);
}

float TextEntry::width(std::string_view text) const {
    return ui().fonts().width(text, style(Measure::font_size), style(Type::face));
}

std::size_t TextEntry::fit(std::string_view text, float width) const {
    return ui().fonts().fit(text, style(Measure::font_size), width, style(Type::face));
}

float TextEntry::line_height() const {
    return ui().fonts().line_height(style(Measure::font_size), style(Type::face));
}

std::size_t TextEntry::nearest(std::string_view line, float x) const {
    const std::size_t before = fit(line, x);
    const std::size_t after = next_place(line, before);
    // The border is the middle of the character: if it reaches from 20 to 30, an x of 24 gives the
    // place before it and 25 the one after.
    const float middle = (width(line.substr(0, before)) + width(line.substr(0, after))) / 2;
    return x < middle ? before : after;
}

void TextEntry::draw(Canvas& canvas) {
    style(read_only_ ? Box::read_only : Box::normal)->draw(canvas, area());
    if (has_focus()) style(Box::focus)->draw(canvas, area());
}

void TextEntry::draw_line(Canvas& canvas, Vec2 at, std::string_view line,
                          const Marks& marks) const {
    constexpr float CARET_WIDTH = 2;
    const TextStyle look = text_style(read_only_ ? Tone::read_only : Tone::text);
    const float height = line_height();
    const auto mark = [&](std::size_t place) { return at + Vec2(width(line.substr(0, place)), 0); };
    // Painted before the text, which would otherwise be covered. Equal ends mean that nothing on
    // this line is selected.
    if (has_focus() && marks.from < marks.to)
        canvas.rect({mark(marks.from), {mark(marks.to).x - mark(marks.from).x, height}},
                    style(Tone::selection));
    const float ascent = canvas.fonts().ascent(look.size, look.face);
    const float descent = canvas.fonts().descent(look.size, look.face);
    // Centres ascent and descent in the line: a height of 24 with 16 and 4 puts the baseline at
    // 18.
    canvas.text(at + Vec2(0, (height + ascent - descent) / 2), line, look);
    if (editing() && marks.caret)
        canvas.rect({mark(*marks.caret), {CARET_WIDTH, height}}, style(Tone::caret));
}

}  // namespace kv
