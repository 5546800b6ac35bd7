/*
 * Turns what is known of a person into the numbers that clients are told. `info_of` makes the full
 * `UserInfo` from a `Person`; `appearance` picks from it, and from the present state of the
 * `Actor`, what others see, and `npc_id` decides between the two kinds of message. Both kinds
 * share the fields that `seen` copies. The place is no part of the kept info, so callers hand it
 * in each time.
 */
#include "realm/actor.h"

#include <algorithm>

#include "engine/base/text.h"
#include "realm/accounts.h"
#include "realm/prowess.h"
#include "sampleworld/creatures.h"
#include "sampleworld/players.h"

namespace kv::realm {
namespace {

constexpr int SPEED = 120;  // units a second

// What all who are there have in common.
template <class Info>
Info seen(const Actor& actor, Vec3i pos) {
    const UserInfo& own = actor.info;
    Info info;
    info.obj_id = own.obj_id;
    info.pos = pos;
    info.heading = own.heading;
    info.name = own.name;
    info.title = own.title;
    info.patk_spd = own.patk_spd;
    info.run_spd = own.run_spd;
    info.walk_spd = own.walk_spd;
    info.swim_run_spd = own.swim_run_spd;
    info.swim_walk_spd = own.swim_walk_spd;
    info.move_mult = own.move_mult;
    info.col_radius = own.col_radius;
    info.col_height = own.col_height;
    info.pvp_flag = own.pvp_flag;
    info.karma = own.karma;
    info.abnormal = own.abnormal;
    info.team = own.team;
    info.enchant = own.enchant;
    info.running = own.running;
    // Follows from the time of calming down, so there is no second flag to keep in step with it.
    info.combat = actor.calm_ms != 0;
    info.dead = own.hp <= 0;
    return info;
}

// Half of the whole.
double height(const Person& person) {
    // An NPC is as tall as its own kind, anybody else as his race and sex. A whole of 48 gives 24.
    const double whole = person.npc_id ? sample::height_of(person.npc_id)
                                       : sample::height_of(person.who.race, person.who.sex != 0);
    return whole / 2;
}

}  // namespace

bool same_name(std::string_view a, std::string_view b) { return text::fold(a) == text::fold(b); }
// Folds in the same way as `same_name`, so a map in this order takes two names for one key just
// when that function calls them the same.
bool NameOrder::operator()(std::string_view a, std::string_view b) const {
    return text::fold(a) < text::fold(b);
}

// With 0 everything that a mount sets is taken back, and the speed returns to `SPEED`, whatever it
// was before. Telling others is left to the caller.
void saddle(Actor& actor, int npc_id) {
    constexpr double LIFTS = 12;
    constexpr int GALLOP = 180;
    actor.person.mount = npc_id;
    actor.info.run_spd = npc_id ? GALLOP : SPEED;
    actor.info.mount_type = npc_id ? 1 : 0;
    actor.info.mount_id = npc_id ? NPC_ID_BASE + npc_id : 0;
    // Counted from the person again instead of added to the present value, so changing from one
    // mount to another still lifts him by 12 only once.
    actor.info.col_height = height(actor.person) + (npc_id ? LIFTS : 0);
}

UserInfo info_of(const Person& person) {
    const CharacterSummary& who = person.who;
    UserInfo info;
    info.obj_id = who.obj_id;
    info.name = who.name;
    info.title = person.title;
    info.race = who.race;
    info.sex = who.sex;
    info.base_class = who.base_class;
    info.class_id = who.class_id;
    info.hair_style = who.hair_style;
    info.hair_color = who.hair_color;
    info.face = who.face;
    info.paperdoll = who.paperdoll;
    info.name_color = 0xFFFFFF;
    info.level = std::max(1, who.level);
    info.exp = who.exp;
    info.sp = who.sp;
    // Needs class and level, and comes before the next lines so that the person's own maxima have
    // the last word on life and mana.
    endow(info);
    // Everybody begins at full strength, as `who.hp` isn't read. A maximum of 1500 also gives 750
    // of `cp`.
    info.hp = info.max_hp = static_cast<int>(who.max_hp);
    info.mp = info.max_mp = static_cast<int>(who.max_mp);
    info.cp = info.max_cp = info.max_hp / 2;
    info.max_load = 80'000;
    info.inventory_limit = 80;
    info.patk_spd = 450;
    info.matk_spd = 333;
    info.run_spd = info.swim_run_spd = SPEED;
    info.walk_spd = info.swim_walk_spd = SPEED / 2;
    info.running = true;
    info.move_mult = 1;
    info.col_radius = 9;
    info.col_height = height(person);
    info.patk_range = 40;
    info.crit = 200;
    return info;
}

StatusUpdate health(const Actor& actor) {
    return {actor.obj_id,
            {{StatusUpdate::HP, actor.info.hp}, {StatusUpdate::MAX_HP, actor.info.max_hp}}};
}

Packet appearance(const Actor& actor, Vec3i pos, const std::string& title) {
    const UserInfo& own = actor.info;
    if (actor.person.npc_id) {
        auto info = seen<NpcInfo>(actor, pos);
        info.npc_id = NPC_ID_BASE + actor.person.npc_id;
        info.attackable = actor.person.attackable;
        // An empty title means that the NPC's own one, set by `seen`, stays.
        if (!title.empty()) info.title = title;
        return write(info);
    }
    auto info = seen<PlayerInfo>(actor, pos);
    info.race = own.race;
    info.sex = own.sex;
    info.base_class = own.base_class;
    info.hair_style = own.hair_style;
    info.hair_color = own.hair_color;
    info.face = own.face;
    info.paperdoll[0] = own.paperdoll[0];
    // Places 1 to 5 are left out here. `HEAD`, which is 6, lands at 1, `RIGHT_HAND` at 2, and the
    // last of the 17, at 16, lands at 11.
    std::copy(own.paperdoll.begin() + HEAD, own.paperdoll.end(), info.paperdoll.begin() + 1);
    info.clan_id = own.clan_id;
    info.clan_crest = own.clan_crest;
    info.ally_id = own.ally_id;
    info.ally_crest = own.ally_crest;
    info.standing = !actor.sits;
    info.mount_type = own.mount_type;
    info.private_store = own.private_store;
    info.cubics = own.cubics;
    info.noble = own.noble;
    info.hero = own.hero;
    info.name_color = own.name_color;
    info.title_color = own.title_color;
    return write(info);
}

}  // namespace kv::realm
