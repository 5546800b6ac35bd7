/*
 * Drives a text area with simulated keys, typing and drags, and checks its caret, scrolling,
 * drawing and selection. Letter fixes the sizes so that wrapping and line heights can be counted
 * by hand. Its helpers run a frame after a change or before a reading, because layout and
 * scrolling are looked at once the frame is done.
 */
#include "engine/ui/text_area.h"

#include "support/test_ui.h"

namespace kv {
namespace {

// Twenty letters a line, four lines; a letter is 10 wide, a line 25 high.
struct Letter {
    TestUi ui;
    TextArea& area = ui.open<TextArea>("Текст письма");

    Letter() {
        // A bar with a width would take room from the 200, and the lines would wrap elsewhere than
        // at twenty letters.
        ui.ui.theme->set(Widget::scroll_area, Measure::bar_width, 0);
        area.set_style(Measure::font_size, 20);
        area.set_size({200, 100});
        area.grab_focus();
        ui.frame();
    }
    void write(std::string_view text) {
        area.set_text(text);
        ui.frame();
    }
    float caret_y() {
        ui.frame();
        return area.caret_line().at.y;
    }
};

TEST(TextArea, keys_move_between_wrapped_lines) {
    // Offsets count letters, not bytes. The second paragraph starts at 14 and wraps at 29, and the
    // text ends at 36, in column 7 of the third line. Up therefore gives 14 + 7 = 21, and End
    // stops at 28, before the blank where the line wraps.
    for (const auto& [keys, caret] : {std::pair(std::vector{Key::up}, 21u),
                                      {{Key::up, Key::up}, 7u},
                                      {{Key::up, Key::up, Key::up, Key::down}, 21u},
                                      {{Key::home}, 29u},
                                      {{Key::up, Key::end}, 28u},
                                      {{Key::up, Key::home}, 14u},
                                      {{Key::page_up}, 7u}}) {
        Letter letter;
        letter.write("Добрый вечер,\nслова второй и третьей");
        for (const Key key : keys) letter.ui.press(key);
        EXPECT_EQ(letter.area.caret(), caret);
    }
}

TEST(TextArea, scrolls_with_the_caret_and_tells_where_its_line_is) {
    Letter letter;
    for (int line = 0; line < 9; ++line) {
        letter.ui.type("строка");
        // Four lines of 25 fill the height of 100, so from the fourth on the caret stays at 75 and
        // the text moves instead.
        EXPECT_EQ(letter.caret_y(), std::min(line, 3) * 25);
        letter.ui.press(Key::enter);
    }
    EXPECT_EQ(letter.caret_y(), 75);
    letter.ui.press(Key::home, {.ctrl = true});
    EXPECT_EQ(letter.caret_y(), 0);
}

TEST(TextArea, shows_at_once_when_its_focus_or_its_looks_change) {
    constexpr Colour FRAME{1, 0, 0, 1}, INK{0, 1, 0, 1};
    Letter letter;
    letter.area.set_style(Box::focus, flat_box({.fill = FRAME}));
    letter.write("слова");
    const auto shows = [&](Colour colour) {
        letter.ui.frame();
        return std::ranges::count(letter.ui.graphics.canvas.shown(), colour,
                                  &CanvasRenderer::Shown::colour) > 0;
    };
    EXPECT_TRUE(shows(FRAME));
    letter.area.release_focus();
    EXPECT_FALSE(shows(FRAME));
    EXPECT_FALSE(shows(INK));
    letter.area.set_style(Tone::text, INK);
    EXPECT_TRUE(shows(INK));
}

TEST(TextArea, a_finger_scrolls_where_the_mouse_selects) {
    for (const bool touch : {true, false}) {
        Letter letter;
        letter.write(std::string(40, '\n'));
        const std::size_t caret = letter.area.caret();
        letter.ui.touch = touch;
        // The 41 lines leave plenty to scroll; a finger must leave both caret and selection as
        // they were.
        letter.ui.drag({50, 80}, {50, 20}, 50);
        EXPECT_EQ(letter.area.selected().empty(), touch);
        EXPECT_EQ(letter.area.caret() == caret, touch);
    }
}

}  // namespace
}  // namespace kv
