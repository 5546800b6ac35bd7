/*
 * Opens yes-no, number and text forms over an empty module, works them by taps, keys and passing
 * time, and collects what their callbacks report in one string. As answers only grows unless a
 * test clears it, each comparison also shows that no callback has run twice or after a cancel. A
 * form leaves the tree with a frame, so the helpers run frames around their input.
 */
#include "kit/forms.h"

#include <gtest/gtest.h>

#include "engine/ui/text_field.h"
#include "kit/amount_picker.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "support/test_client.h"

namespace kv {
namespace {

class FormsTest : public testing::Test {
protected:
    // The frame before the tap lays out a form that was only just opened; the one after it lets a
    // closed form disappear.
    void press(const char* text) {
        client.frame();
        client.tap(*client.button(text));
        client.frame();
    }
    ModalFrame* form() { return client.tree.root().find_below<ModalFrame>(); }
    // Replaces the text of the first field in the tree, which in the number form is the one for
    // Arrows.
    void type_anew(std::string text) {
        client.frame();
        auto& field = *client.tree.root().find_below<TextField>();
        field.grab_focus();
        field.select_all();
        client.type(std::move(text));
    }
    const std::string& typed() { return client.tree.root().find_below<TextField>()->text(); }

    TestClient client;
    Control& screen = client.open<Module>();
    std::string answers;
};

TEST_F(FormsTest, a_question_is_answered_once_whatever_ends_it) {
    const auto ask = [&] {
        answers.clear();
        ask_yes_no(screen, {.text = "Sure?", .seconds = 3, .title = "Title"},
                   [&](bool yes) { answers += yes ? "yes " : "no "; });
        client.advance(2000);
    };
    ask();
    press("Да");
    // Goes past the 3 seconds of the question, whose time limit must not add a "no" to the answer
    // given.
    client.advance(3000);
    EXPECT_EQ(answers, "yes ");
    ask();
    EXPECT_EQ(answers, "");
    // 2000 ms have passed in ask, so this makes 3.1 seconds and the time limit answers "no".
    client.advance(1100);
    EXPECT_EQ(answers, "no ");
    ask();
    press("✕");
    EXPECT_EQ(answers, "no ");
    ask();
    ModalFrame& last = *form();
    last.dismiss();
    // No frame has run since the first call, so the form is still there and has to ignore the
    // second.
    last.dismiss();
    client.frame();
    EXPECT_EQ(answers, "no ");
    EXPECT_EQ(form(), nullptr);
}

// The price often stands at the end.
TEST_F(FormsTest, a_long_question_scrolls_to_its_end) {
    screen.fill_parent();
    std::string text;
    for (int line = 0; line < 60; ++line) text += "Rule " + std::to_string(line) + "\n";
    ask_yes_no(screen, {.text = as_is(text + "Pay 5000?")}, [&](bool) { answers += "yes"; });
    client.frame();
    auto& area = *form()->find_below<ScrollArea>();
    area.to_end();
    client.frame();
    client.picture("long_question");
    const auto& words = *area.find_below<Label>();
    EXPECT_TRUE(words.text().ends_with("Pay 5000?"));
    // Scrolled to the end, the last line must touch the lower edge of the area and not be cut off.
    EXPECT_FLOAT_EQ(words.screen_rect().end().y, area.screen_rect().end().y);
    press("Да");
    EXPECT_EQ(answers, "yes");
}

TEST_F(FormsTest, numbers_stay_between_nothing_and_the_most) {
    const auto ask = [&] {
        number_form(screen, "How many?", {{"Arrows", 20, 50}, {"Coins"}}, [&](const auto& numbers) {
            for (const auto number : numbers) answers += std::to_string(number) + " ";
        });
    };
    ask();
    type_anew("75");
    EXPECT_EQ(typed(), "50");
    type_anew("04");
    EXPECT_EQ(typed(), "4");
    // 4 - 10 stops at 0, then +1 gives 1. Coins, left alone, answer 1 as well, hence "1 1 ".
    press("-10");
    EXPECT_EQ(typed(), "0");
    press("+1");
    press("OK");
    EXPECT_EQ(answers, "1 1 ");
    ask();
    client.frame();
    // The third child of the box is the row of Coins; the index depends on the order in which the
    // form adds its children.
    const auto* second = client.tree.root().find_below<ModalFrame>()->box.children()[2].get();
    EXPECT_EQ(client.tree.root().find_below<AmountPicker>()->screen_rect().at.x,
              second->child<AmountPicker>()->screen_rect().at.x)
        << "amounts stand below each other";
    press("Все");
    press("OK");
    EXPECT_EQ(answers, "1 1 50 1 ");
    ask();
    press("Отмена");
    EXPECT_EQ(answers, "1 1 50 1 ");
    EXPECT_EQ(form(), nullptr);
    ask();
    client.frame();
    // The first field has the focus with its number selected, so the 7 replaces it instead of
    // being appended.
    client.type("7");  // at once
    client.press(Key::enter);
    client.frame();
    EXPECT_EQ(answers, "1 1 50 1 7 1 ");
    EXPECT_EQ(form(), nullptr);
}

TEST_F(FormsTest, a_text_is_trimmed_checked_and_taken) {
    const auto ask = [&](bool allow_empty) {
        const auto check = [](const std::string& text) { return text == "bad" ? "Wrong" : ""; };
        ask_text(screen,
                 {.title = "Name", .max_length = 5, .allow_empty = allow_empty, .check = check},
                 [&](const std::string& text) { answers += "[" + text + "]"; });
        client.frame();
    };
    ask(false);
    // Trimming comes before the check: " bad " is refused as "bad" and the form stays open.
    client.type(" bad ");
    press("OK");
    EXPECT_EQ(answers, "");
    ASSERT_TRUE(form());
    // The limit counts characters, not bytes, and applies before trimming: " Ядвига" is cut to "
    // Ядви", which leaves four letters.
    type_anew(" Ядвига");
    client.press(Key::enter);
    client.frame();
    EXPECT_EQ(answers, "[Ядви]");
    // Blank text closes the form either way, but the callback hears of it only when empty text is
    // allowed, so a single "[]" is added.
    for (const bool allow_empty : {false, true}) {
        ask(allow_empty);
        client.type("  ");
        press("OK");
        EXPECT_EQ(form(), nullptr);
    }
    EXPECT_EQ(answers, "[Ядви][]");
}

}  // namespace
}  // namespace kv
