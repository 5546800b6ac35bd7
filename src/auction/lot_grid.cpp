/*
 * Shows the lots for sale as a scrolling grid of tiles, and builds the title of a lot that other
 * views use too. refresh() clears the grid and makes a tile for each lot in the server's last
 * list, if that list is of type "all"; if none come out, a message takes the grid's place.
 * Pressing a tile opens its lot in the window.
 */
#include "auction/lot_grid.h"

#include "auction/order_form.h"
#include "auction/price_texts.h"
#include "auction/sums.h"
#include "core/game_data.h"
#include "engine/base/text.h"
#include "kit/item_texts.h"
#include "kit/items.h"

namespace kv {

std::string lot_title(const Node& from, const AuctionLot& lot) {
    const std::string name = item_name(from, lot.item, lot.enchant);
    return lot.amount > 1 ? name + " x" + group_digits(lot.amount) : name;
}

LotGrid::LotGrid(AuctionWindow& window)
    : AuctionView(window), area_(expand(make<ScrollArea>(), 1, 1)), tiles_(area_.make<Wrap>()) {}

bool LotGrid::is_wanted(AuctionWindow::Tab tab, AuctionWindow::Trade trade) const {
    return tab == AuctionWindow::BUY && trade == AuctionWindow::Trade::items;
}

void LotGrid::refresh() {
    // The old tiles go first, even if the new list is of another type, so that no outdated lot can
    // still be pressed.
    tiles_.free_children();
    bool any = false;
    if (auction_.list.type == "all")
        for (const AuctionRow& row : auction_.list.rows)
            if (const auto* lot = std::get_if<AuctionLot>(&row)) {
                add_tile(*lot);
                any = true;
            }
    area_.set_visible(any);
    if (any) return show_something();
    // Purchase orders belong to the extended auction, so only there does the empty result offer to
    // create one from the current search.
    if (auction_.config.extended)
        return show_nothing(
            "Ничего не найдено. Измените поиск или фильтры - или создайте заявку скупки: вам "
            "продадут по вашей цене.",
            "Создать заявку скупки", [this] { order_from_query(window_); });
    show_nothing("Ничего не найдено");
}

void LotGrid::add_tile(const AuctionLot& lot) {
    constexpr Vec2 TILE{158, 178};
    // The handler keeps its own copy of the lot, as the list may be replaced while the tile is
    // there.
    auto& tile = tiles_.make<ListRow>([this, lot] { window_.open_lot(lot); }, TILE.y);
    tile.set_min_size(TILE);
    auto& parts = expand(tile.content.make<Column>(2));

    auto& head = parts.make<Row>(6);
    const std::string grade = text::lower(item_grade(*this, lot.item));
    auto& cell = head.make<ItemCell>(58.0f);
    // Lets presses through to the tile.
    cell.catches = Catch::ignore;
    cell.show({.id = lot.item,
               .count = lot.amount,
               .enchant = lot.enchant,
               .grade = grade,
               .pile = rough_price(*this, static_cast<double>(lot.amount))});
    auto& marks = expand(head.make<Column>(0));
    marks.make<Label>(auction_.is_favourite(lot.item) ? "★" : "", 18, GOLD);
    marks.make<Label>(lot.mine ? "мой" : "", 14, GOOD);

    // The mark stands for an augmented lot; the details are in the lot's sheet.
    const std::string mark = lot.skill || lot.aug1 ? "◆ " : "";
    auto& name =
        expand(parts.make<Label>(as_is(mark + item_name(*this, lot.item)), 15, TEXT), 1, 1);
    name.set_align(Align::start, Align::start);
    name.set_wrap(true, 3);
    name.set_ellipsis(true);

    // Decides both the price and the caption under it, which have to agree. Only a single piece
    // sold whole shows lot.price as it stands, with "за лот".
    const bool by_piece = lot.in_batches || lot.amount > 1;
    auto& price = parts.make<Row>(4);
    price.make<Picture>(service<GameData>().item_icon(lot.currency), Vec2(20));
    price.make<Label>(
        as_is(rough_price(*this, by_piece ? unit_price(lot) : static_cast<double>(lot.price))), 17,
        GOLD);
    parts.make<Label>(by_piece ? "за 1 шт" : "за лот", 13, DIM);
}

}  // namespace kv
