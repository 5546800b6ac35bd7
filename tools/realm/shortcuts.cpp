#include "skills/shortcut_messages.h"

#include "realm/bag.h"
#include "realm/features.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

using Slots = std::map<std::int32_t, Shortcut>;

ShortcutSlot in_slot(std::int32_t slot, const Shortcut& shortcut) {
    return {.slot = slot, .shortcut = shortcut};
}

// What a newcomer finds on his bar.
void greet(World&, Actor& player) {
    auto& slots = player.extra<Slots>();
    const bool newcomer = slots.empty();
    if (newcomer)
        slots = {{0, {Shortcut::SKILL, 1, 1}},   {1, {Shortcut::SKILL, 2, 1}},
                 {2, {Shortcut::SKILL, 3, 1}},   {3, {Shortcut::SKILL, 4, 1}},
                 {4, {Shortcut::SKILL, 6, 1}},   {5, {Shortcut::SKILL, 17, 1}},
                 {6, {Shortcut::SKILL, 109, 1}}, {9, {Shortcut::MACRO, 1}},
                 {10, {Shortcut::ACTION, 0}},    {11, {Shortcut::ACTION, 2}}};
    constexpr std::pair<std::int32_t, std::int32_t> THINGS[]{
        {12, 1060}, {13, 728}, {14, 1463}, {15, 2510}};
    for (const auto& [slot, kind] : THINGS)
        for (const auto& [obj, item] : player.extra<Bag>().items)
            if (newcomer && item.id == kind) slots[slot] = {Shortcut::ITEM, obj};
    ShortcutList list;
    for (const auto& [slot, shortcut] : slots) list.slots.push_back(in_slot(slot, shortcut));
    player.say(list);
}

}  // namespace

// The server keeps them.
void add_shortcuts(Scene& scene) {
    scene.on_entry(greet);
    scene.on<ShortcutRegister>([](World&, Actor& player, const ShortcutRegister& news) {
        const Shortcut shortcut{news.type, news.id, news.type == Shortcut::SKILL};
        player.extra<Slots>()[news.slot] = shortcut;
        player.say(ShortcutRegistered{in_slot(news.slot, shortcut)});
    });
    scene.on<ShortcutDelete>([](World&, Actor& player, const ShortcutDelete& gone) {
        player.extra<Slots>().erase(gone.slot);
    });
}

}  // namespace kv::realm
