/*
 * Lets packets arrive when there is no fitting world for them. In the first test a new session
 * starts while the world of the old one is still being built, and its packets have to be kept. The
 * Returned fixture has left the world for the list of characters, and its tests then send late
 * news and check that it neither opens a world nor shows up in the next one.
 */
#include "engine/base/scenes.h"
#include "faces/scene_names.h"
#include "kit/ui_root.h"
#include "net/game_messages.h"
#include "support/test_world.h"

namespace kv {
namespace {

// As many as a slow device needs frames for.
struct SlowModule : Module {
    // Uses up 10 of the clock, so the 500 modules take 5000 and cannot be finished within a few
    // frames.
    void ready() override { service<Engine>().clock.advance(10); }
};

Modules slow_modules() {
    // Outlives the call and is filled before the first emplace, so a key that merely refers to its
    // name stays good.
    static std::vector<std::string> names;
    for (int i = 100; i < 600; ++i) names.push_back(std::to_string(i));
    Modules modules;
    for (const std::string& name : names)
        modules.emplace(name,
                        []() -> std::unique_ptr<Module> { return std::make_unique<SlowModule>(); });
    return modules;
}

TEST(WorldEntry, a_world_that_is_still_built_leaves_the_next_session_its_packets) {
    TestWorld play;
    const Modules modules = slow_modules();
    play.scenes.add("slow", [&] { return make_world_scene(modules); });
    play.scenes.change("slow");
    play.frame();
    const Ref<const UiRoot> ui = play.tree.service<World>().ui;

    play.net.reconnect();
    play.grant_play();
    play.frame();
    play.say_key();
    play.say(CharSelectionInfo{{{.name = "Anna"}}});
    play.net.game()->select_character(0);
    play.say(CharSelected{"Anna", TestWorld::ME});
    play.say(Me{.obj_id = TestWorld::ME, .name = "Anna"});
    // The test proves something only if the new session has got this far while the old world is
    // still being built.
    ASSERT_FALSE(ui->complete());
    while (!ui->complete()) play.frame();
    for (int i = 0; i < 10; ++i) play.frame();
    EXPECT_FALSE(play.net.world_ready());
    EXPECT_FALSE(play.net.backlog.empty());
    // Locals die in reverse order, modules before play, so the scene made from modules is left
    // while they still exist.
    play.scenes.leave();
}

// Back at the list of characters, while the server still tells of the world that was left.
struct Returned : testing::Test, TestWorld {
    static constexpr int WOLF = 8, OTTO = 2;
    Returned() {
        scenes.add(scene::CHARACTERS, [] { return std::make_unique<Node>(); });
        say(RestartResponse{1});
        net.leave_world();
        scenes.change(scene::CHARACTERS);
        frame();
    }
    void say_list() {
        say(CharSelectionInfo{{{.name = "Anna", .obj_id = ME}, {.name = "Otto", .obj_id = OTTO}}});
    }
};

TEST_F(Returned, late_news_of_the_own_character_enter_no_world) {
    // The first time no list has come yet, the second time it has.
    for (int time = 0; time < 2; ++time) {
        say(UserInfo{.obj_id = ME, .name = "Anna"});
        EXPECT_FALSE(net.game()->in_world());
        say_list();
    }
}

TEST_F(Returned, who_was_told_of_late_is_not_in_the_next_world) {
    say_list();
    // Arrives between the list and the choice. The choice counts from 0, so 1 is Otto.
    say_npc(WOLF, {200, 0, 0});
    net.game()->select_character(1);
    say(CharSelected{"Otto", OTTO});
    say(UserInfo{.obj_id = OTTO, .name = "Otto"});
    scenes.change(scene::WORLD);
    advance(1000);
    EXPECT_EQ(tree.root().service<World>().entities.actor(WOLF), nullptr);
}

}  // namespace
}  // namespace kv
