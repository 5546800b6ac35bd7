#pragma once

#include <span>
#include <string>

#include "core/test_hooks.h"
#include "engine/base/flow.h"

namespace kv {

class Packet;

struct WorldTest {
    Hook hook;
    Flow (*run)(Node& root, std::string value);
};

// Those whose hooks are set, as soon as the world has its interface.
void run_world_tests(Node& root, std::span<const WorldTest> tests);

void feed(const Node& node, const Packet& packet);  // as if the server had said it

}  // namespace kv
