/*
 * Checks when the loading cover comes, what keeps it up and what ends it. It waits for the
 * character's body to have a mesh and for preparations to finish, each with a time limit, so most
 * tests place themselves just before and just after such a limit. Later tests use a world with a
 * named graphics card, where the cover also stays while shader programs are built in advance. That
 * work is remembered for the card, so its tests also ask whether it would be needed again.
 */
#include <gmock/gmock.h>

#include "engine/render/counting_gpu.h"
#include "engine/scene/gltf.h"
#include "engine/scene/mesh_node.h"
#include "faces/preparation.h"
#include "hud/loading.h"
#include "kit/loading_cover.h"
#include "kit/ui_root.h"
#include "net/world_messages.h"
#include "support/sample_model.h"
#include "support/test_world.h"
#include "support/world_files.h"
#include "world/shader_warm.h"

namespace kv {
namespace {

class LoadingTest : public testing::Test {
protected:
    TestWorld test{modules_of<Loading>()};
    // Found in the world that the member above has built, so the two must keep this order.
    LoadingCover& cover = *test.world.ui.find_below<LoadingCover>();

    // While it fades the cover is still visible but no longer stops touches, which counts as not
    // covered. Tests of the end of the fade ask for visible() instead.
    bool covered() const { return cover.visible() && cover.screen.catches == Catch::stop; }
    // A mesh under the body is what the cover waits for. Without this call the character counts as
    // not yet there.
    void stand_there() { test.me.body->make<MeshNode>(); }
    void load() {
        stand_there();
        test.run(1.5);
        ASSERT_FALSE(cover.visible());
    }
    // A teleport over the last wire, for whomever.
    void teleport(std::int32_t obj, Vec3i to) { test.say(TeleportNotice{obj, to}); }
    // Takes the requests out as it reads them, so each call gives only those made since the last.
    std::vector<std::string> wishes() {
        std::vector<std::string> commands;
        for (const auto& request : test.heard<BypassRequest>()) commands.push_back(request.command);
        return commands;
    }
};

TEST_F(LoadingTest, stays_until_the_character_stands_there) {
    test.run(1);
    EXPECT_TRUE(covered());
    EXPECT_TRUE(test.core.power.world.covered);
    stand_there();
    test.run(0.2);
    EXPECT_FALSE(covered());  // it fades, and the game can be played already
    test.run(0.5);
    EXPECT_FALSE(cover.visible());
    EXPECT_FALSE(test.core.power.world.covered);
}

TEST_F(LoadingTest, is_named_when_the_game_freezes_in_it) {
    struct Freeze : Node {
        explicit Freeze(TestWorld& game) : test(game) { set_updating(true); }
        void update(double) override {
            // The first look comes with no time passed and gives the watch its starting point. The
            // second comes 5 s later within the same frame, which is a freeze.
            for (const double ms : {0, 5000}) {
                test.clock.advance(ms);
                test.core.hang_watch.look();
            }
        }
        TestWorld& test;
    };
    // Made below Loading, so that the freeze happens in its part of the frame and the report names
    // that stage.
    module<Loading>(test.world)->make<Freeze>(test);
    test.frame();
    EXPECT_THAT(test.core.report_file.lines(),
                testing::Contains(testing::HasSubstr("этап «окно загрузки»")));
}

TEST_F(LoadingTest, waits_only_six_seconds_for_what_fights_need) {
    // A preparation that never gets done: three things always wait and the progress stays at a
    // half. Only the time limit can end the wait.
    struct Sounds : Node, Preparation {
        Sounds() { join_group(GROUP); }
        const char* what() const override { return "sounds"; }
        int waiting() const override { return 3; }
        float progress() const override { return 0.5f; }
        void set_fast(bool on) override { fast = on; }
        bool fast = false;
    };
    auto& sounds = test.world.make<Sounds>();
    stand_there();
    test.run(5);
    EXPECT_TRUE(covered());
    test.run(2);
    EXPECT_FALSE(covered());
    // The hurry is for the time under the cover and may not last into the game.
    EXPECT_FALSE(sounds.fast);
}

TEST_F(LoadingTest, lets_the_player_go_when_the_world_never_gets_ready) {
    // Nothing ever stands there. The cover is still up at 24.5 s and gone at 25.5 s.
    test.run(24.5);
    EXPECT_TRUE(covered());
    test.run(1);
    EXPECT_FALSE(covered());
}

TEST_F(LoadingTest, comes_back_when_the_own_character_is_taken_elsewhere) {
    load();
    teleport(77, {9000, 0, 0});
    EXPECT_FALSE(covered());
    teleport(TestWorld::ME, {500, 0, 0});
    EXPECT_TRUE(covered());
    test.run(1.5);
    ASSERT_FALSE(cover.visible());
    // A jump of the body is enough to bring the cover back, even if no teleport was announced.
    test.me.body->set_position({60, 0, 0});  // without a word of the server
    test.run(0.2);
    EXPECT_TRUE(covered());
}

TEST_F(LoadingTest, ends_whatever_the_player_holds) {
    load();
    auto& stick = test.tree.root().make<Button>("stick");
    stick.set_min_size({200, 200});
    test.frame();
    test.down({100, 100});
    // Makes sure that the button really holds the finger, or the check after the teleport would
    // prove nothing.
    ASSERT_EQ(test.ui.input.owner(0), &stick);
    teleport(TestWorld::ME, {500, 0, 0});
    EXPECT_FALSE(test.ui.input.owner(0));
}

TEST_F(LoadingTest, comes_when_another_module_asks) {
    load();
    module<LoadingFace>(test.world)->show("observation");
    EXPECT_TRUE(covered());
    test.run(1.5);
    EXPECT_FALSE(cover.visible());
}

TEST_F(LoadingTest, offers_another_town_once_at_a_time) {
    // The offer of a town comes between 9.5 and 10.5 s of waiting.
    test.run(9.5);
    EXPECT_FALSE(test.button("Янтарная Гавань")->shown());
    test.run(1);
    test.heard<BypassRequest>();
    Button& town = *test.button("Янтарная Гавань");
    test.tap(town);
    // The second tap follows at once and is swallowed. After 6.5 s without an answer a tap counts
    // again and sends the same command.
    test.tap(town);
    EXPECT_THAT(wishes(), testing::ElementsAre("goto 1"));
    test.run(6.5);  // the server has refused
    test.tap(town);
    EXPECT_THAT(wishes(), testing::ElementsAre("goto 1"));

    test.run(5);
    teleport(TestWorld::ME, {500, 0, 0});
    EXPECT_FALSE(town.shown());
    // About 22 s had passed before the teleport, so 9.5 more would be beyond the 25 s limit and
    // the 10 s for the town. Both counts must have begun anew.
    test.run(9.5);
    EXPECT_TRUE(covered());  // from the start again
    EXPECT_FALSE(town.shown());
}

// The first start with a graphics card.
class FirstStart : public TestWorld {
public:
    // The body gets its mesh at once, so that the cover is not kept up by a missing character.
    FirstStart() : TestWorld(modules_of<Prepared>()) { me.body->make<MeshNode>(); }
    static CountingGpu& card(const Node& from) {
        return static_cast<CountingGpu&>(*from.service<Engine>().gpu);
    }
    // Static because Prepared reads it while the test world is still being built, before a test
    // could set a member. It is shared by all tests, so whoever changes it has to put it back.
    static inline bool stores = true;  // the driver of the next one
    bool warms() const { return world.find_below<ShaderWarm>(); }
    const LoadingCover& cover = *world.ui.find_below<LoadingCover>();

private:
    struct Prepared : Loading {
        // Loading::ready() comes last, so it finds the card's name, the driver's behaviour and the
        // file already in place.
        void ready() override {
            card(*this).facts_.adapter = "A card";
            if (!stores) {
                card(*this).stored = {};
                service<Graphics>().programs.build({.vertex = "any"});
            }
            WorldFiles(service<Files>()).write("characters/items/weapons/weapon_fx.json", "{}");
            Loading::ready();
        }
    };
};

TEST(ShaderWarm, what_is_hidden_builds_no_programs_when_it_appears) {
    FirstStart test;
    auto& hidden =
        static_cast<Node3D&>(test.world.scene.add(copy_of(**import_gltf(sample_model()))));
    hidden.set_visible(false);
    // As long as the card finishes no programs the warming cannot end, which lets the test catch
    // it at work.
    FirstStart::card(test.world).builds = false;
    test.run(3);
    EXPECT_TRUE(test.warms());
    FirstStart::card(test.world).builds = true;
    test.run(3);
    EXPECT_FALSE(test.warms());
    EXPECT_FALSE(test.cover.visible());
    const int programs = test.graphics.statistics().programs;
    hidden.set_visible(true);
    hidden.set_position(test.me.at());
    test.run(0.1);
    // The count is the same after the model has appeared beside the character, so its programs
    // were built while it was hidden.
    EXPECT_EQ(test.graphics.statistics().programs, programs);

    EXPECT_FALSE(ShaderWarm::needed(test.world));
    // What has been done counts for one card only. Another name makes it needed again.
    FirstStart::card(test.world).facts_.adapter = "Another card";
    EXPECT_TRUE(ShaderWarm::needed(test.world));
}

TEST(ShaderWarm, comes_once_in_every_run_where_the_driver_stores_nothing) {
    FirstStart::stores = false;
    FirstStart test;
    FirstStart::stores = true;
    test.run(3);
    // Within this run the work counts as done, but no file records it, so the next run will do it
    // again.
    EXPECT_FALSE(ShaderWarm::needed(test.world));
    EXPECT_FALSE(test.files.exists("user:/shader_cache/shader_warm.cfg"));  // for the next run
}

TEST(ShaderWarm, gives_up_and_is_not_tried_again) {
    // Has one effect that never gets warm and is never idle, so the warming can only end by giving
    // up.
    struct Endless : Node, WarmedEffects {
        std::vector<std::string> all_fx_names() const override { return {"slow"}; }
        Names warm_batch(std::span<const std::string>) override { return {}; }
        bool warm_idle() const override { return false; }
        int warm_trim(const Names&) override { return 0; }
        int warmed() const override { return 0; }
    };
    FirstStart test;
    test.world.make<Endless>();
    test.run(45);
    test.window.is_minimised = true;
    // Time in a minimised window does not count. 45 + 40 = 85 s have been spent at the check below
    // and the cover is still up, 10 s more end it. With these 100 s included it would have ended
    // long before. The 25 s limit of ordinary loading does not cut the warming short either.
    test.run(100);
    test.window.is_minimised = false;
    test.run(40);
    EXPECT_TRUE(test.warms());
    EXPECT_TRUE(test.cover.visible());
    test.run(10);
    EXPECT_FALSE(test.cover.visible());
    // Giving up is remembered like success, or every start would wait as long again.
    EXPECT_FALSE(ShaderWarm::needed(test.world));
}

}  // namespace
}  // namespace kv
