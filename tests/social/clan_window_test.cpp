/*
 * Tests the clan window by feeding it the server's messages and reading what it shows and asks
 * for. Two kinds of news have to agree: what is told of the player, with clan and rights, and what
 * is told of the clan, with units, members and state. Tests change one side or the other and check
 * that late, doubled or foreign answers do no harm. Most use the window alone; those about
 * inviting and the target panel put it in a world with another player in it.
 */
#include "social/clan_window.h"

#include <gmock/gmock.h>

#include "hud/target_panel.h"
#include "kit/crests.h"
#include "kit/server_message.h"
#include "kit/widgets.h"
#include "net/crest_messages.h"
#include "social/clan_messages.h"
#include "support/test_world.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;

constexpr std::int32_t CLAN = 7, ALLIANCE = 3;

// By default she is in CLAN and has no rights. Clan 0 means that she is in none, and tests say it
// to let her leave.
UserInfo anna(std::int32_t clan = CLAN, std::int32_t rights = 0) {
    UserInfo info{.obj_id = 1, .name = "Anna"};
    info.clan_id = clan;
    info.clan_privs = rights;
    return info;
}

ClanMemberList members(const std::string& leader = "Anna") {
    const ClanState state{.crest = 11,
                          .level = 5,
                          .castle = 3,
                          .hall = 22,
                          .place = 4,
                          .reputation = 1'234'567,
                          .ally_id = ALLIANCE,
                          .ally_name = "Harbour",
                          .ally_crest = 12};
    // Three of the four are online, hence "3 в игре / 4". The crest ids 11 and 12 above are the
    // ones under which the fixture stores its pictures.
    return {CLAN,
            MAIN_UNIT,
            "Night Watch",
            leader,
            state,
            {{"Anna", 44, 5, true, false},
             {"Osric", 60, 9, false, false},
             {"Ysolde", 31, 16, true, false},
             {"Brannoc of the Far Northern Lights", 31, 7, true, false}}};
}

struct ClanTest : WindowTest<ClanWindow> {
    ClanTest() {
        // She is told to be in the clan before its members come, as news of a clan she is not in
        // may be dropped.
        say(anna());
        say(members());
        for (const CrestOf whose : {CrestOf::clan, CrestOf::alliance}) {
            const auto [width, height] = crest_size(whose);
            const Image crest(
                width, height,
                whose == CrestOf::clan ? Colour::hex(0x3060c0) : Colour::hex(0xc06030));
            kit.crests.store(whose == CrestOf::clan ? 11 : 12, encode_crest_dds(crest, whose),
                             whose);
        }
        tree.service<UiRoot>().open_window("clan");
        frame();
    }
    std::vector<std::string> read() {
        frame();
        frame();
        return shown();
    }
    // A missing row ends only this function, not the test that called it; the failure is still
    // reported.
    void choose(const char* name) {
        ListRow* found = row(name);
        ASSERT_TRUE(found) << name;
        found->press();
        frame();
    }
    // Searches depth first and returns the nearest row that shows exactly this text, or null. A
    // null `below` stands for the whole tree and is meant for the first call.
    ListRow* row(const char* name, Node* below = nullptr) {  // with this text
        for (const auto& child : (below ? *below : tree.root()).children()) {
            auto* found = dynamic_cast<ListRow*>(child.get());
            if (found && testing::Value(shown_texts(*found), Contains(name))) return found;
            if ((found = row(name, child.get()))) return found;
        }
        return nullptr;
    }
    void tell(std::int32_t id, std::initializer_list<const char*> texts = {}) {
        ServerMessage message{id};
        for (const char* text : texts)
            message.arguments.push_back({.kind = ServerMessage::Argument::TEXT, .text = text});
        say(message);
    }
    WorldFiles files{TestSession::files};
};

