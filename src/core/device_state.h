#pragma once

#include <cstdint>
#include <string>

namespace kv {

class Files;

// What the next start must know of this run, however it ends. Times are Unix seconds.
struct DeviceState {
    // Marks of what goes on. One that still stands at the next start tells where the run died.
    bool loading = false;  // the world
    std::int64_t loading_since = 0;
    bool in_world = false;  // and on the screen
    std::int64_t in_world_since = 0;
    std::int64_t lobby_since = 0;     // 0: nobody looks at the characters for the first time
    std::int64_t memory_warning = 0;  // the first one of the last stay in the world

    // How often in a row it seems to have died there.
    int failed_loads = 0, failed_stays = 0, failed_lobbies = 0;

    bool lean = false;               // keep less of the world in memory
    int first_settings = 0;          // version of those that a weak phone was given
    std::string expected_renderer;   // after this start
    bool renderer_replaced = false;  // Vulkan, for a graphics chip that crashes with it
    // For the player, once the world has loaded: a pattern, and what fills it in further lines. Not
    // translated yet, since he may choose his language in between.
    std::string message;

    static constexpr auto PATH = "user:/device.cfg";
    void load(Files& files);  // from then on there is a sound file
    void save(Files& files) const;

    friend bool operator==(const DeviceState&, const DeviceState&) = default;
};

}  // namespace kv
