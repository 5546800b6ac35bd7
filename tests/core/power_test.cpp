/*
 * Drives Power through a run of the game: start, lobby, loading, world, pause and end. On the way
 * it checks the frame cap, the scale and quality of the picture, and the marks kept on disk. A
 * mark says where the run is; if the next start still finds it, the run before died there. Deaths
 * are counted, and after the second one Power lowers the quality or changes the renderer. Tests
 * that begin after such a death therefore set the device state before power.start().
 */
#include "core/power.h"

#include <gtest/gtest.h>

#include "engine/render/counting_gpu.h"
#include "support/test_client.h"

namespace kv {
namespace {

class PowerTest : public testing::Test {
protected:
    // What the next start would find.
    DeviceState on_disk() {
        // A fresh object read from the files, so a mark that was changed in memory but not saved
        // is noticed.
        DeviceState state;
        state.load(client.files);
        return state;
    }
    void load_world() {
        power.enter_world();
        // The world is there but still hidden by the loading screen, which is what counts as
        // loading. finish_loading() uncovers it.
        power.world = {.stands = true, .covered = true};
        client.advance(1000);
    }
    void finish_loading() {
        power.world.covered = false;
        client.advance(1000);
    }

    TestClient client;
    Power& power = client.core.power;
};

TEST_F(PowerTest, an_idle_or_hidden_game_draws_fewer_frames) {
    power.settings = [] { return Power::Settings{.fps = 120}; };
    power.start();
    EXPECT_EQ(client.clock.frame_cap(), 120);
    // One frame of 301 s without input makes the player idle. The cap is looked at again after the
    // next 600 ms.
    client.frame(301'000);
    client.frame(600);
    EXPECT_EQ(client.clock.frame_cap(), 30);
    client.window.input.move_mouse({5, 5});
    client.frame();
    // Moving the mouse does not wake the game up, but a press does, with the next frame.
    EXPECT_EQ(client.clock.frame_cap(), 30);
    client.window.input.press(EventQueue::LEFT, {5, 5});
    client.frame();
    EXPECT_EQ(client.clock.frame_cap(), 120);
    client.window.is_minimised = true;
    client.advance(600);
    EXPECT_EQ(client.clock.frame_cap(), 10);
}

TEST_F(PowerTest, the_world_is_drawn_as_finely_as_the_player_wants_where_that_helps) {
    const struct {
        const char *system, *gpu;
        // The phone gets the wanted 85 percent in and out of the world, software rendering on a
        // desktop just in the world, and a real graphics card not at all.
        float before_world, in_world;
    } cases[]{{"Android", "Adreno (TM) 740", 0.85f, 0.85f},
              {"Linux", "llvmpipe (LLVM 15.0.6, 256 bits)", 1, 0.85f},
              {"Linux", "GeForce GTX 1650", 1, 1}};
    power.settings = [] { return Power::Settings{.res3d = 85}; };
    for (const auto& [system, gpu, before_world, in_world] : cases) {
        client.process.answers.machine.system = system;
        dynamic_cast<CountingGpu&>(*client.gpu).facts_.adapter = gpu;
        for (const bool stands : {false, true}) {
            power.world.stands = stands;
            power.refresh();
            EXPECT_FLOAT_EQ(power.scale_3d(), stands ? in_world : before_world) << gpu;
        }
    }
}

TEST_F(PowerTest, low_quality_does_without_smooth_edges) {
    for (const int quality : {0, 1, 2}) {
        client.core.config.set_gfx_quality(quality);
        power.refresh();
        EXPECT_EQ(client.graphics.smooth_edges, quality > 0);
    }
}

TEST_F(PowerTest, marks_where_the_run_is_for_the_case_that_it_dies_there) {
    power.start();
    power.enter_lobby();
    EXPECT_GT(on_disk().lobby_since, 0);
    load_world();
    // Loading takes over from the lobby: one mark goes as the next one comes, so a death is put
    // down to one place.
    EXPECT_EQ(on_disk().lobby_since, 0);
    EXPECT_TRUE(on_disk().loading);
    EXPECT_FALSE(on_disk().in_world);
    finish_loading();
    EXPECT_FALSE(on_disk().loading);
    EXPECT_TRUE(on_disk().in_world);
    client.window.input.push(Notice::paused);
    client.frame();
    // A run that ends while paused leaves no mark of having died in the world.
    EXPECT_FALSE(on_disk().in_world);
}

TEST_F(PowerTest, a_world_that_loads_in_a_minimised_window_has_not_failed) {
    client.core.device.set_state({.failed_loads = 1, .first_settings = 2});
    power.start();
    load_world();
    client.window.is_minimised = true;
    client.advance(1000);
    finish_loading();
    // The earlier failure is forgotten, since this load came to its end.
    EXPECT_EQ(on_disk().failed_loads, 0);
}

TEST_F(PowerTest, a_game_closed_while_the_world_loads_has_not_failed) {
    client.core.device.set_state({.failed_loads = 1, .first_settings = 2});
    power.start();
    load_world();
    // Leaving in good order takes the loading mark away, so the next start sees no death.
    client.leave();
    EXPECT_FALSE(on_disk().loading);
    EXPECT_EQ(on_disk().failed_loads, 0);
}

TEST_F(PowerTest, a_game_closed_before_the_lobby_says_nothing_about_it) {
    client.core.device.set_state({.failed_lobbies = 1, .first_settings = 2});
    power.start();
    client.leave();
    // The lobby was not reached, so the count is neither raised nor cleared.
    EXPECT_EQ(on_disk().failed_lobbies, 1);
}

TEST_F(PowerTest, after_two_deaths_lowers_the_quality_and_says_so_in_the_world) {
    // The loading mark is still set and one failure is already counted, so this start finds the
    // second death.
    client.core.device.set_state({.loading = true, .failed_loads = 1, .first_settings = 2});
    std::vector<std::string> told;
    power.start();
    EXPECT_EQ(client.core.config.gfx_quality(), 0);
    load_world();
    finish_loading();
    // No listener is connected yet. The message stays on disk until one sets shown.
    EXPECT_FALSE(on_disk().message.empty()) << "nobody could show it";

    client.core.i18n.set_language("en");  // the player has only now chosen it
    power.message.connect(power, [&](Power::Message& message) {
        told.push_back(message.text);
        message.shown = true;
    });
    // The world is entered twice more, but the message is told once. Its text is in English
    // although the language was changed after power.start(), so it is put into words when told.
    load_world();
    finish_loading();
    load_world();
    finish_loading();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0],
              "The world did not finish loading last time: graphics quality lowered to “Low”. Undo "
              "this in Menu > Settings > Graphics.");
    EXPECT_EQ(on_disk().message, "");
}

TEST_F(PowerTest, says_once_that_nothing_can_be_saved_any_more) {
    int told = 0;
    power.message.connect(power, [&](Power::Message& message) {
        ++told;
        message.shown = true;
    });
    power.start();
    load_world();
    finish_loading();
    client.unsaved.emit("user:/settings_ui.cfg");
    // The second signal must not lead to a second message.
    client.unsaved.emit("user:/settings_ui.cfg");
    EXPECT_EQ(told, 1);
    EXPECT_EQ(on_disk().message, "") << "the next run may have room";
}

TEST_F(PowerTest, starts_again_with_the_renderer_that_does_not_crash) {
    client.process.answers.machine.system = "Android";
    client.process.answers.renderer = Renderers::VULKAN;
    // The lobby mark is still set and one failure is counted, so this is the second death in the
    // lobby under Vulkan.
    client.core.device.set_state({.lobby_since = 1, .failed_lobbies = 1, .first_settings = 2});
    power.start();
    EXPECT_TRUE(client.run());
    EXPECT_EQ(client.core.device.renderers().next, Renderers::GL);
    // Kept on disk as well, so the next start knows which renderer was asked for.
    EXPECT_EQ(on_disk().expected_renderer, Renderers::GL);
}

}  // namespace
}  // namespace kv
