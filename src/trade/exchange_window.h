#pragma once

#include "kit/amount_picker.h"
#include "kit/window_module.h"
#include "trade/exchange_messages.h"

namespace kv {

class DeedButton;
class List;
class TextField;
class WearStage;

// Gives things for other things.
class ExchangeWindow : public WindowModule {
public:
    static constexpr std::string_view MODULE = "70_multisell";

    ExchangeWindow();
    void ready() override;
    void close() override;

private:
    struct Offers {
        std::int32_t list{};
        std::vector<Exchange> exchanges;
    };

    void build_list(Node& column);
    void build_details(Node& column);
    void hear(ByteView body);
    void take_page(ExchangePage page);
    void show_offers(Offers offers);

    void name_offers();
    std::string label(const Exchange& exchange) const;
    std::string price(const Exchange& exchange) const;
    void search();
    void show_list();
    void add_row(const Exchange& exchange, int number);
    void choose(int number);

    void show_details();
    void show_on_player();
    void add_product(const Exchange::Product& product);
    void add_ingredient(const Exchange::Ingredient& ingredient);
    void amount_changed();
    std::int64_t amount() const { return std::max<std::int64_t>(1, amount_->value()); }
    std::string times(std::int32_t count) const;        // "x300", for the chosen amount
    std::int64_t most(const Exchange& exchange) const;  // that the player can pay for; perhaps 0
    bool can_pay(const Exchange& exchange, std::int64_t amount) const;
    std::vector<bool> payable() const;  // which of `offers_`, once
    void send();

    void renew();  // after a change of the bag

    Offers coming_;  // until its last page is there
    Offers offers_;
    std::vector<std::string> labels_;  // of `offers_`
    std::vector<bool> payable_;        // as the list shows it
    std::vector<int> found_;           // numbers of those that fit the search
    int chosen_ = -1;
    int requests_ = 0;
    bool busy_ = false;  // until the server has answered the last one
    Timer search_soon_;
    Coalesced renew_{*this, &ExchangeWindow::renew};

    Row& columns_ = expand(window.body.make<Row>(16), 1, 1);
    Column& list_column_ = columns_.make<Column>();
    WearStage* stage_ = nullptr;  // only in the world
    Label *summary_ = nullptr, *status_ = nullptr;
    TextField* search_ = nullptr;
    List *list_ = nullptr, *details_ = nullptr;
    AmountPicker* amount_ = nullptr;
    DeedButton* action_ = nullptr;
};

}  // namespace kv
