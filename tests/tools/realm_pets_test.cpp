/*
 * Calls a wolf, feeds it and sends it to fight, first watching the wolf itself and then what its
 * owner gains. In both tests the beast's NpcInfo is caught before the wolf is called, because its
 * obj_id is needed later to choose the prey. The bypass "wolf" brings the pet and, in the first
 * test, also the fish that it eats.
 */
#include "activities/pet_messages.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "net/actor_info.h"
#include "net/world_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

TEST(RealmPets, follow_fight_and_are_fed) {
    constexpr int ATTACK = 16, SEND_HOME = 19, CRAB = NPC_ID_BASE + 20003, FISH = 2515;
    RealmSession session(realm::with("bag", "pets", "beasts"));
    ASSERT_TRUE(session.reach_characters());
    ASSERT_TRUE(session.enter_world());
    const auto prey = session.hears<NpcInfo>([](const NpcInfo& npc) { return npc.npc_id == CRAB; });
    ASSERT_TRUE(prey);
    session.net.send(BypassRequest{"wolf"});
    const auto fish = session.hears<ItemUpdate>(
        [](const ItemUpdate& news) { return news.entries[0].item.id == FISH; });
    const auto wolf = session.hears<PetInfo>([](const PetInfo&) { return true; });
    ASSERT_TRUE(fish && wolf);

    // Two go to the wolf and the rest must stay with the player, who feeds it the same fish from
    // his own bag later.
    session.net.send(PetGive{fish->entries[0].item.obj, 2});
    const auto bag =
        session.hears<PetItems>([](const PetItems& all) { return !all.items.empty(); });
    ASSERT_TRUE(bag);
    // Waits until the wolf lacks more than 20, then feeds it and expects it to be full. With a max
    // of 100, a reading of 79 is hungry and 80 is not. Without the wait, a wolf that was still
    // full would pass as fed.
    const auto feeds = [&session](const auto& meal) {
        const auto hungry =
            session.hears<PetFed>([](const PetFed& fed) { return fed.now < fed.max - 20; }, 100);
        session.net.send(meal);
        return hungry &&
               session.hears<PetFed>([](const PetFed& fed) { return fed.now == fed.max; }, 10);
    };
    EXPECT_TRUE(feeds(PetUseItem{bag->items[0].obj}));
    EXPECT_TRUE(feeds(UseItem{fish->entries[0].item.obj})) << "out of the player's own bag";

    // The order to attack names no victim, so the prey has to be chosen first.
    session.net.send(ActionRequest{prey->obj_id});
    session.net.send(ActionUse{ATTACK});
    // A blow counts if the wolf strikes it and the prey receives it; the player's own would not
    // do.
    EXPECT_TRUE(session.hears<AttackHits>(
        [&](const AttackHits& hit) {
            return hit.attacker == wolf->obj_id && hit.first.target == prey->obj_id;
        },
        100));

    session.net.send(ActionUse{SEND_HOME});
    EXPECT_TRUE(session.hears<ServerMessage>([&](const ServerMessage& farewell) {
        return !farewell.arguments.empty() && farewell.arguments[0].text == "Burr";
    }));
}

// Whoever strikes the last blow.
TEST(RealmPets, win_for_their_owner) {
    constexpr int ATTACK = 16, BOGLING = NPC_ID_BASE + 20003, GAINED = 95;
    RealmSession session(realm::with("bag", "pets", "beasts", "spoils"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    const auto prey =
        session.hears<NpcInfo>([](const NpcInfo& npc) { return npc.npc_id == BOGLING; });
    ASSERT_TRUE(prey);
    session.net.send(BypassRequest{"wolf"});
    session.net.send(ActionRequest{prey->obj_id});
    session.net.send(ActionUse{ATTACK});
    EXPECT_TRUE(session.hears<ServerMessage>(
        [](const ServerMessage& text) { return text.id == GAINED; }, 100));
}

}  // namespace
}  // namespace kv
