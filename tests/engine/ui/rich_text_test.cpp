/*
 * Checks a long chat of rich text inside a scroll area: where it stays scrolled, how much work a
 * new line costs, and who gets a press on or beside a link. Chat fills the text with 400 equal
 * lines and draws one frame, so the tests begin with the newest line in view. Work is measured by
 * the calls the fonts have counted and by the letters on the canvas.
 */
#include "engine/ui/rich_text.h"

#include <algorithm>

#include "engine/ui/scroll_area.h"
#include "support/fixed_fonts.h"
#include "support/test_ui.h"

namespace kv {
namespace {

// Lines 25 + 1 high, of which ten show.
struct Chat {
    TestUi ui;
    ScrollArea& area = ui.open<ScrollArea>();
    RichText& text = area.make<RichText>();

    Chat() {
        area.set_size({300, 260});
        area.follows_end = true;
        for (int i = 0; i < 400; ++i) say("Орк");
        ui.frame();
    }
    void say(const std::string& name) {
        // Two runs make a line of 3 + 13 = 16 letters for "Орк"; the name alone carries the link.
        const TextRun line[]{{.text = name, .size = 20, .link = "pl:" + name},
                             {.text = ": кто в рейд?", .size = 20}};
        text.append(line);
    }
    int measured() { return static_cast<FixedFonts&>(*ui.fonts).measured; }
    std::size_t letters() {
        return std::ranges::count_if(ui.graphics.canvas.shown(),
                                     [](const auto& shown) { return shown.picture; });
    }
};

TEST(RichText, stays_at_its_end_unless_the_player_has_scrolled_back) {
    Chat chat;
    // The area is 260 high and shows 260 / 26 = 10 lines, so 400 - 10 lines lie above. At half the
    // height five show, and 401 - 5 = 396.
    EXPECT_EQ(chat.area.offset().y, 390 * 26);
    chat.say("Эльф");
    chat.ui.frame();
    EXPECT_EQ(chat.area.offset().y, 391 * 26);
    chat.area.set_size({300, 130});
    chat.ui.frame();
    EXPECT_EQ(chat.area.offset().y, 396 * 26);

    chat.area.scroll_to({0, 1000});
    chat.say("Эльф");
    chat.ui.frame();
    EXPECT_EQ(chat.area.offset().y, 1000);
    chat.text.clear();
    chat.ui.frame();
    EXPECT_EQ(chat.area.offset().y, 0);
}

TEST(RichText, a_new_line_costs_one_wrap_and_draws_only_what_is_seen) {
    Chat chat;
    const std::size_t letters = chat.letters();
    // Far fewer than the 400 lines may be drawn; up to 25 lines' worth of letters leaves room
    // around the ten in view.
    EXPECT_LT(letters, 16u * 25);
    const int before = chat.measured();
    chat.say("Эльф");
    chat.text.remove_first(1);
    chat.ui.frame();
    // Wrapping the whole chat anew would measure hundreds of times. Adding one line and removing
    // another may cost six.
    EXPECT_LE(chat.measured(), before + 6);
    EXPECT_EQ(chat.text.count(), 400u);

    chat.area.scroll_to({0, 0});
    chat.ui.frame();
    EXPECT_GT(chat.letters(), 10u * 12);
}

TEST(RichText, a_tap_on_a_link_gives_its_target_and_a_drag_does_not) {
    Chat chat;
    std::vector<std::string> pressed;
    chat.text.link_pressed.connect(chat.text, [&](const auto& link) { pressed.push_back(link); });
    // The name is 30 wide, so x = 15 is on the link and x = 100 is on the plain text after it.
    chat.ui.tap(Vec2{15, 100});
    chat.ui.tap(Vec2{100, 100});
    chat.ui.drag({15, 100}, {15, 150});
    EXPECT_EQ(pressed, std::vector<std::string>{"pl:Орк"});
}

TEST(RichText, on_a_button_leaves_it_the_press_beside_its_links) {
    TestUi ui;
    auto& button = ui.open<Button>();
    button.make<RichText>().append(TextRun{.text = "ссылка", .size = 20, .link = "x"});
    button.set_size({300, 40});
    ui.frame();
    ui.down({200, 10}, 0);
    EXPECT_TRUE(button.held());
    ui.down({10, 10}, 1);
    ui.up(0);
    // Finger 1 is still down on the link here. If the button had taken that press too, it would
    // still be held.
    EXPECT_FALSE(button.held());
}

}  // namespace
}  // namespace kv
