#pragma once

#include <cstdint>

namespace kv {

// Module "68_recipes".
struct RecipesFace {
    virtual void show_recipe(std::int32_t recipe) = 0;  // in its book

protected:
    ~RecipesFace() = default;
};

}  // namespace kv
