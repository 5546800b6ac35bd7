#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/object.h"

namespace kv {

class Config;
class Control;
class Engine;

// Which system the client runs on, what it may do there, and which part of the screen is free of
// notches and round corners.
class Platform : public Object {
public:
    Platform(const Config& config, Engine& engine);

    bool is_android() const;
    bool is_ios() const;
    bool is_mobile() const { return is_android() || is_ios(); }
    bool can_quit() const { return !is_ios(); }

    std::string_view manifest_platform() const;  // its name in lists of content packs
    std::string resolve_update_url(std::string_view url) const;
    std::int64_t ios_build() const;       // 0 elsewhere
    std::string package_version() const;  // of the installed application; "dev" without one

    // In interface units.
    const Sides& safe_insets() const { return insets_; }
    Rect safe_rect() const;
    // Fills its parent but for the insets and margins, from now on.
    void fit_safe(Control& control, const Sides& margins = 0);

    // What the safe part of a window leaves at its sides. Both are in pixels, and the result in the
    // units that the window shows; no margin takes more than SAFE_MAX of its side.
    static constexpr float SAFE_MAX = 0.12f;
    static Sides margins_from(Vec2 window, const Rect& safe, Vec2 visible);

private:
    struct Fitted {
        Ref<Control> control;
        Sides margins;
    };
    Sides find_insets() const;
    void fit(const Fitted& fitted) const;
    void refit();

    const Config& config_;
    Engine& engine_;
    Sides insets_;
    std::vector<Fitted> fitted_;
};

}  // namespace kv
