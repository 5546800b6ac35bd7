#include <fmt/format.h>
#include <gtest/gtest.h>

#include <array>
#include <chrono>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <map>

#include "activities/duel_messages.h"
#include "net/actor_info.h"
#include "net/world_messages.h"
#include "realm/walls.h"
#include "realm/world.h"
#include "sampleworld/land.h"
#include "social/chat_messages.h"
#include "social/question_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

// Tells players a second after their entry how often they have come.
void add_counter(realm::Scene& scene) {
    struct Visits {
        int number = 0;
    };
    scene.on_entry([](realm::World& world, realm::Actor& player) {
        const int number = ++player.extra<Visits>().number;
        world.after(1000, player, [number](realm::World&, realm::Actor& guest) {
            guest.say(CreatureSay{.text = fmt::format("Visit {}", number)});
        });
    });
}

TEST(Realm, remembers_who_comes_back_but_not_what_was_to_happen_to_him) {
    RealmSession session(realm::with(add_counter));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    session.net.send(RequestRestart{});
    ASSERT_TRUE(session.hears<RestartResponse>([](const auto&) { return true; }));
    session.net.leave_world();
    ASSERT_TRUE(session.enter_world());
    const auto said = session.hears<CreatureSay>([](const auto&) { return true; }, 50);
    ASSERT_TRUE(said);
    EXPECT_EQ(said->text, "Visit 2");
}

TEST(Realm, whoever_falls_silent_leaves_in_the_end) {
    using realm::Fault;
    RealmSession anna(realm::with()), otto(anna.realm);
    anna.realm.disturb({.kind = Fault::DROP, .where = "127.0.0.1/game"});
    ASSERT_TRUE(otto.reach_characters("otto") && otto.enter_world());  // by the next gateway
    anna.realm.disturb({});
    ASSERT_TRUE(anna.reach_characters() && anna.enter_world());
    anna.realm.disturb({.kind = Fault::SILENCE, .where = "127.0.0.2/game"});
    const auto is_otto = [&](const DeleteObject& gone) {
        return gone.obj_id == otto.net.player_obj_id();
    };
    EXPECT_TRUE(anna.hears<DeleteObject>(is_otto, 50));
}

TEST(Realm, whoever_comes_back_can_be_chosen_again) {
    RealmSession anna(realm::with()), otto(anna.realm);
    ASSERT_TRUE(otto.reach_characters("otto") && otto.enter_world());
    ASSERT_TRUE(anna.reach_characters() && anna.enter_world());
    const std::int32_t him = otto.net.player_obj_id();
    for (int visit = 0; visit < 2; ++visit) {
        anna.net.send(ActionRequest{him});
        EXPECT_TRUE(anna.hears<TargetSelected>([&](auto& target) { return target.obj_id == him; }));
        otto.net.close();
        EXPECT_TRUE(anna.hears<DeleteObject>([&](auto& gone) { return gone.obj_id == him; }));
        ASSERT_TRUE(otto.reach_characters("otto") && otto.enter_world());
    }
}

TEST(Realm, nobody_can_say_yes_to_who_has_left_meanwhile) {
    RealmSession anna(realm::with("duels")), otto(anna.realm);
    ASSERT_TRUE(otto.reach_characters("otto") && otto.enter_world());
    for (int visit = 0; visit < 2; ++visit) {
        ASSERT_TRUE(anna.reach_characters() && anna.enter_world());
        otto.net.send(DuelAnswer{true});
        anna.net.send(DuelRequest{"Otto"});
        EXPECT_TRUE(otto.hears<DuelInvitation>([](auto&) { return true; }));
        anna.net.close();
    }
}

TEST(Realm, deletes_a_character_when_its_time_has_come) {
    RealmSession session(realm::with());
    ASSERT_TRUE(session.reach_characters());
    const auto& characters = session.net.char_list;
    ASSERT_EQ(characters.size(), 3u);
    const int left = characters.back().delete_timer;
    ASSERT_GT(left, 100);
    for (const int passed : {100, left}) {
        session.net.close();
        session.frame(1000.0 * passed);
        ASSERT_TRUE(session.reach_characters());
        EXPECT_EQ(characters.back().delete_timer, passed == 100 ? left - 100 : 0);
    }
    EXPECT_EQ(characters.size(), 2u);
}

TEST(Realm, serves_the_clients_of_the_one_before_it) {
    const Clock clock;
    auto realm = std::make_unique<realm::Realm>(clock, realm::with());
    RealmSession anna(*realm);
    ASSERT_TRUE(anna.reach_characters());
    realm.reset();
    EXPECT_FALSE(anna.reach_characters());
    realm = std::make_unique<realm::Realm>(clock, realm::with(), anna.files.system_path("user:/"));
    EXPECT_TRUE(anna.reach_characters() && anna.enter_world());
}

