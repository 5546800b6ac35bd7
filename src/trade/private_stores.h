#pragma once

#include <map>

#include "faces/meetings.h"
#include "kit/module.h"
#include "trade/store_prices.h"

namespace kv {

class ModalFrame;
class StoreBanner;
struct MessageNumber;

// Who keeps a store, the player among them, and how he begins and ends his own. Module
// "62_private_store".
class PrivateStores : public Module, public StoresFace {
public:
    void ready() override;

    bool has_store(std::int32_t obj) const override { return stores_.contains(obj); }
    std::string store_text(std::int32_t obj) const override;

    void update(double dt) override;

private:
    struct Store {
        StoreKind kind{};
        std::string text;
        Ref<StoreBanner> banner;
    };

    StoreKind kind(std::int32_t owner) const;
    void hear(ByteView body);
    void open(const StoreSign& sign, StoreKind kind);
    void remove(std::int32_t owner);
    void follow(std::int32_t owner, int private_store);  // as the server describes him
    void take_message(const MessageNumber& message);

    void show_menu();
    void close_own();

    void place_banners();
    void show_banner(std::int32_t owner, Store& store);
    static void hide_banner(Store& store);

    std::map<std::int32_t, Store> stores_;  // by their owners
    std::int64_t asked_ms_ = 0;             // whether to close the own one; 0: never
    Ref<ModalFrame> question_;              // about the own one
    Coalesced place_banners_{*this, &PrivateStores::place_banners};
};

}  // namespace kv
