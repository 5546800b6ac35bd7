#pragma once

#include <string>

#include "engine/base/flow.h"
#include "engine/base/geometry.h"

namespace kv {

struct Actor;
class World;

// What the log says of a picture.
inline constexpr const char *LOOK_SHOT = "look test: shot ", *SAVED = "screenshot saved: ";

// Photographs that take the camera from the player, whose character stands still until
// `world.walker.set_updating(true)`.
Flow shoot_from(World& world, Vec3 eye, Vec3 target, std::string path, std::string lead);
// From before him, or from his side.
enum class From { front, side };
Flow shoot_node(World& world, Ref<Actor> who, std::string path, float distance,
                From from = From::front);

}  // namespace kv
