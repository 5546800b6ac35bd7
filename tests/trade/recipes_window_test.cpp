/*
 * Drives the recipe window through a whole craft: the book arrives, a recipe is chosen, materials
 * and mana are weighed, a request goes out and the answer is counted. The fixture writes two
 * recipes, fills the bag and opens the window, which asks for its book. The tests then speak for
 * the server through answer() and set_mana(), while advance() lets waiting times run out.
 */
#include "trade/recipes_window.h"

#include <gmock/gmock.h>

#include "engine/ui/scroll_area.h"
#include "items/inventory_window.h"
#include "kit/bag_messages.h"
#include "net/world_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::StartsWith;

constexpr std::int32_t STEM = 11, THREAD = 12, SWORD = 1, ARROW = 17, COST = 40;

struct Recipes : WindowTest<RecipesWindow, InventoryWindow> {
    Recipes() {
        files.write("data/items.json", R"({"1": {"name": "Короткий меч", "type": "weapon"},
            "17": {"name": "Стрела", "type": "etc"}, "11": {"name": "Стебель", "type": "etc"},
            "12": {"name": "Нить", "type": "etc"}, "21": {"name": "Рецепт: меч", "type": "etc"},
            "22": {"name": "Рецепт: стрела", "type": "etc"}})");
        // Recipe 1 makes the sword from 3 stems and 2 threads, recipe 2 makes arrows from 90
        // stems; the fourth number of each is the mana, 40.
        files.write("data/recipes.json", R"({"1": [21, 1, 1, 40, 60, 1, 2, [[11, 3], [12, 2]]],
            "2": [22, 17, 500, 40, 100, 1, 1, [[11, 90]]]})");
        // Enough for one sword, as 3 threads allow 3 / 2 = 1, and for no arrows.
        own(10, 3);
        set_mana(100);
        window().open();
    }
    void own(std::int32_t stems, std::int32_t threads) {
        // The third stack is worn and must not count as material, though it is the same item as
        // the second.
        say(ItemList{{{.obj = 1, .id = STEM, .count = stems, .type2 = 5},
                      {.obj = 2, .id = THREAD, .count = threads, .type2 = 5},
                      {.obj = 3, .id = THREAD, .count = 7, .type2 = 5, .equipped = true}}});
        frame();
    }
    void set_mana(std::int32_t mana) {
        say(StatusUpdate{1, {{StatusUpdate::MP, mana}, {StatusUpdate::MAX_MP, 100}}});
        frame();
    }
    void show_book(std::vector<RecipeBook::Entry> recipes = {{1}, {2}}) {
        say(RecipeBook{RecipeKind::common, 100, std::move(recipes)});
        frame();
    }
    // A result of 1 is a success, 0 a failure, and -1 no result, after which the window goes on
    // waiting.
    void answer(std::int32_t result, std::int32_t mana = 100) {
        say(CraftAnswer{1, mana, 100, result});
        frame();
    }
    // Reading takes the requests out, so each call counts those since the last one.
    std::size_t asked() { return heard<CraftRequest>().size(); }
    bool can(std::string_view text) { return !button(text)->disabled(); }

    WorldFiles files{TestSession::files};
};

TEST_F(Recipes, another_one_is_shown_from_its_top) {
    show_book();
    auto& details = *find_label(tree.root(), "Нить")->ancestor<ScrollArea>();
    // Makes the details taller than their area; otherwise there would be nothing to scroll.
    details.child<Column>()->set_min_size({0, 3000});  // as if it took much
    frame();
    details.scroll_to({0, 20});
    ASSERT_EQ(details.offset().y, 20);
    tap(*find_label(tree.root(), "Стрела"));
    frame();
    EXPECT_EQ(details.offset().y, 0);
}

TEST_F(Recipes, one_press_makes_one_thing) {
    EXPECT_EQ(heard<RecipeBookRequest>().at(0).kind, RecipeKind::common);
    EXPECT_FALSE(can("Создать")) << "there is no book yet";
    show_book();
    EXPECT_THAT(shown(), Contains("Рецептов: 2, можно создать: 1"));
    press("Создать");
    EXPECT_FALSE(can("Создать")) << "until the answer";
    EXPECT_EQ(asked(), 1);
    answer(-1);
    EXPECT_FALSE(can("Создать")) << "that was no result";
    answer(1);
    EXPECT_THAT(shown(), Contains("Создано: Короткий меч"));
    press("Создать");
    // No answer in just over four seconds counts as a refusal and frees the button.
    advance(4100);
    EXPECT_THAT(shown(), Contains("Сервер отказал (см. сообщения в чате)."));
    EXPECT_TRUE(can("Создать"));
}

