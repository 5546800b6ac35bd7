/*
 * Checks what Device knows and keeps about the phone: its tier, the costs of heavy steps, the
 * marks for the next start, the override file and the driver's cache. Much of it concerns timing,
 * because a mark must be on disk before a crash can come and must not be undone by a later write.
 * Tests therefore read files directly or through a second object, and use the answers of the test
 * client's process for what a real phone would say.
 */
#include "core/device.h"

#include <gtest/gtest.h>

#include <fstream>

#include "support/test_client.h"

namespace kv {
namespace {

TEST(Device, notes_from_any_thread_reach_the_report_on_the_main_thread) {
    TestClient client;
    std::vector<std::string> noted;
    client.core.device.noted.connect(client.core.device, [&](const std::string& text) {
        // The list has no lock, so this must hold for the worker's note too.
        EXPECT_TRUE(is_main_thread());
        noted.push_back(text);
    });
    client.core.device.note("первая");
    EXPECT_EQ(noted.size(), 1u);
    client.workers
        .run("test", Priority::normal, [&](StopFlag) { client.core.device.note("вторая"); })
        .join();
    // The worker has ended, yet its note is still waiting; the next frame delivers it.
    EXPECT_EQ(noted.size(), 1u);
    client.frame();
    EXPECT_EQ(noted, (std::vector<std::string>{"первая", "вторая"}));
}

TEST(Device, phones_are_weak_normal_or_strong) {
    // The limits are 3.5 and 7 GB: 3584 MB is still weak, 3585 normal, 7168 strong. Unknown
    // memory, -1, counts as normal. Some facts outweigh plenty of memory: a Mali-G52, a 32-bit
    // processor or the system's own low_ram. A Mali-G57 is weak with 4096 MB but not with 6144.
    struct {
        PhoneFacts phone;
        Tier tier;
    } const CASES[] = {
        {{.ram_mb = 3584}, Tier::WEAK},
        {{.ram_mb = 3585}, Tier::NORMAL},
        {{.ram_mb = 7168}, Tier::STRONG},
        {{.ram_mb = -1}, Tier::NORMAL},
        {{.ram_mb = 8000, .gpu = "ARM Mali-G52 MC2"}, Tier::WEAK},
        {{.ram_mb = 4096, .gpu = "Mali-G57"}, Tier::WEAK},
        {{.ram_mb = 6144, .gpu = "Mali-G57"}, Tier::NORMAL},
        {{.ram_mb = 8000, .architecture = "armv7l"}, Tier::WEAK},
        {{.ram_mb = 8000, .architecture = "arm64"}, Tier::STRONG},
        {{.ram_mb = 8000, .low_ram = true}, Tier::WEAK},
    };
    for (const auto& [phone, tier] : CASES)
        EXPECT_EQ(tier_of(phone), tier) << phone.ram_mb << " " << phone.gpu;
    EXPECT_EQ(TestClient().core.device.tier(), Tier::STRONG);
}

TEST(Device, only_heavy_steps_are_noted) {
    TestClient client;
    Device& device = client.core.device;
    std::vector<std::string> noted;
    device.noted.connect(device, [&](const std::string& text) { noted.push_back(text); });
    // Both steps are measured from this same mark, hence 499 ms in either. The first adds no
    // memory and is too short to note; the second adds 5 << 20 bytes, 5 MB, and is noted for that.
    const auto mark = device.cost_mark();
    client.clock.advance(499);
    device.note_cost("таблица", mark);
    client.process.answers.allocated = 5 << 20;
    device.note_cost("модуль", mark);
    EXPECT_EQ(noted, std::vector<std::string>{"модуль: +5 МБ, 499 мс, всего 5 МБ"});
}

TEST(Device, has_its_state_on_disk_before_the_process_can_end) {
    TestClient client;
    client.core.device.set_state({.loading = true});
    // Read past the game's own file layer, which could answer with a write that is still waiting.
    std::ifstream file(client.files.system_path("user:/device.cfg"));
    const std::string text(std::istreambuf_iterator<char>(file), {});
    EXPECT_NE(text.find("loading=true"), text.npos) << text;
}

// Else it would take the first game for one that has died, and lower the graphics.
TEST(Device, a_second_game_leaves_the_marks_to_the_first) {
    TestClient client;
    client.core.device.set_state({.loading = true, .first_settings = 2});
    Device second(client.core.config, client.core.platform, client);
    // The second sees no loading mark but does see the settings already made, and what it sets
    // itself must not reach the file.
    EXPECT_EQ(second.state(), (DeviceState{.first_settings = 2}));
    second.set_state({});
    DeviceState on_disk;
    on_disk.load(client.files);
    EXPECT_TRUE(on_disk.loading);
}

// What is mended of it must not come later than the next mark.
TEST(Device, a_damaged_state_brings_no_old_marks_back) {
    TestClient client;
    client.files.write_whole(DeviceState::PATH, bytes_of("[session]\nloading=true\nfails=(((\n"));
    DeviceState state;
    state.load(client.files);
    // The broken line after it does not cost the mark.
    EXPECT_TRUE(state.loading);
    DeviceState().save(client.files);
    // Waits for any write still under way. Were the mended old text written last, loading=true
    // would be back.
    client.files.finish_writing();
    state.load(client.files);
    EXPECT_FALSE(state.loading);
}

TEST(Device, tells_a_phone_what_to_apply_at_the_next_start) {
    TestClient client;
    Device& device = client.core.device;
    const auto file = [&] { return client.files.read_text("user:/override.cfg", 1000); };
    const std::string sound =
        "[audio]\ngeneral/ios/session_category=3\ngeneral/ios/mix_with_others=true\n";
    const std::string drawing =
        "[rendering]\nrenderer/rendering_method=\"gl_compatibility\"\n"
        "renderer/rendering_method.mobile=\"gl_compatibility\"\n";
    EXPECT_EQ(device.renderers().next, Renderers::VULKAN);
    device.set_next_renderer(Renderers::GL);
    EXPECT_EQ(device.renderers().next, Renderers::GL);
    EXPECT_EQ(device.state().expected_renderer, Renderers::GL);
    EXPECT_EQ(file(), drawing);

    device.mix_ios_sound();
    EXPECT_EQ(file(), drawing) << "no iPhone";
    client.process.answers.machine.system = "iOS";
    device.mix_ios_sound();
    // Each setting owns its section and leaves the other's as it is; going back to Vulkan below
    // removes the drawing section alone.
    EXPECT_EQ(file(), drawing + "\n" + sound);
    device.set_next_renderer(Renderers::VULKAN);
    EXPECT_EQ(file(), sound);

    // The sound section would otherwise keep the file alive, and the case of an empty one could
    // not be seen.
    client.files.remove("user:/override.cfg");
    device.set_next_renderer(Renderers::GL);
    device.set_next_renderer(Renderers::VULKAN);
    EXPECT_FALSE(client.files.exists("user:/override.cfg")) << "nothing is left to apply";
}

TEST(Device, clears_what_the_graphics_driver_has_prepared) {
    TestClient client;
    Device& device = client.core.device;
    client.files.make_folders("user:/shader_cache/deep");
    client.files.write_whole("user:/shader_cache/deep/a", Bytes(1000));
    EXPECT_EQ(device.gfx_cache_bytes(), 1000u);
    client.files.write_whole("user:/shader_cache/b", Bytes(500));
    // The new file is there, but a recent measurement is used again instead of walking the
    // folders.
    EXPECT_EQ(device.gfx_cache_bytes(), 1000u) << "measured a moment ago";
    device.clear_gfx_cache();
    // Clearing must also drop that kept measurement, else 1000 would be shown here.
    EXPECT_EQ(device.gfx_cache_bytes(), 0u);
}

}  // namespace
}  // namespace kv
