/*
 * Turns what the server sends into words for the player, and recognises by fixed marks the texts
 * that are not meant as such. A message with arguments takes two steps: each argument becomes a
 * string according to its kind, with names from the game data, and the strings are then put into
 * the places of the text. They have to be passed in the order of the arguments, since a place says
 * no more than a position, counted from 1. The second step needs no services and knows nothing of
 * kinds.
 */
#include "kit/server_message.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/i18n.h"
#include "core/residences.h"
#include "core/zone_names.h"
#include "engine/base/fill.h"
#include "engine/base/regex.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "net/world_messages.h"

namespace kv {
namespace {

// 1020005 is looked up as 20005. An id of exactly 1000000 or less is left as it is.
std::string npc_name(GameData& data, std::int32_t id) {
    constexpr std::int32_t KINDS = 1'000'000;  // some senders add it
    if (id > KINDS) id -= KINDS;
    const std::string name = data.npc_name(id);
    return name.empty() ? fill("NPC #%d", id) : name;
}

}  // namespace

// A case that finds nothing to show breaks out of the switch and ends at the "#" with the id, as
// does a kind that is not listed.
std::string shown_argument(const Node& from, const ServerMessage::Argument& argument,
                           Unknown unknown) {
    using Argument = ServerMessage::Argument;
    auto& data = from.service<GameData>();
    // Ids that do not fit into 32 bits end at the limit instead of wrapping round to the id of
    // something else. Plain numbers are printed from the argument itself and lose nothing.
    const auto id = saturated<std::int32_t>(argument.number);
    switch (argument.kind) {
        case Argument::TEXT:
        case Argument::PLAYER:
            return argument.text;
        case Argument::NUMBER:
        case Argument::LONG_NUMBER:
        case Argument::SMALL_NUMBER:
            return std::to_string(argument.number);
        case Argument::NPC:
            return npc_name(data, id);
        case Argument::ITEM:
        case Argument::OWNED_ITEM:
            // An item whose own id is 0 counts as not known. The test comes first because
            // item_name is to answer only if the caller did not ask for the number.
            if (unknown == Unknown::number && data.item(id).id == 0) break;
            return data.item_name(id);
        case Argument::SKILL:
            if (unknown == Unknown::number && data.skill(id, argument.level).name.empty()) break;
            return data.skill_name(id, argument.level);
        case Argument::RESIDENCE:
            return residence_name(from, id);
        case Argument::PLACE: {
            // An argument without a place is taken to be at the origin.
            const Vec3i at = argument.place.value_or(Vec3i(0));
            return from.service<I18n>().t(from.service<ZoneNames>().at(at.x, at.y, at.z));
        }
        case Argument::SYSTEM_TEXT:
            if (auto text = data.sysstring(id); !text.empty() || unknown == Unknown::number)
                return text;
            break;
        default:
            break;
    }
    return fill("#%d", id);
}

// Goes through the text once and appends either an argument or one byte. Arguments are not read
// again, so a "$s1" in a player's text stays as typed. The letter after the "$" makes no
// difference: "$c1" and "$s1" are both the first argument.
std::string fill_message(std::string_view text, std::span<const std::string> arguments) {
    std::string filled;
    if (text.starts_with("msg #")) {  // nobody knows what it says
        // Without places to fill, the arguments are listed behind it: "msg #12" with a and b gives
        // "msg #12 [a, b]".
        filled = text;
        for (std::size_t i = 0; i < arguments.size(); ++i)
            filled += (i == 0 ? " [" : ", ") + arguments[i];
        return arguments.empty() ? filled : filled + "]";
    }
    while (!text.empty()) {
        const bool is_place = text.size() > 2 && text[0] == '$' &&
                              std::string_view("sScC").find(text[1]) != std::string_view::npos;
        // The longest number that there is an argument for: "$s10" may be the first one and a 0.
        std::size_t which = 0, length = 1;
        // With three arguments "$s10" stops at 10 > 3 and keeps 1 with a length of 3; the 0
        // follows as plain text. With ten or more it is the tenth. Stopping there also keeps the
        // number from overflowing. "$s0" finds no argument and is copied as it stands.
        for (std::size_t i = 2, number = 0; is_place && i < text.size(); ++i) {
            if (text[i] < '0' || text[i] > '9') break;
            number = number * 10 + static_cast<std::size_t>(text[i] - '0');
            if (number == 0 || number > arguments.size()) break;
            which = number, length = i + 1;
        }
        filled += which > 0 ? std::string_view(arguments[which - 1]) : text.substr(0, 1);
        text.remove_prefix(length);
    }
    return filled;
}

// A numbered message of type 0 takes its words from the game data if there is an entry for it;
// otherwise the text that came along is used. Text of nothing but blanks becomes empty, while
// other text keeps its blanks at the ends.
std::string words_of(const Node& from, const ScreenMessage& message) {
    auto& data = from.service<GameData>();
    std::string text;
    if (message.type == 0 && message.message > 0 &&
        !data.entry("sysmsg", message.message).is_null())
        text = data.sysmsg(message.message);
    if (text.empty()) text = message.text;
    return text::trim(text).empty() ? "" : text;
}

// A run of tags and blanks becomes a single space, so that words on both sides of a tag do not
// grow together: "<b>Hi</b><br>there" gives "Hi there". The pattern is built once, at the first
// call.
std::string words_of(const NpcPage& page) {
    static const Regex MARKUP("(<[^>]*>|\\s)+");
    return text::trim(MARKUP.replace(page.html, " "));
}

// The marks are compared in their exact case, but for the last two. The commas belong to them:
// "Combine1," does not match "Combine10,".
bool is_service_text(std::string_view text) {
    constexpr std::string_view BEGINNINGS[]{"CombineUiAB,",   "CombineUiB,",
                                            "CombineUiC,",    "CombinePreview,",
                                            "CombineResult,", "Combine1,",
                                            "Combine2,",      "Combine3,",
                                            "#TI_META",       "Ability Points:",
                                            "Ability A,",     "Ability B,",
                                            "NPC HTML Size:", "AUC:"};
    constexpr std::string_view PARTS[]{
        "ONLINE_UI:", "SC_OFF:", "PARTY_RES:", "GS_CLAN:", "GS_TARGET:"};
    const auto contains = [](std::string_view where, std::string_view what) {
        return where.find(what) != where.npos;
    };
    // The whole text has to be equal, so "Premium=10" is not caught.
    if (text == "Premium=1" || text == "Premium=0") return true;
    if (std::ranges::any_of(BEGINNINGS, [&](auto start) { return text.starts_with(start); }) ||
        std::ranges::any_of(PARTS, [&](auto part) { return contains(text, part); }))
        return true;
    // The copy in capitals is made last, for texts that none of the other marks has settled.
    const std::string upper = text::upper(text);
    return upper.starts_with("ACP:") || contains(upper, "SERVERADMINS:");
}

}  // namespace kv
