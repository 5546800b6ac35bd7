#pragma once

#include <array>
#include <optional>
#include <vector>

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

// What the player has filled in, and where it belongs.
struct BoardWrite {
    static constexpr Op op{0x22};
    std::array<std::string, 6> words;
    void fields(auto& io) { io(words); }
};

// --- newcomers ---

struct TutorialPage {
    static constexpr Op op{0xA0};
    std::string html;
    void fields(auto& io) { io(html); }
};
struct TutorialEnd {
    static constexpr Op op{0xA3};
    void fields(auto&) {}
};

// There is a hint with this number; the player asks for it when he likes.
struct HintNotice {
    static constexpr Op op{0xA1};
    std::optional<std::int32_t> hint;
    void fields(auto& io) { io(hint); }
};
struct HintRequest {
    static constexpr Op op{0x7D};
    std::int32_t hint{};
    void fields(auto& io) { io(hint); }
};

// What the player does for the first time: the server names what it waits for, and hears of each
// deed once.
struct Deed {
    enum : std::int32_t { MOVE = 1, TURN = 2, TURN_AGAIN = 8, SIT = 0x800000 };  // bits
};
struct AwaitedDeeds {
    static constexpr Op op{0xA2};
    std::int32_t deeds{};
    void fields(auto& io) { io(deeds); }
};
struct DeedDone {
    static constexpr Op op{0x7E};
    std::int32_t deed{};
    void fields(auto& io) { io(deed); }
};

struct TutorialLink {
    static constexpr Op op{0x7B};
    std::string link;
    void fields(auto& io) { io(link); }
};

// --- heroes ---

struct Hero {
    std::string name;
    std::int32_t class_id{};
    std::string clan;
    std::int32_t clan_crest{};
    std::string ally;
    std::int32_t ally_crest{};
    std::optional<std::int32_t> times;  // that he has been one; none: the message ends before
    void fields(auto& io) { io(name, class_id, clan, clan_crest, ally, ally_crest, times); }
};
struct HeroList {
    static constexpr Op op{0xFE, 0x23};
    std::vector<Hero> heroes;
    void fields(auto& io) { io.list(heroes, Width::d, 1000); }
};

}  // namespace kv
