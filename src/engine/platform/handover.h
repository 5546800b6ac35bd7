#pragma once

#include <string>
#include <string_view>

namespace kv {

// What a run of the program leaves to the next one, which `Environment::start_again` puts in its
// place. Nobody else can read it, and it never lies on the disk.
void hand_over(std::string_view text);

// What the run before this one has left, once. Before any thread starts.
std::string handed_over();

}  // namespace kv
