#pragma once

#include <array>
#include <vector>

#include "engine/base/geometry.h"
#include "faces/item.h"

namespace kv {

// Where on the body things are worn.
enum class BodyPlace : std::uint8_t {
    hair,
    head,
    hair2,
    gloves,
    chest,
    feet,
    back,
    legs,
    belt,
    rhand,
    lhand,
    lear,
    rear,
    under,
    lfinger,
    rfinger,
    neck,
    brooch,
    rbracelet,
    lbracelet,
    COUNT
};

struct PlaceForm {
    const char* key;  // of its picture
    Vec2 at;          // of its cell, in the panel
    const char* label;
};
const PlaceForm& form(BodyPlace place);

struct Worn {
    const ItemRecord* item = nullptr;
    bool covered = false;  // by something that is worn in another place, as a shield by a bow
};
struct WornItemsByPlace {
    std::array<Worn, static_cast<std::size_t>(BodyPlace::COUNT)> places;
    std::vector<const ItemRecord*> deco;  // what has no place of its own

    const Worn& at(BodyPlace place) const { return places[static_cast<std::size_t>(place)]; }
};

// `paperdoll`: the objects in the character's places, as the server counts them; it tells left from
// right. Zeros while it is unknown.
WornItemsByPlace worn_by_place(const Items& items, const std::array<std::int32_t, 17>& paperdoll);

}  // namespace kv
