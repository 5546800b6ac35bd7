/*
 * Plays a server to the party search window and to the command channel window, both of which
 * belong to PartyMatch. A test hands in messages with say, lets a frame pass so that the screen
 * follows, presses what is shown and reads with heard what was sent in return. The two fixtures
 * differ in the window they open and in whether Party is loaded beside it. Much of it is about
 * order: rooms and channels that end while a question is open, and answers that come after the
 * window was closed.
 */
#include "social/party_match.h"
#include "net/world_messages.h"

#include <gmock/gmock.h>

#include "net/party_messages.h"
#include "social/party.h"
#include "support/window_test.h"

namespace kv {
namespace {

using testing::Contains;
using testing::Not;

constexpr std::int32_t ANNA = 1;  // the player

// Party is loaded as well because inviting somebody from a room ends in an InviteToParty.
struct PartySearch : WindowTest<PartyMatch, Party> {
    PartySearch() {
        tree.service<UiRoot>().open_window("partymatch");
        frame();
    }
    // Room 7 holds up to 9 people of levels 35 to 45 and shares loot by way 3; the tests find the
    // 7 and the 3 again in what is sent. The last number of a member is 1 for the leader, 2 for
    // somebody already in the party and 0 for the rest.
    void say_own_room(std::int32_t leads) {
        say(OwnRoom{{7, 9, 35, 45, 3}, 2, "К Ольховым прудам"});
        say(RoomMembers{leads,
                        {{ANNA, "Anna", 0, 40, 2, leads ? 1 : 0},
                         {5, "Всеслава Долгоречная", 15, 38, 2, 0},
                         {6, "Тимьян", 8, 41, 2, 2}}});
        frame();
    }
    // Found by its place, second in the row of the button that changes the room, so it can be
    // asked only while that button is shown.
    bool may_invite() {  // the chosen one; the target's menu has a button of the same name
        const auto& buttons = button("Изменить")->parent()->children();
        return !static_cast<Button&>(*buttons[1]).disabled();
    }
    // The name is a label inside the row, and the press has to go to the button around it.
    void choose(const char* name) {
        find_label(tree.root(), name)->ancestor<Button>()->press();
        frame();
    }
};

TEST_F(PartySearch, finds_rooms_of_a_region) {
    EXPECT_EQ(heard<RoomListRequest>().at(0).region, -1);
    EXPECT_THAT(shown(), Contains("Загрузка..."));
    say(RoomList{});
    frame();
    EXPECT_THAT(shown(), Contains("Комнат нет. Создайте свою."));
    press("Все регионы");
    say(RoomList{42,
                 {{3, "Корнилий", 1, 20, 40, 9, "К маяку и обратно", {{0, "Корнилий"}}},
                  {4,
                   "Эльга из Северной башни",
                   99,
                   76,
                   85,
                   7,
                   "Собираем всех, кто не боится ни темноты, ни сырости, ни старых песен",
                   {{15, "Эльга"}, {8, "Тимьян"}}}}});
    frame();
    picture("rooms");
    EXPECT_THAT(shown(), Contains("Лидер: Эльга из Северной башни   Регион 99   Ур. 76-85"));
    // Two people are listed in the second room, and its limit is 7.
    EXPECT_THAT(shown(), Contains("2/7"));
    choose("К маяку и обратно");
    press("Да");
    press("Автоподбор");
    // Choosing a room sends its request after a yes, the automatic search sends one at once. The
    // second request names a region, -2, and no longer the -1 with which the window began.
    const auto wishes = heard<RoomEntryRequest>();
    ASSERT_EQ(wishes.size(), 2);
    EXPECT_EQ(wishes[0].id, 3);
    EXPECT_EQ(wishes[1].region, -2);
}

TEST_F(PartySearch, whoever_leads_a_room_fills_his_party_from_it) {
    say_own_room(1);
    // Nobody is chosen yet, so there is nobody to invite.
    EXPECT_FALSE(may_invite());
    choose("Anna");
    EXPECT_TRUE(button("Выгнать")->disabled()) << "nobody sends himself away";
    choose("Тимьян");
    EXPECT_FALSE(may_invite()) << "he is in it already";
    choose("Всеслава Долгоречная");
    picture("own_room");
    press("В группу");
    // The loot is that of the room's terms, the 3 from say_own_room.
    EXPECT_EQ(heard<InviteToParty>().at(0).loot, 3);
    press("Ожидающие");
    say(SeekerList{2, {{"Бражник", 53, 38}, {"Ундина Тихая", 25, 40}}});
    frame();
    picture("seekers");
    choose("Бражник");
    press("Да");
    EXPECT_EQ(heard<SeekerInvitation>().at(0).name, "Бражник");
    press("К комнате");
    press("Распустить");
    press("Да");
    EXPECT_EQ(heard<RoomDissolution>().at(0).number, 7);
    // The end of the room makes the window ask for the list again.
    say(RoomClosed{});
    EXPECT_EQ(heard<RoomListRequest>().size(), 1);
    window().close();
    EXPECT_EQ(heard<SeekerExit>().size(), 1);
}

TEST_F(PartySearch, what_belongs_to_a_room_goes_with_it) {
    say_own_room(1);
    press("Ожидающие");
    say(SeekerList{1, {{"Бражник", 53, 38}}});
    // This opens the question whether to invite him, which must vanish with the room although it
    // stands on the page of seekers.
    press("Бражник");
    say(RoomClosed{});  // and the next list is still on its way
    frame();
    for (const char* gone : {"К комнате", "Изменить", "Да", "К Ольховым прудам"})
        EXPECT_THAT(shown(), Not(Contains(gone)));
    window().close();
    // Now the room comes and ends after the window was closed. Opened again, it must offer a new
    // room and not the terms of the lost one.
    say_own_room(1);
    say(RoomClosed{});
    window().open();
    frame();
    EXPECT_THAT(shown(), Not(Contains("Изменить")));
    press("Создать комнату");
    EXPECT_THAT(shown(), Contains("Новая комната"));
}

TEST_F(PartySearch, a_guest_can_only_leave) {
    say_own_room(0);
    EXPECT_THAT(shown(), Not(Contains("Распустить")));
    press("Выйти из комнаты");
    EXPECT_EQ(heard<RoomExit>().at(0).number, 7);
    window().close();
    EXPECT_TRUE(heard<SeekerExit>().empty());
    say(OwnRoom{});
    EXPECT_FALSE(window().is_open()) << "the terms have changed, nothing else";
}

// Fields 0 to 3 are title, number of people, lowest and highest level. A blank title gets the
// default one, 40 people become 9, and levels 60 to 50 become 60 to 60, since the upper end is
// raised to the lower.
TEST_F(PartySearch, a_new_room_has_terms_that_can_be_kept) {
    say(RoomList{});
    press("Создать комнату");
    fill_in(0, "  ");
    fill_in(1, "40");
    fill_in(2, "60");
    fill_in(3, "50");
    press("Добыча: Нашедшему");
    picture("new_room");
    press("Создать");
    const auto rooms = heard<RoomRequest>();
    ASSERT_EQ(rooms.size(), 1);
    const RoomTerms& terms = rooms[0].terms;
    EXPECT_EQ(rooms[0].title, "Ищу группу");
    EXPECT_EQ(terms.id, 0);
    EXPECT_EQ(terms.most, 9);
    EXPECT_EQ(terms.min_level, 60);
    EXPECT_EQ(terms.max_level, 60);
    EXPECT_EQ(terms.loot, 1);
}

TEST_F(PartySearch, invitations_to_a_room_end_with_no) {
    say(RoomInvitation{"Корнилий"});
    advance(10'500);
    EXPECT_EQ(heard<RoomAnswer>().at(0).yes, 0);
}

struct Channel : WindowTest<PartyMatch> {
    Channel() {
        tree.service<UiRoot>().open_window("channel");
        frame();
    }
};

TEST_F(Channel, shows_its_parties_and_who_is_in_them) {
    EXPECT_THAT(shown(), Contains("Вы не состоите в командном канале."));
    EXPECT_TRUE(button("Распустить")->disabled());
    say(ChannelInfo{"Корнилий", 12, {{"Корнилий", 20, 7}, {"Anna", ANNA, 5}}});
    frame();
    window().find_below<ListRow>()->press();
    EXPECT_EQ(heard<ChannelMembersRequest>().at(0).number, 20);
    say(ChannelMembers{{{"Корнилий", 20, 0}, {"Ждана", 21, 15}}});
    say(ChannelMembers{{{"Корнилий", 20, 0}, {"Тимьян", 22, 8}}});
    frame();
    picture("channel");
    const auto texts = shown();
    EXPECT_THAT(texts, Not(Contains(testing::HasSubstr("Ждана"))));
    // Both searches run over the one copy in texts, as iterators from two calls of shown could not
    // be compared. If the member were missing, the search would give the end and the comparison
    // below would fail.
    const auto members = std::ranges::find_if(
        texts, [](const std::string& text) { return text.find("Тимьян") != text.npos; });
    EXPECT_LT(members, std::ranges::find(texts, "Группа Anna")) << "below their own party";
    press("Распустить");
    press("Да");
    EXPECT_EQ(heard<UserCommand>().back().command, UserCommand::DISSOLVE_CHANNEL);
    say(ChannelLeft{});
    frame();
    EXPECT_THAT(shown(), Not(Contains("Командный канал")));
}

TEST_F(Channel, takes_its_question_along_when_it_ends) {
    say(ChannelInfo{"Корнилий", 12, {{"Корнилий", 20, 7}}});
    press("Выйти");
    frame();
    EXPECT_THAT(shown(), Contains("Да"));
    say(ChannelLeft{});
    frame();
    EXPECT_THAT(shown(), Not(Contains("Да")));
}

TEST_F(Channel, stays_closed_when_it_is_told_of_late) {
    const auto is_shown = [this] {
        frame();
        return std::ranges::count(shown(), "Командный канал") > 0;
    };
    const ChannelInfo news{"Корнилий", 12, {{"Корнилий", 20, 7}}};
    // The answer to this request is still owed when the window closes; opening it by name a second
    // time is what closes it. News within that time must not bring it back, but after 11 seconds
    // it does.
    press("Обновить");
    tree.service<UiRoot>().open_window("channel");
    ASSERT_FALSE(is_shown());
    say(news);
    EXPECT_FALSE(is_shown());
    advance(11'000);
    say(news);
    EXPECT_TRUE(is_shown()) << "after so long it is news";
}

}  // namespace
}  // namespace kv
