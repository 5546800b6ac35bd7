#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <string>

#include "core/device_state.h"
#include "core/overrides.h"
#include "engine/base/signal.h"
#include "engine/files/file_lock.h"

namespace kv {

class Config;
class Engine;
class Platform;

// What the player's device can bear.
enum class Tier { WEAK, NORMAL, STRONG };

struct PhoneFacts {
    std::int64_t ram_mb = -1;  // -1: unknown
    std::string gpu, architecture;
    bool low_ram = false;  // by the system's own judgement
};
Tier tier_of(const PhoneFacts& phone);

// Whether memory is short, or none while it is between short and plenty or unknown.
std::optional<bool> is_memory_short(std::int64_t available_mb, std::int64_t ram_mb);

// The device that the client runs on: its class, its memory, and what the program notes about them.
class Device : public Object {
public:
    Device(const Config& config, const Platform& platform, Engine& engine);

    Tier tier() const { return tier_; }
    std::string tier_name() const;
    std::string describe() const;    // in one line
    bool low_memory_device() const;  // caches and tables keep less there
    std::string gpu() const;
    bool weak_gpu() const;

    // --- memory; -1: unknown ---

    std::int64_t ram_mb() const { return ram_mb_; }
    std::int64_t avail_mb() const;
    std::int64_t allocated_mb() const;
    std::string memory_line() const;

    bool is_memory_low() const { return memory_low_; }        // everyone sheds what can be spared
    bool set_memory_low(bool low);                            // false: it already was so
    bool lean() const { return memory_low_ || state_.lean; }  // keep less of the world

    // --- notes ---

    // A line for the log and the device report. Any thread.
    void note(const std::string& text);
    Signal<const std::string&> noted;  // on the main thread

    // Notes what a heavy step took since the mark, if that was much. Any thread.
    struct CostMark {
        std::int64_t bytes, ms;
    };
    CostMark cost_mark() const;
    void note_cost(const std::string& step, const CostMark& since);

    // --- kept for the next start, even if the program crashes right after ---

    const DeviceState& state() const { return state_; }
    void set_state(const DeviceState& state);

    // --- taken up by a phone when the program starts again ---

    Renderers renderers() const;
    void set_next_renderer(const std::string& name);
    void mix_ios_sound();  // with that of other programs

    // --- what the graphics driver has prepared; measuring takes its time, on any thread ---

    std::uint64_t gfx_cache_bytes();  // not measured again within five minutes
    void clear_gfx_cache();

private:
    Tier find_tier() const;

    const Config& config_;
    const Platform& platform_;
    Engine& engine_;
    const std::int64_t ram_mb_;
    const Tier tier_;
    bool memory_low_ = false;
    DeviceState state_;
    std::optional<FileLock> marks_;  // in its file, which one game at a time may set

    std::mutex cache_mutex_;
    std::int64_t cache_measured_at_ = 0;  // ms
    std::uint64_t cache_bytes_ = 0;
};

}  // namespace kv
