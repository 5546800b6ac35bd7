/*
 * Plays two clients against one realm to see that what one does about clans reaches the other. The
 * fixture brings both into the world and founds a clan for Anna; each test then sends requests and
 * waits with `hears` for the first message that fits a condition. The order of sending is often
 * the point, since a later answer proves that an earlier request has been dealt with.
 */
#include <gmock/gmock.h>

#include "kit/crest_image.h"
#include "kit/server_message.h"
#include "net/actor_info.h"
#include "net/crest_messages.h"
#include "net/world_messages.h"
#include "social/clan_messages.h"
#include "social/question_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

using testing::UnorderedElementsAre;

void add_brannoc(realm::Scene& scene) {
    scene.people.push_back({.who = {.name = "Brannoc", .max_hp = 600}});
}

struct ClanRoad : testing::Test {
    ClanRoad() {
        EXPECT_TRUE(anna.reach_characters() && anna.enter_world());
        EXPECT_TRUE(otto.reach_characters("otto") && otto.enter_world());
        anna.net.send(BypassRequest{"clan_found Owls"});
        // Without an answer the default message gives clan 0, and the check below fails instead of
        // an empty value being read.
        clan = anna.hears<ClanJoined>([](auto&) { return true; }).value_or(ClanJoined{}).clan_id;
        EXPECT_NE(clan, 0);
    }
    static bool has(const ClanMemberList& list, std::string_view name) {
        return std::ranges::count(list.members, name, &ClanMemberList::Member::name) > 0;
    }

    RealmSession anna{realm::with("bag", "clans", add_brannoc)};
    // Otto joins the realm that belongs to Anna's session, so `anna` has to be declared, and thus
    // built, before him.
    RealmSession otto{anna.realm};
    std::int32_t clan = 0;
};

TEST_F(ClanRoad, two_players_see_each_others_clan_and_crest) {
    const std::int32_t her = anna.net.player_obj_id(), him = otto.net.player_obj_id();
    anna.net.send(InviteToClan{him, MAIN_UNIT});
    const auto question = otto.hears<ClanInvitation>([](auto&) { return true; });
    ASSERT_TRUE(question);
    EXPECT_EQ(question->clan, "Owls");
    otto.net.send(ClanAnswer{true});
    EXPECT_TRUE(anna.hears<ClanMemberList>([](auto& list) { return has(list, "Otto"); }));
    EXPECT_TRUE(anna.hears<PlayerInfo>(
        [&](const PlayerInfo& who) { return who.obj_id == him && who.clan_id == clan; }));

    const Bytes picture = encode_crest_dds(Image(16, 12, WHITE), CrestOf::clan);
    anna.net.send(SetClanCrest{picture});
    // Otto learns the crest's id from what he is told of Anna, and only with that id can he ask
    // for the picture. It has to come back byte for byte.
    const auto shown = otto.hears<PlayerInfo>(
        [&](const PlayerInfo& who) { return who.obj_id == her && who.clan_crest != 0; });
    ASSERT_TRUE(shown);
    otto.net.send(ClanCrestRequest{shown->clan_crest});
    const auto crest = otto.hears<ClanCrest>([](auto&) { return true; });
    ASSERT_TRUE(crest);
    EXPECT_EQ(crest->picture, picture);

    // Sent before he leaves. When Anna's list comes without Otto, this request has already been
    // handled, so Corwin still being in that list shows that it was refused.
    otto.net.send(ExpelFromClan{"Corwin"});  // he may not
    otto.net.send(LeaveClan{});
    const auto left = anna.hears<ClanMemberList>([](auto& list) { return !has(list, "Otto"); });
    ASSERT_TRUE(left);
    EXPECT_TRUE(has(*left, "Corwin"));
}

TEST_F(ClanRoad, the_watch_fights_back_and_joins_an_alliance) {
    anna.net.send(DeclareClanWar{"Night Watch"});
    const auto fights = [](const ClanWarList& wars) {
        return wars.list == 1 && !wars.enemies.empty();
    };
    EXPECT_TRUE(anna.hears<ClanWarList>(fights, 20));
    anna.net.send(BypassRequest{"clan_ally Harbour"});
    anna.net.send(AllianceInfoRequest{});
    // Collects the ids from 490 to 500 in the order they come and stops at 490, which ends the
    // run. 493 occurs twice: once for the alliance as a whole, after 492, and once inside the
    // clan's own part between 497 and 500.
    std::vector<std::int32_t> run;
    EXPECT_TRUE(anna.hears<ServerMessage>([&](const ServerMessage& message) {
        if (message.id >= 490 && message.id <= 500) run.push_back(message.id);
        return message.id == 490;
    }));
    EXPECT_EQ(run, (std::vector{491, 492, 493, 494, 495, 496, 497, 498, 499, 493, 500, 490}));
}

}  // namespace
}  // namespace kv