TEST(Realm, ways_lead_over_bridges_and_stairs_and_end_at_walls) {
    const realm::Walls walls;
    const struct {
        Vec3i from, to;
        bool gate_open, arrives;
    } cases[]{{{-1800, 110, 0}, {-3800, 110, 0}, false, true},     // across the bridge
              {{200, 3900, 300}, {200, 1700, 0}, false, true},     // from the landing to the quay
              {{-1500, 1800, 0}, {-1500, 2500, 0}, false, false},  // off the quay
              {{-400, -500, 0}, {-400, -1050, 0}, false, false},   // into the inn
              {{0, 0, 0}, {0, 105, 0}, false, false},              // into the fountain's basin
              {{0, 0, 0}, {-520, 540, 0}, false, false},           // onto a stall
              {{300, -2300, 0}, {300, -3000, 0}, true, true},      // through the gate
              {{300, -2300, 0}, {300, -3000, 0}, false, false}};
    for (const auto& [from, to, gate_open, arrives] : cases) {
        const Vec3i start = walls.floor(realm::VILLAGE + from), end = realm::VILLAGE + to,
                    there = walls.way_end(start, end, gate_open);
        EXPECT_EQ(there.x == end.x && there.y == end.y, arrives) << from.x << " " << from.y;
    }
}

// Whether somebody walks, flees or is led there.
TEST(Realm, every_place_of_the_village_leads_back_to_its_middle) {
    constexpr int STEP = 39, EDGE = 4500;  // units; players go so far without looking again
    struct Place {
        Vec3i at;
        std::vector<std::size_t> reached_from = {};
        bool leads_back = false;
    };
    const realm::Walls walls;
    std::vector<Place> places{{walls.floor(realm::VILLAGE + Vec3i(-300, -100, 0))}};
    const auto cell = [](Vec3i at) { return std::array{at.x, at.y, at.z / 30}; };
    std::map<std::array<int, 3>, std::size_t> known{{cell(places[0].at), 0}};
    for (std::size_t i = 0; i < places.size(); ++i)
        for (const Vec3i way : {Vec3i(STEP, 0, 0), {-STEP, 0, 0}, {0, STEP, 0}, {0, -STEP, 0}}) {
            const Vec3i from = places[i].at, to = from + way, end = walls.way_end(from, to, true);
            const Vec3i away = glm::abs(end - realm::VILLAGE);
            if (end.x != to.x || end.y != to.y || std::max(away.x, away.y) > EDGE) continue;
            const auto [place, is_new] = known.emplace(cell(end), places.size());
            if (is_new) places.push_back({end});
            places[place->second].reached_from.push_back(i);
        }
    std::vector<std::size_t> open{0};
    while (!open.empty()) {
        Place& place = places[open.back()];
        open.pop_back();
        if (std::exchange(place.leads_back, true)) continue;
        open.insert(open.end(), place.reached_from.begin(), place.reached_from.end());
    }
    EXPECT_GT(places.size(), 10'000);
    for (const Place& place : places) {
        const Vec3i at = place.at - realm::VILLAGE;
        EXPECT_TRUE(place.leads_back) << at.x << " " << at.y << " " << at.z;
    }
}

// Whoever has fallen in taps what he sees: mostly a wall.
TEST(Realm, no_way_is_too_long_to_be_thought_of) {
    const realm::Walls walls;
    const auto start = std::chrono::steady_clock::now();
    walls.way_around(realm::VILLAGE, {INT32_MAX, 0, 0}, false);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(2));
}

TEST(Realm, swimmers_climb_out_beside_the_pier) {
    const realm::Walls walls;
    const Vec3i west{60, 2050, -130}, east{340, 2200, -130};  // of the pier
    const struct {
        Vec3i from, tapped;
    } cases[]{{west, {-50, 1905, -50}},   // the quay's side
              {west, {-50, 1850, 5}},     // its top
              {west, {107, 2300, -20}},   // the pier's side
              {east, {500, 1905, -80}},   // the quay's side
              {east, {293, 2500, -20}},   // the pier's side
              {east, {200, 2500, -12}}};  // its top
    for (const auto& [from, tapped] : cases) {
        const Vec3 goal(realm::VILLAGE + tapped);
        Vec3 at(realm::VILLAGE + from);
        float way = 0;
        for (const Vec3i corner : walls.way_around(Vec3i(at), Vec3i(goal), false))
            way += glm::distance(std::exchange(at, Vec3(corner)), Vec3(corner));
        EXPECT_GT(at.z, realm::VILLAGE.z - 30) << tapped.x << " " << tapped.y;
        EXPECT_LT(glm::distance(at, goal), 100) << tapped.x << " " << tapped.y;
        EXPECT_LT(way, 1200) << tapped.x << " " << tapped.y << ": not by way of the beach";
    }
}

TEST(Realm, a_horse_stops_before_a_wall) {
    const realm::Walls walls;
    const Vec3i start = walls.floor(realm::VILLAGE + Vec3i(-400, -500, 0)),
                inn = walls.way_end(start, start - Vec3i(0, 600, 0), false),
                halt = walls.halt_of_horse(start, inn);
    EXPECT_GT(halt.y, inn.y + 20);
    EXPECT_LT(halt.y, inn.y + 60);
    EXPECT_EQ(walls.halt_of_horse(inn, start), start);
}

