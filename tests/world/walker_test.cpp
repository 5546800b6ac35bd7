/*
 * Walks the player's own character in a test world and checks where he stands after given
 * stretches of time. A wish from the player moves him at once, ahead of the server; its answer,
 * such as a path, a refusal or a teleport, then decides where he ends. Walk describes the
 * character and speaks for the server, while FarServer adds a delay and a walk of its own, so that
 * both positions can be compared. A server unit is a hundredth of a scene unit, the server's y is
 * the scene's z, and a run speed of 200 is 2 scene units a second.
 */
#include "world/walker.h"

#include <gtest/gtest.h>

#include "faces/coordinates.h"
#include "support/sample_square.h"
#include "support/test_world.h"
#include "world/gait.h"

namespace kv {
namespace {

class Walk : public TestWorld {
public:
    Walk() {
        UserInfo info;
        info.obj_id = ME;
        info.name = "Anna";
        info.run_spd = 200;
        info.walk_spd = 80;
        info.move_mult = 1;
        info.col_height = 25;
        info.running = 1;
        say(info);
    }

    // As the server answers a wish.
    void say_path(Vec3 from, Vec3 to) {
        // Server heights lie Z_OFFSET above the feet, so it is added on the way out.
        const auto sent = [](Vec3 at) { return scene_to_server(at) + Vec3i(0, 0, Z_OFFSET); };
        say(MoveToLocation{ME, sent(to), sent(from)});
    }
};

TEST(Walker, sets_out_at_once_and_follows_the_path_of_the_server) {
    Walk play;
    play.world.walker.move_to({6, 0, 0});
    play.run(0.1);
    EXPECT_TRUE(play.me.moving);
    EXPECT_GT(play.me.at().x, 0.1f);
    play.say_path({0, 0, 0}, {4, 0, 0});
    float last = play.me.at().x;
    for (int i = 0; i < 125; ++i) {
        play.run(0.02);
        EXPECT_GE(play.me.at().x, last - 0.001f) << "nobody is pulled back on a straight way";
        // 0.08 is twice the usual 0.04 of a 20 ms frame, the most he may hurry to catch up.
        EXPECT_LT(play.me.at().x - last, 0.08f) << "nor thrown ahead";
        last = play.me.at().x;
    }
    EXPECT_FALSE(play.me.moving);
    EXPECT_NEAR(play.me.at().x, 4, 0.03f);
    EXPECT_NEAR(play.me.at().y, 0, 0.001f);
}

// A server that is some way off. It walks him itself, and answers each wish with where he is now.
struct FarServer {
    Walk& play;
    const double delay_ms;  // one way

    Vec3 at{0}, target{0};
    struct Later {
        double due_ms;
        bool to_server;
        Vec3 from, to;
    };
    std::vector<Later> under_way;
    double now_ms = 0;

