#pragma once

#include <string>

namespace kv {

// Modules "50_npc_dialog" and "52_board", windows for pages of the server.
struct PagesFace {
    // One that the auction had taken, and that the player would like to see after all.
    virtual void show_auction_page(const std::string& html) = 0;

protected:
    ~PagesFace() = default;
};

}  // namespace kv
