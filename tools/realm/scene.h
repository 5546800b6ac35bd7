#pragma once

#include <functional>
#include <string>
#include <vector>

#include "net/game_messages.h"

namespace kv::realm {

class World;
struct Actor;

// Somebody who lives in the world.
struct Person {
    CharacterSummary who;  // the position counts from the scene's start
    int npc_id = 0;        // 0: a player
    std::string title = {};
    bool attackable = false;
    std::vector<Vec3i> walk = {};        // from place to place, counted like the position
    std::vector<std::string> says = {};  // one after the other
    std::string page = {};               // shown to who talks to this one
    std::string foe = {};                // whom this one attacks
    double height = 26;                  // half of the whole, with a mount
    int strength = 25;                   // of a blow; some hit twice as hard
};

// All that there is to see and do in the world. A feature that needs more of it adds its people,
// what it wants to be told at the entry, and the answers to its requests:
//
//     scene.greeting.push_back(write(SkillList{...}));
//     scene.on<OpenBoard>([](World& world, Actor& player, const OpenBoard&) {
//         player.send(write(ShowBoard{...}));
//     });
struct Scene {
    Vec3i start{};
    std::vector<Person> people;
    std::vector<Packet> greeting;

    template <class Message, class Answer>
    void on(Answer answer) {
        answers.push_back([answer](World& world, Actor& player, ByteView packet) {
            if (is<Message>(packet)) answer(world, player, read<Message>(packet));
        });
    }
    std::vector<std::function<void(World&, Actor& player, ByteView packet)>> answers;
};

Scene village();

}  // namespace kv::realm
