#pragma once

#include <span>
#include <string>

#include "core/test_hooks.h"
#include "engine/base/flow.h"
#include "engine/base/geometry.h"

namespace kv {

class Packet;
class World;
struct Actor;

struct WorldTest {
    Hook hook;
    Flow (*run)(Node& root, std::string value);
};

// Those whose hooks are set, as soon as the world has its interface.
void run_world_tests(Node& root, std::span<const WorldTest> tests);

void feed(const Node& node, const Packet& packet);  // as if the server had said it
void close_dialog(const Node& node);                // with an NPC: it would cover the picture

// The camera, past the player's character; `aside`: how far around him, in radians.
void look_at(const World& world, Vec3 place, float pitch, float distance, float aside = 0);
std::string clip_of(const Actor& actor);  // the last that he has begun; "-" without one

}  // namespace kv
