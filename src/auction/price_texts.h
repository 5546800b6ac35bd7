#pragma once

#include <optional>
#include <string>

#include "auction/records.h"
#include "engine/ui/phrase.h"

// How the auction writes prices and what is on sale. `from` is any node in the tree.
namespace kv {

class Node;

std::string thousands(const Node& from, int times);  // "кк", or "kk" where that is usual

std::string rough_price(const Node& from, double price);        // "1.9к", for tiles
std::string short_price(const Node& from, std::int64_t price);  // "1.99к", for buttons
std::string exact_price(double price);                          // "1 999.50"
std::string exact_unit_price(const AuctionLot& lot);
std::string percent_text(double percent);  // "2.5"

// What a player has typed, "1.5кк" too: 0 for nothing, -1 for what is no price.
std::int64_t typed_price(std::string_view text);

std::string time_left(const Node& from, std::int64_t until, std::int64_t now);  // unix seconds
std::string currency_word(const Node& from, std::int32_t currency);             // after an amount
std::string currency_title(const Node& from, std::int32_t currency);            // on a button

std::string order_title(const Node& from, const AuctionOrder& order);
std::string package_title(const Node& from, const AuctionPackage& package);

}  // namespace kv
