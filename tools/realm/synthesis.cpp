/*
 * Merges two rings of one kind into the next kind, over text commands and text replies. Opening
 * the window clears the stored first ring; check then answers as each piece is put in and takes
 * nothing. carry_out reads the object ids from the execute command, tests them afresh against the
 * bag and only then removes rings and gives the product. A player's first entry brings him rings
 * to begin with.
 */
#include <fmt/format.h>

#include <algorithm>

#include "engine/base/chance.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "kit/server_message.h"
#include "realm/bag.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

// Two alike make one of the next; a gem lets it succeed for certain.
constexpr std::int32_t RINGS[]{20, 44, 68, 92, 116, 140, 164, 188};
constexpr std::int32_t GEMS[]{2130, 2131, 2132, 2133, 2134};  // any of them
constexpr int CHANCE = 60;                                    // percent, without the gem

void say(const Actor& player, std::string text) {
    constexpr std::int32_t TEXT_ALONE = 1983;
    player.say(ServerMessage{TEXT_ALONE,
                             {{.kind = ServerMessage::Argument::TEXT, .text = std::move(text)}}});
}

bool is_gem(std::int32_t kind) { return std::ranges::count(GEMS, kind) > 0; }

// 0: nothing comes of it.
std::int32_t product_of(std::int32_t ring) {
    // One comparison catches both a ring not in the list, where found is the end, and the last
    // ring, which has no successor. 44 gives 68; 188 gives 0.
    const auto* found = std::ranges::find(RINGS, ring);
    return found >= std::end(RINGS) - 1 ? 0 : found[1];
}

// His own, and not on his finger.
std::int32_t kind_of(Actor& player, std::int32_t obj) {
    // A missing or worn item counts as kind 0, which neither product_of nor is_gem accepts.
    const ItemRecord* item = belonging(player, obj);
    return item && !item->equipped ? item->id : 0;
}

// Remembers the ring put in slot 1, so that check can compare slot 2 with it; carry_out does not
// read it.
struct Attempt {
    std::int32_t first = 0;  // object
};

// "_combine_item2_OBJECT"
void check(Actor& player, std::int64_t slot, std::int32_t obj) {
    std::int32_t& first = player.extra<Attempt>().first;
    const std::int32_t kind = kind_of(player, obj), ring = kind_of(player, first);
    const bool fits = slot == 1   ? product_of(kind) != 0
                      : slot == 2 ? obj != first && kind == ring
                                  : is_gem(kind);
    if (fits && slot == 2) say(player, fmt::format("CombineUiC,{}", fmt::join(GEMS, ",")));
    say(player, fmt::format("Combine{},{}", slot, fits ? "ok" : "no"));
    // kind_of gives 0 for a worn ring as for a missing one, so the item is looked up again to tell
    // the player which it was.
    const ItemRecord* item = belonging(player, obj);
    if (!fits && item && item->equipped) return say(player, "Take the ring off first.");
    if (!fits) return say(player, "Only two rings of one kind become another.");
    if (slot == 1) {
        first = obj;
        return say(player, fmt::format("CombineUiB,{}", kind));
    }
    say(player, fmt::format("CombinePreview,{},{}", product_of(ring), slot == 2 ? CHANCE : 100));
}

// "_combine_execute_OBJECT_OBJECT_OBJECT", the last one a gem or missing
void carry_out(World& world, Actor& player, const std::vector<std::string>& objects) {
    static Chance chance;
    const auto obj = [&objects](std::size_t i) {
        return i < objects.size() ? saturated<std::int32_t>(leading_int(objects[i])) : 0;
    };
    const std::int32_t kind = kind_of(player, obj(0)), product = product_of(kind);
    // A third part in the command means a gem was put in: 5_6 has none, 5_6_7 has one.
    const bool helped = objects.size() > 2;
    if (!product || obj(0) == obj(1) || kind_of(player, obj(1)) != kind ||
        (helped && !is_gem(kind_of(player, obj(2))))) {
        say(player, "CombineResult,fail");
        return say(player, "These things are not yours any more.");
    }
    // A gem skips the roll; without one, 1 to 60 out of 100 succeeds.
    const bool good = helped || chance.whole(1, 100) <= CHANCE;
    if (helped) remove(player, obj(2), 1);
    // The first ring goes only on success, the second either way: 20 and 20 become 44, or one 20
    // stays.
    if (good) remove(player, obj(0), 1);
    remove(player, obj(1), 1);  // breaks when it fails
    if (good) give(world, player, product);
    say(player, good ? fmt::format("CombineResult,success,{}", product) : "CombineResult,fail");
}

void obey(World& world, Actor& player, const BypassRequest& wish) {
    constexpr std::string_view ITEM = "_combine_item", EXECUTE = "_combine_execute_";
    if (wish.command == "_combine_ui_open") {
        player.extra<Attempt>() = {};
        say(player,
            fmt::format("CombineUiAB,{}", fmt::join(std::begin(RINGS), std::end(RINGS) - 1, ",")));
    } else if (wish.command.starts_with(ITEM)) {
        // _combine_item1_500 leaves 1_500, which is slot 1 and object 500; a command without
        // exactly two parts is dropped unanswered.
        const auto parts = text::split(wish.command.substr(ITEM.size()), "_");
        if (parts.size() == 2)
            check(player, leading_int(parts[0]), saturated<std::int32_t>(leading_int(parts[1])));
    } else if (wish.command.starts_with(EXECUTE)) {
        carry_out(world, player, text::split(wish.command.substr(EXECUTE.size()), "_"));
    } else if (wish.command == "interface?faq") {
        player.say(NpcPage{0,
                           "<html><title>Rings</title><body>Two rings of one kind become one of "
                           "the next.<br>Six times in ten, that is: otherwise one of them breaks. "
                           "A gemstone, of whatever grade, holds them together.</body></html>"});
    }
}

}  // namespace

// Rings out of rings, for clients that know of it.
void add_synthesis(Scene& scene) {
    scene.offer("combine");
    scene.on_entry([](World& world, Actor& player) {
        struct Gift {
            bool given = false;
        };
        // exchange sets the flag and returns its old value, so an entry that finds it set stops
        // here.
        if (std::exchange(player.extra<Gift>().given, true)) return;
        // Two alike, and one of each that may come of them.
        for (const int ring : {0, 0, 1, 2}) give(world, player, RINGS[ring]);
    });
    scene.on<BypassRequest>(obey);
}

}  // namespace kv::realm
