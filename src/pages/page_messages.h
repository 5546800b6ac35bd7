#pragma once

#include "net/fields.h"

namespace kv {

// What a link of a page asks for that is no command.
struct LinkRequest {
    static constexpr Op op{0x20};
    std::string link;
    void fields(auto& io) { io(link); }
};

// The server would like the player to see a website.
struct WebsiteNotice {
    static constexpr Op op{0xFF};
    static constexpr std::uint8_t WEBSITE = 3;  // others mean something else
    std::uint8_t kind{};
    std::string url;
    void fields(auto& io) {
        io(kind);
        if (kind == WEBSITE) io(url);
    }
};

}  // namespace kv