TEST(Realm, everybody_has_room_around_him_and_on_his_way) {
    const realm::Walls walls;
    for (const realm::Person& person : realm::village().people) {
        const auto reaches = [&](Vec3i from, Vec3i to) {
            const Vec3i end = walls.floor(realm::VILLAGE + to);
            return glm::distance(Vec3(walls.way_end(walls.floor(realm::VILLAGE + from), end, true)),
                                 Vec3(end)) < 5;
        };
        const Vec3i home = person.who.pos;
        constexpr Vec3i STEPS[]{{30, 0, 0}, {-30, 0, 0}, {0, 30, 0}, {0, -30, 0}};
        EXPECT_GE(
            std::ranges::count_if(STEPS, [&](Vec3i step) { return reaches(home, home + step); }), 2)
            << person.who.name << person.npc_id << ", even behind a stall";
        const Vec3i floor = walls.floor(realm::VILLAGE + home) - realm::VILLAGE;
        const sample::Water* water = sample::water_at(Vec2(floor.x, floor.y) / 100.0f);
        EXPECT_TRUE(person.attackable || !water || floor.z > water->top * 100)
            << person.who.name << person.npc_id << " stands in the water";
        for (std::size_t i = 0; i + 1 < person.walk.size(); ++i)
            EXPECT_TRUE(reaches(person.walk[i], person.walk[i + 1]))
                << person.who.name << person.npc_id;
    }
}

// A guest who presses "Attack" beside the wrong person has not come to die.
TEST(Realm, nobody_takes_the_name_of_who_lives_there) {
    RealmSession session(realm::with("people"));
    ASSERT_TRUE(session.reach_characters());
    std::vector<std::string> names;
    session.net.characters.connect(session.tree.root(), [&names](const auto& all) {
        names.clear();
        for (const CharacterSummary& one : all) names.push_back(one.name);
    });
    for (const char* name :
         {"Marla", "ysolde", "Corwin", "anna", "Rosa"})  // Corwin is only heard of
        session.net.send(CharacterCreate{.name = name});
    EXPECT_TRUE(session.until([&names] { return std::ranges::count(names, "Rosa") > 0; }));
    EXPECT_EQ(names, (std::vector<std::string>{"Anna", "Torvin", "Elowen", "Rosa"}));
}

TEST(Realm, villagers_talk_to_whoever_attacks_them) {
    constexpr int INNKEEPER = NPC_ID_BASE + 30021;
    RealmSession session(realm::with("people", "voices"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    const auto marla =
        session.hears<NpcInfo>([](const NpcInfo& npc) { return npc.npc_id == INNKEEPER; });
    ASSERT_TRUE(marla);
    session.net.send(AttackRequest{{marla->obj_id}});
    EXPECT_TRUE(session.hears<NpcPage>(
        [&](const NpcPage& page) { return page.obj_id == marla->obj_id; }, 100));
}

TEST(Realm, words_in_passing_are_heard_near_by) {
    RealmSession session(realm::with([](realm::Scene& scene) {
        const auto speaker = [&](Vec3i pos, const char* words) {
            scene.people.push_back(
                {.who = {.name = words, .pos = pos, .max_hp = 9}, .says = {words}});
        };
        speaker({200, -3000, 0}, "far");
        speaker({200, 3700, 300}, "near");
    }));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    for (int i = 0; i < 2; ++i) {
        const auto said = session.hears<NpcSay>([](const NpcSay&) { return true; }, 100);
        ASSERT_TRUE(said);
        EXPECT_EQ(said->text, "near");
    }
}

TEST(Realm, whoever_turns_back_on_stairs_gets_up_again) {
    constexpr float SAME = 0.001f;  // processors round differently
    RealmSession session(realm::with());
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    const Vec3i landing = session.net.me.pos;
    const auto walk = [&](Vec3i to) {
        session.net.send(MoveRequest{.target = to, .by_click = false});
        const auto way = session.hears<MoveToLocation>([](const auto&) { return true; });
        return way ? level_distance(server_to_scene(way->target), server_to_scene(to)) : NAN;
    };
    EXPECT_LT(walk(landing - Vec3i(0, 300, 0)), SAME);
    for (int ms = 0; ms < 1500; ms += 50) session.frame(50);
    EXPECT_LT(walk(landing), SAME);
}

TEST(Realm, players_find_their_way_to_everybody) {
    constexpr float TALK = 250;
    const realm::Walls walls;
    const Vec3i landing = walls.floor(realm::VILLAGE + Vec3i(200, 3900, 300));
    for (const realm::Person& person : realm::village().people) {
        const Vec3i home = walls.floor(realm::VILLAGE + person.who.pos);
        for (const Vec3i start : {landing, walls.floor(realm::VILLAGE)})
            EXPECT_LT(glm::distance(Vec3(walls.way_around(start, home, true).back()), Vec3(home)),
                      TALK)
                << person.who.name << person.npc_id;
    }
}

}  // namespace
}  // namespace kv
