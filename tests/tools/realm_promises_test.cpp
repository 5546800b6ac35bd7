/*
 * Compares what cards, maps and villagers promise with what then happens in the world. A guest
 * speaks to a place directly, so a test can set her hp, her level of a skill or her target by
 * hand, let time pass, and read the outcome from her own record. The numbers expected come either
 * from the sample tables or from a comparison of the same act done in two ways.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "activities/duel_messages.h"
#include "items/augment_messages.h"
#include "kit/bag_messages.h"
#include "net/effect_messages.h"
#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "realm/skills.h"
#include "sampleworld/tables.h"
#include "sampleworld/world_map.h"
#include "skills/auto_messages.h"
#include "support/realm_guest.h"
#include "trade/shop_messages.h"

// What the card of a thing or a skill says is so.
namespace kv::realm {
namespace {

TEST(RealmPromises, charges_of_every_kind_make_their_blows_stronger) {
    constexpr std::int32_t MENDING = 6, STRIKE = 1464, CAST = 2511;
    Place place(with("bag", "shots", "skills"));
    Guest rosa(place, "Rosa");
    for (const std::int32_t charge : {STRIKE, CAST}) {
        give(place.world, *rosa.self, charge, 5);
        rosa.say(AutoShotRequest{charge, true});
        const auto now = rosa.hears<AutoShotState>();
        EXPECT_TRUE(now && now->state == AutoShotState::ON) << charge;
    }
    rosa.self->extra<Skills>().levels[MENDING] = 1;
    // So much room that neither healing is cut off at the top, which would spoil the comparison.
    rosa.self->info.max_hp = 100'000;
    rosa.self->calm_ms = INT64_MAX;  // wounds don't heal by themselves
    int healed[2];
    // The same spell twice, with the charge and then without. The flag also serves as the index:
    // healed[1] is the charged one and healed[0] the plain one.
    for (const bool charged : {true, false}) {
        rosa.say(AutoShotRequest{CAST, charged});
        const int before = rosa.self->info.hp;
        rosa.say(SkillRequest{MENDING});
        place.pass(2000);
        healed[charged] = rosa.self->info.hp - before;
        // A long pause, so that the skill can be used again in the next round.
        place.pass(20'000);
    }
    // Five were given and one of the two spells was charged, which leaves four.
    EXPECT_EQ(owned(*rosa.self, CAST), 4);
    EXPECT_EQ(healed[true], 2 * healed[false]);
}

TEST(RealmPromises, augmented_weapons_do_what_they_say) {
    constexpr std::int32_t SWORD = 48;
    constexpr std::uint16_t DEFENCE = 1;  // +15.45
    Place place(with("bag"));
    Guest rosa(place, "Rosa");
    const std::int32_t obj = give(place.world, *rosa.self, SWORD).obj;
    rosa.say(UseItem{obj});
    // Read after the sword is in her hand, so that the difference comes from the augmentation
    // alone.
    const int before = rosa.self->info.pdef;
    belonging(*rosa.self, obj)->aug1 = DEFENCE;
    // The augmentation was written straight into the item, and her pdef has to be worked out again
    // before it shows. Of the 15.45 only the whole 15 arrives in it.
    show_dressed(place.world, *rosa.self);
    EXPECT_EQ(rosa.self->info.pdef, before + 15);
}

TEST(RealmPromises, villagers_hold_back_against_newcomers) {
    Place place(with("bag", "people", "duels"));
    Guest rosa(place, "Rosa");
    place.world.teleport(*rosa.self, place.world.place(*place.world.find("Ysolde")));
    rosa.say(DuelRequest{"Ysolde"});
    // The duel doesn't start at once; time has to pass before DuelStart can be heard.
    place.pass(5250);
    ASSERT_TRUE(rosa.hears<DuelStart>());
    const Actor& ysolde = *place.world.find("Ysolde");
    rosa.say(TargetCancelRequest{});  // she only looks on
    const int hp = ysolde.info.hp;
    // Rosa strikes no blow in this time, so any loss of hp would be the work of somebody else.
    place.pass(8000);
    EXPECT_FALSE(rosa.hears<DuelEnd>());
    EXPECT_EQ(ysolde.info.hp, hp) << "nor does anybody help her";
}

TEST(RealmPromises, skills_cost_and_heal_what_they_say) {
    constexpr int MENDING = 6, LEAFREADER = 25, ENCHANTED = 141;
    const Value::Map cards = sample::skills(sample::Tongue::english);
    Place place(with("bag", "skills"));
    Guest rosa(place, "Rosa", 20, LEAFREADER);
    UserInfo& who = rosa.self->info;
    for (const int level : {1, 40, ENCHANTED}) {
        rosa.self->extra<Skills>().levels[MENDING] = level;
        // Everything is set anew for each level, as the round before has used up mp and added hp.
        // The high max_hp keeps the strongest healing from being cut off.
        who.mp = who.max_mp = who.max_hp = 100'000;
        who.hp = 1;
        who.matk = 50;  // as usual
        rosa.self->calm_ms = INT64_MAX;
        rosa.say(SkillRequest{MENDING});
        const Value& card = *cards.find(fmt::format("{}_{}", MENDING, level));
        // Read before any time passes, so no mp can have come back. The card's key joins skill and
        // level, as in 6_40.
        EXPECT_EQ(who.max_mp - who.mp, card["mp"].as_int()) << level;
        place.pass(2000);
        // She began with 1 hp, so hp - 1 is what was healed. The spaces around the number keep 83
        // from being found within 183.
        EXPECT_NE(card["desc"].as_text().find(fmt::format(" {} ", who.hp - 1)), std::string::npos)
            << level << ": " << who.hp - 1 << " " << card["desc"].as_text();
        place.pass(20'000);
    }
}

TEST(RealmPromises, beasts_live_where_the_map_tells_of_them) {
    Place place(with("beasts"));
    const Value map = sample::map_points();
    // Looks for an actor of just this level in a square around the point, edges included. A reach
    // of 0 asks for the very spot.
    const auto lives = [&](int x, int y, int reach, const Value& level) {
        return std::ranges::any_of(place.world.actors(), [&](const Actor& one) {
            const Vec3i at = one.person.who.pos;
            return std::abs(at.x - x) <= reach && std::abs(at.y - y) <= reach &&
                   one.info.level == level.as_int();
        });
    };
    const auto number = [](const Value& value) { return static_cast<int>(value.as_int()); };
    const int edge = number(map["level_cell"]);
    // Empty lists would let both loops below pass without a single check.
    EXPECT_FALSE(map["raids"].list().empty() || map["levels"].list().empty());
    for (const Value& boss : map["raids"].list())
        EXPECT_TRUE(lives(number(boss[0]), number(boss[1]), 0, boss[3])) << number(boss[2]);
    // A cell is given by its column and row, and the search goes out from its middle by half an
    // edge. With x0 = 0 and an edge of 100, column 3 has its middle at 350 and covers 300 to 400.
    for (const Value& cell : map["levels"].list())
        EXPECT_TRUE(lives(number(map["x0"]) + edge * number(cell[0]) + edge / 2,
                          number(map["y0"]) + edge * number(cell[1]) + edge / 2, edge / 2, cell[2]))
            << number(cell[0]) << " " << number(cell[1]);
}

// The button beside its name.
TEST(RealmPromises, who_asks_about_a_beast_does_not_fight_it) {
    Place place(with("beasts"));
    Guest rosa(place, "Rosa");
    const std::int32_t beast =
        place.world.find_npc([](int npc) { return npc == sample::FIRST_BEAST; })->obj_id;
    rosa.say(ActionRequest{beast});
    // The same request with its last flag set asks for the page; a foe of 0 means that she fights
    // nobody.
    rosa.say(ActionRequest{beast, {}, true});
    EXPECT_TRUE(rosa.hears<NpcPage>());
    EXPECT_EQ(rosa.self->foe, 0);
}

// "It takes a life stone and twenty gemstones of the blade's own grade. Olkh has both."
TEST(RealmPromises, whatever_a_life_stone_takes_is_for_sale) {
    constexpr int OLKH = 30002, BLADES[]{48, 49, 74, 107, 120, 846};  // of all grades
    Place place(with("bag", "people", "shop", "augmentation"));
    Guest rosa(place, "Rosa");
    // The request to buy doesn't say from whom, so the merchant must be her target beforehand.
    rosa.self->target = place.world.find_npc([](int npc) { return npc == OLKH; })->obj_id;
    rosa.say(BypassRequest{"shop buy"});
    const auto shelf = rosa.hears<BuyList>();
    ASSERT_TRUE(shelf);
    const std::int32_t stone = give(place.world, *rosa.self, 8723).obj;
    for (const std::int32_t kind : BLADES) {
        const std::int32_t blade = give(place.world, *rosa.self, kind).obj;
        rosa.say(ConfirmLifeStone{blade, stone});
        const auto answer = rosa.hears<LifeStoneAnswer>();
        ASSERT_TRUE(answer);
        // A blade that the stone doesn't suit passes as it is. For the others the gemstone asked
        // for must lie on the shelf exactly once.
        EXPECT_TRUE(!answer->answer ||
                    std::ranges::count(shelf->wares, answer->gem_kind, &Ware::id) == 1)
            << kind;
    }
}

}  // namespace
}  // namespace kv::realm
