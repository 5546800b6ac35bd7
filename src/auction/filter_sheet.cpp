/*
 * Lets the player edit the filters of the window's query and counts those in use. The sheet works
 * on its own copy, `filters_`: choices are written there when pressed, ranges only when
 * "Применить" reads their fields. Both buttons at the foot end in `apply`, which hands the query
 * to the window and asks for the list; closing the sheet otherwise changes nothing.
 */
#include "auction/filter_sheet.h"

#include <algorithm>

#include "auction/auction_window.h"
#include "auction/price_texts.h"
#include "auction/sums.h"

namespace kv {

// Compares with a default query. Each range counts once, however many of its ends are set: grade
// "A" with prices from 100 to 500 makes 2. Category and text have controls of their own in the
// window and do not count.
int count_filters(const AuctionQuery& query) {
    const AuctionQuery none;
    return (query.grade != none.grade) + (query.currency != none.currency) +
           (query.sort != none.sort) +
           (query.least_enchant != none.least_enchant || query.most_enchant != none.most_enchant) +
           (query.least_price != none.least_price || query.most_price != none.most_price);
}

FilterSheet::FilterSheet(AuctionWindow& window)
    : AuctionSheet(window, "Фильтры"), filters_(window.query) {
    add_choice<std::string>("Грейд", &AuctionQuery::grade,
                            {{"any", "Любой"},
                             {"D", as_is("D")},
                             {"C", as_is("C")},
                             {"B", as_is("B")},
                             {"A", as_is("A")},
                             {"S", as_is("S")}});
    constexpr std::int64_t MOST_ENCHANT = 65'535;
    // Here -1 means "any", because an enchant of 0 is a value one can look for; for prices 0 takes
    // that part.
    add_range("Заточка от / до", "любая", MOST_ENCHANT, -1, &AuctionQuery::least_enchant,
              &AuctionQuery::most_enchant);

    std::vector<std::pair<std::int32_t, Phrase>> currencies{{0, "Любая"}};
    // A currency may be in both lists but gets one button; 0 stands first for "any".
    for (const auto* offered : {&auction_.config.currencies, &auction_.config.batch_currencies})
        for (const std::int32_t id : *offered)
            if (std::ranges::find(currencies, id, [](const auto& c) { return c.first; }) ==
                currencies.end())
                currencies.emplace_back(id, as_is(currency_title(window, id)));
    add_choice<std::int32_t>("Валюта", &AuctionQuery::currency, currencies);
    add_range("Цена за 1 шт от / до", "нет", LARGEST_PRICE, 0, &AuctionQuery::least_price,
              &AuctionQuery::most_price);
    add_choice<std::string>("Сортировка", &AuctionQuery::sort,
                            {{"price_asc", "Дешевле"}, {"price_desc", "Дороже"}, {"new", "Новые"}});

    expand(foot_.make<PushButton>("Сбросить", [this] {
        const AuctionQuery none;
        // Starts from the window's query, so category and text stay, while choices made in this
        // sheet but not applied are dropped.
        AuctionQuery query = window_.query;
        query.grade = none.grade, query.currency = none.currency, query.sort = none.sort;
        query.least_enchant = none.least_enchant, query.most_enchant = none.most_enchant;
        query.least_price = none.least_price, query.most_price = none.most_price;
        apply(query);
    }));
    expand(foot_.make<PushButton>("Применить",
                                  [this] {
                                      for (const Range& range : ranges_) {
                                          const auto read = [&range](const NumberField* field) {
                                              return field->text().empty() ? range.none
                                                                           : field->value();
                                          };
                                          std::int64_t from = read(range.from_field),
                                                       to = read(range.to_field);
                                          // Turns round a range entered backwards: 10 to 5 becomes
                                          // 5 to 10. An open upper end is no mistake: 10 to
                                          // nothing reads as 10 and -1 and must stay so.
                                          if (from > to && to > range.none) std::swap(from, to);
                                          filters_.*range.from = from;
                                          filters_.*range.to = to;
                                      }
                                      apply(filters_);
                                  }),
           1.4f);
}

Row& FilterSheet::add_row(const char* title) {
    auto& row = body_.make<Row>();
    row.make<Label>(title, 17, DIM).set_min_size({180, 0});
    return row;
}

// `value` points to the member of the query that this row sets, so one function serves texts and
// numbers. The button's lambda copies its option, since the list may be a temporary of the caller.
template <class T>
void FilterSheet::add_choice(const char* title, T AuctionQuery::*value,
                             const std::vector<std::pair<T, Phrase>>& options) {
    auto& row = add_row(title);
    const auto group = std::make_shared<ButtonGroup>();
    for (const auto& [option, name] : options) {
        auto& button = expand(row.make<PushButton>(
            name, [this, value, option = option] { filters_.*value = option; }, Vec2(0, 52),
            17.0f));
        button.set_ellipsis(true);
        button.set_group(group);
        // A value that is not among the options, such as a currency no longer offered, leaves all
        // buttons off but stays in the query until another is pressed.
        button.set_on(filters_.*value == option);
    }
}

void FilterSheet::add_range(const char* title, const char* hint, std::int64_t most,
                            std::int64_t none, std::int64_t AuctionQuery::*from,
                            std::int64_t AuctionQuery::*to) {
    auto& row = add_row(title);
    const auto add = [&](std::int64_t AuctionQuery::*value) {
        auto& field = expand(row.make<NumberField>(0, most));
        field.set_min_size({0, 52});
        field.set_placeholder(hint);
        // Shows a number only above `none`, otherwise the hint: an enchant of 0 appears as "0", a
        // price of 0 as "нет".
        field.set_text(filters_.*value > none ? std::to_string(filters_.*value) : "");
        return &field;
    };
    // Made before the dash, as the row lines up its parts in the order of their making.
    NumberField* first = add(from);
    auto& dash = row.make<Label>(as_is("—"), 20, DIM);
    dash.set_min_size({24, 0});
    dash.set_align(Align::centre);
    ranges_.push_back({first, add(to), none, from, to});
}

void FilterSheet::apply(AuctionQuery query) {
    // The old page number belonged to a list with other filters.
    query.page = 0;
    window_.query = std::move(query);
    // Reads the window's query for its count, so it has to follow the line above.
    window_.show_filters();
    dismiss();
    window_.ask_list();
}

}  // namespace kv
