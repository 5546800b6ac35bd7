#pragma once

#include "kit/forms.h"

namespace kv {

// What another player asks for. It waits until all that others have asked is answered.
void ask_in_turn(Node& from, Question question, std::function<void(bool)> on_answer);

}  // namespace kv
