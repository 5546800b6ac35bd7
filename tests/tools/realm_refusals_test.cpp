#include "net/party_messages.h"
#include "net/world_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmRefusals, keep_invitations_away_until_the_player_changes_his_mind) {
    RealmSession anna(realm::with("refusals", "party")), otto(anna.realm);
    ASSERT_TRUE(anna.reach_characters() && anna.enter_world());
    ASSERT_TRUE(otto.reach_characters("otto") && otto.enter_world());
    const auto says = [&](const char* command, const char* shown) {
        anna.net.send(Say2{command});
        return anna.hears<NpcPage>(
            [&](const NpcPage& page) { return page.html.find(shown) != std::string::npos; });
    };
    const auto refused = [](const PartyOutcome& outcome) { return outcome.joined == 0; };

    ASSERT_TRUE(says(".cfg blockparty on", "You refuse party invitations"));
    otto.net.send(InviteToParty{"Anna"});
    EXPECT_TRUE(otto.hears<PartyOutcome>(refused));
    ASSERT_TRUE(says(".cfg blockparty of", "You welcome party invitations"));
    otto.net.send(InviteToParty{"Anna"});
    EXPECT_TRUE(anna.hears<PartyInvitation>([](const auto&) { return true; }));
}

}  // namespace
}  // namespace kv
