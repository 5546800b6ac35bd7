#pragma once

#include <set>

#include "kit/window_module.h"
#include "trade/store_check.h"

namespace kv {

class List;
class TextField;
struct BuyingStore;
struct SellingStore;

// The player sets up his own store: what it sells, buys or makes, and for how much. Module
// "62_store_editor".
class StoreEditor : public WindowModule {
public:
    static constexpr std::string_view MODULE = "62_store_editor";

    StoreEditor();
    void ready() override;
    void close() override;

private:
    void take_selling(const SellingSetup& setup);
    void take_buying(const BuyingSetup& setup);
    void take_workshop(const WorkshopSetup& setup);
    void see_selling(const SellingStore& store);
    void see_buying(const BuyingStore& store);
    void start(StoreKind kind, std::int32_t money, const auto& setup);

    void redraw();
    Phrase note(const StoreLine& offer) const;
    void ask_price(const StoreLine& offer);
    void keep_what_is_left();
    void finish();
    void open_store();

    StoreDraft store_;
    std::vector<StoreLine> offers_;
    std::set<std::int32_t> from_bag_;  // what the bag knows by the numbers of the offers
    SeenPrices seen_;

    List *offer_list_, *store_list_;
    TextField* text_;
    Button* all_at_once_;
};

}  // namespace kv
