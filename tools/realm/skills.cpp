/*
 * Gives players their skills and carries out their use. greet() fills the levels at the first
 * entry and starts breathe(), which sets its own timer again and again. cast() checks a request,
 * hands it to world.cast() and then charges mana and rest. Stance and ward are state in Skills,
 * which tell_effects() reads and reports after a change or when a timer fires. A developer's
 * command runs a show of its own, which casts the entries of ARTS in turn at a straw man.
 */
#include "realm/skills.h"

#include <algorithm>

#include "activities/fishing_messages.h"
#include "engine/base/numbers.h"
#include "kit/peoples.h"
#include "net/effect_messages.h"
#include "realm/prowess.h"
#include "realm/world.h"
#include "sampleworld/tables.h"
#include "skills/shortcut_messages.h"
#include "skills/skill_messages.h"

namespace kv::realm {
namespace {

constexpr std::int32_t STANCE = 17;  // is kept until it is left
constexpr std::int32_t WARD = 109;   // runs out

bool is_passive(std::int32_t skill) {
    constexpr std::int32_t FIRST = 19, LAST = 25;
    return skill == CRYSTALLIZE || (FIRST <= skill && skill <= LAST);
}

// They take their strength from the arm, others from the mind.
bool is_of_weapons(std::int32_t skill) { return skill == 1 || skill == 2; }

// Their power follows from the world's tables. Here it only tells whether they harm or heal.
constexpr World::Art ARTS[]{{1, 1, 700, 4'000},      // a strike
                            {2, 1, 1'200, 6'000},    // a volley
                            {3, 1, 1'800, 8'000},    // flames
                            {4, 1, 1'500, 5'000},    // frost
                            {5, 1, 2'200, 12'000},   // a tempest
                            {6, -1, 1'500, 10'000},  // mending
                            {WARD, 0, 1'200, 3'000}};

void tell_mana(const Actor& player) {
    player.say(StatusUpdate{player.obj_id, {{StatusUpdate::MP, player.info.mp}}});
}

// Mana comes back at any time, life only in peace.
void breathe(World& world, Actor& player) {
    constexpr int EVERY_MS = 3000, MANA = 6, SHARE_OF_LIFE = 50;
    // Set first, so that none of the ways out below ends the chain.
    world.after(EVERY_MS, player, breathe);
    UserInfo& who = player.info;
    // Nobody is brought back from 0 this way. A fiftieth of the full life returns each time, 12 of
    // 600, and at least 1 where the division gives 0.
    if (who.hp > 0 && who.hp < who.max_hp && player.calm_ms == 0)
        world.heal(player, std::max(1, who.max_hp / SHARE_OF_LIFE));
    if (who.mp == who.max_mp) return;
    who.mp = std::min(who.max_mp, who.mp + MANA);
    tell_mana(player);
}

void tell_effects(World& world, Actor& player) {
    auto& skills = player.extra<Skills>();
    // Whole seconds, rounded down, so the last fraction of a second counts as over. If a ward is
    // renewed after 10 seconds, the timer of the first finds 10 left and only reports them.
    const auto left = static_cast<std::int32_t>((skills.ward_until_ms - world.now_ms()) / 1000);
    AbnormalStatusUpdate effects;
    skills.warded = left > 0;
    measure(player);
    world.show(player);
    if (skills.stance) effects.effects.push_back({STANCE, 1, -1});
    if (left > 0) effects.effects.push_back({WARD, 1, left});
    player.say(effects);
}

void take_stance(World& world, Actor& player) {
    bool& on = player.extra<Skills>().stance;
    on = !on;
    tell_effects(world, player);
}

void ward(World& world, Actor& player) {
    constexpr int LASTS_MS = 40'000;
    player.extra<Skills>().ward_until_ms = world.now_ms() + LASTS_MS;
    tell_effects(world, player);
    world.after(LASTS_MS, player, tell_effects);
}

void cast(World& world, Actor& player, const SkillRequest& wish) {
    constexpr std::int32_t NEEDS_TARGET = 50, WRONG_TARGET = 109, NOT_READY = 48, NO_MANA = 24;
    // The stance has no entry in ARTS, so it has to branch off before the search.
    if (wish.skill == STANCE) return take_stance(world, player);
    const auto* known = std::ranges::find(ARTS, wish.skill, &World::Art::skill);
    if (known == std::end(ARTS)) return;  // other features see to the rest
    auto& skills = player.extra<Skills>();
    if (!skills.levels.contains(wish.skill)) return player.say(ActionRefused{});
    World::Art art = *known;
    const auto [name, strength, cost] = sample::ability(art.skill, skills.levels[art.skill]);
    art.power *= strength;
    if (is_of_weapons(art.skill)) art.power = art.power * player.info.patk / player.info.matk;
    // At a casting speed of 333 the time stays as it is; at 666 the 1500 ms of frost become 750.
    art.hit_ms = art.hit_ms * 333 / player.info.matk_spd;
    // Healing has a power below 0 and the ward has 0; both go to the player himself and need no
    // target.
    const bool for_himself = art.power <= 0;
    // A skill not used so far gets 0 here and is ready. The reference stays good, as a std::map
    // doesn't move its entries.
    std::int64_t& ready_ms = skills.ready_ms[art.skill];
    const auto refuse = [&](std::int32_t message) {
        player.say(MessageNumber{message});
        player.say(ActionRefused{});
    };
    const Actor* target = world.find(player.target);
    if (!for_himself && !target) return refuse(NEEDS_TARGET);
    if (!for_himself && !world.can_harm(player, *target)) return refuse(WRONG_TARGET);
    if (world.now_ms() < ready_ms) return refuse(NOT_READY);
    if (player.info.mp < cost) return refuse(NO_MANA);
    // Mana and rest are charged after this, so a cast that the world turns down costs nothing.
    if (!world.cast(player, art, for_himself ? player.obj_id : player.target))
        return player.say(ActionRefused{});
    ready_ms = world.now_ms() + art.reuse_ms;
    player.info.mp -= cost;
    tell_mana(player);
    // The ward begins when its casting time, already scaled by his speed, is over.
    if (art.skill == WARD) world.after(art.hit_ms, player, ward);
}

void tell_cooldowns(World& world, Actor& player, const PingRequest&) {
    SkillCooldowns list{0, {}};
    for (const auto& [skill, ready_ms] : player.extra<Skills>().ready_ms) {
        // Rounded up, so a single millisecond still shows as 1 second, while a skill that is ready
        // gives nothing above 0 and is left out.
        const auto left = static_cast<std::int32_t>((ready_ms - world.now_ms() + 999) / 1000);
        // Found in any case, since cast() makes entries in ready_ms only for skills of ARTS.
        const auto* art = std::ranges::find(ARTS, skill, &World::Art::skill);
        if (left > 0) list.skills.push_back({skill, 1, art->reuse_ms / 1000, left});
    }
    list.count = static_cast<std::int32_t>(list.skills.size());
    player.say(list);
}

// --- all arts, one after the other: a developer wants to see them ---

struct Show {
    std::int32_t aim = 0;  // object; 0: there is no show
    std::size_t next = 0;
    int pause_ms = 0;
};

void end_show(World& world, Actor& player) {
    if (const Actor* aim = world.find(std::exchange(player.extra<Show>(), {}).aim))
        world.remove(*aim);
}

void go_on(World& world, Actor& player) {
    auto& [aim, next, pause_ms] = player.extra<Show>();
    // next moves on with each try, and a cast that fails ends the show. The arts go out as they
    // stand in ARTS, without the scaling, mana or rest of cast().
    if (next == std::size(ARTS) || !world.cast(player, ARTS[next++], aim)) return;
    world.after(pause_ms, player, go_on);
}

void obey(World& world, Actor& player, const BypassRequest& wish) {
    constexpr std::string_view SHOW = "admin_look_skills";
    constexpr int STRAW_MAN = 30'019, LEAST_MS = 2500;
    constexpr Vec3i BEHIND{0, 500, 0};
    if (!wish.command.starts_with(SHOW)) return;
    // Each command with this beginning ends the running show first, so its straw man is gone
    // before another is set up.
    end_show(world, player);
    const std::int64_t pause_ms = leading_int(wish.command.substr(SHOW.size()));
    if (pause_ms <= 0) return;  // "admin_look_skills_stop"
    const Vec3i place = world.place(player) + BEHIND;
    const Actor& aim = world.add(
        {.who = {.name = "Straw Man", .pos = place}, .npc_id = STRAW_MAN, .title = "Skill target"});
    // saturated() keeps a huge number within int. A pause of 1000 is raised to 2500, above the
    // longest casting time in ARTS, 2200.
    player.extra<Show>() = {aim.obj_id, 0, std::max(LEAST_MS, saturated<int>(pause_ms))};
    go_on(world, player);
}

// Newcomers know what their class begins with, others a little of all, and two things by heart.
void greet(World& world, Actor& player) {
    auto& levels = player.extra<Skills>().levels;
    const bool newcomer = player.info.level <= NEWCOMER, first_time = levels.empty();
    if (first_time) {
        // A newcomer gets from this list what may_learn() allows his class, others get all of it.
        // The plus signs make plain ints of the constants, as the list needs one type.
        for (const std::int32_t skill :
             {1, 2, 3, 4, 6, STANCE, WARD, +CAST_LINE, +PUMPING, +REELING})
            if (!newcomer || may_learn(player, skill)) levels[skill] = 1;
        if (!newcomer) levels[19] = levels[21] = 40;
        levels[CRYSTALLIZE] = 3;
    }
    measure(player);
    UserInfo& who = player.info;
    // Stands after measure(), so that he is filled up to the measured maxima. On later entries he
    // keeps what he had.
    if (first_time) who.hp = who.max_hp, who.mp = who.max_mp, who.cp = who.max_cp;
    tell_skills(player);
    // He may have left with some.
    tell_effects(world, player);
    // A ward that still runs needs a timer for the time that is left, so that its end is reported.
    if (const std::int64_t left = player.extra<Skills>().ward_until_ms - world.now_ms(); left > 0)
        world.after(static_cast<int>(left), player, tell_effects);
    breathe(world, player);
}

}  // namespace

bool may_learn(const Actor& player, std::int32_t skill) {
    constexpr std::int32_t SPELLS[]{3, 4, 5, 6, WARD};
    // A base class that RACES doesn't list as mystic is kept from SPELLS; a mystic is kept only
    // from skills 1 and 2.
    const bool mystic =
        std::ranges::count(peoples::RACES, player.info.base_class, &peoples::Race::mystic) > 0;
    return mystic ? !is_of_weapons(skill) : std::ranges::count(SPELLS, skill) == 0;
}

void tell_skills(Actor& player) {
    SkillList list;
    for (const auto& [skill, level] : player.extra<Skills>().levels)
        list.skills.push_back({is_passive(skill), level, skill});
    player.say(list);
}

// They cost mana, rest after their use and need a target, unless they heal.
void add_skills(Scene& scene) {
    scene.on_entry(greet);
    scene.on<SkillRequest>(cast);
    scene.on<PingRequest>(tell_cooldowns);
    scene.on<BypassRequest>(obey);
    scene.on_exit(end_show);
    scene.on<SkillListRequest>(
        [](World&, Actor& player, const SkillListRequest&) { tell_skills(player); });
}

}  // namespace kv::realm
