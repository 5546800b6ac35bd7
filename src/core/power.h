#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/power_rules.h"
#include "engine/base/schedule.h"
#include "engine/base/signal.h"
#include "engine/platform/events.h"

namespace kv {

class Config;
class Device;
class Engine;
class HangWatch;
class MemoryWatch;
class Platform;
class PowerBench;

// Caps the frame rate and the resolution of the 3D picture by what the player wants, what he does
// and how hot the device is. Knows whether the world loads or is played in; when the last run died
// there, it lowers something at the start of this one.
class Power : public Object {
public:
    Power(Config& config, const Platform& platform, Device& device, const MemoryWatch& memory,
          HangWatch& hang_watch, Engine& engine);
    ~Power() override;

    // --- connected before `start` ---

    struct Settings {
        int fps = 60;
        std::optional<int> res3d;  // percent; none: never chosen
    };
    std::function<Settings()> settings = [] { return Settings{}; };  // the player's
    Signal<int> res3d_lowered;                                       // is to become such a setting

    void start();    // may have the program start again at once
    void refresh();  // shows changed settings without delay

    int fps_limit() const;   // by the settings alone
    float scale_3d() const;  // of the world's picture, on both axes
    // Whether the player chooses it: a desktop's graphics card draws every pixel in time.
    bool may_scale_3d() const;
    std::string describe() const;

    // --- kept up to date by the game ---

    struct {
        bool stands = false;      // with its graphics
        bool covered = false;     // by the loading screen
        int squares_waiting = 0;  // to be loaded
    } world;
    void enter_lobby();  // the list of characters has come
    void enter_world();

    // For the player once a world has loaded. Stays until somebody says that it was shown.
    struct Message {
        const std::string& text;
        bool shown = false;
    };
    Signal<Message&> message;

private:
    void check_last_run();
    void follow_disk();
    void take(const Event& event);
    void take(Notice notice);
    void beat();
    void follow_loading();
    bool end_loading();
    void tell_player();
    void check_heat();
    void leave_lobby();
    void mark();  // for the next start, where this run is

    Config& config_;
    const Platform& platform_;
    Device& device_;
    const MemoryWatch& memory_;
    HangWatch& hang_watch_;
    Engine& engine_;

    bool idle_ = false, background_ = false;
    bool unfocused_ = false;  // on an iPhone, something lies over the game
    bool covered_ = false, world_loads_ = false;
    bool unsaved_ = false;         // settings have been lost, and the player hasn't been told
    int bare_beats_ = 0;           // while a world loads without a loading screen
    std::int64_t last_input_ = 0;  // ms
    Timer lobby_;
    ThermalCap heat_;
    std::unique_ptr<PowerBench> bench_;
};

}  // namespace kv