TEST_F(ClanTest, tells_how_the_clan_stands) {
    EXPECT_THAT(read(), IsSupersetOf({"Клан «Night Watch»", "5", "Anna", "1 234 567",
                                      "3 в игре / 4", "Семь Причалов", "Дом Рыбака", "Harbour"}));
    picture("clan");
    EXPECT_TRUE(button("Выйти из клана")->disabled()) << "she leads it";
    // The id belongs to another clan, so its level must not replace the 5 shown here.
    say(ClanLevelChanged{CLAN + 1, 9});
    EXPECT_THAT(read(), Contains("5")) << "of another clan";
    say(ClanLevelChanged{CLAN, 6});
    EXPECT_THAT(read(), Contains("6"));

    say(anna(0));
    EXPECT_THAT(read(), Not(Contains("Обновить")));
    picture("no_clan");
}

// What is told of the player overtakes what is told of his clan.
TEST_F(ClanTest, news_of_the_clan_that_was_left_come_too_late) {
    say(anna(0));
    say(ClanUpdate{CLAN, members().state});
    say(members());
    EXPECT_THAT(read(), Not(Contains("Обновить")));
    // Joining is told explicitly, so the same list that was dropped a moment ago is now accepted,
    // even without fresh news of the player.
    say(ClanJoined{CLAN});  // again
    say(members());
    EXPECT_THAT(read(), IsSupersetOf({"Клан «Night Watch»", "3 в игре / 4"}));

    say(anna(0));
    // The refusal does not last: a minute later the list may come before the news of the player
    // that explains it, and it has to be kept until then.
    advance(60'000);
    say(members());  // she is taken in anew, which is told of her last
    say(anna());
    EXPECT_THAT(read(), IsSupersetOf({"Клан «Night Watch»", "3 в игре / 4"}));
}

TEST_F(ClanTest, a_list_replaces_only_its_own_unit) {
    press("Состав");
    say(ClanMemberList{CLAN, ACADEMY, "Fledglings", "", {}, {{"Wren", 12, 0, true, true}}});
    // The main unit shrinks to Anna, while the academy's list, said earlier, stays: two are online
    // of two, Anna and Wren.
    ClanMemberList fewer = members();
    fewer.members.resize(1);
    say(fewer);
    EXPECT_THAT(read(), Contains("В игре 2 из 2"));
    EXPECT_THAT(read(), IsSupersetOf({"Wren", "Fledglings"}));
    say(ClanMembersCleared{});
    EXPECT_THAT(read(), Contains("В игре 0 из 0"));
}

TEST_F(ClanTest, members_join_come_online_and_leave) {
    press("Состав");
    say(ClanMemberAdded{"Wren", 12, 0, true, MAIN_UNIT});
    EXPECT_THAT(read(), IsSupersetOf({"Wren", "В игре 4 из 5"}));
    // Osric was the one offline. With Wren added online it was 4 of 5, and this makes it 5 of 5;
    // once Wren is removed it is 4 of 4.
    say(ClanMemberUpdate{"Osric", 61, 9, true, MAIN_UNIT, false});
    EXPECT_THAT(read(), Contains("В игре 5 из 5"));
    choose("Wren");
    EXPECT_FALSE(button("Исключить")->disabled());
    say(ClanMemberRemoved{"Wren"});
    EXPECT_THAT(read(), Contains("В игре 4 из 4"));
    EXPECT_THAT(shown(), Not(Contains("Wren")));
    EXPECT_TRUE(button("Исключить")->disabled()) << "nobody is chosen any more";
    press("Клан");
    EXPECT_THAT(read(), Contains("4 в игре / 4"));
}

TEST_F(ClanTest, members_are_treated_as_the_player_may) {
    press("Состав");
    std::vector<std::string> names;
    for (const auto& text : read())
        if (text == "Anna" || text == "Osric" || text == "Ysolde") names.push_back(text);
    // Whoever is online stands first: Osric has the highest level of the three, 60, and still
    // comes last.
    EXPECT_THAT(names, ElementsAre("Anna", "Ysolde", "Osric"));
    choose("Osric");
    picture("members");
    EXPECT_TRUE(button("Написать")->disabled()) << "he is not there";
    heard<ClanListRequest>();
    press("Звание");
    frame();
    picture("rank");
    press("Ранг 3");
    EXPECT_THAT(read(), Contains("ранг 3"));
    press("Титул");
    frame();
    // Cyrillic letters are refused and nothing is sent. The field stays open, which is why it can
    // be filled in again right away.
    fill_in(0, "Каменщик");
    press("OK");
    EXPECT_THAT(read(), Contains("Титул: только латинские буквы, цифры, пробел и знаки, до 16 "
                                 "символов"));
    // The angled quotes are not among the permitted signs, but they are turned into straight ones
    // instead of being refused.
    fill_in(0, "«Mason»");
    press("OK");
    EXPECT_EQ(heard<SetTitle>().at(0).title, "\"Mason\"");

    say(ClanMemberInfo{0, "Osric", "Mason", 3, "", "Wren"});
    say(ClanMemberInfo{0, "Osric", "Mason", 3, "", "Wren"});  // he has pressed twice
    EXPECT_THAT(read(), IsSupersetOf({"Mason", "Основной состав", "Wren"}));
    picture("member");
    // Two answers have come, but one press has to be enough, so the second must not have opened
    // another view above the first.
    press("Закрыть");
    EXPECT_THAT(read(), Not(Contains("Wren")));

    say(members("Osric"));  // he leads it now
    // Anna no longer leads and has a single right. The rank button is the one that stays usable;
    // title, unit and expulsion each need something she lacks.
    say(anna(CLAN, clan_right::MANAGE_RANKS));
    read();
    EXPECT_FALSE(button("Звание")->disabled());
    for (const char* action : {"Титул", "Отряд", "Исключить"})
        EXPECT_TRUE(button(action)->disabled()) << action;
}

TEST_F(ClanTest, nothing_is_told_of_a_member_after_the_window_was_closed) {
    press("Состав");
    choose("Osric");
    press("Сведения");
    window().close();
    say(ClanMemberInfo{0, "Osric", "Mason", 3, "", "Wren"});
    EXPECT_THAT(read(), Not(Contains("Mason")));
}

TEST_F(ClanTest, wars_are_declared_and_stopped) {
    press("Войны");
    // Two requests, as there are two lists of wars; the answers below carry 0 and 1 to tell which
    // list they fill.
    EXPECT_EQ(heard<ClanWarListRequest>().size(), 2);
    EXPECT_THAT(read(), Contains("нет"));
    say(ClanWarList{0, {{"Gulls"}, {"Grey Ferrymen"}}});
    say(ClanWarList{1, {{"Gulls"}}});
    read();
    picture("wars");
    press("Прекратить");  // of the last one
    frame();
    press("Да");
    EXPECT_EQ(heard<StopClanWar>().at(0).name, "Grey Ferrymen");
    press("Объявить войну");
    frame();
    fill_in(0, "Owls");
    press("OK");
    frame();
    press("Да");
    EXPECT_EQ(heard<DeclareClanWar>().at(0).name, "Owls");
    // Gives the window 600 ms to ask for both lists again after the declaration.
    for (int i = 0; i < 6; ++i) frame(100);
    EXPECT_EQ(heard<ClanWarListRequest>().size(), 2);
}

TEST_F(ClanTest, a_skill_that_is_learned_again_rises) {
    files.write("data/skills_index.json", R"({"390": {"name": "Tide"}})");
    press("Умения");
    EXPECT_THAT(read(), Contains("Клановых умений нет"));
    // 370 and 371 have no entry in the index and are shown by number. A skill said again replaces
    // its old level, so 370 rises from 1 to 3 and does not appear twice.
    say(ClanSkillList{{{370, 1}, {371, 2}}});
    say(ClanSkillAdded{{370, 3}});
    say(ClanSkillAdded{{390, 1}});
    EXPECT_THAT(read(), IsSupersetOf({"#370  ур. 3", "#371  ур. 2", "Tide  ур. 1"}));
    picture("skills");
}

TEST_F(ClanTest, the_alliance_comes_as_a_run_of_messages) {
    press("Альянс");
    EXPECT_EQ(heard<AllianceInfoRequest>().size(), 1);
    tell(497, {"Stray"});  // of no run
    EXPECT_THAT(read(), Contains("Сведения загружаются..."));
    // Opens the run; what came before it was ignored, and the result is read after 490 has closed
    // it. What 493 means depends on its place: right after the alliance's name it gives the totals
    // of all, 9 of 41, and between 497 and 500 those of one clan, 4 of 20.
    tell(491);
    tell(492, {"Harbour"});
    tell(493, {"9", "41"});
    tell(494, {"Night Watch", "Anna"});
    for (const char* clan : {"Night Watch", "Gulls"}) {
        tell(497, {clan});
        tell(498, {"Osric"});
        tell(499, {"6"});
        tell(493, {"4", "20"});
        tell(500);
    }
    tell(490);
    EXPECT_THAT(read(), IsSupersetOf({"Anna (клан Night Watch)", "9 / 41", "Gulls", "4 / 20"}));
    picture("alliance");
    // She leads Night Watch, and 494 has named that clan and her as the head of the alliance.
    EXPECT_TRUE(button("Выйти")->disabled()) << "whoever leads it can only dissolve it";
    press("Исключить клан");
    frame();
    fill_in(0, "Gulls");
    press("OK");
    frame();
    press("Да");
    EXPECT_EQ(heard<ExpelFromAlliance>().at(0).name, "Gulls");
}

TEST_F(ClanTest, rights_are_those_of_the_rank_that_was_chosen_last) {
    press("Права");
    EXPECT_THAT(read(), Contains("Права звания загружаются..."));
    say(RankRights{0x2 | 0x400});
    read();
    picture("rights");
    // An answer does not say which rank it is about, so answers are matched to requests in the
    // order they were sent. Of the two choices here, the first answer belongs to rank 2 and must
    // not be shown for rank 9.
    choose("Звание 2");
    choose("Звание 9");
    say(RankRights{0x8});
    EXPECT_THAT(read(), Contains("Права звания загружаются...")) << "those are of rank 2";
    say(RankRights{0x10 | 0x8});
    read();
    picture("academy_rights");
    ASSERT_TRUE(row("Давать титулы"));
    EXPECT_TRUE(row("Давать титулы")->disabled());
    // A press turns the right off, which takes 0x8 out of 0x18. The remaining 0x10 is dropped for
    // this rank on saving, so 0 is sent.
    choose("Пользоваться складом клана");
    heard<RankRightsRequest>();
    press("Сохранить");
    const auto saved = heard<RankRightsRequest>();
    ASSERT_EQ(saved.size(), 1);
    EXPECT_EQ(saved[0].rank, 9);
    EXPECT_EQ(saved[0].rights, 0) << "students never manage ranks";
}

TEST_F(ClanTest, rights_survive_a_lost_answer_and_what_the_player_does_meanwhile) {
    press("Права");
    choose("Звание 2");
    // Two requests are open, for the first rank and for rank 2, and this answer is counted for the
    // earlier one. The window therefore keeps waiting, asks once more after some seconds and then
    // gives up instead of asking for ever.
    say(RankRights{0x8});  // the other answer never comes
    heard<RankRightsRequest>();
    advance(5500);
    EXPECT_EQ(heard<RankRightsRequest>().size(), 1);
    advance(20'000);
    EXPECT_TRUE(heard<RankRightsRequest>().empty()) << "this server tells nobody";
    say(RankRights{0x8});
    choose("Давать титулы");
    press("Сохранить");
    // Changed while the save is still unanswered. The answer below knows nothing of it and must
    // not undo it, so the next save sends 0x8 and 0x4 from the server together with this 0x2.
    choose("Принимать в клан");
    advance(500);
    say(RankRights{0x8 | 0x4});
    read();
    heard<RankRightsRequest>();
    press("Сохранить");
    EXPECT_EQ(heard<RankRightsRequest>().at(0).rights, 0x8 | 0x4 | 0x2);
}

// Among others, of whom one has a clan.
struct ClanInWorld : testing::Test, TestWorld {
    static constexpr std::int32_t RORIK = 8;

    ClanInWorld() : TestWorld(modules_of<TargetPanel, ClanWindow>()) {
        say_player(RORIK, {0, 300, 0});
        say(anna());
        say(members());
        frame();
    }
};

TEST_F(ClanInWorld, whoever_is_invited_joins_a_unit_that_there_is) {
    tree.service<UiRoot>().open_window("clan");
    frame();
    // Without a target this sends nothing, which the count of one request further down confirms.
    press("Пригласить цель");  // nobody
    press("Пригласить по имени");
    frame();
    // The name is typed in lower case and has to lead to the object of the player nearby, since
    // the invitation is sent by object id.
    fill_in(0, "rorik");
    press("OK");
    const auto invited = heard<InviteToClan>();
    ASSERT_EQ(invited.size(), 1);
    EXPECT_EQ(invited[0].obj, RORIK);

    // From now on there are two units, so the window asks which one to join. Before, the
    // invitation went out without this question.
    say(ClanMemberList{CLAN, ACADEMY, "Fledglings", "", {}, {}});
    say(TargetSelected{RORIK});
    frame();
    press("Пригласить цель");
    frame();
    picture("invitation");
    press("Академия «Fledglings» (до 40 ур., без 2-й профессии)");
    EXPECT_EQ(heard<InviteToClan>().at(0).unit, ACADEMY);
}

TEST_F(ClanTest, a_rank_keeps_its_rights_where_the_server_answers_twice) {
    press("Права");
    for (int i = 0; i < 2; ++i) say(RankRights{0x2});
    read();
    choose("Звание 2");
    choose("Звание 3");
    // Both answers for a rank come double: 0x4 twice for rank 2, then 0x8 twice for rank 3. Taking
    // one answer for each request would give the second 0x4 to rank 3. The last check looks only
    // at the bit 0x8, which can come from nowhere but the right answer.
    for (int rights : {0x4, 0x4, 0x8, 0x8}) say(RankRights{rights});
    read();
    choose("Давать титулы");
    heard<RankRightsRequest>();
    press("Сохранить");
    const auto saved = heard<RankRightsRequest>();
    ASSERT_EQ(saved.size(), 1);
    EXPECT_EQ(saved[0].rank, 3);
    EXPECT_EQ(saved[0].rights.value_or(0) & 0x8, 0x8);
}

TEST_F(ClanInWorld, the_target_panel_names_the_clan_as_soon_as_it_is_known) {
    PlayerInfo rorik{.obj_id = RORIK, .name = "Rorik"};
    rorik.clan_id = 9;
    say(rorik);
    say(TargetSelected{RORIK});
    frame();
    EXPECT_THAT(shown(), Contains("клан..."));
    EXPECT_EQ(heard<ClanNameRequest>().at(0).clan_id, 9);
    // The name goes to the crest store as an encoded message body rather than through `say`. The
    // panel has to pick it up by the next frame and replace the placeholder.
    kit.crests.body_received(write(ClanName{9, "Gulls", "Harbour"}).data);
    frame();
    EXPECT_THAT(shown(), Contains("Gulls  [Harbour]"));
    // Clan 0 means that he has left, so the name must go, although the store has just learned it.
    rorik.clan_id = 0;
    say(rorik);
    frame();
    EXPECT_THAT(shown(), Not(Contains("Gulls  [Harbour]")));
}

}  // namespace
}  // namespace kv
