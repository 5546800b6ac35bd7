#pragma once

#include "net/fields.h"

// The player's macros, which the server keeps.
namespace kv {

struct MacroCommand {
    enum Type : std::uint8_t { SKILL = 1, ACTION, TEXT, SHORTCUT, ITEM, DELAY };
    std::uint8_t number{};  // from 1; the list's order counts
    std::uint8_t type{};    // the server may know more of them
    std::int32_t value{};   // the skill, action, page from 0, kind of item, or seconds
    std::uint8_t cell{};    // of the page, from 0
    std::string text;
    void fields(auto& io) { io(number, type, value, cell, text); }
};

struct Macro {
    std::int32_t id{};  // 0: a new one
    std::string name, desc;
    std::string acronym;  // drawn over its icon
    std::uint8_t icon{};
    std::vector<MacroCommand> commands;
    void fields(auto& io) {
        constexpr int MOST = 256;
        for (std::size_t i = 0; i < commands.size(); ++i)
            commands[i].number = static_cast<std::uint8_t>(i + 1);
        io(id, name, desc, acronym, icon).list(commands, Width::c, MOST);
    }
};

// A list comes as one message for each macro.
struct MacroNews {
    static constexpr Op op{0xE7};
    std::int32_t revision{};  // of the list: another one begins anew
    std::uint8_t count{};     // of all macros
    std::optional<Macro> macro;
    void fields(auto& io) {
        bool present = macro.has_value();
        io(revision).skip(1)(count, present);
        if (present) io(macro);
    }
};

// --- from the client ---

struct MacroSave {
    static constexpr Op op{0xC1};
    Macro macro;
    void fields(auto& io) { io(macro); }
};
struct MacroRemoval {
    static constexpr Op op{0xC2};
    std::int32_t id{};
    void fields(auto& io) { io(id); }
};

}  // namespace kv
