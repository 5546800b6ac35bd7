/*
 * Covers the sounds that come from moving: what the feet step on, how often they step, and which
 * moments of a clip have a sound. SquareFooting reads the ground and floors of one square, and
 * Footing turns what a ray has hit into the name of a surface. Steps follow the pace of the
 * walker, while clips with notifies sound when the playing position passes a moment. The last two
 * are tested in a whole world, by the names of the sounds begun.
 */
#include "sound/movement_sounds.h"

#include <gmock/gmock.h>

#include "engine/base/compress.h"
#include "engine/base/crypto.h"
#include "engine/base/json.h"
#include "faces/figure.h"
#include "sound/audible_world.h"
#include "sound/footing.h"

namespace kv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// --- what feet step on ---

TEST(SquareFooting, tells_the_ground_by_its_grid_and_floors_by_their_height) {
    const Bytes grid{0, 1, 2, 3, 4, 5};
    const Value file = parse_json(
        fmt::format(R"({{"terrain": {{"w": 3, "h": 2, "x0": 100, "y0": 0, "sx": 10, "sy": 10,
                          "grid": "{}"}},
                         "bsp": {{"cell": 4, "cells": {{"-1_0": [[2.0, 7], [5.0, 8]]}}}}}})",
                    crypto::base64(compress(grid, Packing::gzip, 9))),
        "test");
    const SquareFooting footing(file);
    // Column (115 - 100) / 10 = 1 and row 12 / 10 = 1 give cell 1 * 3 + 1 = 4, and the grid holds
    // its own positions as values.
    EXPECT_EQ(footing.ground_at({115, 12}), 4);
    // Column 0 and the last row, 1, give cell 3.
    EXPECT_EQ(footing.ground_at({-999, 999}), 3);  // outside: the nearest cell
    // With cells of 4, x = -1 falls into cell -1, so the division must round down and not towards
    // zero. The height 5.5 is near the floor at 5.
    EXPECT_EQ(footing.floor_at({-1, 5.5f, 3}), 8);
    // The height 3.5 is 1.5 away from both floors, too far to stand on either.
    EXPECT_EQ(footing.floor_at({-1, 3.5f, 3}), std::nullopt);
    EXPECT_EQ(footing.floor_at({1, 5, 3}), std::nullopt);
}

TEST(SquareFooting, floors_lie_in_cells_of_two_metres_when_the_file_names_no_size) {
    const SquareFooting footing(parse_json(R"({"bsp": {"cells": {"1_1": [[0, 7]]}}})", "test"));
    // 3 / 2 rounds down to 1, which gives the key "1_1"; with cells of 4 it would be "0_0".
    EXPECT_EQ(footing.floor_at({3, 0, 3}), 7);
}

TEST(SquareFooting, damaged_files_tell_nothing) {
    // The sizes of zero would otherwise end up as divisors when a position is turned into a cell.
    for (const char* file : {"{}", R"({"terrain": {"w": 0, "h": 0, "sx": 1, "sy": 1, "grid": ""}})",
                             R"({"terrain": {"w": 2, "h": 2, "sx": 0, "sy": 1, "grid": "AAAA"}})",
                             R"({"bsp": {"cell": 0, "cells": {"0_0": [[0, 1]]}}})"}) {
        const SquareFooting footing(parse_json(file, "test"));
        EXPECT_EQ(footing.ground_at({0, 0}), std::nullopt) << file;
        EXPECT_EQ(footing.floor_at({0, 0, 0}), std::nullopt) << file;
    }
}

constexpr std::string_view INDEX = R"({
    "steps": {"default": {"run": "step", "walk": "stroll"}, "wood": {"run": "knock"}},
    "chars": {"mfighter": {}}})";
constexpr auto SURFACES = R"({"types": ["dirt", "grass", "stone", "wood"],
                              "meshes": {"bridge": 2}, "mesh_default": 3, "bsp_default": 3})";

TEST(Footing, knows_surfaces_by_what_a_ray_has_hit) {
    AudibleWorld test(INDEX, {{"audio/surfaces.json", SURFACES}});
    const auto& footing = *test.world.ui.find_below<Footing>();
    // The numbers in the surfaces file are positions in "types": 2 is stone for the bridge, and 3
    // is wood for floors and for a mesh that is not listed, such as the cottage.
    const std::pair<const char*, const char*> cases[]{{"", "default"},
                                                      {"terrain", "dirt"},
                                                      {"bsp", "wood"},
                                                      {"bridge", "stone"},
                                                      {"cottage", "wood"}};
    for (const auto& [source, surface] : cases)
        EXPECT_EQ(footing.surface_at(source, {1, 0, 1}), surface) << source;
}

// --- steps ---

