#pragma once

#include <functional>

namespace kv {

class Module;

// Invites people, shares out what is found, and leaves the party again.
void open_party_dialog(Module& from, std::function<void()> open_refusals);

}  // namespace kv
