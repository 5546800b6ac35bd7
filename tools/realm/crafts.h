#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "trade/recipe_messages.h"

namespace kv::realm {

class World;
struct Actor;

// What a recipe takes and gives, by its number from 1 on.
struct Craft {
    std::int32_t scroll, product;  // kinds of items
    std::int32_t count, mana, chance, book;
    std::vector<std::pair<std::int32_t, std::int64_t>> materials;
};
const Craft* craft_of(std::int32_t recipe);  // null: there is none
std::vector<std::int32_t> learned(Actor& player, RecipeKind book);

// From the owner's things, with the maker's mana. Whether it has come out well; none: it can't be
// tried.
std::optional<bool> make(World& world, Actor& maker, Actor& owner, std::int32_t recipe);

}  // namespace kv::realm
