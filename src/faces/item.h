#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "engine/base/ordered_map.h"
#include "engine/base/signal.h"

namespace kv {

inline constexpr std::int32_t MONEY = 57;  // kind of item

// An item that somebody owns, as the server describes it.
struct ItemRecord {
    std::uint16_t type1{};
    std::int32_t obj{};  // this very one
    std::int32_t id{};   // its kind
    std::int32_t count = 1;
    std::uint16_t type2{};  // 0 weapon, 1 armour, 2 accessory, 3 quest item, 4 money, 5 other
    std::uint16_t custom1{};
    bool equipped{};
    std::uint32_t body{};  // bits of the places where it can be worn
    std::uint16_t enchant{};
    std::uint16_t custom2{};
    std::uint16_t aug1{}, aug2{};  // augmentation options; 0: none
    std::int32_t mana{};           // minutes left; 0 or less: it does not wear off

    void fields(auto& io) {
        std::uint16_t worn = equipped;
        io(type1, obj, id, count, type2, custom1, worn, body, enchant, custom2, aug1, aug2, mana);
        equipped = worn != 0;
    }
    friend bool operator==(const ItemRecord&, const ItemRecord&) = default;
};

// What lists of trades, warehouses and freight tell of an item.
struct ListedItem : ItemRecord {
    void fields(auto& io) { io(type1, obj, id, count, type2, custom1, body, enchant); }
};

using Items = OrderedMap<std::int32_t, ItemRecord>;  // by `obj`

struct InventoryFace {
    static constexpr std::string_view MODULE = "40_inventory";

    // Right edge on the screen of what he wears; none while the bag is closed.
    virtual std::optional<float> worn_end() const = 0;

protected:
    ~InventoryFace() = default;
};

}  // namespace kv
