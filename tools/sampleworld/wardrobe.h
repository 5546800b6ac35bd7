#pragma once

#include <array>
#include <filesystem>
#include <string_view>
#include <vector>

#include "engine/base/colour.h"

// What people wear and hold, and the index that leads from items to it.
namespace kv::sample {

class Sculpture;

// What things of a grade are made of.
struct GradeLook {
    const char* name;
    Colour metal, trim, grip, gem, cloth;
};
extern const std::array<GradeLook, 8> GRADE_LOOKS;

struct WeaponKind {
    std::string_view icon;  // of its items
    const char* stance;     // how it is held
    void (*shape)(Sculpture& shape, const GradeLook& look);
    int hands = 1;  // 2: one in each; -1: in the left one
};
extern const std::vector<WeaponKind> WEAPON_KINDS;

enum HatShape : std::uint8_t { HELM, HOOD, CAP, CIRCLET };
void add_hat(Sculpture& shape, HatShape hat, const GradeLook& look);  // on a human's head

void write_wardrobe(const std::filesystem::path& folder);

}  // namespace kv::sample
