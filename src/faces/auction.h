#pragma once

#include <string>

namespace kv {

class Node;

struct AuctionFace {
    static constexpr std::string_view MODULE = "91_auction";

    virtual void take_line(const std::string& answer) = 0;  // of the server: "AUC:..."

    // --- for the windows that show pages of the server, see faces/pages.h ---

    // The server has pages for the auction, too. Each page that came for `window`, and each command
    // that one is about to send, is offered first. True: the auction has opened in its place.
    virtual bool takes_page(Node& window, const std::string& html) = 0;
    virtual bool takes_command(const std::string& command) = 0;

    // Whether the page shown or the last command sent belongs to the auction, whose own window the
    // player has left for its pages. He gets a button then that calls `return_from`.
    virtual bool is_left_to(const std::string& html, const std::string& command) const = 0;
    virtual void return_from(Node& window, const std::string& html, const std::string& command) = 0;

protected:
    ~AuctionFace() = default;
};

}  // namespace kv
