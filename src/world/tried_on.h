#pragma once

#include <cstdint>
#include <span>

#include "figures/player_look.h"

namespace kv {

class Node;
struct Ride;
struct UserInfo;

// Something that the player may get.
struct OfferedItem {
    std::int32_t id{};
    std::uint32_t body{};  // bits of the places where it is worn; 0: as the tables have it
};
using Offer = std::span<const OfferedItem>;

std::uint32_t worn_at(const Node& from, const OfferedItem& item);  // as `body`, or by the tables
bool can_try_on(const Node& from, Offer items);  // whether anything of them would be seen
PlayerLook player_dressed_in(const Node& from, Offer items);  // over what he wears
Ride ride_of(const UserInfo& own);                            // whom the player rides on

}  // namespace kv
