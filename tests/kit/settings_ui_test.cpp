/*
 * Checks the settings store: defaults, validation, and when changes reach the disk. Values change
 * in memory at once, and a write follows later so that quick changes share it, unless the program
 * loses focus, pauses or ends. Tests therefore compare the live object with what a fresh
 * ConfigFile or a second SettingsUi reads from the same path. Layout data for windows, the HUD and
 * quick buttons lives in the same file, each with its own form and its own rules for damaged
 * entries.
 */
#include "kit/settings_ui.h"

#include <gtest/gtest.h>

#include "support/test_client.h"

namespace kv {
namespace {

class SettingsTest : public testing::Test {
protected:
    // What the next start would find.
    ConfigFile on_disk() {
        ConfigFile file;
        file.load(client.files, SettingsUi::PATH);
        return file;
    }
    bool written() { return client.files.exists(SettingsUi::PATH); }
    // Losing focus makes the store write without its usual delay; the frame is needed to deliver
    // the notice.
    void lose_focus() {
        client.window.input.push(Notice::focus_lost);
        client.frame();
    }

    TestClient client;
    SettingsUi& settings = client.kit.settings;
};

TEST_F(SettingsTest, a_key_that_was_never_stored_has_the_default_of_the_device) {
    EXPECT_EQ(settings.value("fps"), 60);
    client.process.answers.machine.system = "Android";
    // A second store, made after the system was changed, since the question is what a phone starts
    // with. The default is not marked as set, so it can differ between devices.
    SettingsUi phone(client.core.platform, client);
    EXPECT_EQ(phone.value("fps"), 30);
    EXPECT_FALSE(phone.is_set("fps"));
    phone.set_value("fps", 60);
    EXPECT_EQ(phone.value("fps"), 60);
    EXPECT_EQ(phone.value("char_view"), "far");
    EXPECT_TRUE(phone.status_bar());
}

TEST_F(SettingsTest, changes_that_follow_each_other_are_written_together) {
    settings.set_value("chat_alpha", 0);
    client.frame();
    settings.set_value("chat_alpha", 1);
    while (!written()) client.frame(0);
    // With the first file gone, one that appears later must come from the ten changes below.
    client.files.remove(SettingsUi::PATH);

    for (int i = 1; i <= 10; ++i) {
        settings.set_value("chat_alpha", i);
        client.frame(20);
    }
    // Two changes before and ten in the loop: the number rises with each change, not with each
    // write.
    EXPECT_EQ(settings.rev(), 12);
    // The last change is now 720 ms old and still unwritten; after 200 ms more the write is due.
    // The loop then gives it frames to finish, and the file has the last value, 10.
    client.advance(700);
    EXPECT_FALSE(written());
    client.advance(200);
    while (!written()) client.frame(0);
    EXPECT_EQ(on_disk().get("ui", "chat_alpha"), 10);
}

TEST_F(SettingsTest, nothing_is_lost_when_the_program_ends_or_goes_to_the_background) {
    settings.set_value("lefty", true);
    lose_focus();
    EXPECT_EQ(on_disk().get("ui", "lefty"), true);
    // Still without focus, a change goes to the file at once, with no frame in between, as there
    // may be no later chance.
    settings.set_value("lefty", false);
    EXPECT_EQ(on_disk().get("ui", "lefty"), false);

    client.window.input.push(Notice::paused);
    client.frame();
    // A separate Files on the same folder sees what is really on the disk and not just what the
    // client's own Files knows.
    const Files another_start({.user = client.files.system_path("user:/")});
    EXPECT_TRUE(another_start.exists(SettingsUi::PATH)) << "the disk has it when a phone goes on";

    client.window.input.push(Notice::focus_gained);
    client.frame();
    settings.set_char_value("Ярослава", "sc_pages", Value::List{2, 3});
    // Focus is back, so this change waits for its delay; leaving has to write it first.
    client.leave();
    EXPECT_EQ(SettingsUi(client.core.platform, client).char_value("Ярослава", "sc_pages"),
              (Value::List{2, 3}));
}

TEST_F(SettingsTest, a_reset_layout_spares_all_other_settings) {
    settings.set_value("lefty", true);
    settings.set_value("glow", false);
    settings.set_win_offset("40_inventory", {120, -30});
    settings.set_hud_data(Hand::left, {{"chat", {.shift = {5, 0}}}});
    // An empty list is a choice of no buttons. The reset must bring back the two usual ones and
    // not keep the empty list.
    settings.set_quick_list({});
    settings.reset_layout();

    EXPECT_EQ(settings.value("lefty"), false);
    EXPECT_EQ(settings.win_offset("40_inventory"), Vec2(0));
    EXPECT_EQ(settings.hud_data(Hand::left).size(), 0);
    EXPECT_EQ(settings.quick_list(), (std::vector<std::string>{"inventory", "board"}));
    EXPECT_EQ(settings.value("glow"), false);
}

TEST_F(SettingsTest, a_window_at_its_own_place_leaves_no_trace) {
    settings.set_win_offset("a", {3, 0});
    settings.set_win_offset("b", {0, 4});
    // Moving a window back to zero removes its entry instead of storing a zero.
    settings.set_win_offset("a", {0, 0});
    lose_focus();
    EXPECT_EQ(on_disk().section("win"), (Value::Map{{"b", Vec2(0, 4)}}));
}

TEST_F(SettingsTest, quick_buttons_come_from_the_list_or_the_older_pair) {
    using Ids = std::vector<std::string>;
    settings.set_value("quick1", "map");
    settings.set_value("quick2", "map");
    // The same button in both places is listed once.
    EXPECT_EQ(settings.quick_list(), Ids{"map"});
    settings.set_value("quick1", "");
    settings.set_value("quick2", {});
    // An empty text means no button, while a value that is not set means the usual one, here
    // "board".
    EXPECT_EQ(settings.quick_list(), Ids{"board"});
    settings.set_quick_list({"clan", "pet"});
    EXPECT_EQ(settings.quick_list(), (Ids{"clan", "pet"}));
    EXPECT_EQ(SettingsUi::quick_title("pet"), "Питомец");
    // An unknown button is shown by its id.
    EXPECT_EQ(SettingsUi::quick_title("made up"), "made up");
}

TEST_F(SettingsTest, places_of_the_hud_survive_a_restart_and_damaged_ones_are_skipped) {
    const HudPlaces places{
        {"combat", {{12.5f, -3}, 1.35f, 0.8f}},
        {"chat/_panel", {.hidden = true}},
    };
    settings.set_hud_data(Hand::right, places);
    lose_focus();
    // The shift comes first, then the other two numbers. They are written as 1.35 and 0.8, without
    // the digits that a float gains when it becomes a double.
    EXPECT_EQ(on_disk().get("hud", "combat"), (Value::List{12.5, -3.0, 1.35, 0.8}));

    ConfigFile file = on_disk();
    // Neither a bare number nor a list of three is a place. They are skipped, and the good places
    // beside them remain.
    file.set("hud", "menu", 7);
    file.set("hud", "belt", Value::List{1, 2, 3});
    file.save(client.files, SettingsUi::PATH);
    EXPECT_EQ(SettingsUi(client.core.platform, client).hud_data(Hand::right), places);
}

TEST_F(SettingsTest, what_no_option_offers_gives_way_to_the_default_and_spares_the_rest) {
    // Wrong in type, outside the range, or not among the choices of the option. Each one costs a
    // single warning.
    const std::pair<const char*, Value> WRONG[]{{"ui_scale", 0},
                                                {"ui_scale", "large"},
                                                {"fps", -5},
                                                {"names", "no"},
                                                {"sc_layout", 7},
                                                {"sc_layout", "Z"},
                                                {"char_view", "everywhere"},
                                                {"cam_max", 1e9},
                                                {"joystick", Value::List{}}};
    for (const auto& [key, value] : WRONG) {
        ConfigFile file;
        file.set("ui", key, value);
        file.set("ui", "cam_sens", 150.0);
        // A number will do for a switch: 0 is read as off and is not one of the wrong values.
        file.set("ui", "glow", 0);
        file.save(client.files, SettingsUi::PATH);
        ++client.expected_warnings;
        const SettingsUi next(client.core.platform, client);
        EXPECT_EQ(next.value(key), next.row(key).usual) << key;
        EXPECT_FALSE(next.is_set(key)) << key;
        EXPECT_EQ(next.value("cam_sens").as_int(), 150);
        EXPECT_FALSE(next.value("glow").as_bool());
    }
}

}  // namespace
}  // namespace kv
