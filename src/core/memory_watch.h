#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/base/signal.h"

namespace kv {

class Config;
class Device;
class Engine;
class Platform;

// What an iPhone lets one program use, by the memory it has; 0: unknown.
std::int64_t ios_memory_limit_mb(std::int64_t ram_mb);

// Notices when a phone runs short of memory, and has the caches emptied then.
class MemoryWatch : public Object {
public:
    MemoryWatch(const Config& config, const Platform& platform, Device& device, Engine& engine);

    // Listeners free what can be spared: models that nobody has seen for IDLE_MS and that are older
    // than MIN_AGE_MS, as many as BUDGET_US allows.
    struct Sweep {
        static constexpr int IDLE_MS = 10'000, MIN_AGE_MS = 20'000, BUDGET_US = 20'000;
        int models = 0;  // freed
    };
    Signal<Sweep&> sweep;

    std::string line() const;  // memory in numbers

private:
    void check();
    void take_warning();
    void sweep_now();
    std::optional<bool> is_short();
    bool is_ios() const;
    std::int64_t ios_limit_mb() const;
    std::int64_t ios_estimate_mb() const;

    const Config& config_;
    const Platform& platform_;
    Device& device_;
    Engine& engine_;
    std::int64_t swept_at_ = 0, warned_at_ = 0;  // ms
    bool much_used_ = false;                     // of what an iPhone allows
};

}  // namespace kv
