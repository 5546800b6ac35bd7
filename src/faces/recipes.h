/*
 * Lets other modules have a recipe shown to the player by its number.
 */
#pragma once

#include <cstdint>
#include <string_view>

namespace kv {

struct RecipesFace {
    static constexpr std::string_view MODULE = "68_recipes";

    virtual void show_recipe(std::int32_t recipe) = 0;  // in its book

protected:
    ~RecipesFace() = default;
};

}  // namespace kv
