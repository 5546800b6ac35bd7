/*
 * Shows the unequipped things in the bag as a grid and turns a press on one into a sale sheet or a
 * package pick, depending on the trade. refresh() rebuilds the whole grid from the inventory, and
 * add_cell() gives each cell its look and a callback to press(). The picks live in window_.picks
 * and not in the cells, so they survive a rebuild; code here that changes them calls refresh()
 * afterwards to bring ticks, counter and buttons in line.
 */
#include "auction/sale_grid.h"

#include <algorithm>

#include "auction/package_sale.h"
#include "auction/price_texts.h"
#include "auction/sell_sheet.h"
#include "kit/items.h"

namespace kv {

using Trade = AuctionWindow::Trade;

SaleGrid::SaleGrid(AuctionWindow& window)
    : AuctionView(window),
      area_(expand(make<ScrollArea>(), 1, 1)),
      cells_(area_.make<Wrap>(Vec2(6))),
      bar_(make<Row>()),
      count_(expand(bar_.make<Label>("", 18, GOLD))),
      next_((
          bar_.make<PushButton>("Сбросить",
                                [this] {
                                    window_.picks.clear();
                                    refresh();
                                }),
          bar_.make<PushButton>("Далее: цена комплекта", [this] { open_package_sale(window_); }))) {
}

bool SaleGrid::is_wanted(AuctionWindow::Tab tab, Trade trade) const {
    return tab == AuctionWindow::SELL && trade != Trade::orders;
}

bool SaleGrid::picks() const { return window_.trade() == Trade::packages; }

bool SaleGrid::is_sellable(std::int32_t obj) const {
    return auction_.sellable.contains(obj) || auction_.sellable_in_batches.contains(obj);
}

void SaleGrid::refresh() {
    struct Thing {
        bool greyed;
        std::int32_t id;
        const ItemRecord* item;
    };
    std::vector<Thing> things;
    for (const auto& [obj, item] : inventory(*this))
        if (!item.equipped) things.push_back({!is_sellable(obj), item.id, &item});
    // False sorts before true, so sellable things come first, each group ordered by id. The sort
    // is stable, which keeps piles of the same id in the inventory's order.
    std::ranges::stable_sort(things, {}, [](const Thing& t) { return std::pair(t.greyed, t.id); });

    cells_.free_children();
    for (const Thing& thing : things) add_cell(*thing.item, !thing.greyed);
    area_.set_visible(!things.empty());
    things.empty() ? show_nothing("Инвентарь пуст") : show_something();

    bar_.set_visible(picks());
    count_.set_text("В комплекте: %d из %d", window_.picks.size(), auction_.config.package_items);
    // Going on needs at least one pick, and no other pkg_sell order still under way.
    next_.set_disabled(window_.picks.empty() || auction_.requests.is_ordered("pkg_sell"));
}

void SaleGrid::add_cell(const ItemRecord& item, bool sellable) {
    // The callback keeps obj instead of the record, which may have changed or gone by the time of
    // the press.
    auto& cell = cells_.make<ItemCell>(92.0f, [this, obj = item.obj] { press(obj); });
    cell.show({.id = item.id,
               .count = item.count,
               .enchant = item.enchant,
               .pile = rough_price(*this, item.count)});
    if (!sellable) cell.tint = Colour{0.45f, 0.45f, 0.45f, 0.7f};
    const std::int64_t* picked = picks() ? window_.picks.find(item.obj) : nullptr;
    cell.set_on(picked);
    if (!picked) return;
    const std::string count =
        item.count > 1 ? " " + rough_price(*this, static_cast<double>(*picked)) : "";
    cell.make<Label>(as_is("✓" + count), 16, GOOD).set_align(Align::end, Align::start);
}

void SaleGrid::press(std::int32_t obj) {
    if (!is_sellable(obj)) return window_.say("Этот предмет нельзя выставить на аукцион", BAD);
    picks() ? pick(obj) : open_sale(window_, obj);
}

// A second press takes the thing out again. That is tried before the limit is tested, so a full
// package can still be reduced: with package_items at 5 and 5 picked, a sixth is refused but a
// picked one can go. A pick takes the whole pile.
void SaleGrid::pick(std::int32_t obj) {
    forget_lost_picks(window_);
    const ItemRecord* item = inventory(*this).find(obj);
    if (!item) return;
    const std::int64_t most = auction_.config.package_items;
    if (window_.picks.erase(obj)) return refresh();
    // size() is unsigned and most is signed, hence the comparison function.
    if (std::cmp_greater_equal(window_.picks.size(), most))
        return window_.say({"В комплекте не больше %d предметов", most}, BAD);
    window_.picks[obj] = item->count;
    refresh();
}

}  // namespace kv
