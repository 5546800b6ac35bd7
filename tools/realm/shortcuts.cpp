/*
 * Keeps each player's shortcut bar on the server and sends it when he enters. The handlers change
 * the Slots stored with the player, and a registration is echoed with the level that the server
 * knows. After a lesson or an enchantment renew() compares the stored levels with those in Skills
 * and sends what differs. greet() reads Skills and Bag, so both have to be filled before it runs.
 */
#include "skills/shortcut_messages.h"

#include "realm/bag.h"
#include "realm/skills.h"
#include "realm/world.h"
#include "skills/skill_messages.h"

namespace kv::realm {
namespace {

using Slots = std::map<std::int32_t, Shortcut>;

ShortcutSlot in_slot(std::int32_t slot, const Shortcut& shortcut) {
    return {.slot = slot, .shortcut = shortcut};
}

bool is_gone(const Actor& player, const Shortcut& shortcut) {
    // An item shortcut names one object and not its kind, so it is of no use once that object has
    // left the bag.
    return shortcut.type == Shortcut::ITEM && !belonging(player, shortcut.id);
}

// What a newcomer finds on his bar, and what others have left there.
void greet(World&, Actor& player) {
    auto& slots = player.extra<Slots>();
    const bool newcomer = slots.empty();
    if (newcomer) {
        slots = {
            {9, {Shortcut::MACRO, 1}}, {10, {Shortcut::ACTION, 0}}, {11, {Shortcut::ACTION, 2}}};
        std::int32_t next = 0;
        // next moves on only for skills that he has, which leaves no gaps: a mystic's 3, 4, 6, 17
        // and 109 fill slots 0 to 4.
        for (const std::int32_t skill : {1, 2, 3, 4, 6, 17, 109})
            if (player.extra<Skills>().levels.contains(skill))
                slots[next++] = {Shortcut::SKILL, skill, 1};
    }
    constexpr std::pair<std::int32_t, std::int32_t> THINGS[]{
        {12, 1060}, {13, 728}, {14, 1463}, {15, 2510}};
    for (const auto& [slot, kind] : THINGS)
        for (const auto& [obj, item] : player.extra<Bag>().items)
            if (newcomer && item.id == kind) slots[slot] = {Shortcut::ITEM, obj};
    std::erase_if(slots, [&](const auto& slot) { return is_gone(player, slot.second); });
    ShortcutList list;
    for (const auto& [slot, shortcut] : slots) list.slots.push_back(in_slot(slot, shortcut));
    player.say(list);
}

std::int32_t level_of(Actor& player, const Shortcut& shortcut) {
    const auto& levels = player.extra<Skills>().levels;
    // Whatever is not a skill, or is a skill he lacks, ends up with level 0.
    const auto known = shortcut.type == Shortcut::SKILL ? levels.find(shortcut.id) : levels.end();
    return known == levels.end() ? 0 : known->second;
}

// After a lesson.
void renew(World&, Actor& player) {
    for (auto& [slot, shortcut] : player.extra<Slots>()) {
        const std::int32_t level = level_of(player, shortcut);
        // The exchange stores the new level and hands back the old one, so only shortcuts that
        // changed are sent.
        if (std::exchange(shortcut.level, level) != level)
            player.say(ShortcutRegistered{in_slot(slot, shortcut)});
    }
}

}  // namespace

// The server keeps them.
void add_shortcuts(Scene& scene) {
    scene.on_entry(greet);
    scene.on<ShortcutRegister>([](World&, Actor& player, const ShortcutRegister& news) {
        Shortcut shortcut{news.type, news.id};
        shortcut.level = level_of(player, shortcut);
        player.extra<Slots>()[news.slot] = shortcut;
        player.say(ShortcutRegistered{in_slot(news.slot, shortcut)});
    });
    // Put off with world.after() instead of done at once, because levels read before the lesson
    // has been given would still be the old ones.
    scene.on<LearnRequest>(
        [](World& world, Actor& player, const auto&) { world.after(0, player, renew); });
    scene.on<SkillEnchantRequest>(
        [](World& world, Actor& player, const auto&) { world.after(0, player, renew); });
    scene.on<ShortcutDelete>([](World&, Actor& player, const ShortcutDelete& gone) {
        player.extra<Slots>().erase(gone.slot);
    });
}

}  // namespace kv::realm