TEST(Steps, come_at_the_pace_of_who_walks) {
    AudibleWorld test(INDEX);
    test.add_sounds({"step", "stroll"});
    test.say_player(60, {0, 100, 0});
    test.say(MoveToLocation{60, {2000, 100, 16}, {0, 100, 16}});
    test.begun();
    test.run(1);
    EXPECT_THAT(test.begun(), ElementsAre("step", "step", "step"));
    test.say(MoveTypeChange{60, false});
    // Lets the change from running to walking settle, and the next line drops what was heard
    // meanwhile.
    test.run(0.4);
    test.begun();
    test.run(1.04);
    EXPECT_THAT(test.begun(), ElementsAre("stroll", "stroll"));
    // 13 frames of 160 ms are 2.08 seconds, twice the 1.04 above, and give twice the steps. The
    // time left over after a step must be carried on: a count that began at zero with each step
    // would lose some of it in such long frames.
    for (int i = 0; i < 13; ++i) test.frame(160);
    EXPECT_THAT(test.begun(), SizeIs(4)) << "however slow the device is";
    // One frame of a whole second must not be followed by a burst of the steps it has missed.
    test.frame(1000);  // the frame took that long
    test.run(0.1);
    EXPECT_THAT(test.begun(), ElementsAre("stroll"));
}

// --- clips ---

TEST(ClipWay, passes_what_lies_between_two_looks) {
    // A way leaves out its start and includes its end, so that two looks in a row do not both
    // report a moment at 0.5. By default it begins before 0, so that a sound at the very start of
    // a clip counts. A wrapped way from 0.9 to 0.1 covers the end and the beginning, but not the
    // middle.
    const struct {
        ClipWay way;
        float moment;
        bool passes;
    } cases[] = {{{.to = 0}, 0, true},
                 {{.from = 0.5f, .to = 0.6f}, 0.5f, false},
                 {{.from = 0.5f, .to = 0.6f}, 0.6f, true},
                 {{.from = 0.9f, .to = 0.1f, .wrapped = true}, 0.95f, true},
                 {{.from = 0.9f, .to = 0.1f, .wrapped = true}, 0.05f, true},
                 {{.from = 0.9f, .to = 0.1f, .wrapped = true}, 0.5f, false}};
    for (const auto& [way, moment, passes] : cases)
        EXPECT_EQ(way.passes(moment), passes) << way.from << " " << way.to << " " << moment;
}

// A notify begins with its moment and the position of its sound in "sounds"; -1 names none and is
// heard as a step.
constexpr auto NOTIFIES = R"({
    "models": {"bear": {"walk": [[0.5, -1, 1, 2, 0]], "roar": [[0, 0, 1, 2, 0], [0.9, 1, 1, 2, 0]]}},
    "pc": {"mfighter": "bear"}, "sounds": ["breath", "roar"]})";

TEST(ClipSounds, belong_to_moments_of_what_somebody_does) {
    AudibleWorld test(INDEX, {{"audio/notifies.json", NOTIFIES}});
    test.add_sounds({"step", "stroll", "breath", "roar"});
    test.say_player(60, {0, 100, 0});
    Actor& rorik = *test.world.entities.actor(60);
    wait_until([&] {  // his own figure would take the place of the one below
        test.frame();
        return rorik.node.get() != nullptr;
    });
    auto figure = std::make_unique<Node3D>();
    auto& player = figure->make<AnimationPlayer>(std::make_shared<ClipSet>(
        std::vector<std::string>{}, std::vector<Clip>{{"roar", 1, {}}, {"walk", 1, {}}}));
    // The figure must name its animation player before it is given to the actor.
    figure->set_extra(Figure{.player = player});
    test.world.entities.dress(rorik, std::move(figure));
    const auto& movements = *test.world.ui.find_below<MovementSounds>();
    // The notifies may arrive some frames later, and until then the clip has no sounds.
    wait_until([&] {
        test.frame();
        return movements.has_sound(rorik, "roar");
    });
    EXPECT_FALSE(movements.has_sound(rorik, "walk"));
    // Moves the clip to a position by hand and returns what the way there has set off; the two
    // frames are so short that hardly a step could come between.
    const auto heard_from = [&](float position) {
        player.seek(position);
        test.frame(1), test.frame(1);
        return test.begun();
    };
    player.play("walk", {.loop = true});
    // From here on the clip moves just by seek().
    player.manual = true;
    test.run(0.1);
    test.begun();
    EXPECT_THAT(heard_from(0.6f), ElementsAre("stroll"));
    // From 0.6 round to 0.4 the way passes the end and the beginning, but not the step at 0.5.
    EXPECT_THAT(heard_from(0.4f), IsEmpty());  // round without its moment
    player.play("roar");
    EXPECT_THAT(heard_from(0.1f), ElementsAre("breath"));
    EXPECT_THAT(heard_from(0.95f), ElementsAre("roar"));

    // Nothing of it is made up for later.
    player.play("walk");
    heard_from(0.1f);
    test.audio->set_sfx_volume(0);
    player.play("roar");
    // The position passes both moments of the roar, 0 and 0.9, while the effects are off. The way
    // from 0.94 to 0.95 then holds neither, so turning the volume up must not bring them back.
    for (const float at : {0.1f, 0.2f, 0.94f}) heard_from(at);
    test.audio->set_sfx_volume(1);
    EXPECT_THAT(heard_from(0.95f), IsEmpty());
}

}  // namespace
}  // namespace kv
