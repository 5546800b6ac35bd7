#include "realm/features.h"
#include "realm/world.h"

namespace kv::realm {

// It is late in the afternoon when the realm opens, and a day lasts four hours.
void add_daylight(Scene& scene) {
    constexpr int OPENING = 17 * 60 + 50, RATE = 6;
    scene.on_entry([](World& world, Actor& player) {
        const auto since = static_cast<int>(world.now_ms() * RATE / 60'000);
        player.say(ClientSetTime{(OPENING + since) % (24 * 60), RATE});
    });
}

}  // namespace kv::realm
