#pragma once

#include <string>

#include "engine/base/flow.h"
#include "engine/base/geometry.h"

// The longer steps of a list that the program plays.
namespace kv {

class Node;
class World;

Flow save_shot(Node& from, const std::string& name);  // into a folder that is there already

// The surface of the water lies at that height, in server units; 0: where the world has it.
Flow walk_to_shore(World& world, int water);                           // the nearest one
Flow fish_along_shore(World& world, int water, int tries);             // until he fishes somewhere
Flow watch_fishing(World& world, double length, std::string picture);  // and does what suits

std::string server_text(Vec3 scene);   // a place, as the server counts
void tell_ground(const World& world);  // its heights around the player
void tell_state(const World& world);   // of the player, and who is near

}  // namespace kv
