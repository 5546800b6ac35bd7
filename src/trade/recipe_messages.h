#pragma once

#include "net/fields.h"

// The player's recipes, and what he makes from them.
namespace kv {

enum class RecipeKind : std::int32_t { dwarven, common };

struct RecipeBook {
    static constexpr Op op{0xD6};
    struct Entry {
        std::int32_t recipe{};
        void fields(auto& io) { io(recipe).skip(4); }
    };
    RecipeKind kind{};
    std::int32_t mana{};  // of the player, which `OwnCharacter` knows
    std::vector<Entry> recipes;
    void fields(auto& io) { io(kind, mana).list(recipes, Width::d); }
};

struct CraftAnswer {
    static constexpr Op op{0xD7};
    static constexpr std::int32_t MADE = 1;  // 0: it has failed; below: nothing was to be made
    std::int32_t recipe{};
    std::int32_t mana{}, max_mana{};
    std::int32_t result{};
    void fields(auto& io) { io(recipe).skip(4)(mana, max_mana, result); }
};

// --- of the player ---

struct RecipeBookRequest {
    static constexpr Op op{0xAC};
    RecipeKind kind{};
    void fields(auto& io) { io(kind); }
};
struct RecipeRemoval {
    static constexpr Op op{0xAD};
    std::int32_t recipe{};
    void fields(auto& io) { io(recipe); }
};
struct RecipeRequest {  // for a `CraftAnswer` without a result
    static constexpr Op op{0xAE};
    std::int32_t recipe{};
    void fields(auto& io) { io(recipe); }
};
struct CraftRequest {
    static constexpr Op op{0xAF};
    std::int32_t recipe{};
    void fields(auto& io) { io(recipe); }
};

}  // namespace kv
