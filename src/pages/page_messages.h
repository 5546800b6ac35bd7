#pragma once

#include <array>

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

// --- the board ---

struct OpenBoard {
    static constexpr Op op{0x57};
    static constexpr std::int32_t CLASSIC = 0, MOBILE = 0x4D42;
    std::int32_t form{};
    void fields(auto& io) { io(form); }
};

struct ShowBoard {
    static constexpr Op op{0x6E};
    static constexpr char END = '\b';
    bool shown{};
    std::array<std::string, 8> commands;  // of the board's own tabs
    std::string content;                  // its kind and a text, with END in between
    void fields(auto& io) {
        io(shown);
        if (shown) io(commands, content);
    }
};

// What the player has filled in, and where it belongs.
struct BoardWrite {
    static constexpr Op op{0x22};
    std::array<std::string, 6> words;
    void fields(auto& io) { io(words); }
};

}  // namespace kv
