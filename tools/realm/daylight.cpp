#include "realm/daylight.h"

#include "realm/world.h"

namespace kv::realm {

constexpr int RATE = 6;  // a day lasts four hours

// It is late in the afternoon when the realm opens.
int minutes_of_day(const World& world) {
    constexpr int OPENING = 17 * 60 + 50;
    return (OPENING + static_cast<int>(world.now_ms() * RATE / 60'000)) % (24 * 60);
}

std::int32_t unix_now() { return static_cast<std::int32_t>(Clock().unix_time()); }

void add_daylight(Scene& scene) {
    scene.on_entry([](World& world, Actor& player) {
        player.say(ClientSetTime{minutes_of_day(world), RATE});
    });
}

}  // namespace kv::realm
