#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "net/fields.h"

// Things for other things, without a price.
namespace kv {

// The kind of an item in 16 bits. What is no item, such as fame, counts down from the end.
struct ShortItemId {
    std::int32_t id{};
    void fields(auto& io) {
        constexpr int FIRST_SPECIAL = 65001, END = 65536;
        auto code = static_cast<std::uint16_t>(id);
        io(code);
        id = code < FIRST_SPECIAL ? code : code - END;
    }
    friend bool operator==(const ShortItemId&, const ShortItemId&) = default;
};

struct Exchange {
    struct Ingredient : ShortItemId {
        std::uint16_t type2{};
        std::int32_t count{};
        std::uint16_t enchant{};
        void fields(auto& io) {
            ShortItemId::fields(io);
            io(type2, count, enchant).skip(8);
        }
        friend bool operator==(const Ingredient&, const Ingredient&) = default;
    };
    struct Product : ShortItemId {
        std::uint32_t body{};  // bits of the places where it can be worn
        std::uint16_t type2{};
        std::int32_t count{};
        std::uint16_t enchant{};
        void fields(auto& io) {
            ShortItemId::fields(io);
            io(body, type2, count, enchant).skip(8);
        }
        friend bool operator==(const Product&, const Product&) = default;
    };
    std::int32_t id{};
    std::int32_t mark_a{}, mark_b{};  // the server wants them back
    std::vector<Product> products;
    std::vector<Ingredient> ingredients;

    void fields(auto& io) {
        auto gives = static_cast<std::uint16_t>(products.size());
        auto takes = static_cast<std::uint16_t>(ingredients.size());
        io(id, mark_a, mark_b).skip(1)(gives, takes);
        io.elements(products, gives).elements(ingredients, takes);
    }
    friend bool operator==(const Exchange&, const Exchange&) = default;
};

// A part of a list.
struct ExchangePage {
    static constexpr Op op{0xD0};
    std::int32_t list{};
    std::int32_t number = 1;
    bool last{};
    std::vector<Exchange> exchanges;
    void fields(auto& io) {
        io(list, number).flag(last, Width::d).skip(4).list(exchanges, Width::d);
    }
};

struct ExchangeRequest {
    static constexpr Op op{0xA7};
    std::int32_t list{}, exchange{}, amount{};
    std::int32_t mark_a{}, mark_b{};
    void fields(auto& io) { io(list, exchange, amount, mark_a, mark_b); }
};

}  // namespace kv
