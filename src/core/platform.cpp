/*
 * Tells which system the program runs on, reads the build data packed with it, and keeps controls
 * clear of notches and rounded corners. `fit_safe` remembers each control with its margins;
 * `refit` runs when the UI changes size and on a timer, and lays the remembered controls out again
 * if the insets have changed.
 */
#include "core/platform.h"

#include "core/config.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"

namespace kv {
namespace {

constexpr auto IOS_BUILD_FILE = "app:/bundle/ios_build.txt";
constexpr auto VERSION_FILE = "app:/bundle/apk_version.txt";
constexpr std::size_t LONGEST_VERSION = 100;

std::optional<Sides> sides_in(std::string_view text) {
    // All or nothing: exactly four numbers, in the order left, top, right, bottom.
    const auto parts = text::split(text, ",");
    if (parts.size() != 4) return {};
    std::array<float, 4> sides{};
    for (int i = 0; i < 4; ++i) {
        const auto number = strict_real(text::trim(parts[i]));
        if (!number) return {};
        sides[i] = static_cast<float>(*number);
    }
    return Sides{sides[0], sides[1], sides[2], sides[3]};
}

}  // namespace

Platform::Platform(const Config& config, Engine& engine)
    : config_(config), engine_(engine), insets_(find_insets()) {
    engine.ui.size_changed.connect(*this, &Platform::refit);
    // Some systems tell the safe area late, and none says that it has changed.
    engine.schedule.every(*this, 0.5, [this] { refit(); });
}

bool Platform::is_android() const { return engine_.process->machine().system == "Android"; }
bool Platform::is_ios() const { return engine_.process->machine().system == "iOS"; }

std::string_view Platform::manifest_platform() const {
    return is_ios() ? "ios" : is_android() ? "android" : "pc";
}

std::string Platform::resolve_update_url(std::string_view url) const {
    // Anything but iOS gets the Android address, a desktop included, unlike in
    // `manifest_platform`.
    return text::replace(url, "{platform}", is_ios() ? "ios" : "android");
}

std::int64_t Platform::ios_build() const {
    // A file that is missing or holds no whole number gives build 0.
    return strict_int(text::trim(engine_.files.read_text(IOS_BUILD_FILE, LONGEST_VERSION)))
        .value_or(0);
}

std::string Platform::package_version() const {
    const auto version = text::trim(engine_.files.read_text(VERSION_FILE, LONGEST_VERSION));
    return version.empty() ? "dev" : version;
}

Sides Platform::find_insets() const {
    // The hook comes before the check for a phone, so a desktop can try out insets as well.
    if (const auto chosen = sides_in(config_.hook("TYV_SAFE"))) return *chosen;
    if (!is_mobile()) return {};
    return margins_from(engine_.ui.pixels(), engine_.process->safe_area(), engine_.ui.size());
}

Rect Platform::safe_rect() const { return Rect{{0, 0}, engine_.ui.size()}.shrunk(insets_); }

void Platform::fit_safe(Control& control, const Sides& margins) {
    // Fitting a control again replaces its margins instead of adding a second entry. Entries whose
    // control is gone are cleared out on the way.
    std::erase_if(fitted_, [&](const Fitted& f) { return !f.control || f.control == control; });
    fit(fitted_.emplace_back(control, margins));
}

void Platform::fit(const Fitted& fitted) const {
    const auto& [control, margins] = fitted;
    control->fill_parent({margins.left + insets_.left, margins.top + insets_.top,
                          margins.right + insets_.right, margins.bottom + insets_.bottom});
}

void Platform::refit() {
    const Sides now = find_insets();
    // The timer calls this all the time, so controls are left alone unless something moved.
    if (now == insets_) return;
    insets_ = now;
    for (const Fitted& fitted : fitted_)
        if (fitted.control) fit(fitted);
}

Sides Platform::margins_from(Vec2 window, const Rect& safe, Vec2 visible) {
    // Negative where the safe area ends before the window does. One pixel too many is tolerated as
    // rounding and clamped to zero below; anything further outside gives no insets.
    const Vec2 beyond = safe.end() - window;
    const bool inside = safe.at.x >= 0 && safe.at.y >= 0 && beyond.x <= 1 && beyond.y <= 1;
    // Also keeps an empty window from being divided by.
    if (safe.empty() || Rect{{0, 0}, window}.empty() || !inside) return {};
    // Insets are capped in window pixels, then scaled to UI units. A 2400x1080 window shown as
    // 1200x540 has scale 0.5: a safe area from (100, 0) to (2400, 1060) gives left 50 and bottom
    // 10, if the cap is not reached.
    const Vec2 most = window * SAFE_MAX, scale = visible / window;
    const Vec2 start = glm::min(safe.at, most) * scale;
    const Vec2 end = glm::clamp(-beyond, Vec2(0), most) * scale;
    return {start.x, start.y, end.x, end.y};
}

}  // namespace kv
