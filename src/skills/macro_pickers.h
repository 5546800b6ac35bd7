#pragma once

#include <functional>

#include "skills/macro_messages.h"

namespace kv {

class Node;

// What a command does is chosen above the module that `from` belongs to. It begins with `old` where
// that says something.
void pick_command(Node& from, const MacroCommand& old, std::function<void(MacroCommand)> chosen);
void pick_macro_icon(Node& from, std::function<void(int)> chosen);

}  // namespace kv
