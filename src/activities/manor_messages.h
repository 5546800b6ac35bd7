/*
 * Describes the messages of the manor trade: lists of seeds, crops, prices, castles and buyers
 * from the server, and the requests that go back. In each struct fields() passes the members to io
 * in the order they have in the message, with skip() for parts that have no member. That order is
 * the format, so members may be moved in a struct but not in fields().
 */
#pragma once

#include "net/fields.h"

// Seeds that castles sell, and crops that they buy.
namespace kv {

struct SeedBuyList {
    static constexpr Op op{0xE8};
    struct Seed {
        std::int32_t obj{}, id{}, left{}, price{};
        void fields(auto& io) { io.skip(2)(obj, id, left).skip(4)(price); }
    };
    // The player's money, against which the window checks the cost of an order.
    std::int32_t money{}, castle{};
    std::vector<Seed> seeds;
    void fields(auto& io) { io(money, castle).list(seeds, Width::h, 256); }
};

struct ManorCastleList {
    static constexpr Op op{0xFE, 0x1B};
    struct Castle {
        std::int32_t id{};
        std::string name;  // as "west_harbour"
        void fields(auto& io) { io(id, name); }
    };
    std::vector<Castle> castles;
    void fields(auto& io) { io.list(castles, Width::d, 64); }
};

// Two item ids, each preceded by a skipped part. The seed and crop entries nest this struct, so a
// change here alters the layout of four lists.
struct CropRewards {
    std::array<std::int32_t, 2> items{};
    void fields(auto& io) { io.skip(1)(items[0]).skip(1)(items[1]); }
};

struct CastleSeedInfo {
    static constexpr Op op{0xFE, 0x1C};
    struct Seed {
        std::int32_t id{}, left{}, total{}, price{}, level{};
        CropRewards rewards;
        void fields(auto& io) { io(id, left, total, price, level, rewards); }
    };
    std::int32_t castle{};
    std::vector<Seed> seeds;
    void fields(auto& io) { io.skip(1)(castle).skip(4).list(seeds, Width::d, 256); }
};

// Has the same members as CastleSeedInfo, but its entries carry an extra skipped part between
// price and level, so the two can't share one entry type.
struct CastleCropInfo {
    static constexpr Op op{0xFE, 0x1D};
    struct Crop {
        std::int32_t id{}, left{}, total{}, price{}, level{};
        CropRewards rewards;
        void fields(auto& io) { io(id, left, total, price).skip(1)(level, rewards); }
    };
    std::int32_t castle{};
    std::vector<Crop> crops;
    void fields(auto& io) { io.skip(1)(castle).skip(4).list(crops, Width::d, 256); }
};

// Names no castle: these prices are shown without one.
struct ManorDefaultPrices {
    static constexpr Op op{0xFE, 0x1E};
    struct Seed {
        std::int32_t id{}, level{}, seed_price{}, crop_price{};
        CropRewards rewards;
        void fields(auto& io) { io(id, level, seed_price, crop_price, rewards); }
    };
    std::vector<Seed> seeds;
    void fields(auto& io) { io.skip(1).list(seeds, Width::d, 256); }
};

struct CropSellList {
    static constexpr Op op{0xFE, 0x21};
    struct Crop {
        std::int32_t obj{}, id{}, level{};
        CropRewards rewards;
        // These three belong together and describe one buyer. When the player picks another
        // castle, the window overwrites them in its copy of the list.
        std::int32_t castle{}, left{}, price{};  // that buys it; 0 or less: none
        std::int32_t count{};                    // the player's
        void fields(auto& io) { io(obj, id, level, rewards, castle, left, price).skip(1)(count); }
    };
    std::int32_t castle{};
    std::vector<Crop> crops;
    void fields(auto& io) { io(castle).list(crops, Width::d, 256); }
};

// The answer about one crop. crop is an item id, by which the window checks that the answer fits
// the crop it asked about.
struct CropBuyers {
    static constexpr Op op{0xFE, 0x22};
    struct Buyer {
        std::int32_t castle{}, left{}, price{};
        void fields(auto& io) { io(castle, left, price).skip(1); }
    };
    std::int32_t crop{};
    std::vector<Buyer> buyers;
    void fields(auto& io) { io(crop).list(buyers, Width::d, 64); }
};

// --- from the client ---

struct SeedBuyRequest {
    static constexpr Op op{0xC4};
    struct Line {
        std::int32_t id{}, count{};
        void fields(auto& io) { io(id, count); }
        friend bool operator==(const Line&, const Line&) = default;
    };
    // One castle for the whole order, unlike CropSellRequest, where each line names its own.
    std::int32_t castle{};
    std::vector<Line> lines;
    void fields(auto& io) { io(castle).list(lines, Width::d); }
};

struct ManorCastleListRequest {
    // Nothing follows the op.
    static constexpr Op op{0xD0, 0x08};
    void fields(auto&) {}
};

// As the castle is given per line, one request can sell to several castles. obj is the player's
// own item, id its kind.
struct CropSellRequest {
    static constexpr Op op{0xD0, 0x09};
    struct Line {
        std::int32_t obj{}, id{}, castle{}, count{};
        void fields(auto& io) { io(obj, id, castle, count); }
        friend bool operator==(const Line&, const Line&) = default;
    };
    std::vector<Line> lines;
    void fields(auto& io) { io.list(lines, Width::d); }
};

}  // namespace kv