    // The character sets out now, while the server learns of it delay_ms later and its answer
    // takes as long again.
    void wish(Vec3 to) {
        play.world.walker.move_to(to);
        under_way.push_back({now_ms + delay_ms, true, {}, to});
    }
    void step(double ms) {
        now_ms += ms;
        const Vec3 way = target - at;
        const float step = 2 * static_cast<float>(ms) / 1000, left = glm::length(way);
        // Ends exactly on the target and, when he already stands there, avoids a division by zero.
        at = left <= step ? target : at + way * (step / left);
        for (std::size_t i = 0; i < under_way.size(); ++i) {
            // A copy, since erase() and push_back() below move the elements.
            const Later later = under_way[i];
            if (later.due_ms > now_ms) continue;
            // i steps back so that the element that slides into the gap is looked at too; at 0 it
            // wraps round and ++i brings it back to 0.
            under_way.erase(under_way.begin() + static_cast<std::ptrdiff_t>(i--));
            if (later.to_server) {
                target = later.to;
                // The answer goes to the end of the list being walked, so with no delay it arrives
                // within the same step.
                under_way.push_back({now_ms + delay_ms, false, at, target});
            } else {
                play.say_path(later.from, later.to);
            }
        }
    }
};

TEST(Walker, stops_where_the_server_has_him_also_when_it_is_far) {
    Walk play;
    FarServer server{play, 150};
    float way = 0;
    for (int stop = 0; stop < 12; ++stop) {
        // 0.5 s and 2 s. The long leg suffices: the wish needs about 0.15 s to arrive, which
        // leaves 1.85 s or 3.7 units for a way of at most about 2.3.
        for (const int frames : {25, 100}) {  // he turns before he has arrived
            way += 2.4f;
            server.wish(server.at + Vec3(std::cos(way), 0, std::sin(way)) * 2.0f);
            for (int frame = 0; frame < frames; ++frame) {
                server.step(20);
                play.frame(20);
            }
        }
        EXPECT_LT(level_distance(play.me.at(), server.at), 0.03f) << stop;
    }
}

TEST(Walker, runs_evenly_however_far_the_server_is) {
    for (const double delay_ms : {0.0, 40.0, 125.0}) {
        SCOPED_TRACE(delay_ms);
        Walk play;
        FarServer server{play, delay_ms};
        constexpr double FRAME_MS = 20;
        constexpr float STEP = 2 * FRAME_MS / 1000;  // at his speed
        float last = 0;
        for (int frame = 0; frame < 300; ++frame) {
            // The integer division gives ends at x 3, 5, 7, 9 and 11. Between two wishes he covers
            // 40 * 0.04 = 1.6 units while the end moves by 2, so he has no reason to stop before
            // the last one.
            if (frame % 40 == 0 && frame < 200) server.wish({frame / 40 * 2.0f + 3, 0, 0});
            server.step(FRAME_MS);
            play.frame(FRAME_MS);
            const float step = play.me.at().x - last;
            last = play.me.at().x;
            if (!play.me.moving || frame == 0) continue;
            EXPECT_GE(step, 0) << "pulled back in frame " << frame;
            EXPECT_LE(step, STEP * 2.5f) << "thrown ahead in frame " << frame;
        }
        EXPECT_NEAR(play.me.at().x, server.at.x, 0.05f);
    }
}

TEST(Walker, goes_back_when_the_server_refuses_or_stays_silent) {
    for (const bool refuses : {true, false}) {
        SCOPED_TRACE(refuses);
        Walk play;
        play.world.walker.move_to({6, 0, 0});
        play.run(0.3);
        EXPECT_GT(play.me.at().x, 0.4f);
        if (refuses) play.say(ActionRefused{});
        // Without an answer he must give up by himself. The server still has him at 0, so he
        // returns there.
        play.run(refuses ? 1 : 2.5);
        EXPECT_FALSE(play.me.moving);
        EXPECT_NEAR(play.me.at().x, 0, 0.02f);
    }
}

TEST(Walker, follows_somebody_when_the_server_wants_that_in_place_of_a_wish) {
    Walk play;
    play.say_player(7, {0, 300, 0});
    play.world.walker.move_to({6, 0, 0});
    play.run(0.1);
    // The other player stands at z 3 and 50 server units are 0.5, so he ends at 2.5 and the wish
    // for x 6 is forgotten.
    play.say(MoveToPawn{TestWorld::ME, 7, 50, {0, 0, 0}});
    play.run(3);
    EXPECT_NEAR(play.me.at().z, 2.5f, 0.05f);
}

// An order to follow somebody unknown is kept until he is described, unless the server says
// something newer about the character's way. Each case gives that message and where he must end, z
// 2.5 if the order still holds.
TEST(Walker, sets_out_for_somebody_as_soon_as_he_is_described) {
    constexpr int ME = TestWorld::ME;
    struct Case {
        const char* meanwhile;
        std::optional<Packet> said;
        Vec3 ends;
    };
    const Vec3i here{0, 0, Z_OFFSET};
    for (const Case& c :
         {Case{"nothing", {}, {0, 0, 2.5f}}, Case{"a stop", write(StopMove{ME, {0, 0, 0}}), {}},
          Case{"another way", write(MoveToLocation{ME, {200, 0, Z_OFFSET}, here}), {2, 0, 0}},
          Case{"a teleport", write(TeleportNotice{ME, {100, 0, Z_OFFSET}}), {1, 0, 0}}}) {
        Walk play;
        play.say(MoveToPawn{ME, 7, 50, {0, 0, 0}});
        if (c.said) play.say(*c.said);
        play.run(2);
        play.say_player(7, {0, 300, 0});
        play.run(3);
        EXPECT_LT(level_distance(play.me.at(), c.ends), 0.05f) << c.meanwhile;
    }
}

TEST(Walker, comes_as_near_to_somebody_as_the_server_wants) {
    Walk play;
    play.say_player(7, {0, 150, 0});
    play.say(MoveToPawn{TestWorld::ME, 7, 50, {0, -30, 0}});  // as it saw him a moment ago
    play.run(3);
    EXPECT_NEAR(play.me.at().z, 1, 0.03f);
}

TEST(Walker, keeps_up_with_who_walks_on) {
    for (const int frame_ms : {8, 16}) {
        Walk play;
        PlayerInfo prey{.pos = {300, 0, Z_OFFSET}, .obj_id = 7, .name = "Rorik"};
        prey.run_spd = 80, prey.move_mult = 1;
        prey.col_height = 24, prey.col_radius = 9;
        play.say(prey);
        play.say(MoveToPawn{TestWorld::ME, 7, 40, {0, 0, 0}});
        play.say(MoveToLocation{7, {1200, 0, Z_OFFSET}, {300, 0, Z_OFFSET}});
        // The other one needs 9 / 0.8 = 11.25 s to reach x 12, so 14 s let both come to rest, 0.4
        // apart.
        for (int ms = 0; ms < 14'000; ms += frame_ms) play.frame(frame_ms);
        EXPECT_NEAR(play.me.at().x, 11.6f, gait::SLACK + 0.05f) << frame_ms;
    }
}

TEST(Walker, stands_still_from_the_loss_of_the_line_until_the_next_world) {
    Walk play;
    play.say_path({0, 0, 0}, {8, 0, 0});
    play.run(0.5);
    play.lines.back().server.become(Peer::Status::none);
    play.run(0.1);
    const Vec3 at = play.me.at();
    // A new wish must not move him while there is no world to walk in: after the loss, after the
    // closing, and still when the characters are reached again.
    const auto go_on = [&] {
        play.world.walker.move_to({0, 0, 8}, false);  // as when the stick is let go
        play.run(0.6);
        EXPECT_EQ(play.me.at(), at);
    };
    go_on();
    play.net.close();
    go_on();
    play.reach_characters();
    play.say(Me{.obj_id = TestWorld::ME, .name = "Anna"});
    go_on();
    EXPECT_TRUE(play.heard<PositionReport>().empty());
}

TEST(Walker, glides_over_small_corrections_and_jumps_over_large_ones) {
    Walk play;
    const auto place = [&](Vec3i pos) {
        play.say(ValidateLocation{TestWorld::ME, pos + Vec3i(0, 0, Z_OFFSET)});
    };
    place({390, 0, 0});
    EXPECT_LT(play.me.at().x, 3);
    play.run(1);
    EXPECT_NEAR(play.me.at().x, 3.9f, 0.01f);
    // From 3.9 to 8 are 4.1 units. He is set there at once, while he glided over the 3.9 before,
    // so the limit lies between the two.
    place({800, 0, 0});
    EXPECT_NEAR(play.me.at().x, 8, 0.01f);
}

TEST(Walker, a_wall_ends_a_wish_before_it) {
    Walk play;
    play.add_wall({2.1f, 1, 0}, {0.2f, 3, 4});
    play.world.walker.move_to({5, 0, 0});
    // Long enough for 2.2 units and short enough that the unanswered wish is not yet taken back.
    play.run(1.1);
    EXPECT_NEAR(play.me.at().x, 2 - Terrain::CLEARANCE, 0.03f);
}

TEST(Walker, crosses_a_bridge_that_rises_above_the_path) {
    Walk play;
    for (int i = 0; i < 4; ++i) {
        // Four slabs with their tops at 0.2, 0.4, 0.6 and 0.8, each 0.3 shorter at both ends than
        // the one below; the highest reaches from x 2.3 to 5.7.
        const float rise = 0.2f * static_cast<float>(i + 1),
                    half = 2.6f - 0.3f * static_cast<float>(i);
        play.add_wall({4, rise - 0.05f, 0}, {2 * half, 0.1f, 3});
    }
    play.world.walker.move_to({8, 0, 0});
    // Both ends are at height 0, so his height must come from what is under his feet.
    play.say_path({0, 0, 0}, {8, 0, 0});
    float highest = 0;
    for (int i = 0; i < 250; ++i) {
        play.run(0.02);
        const Vec3 at = play.me.at();
        EXPECT_TRUE(std::abs(at.x - 4) > 1 || at.y > 0.7f) << at.x << " " << at.y;
        highest = std::max(highest, at.y);
    }
    EXPECT_NEAR(highest, 0.8f, 0.05f);
    EXPECT_NEAR(play.me.at().x, 8, 0.03f);
    EXPECT_NEAR(play.me.at().y, 0, 0.01f);
}

TEST(Walker, the_way_from_a_shore_leads_into_the_water_once) {
    Walk play;
    WorldFiles content(play.files);
    constexpr Square BAY{26, 18};
    write_sample_square(content, BAY);
    const auto at = [&](float share) {
        return start_of(BAY) + Vec3(share * SQUARE_EDGE, 0.4f, 0.1f * SQUARE_EDGE);
    };
    play.say(TeleportNotice{TestWorld::ME, scene_to_server(at(0.8f)) + Vec3i(0, 0, 16)});
    play.run(1);
    ASSERT_FALSE(play.me.swimming);
    play.say_path(play.me.at(), at(0.65f));
    int changes = 0;
    // Counts each switch between walking and swimming; more than one would mean flickering at the
    // waterline.
    for (bool swam = false; play.me.moving; swam = play.me.swimming) {
        play.run(0.02);
        changes += play.me.swimming != swam;
    }
    EXPECT_EQ(changes, 1);
    // The path ends at height 0.4, yet he floats with his feet 0.62 of his height below 0.
    EXPECT_NEAR(play.me.at().y, -0.62f * play.me.height, 0.01f);
}

TEST(Walker, whoever_runs_off_a_quay_falls_into_the_water_and_swims) {
    for (const float high : {0.8f, 1.4f, 4.0f}) {
        Walk play;
        WorldFiles content(play.files);
        constexpr Square BAY{26, 18};
        write_sample_square(content, BAY);
        const Vec3 edge = start_of(BAY) + Vec3(0.3f, 0, 0.1f) * SQUARE_EDGE;
        // The top of the slab is at high and its end is exactly at edge, 2 units ahead of the
        // start.
        play.add_wall(edge + Vec3(-2, high - 0.2f, 0), {4, 0.4f, 4});
        const Vec3 start = edge + Vec3(-2, high, 0);
        play.say(TeleportNotice{TestWorld::ME, scene_to_server(start) + Vec3i(0, 0, 16)});
        play.run(1);
        ASSERT_NEAR(play.me.at().y, high, 0.01f);
        play.say_path(start, edge + Vec3(8, -0.3f, 0));
        int changes = 0;
        float before = high;
        for (bool swam = false; play.me.moving; swam = play.me.swimming) {
            play.run(0.02);
            changes += play.me.swimming != swam;
            EXPECT_LE(play.me.at().y, before + 0.01f) << high;
            before = play.me.at().y;
        }
        EXPECT_EQ(changes, 1) << high;
        EXPECT_NEAR(before, -0.62f * play.me.height, 0.01f) << high;
    }
}

TEST(Walker, the_stick_slides_along_walls) {
    Walk play;
    play.add_wall({1.1f, 1, 0}, {0.2f, 3, 40});
    const auto& walker = play.world.walker;
    const auto ahead = walker.stick_plan({0, 0, 0}, {1, 0, 0}, 2.5f);
    EXPECT_TRUE(ahead.wall);
    EXPECT_FALSE(ahead.hold);
    EXPECT_NEAR(ahead.to.x, 0.86f, 0.01f);

    const float part = std::sqrt(0.5f);
    const auto along = walker.stick_plan({0, 0, 0}, {part, 0, part}, 2.5f);
    // 2.5 * 0.707 = 1.77 of the way runs along the wall, and nearly all of it is kept.
    EXPECT_GT(along.to.z, 1.5f);
    EXPECT_LT(along.to.x, 0.9f);

    // With the wall's face at x 1 a plan ends at 0.86, and the 0.06 left from here are too little
    // to set out for.
    EXPECT_TRUE(walker.stick_plan({0.8f, 0, 0}, {1, 0, 0}, 2.5f).hold);
    EXPECT_FALSE(walker.stick_plan({0, 0, 0}, {-1, 0, 0}, 2.5f).wall);
}

TEST(Walker, the_stick_leads_past_a_post) {
    Walk play;
    // The post spans z -0.05 to 0.15, so from z 0 the way round the negative side is shorter.
    play.add_wall({1, 1, 0.05f}, {0.2f, 3, 0.2f});
    const Vec3 way(1, 0, 0);
    Vec3 feet(0, 0, 0);
    for (int i = 0; i < 4; ++i) {
        const auto plan = play.world.walker.stick_plan(feet, way, 2.5f);
        EXPECT_FALSE(plan.hold) << feet.x << " " << feet.z;
        feet = plan.to;
    }
    EXPECT_GT(feet.x, 2);
    EXPECT_NEAR(feet.z, -0.2f, 0.15f) << "on the side that is nearer";
}

TEST(Walker, a_teleport_leaves_everybody_behind) {
    Walk play;
    play.say_player(7, {100, 0, 0});
    ASSERT_TRUE(play.world.entities.actor(7));
    play.say(WaitTypeChange{TestWorld::ME, WaitTypeChange::FEIGN_DEATH, {}});
    play.say(TeleportNotice{TestWorld::ME, {10'000, 0, Z_OFFSET}});
    EXPECT_FALSE(play.world.entities.actor(7));
    EXPECT_FALSE(play.me.fake_dead);
    EXPECT_NEAR(play.me.at().x, 100, 0.01f);
    play.run(0.1);
    EXPECT_NEAR(play.me.at().x, 100, 0.01f);
}

}  // namespace
}  // namespace kv
