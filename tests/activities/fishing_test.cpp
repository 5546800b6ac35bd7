/*
 * Tests fishing from two sides. The window tests feed server messages to the player's own panel
 * and check its advice, its clock, its buttons and the list of gear. The last test runs a whole
 * world and counts the visible floats of all anglers, his own among them, through casting,
 * catching and sudden ends.
 */
#include "activities/fishing.h"

#include <gmock/gmock.h>

#include "activities/bobber.h"
#include "items/inventory_window.h"
#include "kit/bag_messages.h"
#include "net/game_messages.h"
#include "support/test_world.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::IsSupersetOf;
using testing::Not;

constexpr std::int32_t ME = 1, OTHER = 7;

struct FishingWindow : WindowTest<Fishing, InventoryWindow> {
    // Gives names and types to the item ids used below, so that the rod, the bait and the shots
    // can be told apart.
    FishingWindow() {
        files.write("data/items.json", R"({"6411": {"name": "Карп", "icon": "fish.png"},
            "6529": {"name": "Удочка", "type": "weapon", "wtype": 10},
            "6519": {"name": "Наживка", "type": "etc", "etype": 16},
            "6535": {"name": "Заряд", "type": "etc"}})");
        files.write("data/skills_index.json", "{}");
    }
    // The panel is asked about apart from the window, since it can show while the window is
    // closed.
    bool has_panel() { return window().find_below<FishingPanel>()->visible(); }
    WorldFiles files{TestSession::files};
};

FishingFightStart bite(std::int32_t hp, bool deceptive = false) {
    return {.obj_id = ME, .seconds_left = 65, .fish_hp = hp, .deceptive = deceptive};
}
// The flag becomes the mode: 1 for a fish that fights, 0 for one at rest.
FishingFightUpdate turn(std::int32_t hp, bool fights, std::uint8_t result = 0) {
    return {.obj_id = ME, .seconds_left = 60, .fish_hp = hp, .mode = fights, .result = result};
}

TEST_F(FishingWindow, tells_what_to_do_until_the_fish_is_caught) {
    say(FishingStart{ME, 1, {}, false});
    EXPECT_THAT(shown(), Contains("Ждём поклёвку..."));
    EXPECT_TRUE(button("Pumping")->disabled());
    picture("fishing_waits");
    say(bite(600));
    // The bite gives 65 seconds; a moment later the clock, which rounds down, shows 1:04.
    EXPECT_THAT(shown(), IsSupersetOf({"Рыба отдыхает", "Сейчас: Pumping", "1:04"}));
    press("Pumping");
    EXPECT_EQ(heard<SkillRequest>().at(0).skill, PUMPING);
    say(turn(700, true, 1));
    EXPECT_THAT(shown(), IsSupersetOf({"Удачно!", "Сейчас: Reeling"}));
    picture("fishing_fight");
    advance(2500);
    frame();
    EXPECT_THAT(shown(), Not(Contains("Удачно!")));
    // 60 seconds less 2.5 leave 57.5, shown as 0:57. The word of success has gone in the same
    // time.
    EXPECT_THAT(shown(), Contains("0:57"));
    // The end of somebody else's fishing must leave the own panel working.
    say(FishingEnd{OTHER, false});
    press("Бросить");
    // Each call of heard() returns only what was sent since the last one, so the first entry is
    // the new request.
    EXPECT_EQ(heard<SkillRequest>().at(0).skill, CAST_LINE);
    advance(1000);
    // Giving up is sent as the same skill as casting, so a second press must send nothing while
    // the server has not answered.
    press("Бросить");
    EXPECT_TRUE(heard<SkillRequest>().empty()) << "it would cast again";
    say(FishingEnd{ME, true});
    EXPECT_TRUE(button("Отменить")->disabled());
    picture("fishing_caught");
    advance(1500);
    say(FishingStart{ME, 1, {}, false});
    // Three seconds after the first end, longer than the 2.6 that hide the panel below: the new
    // cast must have called off the hiding.
    advance(1500);
    EXPECT_TRUE(has_panel()) << "he has cast again";
    say(FishingEnd{ME, 2});
    EXPECT_THAT(shown(), Contains("Рыба ушла")) << "only 1 means that it was caught";
    advance(2600);
    EXPECT_FALSE(has_panel());
}

