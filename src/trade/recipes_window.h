#pragma once

#include "faces/recipes.h"
#include "kit/awaited.h"
#include "kit/window_module.h"
#include "trade/crafting.h"
#include "trade/recipe_messages.h"

namespace kv {

class List;
class Tabs;

// The recipes that the player has learned, and what he can make.
class RecipesWindow : public WindowModule, public RecipesFace {
public:
    RecipesWindow();
    void ready() override;
    void open() override;
    void close() override;
    void show_recipe(std::int32_t recipe) override;

private:
    void take_book(const RecipeBook& book);
    void show_kind(RecipeKind kind);
    void ask_for(RecipeKind kind);
    void choose(std::int32_t recipe);

    void renew();  // after a change of the bag, or of what the player can do
    void show_list();
    void add_row(std::int32_t id, bool possible);
    void show_details();
    void show_facts(const CraftRecipe& recipe);
    void show_buttons(const CraftRecipe& recipe);
    void say(const Phrase& text, Colour colour);

    void switch_series();
    void ask_to_remove();

    Crafting& crafting_;
    std::optional<RecipeKind> kind_;  // none until the player has opened the window
    std::vector<std::int32_t> recipes_;
    std::vector<bool> possible_;  // whether the player has the materials for each
    std::int32_t chosen_ = 0;
    Awaited awaited_{window};  // books
    bool said_ = false;        // else the line below says what is missing
    Coalesced renew_{*this, &RecipesWindow::renew};

    Label *mana_, *count_, *status_;
    Tabs* tabs_;
    List *list_, *details_;
    Button *remove_, *several_, *make_;
};

}  // namespace kv
