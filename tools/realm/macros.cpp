/*
 * Keeps each player's macros, sends them back whole after a change, and obeys two typed commands.
 * Saving and removing both end in tell, which counts the revision up and reports the present list.
 * The state lies in the player's own Macros, so one list does not touch another.
 */
#include "kit/server_message.h"
#include "net/world_messages.h"
#include "realm/world.h"
#include "skills/macro_messages.h"

namespace kv::realm {
namespace {

struct Macros {
    std::map<std::int32_t, Macro> all;
    std::int32_t revision = 0, last_id = 0;
};

void keep(Actor& player, Macro macro) {
    constexpr std::size_t MOST = 24;
    auto& macros = player.extra<Macros>();
    // Id 0 asks for a new macro. With 24 kept already it stays 0, matches nothing in the next
    // check and is dropped without a word.
    if (macro.id == 0 && macros.all.size() < MOST) macro.id = ++macros.last_id;
    if (macro.id == macros.last_id || macros.all.contains(macro.id))
        macros.all[macro.id] = std::move(macro);
}

void tell(Actor& player) {
    auto& [all, revision, last_id] = player.extra<Macros>();
    MacroNews news{++revision, static_cast<std::uint8_t>(all.size()), {}};
    // An empty list still needs one message, with a count of 0; otherwise there is one for each
    // macro, all with the same revision.
    if (all.empty()) player.say(news);
    for (const auto& [id, macro] : all) {
        news.macro = macro;
        player.say(news);
    }
}

// A newcomer has one to begin with.
void greet(World&, Actor& player) {
    // last_id does not fall when macros are removed, so somebody who has thrown them all away does
    // not get this one again.
    if (player.extra<Macros>().last_id == 0)
        keep(player, {.name = "Good evening",
                      .desc = "A bow, a breath, a word",
                      .acronym = "HI",
                      .icon = 55,
                      .commands = {{.type = MacroCommand::TEXT, .value = 26, .text = "/socialbow"},
                                   {.type = MacroCommand::DELAY, .value = 2, .text = "/delay 2"},
                                   {.type = MacroCommand::TEXT, .text = "Good evening!"}}});
    tell(player);
}

void obey(World& world, Actor& player, const UserCommand& wish) {
    constexpr std::int32_t WHERE_AM_I = 0, UNSTUCK = 52, YOU_ARE_HERE = 910;
    constexpr int PRAYER_MS = 5000;
    if (wish.command == WHERE_AM_I)
        player.say(ServerMessage{
            YOU_ARE_HERE,
            {{.kind = ServerMessage::Argument::PLACE, .place = world.place(player)}}});
    if (wish.command == UNSTUCK)
        world.after(PRAYER_MS, player, [](World& there, Actor& one) {
            // Checked when the five seconds are over: whoever has died meanwhile stays where he
            // is.
            if (one.info.hp > 0) there.teleport(one, SQUARE);
        });
}

}  // namespace

// Players' macros, and the commands that they type.
void add_macros(Scene& scene) {
    scene.on_entry(greet);
    scene.on<MacroSave>([](World&, Actor& player, const MacroSave& wish) {
        keep(player, wish.macro);
        tell(player);
    });
    scene.on<MacroRemoval>([](World&, Actor& player, const MacroRemoval& wish) {
        player.extra<Macros>().all.erase(wish.id);
        tell(player);
    });
    scene.on<UserCommand>(obey);
}

}  // namespace kv::realm
