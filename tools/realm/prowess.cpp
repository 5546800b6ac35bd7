/*
 * Works out what an actor can do from his level, gifts, gear, skills and augments. endow() gives a
 * player the gifts of his class, and measure() then turns them and all that he wears into the
 * figures in UserInfo. It sets each figure anew before adding to it, so it can be run after every
 * change without the bonuses piling up. blow(), spell() and blow_ms() only read those figures, so
 * they are as fresh as the last measure().
 */
#include "realm/prowess.h"

#include <algorithm>
#include <cmath>

#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "kit/augments.h"
#include "kit/item_bonuses.h"
#include "kit/peoples.h"
#include "realm/actor.h"
#include "realm/bag.h"
#include "realm/skills.h"
#include "sampleworld/item_kinds.h"
#include "sampleworld/tables.h"

namespace kv::realm {
namespace {

// What somebody with the usual gifts has, which are those of a human fighter, and a mage's wits.
constexpr int STR = 40, DEX = 30, CON = 43, INT = 40, WIT = 11, MEN = 25;

// Multiplies first, as whole numbers would lose the fraction: 100 with a gift of 44 against the
// usual 40 gives 110. What is left over is cut off.
int by(int value, int gift, int usual) { return value * gift / usual; }
// Level 50 doubles the value; 40 at level 24 becomes 40 * 74 / 50 = 59.
int by_level(int value, int level) { return value * (50 + level) / 50; }

// At level 1 with the usual 43 this is 125; with 50 it is 145.
int life(int level, int con) { return by(90 + 35 * level, con, CON); }
int mana(int level, int men) { return by(40 + 15 * level, men, MEN); }

// Of all that he wears. Each step of sharpening may add to it.
int worn(const Actor& actor, std::string_view stat, int step = 0) {
    int sum = 0;
    for (std::size_t i = 0; i < actor.info.paperdoll.size(); ++i) {
        const int own = sample::stat_of(actor.info.paperdoll[i], stat);
        // The two arrays run side by side: the kind gives the stat, the object its sharpening.
        const ItemRecord* item = belonging(actor, actor.info.paperdoll_obj[i]);
        // Sharpening counts only on pieces that have the stat: armour of 48 at +4 with a step of 3
        // gives 60, while a ring without it adds nothing.
        if (own > 0) sum += own + (item ? step * item->enchant : 0);
    }
    return sum;
}

// What he has of an art that works by itself, or that he keeps up.
int mastered(const Actor& actor, std::string_view art) {
    const auto& skills = actor.extra<Skills>();
    int sum = 0;
    for (const auto& [skill, level] : skills.levels)
        if (const auto own = sample::ability(skill, level); own.art == art) sum += own.strength;
    // A talent multiplies the strength of its first level, whereas a skill is looked up at the
    // level he has.
    for (const auto& [skill, level] : skills.talents)
        if (const auto own = sample::ability(skill, 1); own.art == art) sum += level * own.strength;
    return sum;
}

// Of the whole set of armour that he wears: "Физ. Защ. +5%, Макс. HP +120".
int added_by_set(const Actor& actor, std::string_view stat, int to) {
    const auto& worn = actor.info.paperdoll;
    const std::string_view bonus = set_bonus({worn.begin(), worn.end()});
    const std::size_t at = bonus.find(stat);
    if (at == bonus.npos) return 0;
    // Reads up to the next comma, or to the end for the last bonus. The stat must be followed by a
    // signed number: substr(1) drops the sign and would throw on an empty text.
    const std::string_view rest = bonus.substr(at + stat.size());
    const std::string number = text::trim(rest.substr(0, rest.find(',')));  // "+5%"
    const int much = static_cast<int>(leading_int(number.substr(1)));
    // With 200 to start from, "+5%" adds 10; "+120" adds 120 whatever the start.
    return number.ends_with('%') ? to * much / 100 : much;
}

// Of the properties that weapons have got by life stones: "pDef=7.725;mDef=6.165".
int augmented(const Actor& actor, std::string_view stat) {
    double sum = 0;
    for (const std::int32_t obj : actor.info.paperdoll_obj) {
        const ItemRecord* item = belonging(actor, obj);
        if (!item || !is_augmented(*item)) continue;
        for (const std::int32_t option : {item->aug1, item->aug2})
            for (const std::string& gain : text::split(augment_option(option), ";"))
                if (gain.starts_with(stat) && gain.substr(stat.size()).starts_with('='))
                    sum += leading_real(gain.substr(stat.size() + 1));
    }
    // Rounded once, after adding up: two gains of 7.725 make 15, not 16.
    return static_cast<int>(std::lround(sum));
}

// A defence of 100 halves the damage, 300 leaves a quarter, and at least 1 gets through.
int left_by(int defence, int damage) { return std::max(1, damage * 100 / (100 + defence)); }

}  // namespace

void endow(UserInfo& who) {
    const auto& [intellect, str, con, men, dex, wit] =
        peoples::start_class(who.base_class).stats;  // as players read it when they choose
    // measure() scales by these, so they have to be set before it runs.
    who.int_ = intellect, who.str = str, who.con = con, who.men = men, who.dex = dex, who.wit = wit;
    who.max_hp = life(who.level, con);
    who.max_mp = mana(who.level, men);
}

void measure(Actor& actor) {
    UserInfo& who = actor.info;
    constexpr int BARE = 10, SKIN = 40, FISTS = 379;  // attack, defence and speed without anything
    constexpr int STEP = 3;                           // of sharpening
    // Residents and beasts go by their strength and level alone. Their speeds, health and gifts
    // are left as they were set elsewhere.
    if (actor.person.npc_id) {
        who.patk = who.matk = actor.person.strength;
        who.pdef = who.mdef = by_level(SKIN, who.level);
        return;
    }
    const int speed = worn(actor, "speed");
    // A staff strikes with its bearer's mind, all else with his arms.
    const bool staff = worn(actor, "matt") > worn(actor, "patt");
    const int attack = BARE + worn(actor, "patt", STEP) + mastered(actor, "mastery");
    // A staff changes only the gift that counts; the attack itself still comes from "patt".
    who.patk = by_level(staff ? by(attack, who.int_, INT) : by(attack, who.str, STR), who.level);
    who.matk = by_level(by(BARE + worn(actor, "matt", STEP), who.int_, INT), who.level);
    // Only a third of the speed hangs on the gift: a dex of 36, a fifth above the usual, turns 379
    // into 404 and not 454.
    who.patk_spd = by(speed ? speed : FISTS, 2 * DEX + who.dex, 3 * DEX);
    who.matk_spd = by(333, 2 * WIT + who.wit, 3 * WIT);
    const auto& skills = actor.extra<Skills>();
    // A shield counts for a fifth, its sharpening included. Stance and ward add something only
    // while they are kept up.
    const int armour = worn(actor, "pdef", STEP) + worn(actor, "shield_pdef", STEP) / 5 +
                       mastered(actor, "hide") + (skills.stance ? mastered(actor, "stance") : 0) +
                       (skills.warded ? mastered(actor, "ward") : 0);
    who.pdef = by_level(SKIN + armour, who.level);
    who.mdef = by_level(by(SKIN + worn(actor, "mdef", STEP), who.men, MEN), who.level);
    who.accuracy = who.evasion = who.dex + who.level;
    if (!actor.line) return;  // the others live as long as their place in the world wants it
    who.evasion += mastered(actor, "luck");
    who.max_hp = life(who.level, who.con) + mastered(actor, "vigour");
    who.max_mp = mana(who.level, who.men) + worn(actor, "mpbonus") + mastered(actor, "clarity");
    // Percentages are taken of the value reached so far, with gear and skills but before the
    // augments.
    for (const auto& [stat, value] : {std::pair("Физ. Атк.", &who.patk),
                                      {"Маг. Атк.", &who.matk},
                                      {"Физ. Защ.", &who.pdef},
                                      {"Уклонение", &who.evasion},
                                      {"Скор. Атк.", &who.patk_spd},
                                      {"Скор. каста", &who.matk_spd},
                                      {"Макс. HP", &who.max_hp},
                                      {"Макс. MP", &who.max_mp}})
        *value += added_by_set(actor, stat, *value);
    // Half of the health with the set's bonus but without the augments, which have a "maxCp" of
    // their own.
    who.max_cp = who.max_hp / 2;
    for (const auto& [stat, value] : {std::pair("pAtk", &who.patk),
                                      {"mAtk", &who.matk},
                                      {"pDef", &who.pdef},
                                      {"mDef", &who.mdef},
                                      {"maxHp", &who.max_hp},
                                      {"maxMp", &who.max_mp},
                                      {"maxCp", &who.max_cp},
                                      {"accCombat", &who.accuracy},
                                      {"rEvas", &who.evasion}})
        *value += augmented(actor, stat);
    // Taking off gear may lower the limits below what he has. Higher limits don't heal him.
    who.hp = std::min(who.hp, who.max_hp);
    who.mp = std::min(who.mp, who.max_mp);
    who.cp = std::min(who.cp, who.max_cp);
}

int blow(const Actor& actor, const Actor& foe) { return left_by(foe.info.pdef, actor.info.patk); }

int spell(const Actor& actor, int power, const Actor& target) {
    constexpr int USUAL = 50;  // attack with which it has that power
    const int strength = by(power, actor.info.matk, USUAL);
    // A power of 60 with an attack of 75 is 90, and a defence of 50 leaves 60 of it. Zero or less
    // skips the defence, since left_by() would turn it into 1.
    return power <= 0 ? strength : left_by(target.info.mdef, strength);
}

// A speed of 379 gives 1319 ms between blows. The speed must not be 0, and for those with an
// npc_id measure() doesn't set it.
int blow_ms(const Actor& actor) { return 500'000 / actor.info.patk_spd; }

}  // namespace kv::realm
