#pragma once

#include <string>

#include "engine/base/colour.h"
#include "engine/base/value.h"

// What the data tables tell of things. A record with the id 0 stands for a thing that they lack.
namespace kv {

struct ItemData {
    int id = 0;
    std::string name;
    std::string add_name;  // of a variant
    std::string desc, icon;
    std::string grade;  // "c", "s80"; "none" or "" without one
    std::string type;   // "weapon", "armor" or "etc"
    int weapon_type = 0, etc_type = 0;
    int slot = 0;  // where it is worn
    int weight = 0;
    Value::Map stats;
};

struct SkillData {
    int id = 0;
    std::string name, desc, icon;
    std::string operate = "active";  // or "passive" and others
    int mp = 0, hp = 0;
    int range = -1;
};

struct NpcData {
    int id = 0;
    std::string name, title;
    std::string title_colour;  // "#A9E89C"; "" for the usual one
    int race = 0;              // undead, beast and others, by the game's numbers
};

struct ActionData {
    int id = 0;
    std::string name, desc, icon;
    std::string cmd;   // typed in the chat after "/"
    int category = 0;  // 1 to 5: its tab
};

// A line for the chat, whose "$s1" and the like are still to be filled.
struct SystemMessage {
    std::string text;
    Colour colour;
};

}  // namespace kv
