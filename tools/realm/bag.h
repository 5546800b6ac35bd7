#pragma once

#include "faces/item.h"

namespace kv::realm {

class World;
struct Actor;

// What a player owns: `player.extra<Bag>()`. Features change it with the calls below, which tell
// him so.
struct Bag {
    Items items;
    bool packed = false;  // from then on he reads what comes and goes
};

using kv::MONEY;

std::int32_t price_of(std::int32_t item);  // at merchants
std::int32_t worth(std::int32_t item);     // what they pay for one; 0: nobody wants it
std::int64_t price_of(std::int32_t item, int enchant);
std::int64_t value_of(std::int32_t item, int enchant);  // what others pay for one at most
std::uint32_t body_of(std::int32_t item);  // where a kind is worn, as `ItemRecord::body`

std::int64_t owned(Actor& player, std::int32_t item);  // how many of a kind, worn ones aside
std::int32_t purse(Actor& player);                     // his money
ItemRecord& give(World& world, Actor& player, std::int32_t item, std::int64_t count = 1);
void give(World& world, Actor& player, const ItemRecord& like);             // as sharp as that one
void send_to(World& world, std::string_view name, const ItemRecord& like);  // who may be away
bool take(Actor& player, std::int32_t item, std::int64_t count = 1);  // false: he has not so many
bool pay(Actor& player, std::int64_t money);    // false: he has too little, and reads so
bool use_up(Actor& player, std::int32_t item);  // one, without a word about it; false: he has none

// One of his things, or null; and what has become of it.
ItemRecord* belonging(const Actor& player, std::int32_t obj);
bool can_part_with(const ItemRecord& item);  // he neither wears it nor has it lent or for an errand
void changed(const Actor& player, const ItemRecord& item);
void remove(Actor& player, std::int32_t obj, std::int64_t count);
void hand_over(World& world, Actor& from, Actor& to, std::int32_t obj, std::int32_t count);

void show_dressed(World& world, Actor& player);  // to all, in what he wears now

}  // namespace kv::realm
