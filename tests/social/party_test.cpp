/*
 * Feeds the party window the messages of a server and checks its lines, its menus and what it
 * sends. The fixture starts with a party of three led by Rorik, in which the player is Anna with
 * object 1. From there the tests change health and effects, let members come and go, pass the lead
 * on and let invitations run out. Each call of heard gives what was sent since the call before, so
 * at(0) can mean a new answer within one test.
 */
#include "social/party.h"

#include <gmock/gmock.h>

#include "kit/effect_row.h"
#include "kit/modal.h"
#include "kit/stat_bar.h"
#include "social/party_line.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::Not;

// The fields belong to the base PartyRecord, and designated initializers cannot name members of a
// base, hence the detour over a reference to it.
PartyAll::Entry member(std::int32_t obj, const char* name) {
    PartyAll::Entry entry;
    static_cast<PartyRecord&>(entry) = {.obj = obj,
                                        .name = name,
                                        .cp = 100,
                                        .max_cp = 200,
                                        .hp = 700,
                                        .max_hp = 1000,
                                        .mp = 90,
                                        .max_mp = 300,
                                        .level = 40,
                                        .class_id = obj};
    return entry;
}

struct PartyTest : WindowTest<Party> {
    PartyTest() {
        files.write("data/debuffs.json", R"({"ids": [5]})");
        files.write("data/skills_index.json", "{}");
        say(PartyAll{7, 1, {member(1, "Anna"), member(7, "Rorik"), member(16, "Ysolde")}});
        frame();
    }
    // Time passes between down and up, which makes it a long press and not a tap.
    void hold(const char* name, double ms) {
        down(find_label(tree.root(), name)->screen_rect().centre());
        advance(ms);
        up();
        frame();
    }
    // The base has to be named here, because this member hides the one of the same name there.
    WorldFiles files{TestSession::files};
};

TEST_F(PartyTest, shows_the_others_and_how_they_are) {
    EXPECT_THAT(shown(), Contains("▾ Группа (3)"));
    EXPECT_THAT(shown(), Contains("Ysolde"));
    EXPECT_THAT(shown(), Not(Contains("Anna")));
    PartyUpdate news{member(7, "Rorik")};
    news.member.hp = 250;
    say(news);
    // The first bar is cp, 100 of 200. The new health, 250 of 1000, would give 0.25.
    EXPECT_NEAR(tree.root().find_below<PartyLine>()->find_below<StatBar>()->ratio(), 0.5, 0.01);
    say(PartySpelled{0, 7, {{1323, 1, 60}, {5, 1, 9}, {1068, 3, 1200}}});
    picture("party");
    say(PartyLeft{7});
    frame();
    EXPECT_THAT(shown(), Contains("▾ Группа (2)"));
    say(PartyLeft{1});
    EXPECT_FALSE(window().in_party()) << "the player himself has left";
    EXPECT_EQ(window().leader(), 0);
}

TEST_F(PartyTest, effects_go_on_when_somebody_joins) {
    // An effect is skill, level and seconds. Of 1200 seconds 600 are gone when Tamsin joins, so
    // ten minutes must be left; starting the effect anew would show twenty.
    say(PartySpelled{0, 7, {{1068, 3, 1200}}});
    advance(600'000);
    say(PartyAdded{member(8, "Tamsin")});
    frame();
    const auto* effects = tree.root().find_below<PartyLine>()->find_below<EffectRow>();
    EXPECT_EQ(effects->cell(0).effect().exact_time_left(*effects), "10:00");
}

TEST_F(PartyTest, a_member_who_is_held_has_a_menu_and_the_leader_has_more_of_it) {
    hold("Rorik", 500);
    EXPECT_THAT(shown(), Contains("Выбрать целью"));
    EXPECT_THAT(shown(), Not(Contains("Исключить из группы")));
    press("Автоассист: брать его цель");
    EXPECT_THAT(shown(), Contains("Ассист: Rorik  ×"));
    // The first number is the leader, so now the player leads and may expel.
    say(PartyAll{1, 1, {member(7, "Rorik")}});
    frame();
    hold("Rorik", 500);
    picture("party_menu");
    press("Исключить из группы");
    EXPECT_EQ(heard<ExpelFromParty>().at(0).name, "Rorik");
}

TEST_F(PartyTest, invitations_are_answered_once) {
    say(PartyInvitation{"Osric", 3});
    frame();
    EXPECT_THAT(shown(), Contains("Osric приглашает вас в группу.\nДобыча: По очереди"));
    press("Да");
    EXPECT_EQ(heard<PartyAnswer>().at(0).yes, 1);
    say(PartyInvitation{"Osric", {}});
    advance(11'000);
    EXPECT_EQ(heard<PartyAnswer>().at(0).yes, 0) << "he has not answered";
}

TEST_F(PartyTest, remembers_how_the_player_shares_what_is_found) {
    // One below the first way comes round to way 4, and a number as high as 9 still gets a name.
    window().set_invite_loot(-1);
    EXPECT_EQ(window().invite_loot(), 4);
    EXPECT_EQ(window().loot_name(9), "По очереди + присвоение");
    // An empty name sends nothing, so one message is left to count below.
    window().invite("");
    window().invite("Osric");
    const auto sent = heard<InviteToParty>();
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(sent[0].loot, 4);
}

TEST_F(PartyTest, whoever_founds_a_party_knows_how_it_shares) {
    say(PartyEnded{});
    window().invite("Osric", 3);
    window().set_invite_loot(2);  // for later ones
    // No PartyAll has come, so leader and loot follow from the player's own invitation: he leads,
    // and the 3 he invited with counts, not the 2 set afterwards.
    say(PartyAdded{member(9, "Osric")});
    EXPECT_EQ(window().leader(), 1);
    EXPECT_EQ(window().loot(), 3);

    say(PartyLeft{9});  // the server says no more when only the founder is left
    EXPECT_EQ(window().leader(), 0);
}

}  // namespace
}  // namespace kv
