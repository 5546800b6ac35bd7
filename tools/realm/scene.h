#pragma once

#include <concepts>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "faces/coordinates.h"
#include "net/game_messages.h"
#include "sampleworld/land.h"

namespace kv {
struct Say2;
}

namespace kv::realm {

class World;
struct Actor;

// The middle of the village, from which the places of all who live in the world count.
inline const Vec3i VILLAGE = scene_to_server(sample::START);
// Who travels to the village arrives on its square, where nothing is close behind him.
inline const Vec3i SQUARE = VILLAGE + Vec3i(100, 800, 0);

// Somebody who lives in the world.
struct Person {
    CharacterSummary who;
    int npc_id = 0;  // 0: a player
    std::string title = {};
    bool attackable = false;
    Vec3i looks_at = {};                 // when he stands
    std::vector<Vec3i> walk = {};        // from place to place
    std::vector<std::string> says = {};  // one after the other
    std::string page = {};               // shown to who talks to this one
    std::string foe = {};                // whom this one attacks
    int strength = 25;                   // of an NPC's blow, where nothing protects from it
    int mount = 0;                       // kind of NPC; 0: on foot
};

// All that there is to see and do in the world. Features add to it:
//
//     void add_gate(Scene& scene) {
//         scene.people.push_back({.who = {.name = "Rorik"}, .npc_id = 20001});
//         scene.on_entry([](World&, Actor& player) { player.say(DoorInfo{...}); });
//         scene.on<ActionRequest>([](World& world, Actor& player, const ActionRequest& wish) {
//             player.extra<Visits>().doors.insert(wish.obj_id);
//             world.after(3000, player, [](World&, Actor& same) { same.say(DoorState{...}); });
//         });
//     }
struct Scene {
    using Moment = std::function<void(World&, Actor& player)>;

    void on_entry(Moment moment) { entries.push_back(std::move(moment)); }
    void on_exit(Moment moment) { exits.push_back(std::move(moment)); }  // he is still there

    void on_travel(Moment moment) { travels.push_back(std::move(moment)); }  // he is still here

    // Somebody strikes, or his spell is about to hit.
    void on_blow(Moment moment) { blows.push_back(std::move(moment)); }

    // What a pet has beaten, its owner has.
    using Fall = std::function<void(World&, Actor& winner, Actor& loser)>;
    void on_fall(Fall fall) { falls.push_back(std::move(fall)); }

    // What else a player may say to somebody who has a page: links of HTML.
    using Topic = std::function<std::string(World&, Actor& player, const Actor& other)>;
    void on_talk(Topic topic) { topics.push_back(std::move(topic)); }

    // What one player reads above somebody, where it isn't the same for all; empty: it is.
    using Title = std::function<std::string(const Actor& player, const Actor& other)>;
    void on_title(Title title) { titles.push_back(std::move(title)); }

    template <class Message, class Answer>
    void on(Answer answer) {
        answers.push_back([answer](World& world, Actor& player, ByteView packet) {
            if (is<Message>(packet)) answer(world, player, read<Message>(packet));
        });
    }

    // Whether one player hears what another says. He does as long as no feature objects.
    using Ear = std::function<bool(Actor& listener, Actor& speaker, const Say2& said)>;
    void on_hearing(Ear ear) { ears.push_back(std::move(ear)); }

    // Whether a player may do what he wishes. He may as long as no feature objects, and tells him.
    using Leave = std::function<bool(Actor& player, ByteView wish)>;
    void on_wish(Leave leave) { leaves.push_back(std::move(leave)); }

    // What only some servers have, by the name that clients know it by.
    void offer(std::string extension) { offers.push_back(std::move(extension)); }

    std::vector<Person> people;
    std::vector<std::string> offers;
    std::vector<Moment> entries, exits, travels, blows;
    std::vector<Fall> falls;
    std::vector<Topic> topics;
    std::vector<Title> titles;
    std::vector<Ear> ears;
    std::vector<Leave> leaves;
    std::vector<std::function<void(World&, Actor& player, ByteView packet)>> answers;
};

// All features there are.
Scene village();

void add_feature(Scene& scene, std::string_view name);
void add_feature(Scene& scene, const std::invocable<Scene&> auto& feature) { feature(scene); }

// A quiet place with these alone, for example `with("shop", "pets")`, or with functions of one's
// own.
Scene with(const auto&... features) {
    Scene scene;
    (add_feature(scene, features), ...);
    return scene;
}

}  // namespace kv::realm
