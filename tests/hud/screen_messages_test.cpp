/*
 * Sends the server's on-screen message packets to ScreenMessages and compares the labels that then
 * stand below it. say() builds a packet, run() lets simulated seconds pass, and shown() reads the
 * texts back in the order of the children. The last test needs none of this: it resizes a bare
 * client and counts how often ScreenSettle has the size told again.
 */
#include "hud/screen_messages.h"

#include <gmock/gmock.h>

#include "engine/ui/label.h"
#include "hud/screen_settle.h"
#include "support/test_session.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::ElementsAre;

class ScreenMessagesTest : public testing::Test {
protected:
    // The members are initialised before this body runs, so ScreenMessages is open already when
    // the world is entered. Number 7 has a text here and 8 has none.
    ScreenMessagesTest() {
        WorldFiles(test.files)
            .write("data/sysmsg.json",
                   R"({"0": {"text": "Связи нет"}, "7": {"text": "Осада началась"}})");
        test.enter_world();
    }

    void say(int type, int message, int place, int ms, const std::string& text) {
        test.say(
            Packet(0xFE).h(0x38).d(type).d(message).d(place).d(0).d(0).d(0).d(0).d(0).d(ms).d(0).s(
                text));
    }
    std::vector<std::string> shown() {
        std::vector<std::string> texts;
        for (const auto& child : messages.children())
            texts.push_back(static_cast<Label&>(*child).text());
        return texts;
    }
    // advance() takes milliseconds, so run(3.7) lets 3700 pass.
    void run(double seconds) { test.advance(seconds * 1000); }

    TestSession test;
    ScreenMessages& messages = test.open<ScreenMessages>();
};

// "Три" takes place 5 from "Один", while "Два" keeps place 1. All ask for 3000 ms and must be gone
// after 3700.
TEST_F(ScreenMessagesTest, stand_in_their_places_until_others_come) {
    say(1, 0, 5, 3000, "Один");
    say(1, 0, 1, 3000, "Два");
    say(1, 0, 5, 3000, "Три");
    EXPECT_THAT(shown(), ElementsAre("Два", "Три"));
    const Rect left = static_cast<Label&>(*messages.children()[0]).screen_rect();
    EXPECT_EQ(left.at, Vec2(80, 118));
    run(3.7);
    EXPECT_THAT(shown(), ElementsAre());
}

// Ten covered seconds would use up the 3 asked for if they counted. Two seconds in sight must
// still leave the text standing.
TEST_F(ScreenMessagesTest, wait_until_the_world_can_be_seen) {
    test.core.power.world.covered = true;
    say(1, 0, 5, 3000, "Добро пожаловать");
    run(10);
    test.core.power.world.covered = false;
    run(2);
    EXPECT_THAT(shown(), ElementsAre("Добро пожаловать"));
}

// The texts come 0.3 s apart, well within the 3 s of each, so a new label must not be moved aside
// by the one before it.
TEST_F(ScreenMessagesTest, count_down_in_one_place) {
    const auto place = [&](const std::string& text) {
        say(1, 0, 5, 3000, text);
        run(0.3);
        return static_cast<Label&>(*messages.children().back()).screen_rect().at;
    };
    const Vec2 first = place("3");
    EXPECT_EQ(place("2"), first);
    EXPECT_EQ(place("1"), first);
}

TEST_F(ScreenMessagesTest, stay_on_the_screen_of_a_large_interface) {
    test.ui.set_content_scale(1.25f);
    say(1, 0, 1, 3000, "Слева");
    say(1, 0, 3, 3000, "Справа");
    test.frame();
    const Rect screen{{0, 0}, test.ui.size()};
    for (const auto& child : messages.children()) {
        const Rect label = static_cast<Label&>(*child).screen_rect();
        // Clamping changes a rectangle that sticks out, so an unchanged one lies wholly on the
        // screen.
        EXPECT_EQ(label.clamped_into(screen), label);
    }
}

TEST_F(ScreenMessagesTest, never_cover_the_screen) {
    std::string text;
    for (int i = 0; i < 10'000; ++i) text += "осада ";
    say(1, 0, 2, 3000, text);
    test.frame();
    auto& label = static_cast<Label&>(*messages.children()[0]);
    EXPECT_LT(label.screen_rect().size.y, 250);
}

TEST_F(ScreenMessagesTest, may_have_a_text_of_the_client) {
    // Type 0 with a message number takes the text from the client's file. With number 0 the
    // packet's own text is shown, not "Связи нет".
    say(0, 7, 2, 0, "");
    EXPECT_THAT(shown(), ElementsAre("Осада началась"));
    run(1.7);  // none is too short to be read
    say(0, 8, 99, 500'000, "Другой текст");
    say(0, 0, 99, 500'000, "Свой текст");
    say(0, 0, 3, 3000, "  ");
    EXPECT_THAT(shown(), ElementsAre("Свой текст"));
    // 500 seconds were asked for, yet the label must be gone by now: the server cannot keep one
    // standing that long.
    run(20.7);
    EXPECT_THAT(shown(), ElementsAre());
}

TEST(ScreenSettle, tells_the_size_again_when_the_screen_has_settled) {
    TestClient client;
    client.open<ScreenSettle>();
    client.advance(1000);
    int told = 0;
    client.ui.size_changed.connect(client.tree.root(), [&] { ++told; });
    // The resizes come 200 ms apart and are told at once, which makes 2. The quiet second after
    // them adds one more for both together, not one for each.
    for (const float width : {1300.0f, 1400.0f}) {
        client.resize({width, 720});
        client.advance(200);
    }
    EXPECT_EQ(told, 2);
    client.advance(1000);
    EXPECT_EQ(told, 3);

    client.window.input.push(Notice::focus_gained);
    client.advance(1000);
    EXPECT_EQ(told, 4);
    client.advance(5000);
    EXPECT_EQ(told, 5);
}

}  // namespace
}  // namespace kv
