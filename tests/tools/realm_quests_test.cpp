#include "net/quest_messages.h"

#include <gtest/gtest.h>

#include "kit/bag_messages.h"
#include "net/actor_info.h"
#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "realm/features.h"
#include "support/realm_session.h"

namespace kv {
namespace {

constexpr int SECOND_CHARACTER = 1;  // of a low level

// From one person to the next until there is nothing left to say, and somebody else has work.
TEST(RealmQuests, lead_to_an_end_and_to_the_next) {
    constexpr int OIL = 1, KEEPER = NPC_ID_BASE + 30000, HERBALIST = NPC_ID_BASE + 30007,
                  INNKEEPER = NPC_ID_BASE + 30021, NEW = 3;
    RealmSession session(
        realm::with(realm::add_bag, realm::add_people, realm::add_quests, realm::add_voices));
    ASSERT_TRUE(session.reach_characters());
    session.net.send(CharacterCreate{.name = "Rosa"});
    ASSERT_TRUE(session.enter_world(NEW));
    std::map<int, std::int32_t> people;
    ASSERT_TRUE(session.hears<NpcInfo>([&](const NpcInfo& npc) {
        people[npc.npc_id] = npc.obj_id;
        return people.contains(KEEPER) && people.contains(HERBALIST);
    }));
    const auto talk = [&](int npc) {
        constexpr std::string_view LINK = "bypass -h quest ";
        for (int i = 0; i < 2; ++i) session.net.send(ActionRequest{people[npc]});
        std::size_t link = 0;
        const auto page = session.hears<NpcPage>(
            [&](const NpcPage& said) {
                link = said.html.find(LINK);
                return link != said.html.npos;
            },
            100);
        if (page) session.net.send(BypassRequest{page->html.substr(link + 10, 7)});
        return page.has_value();
    };
    const auto reaches = [&](std::int32_t step) {
        return session
            .hears<QuestList>([&](const QuestList& list) {
                return !list.quests.empty() && list.quests[0].id == OIL &&
                       list.quests[0].step == step;
            })
            .has_value();
    };
    EXPECT_TRUE(talk(KEEPER) && reaches(1));
    EXPECT_TRUE(talk(HERBALIST) && reaches(2));
    EXPECT_TRUE(talk(KEEPER));
    EXPECT_TRUE(session.hears<QuestList>(
        [](const QuestList& list) { return list.quests.empty() && list.done == Bytes{1 << OIL}; }));
    EXPECT_TRUE(session.hears<NpcInfo>(
        [](const NpcInfo& npc) { return npc.npc_id == INNKEEPER && npc.title.starts_with("! "); }));
}

// Beasts leave what is asked for, and with all of it begins the next step.
TEST(RealmQuests, go_on_when_enough_beasts_have_fallen) {
    constexpr int BELL = 2, HARBOUR_MASTER = NPC_ID_BASE + 30003, CRAB = NPC_ID_BASE + 20000;
    RealmSession session(realm::with(realm::add_bag, realm::add_beasts, realm::add_people,
                                     realm::add_quests, realm::add_voices));
    ASSERT_TRUE(session.reach_characters() && session.enter_world(SECOND_CHARACTER));
    std::map<int, std::int32_t> found;
    ASSERT_TRUE(session.hears<NpcInfo>([&](const NpcInfo& npc) {
        found[npc.npc_id] = npc.obj_id;
        return found.contains(HARBOUR_MASTER) && found.contains(CRAB);
    }));
    const auto step = [&](double frame_ms, std::int32_t wanted) {
        return session
            .hears<QuestList>(
                [&](const QuestList& list) {
                    return !list.quests.empty() && list.quests[0].id == BELL &&
                           list.quests[0].step == wanted;
                },
                frame_ms)
            .has_value();
    };
    for (int i = 0; i < 2; ++i) session.net.send(ActionRequest{found[HARBOUR_MASTER]});
    const auto page = session.hears<NpcPage>([](const NpcPage&) { return true; }, 100);
    ASSERT_TRUE(page);
    const std::size_t link = page->html.find("quest ");
    ASSERT_NE(link, page->html.npos);
    session.net.send(BypassRequest{page->html.substr(link, 7)});
    ASSERT_TRUE(step(1, 1));
    session.tree.root().every(1, [&] { session.net.send(AttackRequest{{.obj_id = found[CRAB]}}); });
    EXPECT_TRUE(step(100, 2));
}

TEST(RealmSpoils, make_a_newcomer_stronger) {
    constexpr int BOGLING = NPC_ID_BASE + 20003;
    RealmSession session(realm::with(realm::add_beasts, realm::add_spoils));
    ASSERT_TRUE(session.reach_characters());
    session.net.send(CharacterCreate{.name = "Rosa"});
    constexpr int NEW = 3;
    ASSERT_TRUE(session.enter_world(NEW));
    const auto prey =
        session.hears<NpcInfo>([](const NpcInfo& npc) { return npc.npc_id == BOGLING; });
    ASSERT_TRUE(prey);
    session.net.send(AttackRequest{{.obj_id = prey->obj_id}});
    const auto risen =
        session.hears<UserInfo>([](const UserInfo& own) { return own.level > 1; }, 100);
    ASSERT_TRUE(risen);
    EXPECT_GT(risen->hp, 125);
}

}  // namespace
}  // namespace kv
