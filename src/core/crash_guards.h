#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/device_state.h"
#include "core/overrides.h"
#include "engine/platform/process.h"

namespace kv {

// Looks at how the last run ended, and lowers one thing at a time while the game keeps dying. Works
// on plain records: its owner fills them, runs it once and carries out what has changed.
class CrashGuards {
public:
    // --- what is known ---

    std::optional<ExitRecord> last_exit;  // no desktop and no iPhone has any
    std::int64_t ram_mb = -1;
    std::string gpu;
    bool ios = false;
    bool weak = false;
    bool phone = true;
    bool scalable = true;         // the 3D picture may be coarser than the screen
    bool quality_chosen = false;  // by the player, at some time

    // --- what it may change ---

    DeviceState state;
    int quality = 1;
    std::optional<int> res3d;  // percent; none: nobody chose it yet
    Renderers renderers;

    // --- what comes of it ---

    std::vector<std::string> notes;
    bool restart = false;  // the game is to start again with the next renderer

    void run();

private:
    const ExitRecord* exit_since(std::int64_t mark) const;

    void give_first_settings();
    void check_world_load();
    void check_stay_in_world();
    void check_ios_stay();
    void check_renderer_switch();
    void check_lobby();
    void replace_vulkan();

    std::string lower();
    std::string save_memory_or_lower();
    bool crashes_with_vulkan() const;
    bool may_switch_to_gl() const;
    void restart_with_gl(const char* message);

    void tell(const char* message, const std::vector<std::string>& changes);
    template <class... A>
    void note(const char* pattern, const A&... values);
};

}  // namespace kv