TEST_F(Recipes, a_book_that_comes_after_the_window_has_been_closed_leaves_it_closed) {
    press("Гномьи");
    window().close();
    show_book();
    EXPECT_FALSE(window().is_open());
    show_book();
    EXPECT_FALSE(window().is_open()) << "told again";
}

TEST_F(Recipes, a_book_that_never_came_keeps_no_later_one_away) {
    // The book asked for by the fixture has not come when the first round closes the window. That
    // must not make the window ignore the one that comes after it is open again.
    for (int time = 0; time < 2; ++time) {
        window().close();
        window().show_recipe(1);
        show_book();
        EXPECT_TRUE(window().is_open());
    }
}

TEST_F(Recipes, what_is_missing_is_named) {
    show_book({{2}});
    EXPECT_THAT(shown(), Contains("Не хватает материалов: Стебель (10 / 90)"));
    EXPECT_FALSE(can("Создать"));
    own(90, 0);
    EXPECT_THAT(shown(), Contains("Рецептов: 1, можно создать: 1"));
    EXPECT_TRUE(can("Создать"));
    set_mana(COST - 1);
    EXPECT_THAT(shown(), Contains("Не хватает MP"));
    EXPECT_FALSE(can("Создать"));
    show_book({});
    EXPECT_THAT(shown(), Contains("Выберите рецепт слева."));
    EXPECT_FALSE(can("Создать N"));
}

TEST_F(Recipes, a_series_goes_on_as_far_as_it_can) {
    // 30 stems would do for 10 swords but 8 threads for 4, and the scarcer material decides. With
    // the 7 worn threads it would be 7.
    own(30, 8);
    show_book();
    press("Создать N");
    EXPECT_THAT(shown(), Contains("Создать несколько\nКороткий меч (материалов хватит на 4)"));
    fill_in(0, "3");
    press("Создать");
    EXPECT_EQ(asked(), 1);
    EXPECT_FALSE(can("Создать"));

    answer(1, COST - 1);
    // News of HP alone must not set the series going again, as 39 mana is still one short.
    say(StatusUpdate{1, {{StatusUpdate::HP, 70}}});
    advance(200);
    EXPECT_EQ(asked(), 0);
    tap(*find_label(tree.root(), "Стрела"));
    EXPECT_THAT(shown(), Contains(StartsWith("Ждём восстановления MP (39 / 40).")));
    EXPECT_NE(button("Стоп"), nullptr);
    set_mana(COST);
    EXPECT_EQ(asked(), 1);

    say(MessageNumber{960});
    // A failure uses up one of the three tries, and the series goes on.
    answer(0);
    EXPECT_THAT(shown(), Contains("Попыток 2 из 3, создано 1, неудач 1."));
    advance(200);
    EXPECT_EQ(asked(), 1);
    answer(1);
    EXPECT_THAT(shown(), Contains("Готово. Попыток 3 из 3, создано 2, неудач 1."));
    advance(7000);
    EXPECT_EQ(asked(), 0);
}

TEST_F(Recipes, a_book_opens_by_itself_and_a_lost_recipe_is_left) {
    show_book();
    window().close();
    // By then the closing is long past and a book opens the window; right after closing, as tested
    // above, it stays closed.
    advance(11'000);
    show_book();
    EXPECT_TRUE(window().is_open());
    press("Удалить");
    press("Удалить");
    EXPECT_EQ(heard<RecipeRemoval>().at(0).recipe, 1);
    // Throws away earlier requests, so the one read below was caused by the loss of recipe 1.
    heard<RecipeRequest>();
    show_book({{2}});
    EXPECT_EQ(heard<RecipeRequest>().at(0).recipe, 2);
}

TEST_F(Recipes, look_like_this) {
    std::vector<RecipeBook::Entry> many;
    for (int i = 1; i <= 30; ++i) many.push_back({i});
    picture("recipes_waiting");
    show_book(many);
    picture("recipes");
    // Just recipes 1 and 2 are in the file; the others count as entries but not as something that
    // can be made.
    EXPECT_THAT(shown(), Contains("Рецептов: 30, можно создать: 1"));
    show_book({});
    picture("recipes_empty");
    EXPECT_THAT(shown(), Contains(StartsWith("В книге нет рецептов.")));
}

}  // namespace
}  // namespace kv
