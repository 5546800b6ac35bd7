/*
 * Recasts chosen buffs by walking each through a few marks. A request sets asked_ms, the server's
 * news of the cast turns that into hit_ms, and reason_to_stop then clears the mark and clears the
 * misses, delays the buff or drops it. Deadlines are noticed only in go_on, so it has to be called
 * again and again, and it sends at most one request a call. The chosen skills are kept in the
 * character's settings.
 */
#include "skills/auto_buffs.h"

#include <algorithm>

#include "core/game_data.h"
#include "engine/base/tree.h"
#include "faces/own_effects.h"
#include "kit/module.h"
#include "kit/settings_ui.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "skills/shortcuts.h"
#include "world/entities.h"
#include "world/own_character.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr auto CHOSEN = "au_skills";  // setting of a character

}  // namespace

void AutoBuffs::ready() {
    auto& net = service<Net>();
    net.on(*this, &AutoBuffs::take_cast);
    net.on(*this, &AutoBuffs::take_cancel);
    net.on(*this, &AutoBuffs::take_attack);
    owner_ = net.me.name;
    const Value chosen = service<SettingsUi>().char_value(owner_, CHOSEN);
    for (const Value& entry : chosen.list()) {
        const auto skill = static_cast<std::int32_t>(entry.as_int());
        // The binary search needs REPEATABLE_BUFFS in ascending order. Saved entries that are not
        // in it, and doubles, are passed over.
        if (std::ranges::binary_search(REPEATABLE_BUFFS, skill) && !repeats(skill))
            buffs_.push_back({skill});
    }
    // A shorter list means that entries were passed over, so the remaining ones are written back.
    if (buffs_.size() != chosen.list().size()) save();
}

// --- what the player has chosen ---

bool AutoBuffs::can_repeat(std::int32_t skill) const {
    auto& data = service<GameData>();
    const auto& debuffs = data.table("debuffs")["ids"].list();
    return std::ranges::binary_search(REPEATABLE_BUFFS, skill) &&
           data.skill(skill).operate != "passive" &&
           std::ranges::find(debuffs, Value(skill)) == debuffs.end();
}

bool AutoBuffs::repeats(std::int32_t skill) const {
    return std::ranges::find(buffs_, skill, &Buff::skill) != buffs_.end();
}

void AutoBuffs::set_on(std::int32_t skill, bool on) {
    // Erasing first keeps one entry for each skill, and a buff switched on again starts afresh,
    // without old misses or waits.
    std::erase_if(buffs_, [&](const Buff& buff) { return buff.skill == skill; });
    if (on) buffs_.push_back({skill});
    save();
    changed.emit();
}

void AutoBuffs::save() {
    Value::List all;
    for (const Buff& buff : buffs_) all.emplace_back(buff.skill);
    service<SettingsUi>().set_char_value(owner_, CHOSEN, std::move(all));
}

// --- what the server tells ---

void AutoBuffs::take_cast(const MagicSkillUse& cast) {
    const std::int32_t me = service<Net>().player_obj_id();
    if (cast.caster != me) return;
    const std::int64_t hit_ms = tree().clock().awake_ms() + cast.hit_ms;
    if (cast.hit_ms > 0) cast_end_ms_ = hit_ms;  // a potion, drunk meanwhile, is announced, too
    const auto buff = std::ranges::find(buffs_, cast.skill, &Buff::skill);
    // A cast on somebody else leaves asked_ms as it is, so the request can still run out and count
    // as a miss.
    if (buff == buffs_.end() || cast.target != me) return;
    buff->hit_ms = hit_ms;
    buff->asked_ms.reset();
}

void AutoBuffs::take_cancel(const SkillCastCancelled& cancel) {
    constexpr int LATE_MS = 300;  // the line is not always as quick
    const std::int64_t now = tree().clock().awake_ms();
    // With a cast that ends at 10000, a cancel at 10299 still counts and one at 10300 is ignored.
    if (cancel.obj_id != service<Net>().player_obj_id() || now >= cast_end_ms_ + LATE_MS) return;
    // take_cast writes the same number into cast_end_ms_ and hit_ms, so equality finds the buff
    // being cast. An empty hit_ms equals no number.
    const auto buff = std::ranges::find(buffs_, cast_end_ms_, &Buff::hit_ms);
    // Zero ends the pause that go_on keeps after a cast, as there is none left to wait for.
    cast_end_ms_ = 0;
    if (buff == buffs_.end()) return;
    buff->hit_ms.reset();
    // This deadline is up a millisecond later, so the next reason_to_stop counts a miss and sets a
    // longer wait, unless the buff works or forget_casts comes first.
    buff->asked_ms = now;  // as if the server had never cast it
}

void AutoBuffs::forget_casts() {
    for (Buff& buff : buffs_) {
        buff.hit_ms.reset();
        buff.asked_ms.reset();
    }
}

