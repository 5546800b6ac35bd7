/*
 * Takes a party through its whole life in a realm session: the player invites, the friend joins,
 * and she is sent away again.
 */
#include "net/party_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

// The invitation goes by name, so somebody called Ysolde has to be in the scene.
void add_friend(realm::Scene& scene) {
    scene.people.push_back({.who = {.name = "Ysolde", .max_hp = 600}});
}

TEST(PartyRoad, a_friend_comes_along_until_she_is_sent_away) {
    RealmSession session(realm::with("party", add_friend));
    ASSERT_TRUE(session.reach_characters());
    ASSERT_TRUE(session.enter_world());
    session.net.send(InviteToParty{"Ysolde", 1});
    const auto added = session.hears<PartyAdded>([](const PartyAdded&) { return true; });
    ASSERT_TRUE(added);
    EXPECT_EQ(added->member.name, "Ysolde");
    // Without her the founder is alone, which ends the party.
    session.net.send(ExpelFromParty{"Ysolde"});
    EXPECT_TRUE(session.hears<PartyEnded>([](const PartyEnded&) { return true; }));
}

}  // namespace
}  // namespace kv
