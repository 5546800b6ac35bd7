#include "realm/world.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <array>
#include <utility>

#include "net/actor_info.h"
#include "net/world_messages.h"

namespace kv::realm {
namespace {

constexpr int SPEED = 120;         // units a second
constexpr int REACH = 60;          // units
constexpr int HEIGHT_OFFSET = 16;  // most messages give heights so much above the ground
constexpr int REST_MS = 3000, WORDS_MS = 15'000, BLOWS_MS = 1100, PURSUIT_MS = 500, DEAD_MS = 8000,
              CALM_MS = 15'000;

Vec3i raised(Vec3i pos) { return pos + Vec3i(0, 0, HEIGHT_OFFSET); }

double distance(Vec3i a, Vec3i b) { return glm::distance(glm::dvec3(a), glm::dvec3(b)); }

// What all who are there have in common.
template <class Info>
Info info_of(const Actor& actor, Vec3i place) {
    Info info;
    info.pos = raised(place);
    info.obj_id = actor.obj_id;
    info.name = actor.person.who.name;
    info.title = actor.person.title;
    info.patk_spd = 450;
    info.run_spd = info.swim_run_spd = SPEED;
    info.walk_spd = info.swim_walk_spd = SPEED / 2;
    info.move_mult = 1;
    info.col_radius = 9;
    info.col_height = actor.person.height;
    info.running = true;
    return info;
}

// The same of players only.
template <class Info>
Info player_info_of(const Actor& actor, Vec3i place) {
    const CharacterSummary& who = actor.person.who;
    auto info = info_of<Info>(actor, place);
    info.race = who.race;
    info.sex = who.sex;
    info.base_class = who.base_class;
    info.hair_style = who.hair_style;
    info.hair_color = who.hair_color;
    info.face = who.face;
    info.name_color = 0xFFFFFF;
    return info;
}

}  // namespace

World::World(Scene scene, const Clock& clock) : clock_(clock), scene_(std::move(scene)) {
    add_rules(scene_);
    for (const Person& person : scene_.people) settle(person);
}

Actor& World::settle(Person person) {
    Actor& actor = actors_.emplace_back();
    person.who.pos += scene_.start;
    for (Vec3i& place : person.walk) place += scene_.start;
    actor.obj_id = person.who.obj_id ? person.who.obj_id : new_obj_id();
    actor.hp = static_cast<int>(person.who.max_hp);
    put(actor, person.who.pos);
    actor.person = std::move(person);
    return actor;
}

// --- clients ---

Actor& World::enter(const CharacterSummary& character, Line& line) {
    Actor& player = settle({.who = character});
    tell_all(appearance(player));
    player.line = &line;
    show_all(player);
    for (const Packet& packet : scene_.greeting) player.send(packet);
    return player;
}

void World::leave(const Actor& player) {
    const std::int32_t obj_id = player.obj_id;
    actors_.remove_if([&](const Actor& actor) { return &actor == &player; });
    tell_all(write(DeleteObject{obj_id}));
}

void World::receive(Actor& player, ByteView packet) {
    for (const auto& answer : scene_.answers) answer(*this, player, packet);
}

void World::tell_all(const Packet& packet) const {
    for (const Actor& actor : actors_) actor.send(packet);
}

void World::show_all(const Actor& player) const {
    player.send(own_info(player));
    for (const Actor& actor : actors_) {
        if (&actor == &player) continue;
        player.send(appearance(actor));
        const Vec3i at = place(actor);
        if (at != actor.to)
            player.send(write(MoveToLocation{actor.obj_id, raised(actor.to), raised(at)}));
    }
}

Packet World::appearance(const Actor& actor) const {
    const bool dead = actor.hp <= 0;
    if (actor.person.npc_id) {
        auto info = info_of<NpcInfo>(actor, place(actor));
        info.npc_id = NPC_ID_BASE + actor.person.npc_id;
        info.attackable = actor.person.attackable;
        info.dead = dead;
        info.combat = actor.calm_ms != 0;
        return write(info);
    }
    auto info = player_info_of<PlayerInfo>(actor, place(actor));
    const auto& worn = actor.person.who.paperdoll;
    info.paperdoll[0] = worn[0];
    std::copy(worn.begin() + 6, worn.end(), info.paperdoll.begin() + 1);  // jewels cannot be seen
    info.standing = !actor.sits;
    info.dead = dead;
    info.combat = actor.calm_ms != 0;
    return write(info);
}

Packet World::own_info(const Actor& player) const {
    const CharacterSummary& who = player.person.who;
    auto info = player_info_of<UserInfo>(player, place(player));
    info.level = who.level;
    info.exp = who.exp;
    info.sp = who.sp;
    info.max_hp = static_cast<int>(who.max_hp);
    info.hp = player.hp;
    info.max_mp = static_cast<int>(who.max_mp);
    info.mp = static_cast<int>(who.mp);
    info.paperdoll = who.paperdoll;
    info.max_load = 80'000;
    info.inventory_limit = 80;
    info.class_id = who.class_id;
    // Nothing here counts with these: they are for the character's window.
    info.str = 40;
    info.dex = 30;
    info.con = 43;
    info.int_ = 21;
    info.wit = 11;
    info.men = 25;
    info.patk = 12 + 4 * who.level;
    info.pdef = 50 + 3 * who.level;
    info.accuracy = info.evasion = 30 + who.level;
    info.crit = 44;
    info.max_cp = info.cp = info.max_hp / 2;
    if (player.mount) {
        info.mount_type = 1;
        info.mount_id = NPC_ID_BASE + player.mount;
        info.col_height = 42;
    }
    return write(info);
}

Actor* World::find(std::int32_t obj_id) {
    const auto found = std::ranges::find(actors_, obj_id, &Actor::obj_id);
    return found == actors_.end() ? nullptr : &*found;
}

Actor* World::find(std::string_view name) {
    const auto found = std::ranges::find(
        actors_, name, [](const Actor& a) -> std::string_view { return a.person.who.name; });
    return found == actors_.end() ? nullptr : &*found;
}

// --- ways ---

Vec3i World::place(const Actor& actor) const {
    const double way = distance(actor.from, actor.to);
    const double gone = static_cast<double>(clock_.ms() - actor.started_ms) * SPEED / 1000;
    if (gone >= way) return actor.to;
    return Vec3i(glm::mix(glm::dvec3(actor.from), glm::dvec3(actor.to), gone / way));
}

void World::put(Actor& actor, Vec3i place) { actor.from = actor.to = place; }

void World::walk(Actor& actor, Vec3i to) {
    actor.sits = false;
    actor.from = place(actor);
    actor.to = to;
    actor.started_ms = clock_.ms();
    tell_all(write(MoveToLocation{actor.obj_id, raised(to), raised(actor.from)}));
}

void World::restore(Actor& player) {
    player.hp = static_cast<int>(player.person.who.max_hp);
    tell_all(write(Revived{player.obj_id}));
    teleport(player, scene_.start);
}

void World::teleport(Actor& player, Vec3i to) {
    player.target = player.foe = 0;
    player.send(write(TargetCleared{player.obj_id}));
    put(player, to);
    tell_all(write(TeleportNotice{player.obj_id, raised(to)}));
}

void World::mount(Actor& player, int npc_id) {
    player.mount = npc_id;
    player.send(own_info(player));
    tell_all(write(MountChange{player.obj_id, npc_id != 0, 1, NPC_ID_BASE + npc_id}));
}

// --- the life of those without a client ---

void World::tick() {
    for (Actor& actor : actors_) live(actor);
}

void World::live(Actor& actor) {
    const std::int64_t now = clock_.ms();
    if (actor.calm_ms && now >= actor.calm_ms) {
        actor.calm_ms = 0;
        tell_all(write(CombatStanceOff{{actor.obj_id}}));
    }
    if (actor.hp <= 0) {
        actor.spell.reset();
        if (now < actor.return_ms) return;
        if (actor.line) return restore(actor);
        tell_all(write(DeleteObject{actor.obj_id}));
        actor.foe = 0;
        actor.hp = static_cast<int>(actor.person.who.max_hp);
        put(actor, actor.person.who.pos);
        tell_all(appearance(actor));
    }
    if (actor.spell) {
        if (now >= actor.spell->hit_ms) hit(actor);
        return;
    }
    if (!actor.foe && !actor.person.foe.empty())
        if (const Actor* foe = find(actor.person.foe)) actor.foe = foe->obj_id;
    if (actor.foe)
        fight(actor);
    else if (!actor.person.walk.empty() && now >= actor.next_step_ms)
        stroll(actor);
    if (!actor.person.says.empty() && now >= actor.next_word_ms) talk(actor);
}

void World::stroll(Actor& actor) {
    const auto& ways = actor.person.walk;
    walk(actor, ways[++actor.steps % ways.size()]);
    const double way_ms = distance(actor.from, actor.to) * 1000 / SPEED;
    actor.next_step_ms = clock_.ms() + static_cast<std::int64_t>(way_ms) + REST_MS;
}

void World::talk(Actor& actor) {
    const auto& texts = actor.person.says;
    tell_all(write(CreatureSay{.obj_id = actor.obj_id,
                               .name = actor.person.who.name,
                               .text = texts[actor.words++ % texts.size()]}));
    actor.next_word_ms = clock_.ms() + WORDS_MS;
}

void World::fight(Actor& actor) {
    const std::int64_t now = clock_.ms();
    Actor* foe = find(actor.foe);
    if (!foe || foe->hp <= 0) {
        actor.foe = 0;
    } else if (distance(place(actor), place(*foe)) > REACH) {
        if (now >= actor.next_step_ms) pursue(actor, *foe);
    } else if (now >= actor.next_blow_ms) {
        put(actor, place(actor));
        strike(actor, *foe);
    }
}

void World::pursue(Actor& actor, const Actor& foe) {
    actor.from = place(actor);
    actor.to = place(foe);
    actor.started_ms = clock_.ms();
    actor.next_step_ms = clock_.ms() + PURSUIT_MS;
    tell_all(write(MoveToPawn{actor.obj_id, foe.obj_id, REACH, actor.from}));
}

void World::strike(Actor& actor, Actor& foe) {
    constexpr std::array<std::uint8_t, 5> LUCK{0, 0, AttackHits::CRITICAL, 0, AttackHits::MISS};
    const std::uint8_t luck = LUCK[actor.blows++ % LUCK.size()];
    const int damage = luck == AttackHits::MISS       ? 0
                       : luck == AttackHits::CRITICAL ? 2 * actor.person.strength
                                                      : actor.person.strength;
    actor.next_blow_ms = clock_.ms() + BLOWS_MS;
    tell_all(write(AttackHits{actor.obj_id, {foe.obj_id, damage, luck}}));
    harm(actor, foe, damage);
}

void World::harm(Actor& actor, Actor& foe, int damage) {
    foe.hp = std::max(0, foe.hp - damage);
    rouse(actor);
    rouse(foe);
    tell_all(write(StatusUpdate{foe.obj_id, {{StatusUpdate::HP, foe.hp}}}));
    if (foe.hp == 0) {
        put(foe, place(foe));
        foe.return_ms = clock_.ms() + DEAD_MS;
        tell_all(write(Die{foe.obj_id}));
    } else if (!foe.foe && !foe.line) {
        foe.foe = actor.obj_id;
    }
}

void World::cast(Actor& actor, std::int32_t skill, std::int32_t target) {
    constexpr int HIT_MS = 1500, REUSE_MS = 3000;
    if (actor.hp <= 0 || actor.spell || !find(target)) return actor.send(write(ActionRefused{}));
    put(actor, place(actor));
    actor.spell = {skill, target, clock_.ms() + HIT_MS};
    tell_all(write(MagicSkillUse{actor.obj_id, target, skill, 1, HIT_MS, REUSE_MS, place(actor)}));
}

void World::hit(Actor& actor) {
    constexpr int DAMAGE = 60;
    const auto [skill, target, hit_ms] = *std::exchange(actor.spell, std::nullopt);
    tell_all(write(MagicSkillLaunched{actor.obj_id, skill, 1, {target}}));
    Actor* foe = find(target);
    if (foe && foe->person.attackable && foe->hp > 0) harm(actor, *foe, DAMAGE);
}

void World::rouse(Actor& actor) {
    if (!actor.calm_ms) tell_all(write(CombatStanceOn{actor.obj_id}));
    actor.calm_ms = clock_.ms() + CALM_MS;
    actor.sits = false;
}

}  // namespace kv::realm
