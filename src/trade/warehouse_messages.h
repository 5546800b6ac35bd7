/*
 * Lays out the messages for putting items into a warehouse, taking them out and sending freight to
 * another character. The server's lists tell what can be moved and how much money there is, and
 * the requests answer with pairs of object and count. For freight a receiver is named first, and
 * the same number appears in the list and in the final request.
 */
#pragma once

#include "faces/item.h"
#include "net/fields.h"

// What the keepers of warehouses store, fetch and send on.
namespace kv {

struct StoredItem : ListedItem {
    // Separate from the `obj` of ListedItem: a withdrawal has to name the item by this number.
    std::int32_t stored_obj{};  // what the warehouse calls it
    void fields(auto& io) {
        ListedItem::fields(io);
        io.skip(4)(stored_obj).skip(8);
    }
};

// Deposits and withdrawals share this layout and differ in their op code. The list uses Width::h,
// while FreightList uses Width::d.
struct StoreList {
    std::uint16_t warehouse{};  // 1 the player's own, 2 his clan's, 3 a castle's, 4 freight
    std::int32_t money{};
    std::vector<StoredItem> items;
    void fields(auto& io) { io(warehouse, money).list(items, Width::h); }
};
struct DepositList : StoreList {
    static constexpr Op op{0x41};
};
struct WithdrawalList : StoreList {
    static constexpr Op op{0x42};
};

// The player's other characters, who can be sent something.
struct FreightReceivers {
    static constexpr Op op{0xC2};
    struct Receiver {
        std::int32_t obj{};
        std::string name;
        void fields(auto& io) { io(obj, name); }
    };
    std::vector<Receiver> receivers;
    void fields(auto& io) { io.list(receivers, Width::d); }
};

struct FreightList {
    static constexpr Op op{0xC3};
    struct Item : ListedItem {
        void fields(auto& io) {
            ListedItem::fields(io);
            // These items carry no `stored_obj`, so their own `obj` is what identifies them.
            io.skip(8);
        }
    };
    std::int32_t receiver{}, money{};
    std::vector<Item> items;
    void fields(auto& io) { io(receiver, money).list(items, Width::d); }
};

// --- of the player ---

struct ItemCount {
    // Which number this is depends on the request around it: `stored_obj` in a WithdrawalRequest.
    std::int32_t obj{}, count{};
    void fields(auto& io) { io(obj, count); }
    friend bool operator==(const ItemCount&, const ItemCount&) = default;
};

struct DepositRequest {
    static constexpr Op op{0x31};
    std::vector<ItemCount> items;
    void fields(auto& io) { io.list(items, Width::d); }
};

struct WithdrawalRequest {
    static constexpr Op op{0x32};
    std::vector<ItemCount> items;  // by `stored_obj`
    void fields(auto& io) { io.list(items, Width::d); }
};

struct FreightListRequest {
    static constexpr Op op{0x9E};
    std::int32_t receiver{};
    void fields(auto& io) { io(receiver); }
};

struct FreightRequest {
    static constexpr Op op{0x9F};
    // Stands before the items, as in FreightList, but without the money.
    std::int32_t receiver{};
    std::vector<ItemCount> items;
    void fields(auto& io) { io(receiver).list(items, Width::d); }
};

}  // namespace kv
