/*
 * Plays the server to the mail window and checks what it shows and what it sends. The fixture
 * writes item names and switches the mail feature on, which already makes the window ask for its
 * inbox; the tests then say inboxes, letters and outcomes and press buttons by caption. Many of
 * them let an answer come late, after the player has moved on, because such an answer must not
 * replace what he is doing now. heard() hands over the messages sent since it was last asked for
 * that type, so each count covers the steps just before it.
 */
#include "social/mail_window.h"

#include <gmock/gmock.h>

#include "kit/bag_messages.h"
#include "kit/items.h"
#include "kit/server_message.h"
#include "kit/ui_features.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// A fixed time, sent along with the inbox, so that the remaining times of the letters can be told
// in advance.
constexpr std::int32_t NOW = 1'800'000'000, HOUR = 3600;
constexpr std::int32_t SWORD = 1, POTION = 1060;

ItemRecord item(std::int32_t obj, std::int32_t id, std::int32_t count) {
    return {.obj = obj, .id = id, .count = count};
}

// The server offers letters, as it does on the product's own ones.
struct Mail : WindowTest<MailWindow> {
    Mail() {
        files.write("data/items.json", R"({"1": {"name": "Короткий меч", "type": "weapon"},
            "1060": {"name": "Зелье", "type": "etc"}})");
        files.write("data/sysmsg.json", "{}");
        core.config.build.meta_extensions = true;
        tree.service<UiFeatures>().parse("FEATURES:mail=1");
    }
    void open_window() {
        tree.service<UiRoot>().open_window("mail");
        frame();
    }
    // Four letters that differ in what the list has to tell apart: 1 and 2 are unread, 2 asks for
    // money, 2 and 3 hold things, and the time of 4 has already run out.
    void say_inbox() {
        say(Inbox{
            NOW,
            {{{1, "Фонари", "Радомир", 0, NOW + 72 * HOUR, 1, 0}},
             {{2, "", "Эльга из Северной башни", 1, NOW + HOUR / 2, 1, 1}},
             {{3, "О том, что было в сундуке, и о том, чего в нём не было, хотя должно было быть",
               "Тимьян", 0, NOW + 90 * 60, 0, 1}},
             {{4, "Прочитано", "Ждана", 0, NOW - 1, 0, 0}}}});
        frame();
    }
    // Has the id of the third letter in say_inbox(). Kind 0 can be answered, kind 1 cannot; a
    // price above zero makes taking the things a matter to confirm.
    ReceivedLetter letter(std::int32_t kind, std::int64_t price) {
        ReceivedLetter letter;
        letter.id = 3;
        letter.who = "Тимьян";
        letter.topic = "Сундук";
        letter.text = "Держи. Одно зелье я выпил по дороге.\n\nТ.";
        letter.items = {{item(9, SWORD, 1)}, {item(10, POTION, 1200)}};
        letter.price = price;
        letter.kind = kind;
        return letter;
    }
    // Hides the fixture's own files. As a member it is ready before the constructor body writes to
    // it.
    WorldFiles files{TestSession::files};
};

TEST_F(Mail, is_fetched_once_as_soon_as_the_server_offers_it) {
    EXPECT_EQ(heard<InboxRequest>().size(), 1);
    // The same features again are no reason for a second request.
    tree.service<UiFeatures>().parse("FEATURES:mail=1");
    EXPECT_TRUE(heard<InboxRequest>().empty());
    say_inbox();
    EXPECT_TRUE(window().has_news());
    say(LettersRead{0, {{1}, {2}}});
    EXPECT_TRUE(window().has_news()) << "those were letters of his own";
    // Letters 1 and 2 were the unread ones. Naming 2 twice must not upset the result.
    say(LettersRead{1, {{1}, {2}, {2}}});
    EXPECT_FALSE(window().has_news());
    tree.service<UiFeatures>().parse("FEATURES:mail=0");
    EXPECT_FALSE(tree.service<UiRoot>().open_window("mail"));
}

TEST_F(Mail, lists_tell_what_a_letter_brings_and_how_long_it_stays) {
    open_window();
    EXPECT_THAT(shown(), Contains("Писем нет"));
    say_inbox();
    picture("inbox");
    const auto texts = shown();
    EXPECT_THAT(texts, Contains("3 дн."));
    // 72 hours read as three days. Of the half hour, the hour and a half and the time already
    // past, exactly two read as one hour.
    EXPECT_EQ(std::ranges::count(texts, "1 ч."), 2);
    EXPECT_EQ(std::ranges::count(texts, "Вложение"), 1) << "not where money is asked for";
    press("Удалить прочитанные");
    press("Да");
    // Letter 3 has been read as well, but it still holds things and so it stays.
    EXPECT_THAT(heard<ReceivedLetterRemoval>().at(0).letters, ElementsAre(4));
}

