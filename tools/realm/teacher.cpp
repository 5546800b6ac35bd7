/*
 * Sells skill levels and enchantments to players for skill points and gems. The links on her page
 * and the client's requests arrive at the handlers that add_teacher registers: a list is sent
 * first, then the price of one entry, then comes the purchase itself. next_level and next_steps
 * work out from the player's Skills what can be had next, price_of sets the price, and pay takes
 * it before the new level is written. After a purchase the list goes out again, built from the
 * changed level.
 */
#include "engine/base/chance.h"
#include "kit/server_message.h"
#include "kit/skill_level.h"
#include "realm/bag.h"
#include "realm/prowess.h"
#include "realm/residents.h"
#include "realm/skills.h"
#include "realm/world.h"
#include "sampleworld/tables.h"
#include "skills/skill_messages.h"

namespace kv::realm {
namespace {

constexpr std::int32_t LESSONS[]{1, 2, 3, 4, 5, 6, 19, 20, 21, 22, 23};  // skills that she teaches
// Learned and enchanted levels share one number: 40 is fully learned, and each entry of WAYS is
// where a way of enchanting begins.
constexpr std::int32_t LAST_LEVEL = 40, WAYS[]{101, 141}, STEPS = 10;
constexpr std::int32_t GEM = 2131;

enum Answer : std::int32_t {
    LACKS_ITEMS = 276,
    LEARNED = 277,
    LACKS_POINTS = 278,
    NOTHING_MORE = 607,
    LACKS_ITEMS_TO_ENCHANT = 1439,
    ENCHANTED = 1440,
    FAILED = 1441,
    LACKS_POINTS_TO_ENCHANT = 1443,
};

struct Price {
    std::int32_t points, gems;
};
// Plain levels take gems by whole division: level 4 costs 800 points and no gem, level 5 costs
// 1000 and one. Above them the step decides: step 3 takes 2000 + 1500 = 3500 points and 6 gems.
Price price_of(std::int32_t level) {
    if (level <= LAST_PLAIN_LEVEL) return {200 * level, level / 5};
    return {2000 + 500 * enchant_step(level), 2 * enchant_step(level)};
}

// Step 1 succeeds in 90 of 100 tries and each further step loses 6, so step 10 is left with 90 -
// 54 = 36.
std::int32_t chance_at(std::int32_t level) { return 90 - 6 * (enchant_step(level) - 1); }

void answer(Actor& player, Answer answer, std::int32_t skill = 0) {
    using Argument = ServerMessage::Argument;
    ServerMessage message{answer, {}};
    if (skill) message.arguments.push_back({.kind = Argument::SKILL, .number = skill});
    player.say(message);
}

// False: he has not enough, and knows why.
bool pay(World& world, Actor& player, Price price, Answer lacks_points, Answer lacks_items) {
    // Points are looked at before take is called, so that gems don't leave the bag of somebody who
    // lacks the points.
    if (player.info.sp < price.points) return answer(player, lacks_points), false;
    if (price.gems > 0 && !take(player, GEM, price.gems)) return answer(player, lacks_items), false;
    player.info.sp -= price.points;
    world.show(player);
    return true;
}

// --- learning ---

std::int32_t next_level(Actor& player, std::int32_t skill) {  // 0: there is none
    const auto& levels = player.extra<Skills>().levels;
    const auto known = levels.find(skill);
    if (known == levels.end()) return may_learn(player, skill) ? 1 : 0;
    return known->second < LAST_LEVEL ? known->second + 1 : 0;
}

void offer(Actor& player) {
    LearnableSkills list;
    for (const std::int32_t skill : LESSONS)
        if (const std::int32_t level = next_level(player, skill))
            list.skills.push_back({skill, level, LAST_LEVEL, price_of(level).points});
    if (list.skills.empty()) return answer(player, NOTHING_MORE);
    player.say(list);
}

void tell_price(World&, Actor& player, const LearnableSkillRequest& wish) {
    const auto [points, gems] = price_of(wish.level);
    LearnableSkill price{wish.id, wish.level, points, {}};
    if (gems > 0) price.needs.push_back({GEM, gems});
    player.say(price);
}

void teach(World& world, Actor& player, const LearnRequest& wish) {
    if (std::ranges::count(LESSONS, wish.id) == 0 || next_level(player, wish.id) != wish.level)
        return player.say(ActionRefused{});
    // The level is written after payment. If pay fails, it has already told the player why, and
    // the skill stays as it was.
    if (!pay(world, player, price_of(wish.level), LACKS_POINTS, LACKS_ITEMS)) return;
    player.extra<Skills>().levels[wish.id] = wish.level;
    measure(player);
    world.show(player);
    tell_skills(player);
    answer(player, LEARNED, wish.id);
    offer(player);
}

// --- enchanting ---

std::vector<std::int32_t> next_steps(Actor& player, std::int32_t skill) {
    const auto& levels = player.extra<Skills>().levels;
    const auto known = levels.find(skill);
    // Enchanting starts at level 40, where a skill that costs mana may take either way and another
    // just the first. Once on a way it goes up by one, 102 after 101, so the way can't be changed
    // in between.
    if (known == levels.end() || known->second < LAST_LEVEL) return {};
    const bool costs_mana = sample::ability(skill, LAST_LEVEL).mana > 0;  // which can be saved
    if (known->second == LAST_LEVEL && !costs_mana) return {WAYS[0]};
    if (known->second == LAST_LEVEL) return {std::begin(WAYS), std::end(WAYS)};
    if (enchant_step(known->second) == STEPS) return {};
    return {known->second + 1};
}

void offer_enchanting(Actor& player) {
    EnchantableSkills list;
    for (const std::int32_t skill : LESSONS)
        for (const std::int32_t level : next_steps(player, skill))
            list.skills.push_back({skill, level, price_of(level).points});
    // Sent even when empty, whereas offer answers with a message instead.
    player.say(list);
}

void tell_enchant_price(World&, Actor& player, const EnchantableSkillRequest& wish) {
    if (wish.level <= LAST_PLAIN_LEVEL) return player.say(ActionRefused{});
    const auto [points, gems] = price_of(wish.level);
    player.say(
        EnchantableSkill{wish.id, wish.level, points, 0, chance_at(wish.level), {{GEM, gems}}});
}

void enchant(World& world, Actor& player, const SkillEnchantRequest& wish) {
    static Chance chance;
    if (std::ranges::count(next_steps(player, wish.id), wish.level) == 0)
        return player.say(ActionRefused{});
    if (!pay(world, player, price_of(wish.level), LACKS_POINTS_TO_ENCHANT, LACKS_ITEMS_TO_ENCHANT))
        return;
    // The price is gone by now, whatever the roll. At step 1 a roll of 90 still succeeds and 91
    // doesn't. Failure puts the skill back to level 40, however many steps it had behind it.
    const bool success = chance.whole(1, 100) <= chance_at(wish.level);
    player.extra<Skills>().levels[wish.id] = success ? wish.level : LAST_LEVEL;
    measure(player);
    world.show(player);
    tell_skills(player);
    answer(player, success ? ENCHANTED : FAILED, wish.id);
    offer_enchanting(player);
}

}  // namespace

// She takes points of skill and gemstones, and enchants what somebody knows by heart.
void add_teacher(Scene& scene) {
    Person& person = resident(scene, 30019);
    person.says = {"Feet first, then the sword. The mouth last."};
    person.page =
        "<html><body>You hold yourself like somebody who has read about it.<br><br>I can "
        "change that. It takes skill points, now and then a gemstone, and no talking."
        "<br><br><a action=\"bypass -h teacher learn\">Teach me</a><br>"
        "<a action=\"bypass -h teacher enchant\">What I know by heart should be "
        "sharper</a></body></html>";
    // Other features listen to the same request, so a command that is neither of these two is
    // passed over without an answer.
    scene.on<BypassRequest>([](World&, Actor& player, const BypassRequest& wish) {
        if (wish.command == "teacher learn") offer(player);
        if (wish.command == "teacher enchant") offer_enchanting(player);
    });
    scene.on<LearnableSkillRequest>(tell_price);
    scene.on<LearnRequest>(teach);
    scene.on<EnchantableSkillRequest>(tell_enchant_price);
    scene.on<SkillEnchantRequest>(enchant);
}

}  // namespace kv::realm
