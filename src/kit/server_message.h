#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/numbers.h"
#include "net/fields.h"

namespace kv {

class Node;
struct NpcPage;
struct ScreenMessage;

// What the server reports: the number of a text of the data tables, and what is to be put into it.
struct ServerMessage {
    static constexpr Op op{0x64};

    struct Argument {
        enum Kind : std::int32_t {
            TEXT = 0,
            NUMBER = 1,
            NPC = 2,
            ITEM = 3,
            SKILL = 4,
            RESIDENCE = 5,
            LONG_NUMBER = 6,
            PLACE = 7,
            OWNED_ITEM = 8,
            PLAYER = 12,
            SYSTEM_TEXT = 13,
            SMALL_NUMBER = 20,
        };
        std::int32_t kind = SMALL_NUMBER;  // the shortest one
        std::int64_t number{};             // or what the tables know the thing by
        std::string text{};
        std::int32_t level = 1;        // of a skill
        std::optional<Vec3i> place{};  // none: the message was cut short

        void fields(auto& io) {
            io(kind);
            if (kind == TEXT || kind == PLAYER) {
                io(text);
            } else if (kind == PLACE) {
                io(place);
            } else if (kind == LONG_NUMBER) {
                io(number);
            } else if (kind == SMALL_NUMBER) {
                auto small = static_cast<std::uint8_t>(number);
                io(small);
                number = small;
            } else {
                auto id = saturated<std::int32_t>(number);
                io(id);
                number = id;
                if (kind == SKILL) io(level);
                if (kind == OWNED_ITEM) io.skip(4);
            }
        }
    };

    std::int32_t id{};
    std::vector<Argument> arguments{};
    void fields(auto& io) { io(id).list(arguments, Width::d); }
};

// What stands for it in a text, in the player's language. An item or skill that nobody knows is
// "#5", in the chat "предмет #5" or "умение #5"; a text is "" or "#5".
enum class Unknown : std::uint8_t { number, described };
std::string shown_argument(const Node& from, const ServerMessage::Argument& argument,
                           Unknown unknown = Unknown::number);

// Puts the arguments in the places of a text, which are "$s1" and the like. What an argument holds
// is never taken for such a place.
std::string fill_message(std::string_view text, std::span<const std::string> arguments);

// What is to be read on the screen: its own text, or the one that the data tables know by its
// number.
// "" when there is neither.
std::string words_of(const Node& from, const ScreenMessage& message);
std::string words_of(const NpcPage& page);  // in one line

// Texts in which the server talks to the client, not to the player.
bool is_service_text(std::string_view text);

}  // namespace kv
