/*
 * Puts a rider on the bridge and lets players mount and dismount. The smith's talk offers a link
 * that fits the player's present state, and the click comes back as a bypass command that sets or
 * clears the mount. Action 38 can only end a ride, not begin one. They share person.mount as their
 * state: 0 means on foot, another number is the mount.
 */
#include "realm/accounts.h"
#include "realm/world.h"

namespace kv::realm {

// Somebody rides over the bridge and back. Players get a horse, too, until they would rather walk.
void add_horses(Scene& scene) {
    constexpr int HORSE = 20'600;
    scene.people.push_back({.who = {.name = "Tamsin",
                                    .sex = 1,
                                    .pos = {-900, 110, 0},
                                    .level = 27,
                                    .paperdoll = wearing({{CHEST, 62}, {LEGS, 63}, {FEET, 64}}),
                                    .max_hp = 600},
                            .walk = {{-900, 110, 0}, {-4000, 110, 0}},
                            .mount = HORSE});
    scene.on<ActionUse>([](World& world, Actor& player, const ActionUse& wish) {
        constexpr std::int32_t MOUNT = 38, HAS_NO_HORSE = 2421;
        if (wish.action != MOUNT) return;
        // Action 38 gets a rider down, since 0 takes the mount away; somebody on foot gets message
        // 2421 instead of a horse.
        player.person.mount ? world.mount(player, 0) : player.say(MessageNumber{HAS_NO_HORSE});
    });
    scene.on_talk([](World&, const Actor& player, const Actor& other) -> std::string {
        constexpr int SMITH = 30001;
        if (other.person.npc_id != SMITH) return "";
        return player.person.mount
                   ? "<br><a action=\"bypass -h walk\">I would rather walk again</a>"
                   : "<br><a action=\"bypass -h ride\">I should like to ride</a>";
    });
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& request) {
        if (request.command == "ride") {
            world.mount(player, HORSE);
            world.answer(player, "Hold on to the mane. He knows the way. He just doesn't like it.");
        } else if (request.command == "walk") {
            world.mount(player, 0);
            world.answer(player, "He thanks you. With his ears.");
        }
    });
}

}  // namespace kv::realm
