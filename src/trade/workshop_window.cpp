/*
 * Shows another player's workshop on two pages, the list of what he makes and the details of one
 * recipe, and orders that recipe from the server. choose() switches the pages: a line whose recipe
 * is 0 means the list. The details are rebuilt as a whole by show_chosen() after an answer, a
 * change of the bag or of the language, or a timeout. waiting_ runs while an order is open and
 * keeps the button disabled.
 */
#include "trade/workshop_window.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "faces/item.h"
#include "kit/bag.h"
#include "kit/deed_button.h"
#include "kit/items.h"
#include "net/net.h"
#include "trade/craft_recipe.h"
#include "trade/player_name.h"
#include "trade/recipe_messages.h"

namespace kv {

WorkshopWindow::WorkshopWindow() : WindowModule("Мастерская") {
    window.set_min_size({780, 620});
    window.dock({1, 0}, {12, 12});
    // Both pages are built once and share the body; choose() leaves just one of them visible.
    all_ = &expand(window.body.make<Column>(), 1, 1);
    text_ = &all_->make<Paragraph>("", 18, DIM);
    list_ = &all_->make<List>("Пусто");
    money_ = &all_->make<Label>("", 18, DIM);

    one_ = &expand(window.body.make<Column>(), 1, 1);
    details_ = &one_->make<List>(Phrase(), 6.0f);
    auto& means = one_->make<Row>(24);
    own_money_ = &means.make<Label>("", 18, DIM);
    mana_ = &means.make<Label>("", 18, DIM);
    status_ = &one_->make<Paragraph>("", 18, DIM);
    auto& buttons = one_->make<Row>(10, Align::end);
    buttons.make<PushButton>(
        "Назад", [this] { choose({}); }, Vec2(160, 56));
    make_ = &buttons.make<DeedButton>(
        "Создать", [this] { make_it(); }, Vec2(180, 56));
}

void WorkshopWindow::ready() {
    auto& net = service<Net>();
    net.on(*this, &WorkshopWindow::take_workshop);
    net.on(*this, &WorkshopWindow::take_answer);
    net.packet.connect(*this, &WorkshopWindow::hear);
    service<Bag>().changed.connect(*this, [this] { show_chosen_(); });
    // Some texts are translated when they are built and then set with as_is, so a new language
    // needs them built again.
    service<I18n>().changed.connect(*this, [this] {
        show_means();
        show_chosen_();
    });
    if (auto* stores = module<StoresFace>(*this))
        stores->store_closed.connect(*this, &WorkshopWindow::take_closed);
}

// --- what the server says ---

void WorkshopWindow::hear(ByteView body) {
    if (is<SellingStore>(body) || is<BuyingStore>(body)) close();  // he looks into that one now
}

// The workshop is stored first because the list is filled from it. choose({}) then drops the
// recipe, message and wait of an earlier workshop.
void WorkshopWindow::take_workshop(const Workshop& workshop) {
    workshop_ = workshop;
    show_list();
    choose({});
    open();
}

void WorkshopWindow::take_answer(const WorkshopAnswer& answer) {
    // The mana is taken from each answer, even one that comes after the wait is over or for
    // another recipe; only the awaited one gets a message.
    workshop_.mana = answer.mana;
    workshop_.max_mana = answer.max_mana;
    log::print("[store] craft result recipe {}: {}", answer.recipe, answer.result);
    if (waiting_.running() && answer.recipe == chosen_.recipe) {
        // Stopped before the page is rebuilt, or the button would stay disabled.
        waiting_.stop();
        const std::string item = item_name(*this, craft_recipe(*this, answer.recipe).shown_item());
        // A negative result has no message of its own, so the status goes back to what is lacking,
        // if anything.
        if (answer.result < 0)
            say({}, DIM);
        else if (answer.result == CraftAnswer::MADE)
            say({"Создано: %s", item}, GOOD);
        else
            say({"Не удалось создать %s (см. сообщения в чате)", item}, BAD);
    }
    show_chosen_();
}

void WorkshopWindow::take_closed(std::int32_t owner) {
    if (owner == workshop_.owner) close();
}

// --- all that is made here ---

void WorkshopWindow::show_means() {
    const auto& i18n = service<I18n>();
    const auto* stores = module<StoresFace>(*this);
    const std::string sign = stores ? stores->store_text(workshop_.owner) : "";
    // The sign is put in front after t() has filled in the numbers, so a percent sign in it is not
    // read as a placeholder.
    text_->set_text(
        as_is((sign.empty() ? "" : sign + "\n") + i18n.t("MP мастера: %d / %d. Материалы - ваши.",
                                                         workshop_.mana, workshop_.max_mana)));
    money_->set_text("Кеста: %s", group_digits(workshop_.money));
}

void WorkshopWindow::show_list() {
    window.bar.title.set_text("Мастерская: %s", player_name(*this, workshop_.owner));
    list_->fill(workshop_.lines, [this](const Workshop::Line& line) {
        const CraftRecipe recipe = craft_recipe(*this, line.recipe);
        const Phrase terms("Цена: %s   MP %d   шанс %d%%", group_digits(line.price), recipe.mana,
                           recipe.chance);
        // Each row keeps its own copy of the line, so a click does not depend on workshop_.lines.
        list_->rows.make<ItemRow>(
            ItemRow::Line{.id = recipe.shown_item(), .note = terms, .right = as_is(">")},
            [this, line] { choose(line); });
    });
}

void WorkshopWindow::choose(const Workshop::Line& line) {
    chosen_ = line;
    // Leaving a recipe ends the wait, so the answer to its order is no longer announced.
    waiting_.stop();
    say({}, DIM);
    all_->set_visible(line.recipe == 0);
    one_->set_visible(line.recipe != 0);
    details_->scroll_to({0, 0});
    // The list page shows mana and money that may have changed while a recipe was open.
    show_means();
    show_chosen();
}

// --- one of them ---

void WorkshopWindow::show_chosen() {
    if (chosen_.recipe == 0) return;
    CraftRecipe recipe = craft_recipe(*this, chosen_.recipe);
    const Items& bag = inventory(*this);
    // Materials that are lacking come first, each group in the order of the recipe: if only the
    // second of three is short, the order is 2, 1, 3.
    std::ranges::stable_partition(recipe.materials, [&bag](const auto& material) {
        return count_owned(bag, material.item) < material.count;
    });
    details_->clear();
    const Phrase terms("Цена: %s   MP %d   шанс %d%%", group_digits(chosen_.price), recipe.mana,
                       recipe.chance);
    add_product(details_->rows, recipe, terms);
    add_materials(details_->rows, recipe);

    workshop_.money = saturated<std::int32_t>(count_owned(bag, MONEY));
    const bool pays = workshop_.money >= chosen_.price, mana = workshop_.mana >= recipe.mana;
    // An unknown recipe does not block the order, since its materials cannot be checked here.
    const bool materials = !recipe.known || has_materials(*this, recipe);
    own_money_->set_text("Ваша кеста: %s", group_digits(workshop_.money));
    own_money_->set_colour(pays ? DIM : BAD);
    mana_->set_text("MP мастера: %d / %d", workshop_.mana, workshop_.max_mana);
    mana_->set_colour(mana ? DIM : BAD);
    const bool can = materials && pays && mana;
    make_->set_disabled(waiting_.running() || !can);
    // A message from say() goes before everything. Otherwise the first lack is named, in the order
    // materials, money, MP; who lacks both money and MP reads only of the money.
    status_->set_text(!said_.empty() || can ? said_
                      : !materials          ? as_is(missing_materials(*this, recipe))
                      : !pays               ? "Не хватает vaded"
                                            : "Не хватает MP");
    status_->set_colour(said_.empty() ? BAD : said_colour_);
}

// Only stores the message; it appears with the next show_chosen().
void WorkshopWindow::say(Phrase text, Colour colour) {
    said_ = std::move(text);
    said_colour_ = colour;
}

// The wait must start before show_chosen(), which disables the button by it. If no answer comes in
// 5 seconds, the message is cleared and the button is judged anew.
void WorkshopWindow::make_it() {
    constexpr double LONGEST_WAIT = 5;
    if (waiting_.running() || chosen_.recipe == 0) return;
    service<Net>().send(WorkshopOrder{workshop_.owner, chosen_.recipe, chosen_.price});
    log::print("[store] craft recipe {}", chosen_.recipe);
    say("Создание...", DIM);
    waiting_ = after(LONGEST_WAIT, [this] {
        say({}, DIM);
        show_chosen_();
    });
    show_chosen();
}

}  // namespace kv
