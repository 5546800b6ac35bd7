/*
 * Checks the questions that appear over the world: invitations from other players, confirmations
 * the server wants and the choice after death. Invitations line up and share one clock, and
 * neither they nor the server's questions run out while the world is covered. A good part is about
 * fast tapping, where a tap meant for one thing must not answer what appears at the same spot. The
 * tests let time pass in small frames and then compare which answers were sent.
 */
#include "social/server_dialogs.h"

#include <gmock/gmock.h>

#include "net/world_messages.h"
#include "social/friends_window.h"
#include "social/question_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::IsEmpty;
using testing::Not;

struct Dialogs : WindowTest<ServerDialogs> {
    // With no texts in the file, a question of the server shows a general wording and its
    // arguments.
    Dialogs() { WorldFiles(files).write("data/sysmsg.json", "{}"); }
    void pass(double seconds) {
        // Adding up 0.1 is not exact and may give one frame more or less, so the tests stay a
        // second away from the limit of 15, at 14 and at 16.
        for (double t = 0; t < seconds; t += 0.1) frame(100);
    }
    template <class Answer>
    std::vector<int> answers() {
        std::vector<int> all;
        for (const Answer& answer : heard<Answer>()) all.push_back(answer.yes);
        return all;
    }
};

TEST_F(Dialogs, invitations_wait_for_each_other) {
    say(FriendInvitation{"Ждана"});
    say(ClanInvitation{7, "Прилив"});
    say(DuelInvitation{"Брон", 1});
    pass(0.5);
    EXPECT_THAT(shown(), Contains("Ждана хочет добавить вас в друзья. Согласиться?"));
    EXPECT_THAT(shown(), Contains("15 с  ·  ещё заявок: 2"));
    picture("invitation");
    hasty = true;
    // The place is taken once, since after the first tap the button may belong to the next
    // question.
    const Vec2 at = button("Да")->screen_rect().centre();
    tap(at), tap(at);  // the second one was not meant for the next invitation
    EXPECT_THAT(heard<ClanAnswer>(), IsEmpty());
    pass(0.5);
    // The message brings a 7 and the name of the clan but no name of a player, so the text speaks
    // of a player in general.
    EXPECT_THAT(shown(), Contains("Игрок приглашает вас в клан «Прилив». Вступить?"));
    press(Key::escape);
    pass(0.5);
    EXPECT_THAT(shown(), Contains("Брон вызывает вашу группу на дуэль. Принять?"));
    press("Да");
    pass(0.2);
    const auto duels = heard<DuelAnswer>();
    ASSERT_EQ(duels.size(), 1);
    EXPECT_EQ(duels[0].of_parties, 1);
    EXPECT_EQ(duels[0].yes, 1);
    EXPECT_THAT(shown(), IsEmpty());
}

// Both came together and both are refused after 15 seconds. If the second had its own time after
// the first, only one answer would be there at 16.
TEST_F(Dialogs, silence_is_a_no_for_all_who_have_waited) {
    for (const char* name : {"Ждана", "Брон"}) say(FriendInvitation{name});
    pass(14);
    EXPECT_THAT(answers<FriendAnswer>(), IsEmpty());
    pass(2);
    EXPECT_EQ(answers<FriendAnswer>(), (std::vector<int>{0, 0}));
    EXPECT_THAT(shown(), IsEmpty());
}

// The 16 seconds under cover do not count. The full 15 begin when the cover goes, so there is
// silence at 14 and a no at 16.
TEST_F(Dialogs, an_invitation_has_its_time_once_the_world_can_be_seen) {
    core.power.world.covered = true;
    say(FriendInvitation{"Ждана"});
    pass(16);
    core.power.world.covered = false;
    pass(14);
    EXPECT_THAT(answers<FriendAnswer>(), IsEmpty());
    pass(2);
    EXPECT_EQ(answers<FriendAnswer>(), (std::vector<int>{0}));
}

