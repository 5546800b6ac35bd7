/*
 * Tells which optional features are on, from the table below, the build's settings and what the
 * server announced last. `parse` replaces the announced flags and `reset` drops them; both emit
 * `changed`, which the controls given to `bind` follow.
 */
#include "kit/ui_features.h"

#include <algorithm>

#include "core/config.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/control.h"

namespace kv {
namespace {

using Feature = UiFeatures::Feature;

constexpr Feature FEATURES[]{
    {"ability", "talents", "88_talents", Feature::OFFERED, true},
    {"combine", "synthesis", "87_synthesis", Feature::OFFERED, true},
    {"mail", "mail", "89_mail", Feature::ON_DEMAND, true},
    {"auction", "auction", "91_auction", Feature::ON_DEMAND, true},
    {"telegram", "telegram", "", Feature::OFFERED, true},
    {"profession", "prof", "", Feature::OFFERED, true},
    {"autofarm", "autofarm", "", Feature::NEVER},
    {"farmui", "", "", Feature::NEVER},
    {"tr", "", "", Feature::ON_DEMAND},
};

}  // namespace

std::span<const Feature> UiFeatures::all() { return FEATURES; }

UiFeatures::UiFeatures(const Config& config, Tree& tree) : config_(config) { tree.provide(*this); }

bool UiFeatures::enabled(std::string_view key) const {
    const auto* known = std::ranges::find(FEATURES, key, &Feature::key);
    // An unknown key becomes a feature with the defaults: on, unless the server says no.
    const Feature feature = known == std::end(FEATURES) ? Feature{key} : *known;
    // The order matters: neither the server nor the build can turn on a feature marked `NEVER`,
    // and an announcement counts for an extension only in a build that has them. "mail" then still
    // waits for "mail=1".
    if (feature.at_first == Feature::NEVER) return false;
    if (feature.is_extension && !config_.build.meta_extensions) return false;
    const bool* announced = flags_.find(key);
    return announced ? *announced : feature.at_first == Feature::OFFERED;
}

bool UiFeatures::window_on(std::string_view id) const {
    const auto* feature = std::ranges::find(FEATURES, id, &Feature::window);
    // An empty id must pass first: it would match the first entry without a window, "farmui",
    // which is never on.
    return id.empty() || feature == std::end(FEATURES) || enabled(feature->key);
}

bool UiFeatures::parse(std::string_view text) {
    constexpr std::string_view SERVICE_PREFIX = "FEATURES:";
    if (!text.starts_with(SERVICE_PREFIX)) return false;
    // Each announcement stands alone: a feature that it leaves out goes back to its default.
    flags_.clear();
    for (const auto& piece : text::split(text.substr(SERVICE_PREFIX.size()), ";")) {
        const auto equals = piece.find('=');
        // Skips "=1", "mail=" and pieces without a sign. An empty piece goes too, as its size less
        // one wraps round to the largest number.
        if (equals == 0 || equals >= piece.size() - 1) continue;
        const auto key = text::lower(text::trim(piece.substr(0, equals)));
        // Whatever is not "0" means on, so " Mail = yes" turns on "mail".
        flags_.set(key, text::trim(piece.substr(equals + 1)) != "0");
    }
    changed.emit();
    return true;
}

void UiFeatures::reset() {
    flags_.clear();
    changed.emit();
}

void UiFeatures::bind(Control& control, std::string key) {
    const auto follow = [this, &control, key = std::move(key)] {
        control.set_visible(enabled(key));
    };
    // Once by hand, as the signal comes only with the next change.
    follow();
    changed.connect(control, follow);
}

}  // namespace kv
