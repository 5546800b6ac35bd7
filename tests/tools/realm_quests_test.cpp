#include "net/quest_messages.h"

#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "kit/bag_messages.h"
#include "net/actor_info.h"
#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "realm/accounts.h"
#include "realm/features.h"
#include "realm/world.h"
#include "support/realm_session.h"

namespace kv {
namespace {

// A newcomer who does what the arrow asks for: she talks to whoever is there, or fights.
class Follower : realm::Line {
public:
    Follower() : Line({}, "", clock_, none_) {
        clock_.hold();
        rosa_ = &world_.enter(realm::make_character({.name = "Rosa"}), *this);
        say(TutorialLink{"end"});
    }

    void live_a_second() {
        if (!rosa_->foe && world_.place(*rosa_) == rosa_->to) act();
        for (int ms = 0; ms < 1000; ms += 100) {
            clock_.advance(100);
            world_.tick();
        }
    }

    Bytes done;

private:
    void act() {
        constexpr float NEAR = 400;  // from there on she walks
        if (glm::distance(Vec3(world_.place(*rosa_)), Vec3(goal_)) > NEAR)
            world_.teleport(*rosa_, goal_ + Vec3i(100, 0, 0));
        const auto whom = std::ranges::min_element(people_, {}, [this](const auto& one) {
            return glm::distance(Vec3(one.second.pos), Vec3(goal_));
        });
        const std::size_t link = page_.find("quest ");
        if (whom->second.attackable)
            say(AttackRequest{{whom->first}});
        else if (link == page_.npos)
            say(ActionRequest{whom->first});
        else
            say(BypassRequest{page_.substr(link, page_.find('"', link) - link)});
        if (link != page_.npos) page_.clear();
    }

    template <class Message>
    void say(const Message& message) {
        world_.receive(*rosa_, write(message).data);
    }

    void send(const Packet& packet) override {
        const ByteView body = packet.data;
        if (is<NpcInfo>(body)) people_[read<NpcInfo>(body).obj_id] = read<NpcInfo>(body);
        if (is<Die>(body)) people_.erase(read<Die>(body).obj_id);
        if (is<QuestList>(body)) done = read<QuestList>(body).done;
        if (is<NpcPage>(body)) page_ = read<NpcPage>(body).html;
        if (is<RadarControl>(body)) goal_ = read<RadarControl>(body).pos.value_or(goal_);
    }

    Clock clock_;
    realm::Fault none_;
    realm::World world_{
        realm::with(realm::add_bag, realm::add_beasts, realm::add_exchange, realm::add_people,
                    realm::add_quests, realm::add_shop, realm::add_spoils, realm::add_voices),
        clock_};
    realm::Actor* rosa_;
    std::map<std::int32_t, NpcInfo> people_;
    Vec3i goal_{};
    std::string page_;
};

TEST(RealmQuests, keep_a_newcomer_busy_to_the_last) {
    constexpr int ERRANDS = 0b1011'1110, HOUR_S = 3600;
    Follower rosa;
    int seconds = 0;
    while (rosa.done != Bytes{ERRANDS} && ++seconds < HOUR_S) rosa.live_a_second();
    EXPECT_LT(seconds, HOUR_S);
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
