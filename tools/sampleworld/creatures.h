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

Value::Map npc_index();     // from the numbers of NPCs to their models
double height_of(int npc);  // of beasts and people, in hundredths of a scene unit

// Their models and indexes.
void write_creatures(const std::filesystem::path& folder);

}  // namespace kv::sample
