#include "activities/petition_window.h"

#include <gtest/gtest.h>

#include "activities/petition_messages.h"
#include "engine/ui/text_area.h"
#include "kit/ui_root.h"
#include "support/test_session.h"

namespace kv {
namespace {

class PetitionTest : public testing::Test {
protected:
    PetitionTest() {
        session.enter_world();
        session.open<UiRoot>(modules);
        session.tree.service<UiRoot>().open_window("petition");
    }
    void press(const char* text) {
        session.frame();
        session.tap(*session.button(text));
        session.frame();
    }
    std::vector<PetitionSend> sent() { return session.heard<PetitionSend>(); }

    const Modules modules{{"86_petition", make_module<PetitionWindow>}};
    TestSession session;
    PetitionWindow& window() { return *module<PetitionWindow>(session.tree.root(), "86_petition"); }
    TextArea& text() { return *window().find_below<TextArea>(); }
};

TEST_F(PetitionTest, goes_out_trimmed_and_closes_the_window) {
    text().set_text("  \n ");
    press("Отправить");
    EXPECT_TRUE(window().is_open());
    text().set_text("\nЗастрял в стене \n");
    press("Застрял");
    press("Отправить");
    const auto letters = sent();
    ASSERT_EQ(letters.size(), 1);
    EXPECT_EQ(letters[0].text, "Застрял в стене");
    EXPECT_EQ(letters[0].type, 0);
    EXPECT_FALSE(window().is_open());
    EXPECT_EQ(text().text(), "");
    EXPECT_TRUE(session.button("Застрял")->is_on());
}

TEST_F(PetitionTest, a_complaint_from_the_chat_is_cut_to_what_the_server_takes) {
    window().close();
    std::string complaint;
    for (int i = 0; i < 400; ++i) complaint += "я";
    module<PetitionFace>(session.tree.root(), "86_petition")->report(complaint);
    EXPECT_TRUE(window().is_open());
    EXPECT_TRUE(session.button("Нарушитель")->is_on());
    press("Отправить");
    EXPECT_EQ(sent().at(0).text, complaint.substr(0, 255 * 2));
}

}  // namespace
}  // namespace kv
