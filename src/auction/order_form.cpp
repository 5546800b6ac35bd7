/*
 * Lets the player find an item by name or number, then enter enchant, count and unit price, and
 * places a purchase order after a question. A search only switches updating on; update() waits for
 * the item names and then fills the list, from which choose() sets item_. A change of item, count,
 * enchant or price ends in show_sum(), which rewrites the texts and refreshes the order button.
 * is_possible() decides both whether that button works and whether ask() goes on.
 */
#include "auction/order_form.h"

#include <fmt/format.h>
#include <algorithm>

#include "auction/auction_window.h"
#include "auction/price_texts.h"
#include "auction/sums.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "kit/fitting_area.h"
#include "kit/forms.h"
#include "kit/item_texts.h"
#include "kit/items.h"

namespace kv {
namespace {

// Limits both what can be typed and the name the form is opened with, which is cut to it.
constexpr std::size_t LONGEST_NAME = 40;

// "+10 Клинок" asks for an enchanted one.
int take_enchant(std::string& name) {
    // An index, not a count: the first place after the digits, or the end of the name. For "+10
    // Клинок" it is 3, where the space must be. Below 2 there is no digit after the plus, and
    // "+10" alone has no name behind it; in such cases the name stays whole and the result is 0.
    const std::size_t digits = std::min(name.find_first_not_of("0123456789", 1), name.size());
    if (!name.starts_with('+') || digits < 2 || digits >= name.size() || name[digits] != ' ')
        return 0;
    // The number has to be read before the next line cuts it out of the name.
    const auto enchant = saturated<std::uint16_t>(leading_int(name.substr(1)));
    name = text::trim(name.substr(digits));
    return enchant;
}

}  // namespace

void order_from_query(AuctionWindow& window) {
    OrderWish wish{.name = text::trim(window.query.text)};
    // The stricter of the two wins: a filter of 5 with "+10 Клинок" asks for 10. take_enchant also
    // shortens wish.name, so the form searches for "Клинок" alone.
    wish.enchant = std::max(saturated<int>(window.query.least_enchant), take_enchant(wish.name));
    window.open_sheet<OrderForm>(wish);
}

// The order of the steps matters. add_inputs makes price_, which the market box is bound to, and
// chosen_, which show_item fills. probe() needs market_, and show_sum() ends by setting the order
// button, so both come after these are made.
OrderForm::OrderForm(AuctionWindow& window, OrderWish wish)
    : AuctionSheet(window, "Новая заявка скупки"), item_(wish.item) {
    if (wish.name.empty() && item_ > 0) wish.name = window.service<GameData>().item(item_).name;
    auto& halves = body_.make<Row>(24);
    auto& left = expand(halves.make<Column>());
    auto& right = expand(halves.make<Column>());
    add_search(left, wish.name);
    add_inputs(right, wish.enchant);
    market_ = &left.make<MarketBox>(auction_, *price_);
    found_ = &left.make<FittingArea>(0.33f).make<Column>(4);
    make_order_button("order_new", [this] { ask(); });
    show_item();
    show_sum();
    probe();
    // Set only for the search that the form starts itself; show_found() clears it, so a name typed
    // later is not chosen just because it matches in full.
    named_ = !wish.name.empty();
    if (named_) search();
}

// --- which item ---

void OrderForm::add_search(Column& parent, const std::string& name) {
    auto& row = parent.make<Row>();
    name_ = &expand(row.make<TextField>("Название предмета"));
    name_->set_min_size({0, 56});
    name_->set_limit(LONGEST_NAME);
    name_->set_text(text::cut(name, LONGEST_NAME));
    name_->submitted.connect(*this, [this] { search(); });
    row.make<PushButton>("Найти", [this] { search(); });
}

void OrderForm::search() {
    found_->free_children();
    const std::string name = text::trim(name_->text());
    // A number may be a single digit, with or without "#": "7" and "#7" pass, a single letter does
    // not.
    const bool is_number = strict_int(name.substr(name.starts_with('#') ? 1 : 0)).has_value();
    if (text::length(name) < 2 && !is_number) {
        found_->make<Label>("Введите хотя бы 2 буквы названия", 17, BAD);
        return;
    }
    found_->make<Label>("Поиск...", 17, DIM);
    // The search itself is done in update(), once the names are ready.
    set_updating(true);
}

void OrderForm::update(double) {
    if (!window_.items.prepare()) return;
    // Switched off first, so that one search fills the list once.
    set_updating(false);
    show_found();
}

void OrderForm::show_found() {
    found_->free_children();
    // Read again from the field, since the text may have changed while the names were being
    // prepared.
    const std::string wanted = text::trim(name_->text());
    const auto items = window_.items.find(wanted);
    const bool named = std::exchange(named_, false);
    if (items.empty()) found_->make<Label>("Ничего не найдено", 17, DIM);
    // A lone hit is taken at once, unless it is the present item, which would only send the market
    // questions again.
    if (items.size() == 1 && items[0] != item_) choose(items[0]);
    const auto group = std::make_shared<ButtonGroup>();
    for (const std::int32_t item : items) {
        const std::string name = item_name(*this, item), grade = item_grade(*this, item);
        // With several items of the same name the first is taken, as item_ is no longer 0 after
        // it. choose() rebuilds chosen_ and not found_, so the rows made so far stay, and set_on
        // below already sees the new item_.
        if (named && item_ == 0 && text::fold(name) == text::fold(wanted)) choose(item);
        auto& row = found_->make<ItemRow>(ItemRow::Line{.id = item, .name = name},
                                          [this, item] { choose(item); });
        row.content.make<Label>(as_is(grade), 15, grade_colour(text::lower(grade)));
        row.content.make<Label>(as_is(fmt::format("#{}", item)), 14, DIM);
        row.set_group(group);
        row.set_on(item == item_);
    }
}

void OrderForm::choose(std::int32_t item) {
    item_ = item;
    show_item();
    show_sum();
    probe();
}

void OrderForm::show_item() {
    chosen_->free_children();
    if (item_ <= 0) {
        chosen_->make<Paragraph>("Найдите предмет слева и выберите его", 18, DIM);
        return;
    }
    std::string note = fmt::format("#{}", item_);
    if (const std::string grade = item_grade(window_, item_); !grade.empty())
        note = window_.service<I18n>().t("Грейд: %s", grade) + "   " + note;
    chosen_->make<ItemRow>(ItemRow::Line{.id = item_, .note = as_is(note)});
}

// --- how much of it, and for what ---

void OrderForm::add_inputs(Column& parent, int enchant) {
    constexpr std::int64_t MOST_ENCHANT = 65'535;
    chosen_ = &parent.make<Column>();
    auto& inputs = parent.make<Grid>(2);
    const auto add = [&inputs](const char* name) {
        auto& label = inputs.make<Label>(name, 17, DIM);
        label.set_min_size({0, 52});
        label.set_sizing({.y = Fill::start});
    };
    const auto add_number = [&](const char* name, const char* hint, std::int64_t most) {
        add(name);
        auto& field = expand(inputs.make<NumberField>(0, most));
        field.set_min_size({0, 52});
        field.set_placeholder(hint);
        // Clears the 0 that the field starts with, so that the hint can be seen.
        field.set_text("");
        return &field;
    };
    enchant_ = add_number("Заточка не ниже", "0", MOST_ENCHANT);
    // Set before `changed` is connected: the handler calls probe(), and market_ does not exist
    // yet.
    if (enchant > 0) enchant_->set_value(enchant);
    // The market is asked again because its prices depend on the enchant; count and price alter
    // only the sum.
    enchant_->changed.connect(*this, [this] {
        probe();
        show_sum();
    });
    count_ = add_number("Сколько купить", "шт", LARGEST_PRICE);
    count_->changed.connect(*this, &OrderForm::show_sum);
    add("Цена за 1 шт");
    price_ = &inputs.make<PriceField>(LARGEST_PRICE);
    price_->changed.connect(*this, &OrderForm::show_sum);
    note_ = &parent.make<Paragraph>("", 16, DIM);
}

void OrderForm::probe() {
    // Lots count from this enchant upwards, as the order would accept them, but the sales history
    // is that of exactly this enchant. Orders of other buyers are not asked for.
    if (item_ > 0)
        market_->ask(item_, saturated<int>(enchant_->value()), MarketBox::Enchant::at_least, false);
}

std::optional<std::int64_t> OrderForm::sum() const {
    return order_sum(count_->value(), price_->value());
}

// True only if sum() has a value, so callers may take it after this check. Owned money is compared
// only up to bar_limit: with a limit of 1000, a sum of 800 needs 800 in the bag, while 1200 is
// left to payable(). An empty bag does not forbid the order.
bool OrderForm::is_possible() const {
    const auto sum = this->sum();
    const AuctionConfig& rules = auction_.config;
    const Items& bag = inventory(window_);
    return item_ > 0 && sum && payable(*sum, MONEY, rules) &&
           !limit_of(window_, Own::orders, auction_).reached &&
           (bag.empty() || *sum > rules.bar_limit || count_owned(bag, MONEY) >= *sum);
}

void OrderForm::show_sum() {
    const auto sum = this->sum();
    const auto& i18n = window_.service<I18n>();
    const AuctionConfig& rules = auction_.config;
    std::string note = sum ? bar_text(window_, *sum, MONEY, rules) : "";
    if (!note.empty()) note += "\n";
    note += i18n.t(
        "Налог с продажи %s%% платит продавец. Срок: %d дн., потом остаток кесты "
        "вернётся.",
        percent_text(rules.sale_tax), rules.sale_days);
    const AuctionLimit limit = limit_of(window_, Own::orders, auction_);
    note_->set_text(as_is(note + "\n" + limit.text));
    note_->set_colour(limit.reached ? BAD : DIM);

    // The order of the cases matters: missing input is named before a sum that could not be
    // formed, and only the last branch may read *sum.
    if (item_ <= 0)
        say_sum("Предмет не выбран", DIM);
    else if (count_->value() <= 0 || price_->value() == 0)
        say_sum("Введите количество и цену за 1 шт", DIM);
    else if (!sum)
        say_sum("Сумма слишком велика - уменьшите цену или количество", BAD);
    else {
        std::string text =
            i18n.t("Резерв: %s × %s = %s кест - списывается сразу", group_digits(count_->value()),
                   group_digits(price_->value()), group_digits(*sum));
        const Items& bag = inventory(window_);
        const std::int64_t owned = count_owned(bag, MONEY);
        // The same money test as in is_possible(); if they differ, the button is off without a
        // reason being shown, or the other way round.
        const bool lacks = !bag.empty() && *sum <= rules.bar_limit && owned < *sum;
        if (!bag.empty()) text += " · " + i18n.t("У вас: %s кест", short_price(window_, owned));
        if (lacks) text += "\n" + i18n.t("Не хватает кесты на резерв");
        say_sum(as_is(text), lacks ? BAD : GOLD);
    }
    refresh();
}

void OrderForm::refresh() {
    const bool possible = is_possible();
    // *sum() is read only when the order is possible, because ?: evaluates just the chosen side.
    show_order(possible ? Phrase("Создать заявку - резерв %s", short_price(window_, *sum()))
                        : Phrase("Создать заявку"),
               possible);
}

void OrderForm::ask() {
    if (!is_possible()) return;
    // The order is copied here and into the answer's handler, so what is placed is what the
    // question showed, even if the fields change meanwhile.
    const AuctionOrder order{.item = item_,
                             .least_enchant = saturated<int>(enchant_->value()),
                             .total = count_->value(),
                             .unit_price = price_->value()};
    std::string question =
        service<I18n>().t("Создать заявку: купить %s шт %s по %s кест за 1 шт?\nРезерв: %s кест",
                          group_digits(order.total), order_title(*this, order),
                          group_digits(order.unit_price), group_digits(*sum()));
    const std::string bars = bar_text(*this, *sum(), MONEY, auction_.config);
    if (!bars.empty()) question += "\n" + bars;
    ask_yes_no(*this, {.text = as_is(question), .yes = "Создать", .no = "Отмена"},
               [this, order](bool yes) {
                   if (yes)
                       auction_.make_order(order.item, order.least_enchant, order.total,
                                           order.unit_price);
               });
}

}  // namespace kv
