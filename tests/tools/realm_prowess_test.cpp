/*
 * Checks how class, level, gear, sets and skills shape a character's numbers, and how those decide
 * the strength of blows and spells. Fighters are built without a world: a character is made,
 * dressed and then measured. Most checks ask only which of two results is greater, so the formulas
 * may be tuned as long as the order holds.
 */
#include "realm/prowess.h"

#include <gtest/gtest.h>

#include "kit/peoples.h"
#include "realm/accounts.h"
#include "realm/actor.h"
#include "realm/bag.h"
#include "realm/line.h"
#include "realm/skills.h"

namespace kv::realm {
namespace {

// The steps build on each other: the class and level make the character, the gear is put on it,
// info is drawn from the person, and measure comes last because it works on all of them. The actor
// points at the extras beside it, so a copied Fighter would still point into the one it was copied
// from.
struct Fighter {
    Fighter(int class_id, int level, std::initializer_list<std::pair<Worn, std::int32_t>> worn) {
        actor.extras = &extras;
        actor.person.who = make_character({.class_id = class_id}, level);
        actor.person.who.paperdoll = wearing(worn);
        actor.info = info_of(actor.person);
        measure(actor);
    }
    Actor::Extras extras;
    Actor actor;
};

constexpr int WAYFARER = 0, LEAFREADER = 25;
constexpr std::int32_t SWORD = 48, MAIL = 398;

TEST(RealmProwess, is_what_the_creation_of_a_character_promises) {
    for (const peoples::StartClass& start : peoples::START_CLASSES) {
        // A reference to a part of the temporary keeps the whole Fighter alive until the end of
        // the round.
        const UserInfo& who = Fighter(start.id, 1, {}).actor.info;
        EXPECT_EQ((peoples::Stats{who.int_, who.str, who.con, who.men, who.dex, who.wit}),
                  start.stats);
    }
}

TEST(RealmProwess, grows_with_class_level_and_gear) {
    // Each of them differs from the newcomer in one respect, so that every comparison with the
    // usual blow tells of one cause.
    const Fighter newcomer(WAYFARER, 1, {{RIGHT_HAND, SWORD}}), plain(WAYFARER, 1, {}),
        mage(LEAFREADER, 1, {{RIGHT_HAND, SWORD}}), veteran(WAYFARER, 24, {{RIGHT_HAND, SWORD}}),
        guarded(WAYFARER, 1, {{CHEST, MAIL}});
    const int usual = blow(newcomer.actor, plain.actor);
    EXPECT_LT(blow(plain.actor, plain.actor), usual) << "without a sword";
    EXPECT_LT(blow(mage.actor, plain.actor), usual);
    EXPECT_GT(blow(veteran.actor, plain.actor), usual);
    EXPECT_LT(blow(newcomer.actor, veteran.actor), usual);
    EXPECT_LT(blow(newcomer.actor, guarded.actor), usual);
    EXPECT_GT(spell(mage.actor, 100, plain.actor), spell(newcomer.actor, 100, plain.actor));
    EXPECT_GT(veteran.actor.info.max_hp, 5 * newcomer.actor.info.max_hp);
}

TEST(RealmProwess, counts_a_whole_set_and_what_one_has_mastered) {
    constexpr std::int32_t VIGOUR = 21, HIDE = 20;
    const Clock clock;
    Fault none;
    Line line({}, "", clock, none);  // only players have sets and skills
    Fighter clad(WAYFARER, 1, {{HEAD, 396}, {GLOVES, 397}, {CHEST, 398}, {LEGS, 399}, {FEET, 400}});
    clad.actor.line = &line;
    // The constructor has measured him already, but without a line; the set counts only after this
    // second time.
    measure(clad.actor);
    const int plain = Fighter(WAYFARER, 1, {}).actor.info.max_hp;
    EXPECT_EQ(clad.actor.info.max_hp, plain + 120) << "as its card says";
    // Kept before the skills are learnt, so that the set's own share doesn't pass for theirs.
    const int armour = clad.actor.info.pdef;
    clad.actor.extra<Skills>().levels = {{VIGOUR, 1}, {HIDE, 1}};
    measure(clad.actor);
    EXPECT_GT(clad.actor.info.max_hp, plain + 120);
    EXPECT_GT(clad.actor.info.pdef, armour);
}

}  // namespace
}  // namespace kv::realm
