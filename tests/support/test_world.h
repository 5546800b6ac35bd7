#pragma once

#include "figures/figures.h"
#include "net/actor_info.h"
#include "net/world_messages.h"
#include "support/test_session.h"
#include "world/entities.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {

// The scene of the world, entered by a player whose part of the server the test plays. He stands at
// the origin, on a floor without end.
class TestWorld : public TestSession {
public:
    explicit TestWorld(Modules modules = {});
    ~TestWorld() { leave(); }

    const Modules modules;  // of the interface

    Figures figures{core, *this};
    World& world = open_world();
    Actor& me = world.entities.own;

    static constexpr std::int32_t ME = 1;
    static constexpr int DEBUFF = 5;  // a skill

    void add_wall(Vec3 middle, Vec3 size);  // a box
    void run(double seconds);               // in frames of 20 ms

    // What the server says, with everything else as usual.
    void say_player(std::int32_t obj, Vec3i pos, std::string name = "Rorik");
    void say_npc(std::int32_t obj, Vec3i pos, bool attackable = true);

private:
    World& open_world();
};

}  // namespace kv
