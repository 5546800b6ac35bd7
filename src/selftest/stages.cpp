/*
 * Photographs a series of stages in one world: the packets of a stage are fed in order and get
 * half a second to take effect, and since nothing is undone, later stages build on earlier ones.
 */
#include "selftest/stages.h"

#include "core/config.h"
#include "engine/engine.h"
#include "kit/shot.h"
#include "selftest/self_test.h"
#include "world/world.h"

namespace kv {

Flow shoot(World& world, std::string prefix, std::vector<Stage> stages) {
    co_await finished(world_shown(world));
    for (const auto& [name, said] : stages) {
        for (const Packet& packet : said) feed(world, packet);
        co_await seconds(0.5);
        co_await finished(shot(world, prefix + name + ".png"));
    }
}

void quit_if(const World& world, Hook hook) {
    if (!world.service<Config>().hook(hook).empty()) world.service<Engine>().quit();
}

}  // namespace kv
