#include "selftest/self_test.h"

#include <gmock/gmock.h>

#include "engine/base/scenes.h"
#include "social/clan_messages.h"
#include "support/test_world.h"

namespace kv {
namespace {

class SelfTests : public testing::Test {
protected:
    TestWorld play;
    std::vector<std::string> told;
    const log::Catcher catcher{[this](const log::Entry& entry) { told.push_back(entry.text); }};

    SelfTests() {
        play.scenes.add("login", [] { return std::make_unique<Node>(); });
    }
    void begin(const char* hook, const char* value) {
        play.environment.variables[hook] = value;
        run_self_tests(play.tree.root());
    }
    void go_to(const char* scene) {
        play.scenes.change(scene);
        play.frame();
    }
    std::size_t choices() { return play.heard<ActionRequest>().size(); }
};

TEST_F(SelfTests, end_with_their_world_and_begin_anew_in_the_next) {
    begin("TYV_SELF_TARGET", "3");
    play.run(2);
    go_to("login");
    play.run(3);
    go_to("world");
    play.run(2);
    EXPECT_EQ(choices(), 0u);
    play.run(2);
    EXPECT_EQ(choices(), 1u);
}

// Whoever stops them in the middle has his own settings all the same.
TEST_F(SelfTests, leave_the_settings_of_the_player_alone) {
    SettingsUi& settings = play.kit.settings;
    for (const char* layout : {"A", "B"}) {  // the second one waits for the disk
        settings.set_value("sc_layout", layout);
        play.frame();
    }
    begin("TYV_SELF_TARGET", "3");
    play.run(1);
    settings.set_value("lefty", true);
    play.run(2);
    play.files.finish_writing();
    ConfigFile kept;
    kept.read(play.files, SettingsUi::PATH);
    EXPECT_EQ(kept.get("ui", "sc_layout"), "B");
    EXPECT_TRUE(kept.get("ui", "lefty").is_null());
}

TEST_F(SelfTests, steps_go_on_beyond_the_world) {
    begin("TYV_LIVE", "w 1|dump|w 3|dump|roots");
    play.run(4);
    go_to("login");
    play.run(3);
    EXPECT_THAT(told, testing::Contains("[live] roots"));
}

// Without a picture the server would delete the clan's crest.
TEST_F(SelfTests, steps_with_a_slip_do_no_harm) {
    play.files.write_whole("user:/crest.txt", bytes_of("0a 1B\n2c\n"));
    const std::string crest = play.files.system_path("user:/crest.txt").string();
    begin("TYV_LIVE", ("free #0|crest|crest nowhere.txt|crest " + crest).c_str());
    play.run(4);
    const auto sent = play.heard<SetClanCrest>();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0].picture, (Bytes{0x0A, 0x1B, 0x2C}));
    EXPECT_THAT(told, testing::Contains("[live] free #0 -> null"));
}

}  // namespace
}  // namespace kv
