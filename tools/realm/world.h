#pragma once

#include <list>
#include <map>
#include <string_view>

#include "engine/base/clock.h"
#include "net/world_messages.h"
#include "realm/actor.h"

namespace kv::realm {

class Walls;

// Where everybody sees everybody.
class World {
public:
    World(Scene scene, const Clock& clock);
    ~World();

    Actor& enter(const CharacterSummary& character, Line& line);
    void leave(Actor& player);
    void receive(Actor& player, ByteView packet);
    void tick();

    // --- for features ---

    Vec3i ground(Vec3i near) const;  // where somebody stands who is about there
    std::int64_t now_ms() const { return clock_.ms(); }
    void after(int ms, Actor& actor, Scene::Moment moment);  // unless he has left by then

    template <class Message>
    void tell_all(const Message& message) const {
        tell_all(write(message));
    }
    void tell_all(const Packet& packet) const;
    void show(const Actor& actor) const;  // to all, as he is now
    void show(const Actor& actor, const Actor& to) const;
    void speak(Actor& speaker, const Say2& said);
    void talk_to(Actor& player, const Actor& other);            // his page opens
    void answer(const Actor& player, const std::string& text);  // says whom he talks to
    // One of his pages, and what else there is to say to him.
    void show_page(Actor& player, const Actor& other, std::string html);

    Actor& add(Person person);  // his places are server coordinates
    void remove(const Actor& actor);
    template <class T>
    T& extra_of(std::int32_t character) {  // who may be away
        return Actor::extra_in<T>(extras_[character]);
    }
    std::list<Actor>& actors() { return actors_; }
    Actor* find(std::int32_t obj_id);
    Actor* find(std::string_view name);
    Actor* find_npc(const std::function<bool(int npc_id)>& wanted);  // the first
    std::int32_t new_obj_id() { return static_cast<std::int32_t>(++last_obj_id_); }

    Vec3i place(const Actor& actor) const;
    // Players go around what is in their way. At its end something may happen, unless they have
    // gone elsewhere.
    void walk(Actor& actor, Vec3i to, Scene::Moment there = {});
    void walk_straight(Actor& player, Vec3i to);  // as far as the way is free
    using Meeting = std::function<void(World&, Actor& player, Actor& other)>;
    void come_to(Actor& player, const Actor& other, Meeting there);  // unless the other walks off
    struct Art {
        std::int32_t skill;
        int power;  // below 0: it heals
        int hit_ms, reuse_ms;
    };
    // Beasts, whoever fights him, in a duel for example, and other players, unless they go
    // together. Nobody who keeps a store.
    static bool can_harm(const Actor& actor, const Actor& other);
    bool cast(Actor& actor, const Art& art, std::int32_t target);  // false: he can't now
    void heal(Actor& actor, int hp);
    void face(Actor& actor, Vec3i place);
    void wait_for(Actor& actor, const Actor& player);  // who strolls stands still for a while
    void stand_up(Actor& actor);                       // if he sits
    void end_fight(Actor& actor);  // also when he is still on his way to his foe
    void teleport(Actor& player, Vec3i to);
    void mount(Actor& player, int npc_id);     // 0: he gets off
    void restore(Actor& player);               // from death, in the village
    void show_all(const Actor& player) const;  // who is there, the player first

    bool gate_open = false;
    std::map<std::string, std::int32_t, NameOrder> characters;  // of players, also of those away

private:
    struct Later {
        Actor* actor;
        Scene::Moment moment;
    };

    void vanish(std::int32_t obj_id);
    Vec3i free_place(Vec3i near) const;
    void put(Actor& actor, Vec3i place);
    void halt(Actor& actor);

    void set_off(Actor& actor, std::vector<Vec3i> ways);
    void live(Actor& actor);
    void stroll(Actor& actor);
    void talk(Actor& actor);
    void fight(Actor& actor);
    void pursue(Actor& actor, const Actor& foe);
    void begin_blow(Actor& actor);
    void strike(Actor& actor, Actor& foe);
    void hit(Actor& actor);  // with his spell
    void harm(Actor& actor, Actor& foe, int damage);
    void lie_dead(Actor& actor);
    void rouse(Actor& actor);

    const Clock& clock_;
    Scene scene_;
    const std::unique_ptr<const Walls> walls_;
    std::map<std::int32_t, Actor::Extras> extras_;  // by object
    std::list<Actor> actors_;
    std::multimap<std::int64_t, Later> later_;  // by the time
    std::uint32_t last_obj_id_ = 0x7FFFFFF8;    // soon they look negative
};

// What every player may do, in every scene.
void add_rules(Scene& scene);

// Who leaves waits for no answer any more: `scene.on_exit(withdraw<Duel>)`.
template <class T>
void withdraw(World& world, Actor& player) {
    for (Actor& other : world.actors())
        if (auto& asked_by = other.extra<T>().asked_by; asked_by == player.obj_id) asked_by = 0;
}

}  // namespace kv::realm
