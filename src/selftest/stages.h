#pragma once

#include <string>
#include <vector>

#include "core/test_hooks.h"
#include "engine/base/flow.h"
#include "net/packet.h"

namespace kv {

class World;

// What the server is to say, and the end of the name of its picture.
struct Stage {
    const char* name;
    std::vector<Packet> said;
};
Flow shoot(World& world, std::string prefix, std::vector<Stage> stages);

void quit_if(const World& world, Hook hook);

}  // namespace kv
