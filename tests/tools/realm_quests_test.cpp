/*
 * Plays the quests in two ways. A Follower walks through all of them in a village whose time is
 * moved by hand, obeying arrows and page links as they reach her through send; the other tests
 * speak through a session or a guest about single rules, such as offers, giving up and arrows. A
 * quest is taken by sending back the link found in a villager's page, so several tests first need
 * the page. The last test is about the spoils of a fight and not about quests.
 */
#include "net/quest_messages.h"

#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "engine/base/numbers.h"
#include "kit/bag_messages.h"
#include "kit/peoples.h"
#include "net/actor_info.h"
#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "realm/accounts.h"
#include "realm/world.h"
#include "sampleworld/tables.h"
#include "support/realm_guest.h"
#include "support/realm_session.h"

namespace kv {
namespace {

// The village without a client, and its time as fast as it can pass.
struct Village {
    // A held clock moves only by advance, so an hour in the village takes no longer than its
    // ticks.
    Village() { clock.hold(); }
    void live_a_second() {
        // Four steps of 250 ms make the second, with a tick after each, so that the world never
        // has to cross a whole second at once.
        for (int i = 0; i < 4; ++i) {
            clock.advance(250);
            world.tick();
        }
    }

    // Stands before the world, which is built with it and must not outlive it.
    Clock clock;
    realm::World world{realm::with("bag", "beasts", "exchange", "people", "quests", "shop",
                                   "skills", "spoils", "voices"),
                       clock};
};

// A newcomer who does what the arrow asks for: she talks to whoever is there, or fights with
// nothing but the weapon that she came with.
class Follower : realm::Line {
public:
    // Entering already sends packets to this object, and send writes to the level, the goal and
    // the page. They are therefore declared before rosa_, to be ready by then.
    Follower(Village& village, int class_id)
        : Line({}, "", village.clock, none_),
          world_(village.world),
          rosa_(
              world_.enter(realm::make_character({.name = "Rosa", .class_id = class_id}), *this)) {
        say(TutorialLink{"end"});
    }
    // Runs before any member is gone, so the world lets go of her while her line can still hear.
    ~Follower() { world_.leave(rosa_); }

    // Called once for each second of the village. She notes her life as a share of the whole, 30
    // of 120 being 0.25, and then either fights on or, if an arrow has come and she has finished
    // walking, takes the next step.
    void live() {
        const auto [hp, max_hp] = std::pair<float, float>(rosa_.info.hp, rosa_.info.max_hp);
        least_life = std::min(least_life, hp / max_hp);
        if (rosa_.foe)
            call_for_help();
        else if (goal_ != Vec3i() && world_.place(rosa_) == rosa_.to)
            act();
    }

    Bytes done;
    std::map<int, int> levels;  // that she had when she began a quest
    float least_life = 1;       // in the worst of her fights, of the whole

private:
    void act() {
        constexpr float NEAR = 400;  // she sees whom she wants
        // Whoever is after her comes first, rested or not; otherwise she would walk on with an
        // enemy at her heels.
        for (const realm::Actor& enemy : world_.actors())
            if (enemy.foe == rosa_.obj_id && enemy.info.hp > 0)
                return say(AttackRequest{{enemy.obj_id}});
        if (away(rosa_, goal_) > NEAR) return say(MoveRequest{.target = goal_, .by_click = true});
        // Players and the dead count as infinitely far away, which also keeps her from finding
        // herself.
        const realm::Actor& whom =
            *std::ranges::min_element(world_.actors(), {}, [this](const realm::Actor& one) {
                return one.person.npc_id && one.info.hp > 0 ? away(one, goal_) : INFINITY;
            });
        if (whom.person.attackable) {
            // A new prey may call for help again.
            alone_ = true;
            // She begins a fight only with full hp. Until then she does nothing, and asks herself
            // again a second later.
            const bool rested = rosa_.info.hp == rosa_.info.max_hp;
            if (rested) say(AttackRequest{{whom.obj_id}});
        } else if (const std::size_t link = page_.find("quest "); link == page_.npos) {
            say(ActionRequest{whom.obj_id});
        } else {
            // Sends what stands between the start of the link and its closing quote. The page is
            // then forgotten, or she would give the same answer again instead of talking.
            say(BypassRequest{page_.substr(link, page_.find('"', link) - link)});
            page_.clear();
        }
    }

    // Of a beast that is half beaten, from one of its kind.
    void call_for_help() {
        constexpr float EARSHOT = 600;
        const realm::Actor* prey = world_.find(rosa_.foe);
        // With a max_hp of 100 the prey is still left alone at 51 and calls at 50. Once somebody
        // has come, nothing more happens until she picks her next prey.
        if (!alone_ || !prey || 2 * prey->info.hp > prey->info.max_hp) return;
        for (realm::Actor& other : world_.actors())
            if (alone_ && &other != prey && other.person.npc_id == prey->person.npc_id &&
                away(other, world_.place(*prey)) < EARSHOT) {
                // The helper turns on her, and act finds it by this once the first fight is over.
                // This makes the fights harder than the beasts alone would, and least_life shows
                // whether she can bear it.
                other.foe = rosa_.obj_id;
                alone_ = false;
            }
    }

