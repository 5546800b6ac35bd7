#pragma once

#include <any>
#include <map>
#include <optional>
#include <typeindex>

#include "net/actor_info.h"
#include "net/world_messages.h"
#include "realm/line.h"
#include "realm/scene.h"

namespace kv::realm {

inline constexpr int NEWCOMER = 10;  // up to that level

// Nobody tells names apart by their capitals.
bool same_name(std::string_view a, std::string_view b);
struct NameOrder {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const;
};

// Somebody in the world, with or without a client behind it.
struct Actor {
    Person person;
    std::int32_t obj_id{};
    UserInfo info;         // all but the place. `World::show` tells of a change
    Line* line = nullptr;  // to the client
    std::vector<std::pair<std::int32_t, std::string>> siblings;  // other characters of the player

    template <class Message>
    void say(const Message& message) const {
        if (line) line->send(write(message));
    }

    // What a feature keeps of him, for example `player.extra<Bag>()`. There from the first call on,
    // and still his when he comes back another time.
    template <class T>
    T& extra() const {
        return extra_in<T>(*extras);
    }
    using Extras = std::map<std::type_index, std::any>;
    template <class T>
    static T& extra_in(Extras& all) {
        std::any& kept = all[typeid(T)];
        if (!kept.has_value()) kept = T{};
        return *std::any_cast<T>(&kept);
    }
    Extras* extras = nullptr;

    std::int32_t target{}, foe{};
    std::int32_t owner{};  // of a pet
    bool sits = false;
    bool spared = false;  // no blow takes the last of his life

    Vec3i from{}, to{};  // the present way, on the ground
    std::int64_t started_ms{};
    std::vector<Vec3i> ways;        // that follow it
    Scene::Moment there;            // at their end
    int steps{}, words{}, blows{};  // so far
    std::int64_t next_step_ms{}, next_word_ms{}, next_blow_ms{}, return_ms{};
    int force = 1;           // of this blow or spell: what it does is multiplied by it
    std::int64_t calm_ms{};  // when the last fight is forgotten; 0: there was none

    struct Spell {  // on its way
        std::int32_t skill{}, target{};
        int power{};  // below 0: it heals
        std::int64_t hit_ms{};
    };
    std::optional<Spell> spell;
};

UserInfo info_of(const Person& person);
void saddle(Actor& actor, int npc_id);  // 0: he gets off

StatusUpdate health(const Actor& actor);

// What others see of him. An NPC may have another title for some of them.
Packet appearance(const Actor& actor, Vec3i pos, const std::string& title = "");

}  // namespace kv::realm
