#include "world/casts.h"

#include <gtest/gtest.h>

#include "engine/files/files.h"
#include "engine/scene/animation_player.h"
#include "faces/coordinates.h"
#include "kit/module.h"
#include "support/figure_client.h"
#include "support/loopback_server.h"
#include "support/test_world.h"

namespace kv {
namespace {

constexpr std::int32_t THREE_BLOWS = 7;

struct Skills : Module {
    static constexpr std::string_view MODULE = "skills";
    void ready() override {
        WorldFiles(service<Files>())
            .write("data/skill_anims.json",
                   fmt::format(R"({{"{}": [3, 0, "MS01"]}})", THREE_BLOWS));
    }
};

TEST(Casts, the_blows_of_a_skill_end_with_whatever_follows) {
    const auto blow = write(AttackHits{.attacker = 7, .first = {8, 25, 0}}),
               way = write(MoveToLocation{7, {0, 400, Z_OFFSET}, {0, 0, Z_OFFSET}}),
               bow = write(SocialAction{7, 2});
    for (const Packet& next : {blow, way, bow}) {
        TestWorld play(modules_of<Skills>());
        play.files.mount(figure_content());
        play.say_player(7, {0, 0, 0});
        play.say_npc(8, {100, 0, 0});
        const Actor& fighter = *play.world.entities.actor(7);
        ASSERT_TRUE(eventually([&] {
            play.frame();
            return fighter.player.get() != nullptr;
        }));
        play.say(MagicSkillUse{7, 8, THREE_BLOWS, 1, 300});
        play.run(0.4);
        EXPECT_EQ(fighter.player->clip()->name, "Atk02_Hand_MFighter");
        play.say(next);
        const Clip* clip = fighter.player->clip();
        play.run(0.5);
        EXPECT_EQ(fighter.player->clip()->name, clip->name);
    }
}

}  // namespace
}  // namespace kv
