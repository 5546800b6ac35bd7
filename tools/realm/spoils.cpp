/*
 * Pays out experience and skill points when a player brings down an NPC. add_spoils() sets the
 * amounts from the loser's life and the winner's level, and gain() books them, tells the player
 * and raises his level as far as the experience reaches, several levels at once if need be. gain()
 * serves other rewards just as well.
 */
#include "realm/spoils.h"

#include "kit/experience.h"
#include "kit/server_message.h"
#include "realm/prowess.h"
#include "realm/world.h"

namespace kv::realm {

void gain(World& world, Actor& player, std::int64_t experience, std::int32_t skill_points) {
    constexpr std::int32_t GAINED = 95, RISEN = 96, RISES = 15;
    using Argument = ServerMessage::Argument;
    UserInfo& info = player.info;
    info.exp += experience;
    info.sp += skill_points;
    player.say(ServerMessage{GAINED,
                             {{.kind = Argument::LONG_NUMBER, .number = experience},
                              {.kind = Argument::NUMBER, .number = skill_points}}});
    const int before = info.level;
    while (level_progress(info.level, info.exp) >= 1) ++info.level;
    if (info.level > before) {
        // Comes before the filling up, which needs the maxima of the new level.
        measure(player);
        if (info.hp > 0) info.hp = info.max_hp;  // that alone raises nobody from the dead
        info.mp = info.max_mp, info.cp = info.max_cp;
        player.say(ServerMessage{RISEN, {}});
        world.tell_all(SocialAction{player.obj_id, RISES});
    }
    world.show(player);
}

// A level takes about five fights, whatever it is.
void add_spoils(Scene& scene) {
    scene.on_fall([](World& world, Actor& winner, Actor& loser) {
        if (!winner.line || !loser.person.npc_id) return;
        const int level = winner.info.level;
        // A loser with 600 life gives a winner of level 10 600 * 10 / 2 = 3000 experience and 200
        // skill points.
        gain(world, winner, std::int64_t{loser.info.max_hp} * level / 2, 20 * level);
    });
}

}  // namespace kv::realm
