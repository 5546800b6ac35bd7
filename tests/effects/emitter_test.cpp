/*
 * Steps a single emitter by hand and checks how many particles it has and which instances it hands
 * over for drawing. A case changes a few values of plain data, starts the emitter and calls step
 * with a chosen time. As the tests move the time themselves, positions, pictures and tints can be
 * worked out beforehand.
 */
#include "effects/emitter.h"

#include <gtest/gtest.h>

#include "effects/fx.h"
#include "engine/render/material.h"
#include "engine/render/shapes.h"
#include "support/test_engine.h"

namespace kv {
namespace {

// One emitter of sprites that the test changes before they begin.
struct Source {
    Source() {
        data.meshes = {shapes::quad()};
        data.material = std::make_shared<Material>(StandardLook{});
        data.life = {1, 1};
        data.size = {{0.1f, 0.1f}, {0.1f, 0.1f}, {0.1f, 0.1f}};
        data.color_mult = {{1, 1}, {1, 1}, {1, 1}};
    }

    // The engine comes first, since the particles take its source of chance and fx lives in its
    // tree.
    TestEngine engine;
    EmitterData data;
    Particles all{engine.chance};
    Fx& fx = engine.tree.root().make<Fx>();

    Emitter& start() { return fx.emitters.emplace_back(fx, data, all); }
    // Every call refills the one list of the batch node, so a result taken earlier shows the
    // newest state.
    const std::vector<Instance>& drawn(Emitter& emitter, const Mat3& camera = Mat3(1)) {
        emitter.write_instances(camera);
        return fx.child<BatchNode>()->instances;
    }
};

// How many have been there after each second.
std::vector<int> counts(Source& source, int seconds) {
    Emitter& emitter = source.start();
    std::vector<int> result;
    for (int i = 0; i < seconds; ++i) {
        for (int step = 0; step < 10; ++step) emitter.step(0.1f);
        result.push_back(emitter.alive_count());
    }
    return result;
}

TEST(Emitter, begins_as_many_as_it_is_told) {
    struct Case {
        const char* what;
        std::function<void(EmitterData&)> set;
        std::vector<int> alive;
    };
    // With a life of 1 s, about ten births a second keep ten alive, and five without respawn are
    // gone after the first second. Two a second with a life of 9 s add up to 2, 4 and 6.
    const Case cases[]{
        {"by itself", [](EmitterData& d) { d.max = 10; }, {9, 10, 10}},
        {"once", [](EmitterData& d) { d.max = 5, d.ipps = 100, d.respawn = false; }, {0, 0, 0}},
        {"after a while",
         [](EmitterData& d) {
             d.max = 5, d.delay = {1, 1}, d.life = {3, 3}, d.ipps = 100;
         },
         {0, 5, 5}},
        {"at a rate",
         [](EmitterData& d) {
             d.max = 50, d.auto_rate = false, d.pps = 2, d.life = {9, 9};
         },
         {2, 4, 6}},
    };
    for (const Case& c : cases) {
        Source source;
        c.set(source.data);
        const auto alive = counts(source, 3);
        for (int i = 0; i < 3; ++i) EXPECT_NEAR(alive[i], c.alive[i], 1) << c.what << " " << i;
        // The shared count must follow the emitter, as the budget is measured by it.
        EXPECT_EQ(source.all.particle_count, alive.back());
    }
}

TEST(Emitter, waits_while_there_are_too_many_unless_it_lasts_and_is_small) {
    for (const bool lasts : {false, true}) {
        Source source;
        source.data.max = 2;
        // The budget is spent from the start; the lasting effect, with a max of just 2, may begin
        // all the same.
        source.all.particle_count = FxBudget::MAX_PARTICLES;
        source.fx.persistent = lasts;
        Emitter& emitter = source.start();
        emitter.step(0.9f);
        EXPECT_EQ(emitter.alive_count() > 0, lasts);
    }
}

TEST(Emitter, moves_by_speed_weight_and_drag) {
    Source source;
    source.data.max = 1;
    source.data.ipps = 100;
    source.data.life = {10, 10};
    source.data.loc_off = {1, 0, 0};
    source.data.vel = {{1, 1}, {7, 7}, {1, 1}};
    // Here the first range of vel is the speed away from the centre: 1 + 1 * 0.1 = 1.1 along x.
    // The 7 of the second range must have no effect.
    source.data.vel_dir = 1;
    Emitter& emitter = source.start();
    emitter.step(0.1f);
    EXPECT_NEAR(source.drawn(emitter)[0].x.w, 1.1f, 1e-4f) << "outwards only";
    EXPECT_NEAR(source.drawn(emitter)[0].y.w, 0, 1e-4f);
}

TEST(Emitter, particles_in_the_world_stay_behind) {
    for (const bool world : {false, true}) {
        Source source;
        source.data.max = 1;
        source.data.ipps = 100;
        source.data.world = world;
        Emitter& emitter = source.start();
        emitter.step(0.1f);
        source.fx.set_position({5, 0, 0});
        // Includes the place of the batch node, so the check holds whether the node or the
        // instances take up the move.
        const Vec3 shown =
            source.fx.child<BatchNode>()->world_place() * source.drawn(emitter)[0].place().origin;
        EXPECT_NEAR(shown.x, world ? 0 : 5, 1e-4f);
    }
}

TEST(Emitter, pictures_follow_the_age_or_the_clock) {
    struct Case {
        const char* what;
        std::function<void(EmitterData&)> set;
        Vec4 numbers;
    };
    // Half a life gives picture 0.5 * 8 = 4, or 0.5 * 7 = 3.5 when pictures melt into each other.
    // The clock gives 0.5 * 20 = 10, which wraps at 8 to 2.
    const Case cases[]{
        {"step by step", [](EmitterData&) {}, {4, 0, 0, 0}},
        {"melting", [](EmitterData& d) { d.sub_blend = true; }, {3.5f, 0, 1, 0}},
        {"all together", [](EmitterData& d) { d.anim_frames = 8, d.anim_fps = 20; }, {2, 8, 1, 0}},
    };
    for (const Case& c : cases) {
        Source source;
        source.data.sub = {4, 2};
        source.data.sub_end = 8;
        source.data.max = 1;
        source.data.ipps = 100;
        source.data.respawn = false;
        c.set(source.data);
        Emitter& emitter = source.start();
        emitter.step(0.5f);
        EXPECT_LT(glm::distance(source.drawn(emitter)[0].custom, c.numbers), 0.01f) << c.what;
    }
}

TEST(Emitter, a_beam_repeats_its_picture_along_its_pieces) {
    Source source;
    source.data.type = EmitterData::beam;
    source.data.max = 1;
    source.data.ipps = 100;
    source.data.vel = {{4, 4}, {0, 0}, {0, 0}};
    // So little noise that the pieces stay on a straight line within the 1e-3 allowed below.
    source.data.hf_noise = {{0, 0}, {0, 0}, {0, 1e-6f}};
    source.data.hf_pts = 4;
    source.data.u_scale = 2;
    Emitter& emitter = source.start();
    emitter.step(0.1f);
    // A length of 4 in four pieces puts their centres at 0.5, 1.5, 2.5 and 3.5, and two repeats of
    // the picture give half a picture to a piece.
    const auto& pieces = source.drawn(emitter);
    ASSERT_EQ(pieces.size(), 4);
    for (int i = 0; i < 4; ++i) {
        EXPECT_FLOAT_EQ(pieces[i].custom.y, 0.5f * i);
        EXPECT_FLOAT_EQ(pieces[i].custom.z, 0.5f * (i + 1));
        EXPECT_NEAR(pieces[i].x.w, 0.5f + i, 1e-3f);
    }
}

TEST(Emitter, sprites_can_lie_flat_or_along_their_way) {
    Source source;
    source.data.max = 1;
    source.data.ipps = 100;
    source.data.dir_as = EmitterData::normal_plane;
    // The comma first steps the new emitter and then passes it on to be drawn.
    const Transform3 lying =
        source.drawn((source.start().step(0.1f), source.fx.emitters.back()))[0].place();
    // The axes of the sprite run along x and z, so it faces up and not towards the camera.
    EXPECT_LT(glm::distance(lying.basis[0], Vec3(-0.1f, 0, 0)), 1e-4f);
    EXPECT_LT(glm::distance(lying.basis[1], Vec3(0, 0, 0.1f)), 1e-4f);
}

TEST(Emitter, fading_spells_take_their_light_with_them) {
    Source source;
    source.data.max = 1;
    source.data.ipps = 100;
    Emitter& emitter = source.start();
    emitter.step(0.1f);
    // Both are set by hand and no step follows, so the particle itself stays as it is; 0.125 s
    // into the fade half of its light is left.
    source.fx.age = source.fx.fade_from = 1;
    EXPECT_FLOAT_EQ(source.drawn(emitter)[0].tint.a, 1);
    source.fx.age += 0.125f;
    EXPECT_FLOAT_EQ(source.drawn(emitter)[0].tint.a, 0.5f);
}

}  // namespace
}  // namespace kv
