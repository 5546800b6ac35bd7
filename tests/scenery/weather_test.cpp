/*
 * Drives the day clock, the daylight and the weather of a world view by feeding it server messages
 * and letting time pass. Two of the daylight tests need no world at all, since they compute the
 * light from the hour alone. The rain test brings its own map square and sound, moves a camera in
 * and out of that square, and checks both the strength of the rain and the rendered audio.
 * Strength and sound follow a change only after some time, so it lets seconds pass or polls before
 * it looks.
 */
#include "core/config.h"
#include "engine/scene/camera.h"
#include "faces/sound.h"
#include "net/world_messages.h"
#include "sampleworld/ogg_writer.h"
#include "scenery/gfx.h"
#include "support/sample_square.h"
#include "support/test_session.h"
#include "support/tones.h"
#include "support/wait_until.h"

namespace kv {
namespace {

struct Land : TestSession {
    Land() { enter_world(); }
    World3D& world = tree.root().make<World3D>();
    Gfx& gfx = world.make<Gfx>(world);
};

TEST(DayNight, the_server_sets_the_clock) {
    Land land;
    const DayNight& day = land.gfx.day_night();
    // A day has 1440 minutes, so 1500 wraps to 60, which is one o'clock.
    land.say(ClientSetTime{25 * 60, 0});
    EXPECT_NEAR(day.hour(), 1, 0.01);
    land.advance(60'000);
    EXPECT_NEAR(day.minutes, 66, 0.1);  // six in a real one
    // With 60 in place of 0 a game minute takes a real second: 1439 and two more make 1441, which
    // wraps to 1.
    land.say(ClientSetTime{23 * 60 + 59, 60});
    land.advance(2000);
    EXPECT_NEAR(day.minutes, 1, 0.1);
}

TEST(DayNight, noon_is_brighter_than_midnight) {
    const auto light = [](double hour) {
        const Daylight now = Daylight::at(hour);
        return now.light.g + now.ambient.g;
    };
    EXPECT_GT(light(12), 2 * light(0));
    // The last step compares the end of the day with its beginning, so a jump at midnight would
    // show up as well.
    for (double hour = 0; hour < 24; hour += 0.05)
        EXPECT_NEAR(light(hour), light(hour + 0.05), 0.05) << hour;
}

TEST(DayNight, dawn_and_dusk_are_hardly_darker_than_midnight) {
    const auto on_the_ground = [](double hour) {
        const Daylight now = Daylight::at(hour);
        // Level ground gets less of a slanting light, hence the factor of the height.
        return now.ambient.g + now.light.g * now.to_light.y;
    };
    for (double hour = 0; hour < 24; hour += 0.5)
        EXPECT_GT(on_the_ground(hour), 0.8f * on_the_ground(0)) << hour;
}

struct Loud final : Volumes {
    float sfx = 1;
    float music_volume() const override { return 1; }
    float sfx_volume() const override { return sfx; }
    void set_music_volume(float) override {}
    void set_sfx_volume(float) override {}
};

TEST(Weather, rain_falls_in_its_squares_if_the_player_wants_it) {
    Land land;
    WorldFiles map(land.files);
    write_sample_square(map, {20, 18});  // where it rains
    map.write("audio/sfx/rain.ogg", text_of(encode_ogg(tone(440, 1))));
    Loud volumes;
    land.tree.provide<Volumes>(volumes);
    const auto is_heard = [&] {
        return std::ranges::any_of(land.audio.render(100), [](float s) { return s != 0; });
    };
    auto& camera = land.world.make<Camera>();
    camera.make_current();
    camera.set_position({100, 50, 100});
    land.gfx.load_square("20_18", land.world.make<Node3D>());
    // The square is loaded over several frames, so nothing about its weather can be asked before
    // the queue is empty.
    wait_until([&] {
        land.frame();
        return land.gfx.queue_size() == 0;
    });
    const Weather& weather = land.gfx.weather();
    land.advance(6000);
    EXPECT_EQ(weather.fall(), Fall::rain);
    EXPECT_EQ(weather.strength(), 1);
    wait_until([&] {
        land.frame();
        return is_heard();
    });

    land.kit.settings.set_value("weather", false);
    land.advance(6000);
    EXPECT_EQ(weather.strength(), 0);
    EXPECT_FALSE(is_heard());

    land.kit.settings.set_value("weather", true);
    // The rain has to be back before the camera leaves, or the zero at the end would prove
    // nothing.
    land.advance(6000);
    camera.set_position({-100, 50, 100});
    land.advance(6000);
    EXPECT_EQ(weather.strength(), 0);
}

}  // namespace
}  // namespace kv
