#pragma once

#include <string>

#include "engine/render/texture.h"

namespace kv {

class Node;
struct MacroCommand;

// What a command of a macro is called and how it looks; in the player's language.
std::string command_text(const Node& from, const MacroCommand& command);
TexturePtr command_icon(const Node& from, const MacroCommand& command);  // null: it has none

// "#12" where the table has no name for it.
std::string action_title(const Node& from, std::int32_t action);
std::string skill_title(const Node& from, std::int32_t skill, std::int32_t level);

}  // namespace kv
