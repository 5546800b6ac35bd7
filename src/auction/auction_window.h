#pragma once

#include <array>

#include "auction/auction.h"
#include "auction/item_search.h"
#include "auction/sheet.h"
#include "faces/auction.h"
#include "kit/palette.h"
#include "kit/window_module.h"

namespace kv {

class AuctionToast;
class AuctionView;
class TextField;

// What is on sale, and what the player sells and looks for.
class AuctionWindow : public WindowModule, public AuctionFace {
public:
    AuctionWindow();

    Auction& auction = make<Auction>();
    ItemSearch& items = make<ItemSearch>();

    enum Tab : int { BUY, SELL, OWN, FAVOURITES, ORDERS };
    Tab tab() const { return tab_; }
    void show_tab(Tab tab);
    enum class Trade : std::uint8_t { items, packages, orders };  // a part of BUY and SELL
    void show_trade(Trade trade);
    Trade trade() const { return tab_ == SELL ? sold_ : bought_; }

    AuctionQuery query;  // of the player, for BUY and ORDERS
    void ask_list();     // for the tab, with that
    void choose_category(const std::string& category);
    void turn_to(std::int64_t page);
    void show_filters();  // how many are in use
    void search_item(std::int32_t item);
    Auction::Picks picks;                // for a package to sell
    std::int32_t sale_currency = MONEY;  // chosen last

    // Takes the place of the one before.
    template <class SheetType, class... A>
    SheetType& open_sheet(A&&... arguments) {
        close_sheet();
        auto& sheet = make<SheetType>(*this, std::forward<A>(arguments)...);
        sheet_ = &sheet;
        sheet.refresh();
        return sheet;
    }
    void close_sheet();
    AuctionSheet* sheet() const { return sheet_.get(); }
    void open_lot(const AuctionLot& lot);

    void say(Phrase text, Colour colour = DIM);  // below the lists
    const std::string& said() const { return status_->text(); }
    void refresh();  // what the tab shows

    // --- for others ---

    void take_line(const std::string& answer) override { auction.take_line(answer); }
    bool takes_page(Node& source, const std::string& html) override;
    bool takes_command(const std::string& command) override;
    bool is_left_to(const std::string& html, const std::string& command) const override;
    void return_from(Node& source, const std::string& html, const std::string& command) override;

    void open_at(Tab tab);
    void open() override { open_at(BUY); }
    void close() override;
    void ready() override;

private:
    void make_categories(Row& parent);
    void make_search(Column& parent);
    void make_views(Column& parent);
    void make_pager(Column& parent);
    void show_parts();

    void mark_category();
    void show_or_open(Tab tab);
    bool offered() const;
    void leave_to_pages();

    void search();
    void ask_again();
    std::string list_type() const;

    void take_config();
    void take_result(const Auction::Result& result);
    void take_failure(const std::string& question);
    void take_favourite(const AuctionLot& lot);

    Tab tab_ = BUY;
    Trade bought_ = Trade::items, sold_ = Trade::items;
    AuctionQuery seen_;  // what the last list was asked for

    Label* status_;
    bool keeps_status_ = false;  // over the next list
    ScrollArea* categories_;
    std::vector<Button*> category_buttons_;
    Row* search_row_;
    Tabs *buy_trades_, *sell_trades_;
    TextField* search_;
    Button *filters_, *new_order_;
    Paragraph* hint_;
    std::vector<AuctionView*> views_;
    Row* pager_;
    Button *back_, *forth_;
    Label* page_;
    Tabs* tabs_;
    AuctionToast* toast_;
    Ref<AuctionSheet> sheet_;

    // Where the player came from, should he like the server's own pages better.
    Ref<Node> source_;
    std::string source_page_, source_command_;
};

}  // namespace kv