TEST_F(Mail, what_a_letter_holds_is_taken_for_its_price) {
    open_window();
    say_inbox();
    say(letter(0, 15'000));
    frame();
    picture("letter");
    press("Забрать");
    press("Да");
    EXPECT_EQ(heard<ItemsTake>().at(0).letter, 3);
    say(ServerMessage{2981});
    // After a refusal the new inbox must leave the letter open, so that the player can try again
    // or return it. After a successful return, further down, the same message leads back to the
    // list.
    say_inbox();
    EXPECT_THAT(shown(), Contains("Инвентарь переполнен, вложения не получены"));
    EXPECT_THAT(shown(), Contains("Забрать")) << "the letter is still there";
    press("Вернуть");
    press("Да");
    EXPECT_EQ(heard<LetterReturn>().size(), 1);
    say_inbox();
    EXPECT_THAT(shown(), Contains("Написать"));

    say(letter(1, 0));
    frame();
    EXPECT_THAT(shown(), Not(Contains("Ответить"))) << "no player has written it";
    // There is no price, so the request goes out without a question.
    press("Забрать");
    EXPECT_EQ(heard<ItemsTake>().size(), 1);
}

TEST_F(Mail, letters_carry_things_for_money) {
    open_window();
    say(letter(0, 0));
    press("Ответить");
    // Postage is 100 for the letter and 1000 for each kind of thing in it.
    EXPECT_THAT(shown(), Contains("Отправка: 100 vaded"));
    press("Вложить предмет");
    EXPECT_EQ(heard<SendableItemsRequest>().size(), 1);
    ItemRecord worn = item(3, 48, 1);
    worn.equipped = true;
    const SendableItems owned{{item(1, SWORD, 1), item(2, POTION, 20), worn}};
    say(owned);
    frame();
    picture("letter_choice");
    press(item_name(window(), SWORD));
    // A second answer to the same wish must not open the choice again once the sword has been
    // taken.
    say(owned);
    frame();
    EXPECT_THAT(shown(), Not(Contains(item_name(window(), POTION)))) << "he has pressed twice";
    press("Вложить предмет");
    say(owned);
    frame();
    press(item_name(window(), POTION));
    // The potions are a stack, so their number is asked for in field 4; the single sword went in
    // without that. Fields 0 to 3 are addressee, topic, text and price.
    fill_in(4, "7");
    press("OK");
    fill_in(2, "Спасибо за меч. Возвращаю меч.");
    // More than 32 bits can hold, so the price has to stay 64 bits wide from the field to the
    // message.
    fill_in(3, "5000000000");
    frame();
    picture("draft");
    // 100 + 2 * 1000: the seven potions count as one thing.
    EXPECT_THAT(shown(), Contains("Отправка: 2 100 vaded"));
    press("Отправить");
    const auto sent = heard<LetterRequest>();
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(sent[0].to, "Тимьян");
    // Addressee and topic were filled in by the reply, not by the test.
    EXPECT_EQ(sent[0].topic, "Re: Сундук");
    ASSERT_EQ(sent[0].items.size(), 2);
    EXPECT_EQ(sent[0].items[1].count, 7);
    EXPECT_EQ(sent[0].price, 5'000'000'000);
    say(LetterOutcome{1});
    EXPECT_EQ(heard<OutboxRequest>().size(), 1);
}

TEST_F(Mail, a_letter_takes_along_what_is_left_of_its_things) {
    open_window();
    const std::vector<ItemRecord> owned{item(1, SWORD, 1), item(2, POTION, 20)};
    say(ItemList{owned});
    press("Написать");
    fill_in(0, "Тимьян");
    fill_in(1, "Сундук");
    for (const std::int32_t kind : {SWORD, POTION}) {
        press("Вложить предмет");
        say(SendableItems{{owned[0], owned[1]}});
        frame();
        press(item_name(window(), kind));
    }
    // Accepts the number offered, which is the whole stack of 20.
    press("OK");
    // The bag changes while the letter is being written: the sword is gone and one potion is
    // missing.
    say(ItemUpdate{{{ItemUpdate::Entry::REMOVED, {.obj = 1}},
                    {ItemUpdate::Entry::CHANGED, item(2, POTION, 19)}}});
    // This press does not send. It tells what is missing and leaves the rest in the letter, now
    // for 100 + 1000; the next press sends it.
    press("Отправить");
    EXPECT_TRUE(heard<LetterRequest>().empty()) << "without the sword it is another letter";
    EXPECT_THAT(shown(), Contains("Нет «Короткий меч» в инвентаре"));
    EXPECT_THAT(shown(), Contains("Отправка: 1 100 vaded"));
    press("Отправить");
    const auto sent = heard<LetterRequest>().at(0).items;
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(sent[0].obj, 2);
    // The 20 chosen before have shrunk to the 19 that are left.
    EXPECT_EQ(sent[0].count, 19);
}

// Each letter costs postage.
TEST_F(Mail, a_letter_goes_once_however_often_the_player_taps) {
    open_window();
    press("Написать");
    fill_in(0, "Тимьян");
    fill_in(1, "Сундук");
    Button& send = *button("Отправить");
    // The first tap sends; the others fall into the time before the answer and do nothing.
    for (int tapped = 0; tapped < 3; ++tapped) tap(send), frame();
    EXPECT_EQ(heard<LetterRequest>().size(), 1);
    say(ServerMessage{3002});  // there is no such player
    // A refusal is an answer too, so the letter may be sent again at once.
    press("Отправить");
    EXPECT_EQ(heard<LetterRequest>().size(), 1);
    // Without any answer the button works again after this wait; otherwise a lost message would
    // block the letter for good.
    advance(6000);  // the answer was lost
    press("Отправить");
    EXPECT_EQ(heard<LetterRequest>().size(), 1);
}

TEST_F(Mail, what_is_being_written_stays_when_something_comes_late) {
    open_window();
    press("Написать");
    fill_in(2, "Дорогой Тимьян!");
    say(letter(0, 0));  // asked for before
    frame();
    EXPECT_THAT(shown(), Contains("Отправить"));

    press("Вложить предмет");
    // Leaves the draft before the list of things has arrived.
    press("К списку");
    say(SendableItems{{item(1, SWORD, 1)}});
    frame();
    EXPECT_THAT(shown(), Not(Contains(item_name(window(), SWORD)))) << "there is no letter for it";

    say(letter(0, 0));
    press("Забрать");
    press("Ответить");
    fill_in(2, "Спасибо");
    // This inbox is the answer to taking the things. It may close a letter being read, but not the
    // reply begun in the meantime.
    say_inbox();
    EXPECT_THAT(shown(), Contains("Отправить"));
}

TEST_F(Mail, the_next_letter_stays_when_the_last_one_is_sent_late) {
    open_window();
    const auto send = [&](const char* text) {
        press("Написать");
        fill_in(0, "Тимьян");
        fill_in(1, "Сундук");
        fill_in(2, text);
        press("Отправить");
    };
    send("Первое");
    press("К списку");
    press("Написать");
    fill_in(2, "Второе");
    // Answers the first letter while the second is being written, so the draft must stay open.
    say(LetterOutcome{1});
    frame();
    EXPECT_THAT(shown(), Contains("Отправить"));
    press("К списку");
    send("Второе");
    // Now the outcome belongs to the letter on the screen, which closes and gives way to the list.
    say(LetterOutcome{1});
    frame();
    EXPECT_THAT(shown(), Contains("Написать"));
}

TEST_F(Mail, a_letter_of_the_other_list_comes_too_late) {
    open_window();
    say_inbox();
    press("Прочитано");
    // Changes to the other list before the letter just asked for has come.
    press("Отправленные");
    ReceivedLetter read = letter(0, 0);
    read.items.clear();
    say(read);
    frame();
    EXPECT_THAT(shown(), Contains("Написать")) << "it would be removed from the wrong list";
}

TEST_F(Mail, the_letters_in_question_go_whatever_is_shown_by_then) {
    open_window();
    say_inbox();
    press("Удалить прочитанные");
    say(LetterOutcome{1});  // of the one before: what he has sent is shown
    // The ids were settled when the question was put. Looking them up now would search the wrong
    // list.
    press("Да");
    EXPECT_THAT(heard<ReceivedLetterRemoval>().at(0).letters, ElementsAre(4));
}

TEST_F(Mail, a_letter_needs_somebody_who_gets_it) {
    open_window();
    press("Написать");
    // Blanks alone do not count as a name.
    fill_in(0, "  ");
    press("Отправить");
    EXPECT_TRUE(heard<LetterRequest>().empty());
    EXPECT_THAT(shown(), Contains("Укажите адресата и тему"));
}

TEST_F(Mail, an_arrival_is_seen_beside_the_small_map) {
    say(MailArrived{});
    frame();
    press("✉");
    EXPECT_TRUE(window().is_open());
    window().close();
    say(MailArrived{});
    // Once the inbox has come with nothing unread, the mark has to go.
    say(Inbox{NOW, {}});
    frame();
    EXPECT_THAT(shown(), Not(Contains("✉")));
    say(MailArrived{});
    tree.service<UiFeatures>().parse("FEATURES:mail=0");
    frame();
    EXPECT_THAT(shown(), Not(Contains("✉")));
    // With mail switched off an arrival must not bring the mark back.
    say(MailArrived{});
    frame();
    EXPECT_THAT(shown(), Not(Contains("✉"))) << "there is no window that it could open";
}

using MailAtFirst = WindowTest<MailWindow>;

// Uses the plain fixture, because Mail switches the feature on before a test begins. The arrival
// is remembered while mail is off, and its mark appears once mail is offered.
TEST_F(MailAtFirst, an_arrival_is_seen_as_soon_as_the_server_offers_mail) {
    core.config.build.meta_extensions = true;
    say(MailArrived{});
    frame();
    EXPECT_THAT(shown(), Not(Contains("✉")));
    tree.service<UiFeatures>().parse("FEATURES:mail=1");
    frame();
    EXPECT_THAT(shown(), Contains("✉"));
    EXPECT_EQ(heard<InboxRequest>().size(), 1);
}

}  // namespace
}  // namespace kv
