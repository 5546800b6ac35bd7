/*
 * Parses small JSON texts into emitters and moving meshes, and reads values off life curves. A
 * complete minimal emitter is the base, so that an added key alone accounts for a changed value or
 * a refusal. Faulty data gives an empty result, except that a mesh with a wrong index loses just
 * that surface.
 */
#include "effects/effect_data.h"

#include <gtest/gtest.h>

#include "engine/base/json.h"

namespace kv {
namespace {

// The least that an emitter must have, with more in front.
Value emitter(const std::string& more) {
    // The added text goes in as it is, so it must be empty or end with a comma.
    return parse_json("{" + more + R"("type": "sprite", "tex": "a.png", "blend": "add",
        "life": [1, 2], "loc_off": [0, 0, 0], "loc_box": [[0, 0], [0, 0], [0, 0]],
        "vel": [[0, 0], [0, 0], [0, 0]], "size": [[1, 1], [1, 1], [1, 1]],
        "color_mult": [[1, 1], [1, 1], [1, 1]]})",
                      "test");
}

TEST(EffectData, an_emitter_has_sound_defaults) {
    const auto plain = EmitterData::parse(emitter(""));
    ASSERT_TRUE(plain);
    EXPECT_EQ(plain->max, 10);
    EXPECT_FLOAT_EQ(plain->mean_life(), 1.5f);
    EXPECT_FALSE(plain->world);
    // A range given backwards is put in order.
    EXPECT_EQ(EmitterData::parse(emitter(R"("delay": [3, 1],)"))->delay, (Range{1, 3}));
    EXPECT_EQ(plain->segments(), 1);

    // The frames are 4 * 2 = 8, and a max of 900 is held down to 200.
    const auto sheet =
        EmitterData::parse(emitter(R"("sub": [4, 2], "tex_grid": [8, 2], "max": 900,)"));
    ASSERT_TRUE(sheet);
    EXPECT_EQ(sheet->frame_count(), 8);
    EXPECT_EQ(sheet->sub_end, 8) << "the whole grid";
    EXPECT_EQ(sheet->tex_grid, Vec2(8, 2));
    EXPECT_EQ(sheet->max, 200);
}

TEST(EffectData, what_cannot_be_used_counts_as_absent) {
    // The rest of the emitter is valid, so the added key alone causes the refusal. In color_scale,
    // for instance, the ages run backwards from 1 to 0.
    for (const char* fault :
         {R"("sub": [0, 1],)", R"("tex_grid": [2, 0.5],)", R"("size_scale": [[0]],)",
          R"("color_scale": [[1, 1, 1, 1, 1], [0, 1, 1, 1, 1]],)", R"("delay": [1],)",
          R"("shape": 1,)", R"("spin": true,)", R"("acc": [0, 1e30, 0],)"})
        EXPECT_FALSE(EmitterData::parse(emitter(fault))) << fault;
    for (const char* fault : {R"({"type": "smoke"})", R"({"type": "sprite"})", "[]", "7"})
        EXPECT_FALSE(EmitterData::parse(parse_json(fault, "test"))) << fault;
}

TEST(EffectData, a_moving_mesh_reads_only_what_its_file_has) {
    // Two frames of three points take 18 numbers, as many as pos holds; three frames would need
    // 27.
    const auto mesh = [](const char* frames, const char* index) {
        return VmeshData::parse(parse_json(std::string(R"({"frames": )") + frames +
                                               R"(, "count": 3, "uv": [0, 0, 1, 0, 0, 1],
            "pos": [0,0,0, 1,0,0, 0,1,0, 0,0,1, 1,0,1, 0,1,1],
            "surfaces": [{"tex": "a.png", "blend": "add", "idx": [0, 1, )" +
                                               index + "]}]}",
                                           "test"));
    };
    const auto good = mesh("2", "2");
    ASSERT_TRUE(good);
    EXPECT_EQ(good->frames[1][2], Vec3(0, 1, 1));
    EXPECT_EQ(good->surfaces.size(), 1);
    EXPECT_FALSE(mesh("3", "2"));
    EXPECT_FALSE(mesh("0", "2"));
    // With three points the highest index is 2, and "2, 1" makes four indices, which leaves a
    // triangle unfinished.
    for (const char* outside : {"3", "-1", "2, 1"}) {
        const auto bad = mesh("2", outside);
        ASSERT_TRUE(bad);
        EXPECT_TRUE(bad->surfaces.empty()) << outside;
    }
}

TEST(LifeCurve, runs_between_its_points_and_repeats) {
    LifeCurve curve{{{0, Vec4(1)}, {0.5f, Vec4(3)}, {1, Vec4(1)}}};
    EXPECT_FLOAT_EQ(curve.at(0.25f).x, 2);
    EXPECT_FLOAT_EQ(curve.at(0.5f).x, 3);
    EXPECT_FLOAT_EQ(curve.at(7).x, 1);
    // One repeat runs the curve twice within a life, so age 0.25 reads the point at 0.5.
    curve.repeats = 1;
    EXPECT_FLOAT_EQ(curve.at(0.25f).x, 3);
    EXPECT_EQ(LifeCurve{}.at(0.5f), Vec4(1));
    const LifeCurve step{{{0, Vec4(1)}, {0.5f, Vec4(2)}, {0.5f, Vec4(5)}}};
    EXPECT_FLOAT_EQ(step.at(0.5f).x, 2) << "two points of one age";
    EXPECT_FLOAT_EQ(step.at(0.6f).x, 5);
}

}  // namespace
}  // namespace kv
