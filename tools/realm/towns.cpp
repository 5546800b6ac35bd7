/*
 * Moves players who send a travel command, either to one of two fixed places or to coordinates
 * written in the command. The commands come from links on people's pages or from the client, and
 * move_to reads the coordinates.
 */
#include <algorithm>
#include <array>

#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "realm/residents.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

// "X Y Z", as developers write it.
void move_to(World& world, Actor& player, const std::string& place) {
    std::array<int, 3> to{};
    const auto words = text::split(place, " ", text::Empty::drop);
    // Repeated spaces leave no empty words, so exactly three must remain; with fewer or more the
    // player stays where he is.
    if (words.size() != to.size()) return;
    std::ranges::transform(words, to.begin(), [](const std::string& word) {
        return saturated<int>(leading_int(word));
    });
    world.teleport(player, world.ground({to[0], to[1], to[2]}));
}

}  // namespace

// Whoever asks for a town by its number is there.
void add_towns(Scene& scene) {
    Person& person = resident(scene, 30045);
    person.says = {"Mind the third stone of the ford. It moves."};
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& request) {
        if (request.command == "goto 1") world.teleport(player, SQUARE);
        if (request.command == "goto 2")
            world.teleport(player, world.ground(VILLAGE + Vec3i(32'138, -26'771, 0)));
        // The space at the end belongs to the prefix, so what is cut off leaves just the
        // coordinates.
        constexpr std::string_view ANYWHERE = "admin_move_to ";
        if (request.command.starts_with(ANYWHERE))
            move_to(world, player, request.command.substr(ANYWHERE.size()));
    });
}

}  // namespace kv::realm
