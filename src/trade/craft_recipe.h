#pragma once

#include <string>
#include <vector>

#include "engine/ui/phrase.h"

namespace kv {

class Node;

// What the data tables know of a recipe.
struct CraftRecipe {
    struct Material {
        std::int32_t item{};
        std::int64_t count{};
    };
    bool known = false;
    std::int32_t scroll{}, product{};  // kinds of items
    std::int64_t count{};              // of products
    std::int32_t mana{}, chance = 100, level{};
    std::int32_t book{};
    std::vector<Material> materials;

    std::int32_t shown_item() const { return product ? product : scroll; }
};
CraftRecipe craft_recipe(const Node& from, std::int32_t recipe);

// How often the player's things allow it.
std::int64_t most_crafts(const Node& from, const CraftRecipe& recipe);
bool has_materials(const Node& from, const CraftRecipe& recipe);
std::string missing_materials(const Node& from, const CraftRecipe& recipe);  // for the player

// What it gives, with a note below, and a line for each thing that it takes.
void add_product(Node& list, const CraftRecipe& recipe, Phrase note);
void add_materials(Node& list, const CraftRecipe& recipe);

}  // namespace kv