TEST_F(FishingWindow, night_and_cunning_turn_the_advice_round) {
    say(bite(600, true));
    EXPECT_THAT(shown(), Contains("Рыба хитрит! Сейчас: Reeling"));
    FishingFightStart odd = bite(600);
    odd.deceptive = 2;
    say(odd);
    EXPECT_THAT(shown(), Contains("Сейчас: Pumping")) << "only 1 means that it is";
    say(bite(600, true));
    // The clock stands at 359 minutes, one short of six, and runs six times as fast as real time.
    // A minute of the game takes 10 seconds, so the 10.1 below bring the day.
    say(ClientSetTime{359, 6});
    // turn() sets no cunning, so the advice is the one for a plain resting fish: Reeling by night,
    // Pumping by day.
    say(turn(600, false));
    EXPECT_THAT(shown(), Contains("Сейчас: Reeling (ночь)"));
    advance(10'100);
    say(turn(600, false));
    EXPECT_THAT(shown(), Contains("Сейчас: Pumping")) << "it has become day";
}

TEST_F(FishingWindow, offers_the_gear_that_there_is) {
    window().toggle();
    frame();
    EXPECT_THAT(shown(), Contains(testing::StartsWith("Нет удочки")));
    picture("fishing_no_gear");
    say(ItemList{.items = {{.obj = 1, .id = 6529, .equipped = true},
                           {.obj = 2, .id = 6519, .count = 50},
                           {.obj = 3, .id = 6535, .count = 1500}}});
    frame();
    EXPECT_THAT(shown(), IsSupersetOf({"Удочки", "надето", "x1 500"}));
    advance(1100);
    frame();
    picture("fishing_gear");
    press("Забросить");
    // The window closes because the rod is worn. The next test has the same rod only in the bag:
    // the request still goes out, but the window stays.
    EXPECT_FALSE(window().is_open());
    EXPECT_EQ(heard<SkillRequest>().at(0).skill, CAST_LINE);
}

TEST_F(FishingWindow, stays_open_for_who_has_no_rod_in_his_hands) {
    say(ItemList{.items = {{.obj = 1, .id = 6529}}});
    window().toggle();
    frame();
    press("Забросить");
    EXPECT_TRUE(window().is_open()) << "there it lies";
    EXPECT_EQ(heard<SkillRequest>().size(), 1);
}

TEST_F(FishingWindow, who_travels_or_dies_fishes_no_more) {
    // Written out as packets, because the messages differ in type and one loop plays both. In each
    // pair the first is about another player and must change nothing.
    const std::pair<Packet, Packet> ends[]{
        {write(TeleportNotice{OTHER}), write(TeleportNotice{ME})},
        {write(Die{OTHER}), write(Die{ME})}};
    for (const auto& [of_another, own] : ends) {
        // The bite alone brings up the panel, without a FishingStart before it.
        say(bite(600));
        say(of_another);
        EXPECT_TRUE(has_panel());
        say(own);
        EXPECT_FALSE(has_panel() || window().state().fishing || window().state().fight);
    }
}

// --- in the world ---

TEST(Anglers, have_a_float_until_they_are_done) {
    TestWorld play(modules_of<Fishing>());
    play.say_player(OTHER, {0, -200, 0});
    const auto floats = [&] {
        int count = 0;
        // Looks at the direct children of the scene; a float that exists but is still hidden does
        // not count.
        for (const auto& node : play.world.scene.children())
            if (const auto* bobber = dynamic_cast<Bobber*>(node.get()))
                count += bobber->visible() ? 1 : 0;
        return count;
    };
    play.say(FishingStart{OTHER, 1, {200, -200, 0}, false});
    play.run(0.5);
    EXPECT_EQ(floats(), 0) << "it flies";
    // 0.8 seconds after the cast the float has landed and shows.
    play.run(0.3);
    EXPECT_EQ(floats(), 1);
    play.say(FishingStart{OTHER, 1, {200, -200, 0}, false});
    play.say(FishingStart{TestWorld::ME, 1, {200, 0, 0}, false});
    play.run(1);
    // The other angler's second cast replaces his float. Two floats, not three, are his and the
    // player's.
    EXPECT_EQ(floats(), 2);
    play.say(FishingFightStart{.obj_id = OTHER});
    play.say(FishingEnd{OTHER, true});
    // A regular end takes the float in slowly: it is still there after half a second and gone
    // after a whole one.
    play.run(0.5);
    EXPECT_EQ(floats(), 2);
    play.run(0.5);
    EXPECT_EQ(floats(), 1);
    // An angler who disappears takes his float with him at once.
    play.say(DeleteObject{TestWorld::ME});
    play.run(0.1);
    EXPECT_EQ(floats(), 0);

    // The teleport is the player's own, yet it is the other angler's float that has to go.
    for (const Packet& end :
         {write(Die{OTHER}), write(TeleportNotice{TestWorld::ME, {10, 0, 0}})}) {
        play.say(FishingStart{OTHER, 1, {200, -200, 0}, false});
        play.run(1);
        EXPECT_EQ(floats(), 1);
        play.say(end);
        play.run(0.1);
        EXPECT_EQ(floats(), 0) << "nobody would take it in any more";
    }
}

}  // namespace
}  // namespace kv
