/*
 * Checks how names and speech make room for each other on the screen and when they fade. lifts is
 * tried on plain rectangles, given from the nearest to the farthest. The other tests put people
 * into a world, let time pass and read the opacity of their plates or the offsets of their
 * bubbles. People 2 units apart are almost in one place, so what they say has to be moved apart.
 */
#include "world/name_room.h"

#include <gmock/gmock.h>

#include "engine/scene/camera.h"
#include "kit/speech_bubble.h"
#include "support/test_world.h"
#include "world/entities.h"
#include "world/play_camera.h"

namespace kv {
namespace {

TEST(Names, give_way_to_nearer_ones) {
    // The last one covers x 2 to 6 and so overlaps both others. It begins at y 0.5 and they end at
    // 1, which makes its lift 0.5.
    const Rect near{{0, 0}, {4, 1}}, beside{{5, 0}, {4, 1}}, behind{{2, 0.5f}, {4, 1}};
    EXPECT_THAT(lifts(std::vector{near, beside}), testing::ElementsAre(0, 0));
    EXPECT_THAT(lifts(std::vector{near, beside, behind}), testing::ElementsAre(0, 0, 0.5f));
    // The first three are stacked by their height of 1. The fourth would need 3 and goes back to 0
    // instead.
    EXPECT_THAT(lifts(std::vector{near, near, near, near}), testing::ElementsAre(0, 1, 2, 0))
        << "a tower of names would tell nobody whose they are";
}

TEST(Names, of_those_between_the_camera_and_the_player_fade) {
    TestWorld test;
    constexpr int FIRST = 20, AWAY = 60;
    // One on each side of the player, so one of them is in the way whichever side the camera is
    // on. Once sorted, only the lowest opacity may be faded; the second is already 1.
    const Vec3i places[]{{AWAY, 0, 0}, {-AWAY, 0, 0}, {0, AWAY, 0}, {0, -AWAY, 0}};
    for (int i = 0; i < 4; ++i) test.say_player(FIRST + i, places[i]);
    test.run(1);
    std::vector<float> opacity;
    for (int i = 0; i < 4; ++i)
        opacity.push_back(test.world.entities.actor(FIRST + i)->plate->tint().a);
    std::ranges::sort(opacity);
    EXPECT_LT(opacity[0], 0.5f);
    EXPECT_EQ(opacity[1], 1);
}

TEST(Names, are_whole_again_far_away) {
    TestWorld test;
    constexpr int ONE = 20;
    test.say_player(ONE, {0, 0, 0});
    test.run(0.5);
    Actor& one = *test.world.entities.actor(ONE);
    const Transform3 eye = test.world.camera().world_place();
    const auto opacity_at = [&](float away) {
        // Minus the third axis is the way the camera looks. The body is put there directly and
        // NameRoom is updated by hand, so no frame runs in which the body or the camera could
        // move.
        one.body->set_position(eye.origin - eye.basis[2] * away);
        test.world.find_below<NameRoom>()->update(0.1);
        return one.plate->tint().a;
    };
    EXPECT_EQ(opacity_at(0.3f), 0) << "what he says would fill the picture";
    EXPECT_LT(opacity_at(1), 0.5f);
    EXPECT_EQ(opacity_at(15), 1);
}

TEST(Names, may_be_hidden_and_speech_gives_way_all_the_same) {
    TestWorld test;
    std::vector<const SpeechBubble*> bubbles;
    for (const int obj : {20, 21}) {
        test.say_player(obj, {0, 2 * obj, 0});
        test.run(0.5);
        const Actor& speaker = *test.world.entities.actor(obj);
        // Without the plates the bubbles still have to find room. Both say the same and so are
        // equally large, which lets the height of one serve as the measure for both.
        speaker.plate->set_visible(false);
        SpeechBubble::say(*speaker.body, "Who is there?");
        bubbles.push_back(speaker.body->child<SpeechBubble>());
    }
    test.run(2);
    EXPECT_GT(std::abs(bubbles[0]->offset().y - bubbles[1]->offset().y),
              bubbles[0]->room().size.y * 0.8f);
}

TEST(Names, stay_above_the_heads_of_who_sits) {
    TestWorld test;
    constexpr int ONE = 20;
    test.say_player(ONE, {200, 0, 0});
    test.run(1);
    const Actor& one = *test.world.entities.actor(ONE);
    const float standing = one.plate->position().y;
    test.say(WaitTypeChange{ONE, WaitTypeChange::SIT, {}});
    test.run(3);
    // Sitting lowers the plate by 0.45 of his height. The 3 seconds leave time for the movement,
    // after which standing up has to bring back the old height.
    EXPECT_NEAR(one.plate->position().y, standing - 0.45f * one.height, 0.02f);
    test.say(WaitTypeChange{ONE, WaitTypeChange::STAND, {}});
    test.run(3);
    EXPECT_NEAR(one.plate->position().y, standing, 0.02f);
}

TEST(Names, of_the_player_fades_right_before_the_camera) {
    TestWorld test;
    test.run(1);
    const NamePlate& own = *test.world.entities.own.plate;
    EXPECT_EQ(own.tint().a, 1);
    // Brings the camera so near that the own name would stand right before it.
    test.world.view.zoom(0);
    test.run(1);
    EXPECT_LT(own.tint().a, 0.3f);
}

TEST(Names, rise_with_what_their_owners_say) {
    TestWorld test;
    constexpr int ONE = 20, OTHER = 21;
    test.say_player(ONE, {0, 0, 0});
    test.say_player(OTHER, {0, 2, 0});
    test.run(0.5);
    std::vector<const SpeechBubble*> bubbles;
    for (const int obj : {ONE, OTHER}) {
        Node3D& body = *test.world.entities.actor(obj)->body;
        SpeechBubble::say(body, "Who is there?");
        bubbles.push_back(body.child<SpeechBubble>());
    }
    test.run(2);
    const float apart = std::abs(bubbles[0]->offset().y - bubbles[1]->offset().y);
    EXPECT_GT(apart, bubbles[0]->room().size.y * 0.8f);
}

}  // namespace
}  // namespace kv
