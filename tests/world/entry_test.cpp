#include "kit/ui_root.h"
#include "support/test_world.h"

namespace kv {
namespace {

// As many as a slow device needs frames for.
struct SlowModule : Module {
    void ready() override { service<Engine>().clock.advance(10); }
};

Modules slow_modules() {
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
    ASSERT_FALSE(ui->complete());
    while (!ui->complete()) play.frame();
    for (int i = 0; i < 10; ++i) play.frame();
    EXPECT_FALSE(play.net.world_ready());
    EXPECT_FALSE(play.net.backlog.empty());
    play.scenes.leave();
}

}  // namespace
}  // namespace kv