void AutoBuffs::take_attack(const AttackHits& attack) {
    if (attack.attacker == service<Net>().player_obj_id()) attacked_ms_ = tree().clock().awake_ms();
}

// --- casting ---

void AutoBuffs::go_on() {
    constexpr int PAUSE_MS = 150, ANSWER_MS = 2000, NEXT_MS = 2500;
    const std::int64_t now = tree().clock().awake_ms();
    // Comes before any deadline is looked at, so that time spent busy is not counted against a
    // buff. Its misses and next_ms stay.
    if (is_busy()) return forget_casts();
    if (now < cast_end_ms_ + PAUSE_MS) return;
    for (std::size_t i = 0; i < buffs_.size();) {
        Buff& buff = buffs_[i];
        if (const char* reason = reason_to_stop(buff)) {
            // set_on erases the entry that buff refers to, so the number is copied first. The next
            // entry then moves to index i, which is why i does not grow here.
            const std::int32_t skill = buff.skill;
            set_on(skill, false);
            told.emit(Phrase(reason, service<GameData>().skill_name(skill)));
            continue;
        }
        if (is_due(buff)) {
            buff.held_ms.reset();
            buff.next_ms = now + NEXT_MS;
            // Unless take_cast clears this within 2 seconds, reason_to_stop takes the request as
            // refused.
            buff.asked_ms = now + ANSWER_MS;
            // Listeners must not change the list, since buff is read again for the request.
            cast.emit(buff.skill);
            return service<Net>().send(SkillRequest{buff.skill});
        }
        ++i;
    }
}

bool AutoBuffs::is_busy() const {
    const auto* world = tree().find_service<World>();
    const Actor* me = world ? &world->entities.own : nullptr;
    return shortcuts_.macros.progress() || (me && (me->sitting || me->fake_dead));
}

// What has become of the last cast.
const char* AutoBuffs::reason_to_stop(Buff& buff) const {
    constexpr int EFFECT_MS = 3000, PAUSE_MS = 2500, LONGEST_MS = 60'000, MOST_MISSES = 6;
    const std::int64_t now = tree().clock().awake_ms();
    // One cast that was announced but shows no effect 3 seconds after its hit is enough to switch
    // the buff off; there are no retries as with refusals.
    if (buff.hit_ms && now > *buff.hit_ms + EFFECT_MS) {
        buff.hit_ms.reset();
        if (!works(buff.skill)) return "«%s»: нет эффекта - автоповтор выключен";
        buff.misses = 0;
    }
    if (buff.asked_ms && now > *buff.asked_ms) {
        buff.asked_ms.reset();
        // Some servers refuse every cast in the saddle.
        const int most = service<OwnCharacter>().info.mount_type ? MOST_MISSES / 2 : MOST_MISSES;
        // In the saddle the count stops at 3, so it cannot reach the 6 that drops the buff.
        if (!works(buff.skill)) buff.misses = std::min(buff.misses + 1, most);
        if (buff.misses == MOST_MISSES) return "«%s»: не применяется - автоповтор выключен";
        // The wait doubles with each miss: 5 seconds after the first, 10, 20 and 40 after the
        // next, then 60 instead of 80.
        buff.next_ms = now + std::min(LONGEST_MS, PAUSE_MS << buff.misses);
    }
    return nullptr;
}

// A fight comes first, but not for ever.
bool AutoBuffs::is_due(Buff& buff) const {
    constexpr int FIGHT_MS = 1200, LONGEST_MS = 5000;
    const std::int64_t now = tree().clock().awake_ms();
    if (buff.hit_ms) return false;
    if (works(buff.skill)) {
        buff.held_ms.reset();
        return false;
    }
    if (shortcuts_.cooldowns.of_skill(buff.skill) || now < buff.next_ms ||
        is_for_another(buff.skill))
        return false;
    if (!attacked_ms_ || now - *attacked_ms_ >= FIGHT_MS) return true;
    // With blows less than 1.2 seconds apart, a buff first held at 20000 is due at 25000. go_on
    // clears the mark when it casts.
    if (!buff.held_ms) buff.held_ms = now;
    return now - *buff.held_ms >= LONGEST_MS;
}

bool AutoBuffs::works(std::int32_t skill) const {
    const auto* effects = module<OwnEffectsFace>(*this);
    return shortcuts_.is_on(skill) || (effects && effects->has_effect(skill));
}

// What has a range can be given away.
bool AutoBuffs::is_for_another(std::int32_t skill) const {
    const auto* world = tree().find_service<World>();
    const std::int32_t awaited = world ? world->entities.targeting.awaited_id() : 0;
    // A target that is still awaited counts before the present one, so a change under way already
    // holds the cast back. With neither, the buff is not for another.
    const std::int32_t target = awaited ? awaited : target_id(*this);
    return target && target != service<Net>().player_obj_id() &&
           service<GameData>().skill(skill).range > 0;
}

}  // namespace kv
