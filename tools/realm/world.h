#pragma once

#include <list>
#include <optional>
#include <string_view>

#include "engine/base/clock.h"
#include "realm/line.h"
#include "realm/scene.h"

namespace kv::realm {

// Somebody in the world, with or without a client behind it.
struct Actor {
    Person person;
    std::int32_t obj_id{};
    Line* line = nullptr;  // to the client

    int hp{};
    std::int32_t target{}, foe{};

    Vec3i from{}, to{};  // the present way, on the ground
    std::int64_t started_ms{};
    int steps{}, words{}, blows{};  // so far
    std::int64_t next_step_ms{}, next_word_ms{}, next_blow_ms{}, return_ms{};
    std::int64_t calm_ms{};  // when the last fight is forgotten; 0: there was none
    bool sits = false;
    int mount = 0;  // kind of NPC; 0: on foot

    struct Spell {  // on its way
        std::int32_t skill{}, target{};
        std::int64_t hit_ms{};
    };
    std::optional<Spell> spell;

    void send(const Packet& packet) const {
        if (line) line->send(packet);
    }
};

// Where everybody sees everybody.
class World {
public:
    World(Scene scene, const Clock& clock);

    Actor& enter(const CharacterSummary& character, Line& line);
    void leave(const Actor& player);
    void receive(Actor& player, ByteView packet);
    void tick();

    // --- for the answers to players ---

    Vec3i start() const { return scene_.start; }
    void tell_all(const Packet& packet) const;
    void show_all(const Actor& player) const;  // who is there, the player first
    void walk(Actor& actor, Vec3i to);
    void cast(Actor& actor, std::int32_t skill, std::int32_t target);
    void teleport(Actor& player, Vec3i to);
    void mount(Actor& player, int npc_id);  // 0: he gets off
    void restore(Actor& player);            // from death, at the start of the scene
    Actor* find(std::int32_t obj_id);
    Actor* find(std::string_view name);
    std::int32_t new_obj_id() { return static_cast<std::int32_t>(++last_obj_id_); }

private:
    Actor& settle(Person person);
    Vec3i place(const Actor& actor) const;
    static void put(Actor& actor, Vec3i place);
    Packet appearance(const Actor& actor) const;
    Packet own_info(const Actor& player) const;

    void live(Actor& actor);
    void stroll(Actor& actor);
    void talk(Actor& actor);
    void fight(Actor& actor);
    void pursue(Actor& actor, const Actor& foe);
    void strike(Actor& actor, Actor& foe);
    void hit(Actor& actor);  // with his spell
    void harm(Actor& actor, Actor& foe, int damage);
    void rouse(Actor& actor);

    const Clock& clock_;
    Scene scene_;
    std::list<Actor> actors_;
    std::uint32_t last_obj_id_ = 0x7FFFFFF8;  // soon they look negative
};

// What every player may do, in every scene.
void add_rules(Scene& scene);

}  // namespace kv::realm
