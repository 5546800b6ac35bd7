/*
 * Turns what the server tells of effects into values that windows can keep and ask again. The
 * constructor picks the kind and changes the seconds left into an end on the tree's clock, once.
 * The texts later compare that end with the same clock, so nothing has to be counted down. An
 * effect without an end gets its own text before seconds_left is asked.
 */
#include "kit/lasting_effect.h"

#include <algorithm>
#include <array>

#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/skill_level.h"
#include "net/effect_messages.h"

namespace kv {
namespace {

constexpr int MINUTE = 60, HOUR = 3600;  // seconds

LastingEffect::Kind kind_of(int skill, const Node& from) {
    // Must stay in ascending order, as binary_search relies on it.
    constexpr std::array KEPT{438, 1323, 1410};
    if (std::ranges::binary_search(KEPT, skill)) return LastingEffect::kept;
    const auto& harmful = from.service<GameData>().table("debuffs")["ids"].list();
    const auto is_it = [skill](const Value& id) { return id.as_int() == skill; };
    return std::ranges::any_of(harmful, is_it) ? LastingEffect::harmful : LastingEffect::good;
}

}  // namespace

LastingEffect::LastingEffect(const Node& from, const EffectInfo& info)
    : skill(info.skill), level(info.level), kind(kind_of(skill, from)) {
    // Negative seconds leave the end empty, so the effect stays. Widening before the
    // multiplication keeps long times from overflowing int.
    if (info.seconds >= 0) end_ms = from.service<Clock>().ms() + std::int64_t{info.seconds} * 1000;
}

std::vector<LastingEffect> lasting_effects(const Node& from, const std::vector<EffectInfo>& news) {
    std::vector<LastingEffect> effects;
    for (const EffectInfo& info : news) effects.emplace_back(from, info);
    return effects;
}

int LastingEffect::seconds_left(const Node& from) const {
    // Needs an end, so callers return early when there is none.
    const std::int64_t left = *end_ms - from.service<Clock>().ms();
    // Rounds up: 1 ms left still gives 1, and 0 comes just when is_over turns true.
    return static_cast<int>(std::max<std::int64_t>(left + 999, 0) / 1000);
}

std::string LastingEffect::time_left(const Node& from) const {
    if (!end_ms) return "";
    const auto& i18n = from.service<I18n>();
    const int s = seconds_left(from);
    // Minutes round down: 119 seconds give "1m", while 59 give "59".
    if (terse) return s >= MINUTE ? fill("%dm", s / MINUTE) : std::to_string(s);
    return s >= HOUR     ? i18n.t("%dч", s / HOUR)
           : s >= MINUTE ? i18n.t("%dм", s / MINUTE)
                         : i18n.t("%dс", s);
}

std::string LastingEffect::exact_time_left(const Node& from) const {
    if (!end_ms) return from.service<I18n>().t("бессрочно");
    const int s = seconds_left(from);
    if (s >= HOUR) return fill("%d:%02d:%02d", s / HOUR, s % HOUR / MINUTE, s % MINUTE);
    return fill("%d:%02d", s / MINUTE, s % MINUTE);
}

std::string LastingEffect::level_text(const Node& from) const {
    const auto& i18n = from.service<I18n>();
    return level_phrase(level).say([&](const std::string& text) { return i18n.t(text); });
}

int LastingEffect::shown_level(const Node& from) const {
    // Levels past the last plain one are looked up as the skill's top level in the game data.
    return level <= LAST_PLAIN_LEVEL ? level : from.service<GameData>().skill_max_level(skill);
}

TexturePtr LastingEffect::icon(const Node& from) const {
    return from.service<GameData>().skill_icon(skill, shown_level(from));
}

}  // namespace kv
