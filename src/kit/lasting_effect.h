#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/render/texture.h"

namespace kv {

class Node;
struct EffectInfo;

// What a skill has left on somebody, as windows show it.
struct LastingEffect {
    LastingEffect() = default;
    LastingEffect(const Node& from, const EffectInfo& info);

    int skill = 0, level = 0;            // above 100: an enchanted one
    std::optional<std::int64_t> end_ms;  // none: it stays
    enum Kind : std::uint8_t {
        good,
        brief,  // a potion's, mostly
        kept,   // good, and outlasts the character's death
        harmful,
    } kind = good;

    bool terse = false;  // its time is "59" or "90m"

    bool is_over(std::int64_t now_ms) const { return end_ms && *end_ms <= now_ms; }

    // --- in the player's language ---

    std::string level_text(const Node& from) const;
    std::string time_left(const Node& from) const;        // "5м"; "" when it stays
    std::string exact_time_left(const Node& from) const;  // "1:05:00"

    int shown_level(const Node& from) const;  // that has the picture and the description
    TexturePtr icon(const Node& from) const;

private:
    int seconds_left(const Node& from) const;
};

// What the server has just told. Keep these: its own seconds are out of date soon.
std::vector<LastingEffect> lasting_effects(const Node& from, const std::vector<EffectInfo>& news);

}  // namespace kv
