/*
 * Starts the self tests through their environment variables and watches what they send, log and
 * save. Each test sets a variable, runs the world for a while and may change the scene to see what
 * ends, goes on or begins again. What was heard is used up by asking for it, so a later check sees
 * only newer messages.
 */
#include "selftest/self_test.h"

#include <gmock/gmock.h>

#include "engine/base/scenes.h"
#include "social/clan_messages.h"
#include "support/test_world.h"
#include "trade/store_editor.h"
#include "trade/store_messages.h"

namespace kv {
namespace {

class SelfTests : public testing::Test {
protected:
    TestWorld play{modules_of<StoreEditor>()};
    std::vector<std::string> told;
    // Declared after the list it fills, so it is destroyed first and cannot write to a list that
    // is gone.
    const log::Catcher catcher{[this](const log::Entry& entry) { told.push_back(entry.text); }};

    SelfTests() {
        // An empty scene is enough here, as it only has to take the place of the world.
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
    // Two in the old world and two in the new one would be enough if the time were added up.
    EXPECT_EQ(choices(), 0u);
    play.run(2);
    EXPECT_EQ(choices(), 1u);
}

TEST_F(SelfTests, put_things_on_sale_once) {
    constexpr std::int32_t POTION = 1060;
    const SellingSetup setup{
        false, 0, {{{{.obj = 11, .id = 1}}}, {{{.obj = 12, .id = POTION, .count = 50}}}}, {}};
    begin("TYV_STORE_SELL", "1060:5:7");
    play.run(3);
    EXPECT_EQ(play.heard<ActionUse>().size(), 1u);
    play.say(BuyingSetup{0, {{{{.id = POTION}}}}, {}});  // the player wants to buy some
    play.run(7);
    EXPECT_TRUE(play.heard<OpenBuying>().empty());
    // Of the two things offered only object 12 has the kind 1060 named in the variable, so the
    // store gets a single line.
    play.say(setup);
    play.run(7);
    const auto stores = play.heard<OpenSelling>();
    ASSERT_EQ(stores.size(), 1u);
    ASSERT_EQ(stores[0].lines.size(), 1u);
    EXPECT_EQ(stores[0].lines[0].obj, 12);
    go_to("login");
    go_to("world");
    play.run(3);
    // The same offer in the next world is left unanswered, because the sale has been done.
    play.say(setup);
    play.run(7);
    EXPECT_TRUE(play.heard<OpenSelling>().empty());
}

TEST_F(SelfTests, say_nothing_while_one_of_them_is_silent) {
    auto first = std::make_unique<Silence>(play.tree.root());
    const Silence second(play.tree.root());
    // The one that began first ends first; the other must still keep the message back.
    first.reset();
    play.net.send(ActionUse{10});
    play.frame();
    EXPECT_TRUE(play.heard<ActionUse>().empty());
}

// Whoever stops them in the middle has his own settings all the same.
TEST_F(SelfTests, leave_the_settings_of_the_player_alone) {
    SettingsUi& settings = play.kit.settings;
    for (const char* layout : {"A", "B"}) {  // the second one waits for the disk
        settings.set_value("sc_layout", layout);
        play.frame();
    }
    // Begins while "B" may still be waiting to be written. That value has to reach the disk, but
    // "lefty", set during the test, must not.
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
    // The waits add up to 4, as long as the run before the world is left, so the last step is
    // reached only if the steps outlive the scene.
    begin("TYV_LIVE", "w 1|dump|w 3|dump|roots");
    play.run(4);
    go_to("login");
    play.run(3);
    EXPECT_THAT(told, testing::Contains("[live] roots"));
}

TEST_F(SelfTests, steps_find_what_lies_at_the_end_of_a_path) {
    auto& street = play.world.scene.make<Node>();
    street.set_name("street");
    street.make<Node>().set_name("lamp");
    begin("TYV_LIVE", "free street/tree|free street/lamp");
    play.run(3);
    // A path that leads nowhere gives null instead of the last node found, so the street itself is
    // not freed.
    EXPECT_THAT(told, testing::Contains("[live] free street/tree -> null"));
    EXPECT_TRUE(street.children().empty());
}

// Without a picture the server would delete the clan's crest.
TEST_F(SelfTests, steps_with_a_slip_do_no_harm) {
    play.files.write_whole("user:/crest.txt", bytes_of("0a 1B\n2c\n"));
    const std::string crest = play.files.system_path("user:/crest.txt").string();
    // A step without a file and one with a file that does not exist send nothing, which leaves one
    // message. Its bytes are read from hex text with mixed case, blanks and line ends.
    begin("TYV_LIVE", ("free #0|crest|crest nowhere.txt|crest " + crest).c_str());
    play.run(4);
    const auto sent = play.heard<SetClanCrest>();
    ASSERT_EQ(sent.size(), 1u);
    EXPECT_EQ(sent[0].picture, (Bytes{0x0A, 0x1B, 0x2C}));
    EXPECT_THAT(told, testing::Contains("[live] free #0 -> null"));
}

}  // namespace
}  // namespace kv
