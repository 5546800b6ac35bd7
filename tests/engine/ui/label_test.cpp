/*
 * Checks which text a label ends up showing after wrapping, shortening and translation. The first
 * test counts the letters that reach the canvas, the others compare the shown text with the one
 * that was set.
 */
#include "engine/ui/label.h"

#include "engine/base/text.h"
#include "engine/ui/button.h"
#include "support/test_ui.h"

namespace kv {
namespace {

TEST(Label, ends_in_an_ellipsis_where_its_last_line_is_not_the_end) {
    // Four letters of width 10 fill the label's 40. The longer text shows "aaaa" and "bb…", which
    // is 4 + 3 = 7 letters; the shorter one ends with its second line and shows 4 + 2 = 6.
    for (const auto& [text, letters] : {std::pair{"aaaa bb cccc", 7u}, {"aaaa bb", 6u}}) {
        TestUi ui;
        constexpr float SIZE = 20;  // of a letter, which is half as wide
        auto& label = ui.open<Label>(text, SIZE, WHITE);
        label.set_wrap(true, 2);
        label.set_ellipsis(true);
        label.set_size({4 * SIZE / 2, 100});
        ui.frame();
        EXPECT_EQ(ui.graphics.canvas.shown().size(), letters) << text;
    }
}

TEST(Label, shows_a_long_page_but_not_every_sign_there_is) {
    std::string page, signs;
    // 1500 * 12 + 5 = 18005 letters made of few different signs are shown whole. The 0x5000 =
    // 20480 different signs below are cut to 2000 and an ellipsis.
    for (int word = 0; word < 1500; ++word) page += "вода и соль ";
    page += "конец";
    for (char32_t sign = 0x4E00; sign < 0x9E00; ++sign) text::append(signs, sign);
    TestUi ui;
    auto& label = ui.open<Label>(page);
    EXPECT_EQ(label.shown_text(), page);
    label.set_text(signs);
    EXPECT_EQ(text::length(label.shown_text()), 2001u);
    EXPECT_TRUE(label.shown_text().ends_with("…"));
}

TEST(Label, follows_the_language_where_it_is_translated) {
    TestUi ui;
    std::string language = "en";
    ui.ui.translate = [&](const std::string& text) { return text + " in " + language; };
    auto& column = ui.open<Column>();
    auto& button = column.make<Button>("Close");
    auto& label = column.make<Label>("Bag");
    auto& names = column.make<Column>();
    // Set on the column, this also holds for the label inside it.
    names.set_translates(false);
    auto& name = names.make<Label>("Bag");
    for (const char* now : {"en", "ru", "en"}) {
        language = now;
        ui.ui.language_changed();
        ui.frame();
        EXPECT_EQ(button.shown_text(), "Close in " + language);
        EXPECT_EQ(label.shown_text(), "Bag in " + language);
        // The text that was set stays as it was, so each change of language translates from it and
        // not from the last translation.
        EXPECT_EQ(label.text(), "Bag");
        EXPECT_EQ(name.shown_text(), "Bag");
    }
}

}  // namespace
}  // namespace kv