    float away(const realm::Actor& actor, Vec3i place) const {
        return glm::distance(Vec3(world_.place(actor)), Vec3(place));
    }

    template <class Message>
    void say(const Message& message) {
        world_.receive(rosa_, write(message).data);
    }

    void send(const Packet& packet) override {
        const ByteView body = packet.data;
        if (is<QuestList>(body)) {
            const auto journal = read<QuestList>(body);
            done = journal.done;
            // The journal comes again with later steps, but emplace keeps the first entry: a quest
            // begun at level 3 stays at 3 even if she is at 5 by then.
            for (const auto& [quest, step] : journal.quests) levels.emplace(quest, level_);
        }
        if (is<UserInfo>(body)) level_ = read<UserInfo>(body).level;
        if (is<NpcPage>(body)) page_ = read<NpcPage>(body).html;
        // An arrow message without a position leaves the goal as it was.
        if (is<RadarControl>(body)) goal_ = read<RadarControl>(body).pos.value_or(goal_);
    }

    realm::Fault none_;
    realm::World& world_;
    int level_ = 0;
    Vec3i goal_{};
    std::string page_;
    bool alone_ = true;   // nobody has come to help her prey
    realm::Actor& rosa_;  // hears a lot when she enters
};

// One after the other, on foot, and none is too much for those whom it is meant for.
TEST(RealmQuests, lead_newcomers_of_every_class_to_the_last) {
    constexpr int HOUR_S = 3600;
    const Value::Map table = sample::quests(sample::Tongue::english);
    // One village serves all classes in turn, and each Follower leaves it before the next one
    // enters.
    Village village;
    for (const peoples::StartClass& start : peoples::START_CLASSES) {
        Follower rosa(village, start.id);
        // Finished quests are bits, eight to a byte with the lowest first: quest 11 is bit 3 of
        // byte 1. A list too short to hold the bit means not done.
        const auto has_done = [&rosa](const auto& quest) {
            const auto id = static_cast<std::size_t>(leading_int(quest.key));
            return id / 8 < rosa.done.size() && (rosa.done[id / 8] >> id % 8 & 1) != 0;
        };
        int seconds = 0;
        // The hour is a limit for a newcomer who gets stuck; reaching it fails the check below.
        for (; !std::ranges::all_of(table, has_done) && seconds < HOUR_S; ++seconds) {
            rosa.live();
            village.live_a_second();
        }
        EXPECT_LT(seconds, HOUR_S) << start.id;
        EXPECT_GT(rosa.least_life, 0.1f) << start.id;
        // A quest that never stood in her journal reads as level 0 here, and so falls short of any
        // lvl_min above that.
        for (const auto& [id, quest] : table)
            EXPECT_GE(rosa.levels[static_cast<int>(leading_int(id))], quest["lvl_min"].as_int())
                << start.id << " " << id;
    }
}

TEST(RealmQuests, whoever_gives_one_up_is_led_to_another) {
    constexpr int OIL = 1, BELL = 2, LANTERNS = 3, HERBALIST = 30007;
    RealmSession session(realm::with("people", "quests"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    for (const int given_up : {BELL, LANTERNS}) session.net.send(QuestAbort{given_up});
    const Vec3i home = sample::home_of(HERBALIST);  // who has the oil
    EXPECT_TRUE(session.hears<RadarControl>([&](const RadarControl& radar) {
        return radar.show == RadarControl::ADD && radar.pos->x == home.x && radar.pos->y == home.y;
    }));
    // With this one gone too, no quest is left to point anywhere, so the arrows are cleared.
    session.net.send(QuestAbort{OIL});
    EXPECT_TRUE(session.hears<RadarControl>(
        [](const RadarControl& radar) { return radar.show == RadarControl::REMOVE_ALL; }));
}

TEST(RealmQuests, are_offered_until_somebody_takes_them) {
    constexpr int NEWCOMER = 1, RADOMIR = 30000;
    RealmSession session(realm::with("people", "quests", "voices"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world(NEWCOMER));
    const auto keeper = session.hears<NpcInfo>(
        [](const NpcInfo& npc) { return npc.npc_id == NPC_ID_BASE + RADOMIR; });
    ASSERT_TRUE(keeper);
    session.net.send(ActionRequest{{keeper->obj_id}});
    // Nothing is accepted between the two questions, so the second page must carry the offer as
    // well.
    for (const char* question : {"talk oil", "talk steps"}) {
        session.net.send(BypassRequest{question});
        const auto page = session.hears<NpcPage>([](const NpcPage&) { return true; });
        ASSERT_TRUE(page);
        EXPECT_NE(page->html.find("I shall fetch you oil"), std::string::npos) << question;
    }
}

TEST(RealmQuests, leave_nothing_to_who_gives_them_up) {
    constexpr int FERRY = 3, TIKHON = 30006, OLKH = 30002;
    realm::Place place(realm::with("bag", "people", "quests", "shop", "voices"));
    realm::Guest rosa(place, "Rosa", realm::NEWCOMER);
    // A reference to the bag itself, so that its size below follows what is given and taken.
    const auto& things = rosa.self->extra<realm::Bag>().items;
    const std::size_t before = things.size();
    // Goes to the villager, waits for a page with a quest link and sends that link back. The
    // target is set by hand, and the long pause leaves her time to walk there. False means that no
    // such page came.
    const auto obeys = [&](int npc_id) {
        rosa.self->target =
            place.world.find_npc([npc_id](int npc) { return npc == npc_id; })->obj_id;
        rosa.say(ActionRequest{{rosa.self->target}});
        place.pass(60'000);
        const auto page = rosa.hears<NpcPage>(
            [](const NpcPage& shown) { return shown.html.find("quest ") != std::string::npos; });
        if (!page) return false;
        const std::size_t link = page->html.find("quest ");
        rosa.say(BypassRequest{page->html.substr(link, page->html.find('"', link) - link)});
        return true;
    };
    // The order counts: Tikhon comes first and then Olkh, and after both there is one thing more
    // in the bag.
    ASSERT_TRUE(obeys(TIKHON) && obeys(OLKH));
    ASSERT_EQ(things.size(), before + 1);
    ItemRecord amber;
    for (const auto& [obj, item] : things) amber = item;  // the last one
    EXPECT_FALSE(realm::can_part_with(amber)) << "nobody may sell it";
    rosa.say(QuestAbort{FERRY});
    EXPECT_EQ(things.size(), before);
}

// Where the player arrives, his arrow ends.
TEST(RealmQuests, lead_from_one_beast_to_the_next) {
    constexpr int NEWCOMER = 1, MARLA = 30021, BOGLING = 20003;
    RealmSession session(realm::with("bag", "beasts", "people", "quests", "spoils", "voices"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world(NEWCOMER));
    std::map<int, std::int32_t> met;  // by their kind, the first of each
    // Listens until both kinds have been met, as either may come first.
    ASSERT_TRUE(session.hears<NpcInfo>([&](const NpcInfo& npc) {
        met.emplace(npc.npc_id - NPC_ID_BASE, npc.obj_id);
        return met.contains(MARLA) && met.contains(BOGLING);
    }));
    session.net.send(ActionRequest{{met[MARLA]}});
    session.net.send(BypassRequest{"talk inn"});
    const auto page = session.hears<NpcPage>([](const NpcPage&) { return true; });
    // Without a page this is npos too, so the check below stops the test before the page is read.
    const std::size_t link = page ? page->html.find("quest ") : std::string::npos;
    ASSERT_NE(link, std::string::npos);
    session.net.send(BypassRequest{page->html.substr(link, page->html.find('"', link) - link)});

    Vec3i first{};
    // Tells whether an arrow leads more than 3000 away from first, which it sees by reference. At
    // the start that is the origin of the map; once the first arrow is stored there, the same test
    // means another place.
    const auto points = [&first](const RadarControl& radar) {
        constexpr float ANOTHER = 3000;
        const bool on = radar.show == RadarControl::ADD && radar.pos;
        return on && glm::distance(Vec3(*radar.pos), Vec3(first)) > ANOTHER;
    };
    const auto arrow = session.hears<RadarControl>(points);
    ASSERT_TRUE(arrow);
    first = *arrow->pos;
    // When this beast has fallen the arrow should move on, and when it lives again the arrow
    // should come back to within 3000 of where it was.
    session.net.send(AttackRequest{{met[BOGLING]}});
    EXPECT_TRUE(session.hears<RadarControl>(points, 100));
    const auto points_back = [&](const auto& radar) {
        return radar.show == RadarControl::ADD && !points(radar);
    };
    EXPECT_TRUE(session.hears<RadarControl>(points_back, 100)) << "it has returned, and is nearer";
}

TEST(RealmSpoils, make_a_newcomer_stronger) {
    constexpr int BOGLING = NPC_ID_BASE + 20003;
    RealmSession session(realm::with("beasts", "spoils"));
    ASSERT_TRUE(session.reach_characters());
    // A fresh character starts at level 1; she is the fourth in the list, and so has number 3.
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
    // Read from the same message that tells of the new level, so the hp must have risen along with
    // it.
    EXPECT_GT(risen->hp, 125);
}

}  // namespace
}  // namespace kv
