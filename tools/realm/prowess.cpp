#include "realm/prowess.h"

#include <algorithm>

#include "kit/peoples.h"
#include "realm/actor.h"
#include "realm/bag.h"
#include "sampleworld/item_kinds.h"

namespace kv::realm {
namespace {

// What somebody with the usual gifts has, which are those of a human fighter, and a mage's wits.
constexpr int STR = 40, DEX = 30, CON = 43, INT = 40, WIT = 11, MEN = 25;

int by(int value, int gift, int usual) { return value * gift / usual; }
int by_level(int value, int level) { return value * (50 + level) / 50; }

int life(int level, int con) { return by(90 + 35 * level, con, CON); }
int mana(int level, int men) { return by(40 + 15 * level, men, MEN); }

// Of all that he wears. Each step of sharpening may add to it.
int worn(const Actor& actor, std::string_view stat, int step = 0) {
    int sum = 0;
    for (std::size_t i = 0; i < actor.info.paperdoll.size(); ++i) {
        const int own = sample::stat_of(actor.info.paperdoll[i], stat);
        const ItemRecord* item = belonging(actor, actor.info.paperdoll_obj[i]);
        if (own > 0) sum += own + (item ? step * item->enchant : 0);
    }
    return sum;
}

int left_by(int defence, int damage) { return std::max(1, damage * 100 / (100 + defence)); }

}  // namespace

void endow(UserInfo& who) {
    const auto& [intellect, str, con, men, dex, wit] =
        peoples::start_class(who.base_class).stats;  // as players read it when they choose
    who.int_ = intellect, who.str = str, who.con = con, who.men = men, who.dex = dex, who.wit = wit;
    who.max_hp = life(who.level, con);
    who.max_mp = mana(who.level, men);
}

void measure(Actor& actor) {
    UserInfo& who = actor.info;
    constexpr int BARE = 10, SKIN = 40, FISTS = 379;  // attack, defence and speed without anything
    constexpr int STEP = 3;                           // of sharpening
    if (actor.person.npc_id) {
        who.patk = who.matk = actor.person.strength;
        who.pdef = who.mdef = by_level(SKIN, who.level);
        return;
    }
    const int speed = worn(actor, "speed");
    // A staff strikes with its bearer's mind, all else with his arms.
    const bool staff = worn(actor, "matt") > worn(actor, "patt");
    const int attack = BARE + worn(actor, "patt", STEP);
    who.patk = by_level(staff ? by(attack, who.int_, INT) : by(attack, who.str, STR), who.level);
    who.matk = by_level(by(BARE + worn(actor, "matt", STEP), who.int_, INT), who.level);
    who.patk_spd = by(speed ? speed : FISTS, 2 * DEX + who.dex, 3 * DEX);
    who.matk_spd = by(333, 2 * WIT + who.wit, 3 * WIT);
    who.pdef = by_level(SKIN + worn(actor, "pdef", STEP) + worn(actor, "shield_pdef", STEP) / 5,
                        who.level);
    who.mdef = by_level(by(SKIN + worn(actor, "mdef", STEP), who.men, MEN), who.level);
    who.accuracy = who.evasion = who.dex + who.level;
    if (!actor.line) return;  // the others live as long as their place in the world wants it
    who.max_hp = life(who.level, who.con);
    who.max_mp = mana(who.level, who.men) + worn(actor, "mpbonus");
    who.max_cp = who.max_hp / 2;
    who.hp = std::min(who.hp, who.max_hp);
    who.mp = std::min(who.mp, who.max_mp);
    who.cp = std::min(who.cp, who.max_cp);
}

int blow(const Actor& actor, const Actor& foe) { return left_by(foe.info.pdef, actor.info.patk); }

int spell(const Actor& actor, int power, const Actor& target) {
    constexpr int USUAL = 50;  // attack with which it has that power
    const int strength = by(power, actor.info.matk, USUAL);
    return power <= 0 ? strength : left_by(target.info.mdef, strength);
}

int blow_ms(const Actor& actor) { return 500'000 / actor.info.patk_spd; }

}  // namespace kv::realm
