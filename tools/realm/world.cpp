/*
 * Keeps all who are in the world, players and residents alike, and tells clients what changes.
 * Nobody's position is updated step by step: a way is stored as start, end and starting time, and
 * place() works out where somebody is now. Packets go through receive() to the rules of the
 * `Scene`, while tick() runs delayed moments and then lets each actor live: return from death,
 * turn corners, cast, fight, stroll and talk. Whoever changes a way must first fix the present
 * place, or the actor jumps.
 */
#include "realm/world.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <array>
#include <numbers>
#include <utility>

#include "realm/party.h"
#include "realm/prowess.h"
#include "realm/walls.h"
#include "social/chat_messages.h"
#include "social/question_messages.h"

namespace kv::realm {
namespace {

// On the pier, the village before them.
constexpr Vec3i ARRIVAL{200, 3900, 300};
// Towards falling y, as face() reckons: a quarter turn back from x, which is three quarters
// forward.
constexpr int NORTH = turn::UNITS * 3 / 4;

constexpr int REACH = 60, EARSHOT = 1200;  // units
constexpr int REST_MS = 3000, WORDS_MS = 15'000, PURSUIT_MS = 500, DEAD_MS = 8000, CALM_MS = 15'000;

// The world reckons with places on the ground; this height is added for messages to clients.
Vec3i raised(Vec3i pos) { return pos + Vec3i(0, 0, Z_OFFSET); }

double distance(Vec3i a, Vec3i b) { return glm::distance(glm::dvec3(a), glm::dvec3(b)); }

// How a player has left the world: so he comes back.
struct Parting {
    // False until the first leave(), so that a newcomer is sent to the pier rather than to an
    // empty place.
    bool known = false;
    Vec3i place{};
    int hp{}, mp{}, cp{}, mount{};
    std::string title;
};

// In units per second, as place() needs it.
double speed(const Actor& actor) {
    const UserInfo& info = actor.info;
    return (info.running ? info.run_spd : info.walk_spd) * info.move_mult;
}

}  // namespace

World::World(Scene scene, const Clock& clock)
    : clock_(clock), scene_(std::move(scene)), walls_(std::make_unique<Walls>()) {
    add_rules(scene_);
    // A copy, since places in the scene are relative to the village and stay so there.
    for (Person person : scene_.people) {
        person.who.pos = ground(VILLAGE + person.who.pos);
        for (Vec3i& place : person.walk) place = ground(VILLAGE + place);
        Actor& actor = add(std::move(person));
        face(actor, VILLAGE + actor.person.looks_at);
    }
}

World::~World() = default;

// --- who is there ---

Actor& World::add(Person person) {
    if (!person.who.obj_id) person.who.obj_id = new_obj_id();
    Actor& actor = actors_.emplace_back();
    actor.obj_id = person.who.obj_id;
    // Kept under the id and not in the actor, so they are still there when a player comes back.
    actor.extras = &extras_[actor.obj_id];
    actor.info = info_of(person);
    actor.person = std::move(person);
    saddle(actor, actor.person.mount);
    measure(actor);
    put(actor, actor.person.who.pos);
    show(actor);
    return actor;
}

// The reference is dead afterwards.
void World::remove(const Actor& actor) {
    // Copied first, as the actor no longer exists when vanish() needs it.
    const std::int32_t obj_id = actor.obj_id;
    // Delayed moments hold a bare pointer to their actor and must go before he does.
    std::erase_if(later_, [&](const auto& later) { return later.second.actor == &actor; });
    actors_.remove_if([&](const Actor& other) { return &other == &actor; });
    vanish(obj_id);
}

// Who had chosen him has no target any more, as clients see it.
void World::vanish(std::int32_t obj_id) {
    for (Actor& other : actors_)
        if (other.target == obj_id) other.target = 0;
    tell_all(DeleteObject{obj_id});
}

Actor& World::enter(const CharacterSummary& character, Line& line) {
    const auto& last = extra_of<Parting>(character.obj_id);
    Person person{.who = character, .title = last.title, .mount = last.mount};
    person.who.pos = last.known ? last.place : free_place(VILLAGE + ARRIVAL);
    Actor& player = add(std::move(person));
    player.info.heading = NORTH;
    if (last.known) player.info.hp = last.hp, player.info.mp = last.mp, player.info.cp = last.cp;
    // Set only after add(), so the player hears nothing until show_all() gives him the whole
    // world, himself first. The entry rules come after that and may already speak to him.
    player.line = &line;
    show_all(player);
    for (const auto& entry : scene_.entries) entry(*this, player);
    // Leaving does not cheat death: he lies down again and waits the full time.
    if (player.info.hp <= 0) lie_dead(player);
    return player;
}

// Those who come one after the other stand side by side, and then in rows.
Vec3i World::free_place(Vec3i near) const {
    constexpr int STEP = 50, SIDE[]{0, 1, -1, 2, -2}, IN_ROW = std::size(SIDE);
    for (int i = 0;; ++i) {
        // With steps of 50 the tries go 0, 50, -50, 100, -100 to the side, and the sixth starts
        // the next row at y - 50.
        const Vec3i at = ground(near + STEP * Vec3i(SIDE[i % IN_ROW], -(i / IN_ROW), 0));
        if (std::ranges::none_of(
                actors_, [&](const Actor& other) { return distance(place(other), at) < STEP; }))
            return at;
    }
}

void World::leave(Actor& player) {
    // While he is still in the world, so the exit rules can work with him. His place must also be
    // read before remove().
    for (const auto& exit : scene_.exits) exit(*this, player);
    const UserInfo& info = player.info;
    player.extra<Parting>() = {true,    place(player),       info.hp,   info.mp,
                               info.cp, player.person.mount, info.title};
    remove(player);
}

// A single refusal among `leaves` drops the packet; otherwise it is offered to all `answers`.
void World::receive(Actor& player, ByteView packet) {
    for (const auto& leave : scene_.leaves)
        if (!leave(player, packet)) return;
    for (const auto& answer : scene_.answers) answer(*this, player, packet);
}

void World::tell_all(const Packet& packet) const {
    for (const Actor& actor : actors_)
        if (actor.line) actor.line->send(packet);
}

void World::speak(Actor& speaker, const Say2& said) {
    const std::string& name = speaker.info.name;
    const bool whispers = said.type == Say2::WHISPER;
    const Actor* to = whispers ? find(std::string_view(said.to)) : nullptr;
    // The speaker sees his whisper as `->Name`, in the receiver's own spelling if he is found,
    // else as typed. If nobody is found, the echo is all that happens.
    const std::string whom = "->" + (to ? to->info.name : said.to);
    speaker.say(CreatureSay{speaker.obj_id, said.type, whispers ? whom : name, said.text});
    for (Actor& listener : actors_) {
        if (&listener == &speaker || (whispers && &listener != to)) continue;
        // Every rule in `ears` must agree before a listener gets the words.
        if (std::ranges::all_of(scene_.ears,
                                [&](const auto& ear) { return ear(listener, speaker, said); }))
            listener.say(CreatureSay{speaker.obj_id, said.type, name, said.text});
    }
}

void World::talk_to(Actor& player, const Actor& other) {
    show_page(player, other, other.person.page);
}

void World::show_page(Actor& player, const Actor& other, std::string html) {
    // Each topic goes right before the closing tag, so they appear in the order of the scene.
    // Without such a tag, find() yields its largest value and min() turns that into the end of the
    // page.
    for (const auto& topic : scene_.topics)
        html.insert(std::min(html.find("</body>"), html.size()), topic(*this, player, other));
    player.say(NpcPage{other.obj_id, html});
}

// The text appears as a page of the resident whom the player has chosen; without one, nothing is
// shown.
void World::answer(const Actor& player, const std::string& text) {
    if (const Actor* speaker = find(player.target); speaker && speaker->person.npc_id)
        player.say(NpcPage{speaker->obj_id, "<html><body>" + text + "</body></html>"});
}

void World::show(const Actor& actor) const {
    for (const Actor& other : actors_) show(actor, other);
}

// The appearance goes first, as the messages after it refer to its object. One who is walking also
// needs the move, or a newcomer would see him stand still.
void World::show(const Actor& actor, const Actor& to) const {
    if (!to.line) return;
    const Vec3i at = place(actor);
    if (&actor == &to) {
        UserInfo info = actor.info;
        info.pos = raised(at);
        return to.say(info);
    }
    std::string title;
    for (const auto& own : scene_.titles)
        if (title.empty()) title = own(to, actor);
    to.line->send(appearance(actor, raised(at), title));
    if (actor.info.mount_id) to.say(MountChange{actor.obj_id, true, 1, actor.info.mount_id});
    if (at != actor.to) to.say(MoveToLocation{actor.obj_id, raised(actor.to), raised(at)});
}

void World::show_all(const Actor& player) const {
    show(player, player);
    for (const Actor& actor : actors_)
        if (&actor != &player) show(actor, player);
}

// Null if nobody has the id. 0 stands for no target, and add() gives everybody who comes with 0 a
// new id.
Actor* World::find(std::int32_t obj_id) {
    const auto found = std::ranges::find(actors_, obj_id, &Actor::obj_id);
    return found == actors_.end() ? nullptr : &*found;
}

Actor* World::find(std::string_view name) {
    const auto found = std::ranges::find_if(
        actors_, [name](const Actor& actor) { return same_name(actor.info.name, name); });
    return found == actors_.end() ? nullptr : &*found;
}

Actor* World::find_npc(const std::function<bool(int npc_id)>& wanted) {
    const auto found = std::ranges::find_if(actors_, [&](const Actor& actor) {
        return actor.person.npc_id && wanted(actor.person.npc_id);
    });
    return found == actors_.end() ? nullptr : &*found;
}

// --- ways ---

Vec3i World::ground(Vec3i near) const { return walls_->floor(near); }

// With a way of 300 units at speed 150, one second makes 150 units, or half the way. Somebody who
// stands has a way of 0 and is at `to`. The speed of now counts for the whole time since the
// start, and for players so does the gate as it is now.
Vec3i World::place(const Actor& actor) const {
    const double way = distance(actor.from, actor.to);
    const double gone = static_cast<double>(now_ms() - actor.started_ms) / 1000 * speed(actor);
    if (gone >= way) return actor.to;
    if (!actor.line) return glm::mix(glm::dvec3(actor.from), glm::dvec3(actor.to), gone / way);
    // Over stairs and bridges, and into the water, the way is no straight line.
    return walls_->way_end(actor.from, actor.to, gate_open, static_cast<float>(gone / way));
}

// Tells nobody. The rest of the way and what was to happen at its end are dropped.
void World::put(Actor& actor, Vec3i place) {
    actor.from = actor.to = place;
    actor.ways.clear();
    actor.there = {};
}

// Everybody then sees him at the same place.
void World::halt(Actor& actor) {
    // Asked before put() makes both ends equal; one who stands already causes no message.
    const bool walked = actor.from != actor.to;
    put(actor, place(actor));
    if (walked) tell_all(StopMove{actor.obj_id, actor.to});
}

void World::face(Actor& actor, Vec3i place) {
    const Vec3i way = place - this->place(actor);
    // Exactly above, below or at the same place there is no direction, so he keeps his heading.
    if (way.x == 0 && way.y == 0) return;
    const double turns = std::atan2(way.y, way.x) / (2 * std::numbers::pi);
    // A negative angle is wrapped by the mask, which needs `UNITS` to be a power of two: straight
    // towards -y is -1/4 turn and becomes 3/4.
    actor.info.heading = static_cast<int>(std::lround(turns * turn::UNITS)) & (turn::UNITS - 1);
    tell_all(HeadingUpdate{actor.obj_id, actor.info.heading});
}

void World::end_fight(Actor& actor) {
    // Somebody without a foe may be out for a walk, which must go on.
    if (std::exchange(actor.foe, 0)) halt(actor);
}

void World::stand_up(Actor& actor) {
    if (std::exchange(actor.sits, false))
        tell_all(WaitTypeChange{actor.obj_id, WaitTypeChange::STAND, {}});
}

// Needs at least one corner. The first becomes the present way and the others wait in `ways` for
// live(). `there` stays untouched, so it survives the corners in between.
void World::set_off(Actor& actor, std::vector<Vec3i> ways) {
    stand_up(actor);
    // Must come before `to` changes, because place() reckons with the old way.
    actor.from = place(actor);
    // Only the last stretch is shortened for a horse; corners before it are passed without
    // stopping.
    if (actor.person.mount && ways.size() == 1)
        ways.front() = walls_->halt_of_horse(actor.from, ways.front());
    actor.to = ways.front();
    ways.erase(ways.begin());
    actor.ways = std::move(ways);
    actor.started_ms = now_ms();
    tell_all(MoveToLocation{actor.obj_id, raised(actor.to), raised(actor.from)});
}

// A new walk replaces what the old one was to do at its end. Residents go straight, without a
// search around walls.
void World::walk(Actor& actor, Vec3i to, Scene::Moment there) {
    actor.there = std::move(there);
    set_off(actor, actor.line ? walls_->way_around(place(actor), to, gate_open) : std::vector{to});
}

// Does `there` once the two are close, at once or after a walk. If the other has gone, or has
// moved more than 250 units away by then, nothing happens.
void World::come_to(Actor& player, const Actor& other, Meeting there) {
    constexpr double NEAR = 250, BESIDE = 120;  // units
    // The id and not the reference, since the other may be removed during the walk.
    const auto meet = [obj = other.obj_id, there = std::move(there)](World& world, Actor& one) {
        Actor* who = world.find(obj);
        if (who && distance(world.place(one), world.place(*who)) <= NEAR) there(world, one, *who);
    };
    const glm::dvec3 way(place(player) - place(other));
    const double length = glm::length(way);
    // Who is dead or keeps a private store cannot walk, so the meeting either takes place from
    // here or not at all.
    if (length <= NEAR || player.info.hp <= 0 || player.info.private_store)
        return meet(*this, player);
    // Ends 120 units from the other on the player's side: from 600 away, a fifth of the difference
    // is left. The length is above 250 here, so the division holds.
    walk(player, place(other) + Vec3i(way * (BESIDE / length)), meet);
}

void World::walk_straight(Actor& player, Vec3i to) {
    // Otherwise a meeting from an earlier walk would take place at the end of this one.
    player.there = {};
    set_off(player, {walls_->way_end(place(player), to, gate_open)});
}

void World::restore(Actor& player) {
    player.info.hp = player.info.max_hp;
    tell_all(Revived{player.obj_id});
    tell_all(health(player));
    teleport(player, SQUARE);
}

void World::teleport(Actor& player, Vec3i to) {
    for (const auto& travel : scene_.travels) travel(*this, player);
    // A fight that went on would send him walking back from the new place.
    player.target = player.foe = 0;
    player.say(TargetCleared{player.obj_id});
    // He himself counts among those who take up room, so a jump to where he stands lands him
    // beside it.
    put(player, free_place(to));
    tell_all(TeleportNotice{player.obj_id, raised(player.to)});
}

void World::mount(Actor& player, int npc_id) {
    stand_up(player);
    // The way starts afresh from here, because the mount may change his speed. After 2 s at 100, a
    // new speed of 200 would otherwise count for all of it and put him 400 along instead of 200.
    player.from = place(player);
    player.started_ms = now_ms();
    saddle(player, npc_id);
    show(player);
    tell_all(MountChange{player.obj_id, npc_id != 0, 1, player.info.mount_id});
}

// --- the life of those without a client ---

void World::after(int ms, Actor& actor, Scene::Moment moment) {
    later_.emplace(now_ms() + ms, Later{&actor, std::move(moment)});
}

void World::tick() {
    while (!later_.empty() && later_.begin()->first <= now_ms()) {
        // Taken out before it runs, so the moment may call after() or remove the actor without
        // touching its own entry. One that is added with 0 ms can still run in this same tick.
        const auto due = later_.extract(later_.begin());
        due.mapped().moment(*this, *due.mapped().actor);
    }
    for (Actor& actor : actors_) live(actor);
}

void World::live(Actor& actor) {
    const std::int64_t now = now_ms();
    // rouse() pushes this time forward, so the stance ends only after 15 s without a blow.
    if (actor.calm_ms && now >= actor.calm_ms) {
        actor.calm_ms = 0;
        tell_all(CombatStanceOff{{actor.obj_id}});
    }
    if (actor.info.hp <= 0) {
        // Who dies while casting never finishes the spell.
        actor.spell.reset();
        if (now < actor.return_ms) return;
        // A player comes back in the square; a resident at his first place, where he appears anew
        // and forgets his foe.
        if (actor.line) return restore(actor);
        vanish(actor.obj_id);
        actor.foe = 0;
        actor.info.hp = actor.info.max_hp;
        put(actor, actor.person.who.pos);
        show(actor);
    }
    // A little before each corner, so that clients need not stop there.
    constexpr double SOON_S = 0.15;
    const double left_s = distance(place(actor), actor.to) / speed(actor);
    // At speed 200 this is 30 units ahead; the next way starts from there and cuts the corner a
    // little.
    if (!actor.ways.empty() && left_s < SOON_S) set_off(actor, std::move(actor.ways));
    // The comparison can be exact, as place() gives `to` itself once the way is done. `there` is
    // emptied before the call, so that it can start a new walk with a purpose of its own.
    if (actor.there && actor.ways.empty() && place(actor) == actor.to)
        std::exchange(actor.there, {})(*this, actor);
    if (actor.spell) {
        if (now >= actor.spell->hit_ms) hit(actor);
        // While casting he neither fights, strolls nor talks.
        return;
    }
    // Residents with a sworn foe look for him by name whenever they have none, and leave spared
    // ones alone.
    if (!actor.foe && !actor.person.foe.empty())
        if (const Actor* foe = find(actor.person.foe); foe && !foe->spared) actor.foe = foe->obj_id;
    if (actor.foe)
        fight(actor);
    else if (!actor.person.walk.empty() && now >= actor.next_step_ms)
        stroll(actor);
    if (!actor.person.says.empty() && now >= actor.next_word_ms) talk(actor);
}

void World::stroll(Actor& actor) {
    const auto& ways = actor.person.walk;
    walk(actor, ways[++actor.steps % ways.size()]);
    const double way_ms = distance(actor.from, actor.to) / speed(actor) * 1000;
    // A way of 400 units at speed 80 takes 5 s, so with the rest he sets off again after 8 s.
    // Measured to `to`, which may differ from the place he was given.
    actor.next_step_ms = now_ms() + static_cast<std::int64_t>(way_ms) + REST_MS;
}

// Holds a strolling resident for a player by putting off his next step. Those who fight, lie dead
// or have no walk are left as they are.
void World::wait_for(Actor& actor, const Actor& player) {
    constexpr int PATIENCE_MS = 15'000;
    if (actor.person.walk.empty() || actor.foe || actor.info.hp <= 0) return;
    constexpr double APART = 90;  // nobody could tap him where somebody else stands
    const bool hidden = std::ranges::any_of(actors_, [&](const Actor& other) {
        return &other != &actor && &other != &player &&
               distance(place(other), place(actor)) < APART;
    });
    if (hidden) return;
    halt(actor);
    face(actor, place(player));
    actor.next_step_ms = now_ms() + PATIENCE_MS;
}

void World::talk(Actor& actor) {
    const auto& texts = actor.person.says;
    const NpcSay said{.obj_id = actor.obj_id, .text = texts[actor.words++ % texts.size()]};
    for (const Actor& listener : actors_)
        if (distance(place(listener), place(actor)) < EARSHOT) listener.say(said);
    actor.next_word_ms = now_ms() + WORDS_MS;
}

// Residents must be marked as attackable or be after the actor themselves. Players can be harmed
// unless they are together with him, and spared ones even then, as harm() leaves them alive.
bool World::can_harm(const Actor& actor, const Actor& other) {
    if (&actor == &other || other.info.private_store) return false;
    return other.person.attackable || other.foe == actor.obj_id ||
           (other.line && (other.spared || !are_together(actor, other)));
}

void World::fight(Actor& actor) {
    const std::int64_t now = now_ms();
    Actor* foe = find(actor.foe);
    // Checked on each tick, since the foe may leave, fall or open a store at any time.
    if (!foe || foe->info.hp <= 0 || foe->info.private_store) {
        end_fight(actor);
    } else if (distance(place(actor), place(*foe)) > REACH) {
        // Pursuit is reckoned anew only every 500 ms, not on every tick.
        if (now >= actor.next_step_ms) pursue(actor, *foe);
    } else if (now >= actor.next_blow_ms) {
        halt(actor);
        strike(actor, *foe);
    }
}

// He stops where he can strike, as clients see it.
void World::pursue(Actor& actor, const Actor& foe) {
    // Less than `REACH`, so that rounding or a small step of the foe does not put him out of reach
    // again.
    constexpr int CLOSE = REACH - 10;
    actor.next_step_ms = now_ms() + PURSUIT_MS;
    // The end of the whole way, not the next corner.
    const Vec3i goal = actor.ways.empty() ? actor.to : actor.ways.back();
    const bool on_his_way = place(actor) != actor.to && distance(goal, place(foe)) <= REACH;
    // His goal still is near enough to the foe, so the search around walls need not be repeated.
    if (actor.line && on_his_way) return;
    stand_up(actor);
    put(actor, place(actor));
    if (actor.line) {
        auto ways = walls_->way_around(actor.from, place(foe), gate_open);
        const bool reaches = distance(ways.back(), place(foe)) <= REACH;
        // The way neither reaches the foe nor gets him ahead, so he gives up instead of trying for
        // ever.
        if (!reaches && distance(ways.back(), actor.from) < REACH) return end_fight(actor);
        if (ways.size() > 1 || !reaches) return set_off(actor, std::move(ways));
    }
    const Vec3i end = place(foe);
    const glm::dvec3 back(actor.from - end);
    // With the foe 200 units away, a quarter of the difference is left and he stops 50 before him.
    // The length is not 0, because fight() calls this only beyond `REACH`.
    actor.to = end + Vec3i(back * (CLOSE / glm::length(back)));
    if (actor.line) actor.to = walls_->way_end(actor.from, actor.to, gate_open);
    actor.started_ms = now_ms();
    tell_all(MoveToPawn{actor.obj_id, foe.obj_id, CLOSE, actor.from});
}

// Back to 1 each time, so that what the rules add to the force counts for a single blow or spell.
void World::begin_blow(Actor& actor) {
    actor.force = 1;
    for (const auto& blow : scene_.blows) blow(*this, actor);
}

void World::strike(Actor& actor, Actor& foe) {
    constexpr std::array<std::uint8_t, 5> LUCK{0, 0, AttackHits::CRITICAL, 0, AttackHits::MISS};
    begin_blow(actor);
    // No chance here: luck follows the list round and round. A strength of 10 gives 10, 10, 20, 10
    // and 0 in one round.
    const std::uint8_t luck = LUCK[actor.blows++ % LUCK.size()];
    const int strength = actor.force * blow(actor, foe);
    const int damage = luck == AttackHits::MISS       ? 0
                       : luck == AttackHits::CRITICAL ? 2 * strength
                                                      : strength;
    actor.next_blow_ms = now_ms() + blow_ms(actor);
    // Before harm(), so that clients see the blow before its effect on the health.
    tell_all(AttackHits{actor.obj_id, {foe.obj_id, damage, luck}});
    harm(actor, foe, damage);
}

// A miss comes here too, with 0: it rouses both and draws a resident into the fight. The foe must
// still be alive, or he would fall a second time.
void World::harm(Actor& actor, Actor& foe, int damage) {
    // A spared one with 30 left keeps 1 after a blow of 50; others are at 0, never below.
    foe.info.hp = std::max(foe.spared ? 1 : 0, foe.info.hp - damage);
    rouse(actor);
    rouse(foe);
    tell_all(health(foe));
    if (foe.info.hp == 0) {
        halt(foe);
        lie_dead(foe);
        Actor* owner = find(actor.owner);
        // A fall counts for the owner of whoever struck, if that owner is in the world and alive.
        Actor& winner = owner && owner->info.hp > 0 ? *owner : actor;
        for (const auto& fall : scene_.falls) fall(*this, winner, foe);
    } else if (!foe.foe && !foe.line) {
        foe.foe = actor.obj_id;
    }
}

void World::lie_dead(Actor& actor) {
    actor.return_ms = now_ms() + DEAD_MS;
    tell_all(OwnDeath{actor.obj_id, {true}});  // the way back to the town is open
}

// Only begins the spell; live() calls hit() when its time has come. False if the actor is dead or
// already casting, or if the target is not there.
bool World::cast(Actor& actor, const Art& art, std::int32_t target) {
    if (actor.info.hp <= 0 || actor.spell || !find(target)) return false;
    halt(actor);
    actor.spell = {art.skill, target, art.power, now_ms() + art.hit_ms};
    tell_all(
        MagicSkillUse{actor.obj_id, target, art.skill, 1, art.hit_ms, art.reuse_ms, place(actor)});
    return true;
}

void World::hit(Actor& actor) {
    begin_blow(actor);
    // Emptied as it is read, so that the actor is free to act again and the spell hits once.
    const auto [skill, target, power, hit_ms] = *std::exchange(actor.spell, std::nullopt);
    tell_all(MagicSkillLaunched{actor.obj_id, skill, 1, {target}});
    Actor* other = find(target);
    // The target may have gone or died since cast(); clients then see the launch without an
    // effect.
    if (!other || other->info.hp <= 0) return;
    const int effect = spell(actor, power, *other);
    // The sign decides: above 0 is damage, which needs can_harm(), and below 0 is healing.
    if (effect > 0 && can_harm(actor, *other)) harm(actor, *other, actor.force * effect);
    if (effect < 0) heal(*other, actor.force * -effect);
}

void World::heal(Actor& actor, int hp) {
    // At 90 of 100, healing by 30 gives 100.
    actor.info.hp = std::min(actor.info.max_hp, actor.info.hp + hp);
    tell_all(StatusUpdate{actor.obj_id, {{StatusUpdate::HP, actor.info.hp}}});
}

void World::rouse(Actor& actor) {
    // Clients are told only at the change from calm; later blows just extend the time.
    if (!actor.calm_ms) tell_all(CombatStanceOn{actor.obj_id});
    actor.calm_ms = now_ms() + CALM_MS;
    stand_up(actor);
}

}  // namespace kv::realm
