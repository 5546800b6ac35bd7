#pragma once

#include <span>
#include <string>
#include <utility>

#include "core/test_hooks.h"
#include "engine/base/flow.h"
#include "engine/base/geometry.h"
#include "faces/pages.h"
#include "kit/module.h"

namespace kv {

class Net;
class Packet;
class World;
struct Actor;
struct VisualState;

// Plays in the real program when its test hook is set, whose value it gets. Most photograph what
// they do, into files whose names begin with that value, and end the program. It belongs to the
// world and ends with it.
struct SelfTest {
    Hook hook;
    Flow (*run)(World& world, std::string value);
};

// All that are asked for, in each world as soon as it has its interface.
void run_self_tests(Node& root);

// Whatever a list of steps says: begins in the first world and goes on after it.
Flow play_steps(Node& root, std::string steps);

// Each stands in a source of its own name.
using SelfTests = std::span<const SelfTest>;
extern const SelfTests ACTIVITY_TESTS,  // fishing, duels, contests, manors
    BAG_TESTS,                          // the bag and its cards
    BAR_LAYOUT_TESTS,                   // the shortcut bar in each of its forms
    BAR_TESTS,                          // the shortcut bar in use
    CAST_TESTS,                         // how casts are shown
    CLAN_TESTS,                         // a clan and its window
    CLOTH_TESTS,                        // what swings behind people
    COMBAT_TESTS,                       // fights with the monsters around
    FX_TESTS,                           // effects of skills, and of all else that happens
    HELPER_TESTS,                       // the pet, and what the program uses by itself
    HUD_TESTS,                          // the menu and the loading screen
    LOOK_TESTS,                         // how people look
    MACRO_TESTS,                        // a macro from its making to its end
    MOTION_TESTS,                       // walks into water, along a route and while casting
    PAGES_TESTS,                        // people who talk, the board, the tutorial
    PEOPLE_TESTS,                       // chat, questions, friends, party, sieges and letters
    PLAY_TESTS,                         // stick, effects, the editor, the character's window
    SOUND_TESTS,                        // what sounds in the world
    STATE_TESTS,                        // what lights and signs show of people
    STORE_TESTS,                        // the cost of a market
    TRADE_TESTS,                        // shops, stores and crafts
    UI_TESTS;                           // windows that are opened, dragged and scrolled

// --- what they share ---

Flow world_complete(Node& root);  // there is one, with its interface
Flow world_shown(World& world);   // nothing covers it any more
// Such a test is `once_shown<show>`.
template <Flow (*show)(World&, std::string)>
Flow once_shown(World& world, std::string value) {
    co_await finished(world_shown(world));
    show(world, value);
}

// Without the player's character there is nothing to film: says so, and the program ends.
bool has_character(const World& world, const char* otherwise);

inline void close_npc_page(const Node& from) {
    if (auto* page = module<Module>(from, PagesFace::NPC_DIALOG)) page->close();
}

void feed(const Node& node, const Packet& packet);  // as if the server had said it
// Nothing leaves while it lives: the server knows nothing of what a test has made up.
class Silence {
public:
    explicit Silence(const Node& node);
    ~Silence();
    Silence(const Silence&) = delete;

private:
    Net& net_;
};

// What a test wants to be otherwise, until this ends.
template <class T>
class Forced {
public:
    Forced(T& value, T wanted) : value_(value), usual_(std::exchange(value, wanted)) {}
    ~Forced() { value_ = usual_; }
    Forced(const Forced&) = delete;

private:
    T& value_;
    const T usual_;
};

// Whether it has been done since the program began: nothing is sold again in the next world.
bool& done(const World& world, Hook deed);

// The camera, past the player's character; `aside`: how far around him, in radians.
void look_at(const World& world, Vec3 place, float pitch, float distance, float aside = 0);
std::string clip_of(const Actor& actor);  // the last that he has begun; "-" without one
std::string text_of(const VisualState& state);
std::string text_of(Vec3 vector);

// For pictures of what a test has built: while it lives, the player's character and the interface
// are hidden, and the camera stays where the test puts it.
class Studio {
public:
    explicit Studio(World& world);
    ~Studio();
    Studio(const Studio&) = delete;

private:
    const Ref<World> world_;
};

}  // namespace kv
