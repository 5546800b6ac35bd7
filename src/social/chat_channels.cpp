/*
 * Maps a line's type number to its colour, its speaker and its bubble, and turns typed text into a
 * `Say2`. A line goes through two steps: `with_channel` puts the sign of the chosen channel in
 * front, then `parse_line` reads that sign back as a type and cuts it off. The signs are written
 * down in `CHANNELS`, in `with_channel` and in `parse_line`, so a new channel has to be entered in
 * all three.
 */
#include "social/chat_channels.h"

#include <algorithm>

#include "engine/base/text.h"

namespace kv {

Colour chat_colour(std::int32_t type) {
    struct Painted {
        std::int32_t type;
        Colour colour;
    };
    constexpr Painted PAINTED[]{
        {SHOUT, Colour::hex(0xff9d3c)},       {WHISPER, Colour::hex(0xe07cff)},
        {PARTY_CHAT, Colour::hex(0x6fe86f)},  {CLAN_CHAT, Colour::hex(0x7d9dff)},
        {TRADE_CHAT, Colour::hex(0xff9ccf)},  {ALLIANCE_CHAT, Colour::hex(0xa8e06a)},
        {NAMELESS, Colour::hex(0x7fdcff)},    {15, Colour::hex(0xffd27a)},
        {16, Colour::hex(0xffd27a)},          {HERO_CHAT, Colour::hex(0x5ab4ff)},
        {ANNOUNCEMENT, Colour::hex(0x7fdcff)}};
    // A type without an entry, such as SAID_ALOUD, ends up white.
    const auto* painted = std::ranges::find(PAINTED, type, &Painted::type);
    return painted == std::end(PAINTED) ? WHITE : painted->colour;
}

bool shows_speaker(std::int32_t type) { return type != NAMELESS && type != ANNOUNCEMENT; }

bool raises_bubble(std::int32_t type) {
    return (type >= 0 && type <= 9) || (type >= 12 && type <= 17) || (type >= 20 && type <= 22);
}

// The order counts: WHISPERS and the `channel` of each tab are indices into this table.
const std::array<ChatChannel, 8> CHANNELS{{{"Общий", "", SAID_ALOUD},
                                           {"Крик", "!", SHOUT},
                                           {"Торг", "+", TRADE_CHAT},
                                           {"Группа", "#", PARTY_CHAT},
                                           {"Клан", "@", CLAN_CHAT},
                                           {"Альянс", "$", ALLIANCE_CHAT},
                                           {"Герой", "%", HERO_CHAT},
                                           {"Личка", "\"", WHISPER}}};

const std::array<ChatTab, 7> CHAT_TABS{
    {{"Все", {}, -1},
     {"Общий", {SAID_ALOUD, SHOUT, 5, HERO_CHAT, ANNOUNCEMENT, 22, PRODUCT_NOTICE}, 0},
     {"Торг", {TRADE_CHAT}, 2},
     {"Группа", {PARTY_CHAT, 15, 16}, 3},
     {"Клан", {CLAN_CHAT, ALLIANCE_CHAT}, 4},
     {"Личка", {WHISPER}, WHISPERS},
     {"Система", {SYSTEM_LINE, PRODUCT_NOTICE}, -1}}};

bool ChatTab::shows(std::int32_t type, bool with_system) const {
    // With `with_system` off, a tab without types hides SYSTEM_LINE alone; a tab with types
    // ignores the flag.
    if (types.empty()) return with_system || type != SYSTEM_LINE;
    return std::ranges::find(types, type) != types.end();
}

std::string with_channel(const std::string& text, int channel, const std::string& partner) {
    constexpr std::string_view SIGNS = "!\"#@+$%/";
    if (text.empty() || SIGNS.find(text[0]) != SIGNS.npos) return text;
    const std::string& prefix = CHANNELS[static_cast<std::size_t>(channel)].prefix;
    // Channel 7 with partner Anna makes `"Anna hi` of `hi`; without a partner it is `" hi`, which
    // parses as a whisper with an empty name.
    return prefix + (channel == WHISPERS ? partner + " " : "") + text;
}

Say2 parse_line(const std::string& line) {
    struct Sign {
        std::string_view typed;
        std::int32_t type;
    };
    // The double backtick must stand before the single one, which would match first and leave the
    // second in the text.
    constexpr Sign SIGNS[]{{"``", 15},       {"!", SHOUT},      {"#", PARTY_CHAT},
                           {"@", CLAN_CHAT}, {"+", TRADE_CHAT}, {"$", ALLIANCE_CHAT},
                           {"%", HERO_CHAT}, {"`", 16},         {"&", 14}};
    if (line.starts_with('"')) {
        const auto blank = line.find(' ');
        if (blank == line.npos) return {.type = WHISPER};
        std::string name = line.substr(1, blank - 1);
        if (name.starts_with("->")) name.erase(0, 2);
        return {text::trim(line.substr(blank)), WHISPER, name};
    }
    // A sign with nothing after it is no channel: a lone `!` is said aloud as it is.
    for (const auto& [typed, type] : SIGNS)
        if (line.size() > typed.size() && line.starts_with(typed))
            return {text::trim(line.substr(typed.size())), type, ""};
    return {line, SAID_ALOUD, ""};
}

std::string one_line(std::string_view text) {
    std::string line(text);
    // Without the cast, bytes of UTF-8 letters would be negative where `char` is signed, and
    // Cyrillic would turn into blanks.
    std::ranges::replace_if(
        line, [](char sign) { return static_cast<unsigned char>(sign) < ' ' || sign == '\x7f'; },
        ' ');
    return line;
}

}  // namespace kv
