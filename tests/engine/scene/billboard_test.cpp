/*
 * Measures what labels and sprites in a 3D world cost in draws, drawn objects and text
 * measurements. The fixture notes the draws of a world that has nothing but a camera, and draws()
 * renders one frame and returns what has been added to that. Numbers of objects are read straight
 * from the statistics of the last frame.
 */
#include <gtest/gtest.h>

#include "engine/base/text.h"
#include "engine/scene/camera.h"
#include "engine/scene/label3d.h"
#include "engine/scene/sprite3d.h"
#include "engine/scene/world3d.h"
#include "support/fixed_fonts.h"
#include "support/test_engine.h"

namespace kv {
namespace {

struct Billboards : testing::Test {
    Billboards() {
        camera.make_current();
        engine.frame();
        draws_before = engine.graphics.statistics().draws;
    }
    int draws() {
        engine.frame();
        return engine.graphics.statistics().draws - draws_before;
    }

    // Comes first because world and camera are made in its tree; the constructor then runs with
    // all of them ready.
    TestEngine engine;
    World3D& world = engine.tree.root().make<World3D>();
    Camera& camera = world.make<Camera>();
    int draws_before = 0;
};

TEST_F(Billboards, hundreds_of_moving_names_are_two_draws_and_measure_nothing) {
    std::vector<Label3D*> names;
    for (int i = 0; i < 300; ++i) {
        names.push_back(&world.make<Label3D>("Name", Label3D::Look{.text = {.outline = 6}}));
        // Fifteen rows of twenty, from 15 m to 29 m away.
        names.back()->set_position({i % 20 - 10, 0, -15 - i / 20});
    }
    // Lets the first frame do its measuring, so that the count below covers the movement alone.
    draws();
    auto& fonts = static_cast<FixedFonts&>(*engine.fonts);
    const int measured = fonts.measured;
    for (Label3D* name : names) name->set_position(name->position() + Vec3(0, 0.1f, 0));
    EXPECT_EQ(draws(), 2);
    EXPECT_EQ(fonts.measured, measured);
    // Four letters for each of 300 names, twice because of the outline: 2400.
    EXPECT_EQ(engine.graphics.statistics().objects, 300 * 4 * 2);
}

TEST_F(Billboards, an_endless_name_costs_no_more_than_a_long_one) {
    std::string name;
    for (char32_t sign = 0x4E00; sign < 0x4E00 + 20'000; ++sign) text::append(name, sign);
    world.make<Label3D>(name).set_position({0, 0, -5});
    draws();
    EXPECT_LT(engine.graphics.statistics().objects, 1000);
}

TEST_F(Billboards, a_sprite_appears_once_its_picture_has_come) {
    const auto texture = Texture::awaited();
    world.make<Sprite3D>(texture, Sprite3D::Look{}).set_position({0, 0, -5});
    EXPECT_EQ(draws(), 0);
    engine.graphics.textures.deliver(texture, Image(8, 8, WHITE));
    // One frame to take the picture in; the next one is judged.
    draws();
    EXPECT_EQ(draws(), 1);
}

}  // namespace
}  // namespace kv
