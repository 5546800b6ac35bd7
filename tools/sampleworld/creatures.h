#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/value.h"
#include "sampleworld/glb.h"

// Everybody but the players.
namespace kv::sample {

struct Creature {
    std::string name;  // of its model, without "npc_"
    Model model;
};
std::vector<Creature> animals();
std::vector<Creature> people_and_monsters();

// Their models, and the indexes that lead from the numbers of NPCs and mounts to them.
void write_creatures(const std::filesystem::path& folder);

}  // namespace kv::sample
