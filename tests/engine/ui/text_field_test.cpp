/*
 * Puts a text field through what a player does with keys, pointer, clipboard and input method, and
 * checks its text, caret, selection, signals and the system's keyboard. The tests but the last
 * start from a fresh Form, which has the focus and counts the changed signals. They send events
 * through TestUi and often compare state(), which shows text and caret in one string. Whatever
 * hangs on layout or drawing is read after a frame. The last test builds a tree of its own to
 * follow the focus from field to field.
 */
#include "engine/ui/text_field.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/ui/button.h"
#include "engine/ui/scroll_area.h"
#include "support/test_ui.h"

namespace kv {
namespace {

// A letter is 10 wide.
struct Form {
    TestUi ui;
    TextField& field = ui.open<TextField>("Имя");
    int changes = 0;

    Form() {
        field.set_style(Measure::font_size, 20);
        field.set_size({200, 40});
        field.changed.connect(field, [this] { ++changes; });
        // Keys go to the control with the focus, so the tests can press them without tapping the
        // field first.
        field.grab_focus();
        ui.frame();
    }
    // The text with "|" at the caret.
    std::string state() const {
        // The caret counts letters, so the text is divided by letters too; a Cyrillic letter takes
        // two bytes, and a byte offset could split it.
        return text::cut(field.text(), field.caret()) + "|" +
               text::part(field.text(), field.caret());
    }
};

constexpr Mods CTRL{.ctrl = true}, SHIFT{.shift = true};

TEST(TextField, keys_move_select_and_erase_by_letters_and_words) {
    using Keys = std::vector<std::pair<Key, Mods>>;
    // Each case starts with the caret at the end, where set_text leaves it. Ctrl moves to the
    // start of a word, so Ctrl+Right from the beginning passes the blank and stops at 5. Left at
    // the beginning and Del at the end do nothing, and with a selection Backspace erases just
    // that.
    for (const auto& [keys, state] : {
             std::pair(Keys{{Key::left, {}}, {Key::left, {}}}, "один два т|ри"),
             {Keys{{Key::left, CTRL}}, "один два |три"},
             {Keys{{Key::left, CTRL}, {Key::left, CTRL}}, "один |два три"},
             {Keys{{Key::home, {}}, {Key::right, CTRL}}, "один |два три"},
             {Keys{{Key::home, {}}, {Key::left, {}}, {Key::del, {}}}, "|дин два три"},
             {Keys{{Key::backspace, {}}}, "один два тр|"},
             {Keys{{Key::backspace, CTRL}}, "один два |"},
             {Keys{{Key::del, {}}}, "один два три|"},
             {Keys{{Key::left, SHIFT}, {Key::left, SHIFT}, {Key::backspace, {}}}, "один два т|"},
             {Keys{{Key::home, SHIFT}, {Key::del, {}}}, "|"},
         }) {
        Form form;
        form.field.set_text("один два три");
        for (const auto& [key, mods] : keys) form.ui.press(key, mods);
        EXPECT_EQ(form.state(), state);
    }
}

TEST(TextField, tells_of_the_players_changes_only_even_when_a_listener_corrects_them) {
    Form form;
    form.field.set_text("12");
    form.ui.press(Key::del);
    EXPECT_EQ(form.changes, 0);
    // This listener writes while the signal is still being sent: "12ы" becomes "12" again, and the
    // inner set_text must not count as a second change.
    form.field.changed.connect(
        form.field, [&] { form.field.set_text(text::replace(form.field.text(), "ы", "")); });
    form.ui.type("ы");
    EXPECT_EQ(form.state(), "12|");
    EXPECT_EQ(form.changes, 1);
}

TEST(TextField, a_letter_over_the_same_selected_one_is_typed_like_any_other) {
    Form form;
    form.field.set_text("1");
    form.field.select_all();
    // The text stays "1", so nothing is reported, yet the selection must be gone: otherwise the 5
    // would replace the 1 and give "5" instead of "15".
    form.ui.type("1");
    EXPECT_EQ(form.changes, 0);
    form.ui.type("5");
    EXPECT_EQ(form.state(), "15|");
}

TEST(TextField, shows_the_beginning_of_a_long_text_while_nobody_writes) {
    Form form;
    form.field.set_text("2500000 and many more of them");
    form.field.caret_to_end();
    form.ui.frame();
    form.field.release_focus();
    form.ui.frame();
    // The text is 290 wide in a field of 200. Had it stayed scrolled to its end, a tap at 3 would
    // hit a later letter than the first.
    form.ui.tap({3, 20});
    EXPECT_EQ(form.field.caret(), 0);
}

TEST(TextField, limits_characters_however_they_come) {
    Form form;
    form.field.set_limit(5);
    form.ui.process.copied = "О,\r\nмир";
    // The break "\r\n" turns into one blank, and the limit counts characters, not bytes: "О, ми"
    // is five.
    form.ui.press(Key{'v'}, CTRL);
    EXPECT_EQ(form.state(), "О, ми|");
    // The field is full, so the letter is dropped without a signal and the count stays at the one
    // for the paste.
    form.ui.type("т");
    EXPECT_EQ(form.changes, 1);
    form.field.select_all();
    form.ui.type("Здравствуй");
    EXPECT_EQ(form.state(), "Здрав|");
    form.field.set_text("Добрый день");
    EXPECT_EQ(form.field.text(), "Добры");
}

TEST(TextField, a_line_that_was_copied_whole_brings_no_blank_along) {
    Form form;
    form.field.set_masked(true);
    form.ui.process.copied = "lantern\r\n";
    // A break at the very end is dropped instead of becoming a blank, which nobody would notice in
    // a masked field.
    form.ui.press(Key{'v'}, CTRL);
    EXPECT_EQ(form.field.text(), "lantern");
}

TEST(TextField, copies_by_the_place_of_the_key_but_never_a_masked_text) {
    Form form;
    form.field.set_text("тайна");
    form.field.select_all();
    // On a Russian layout the key yields a Cyrillic letter, so the shortcut has to be recognised
    // by its physical place.
    const KeyEvent copy{.key = Key{U'с'}, .physical = Key{'c'}, .mods = CTRL};
    form.field.set_masked(true);
    form.ui.ui.input.push(copy);
    // Cutting a masked text must neither fill the clipboard nor erase the text.
    form.ui.press(Key{'x'}, CTRL);
    EXPECT_EQ(form.ui.process.copied, "");
    EXPECT_EQ(form.field.text(), "тайна");
    form.field.set_masked(false);
    form.ui.ui.input.push(copy);
    EXPECT_EQ(form.ui.process.copied, "тайна");
}

TEST(TextField, a_tap_puts_the_caret_between_the_nearest_letters) {
    struct Case {
        std::string text;
        bool masked, centred;
        float x;
        const char* state;
    };
    // Letters are 10 wide, so 24 is nearer to the gap at 20 and 26 to the one at 30. Centred, the
    // 60 of the word start at (200 - 60) / 2 = 70, and 84 is nearest to the gap at 80.
    for (const Case& c : {Case{"Привет", false, false, 24, "Пр|ивет"},
                          {"Привет", false, false, 26, "При|вет"},
                          {"Привет", true, false, 26, "При|вет"},
                          {"Привет", false, true, 84, "П|ривет"},
                          {"Привет", false, false, 190, "Привет|"},
                          // Only its end shows.
                          {"а" + std::string(30, '-'), false, false, 184,
                           "а"
                           "-----------------------------|-"}}) {
        Form form;
        form.field.set_masked(c.masked);
        form.field.set_centred(c.centred);
        form.field.set_text(c.text);
        form.ui.frame();
        form.ui.tap(Vec2{c.x, 20});
        EXPECT_EQ(form.state(), c.state) << c.text << " at " << c.x;
    }
}

TEST(TextField, the_second_press_in_a_row_selects_a_word) {
    constexpr float LETTER = 10, IN_TWO = 5.5f;
    for (const bool touch : {false, true}) {
        Form form;
        form.ui.touch = touch;
        form.field.set_text("один два три");
        form.ui.frame();
        // This is 63 from the left, within the second word, which covers 50 to 80.
        const Vec2 at{IN_TWO * LETTER + 8, 20};
        form.ui.tap(at);
        EXPECT_EQ(form.field.selected(), "");
        form.ui.down(at);
        // So small a move must not become a drag, which would replace the selected word by a
        // selection of its own.
        form.ui.move(at + Vec2(3, 0));  // a hand never quite rests
        form.ui.up();
        EXPECT_EQ(form.field.selected(), "два");
        // After this pause the next tap counts as a first one again and clears the selection.
        form.ui.advance(1000);
        form.ui.tap(at);
        EXPECT_EQ(form.field.selected(), "") << "that was long ago";

        form.field.set_masked(true);
        // It follows the tap above at once and so is the second in a row; selecting one word would
        // betray where the blanks are.
        form.ui.tap(at);
        EXPECT_EQ(form.field.selected(), "один два три") << "its words are a secret";
    }
}

TEST(TextField, selects_all_with_the_tap_that_brings_the_focus) {
    Form form;
    form.field.release_focus();
    form.field.selects_on_focus = true;
    form.field.set_text("250");
    form.ui.tap(form.field);
    EXPECT_EQ(form.field.selected(), "250");
    // Without the pause this would be the second press in a row and select the word.
    form.ui.advance(1000);
    form.ui.tap(form.field);
    EXPECT_EQ(form.field.selected(), "");
}

TEST(TextField, asks_for_the_systems_keyboard_while_it_is_edited) {
    Form form;
    EXPECT_EQ(form.ui.window.text_input, TextInput::text);
    form.field.keyboard = TextInput::number;
    form.ui.tap(form.field);
    EXPECT_EQ(form.ui.window.text_input, TextInput::number);
    form.field.set_read_only(true);
    EXPECT_EQ(form.ui.window.text_input, TextInput::off);
    form.field.set_read_only(false);
    // A hidden field must stop being edited, or the system's keyboard would stay open for nothing.
    form.field.set_visible(false);
    EXPECT_FALSE(form.field.editing());
    EXPECT_EQ(form.ui.window.text_input, TextInput::off);
}

TEST(TextField, leaves_the_keyboard_to_the_field_that_a_second_finger_has_chosen) {
    Form form;
    auto& other = form.ui.open<TextField>();
    // It lies below the first field, which ends at 40, so that each finger meets a different one.
    other.set_offsets({0, 100, 200, 140});
    form.ui.frame();
    form.ui.down(form.field.screen_rect().centre(), 0);
    form.ui.tap(other, 1);
    // The first finger rises last, but the focus and the keyboard must stay with the field tapped
    // meanwhile.
    form.ui.up(0);
    EXPECT_TRUE(other.editing());
    EXPECT_EQ(form.ui.window.text_input, TextInput::text);
}

TEST(TextField, shows_composed_text_before_it_counts) {
    Form form;
    const auto letters = [&] {
        form.ui.frame();
        // Pieces drawn with a picture stand for the letters; the number before composing is the
        // base to compare with.
        return std::ranges::count_if(form.ui.graphics.canvas.shown(),
                                     [](const auto& shown) { return shown.picture; });
    };
    form.field.set_text("аб");
    const auto before = letters();
    form.ui.ui.input.push(TextEvent{"にほ", true});
    EXPECT_EQ(letters(), before + 2);
    EXPECT_EQ(form.field.text(), "аб");
    // The final text replaces the two composed letters, so the number drawn stays the same, and
    // the whole composition counts as one change.
    form.ui.type("日本");
    EXPECT_EQ(letters(), before + 2);
    EXPECT_EQ(form.state(), "аб日本|");
    EXPECT_EQ(form.changes, 1);
}

// An input method tells of an empty composition when the player comes back from another window.
TEST(TextField, keeps_its_selection_while_nothing_is_composed) {
    Form form;
    form.field.set_text("40");
    form.field.select_all();
    // Neither the empty composition nor the empty text after it may erase the selection.
    form.ui.ui.input.push(TextEvent{"", true});
    form.ui.ui.input.push(TextEvent{""});
    EXPECT_EQ(form.field.text(), "40");
    EXPECT_EQ(form.field.selected(), "40");
    // A composition with letters does replace the selection, so giving it up leaves an empty
    // field.
    form.ui.ui.input.push(TextEvent{"に", true});
    form.ui.ui.input.push(TextEvent{"", true});
    EXPECT_EQ(form.state(), "|");
    form.ui.type("7");
    EXPECT_EQ(form.state(), "7|");
}

TEST(TextField, a_long_press_offers_what_can_be_done_with_the_text) {
    Form form;
    form.ui.process.copied = "из буфера";
    form.ui.down({100, 20});
    form.ui.advance(600);
    form.ui.up();
    form.ui.frame();
    auto* paste = form.ui.button("Вставить");
    ASSERT_TRUE(paste);
    form.ui.tap(*paste);
    form.ui.frame();
    EXPECT_EQ(form.field.text(), "из буфера");
    EXPECT_FALSE(form.ui.button("Вставить"));

    form.field.has_menu = false;
    form.ui.tap(form.field, PointerEvent::RIGHT);
    EXPECT_FALSE(form.ui.button("Вставить"));
}

TEST(TextField, is_cleared_by_its_button_and_submitted_by_enter) {
    Form form;
    int submitted = 0;
    form.field.submitted.connect(form.field, [&] { ++submitted; });
    form.field.set_clear_button(true);
    form.field.set_text("поиск");
    // The button sits at the right end of the 200. Clearing is the player's doing and is reported,
    // and the field keeps the focus for the Enter below.
    form.ui.tap(Vec2{190, 20});
    EXPECT_EQ(form.field.text(), "");
    EXPECT_EQ(form.changes, 1);
    form.ui.press(Key::keypad_enter);
    EXPECT_EQ(submitted, 1);
}

TEST(TextField, tab_leads_to_the_next_field_of_the_window) {
    TestUi ui;
    auto& window = ui.open<Panel>().make<Column>();
    auto& first = window.make<Panel>().make<TextField>();
    auto& area = window.make<ScrollArea>();
    area.set_min_size({200, 50});
    auto& second = area.make<Column>().make<TextField>();
    // The filler of 500 pushes the last field out of the area, which is only 50 high, so Tab has
    // to scroll to it.
    area.child<Column>()->make<Control>().set_min_size({0, 500});
    window.make<TextField>().set_visible(false);
    window.make<TextField>().set_read_only(true);
    auto& last = area.child<Column>()->make<TextField>();
    auto& alone = ui.open<Panel>().make<TextField>();
    first.grab_focus();
    // The order is that of the tree, into the scroll area and round to the start; the hidden and
    // the read-only field are passed over.
    for (TextField* const next : {&second, &last, &first}) {
        ui.press(Key::tab);
        ui.frame();
        EXPECT_TRUE(next->has_focus());
        EXPECT_EQ(ui.ui.hit(next->screen_rect().centre()), next) << "he sees what he types";
    }
    ui.press(Key::tab, SHIFT);
    EXPECT_TRUE(last.has_focus());
    alone.grab_focus();
    // This field is alone in its panel, and Tab does not lead out into the other one.
    ui.press(Key::tab);
    EXPECT_TRUE(alone.has_focus());
}

}  // namespace
}  // namespace kv
