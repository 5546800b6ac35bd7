#pragma once

#include <string>

namespace kv {

// Module "91_auction".
struct AuctionFace {
    virtual void take_line(const std::string& answer) = 0;  // of the server: "AUC:..."

protected:
    ~AuctionFace() = default;
};

}  // namespace kv
