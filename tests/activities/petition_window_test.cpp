/*
 * Checks that a petition is trimmed, cut to length and sent once, and that the window remembers
 * where it was dragged. The fixture opens the window through UiRoot, while a complaint from the
 * chat comes in through PetitionFace and opens it by itself.
 */
#include "activities/petition_window.h"

#include "activities/petition_messages.h"
#include "engine/ui/text_area.h"
#include "support/window_test.h"

namespace kv {
namespace {

struct Petition : WindowTest<PetitionWindow> {
    Petition() { tree.service<UiRoot>().open_window("petition"); }
    TextArea& text() { return *window().find_below<TextArea>(); }
};

TEST_F(Petition, goes_out_trimmed_and_closes_the_window) {
    // Blank text is not sent and the window stays open. The single letter counted below also
    // proves that nothing went out here.
    fill_in(0, "  \n ");
    press("Отправить");
    EXPECT_TRUE(window().is_open());
    fill_in(0, "\nЗастрял в стене \n");
    press("Застрял");
    picture("petition");
    press("Отправить");
    const auto letters = heard<PetitionSend>();
    ASSERT_EQ(letters.size(), 1);
    EXPECT_EQ(letters[0].text, "Застрял в стене");
    EXPECT_EQ(letters[0].type, 0);
    EXPECT_FALSE(window().is_open());
    EXPECT_EQ(text().text(), "");
    EXPECT_TRUE(button("Застрял")->is_on());
}

TEST_F(Petition, stays_where_the_player_has_dragged_it) {
    const auto shift = [this] { return window().find_below<GameWindow>()->shift; };
    const Vec2 title = window().find_below<TitleBar>()->screen_rect().centre(), way{-80, 30};
    frame(300);  // until the window takes taps
    drag(title, title + way);
    EXPECT_EQ(shift(), way);
    // The shift has to outlive a restart, so it can't be kept in the window alone.
    restart();
    tree.service<UiRoot>().open_window("petition");
    frame();
    EXPECT_EQ(shift(), way);
}

TEST_F(Petition, a_complaint_from_the_chat_is_cut_to_what_the_server_takes) {
    window().close();
    std::string complaint;
    for (int i = 0; i < 400; ++i) complaint += "я";
    module<PetitionFace>(tree.root())->report(complaint);
    EXPECT_TRUE(window().is_open());
    EXPECT_TRUE(button("Нарушитель")->is_on());
    press("Отправить");
    // The limit is 255 characters, not bytes. Each of these letters takes two bytes in UTF-8, so
    // 510 of the 800 bytes remain and no letter is split.
    EXPECT_EQ(heard<PetitionSend>().at(0).text, complaint.substr(0, 255 * 2));
}

}  // namespace
}  // namespace kv
