#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/deployment.h"
#include "core/test_hooks.h"
#include "engine/base/signal.h"

namespace kv {

// What this build of the program is and does. Tests change it.
struct Build {
#ifdef NDEBUG
    bool development = false;
#else
    bool development = true;  // with test hooks and gateways of one's own
#endif
    std::string version = "2026.11.29 Beta";
    int protocol = 747;                 // the game protocol's number
    bool meta_extensions = false;       // what only the product's own servers offer
    bool remote_updates = false;        // content packs are fetched from an update server
    bool code_updates_allowed = false;  // the program may change what it runs

    std::string update_url;                   // where updates come from at first
    std::vector<std::string> update_sources;  // tried after it
    std::string register_url, password_url;   // links of the login screen, when there are any
    std::string support_url;                  // where players find help
};

// What every part of the program may ask: the build, the deployment, and the few things that the
// screens before the game remember.
class Config : public Object {
public:
    Config(Files& files, const Environment& environment);

    Build build;
    Deployment deployment;

    // The value of a test hook, "" when it is not set.
    std::string hook(Hook hook) const { return environment_.variable(hook.name); }

    std::string packs_dir() const;  // where the installed content lies; ends in "/"

    std::string login;  // as typed last
    std::string update_url = build.update_url;
    void save() const;  // these two

    static constexpr std::array GFX_NAMES{"Низкое", "Среднее", "Высокое"};
    static constexpr const char* GFX_PATH = "user:/gfx.cfg";

    int gfx_quality() const { return gfx_quality_; }  // 0, low, to 2, high
    void set_gfx_quality(int quality);
    Signal<int> gfx_quality_changed;

private:
    void load();
    int first_gfx_quality() const;

    Files& files_;
    const Environment& environment_;
    int gfx_quality_;
};

}  // namespace kv
