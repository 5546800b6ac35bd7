#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/base/colour.h"
#include "net/world_messages.h"

// Where something is said, and how the player chooses that.
namespace kv {

// Types of lines, as the server numbers them.
enum ChatType : std::int32_t {
    SYSTEM_LINE = -1,  // of the client alone
    SAID_ALOUD = 0,
    SHOUT = 1,
    WHISPER = 2,
    PARTY_CHAT = 3,
    CLAN_CHAT = 4,
    TRADE_CHAT = 8,
    ALLIANCE_CHAT = 9,
    NAMELESS = 10,
    BY_NUMBER = 11,  // of a text of the data tables
    HERO_CHAT = 17,
    ANNOUNCEMENT = 18,  // nameless, too
    PRODUCT_NOTICE = 101,
};

constexpr Colour SYSTEM_COLOUR = Colour::hex(0xc9c2a8);
Colour chat_colour(std::int32_t type);
bool shows_speaker(std::int32_t type);
bool raises_bubble(std::int32_t type);  // above who says it

struct ChatChannel {
    const char* title;
    std::string prefix;  // typed before the text
    std::int32_t type;
};
extern const std::array<ChatChannel, 8> CHANNELS;
constexpr int WHISPERS = 7;  // among them

struct ChatTab {
    const char* title;
    std::vector<std::int32_t> types;  // none: all but system lines
    int channel;                      // that it brings along; -1: it stays
    bool shows(std::int32_t type, bool with_system) const;
};
extern const std::array<ChatTab, 7> CHAT_TABS;

// What the player has typed, as he would have without choosing a channel. A sign of a channel in
// the text wins. `partner` is whom he has whispered to last; without one he whispers to nobody.
std::string with_channel(const std::string& text, int channel, const std::string& partner);

// The text is empty when there is nothing to say; a whisper to nobody is not understood.
Say2 parse_line(const std::string& line);

std::string one_line(std::string_view text);  // without breaks and other control signs

}  // namespace kv