TEST_F(Dialogs, a_question_waits_until_the_world_can_be_seen) {
    core.power.world.covered = true;
    say(ConfirmRequest{.ms = 15'000});
    pass(16);
    // Escape must not answer a question that cannot be seen yet.
    press(Key::escape);
    core.power.world.covered = false;
    pass(14);
    EXPECT_THAT(heard<ConfirmAnswer>(), IsEmpty());
    pass(2);
    EXPECT_EQ(heard<ConfirmAnswer>().size(), 1);
}

struct DialogsAndFriends : WindowTest<ServerDialogs, FriendsWindow> {};

TEST_F(DialogsAndFriends, a_question_leaves_an_open_window_in_sight) {
    // The 600 ms let the question come to rest before its place is read.
    const auto top = [this] {
        advance(600);
        return button("Да")->screen_rect().at.y;
    };
    say(FriendInvitation{"Ждана"});
    EXPECT_GT(top(), 130);
    tree.root().find_below<FriendsWindow>()->open();
    EXPECT_LT(top(), 50);
}

TEST_F(Dialogs, the_server_asks_in_words_that_nobody_else_can_shape) {
    using Argument = ServerMessage::Argument;
    // The 5 and the 77 come back in the answer, by which the server can tell what was meant. The
    // text is a word a button might bear, and it has to stand behind the question as a mere
    // argument.
    say(ConfirmRequest{{5, {{.kind = Argument::TEXT, .text = "Отмена"}}}, 0, 77});
    pass(0.5);
    EXPECT_THAT(shown(), Contains("Подтвердить? Отмена"));
    press("Да");
    const auto answers = heard<ConfirmAnswer>();
    ASSERT_EQ(answers.size(), 1);
    EXPECT_EQ(answers[0].message, 5);
    EXPECT_EQ(answers[0].request, 77);
    EXPECT_EQ(answers[0].yes, 1);
}

// They appear where he has just tapped, and he taps on.
TEST_F(Dialogs, a_tapping_player_answers_nothing_that_he_has_not_seen) {
    hasty = true;
    // Three taps 80 ms apart fall on something that has just appeared and do nothing. The fourth
    // comes 180 ms after the third, and that pause is enough for it to count.
    const auto tap_on = [this](std::string_view answer) {
        const Vec2 at = button(answer)->screen_rect().centre();
        for (int tapped = 0; tapped < 3; ++tapped) tap(at), frame(80);
        frame(100);
        tap(at);
    };
    const ConfirmRequest summons{{5, {{.kind = ServerMessage::Argument::TEXT, .text = "Брон"}}}, 0};
    say(summons);
    frame();
    tap_on("Да");
    EXPECT_EQ(heard<ConfirmAnswer>().size(), 1) << "the last one counts";
    frame();
    say(OwnDeath{1, {1, 0, 0, 0}, 0});
    frame();
    tap_on("В город");
    EXPECT_EQ(heard<RestartPointRequest>().size(), 1);
}

// Two taps on one answer are one.
TEST_F(Dialogs, what_a_question_has_covered_is_not_tapped_with_it) {
    hasty = true;
    const ConfirmRequest summons{{5, {{.kind = ServerMessage::Argument::TEXT, .text = "Брон"}}}, 0};
    const auto answer_twice = [this] {
        advance(600);
        // A failed ASSERT leaves just this lambda, and the test goes on after it.
        ASSERT_NE(button("Да"), nullptr);
        const Vec2 at = button("Да")->screen_rect().centre();
        tap(at), frame(80), tap(at), frame(80);
    };
    say(summons);
    say(summons);
    answer_twice();
    EXPECT_EQ(heard<ConfirmAnswer>().size(), 1);
    answer_twice();
    EXPECT_EQ(heard<ConfirmAnswer>().size(), 1) << "the other one waits until it is seen";

    // The choice after death lies under the question now. The second tap must not fall through to
    // it and send the player back.
    say(OwnDeath{1, {1, 1, 1, 0}, 0});
    say(summons);
    answer_twice();
    EXPECT_EQ(heard<ConfirmAnswer>().size(), 1);
    EXPECT_THAT(heard<RestartPointRequest>(), IsEmpty());
}

TEST_F(Dialogs, who_lives_again_is_not_asked_any_more_whether_he_wants_to) {
    say(OwnDeath{1, {1, 0, 0, 0}, 0});
    for (const char* who : {"Ода", "Брон"})
        say(ConfirmRequest{{5, {{.kind = ServerMessage::Argument::TEXT, .text = who}}}, 0});
    pass(0.5);
    EXPECT_THAT(shown(), Contains("Подтвердить? Брон"));
    say(Revived{1});
    frame();
    EXPECT_THAT(shown(), IsEmpty());
    // The question that was waiting gets its no as well, so two answers are there and their sum is
    // 0.
    const auto answers = heard<ConfirmAnswer>();
    ASSERT_EQ(answers.size(), 2);
    EXPECT_EQ(answers[0].yes + answers[1].yes, 0);
}

TEST_F(Dialogs, the_dead_choose_where_to_come_back) {
    // The player is object 1, so the death of object 2 opens nothing.
    say(OwnDeath{2, {1, 1, 1, 1}, 1});  // somebody else
    frame();
    EXPECT_THAT(shown(), IsEmpty());
    say(OwnDeath{1, {}, 0});
    frame();
    EXPECT_THAT(shown(), Contains("Ожидайте воскрешения"));
    // The new message replaces the waiting text. The third flag offers the castle, and the type
    // sent is its index from zero, 2.
    say(OwnDeath{1, {1, 0, 1, 0}, 1});
    frame();
    EXPECT_THAT(shown(), Not(Contains("Ожидайте воскрешения")));
    picture("death");
    press("В замок");
    EXPECT_EQ(heard<RestartPointRequest>().at(0).type, 2);
    say(Revived{1});
    frame();
    EXPECT_THAT(shown(), IsEmpty());
}

}  // namespace
}  // namespace kv
