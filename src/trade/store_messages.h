/*
 * Lays out the messages about the stores of players, each as a plain struct whose fields() names
 * its members in the order of the wire and skips the bytes the struct does not keep. They follow
 * the life of a store: what the owner may offer, his text, opening and closing, then what a
 * visitor sees and what he answers. Bases such as StoreSign and StoreText hold a shared layout,
 * and the types derived from them add the op code. The order is positional, so moving a member or
 * changing a skip shifts whatever comes after it.
 */
#pragma once

#include <string>

#include "faces/meetings.h"
#include "net/fields.h"

// Players sell, buy and make things while they sit there.
namespace kv {

// --- whoever sees the owner ---

struct StoreSign {
    std::int32_t owner{};
    std::string text;
    void fields(auto& io) { io(owner, text); }
};
struct SellingSign : StoreSign {
    static constexpr Op op{0x9C};
};
struct BuyingSign : StoreSign {
    static constexpr Op op{0xB9};
};
struct WorkshopSign : StoreSign {
    static constexpr Op op{0xDB};
};

// --- the owner sets it up ---

// What can be offered, or is.
struct StoreLine {
    // There is no fields() at this level: the setup messages derive from it and name the members
    // they carry, and the rest keep their defaults. So `obj` stays 0 in a BuyingSetup line, and
    // `id` stays 0 in a WorkshopSetup line.
    std::int32_t obj{};     // of what he sells
    std::int32_t recipe{};  // of what he makes
    std::int32_t id{};      // kind of item
    std::uint32_t body{};
    // Stays 1 where the message has no count, as with the recipes of WorkshopSetup.
    std::int32_t count = 1;
    std::uint16_t enchant{};
    std::int32_t price{};  // of one
    std::int32_t usual{};  // price, as the server has it
};

// An Offer is a thing that can be put up and has no price of the owner's yet; a Line has one.
// Thing holds the part both share.
struct SellingSetup {
    static constexpr Op op{0x9A};
    struct Thing : StoreLine {
        void fields(auto& io) { io.skip(4)(obj, id, count).skip(2)(enchant).skip(2)(body); }
    };
    struct Offer : Thing {
        void fields(auto& io) {
            Thing::fields(io);
            io(usual);
        }
    };
    struct Line : Thing {
        // This hides Thing::fields, it does not override it, so the shared part has to be called
        // by hand, and first. Here `price` comes before `usual`; in BuyingSetup::Line `usual`
        // belongs to the Offer and comes before `price`.
        void fields(auto& io) {
            Thing::fields(io);
            io(price, usual);
        }
    };
    bool all_at_once{};
    std::int32_t money{};
    std::vector<Offer> offers;
    std::vector<Line> lines;
    void fields(auto& io) {
        io.skip(4).flag(all_at_once, Width::d)(money);
        io.list(offers, Width::d).list(lines, Width::d);
    }
};

struct BuyingSetup {
    static constexpr Op op{0xB7};
    struct Offer : StoreLine {
        // The eight skipped bytes belong to the Offer, so in a Line they lie between `usual` and
        // `price`.
        void fields(auto& io) { io(id, enchant, count, usual).skip(8); }
    };
    struct Line : Offer {
        void fields(auto& io) {
            Offer::fields(io);
            io(price).skip(4);
        }
    };
    std::int32_t money{};
    std::vector<Offer> offers;
    std::vector<Line> lines;
    void fields(auto& io) { io.skip(4)(money).list(offers, Width::d).list(lines, Width::d); }
};

struct WorkshopSetup {
    static constexpr Op op{0xD8};
    struct Offer : StoreLine {
        // In a Line these four bytes lie between the recipe and its price.
        void fields(auto& io) { io(recipe).skip(4); }
    };
    struct Line : Offer {
        void fields(auto& io) {
            Offer::fields(io);
            io(price);
        }
    };
    std::vector<Offer> offers;
    std::vector<Line> lines;
    // Twelve bytes pass before the lists, and no money is kept, unlike in the other two setups.
    void fields(auto& io) { io.skip(3 * 4).list(offers, Width::d).list(lines, Width::d); }
};

struct StoreText {
    std::string text;
    void fields(auto& io) { io(text); }
};
struct SellingText : StoreText {
    static constexpr Op op{0x77};
};
struct BuyingText : StoreText {
    static constexpr Op op{0x94};
};
struct WorkshopText : StoreText {
    static constexpr Op op{0xB1};
};

struct OpenSelling {
    static constexpr Op op{0x74};
    // StorePurchase sends lines of this type too, so a change of the layout changes both messages.
    struct Line {
        std::int32_t obj{}, count{}, price{};
        void fields(auto& io) { io(obj, count, price); }
        friend bool operator==(const Line&, const Line&) = default;
    };
    bool all_at_once{};
    std::vector<Line> lines;
    void fields(auto& io) { io.flag(all_at_once, Width::d).list(lines, Width::d); }
};
struct OpenBuying {
    static constexpr Op op{0x91};
    struct Line {
        std::int32_t id{};
        std::uint16_t enchant{};
        std::int32_t count{}, price{};
        // The two skipped bytes fill up the 16-bit enchant to four before the count.
        void fields(auto& io) { io(id, enchant).skip(2)(count, price); }
        friend bool operator==(const Line&, const Line&) = default;
    };
    std::vector<Line> lines;
    void fields(auto& io) { io.list(lines, Width::d); }
};
struct OpenWorkshop {
    static constexpr Op op{0xB2};
    struct Line {
        std::int32_t recipe{}, price{};
        void fields(auto& io) { io(recipe, price); }
        friend bool operator==(const Line&, const Line&) = default;
    };
    std::vector<Line> lines;
    void fields(auto& io) { io.list(lines, Width::d); }
};

struct CloseSelling {
    static constexpr Op op{0x76};
    // There is no payload: the op code says it all.
    void fields(auto&) {}
};
struct CloseBuying {
    static constexpr Op op{0x93};
    void fields(auto&) {}
};
struct CloseWorkshop {
    static constexpr Op op{0xB3};
    void fields(auto&) {}
};

// --- somebody looks into it ---

struct SellingStore {
    static constexpr Op op{0x9B};
    struct Line {
        std::int32_t obj{}, id{}, count{};
        std::uint16_t enchant{};
        std::uint32_t body{};
        std::int32_t price{};
        void fields(auto& io) {
            // Up to `body` this is the order of SellingSetup::Thing. The four bytes after the
            // price, where SellingSetup::Line has `usual`, are skipped.
            io.skip(4)(obj, id, count).skip(2)(enchant).skip(2)(body, price).skip(4);
        }
    };
    std::int32_t owner{};
    bool all_at_once{};
    std::int32_t money{};  // of who looks
    std::vector<Line> lines;
    void fields(auto& io) { io(owner).flag(all_at_once, Width::d)(money).list(lines, Width::d); }
};
struct BuyingStore {
    static constexpr Op op{0xB8};
    struct Line {
        std::int32_t obj{}, id{};  // of what the visitor could sell
        std::uint16_t enchant{};
        std::int32_t owned{}, price{}, wanted{};
        // Twelve bytes lie between what the visitor owns and the price.
        void fields(auto& io) { io(obj, id, enchant, owned).skip(4 + 2 + 4 + 2)(price, wanted); }
    };
    std::int32_t owner{}, money{};
    std::vector<Line> lines;
    void fields(auto& io) { io(owner, money).list(lines, Width::d); }
};
struct Workshop {
    static constexpr Op op{0xD9};
    struct Line {
        std::int32_t recipe{}, price{};
        // OpenWorkshop::Line has no gap between recipe and price, so the two line types cannot
        // stand in for each other.
        void fields(auto& io) { io(recipe).skip(4)(price); }
    };
    std::int32_t owner{}, mana{}, max_mana{};  // of the owner
    std::int32_t money{};
    std::vector<Line> lines;
    void fields(auto& io) { io(owner, mana, max_mana, money).list(lines, Width::d); }
};

struct WorkshopAnswer {
    static constexpr Op op{0xDA};
    std::int32_t recipe{}, mana{}, max_mana{};
    std::int32_t result{};  // as in `CraftAnswer`
    void fields(auto& io) { io.skip(4)(recipe, mana, max_mana, result); }
};

struct StorePurchase {
    static constexpr Op op{0x79};
    std::int32_t owner{};
    std::vector<OpenSelling::Line> lines;
    void fields(auto& io) { io(owner).list(lines, Width::d); }
};
struct StoreSale {
    static constexpr Op op{0x96};
    // StoreVisit keeps the goods of both kinds of store in this type, then sends the lines back as
    // they are or copies them into a StorePurchase.
    struct Line {
        std::int32_t obj{}, id{};
        std::uint16_t enchant{};
        std::int32_t count{}, price{};
        void fields(auto& io) { io(obj, id, enchant).skip(2)(count, price); }
        // StoreVisit needs this to tell whether a repeated SellingStore message brings other
        // goods.
        friend bool operator==(const Line&, const Line&) = default;
    };
    std::int32_t owner{};
    std::vector<Line> lines;
    void fields(auto& io) { io(owner).list(lines, Width::d); }
};
struct WorkshopOrder {
    static constexpr Op op{0xB6};
    // An order is for a single recipe, with neither a list nor a count.
    std::int32_t owner{}, recipe{}, price{};
    void fields(auto& io) { io(owner, recipe, price); }
};

}  // namespace kv
