/*
 * Turns the reuse times in server messages into end times on the local clock and tells from them
 * what is left. The take_ methods fill tables by skill, object, kind of item and group; of_skill()
 * and of_item() look there and let left() work out seconds and share. drop_ended() clears out what
 * has run down.
 */
#include "skills/cooldowns.h"

#include <algorithm>
#include <array>
#include <limits>
#include <utility>

#include "engine/base/clock.h"
#include "net/lag.h"
#include "net/world_messages.h"
#include "skills/shortcut_messages.h"

namespace kv {
namespace {

constexpr std::int64_t SECOND = 1000, HOUR = 3600 * SECOND;  // ms

}  // namespace

// The total is at least what is left, so the share in left() stays within 1.
Cooldowns::Time Cooldowns::time(std::int64_t left_ms, std::int64_t total_ms) const {
    return {clock_.ms() + left_ms, std::max(left_ms, total_ms)};
}

std::int64_t Cooldowns::arrival_ms() const { return clock_.ms() - lag_.packet_age_ms; }

// --- what the server tells ---

// The player's casts overtake the list: it knows nothing of those that came after it.
void Cooldowns::take_skills(const SkillCooldowns& news) {
    constexpr std::int64_t MOST = std::numeric_limits<std::int32_t>::max() / SECOND;
    if (!news.count || std::cmp_not_equal(*news.count, news.skills.size())) return;
    // A cast noted at or after the arrival of the list stays, and try_emplace below leaves it
    // untouched.
    std::erase_if(skills_, [&](const auto& entry) { return entry.second.cast_ms < arrival_ms(); });
    // What is left may exceed the total by one second: 11 of 10 passes, 12 does not.
    for (const auto& [id, level, total, left] : news.skills)
        if (id > 0 && left > 0 && left <= MOST && total >= 0 && left - 1 <= total)
            skills_.try_emplace(id, time(SECOND * left, SECOND * total));
}

void Cooldowns::take_cast(const MagicSkillUse& cast) {
    needs_list |= cast.reuse_ms >= HOUR;
    // Erased first, so a cast without reuse also ends an older entry.
    skills_.erase(cast.skill);
    if (cast.reuse_ms <= 0 || cast.reuse_ms >= HOUR) return;
    Time& rest = skills_[cast.skill] = time(cast.reuse_ms, cast.reuse_ms);
    rest.cast_ms = arrival_ms();
}

void Cooldowns::take_item(const ItemCooldown& news) {
    if (news.left <= 0) return;
    // Whole seconds get one more: 5 of 10 become 6000 of 11000 ms, and left() marks the last 1000
    // as extra.
    Time rounded_up = time(SECOND * news.left + SECOND, SECOND * news.total + SECOND);
    rounded_up.extra_ms = SECOND;
    kinds_[news.item] = rounded_up;
    if (news.group > 0) groups_[news.group] = rounded_up;
}

void Cooldowns::take_shortcut(const ShortcutSlot& news) {
    const std::int32_t obj = news.shortcut.id;
    // News without a group or without time left keep what was noted before.
    if (news.group > 0) group_of_[obj] = news.group;
    if (news.left > 0) objects_[obj] = time(SECOND * news.left, SECOND * news.total);
}

// --- what is left ---

std::optional<Cooldowns::Left> Cooldowns::left(const Time& time) const {
    const std::int64_t ms = time.end_ms - clock_.ms();
    if (ms <= 0) return {};
    return Left{static_cast<float>(ms) / SECOND,
                static_cast<float>(ms) / static_cast<float>(time.total_ms), ms <= time.extra_ms};
}

std::optional<Cooldowns::Left> Cooldowns::of_skill(std::int32_t skill) const {
    const auto found = skills_.find(skill);
    return found == skills_.end() ? std::nullopt : left(found->second);
}

std::optional<Cooldowns::Left> Cooldowns::of_item(std::int32_t obj, std::int32_t id) const {
    const auto group = group_of_.find(obj);
    // Without a group the key is 0, which take_item() does not put into groups_.
    const std::pair<const Times&, std::int32_t> reasons[]{
        {objects_, obj}, {kinds_, id}, {groups_, group == group_of_.end() ? 0 : group->second}};
    // The reason that ends last decides: 3 and 8 seconds give 8.
    Time longest;
    for (const auto& [times, key] : reasons)
        if (const auto found = times.find(key); found != times.end())
            longest = std::max(longest, found->second,
                               [](const Time& a, const Time& b) { return a.end_ms < b.end_ms; });
    return left(longest);
}

bool Cooldowns::drop_ended() {
    std::size_t ended = 0;
    for (Times* times : {&skills_, &objects_, &kinds_, &groups_})
        ended += std::erase_if(
            *times, [&](const auto& entry) { return entry.second.end_ms <= clock_.ms(); });
    return ended > 0;
}

}  // namespace kv
