#pragma once

#include "faces/shortcuts.h"
#include "net/fields.h"

// The shortcut bar as the server keeps it, and the cooldowns of skills and items.
namespace kv {

struct ShortcutSlot {
    std::int32_t slot{};
    Shortcut shortcut;
    std::int32_t group{}, left{}, total{};  // cooldown of an item, in seconds
    void fields(auto& io) {
        io(shortcut.type, slot, shortcut.id);
        if (shortcut.type == Shortcut::ITEM)
            io.skip(4)(group, left, total).skip(4);
        else if (shortcut.type == Shortcut::SKILL)
            io(shortcut.level).skip(5);
        else
            io.skip(4);
    }
};
struct ShortcutList {
    static constexpr Op op{0x45};
    std::vector<ShortcutSlot> slots;  // all that are taken
    void fields(auto& io) { io.list(slots, Width::d); }
};
struct ShortcutRegistered {
    static constexpr Op op{0x44};
    std::optional<ShortcutSlot> slot;  // without it the packet means nothing
    void fields(auto& io) { io(slot); }
};

// All of them. Answers a `PingRequest`, too.
struct SkillCooldowns {
    static constexpr Op op{0xC1};
    struct Skill {
        std::int32_t id{}, level{}, total{}, left{};  // seconds
        void fields(auto& io) { io(id, level, total, left); }
    };
    std::optional<std::int32_t> count;  // another one than there are skills: a damaged packet
    std::vector<Skill> skills;
    void fields(auto& io) { io(count).elements(skills, count.value_or(0)); }
};
struct ItemCooldown {
    static constexpr Op op{0xFE, 0x49};
    std::int32_t item{}, group{}, left{}, total{};  // seconds; the group shares it
    void fields(auto& io) { io(item, group, left, total); }
};

// --- from the client ---

struct ShortcutRegister {
    static constexpr Op op{0x33};
    std::int32_t type{}, slot{}, id{};
    std::int32_t form = 1;
    void fields(auto& io) { io(type, slot, id, form); }
};
struct ShortcutDelete {
    static constexpr Op op{0x35};
    std::int32_t slot{};
    void fields(auto& io) { io(slot); }
};

}  // namespace kv
