#pragma once

#include "faces/item.h"
#include "net/fields.h"

// Two players give each other things.
namespace kv {

struct TradedItem : ListedItem {
    void fields(auto& io) {
        ListedItem::fields(io);
        io.skip(4);
    }
};

struct TradeInvitation {
    static constexpr Op op{0x5E};
    std::int32_t from{};
    void fields(auto& io) { io(from); }
};

struct TradeStart {
    static constexpr Op op{0x1E};
    std::int32_t partner{};
    std::vector<TradedItem> items;  // of the player, which he may give away
    void fields(auto& io) { io(partner).list(items, Width::h); }
};

struct OwnOffer {
    static constexpr Op op{0x20};
    TradedItem item;  // as many as are added
    void fields(auto& io) { io.skip(2)(item); }
};
struct PartnerOffer {
    static constexpr Op op{0x21};
    TradedItem item;
    void fields(auto& io) { io.skip(2)(item); }
};

struct TradeRest {
    static constexpr Op op{0x74};
    TradedItem item;  // with as many as the player has left
    void fields(auto& io) { io.skip(4)(item); }
};

struct PartnerConfirmed {
    static constexpr Op op{0x7C};
    void fields(auto&) {}
};

struct TradeEnd {
    static constexpr Op op{0x22};
    std::int32_t result{};
    void fields(auto& io) { io(result); }
};

// --- of the player ---

struct TradeRequest {
    static constexpr Op op{0x15};
    std::int32_t obj{};
    void fields(auto& io) { io(obj); }
};

struct TradeAnswer {
    static constexpr Op op{0x44};
    bool yes{};
    void fields(auto& io) { io.flag(yes, Width::d); }
};

struct OfferRequest {
    static constexpr Op op{0x16};
    std::int32_t trade = 1;
    std::int32_t obj{}, count{};
    void fields(auto& io) { io(trade, obj, count); }
};

struct TradeDecision {
    static constexpr Op op{0x17};
    bool confirms{};  // else he leaves
    void fields(auto& io) { io.flag(confirms, Width::d); }
};

}  // namespace kv
