#include "selftest/stages.h"

#include "core/config.h"
#include "engine/engine.h"
#include "kit/shot.h"
#include "selftest/self_test.h"

namespace kv {

Flow shoot(Node& root, std::string prefix, std::vector<Stage> stages) {
    co_await finished(world_shown(root));
    for (const auto& [name, said] : stages) {
        for (const Packet& packet : said) feed(root, packet);
        co_await seconds(0.5);
        co_await finished(shot(root, prefix + name + ".png"));
    }
}

void quit_if(const Node& root, Hook hook) {
    if (!root.service<Config>().hook(hook).empty()) root.service<Engine>().quit();
}

}  // namespace kv
