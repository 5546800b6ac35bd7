#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/node.h"
#include "engine/ui/phrase.h"
#include "faces/skills.h"
#include "net/world_messages.h"

namespace kv {

class Orders;
class Shortcuts;
struct Actor;

// What players write behind a slash, in the chat or in a macro.
class SlashCommands : public Node {
public:
    SlashCommands(const Shortcuts& shortcuts, Orders& orders)
        : shortcuts_(shortcuts), orders_(orders) {}

    bool carry_out(const std::string& line);  // "/sit"; false: there is no such command
    // "/useskill Bolt": what it casts, if the player has that skill.
    std::optional<SkillRequest> skill_of(const std::string& line) const;
    void use_slot(std::int64_t slot, const std::string& line);  // of the shortcuts; "/useshortcut"
    void tell(const Phrase& text) const;                        // the player, and the log

private:
    struct Line {
        std::string whole;
        std::string word, rest;  // the word in small letters, without the slash
    };
    struct Special;
    static const Special* special(std::string_view word);  // null: it is no such one

    void attack_standing();
    void use_skill(const Line& line);
    void use_shortcut(const Line& line);
    const Actor& me() const;
    void send(const auto& message) const;

    const Shortcuts& shortcuts_;
    Orders& orders_;
};

// How the line that stands for it wants it cast: "/useskillforce", "/useskillstand".
SkillRequest cast_request(std::int32_t skill, const std::string& line);

// The one with this word in the game's table, in small letters; -1: none.
std::int32_t action_of_word(const Node& from, const std::string& word);

std::vector<SkillEntry> active_skills(const Node& from);  // that the player can cast

}  // namespace kv
