/*
 * Describes the messages of trade with a merchant: the lists of wares he sends and the requests
 * that buy or sell from them. Each `fields` passes its members in their order in the message, so
 * reordering them changes the format.
 */
#pragma once

#include "faces/item.h"
#include "net/fields.h"

// What a merchant offers and takes.
namespace kv {

struct Ware : ListedItem {
    std::int32_t price{};  // of one
    void fields(auto& io) {
        ListedItem::fields(io);
        io.skip(4)(price);
    }
};

struct WareList {
    std::int32_t money{}, list{};
    std::vector<Ware> wares;
    // The number of wares is of `Width::h`, while both requests count their lines in `Width::d`.
    void fields(auto& io) { io(money, list).list(wares, Width::h); }
};
struct BuyList : WareList {
    static constexpr Op op{0x11};
};
struct SellList : WareList {  // of the player's own things
    static constexpr Op op{0x10};
};

struct BuyRequest {
    static constexpr Op op{0x1F};
    struct Line {
        std::int32_t id{}, count{};
        void fields(auto& io) { io(id, count); }
        friend bool operator==(const Line&, const Line&) = default;
    };
    std::int32_t list{};
    std::vector<Line> lines;
    void fields(auto& io) { io(list).list(lines, Width::d); }
};

struct SellRequest {
    static constexpr Op op{0x1E};
    struct Line {
        std::int32_t obj{}, id{}, count{};
        // A sale names the very object besides its kind; a purchase has only the kind.
        void fields(auto& io) { io(obj, id, count); }
        friend bool operator==(const Line&, const Line&) = default;
    };
    std::vector<Line> lines;
    void fields(auto& io) { io.skip(4).list(lines, Width::d); }
};

}  // namespace kv
