#pragma once

#include <string>
#include <string_view>

namespace kv {

// A window for pages of the server. There are two, for what an NPC says and for the board.
struct PagesFace {
    static constexpr std::string_view NPC_DIALOG = "50_npc_dialog";  // module

    // One that the auction had taken, and that the player would like to see after all.
    virtual void show_auction_page(const std::string& html) = 0;

protected:
    ~PagesFace() = default;
};

}  // namespace kv
