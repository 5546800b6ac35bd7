/*
 * Shows the player's recipe book by kind and lets him make things from it, once or in a series,
 * and remove recipes. The server keeps the book: `ask_for` requests one kind, and `take_book`
 * replaces the ids in `recipes_` with the answer, redraws the list and settles the choice.
 * `chosen_` changes in `choose` alone, which also asks for fresh data on the recipe and redraws
 * the details. Changes in crafting and of the language arrive through `renew_`.
 */
#include "trade/recipes_window.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/text.h"
#include "faces/item.h"
#include "kit/deed_button.h"
#include "kit/forms.h"
#include "kit/items.h"
#include "net/net.h"
#include "world/own_character.h"

namespace kv {

RecipesWindow::RecipesWindow()
    : WindowModule("Книга рецептов", GameWindow::Size::screen), crafting_(make<Crafting>()) {
    mana_ = &window.bar.head.make<Label>("", 18, DIM);
    // The index of a tab is the value of its `RecipeKind`, 0 for dwarven and 1 for common, so the
    // names must keep the order of the enum.
    tabs_ = &window.body.make<Tabs>(std::vector<std::string>{"Гномьи", "Общие"},
                                    [this](int kind) { ask_for(RecipeKind{kind}); });
    auto& columns = expand(window.body.make<Row>(16), 1, 1);
    auto& left = expand(columns.make<Column>(), 1, 1);
    count_ = &left.make<Label>("", 18, DIM);
    list_ = &left.make<List>(
        "В книге нет рецептов. Рецепт добавляется использованием его свитка из инвентаря.");
    auto& right = expand(columns.make<Column>(), 1, 1);
    details_ = &right.make<List>("Выберите рецепт слева.", 6.0f);
    status_ = &right.make<Paragraph>("", 18, DIM);
    auto& buttons = right.make<Row>(10, Align::end);
    const auto add = [&buttons](const char* text, std::function<void()> press) {
        return &buttons.make<DeedButton>(text, std::move(press), Vec2(150, 60));
    };
    remove_ = add("Удалить", [this] { ask_to_remove(); });
    several_ = add("Создать N", [this] { switch_series(); });
    make_ = add("Создать", [this] { crafting_.make_one(chosen_); });
}

void RecipesWindow::ready() {
    register_window("recipes");
    service<Net>().on(*this, &RecipesWindow::take_book);
    crafting_.told.connect(*this, &RecipesWindow::say);
    crafting_.changed.connect(*this, [this] { renew_(); });
    service<I18n>().changed.connect(*this, [this] {
        // A new language leaves the materials as they were, so `renew` would find equal marks and
        // keep the old rows. Emptied marks differ from those of a book with recipes, which makes
        // it draw the rows again.
        possible_.clear();
        renew_();
    });
}

void RecipesWindow::open() {
    constexpr std::int32_t DWARF = 4;
    WindowModule::open();
    const bool dwarf = service<Net>().me.race == DWARF;
    // `kind_` is empty until a kind has been shown, so the race decides at first: a dwarf starts
    // with the dwarven book, others with the common one. Later the kind shown last comes back.
    ask_for(kind_.value_or(dwarf ? RecipeKind::dwarven : RecipeKind::common));
    show_details();
}

void RecipesWindow::close() {
    // A series must not go on without its window, so it is stopped before the window closes.
    crafting_.stop("Окно закрыто - создание остановлено.");
    WindowModule::close();
}

void RecipesWindow::show_recipe(std::int32_t recipe) {
    const CraftRecipe found = craft_recipe(*this, recipe);
    // A known recipe names its book, and the window opens when that book arrives. An unknown one
    // has no kind to ask for, so the window opens with the usual one. The choice is made before
    // the answer, and `take_book` keeps it if the recipe is in that book.
    if (found.known)
        ask_for(RecipeKind{found.book});
    else if (!is_open())
        open();
    choose(recipe);
}

// --- the book ---

void RecipesWindow::show_kind(RecipeKind kind) {
    kind_ = kind;
    tabs_->tab(kind == RecipeKind::dwarven ? 0 : 1).set_on(true);
}

void RecipesWindow::ask_for(RecipeKind kind) {
    show_kind(kind);
    awaited_.ask();
    service<Net>().send(RecipeBookRequest{kind});
}

void RecipesWindow::take_book(const RecipeBook& book) {
    show_kind(book.kind);
    recipes_.clear();
    for (const auto& entry : book.recipes) recipes_.push_back(entry.recipe);
    // `take` stands first so that it runs for each book, even when the window is open already. The
    // base `open` is called because the own one would request the book again.
    if (awaited_.take() && !is_open()) WindowModule::open();
    show_list();
    // The chosen recipe may be missing after a removal or a change of kind. Then the first one is
    // taken: with 7 chosen and a book of 3 and 5, it is 3. An empty book gives 0, which stands for
    // no choice.
    const bool still_there = std::ranges::count(recipes_, chosen_) > 0;
    choose(still_there ? chosen_ : recipes_.empty() ? 0 : recipes_[0]);
}

void RecipesWindow::choose(std::int32_t recipe) {
    // `exchange` stores the new id and returns the old one. Choosing the same recipe again, as a
    // refreshed book does, therefore keeps the last message and the scroll position.
    if (std::exchange(chosen_, recipe) != recipe) {
        said_ = false;
        details_->scroll_to({0, 0});
    }
    if (recipe != 0) service<Net>().send(RecipeRequest{recipe});
    // `show_list` gives the ids to the list in the order of `recipes_`, so one index serves both.
    // The cast relies on `add_row` putting nothing but `ItemRow` there.
    for (std::size_t i = 0; i < list_->rows.children().size() && i < recipes_.size(); ++i)
        static_cast<Button&>(*list_->rows.children()[i]).set_on(recipes_[i] == chosen_);
    show_details();
}

void RecipesWindow::renew() {
    if (!is_open()) return;
    std::vector<bool> possible;
    for (const std::int32_t id : recipes_)
        possible.push_back(has_materials(*this, craft_recipe(*this, id)));
    // The list is rebuilt only when some recipe has become possible or impossible. The details are
    // redrawn in either case, since MP can change while the materials do not.
    if (possible != possible_) show_list();
    show_details();
}

void RecipesWindow::show_list() {
    possible_.clear();
    for (const std::int32_t id : recipes_)
        possible_.push_back(has_materials(*this, craft_recipe(*this, id)));
    count_->set_text("Рецептов: %d, можно создать: %d", recipes_.size(),
                     std::ranges::count(possible_, true));
    // The marks are copied into the callback, so they stay matched to the ids passed with them
    // even if `possible_` changes later.
    list_->renew(recipes_, [this, possible = possible_](std::int32_t id, std::size_t i) {
        add_row(id, possible[i]);
    });
}

void RecipesWindow::add_row(std::int32_t id, bool possible) {
    const CraftRecipe recipe = craft_recipe(*this, id);
    ItemRow::Line line{.id = recipe.shown_item(),
                       .note = {"рецепт #%d", id},
                       .note_colour = possible ? GOOD : DIM};
    if (recipe.known)
        line.note = {"Ур. %d · MP %d · %d%%", recipe.level, recipe.mana, recipe.chance};
    if (recipe.count > 1) line.right = as_is("x" + group_digits(recipe.count));
    list_->rows.make<ItemRow>(std::move(line), [this, id] { choose(id); }).set_on(id == chosen_);
}

// --- the chosen recipe ---

void RecipesWindow::show_details() {
    const CraftRecipe recipe = craft_recipe(*this, chosen_);
    const UserInfo& own = service<OwnCharacter>().info;
    if (own.max_mp > 0)
        mana_->set_text("MP %d / %d", own.mp, own.max_mp);
    else
        mana_->set_text("MP %d", own.mp);
    show_buttons(recipe);
    // The comparison serves as a count: one copy of the recipe if something is chosen, none for 0,
    // and then the list has only its hint to show.
    details_->renew(std::vector(chosen_ != 0, recipe),
                    [this](const CraftRecipe& chosen) { show_facts(chosen); });
    if (said_ || crafting_.in_series()) return;  // which tells how it goes
    // Nothing can be called missing for a recipe without data, so it passes here. For the others,
    // missing materials are told before missing MP.
    const bool owned = !recipe.known || has_materials(*this, recipe);
    const bool can = owned && crafting_.has_mana_for(recipe);
    status_->set_colour(BAD);
    status_->set_text(can     ? Phrase()
                      : owned ? Phrase("Не хватает MP")
                              : as_is(missing_materials(*this, recipe)));
}

void RecipesWindow::show_facts(const CraftRecipe& recipe) {
    Column& rows = details_->rows;
    if (!recipe.known) {
        rows.make<Paragraph>(Phrase("Нет данных о рецепте #%d.", chosen_), 18, BAD);
        return;
    }
    add_product(rows, recipe, as_is(item_name(*this, recipe.scroll)));
    auto& facts = rows.make<Grid>(2, Vec2(24, 4));
    const auto add = [&facts](const char* name, Phrase value, Colour colour) {
        facts.make<Label>(name, 18, DIM);
        facts.make<Label>(std::move(value), 18, colour);
    };
    add("Уровень создания", as_is(std::to_string(recipe.level)), TEXT);
    Phrase cost = as_is(std::to_string(recipe.mana));
    // While the greatest MP is 0, the player's own numbers are left out and the cost stands alone.
    if (const UserInfo& own = service<OwnCharacter>().info; own.max_mp > 0)
        cost = {"%d  (у вас %d / %d)", recipe.mana, own.mp, own.max_mp};
    add("Расход MP", std::move(cost), crafting_.has_mana_for(recipe) ? TEXT : BAD);
    add("Шанс успеха", as_is(std::to_string(recipe.chance) + "%"),
        recipe.chance >= 100 ? GOOD : TEXT);
    add_materials(rows, recipe);
}

// During a series the middle button becomes the way to stop it and stays enabled, while the other
// two are locked. Otherwise a series needs materials and idle crafting, and a single make also
// needs the MP.
void RecipesWindow::show_buttons(const CraftRecipe& recipe) {
    const bool series = crafting_.in_series(), busy = series || crafting_.busy();
    const bool owned = has_materials(*this, recipe);
    remove_->set_disabled(chosen_ == 0 || series);
    make_->set_disabled(busy || !owned || !crafting_.has_mana_for(recipe));
    several_->set_text(series ? "Стоп" : "Создать N");
    several_->set_disabled(!series && (busy || !owned));
}

void RecipesWindow::say(const Phrase& text, Colour colour) {
    // This keeps `show_details` from writing over the message until another recipe is chosen.
    said_ = true;
    status_->set_text(text);
    status_->set_colour(colour);
}

// --- the player's wishes ---

void RecipesWindow::switch_series() {
    if (crafting_.in_series()) return crafting_.stop("Остановлено.");
    const CraftRecipe recipe = craft_recipe(*this, chosen_);
    const std::int64_t most = most_crafts(*this, recipe);
    if (most == 0) return say("Не хватает материалов", BAD);
    const auto& i18n = service<I18n>();
    const std::string title = i18n.t("Создать несколько") + "\n" +
                              i18n.t("%s (материалов хватит на %s)",
                                     item_name(*this, recipe.product), group_digits(most));
    // The largest number is also the one filled in. The player may choose another recipe before he
    // answers, and the number was reckoned for this one, so the answer counts only if the choice
    // is the same.
    number_form(
        *this, as_is(title), {{"Кол-во", most, most}},
        [this, id = chosen_](const auto& numbers) {
            if (id == chosen_) crafting_.make_series(id, numbers[0]);
        },
        "Создать");
}

void RecipesWindow::ask_to_remove() {
    const CraftRecipe recipe = craft_recipe(*this, chosen_);
    const auto& i18n = service<I18n>();
    const std::string name =
        recipe.known ? item_name(*this, recipe.scroll) : i18n.t("рецепт #%d", chosen_);
    ask_yes_no(*this,
               {.text = as_is(i18n.t("Удалить из книги «%s»?", name) + "\n" +
                              i18n.t("Рецепт будет потерян.")),
                .yes = "Удалить",
                .no = "Отмена"},
               [this, id = chosen_](bool yes) {
                   if (!yes) return;
                   // The id is from the moment of the question, so the recipe named there is the
                   // one removed. The row stays until the next book, which finds the choice 0 and
                   // takes its first recipe.
                   choose(0);
                   service<Net>().send(RecipeRemoval{id});
               });
}

}  // namespace kv
