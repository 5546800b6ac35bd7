#pragma once

#include <string>

namespace kv {

class AuctionWindow;

// Works the auction as a player would: "lot,0", "count,20", "buy". The words stand in the source.
void drive_auction(AuctionWindow& window, const std::string& command);

}  // namespace kv
