#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/base/colour.h"
#include "engine/base/node.h"

namespace kv {

struct UserInfo;

// What the program may use up for the player.
struct Supply {
    const char* id;  // in the settings
    const char *title, *name;
    Colour colour;
    std::vector<std::int32_t> items;  // the best first

    struct Gauge {
        std::int32_t UserInfo::*now;
        std::int32_t UserInfo::*full;
    };
    Gauge gauge = {};  // that potions fill; none for shots
    int pause_ms = 0;  // between two potions

    bool is_potion() const { return pause_ms > 0; }
    bool is_for_weapon = false;  // better of the weapon's own grade
};
extern const std::array<Supply, 7> SUPPLIES;

const Supply* supply_of(std::int32_t item);  // null: it is none

// Which of them the player wants to be used.
class SupplyChoice : public Node {
public:
    std::int32_t item(const Supply& supply) const;    // 0: he has none of them
    std::int32_t wanted(const Supply& supply) const;  // 0: the best one
    void want(const Supply& supply, std::int32_t item);
    std::string weapon_grade() const;  // of the worn one

    void ready() override;

private:
    std::string owner_;  // of the settings
    std::map<const Supply*, std::int32_t> wanted_;
};

}  // namespace kv
