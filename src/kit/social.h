#pragma once

#include <string>
#include <string_view>

#include "engine/base/colour.h"
#include "engine/base/node.h"
#include "engine/render/texture.h"

// What windows need to know of players, and say to them.
namespace kv {

class Picture;

inline constexpr Colour ONLINE = Colour::hex(0x8fd18f), OFFLINE = Colour::hex(0x6a6a6a);
void make_dot(Node& parent, bool online);
Picture& make_crest(Node& parent, TexturePtr crest, float height = 24);  // empty without one

// The player whom this one has chosen, "" when that is nobody, or no player.
std::string target_player(const Node& from);

void whisper_to(Node& from, const std::string& name);  // asks for the words
void send_whisper(const Node& from, const std::string& name, const std::string& text);
void hint(const Node& from, const std::string& text);  // a grey line in the chat

bool is_gm(const Node& from);  // the player is a game master

// With the quotes, dashes and blanks that every keyboard has.
std::string plain_punct(std::string_view text);

}  // namespace kv
