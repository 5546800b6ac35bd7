/*
 * Plays the server's side of a chosen target and checks what the client then shows and sends. The
 * fixture joins a test world with the modules that depend on the choice; say() feeds in server
 * messages, frame() lets the modules react, and heard<T>() hands over the requests sent so far and
 * empties the list. A choice has two stages, the wish that has been sent and the target the server
 * has confirmed, and several tests probe the time between them.
 */
#include "world/targeting.h"

#include <gmock/gmock.h>

#include "activities/pet_window.h"
#include "engine/scene/mesh_node.h"
#include "faces/coordinates.h"
#include "hud/controls.h"
#include "hud/target_panel.h"
#include "net/actor_info.h"
#include "net/party_messages.h"
#include "skills/shortcut_bar.h"
#include "social/clan_window.h"
#include "social/party.h"
#include "support/test_world.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

// With all parts that ask whom the player has chosen.
struct ChosenOne : testing::Test, TestWorld {
    static constexpr std::int32_t WOLF = 7, NEXT_WOLF = 8, PET = 9, FRIEND = 10;

    ChosenOne()
        : TestWorld(
              modules_of<Controls, TargetPanel, Party, ClanWindow, PetWindow, ShortcutBar>()) {
        meet_all();
    }

    void meet_all() {
        say_npc(WOLF, {300, 0, 0});
        say_npc(NEXT_WOLF, {0, 200, 0});
        say(SummonInfo{.obj_id = PET, .move_mult = 1, .name = "Grey"});
    }

    // Whom the player strikes at a press of "Attack".
    std::vector<std::int32_t> attack() {
        frame();
        // Drops earlier attacks, so that the result holds only what this press sends.
        heard<AttackRequest>();
        module<ShortcutBar>(world)->model().orders.attack();
        return struck();
    }
    // Collects attacks without pressing anew, which shows whether an earlier press is still
    // waiting for a target.
    std::vector<std::int32_t> struck() {
        frame();
        std::vector<std::int32_t> objs;
        for (const auto& blow : heard<AttackRequest>()) objs.push_back(blow.obj_id);
        return objs;
    }
    std::vector<std::string> panel() {
        frame();
        return shown_texts(*module<TargetPanel>(world));
    }
    bool has_ring() {
        frame();
        return targeting.find_below<MeshNode>()->visible();
    }

    Targeting& targeting = world.entities.targeting;
};

// The clearing belongs to the old target and must not drop the wish for the new one, so the second
// choose() sends nothing. After cancel_target() no wish is left, and the same choice is sent
// again.
TEST_F(ChosenOne, is_asked_for_once_though_the_last_one_is_let_go_first) {
    say(TargetSelected{WOLF});
    heard<ActionRequest>();
    targeting.choose(NEXT_WOLF);
    say(TargetCleared{ME});
    targeting.choose(NEXT_WOLF);
    EXPECT_EQ(heard<ActionRequest>().size(), 1u);
    targeting.cancel_target();
    targeting.choose(NEXT_WOLF);
    EXPECT_EQ(heard<ActionRequest>().size(), 1u) << "the player has changed his mind";
}

// Few servers say `TargetCleared` when they needn't.
TEST_F(ChosenOne, is_struck_no_more_once_he_is_gone) {
    const struct {
        const char* what;
        std::int32_t chosen;
        void (*happens)(ChosenOne&);
        std::vector<std::string> panel = {};
    } cases[]{
        {"he leaves and comes back", WOLF,
         [](ChosenOne& play) {
             play.say(DeleteObject{WOLF});
             play.say_npc(WOLF, {900, 0, 0});
         }},
        {"the pet goes home", PET, [](ChosenOne& play) { play.say(SummonRemoved{PET}); }},
        {"he dies, and the server has not let go of him yet",
         WOLF,
         [](ChosenOne& play) { play.say(Die{WOLF}); },
         {"Wolf", "0%", "i", "×"}},
        {"the player is elsewhere", WOLF,
         [](ChosenOne& play) {
             // No message removes the wolf here; the teleport alone must end the choice.
             play.say(TeleportNotice{ME, {5000, 0, Z_OFFSET}});
             play.say_npc(NEXT_WOLF, {5000, 400, 0});
         }},
    };
    for (const auto& [what, chosen, happens, shown] : cases) {
        SCOPED_TRACE(what);
        // Brings back whom the case before has removed or killed.
        meet_all();
        say(TargetSelected{chosen});
        say(StatusUpdate{chosen, {{StatusUpdate::MAX_HP, 100}, {StatusUpdate::HP, 50}}});
        EXPECT_THAT(attack(), ElementsAre(chosen));
        EXPECT_TRUE(has_ring());
        happens(*this);
        EXPECT_EQ(panel(), shown);
        EXPECT_FALSE(has_ring());
        EXPECT_THAT(attack(), IsEmpty());
        // With nobody chosen the press stays pending, and the next confirmed target is struck
        // without another one.
        say(TargetSelected{NEXT_WOLF});
        EXPECT_THAT(struck(), ElementsAre(NEXT_WOLF)) << "by the same press";
    }
}

// The server wrote of the death before it heard of the choice.
TEST_F(ChosenOne, is_not_let_go_with_the_one_who_fell_before) {
    say(TargetSelected{WOLF});
    run(2);
    heard<TargetCancelRequest>();
    targeting.tap(NEXT_WOLF);
    say(Die{WOLF});
    // A cancel sent now could reach the server after the new choice and undo that one.
    EXPECT_THAT(heard<TargetCancelRequest>(), IsEmpty());
    say(TargetSelected{NEXT_WOLF});
    say(Die{NEXT_WOLF});
    EXPECT_EQ(heard<TargetCancelRequest>().size(), 1);
}

TEST_F(ChosenOne, is_marked_when_he_comes_into_sight) {
    say(PartyAll{FRIEND, 0, {{{.obj = FRIEND, .name = "Rorik"}}}});
    say(TargetSelected{FRIEND});
    EXPECT_THAT(panel(), ElementsAre("Rorik", "×"));
    // The name comes from the party list, but a ring needs him in the world.
    EXPECT_FALSE(has_ring());
    say(PlayerInfo{.pos = {300, 0, Z_OFFSET},
                   .obj_id = FRIEND,
                   .name = "Rorik",
                   .move_mult = 1,
                   .clan_id = 5});
    EXPECT_THAT(panel(), ElementsAre("Rorik", "клан...", "×"));
    EXPECT_THAT(shown_texts(*module<Party>(world)), Contains("⋯").Times(2)) << "his menu, too";
    EXPECT_TRUE(has_ring());
    heard<TargetCancelRequest>();
    // A key held down repeats; only a fresh press may let the target go.
    ui.input.push(KeyEvent{.key = Key::escape, .repeat = true});
    frame();
    EXPECT_THAT(heard<TargetCancelRequest>(), IsEmpty()) << "the press has closed something else";
    press(Key::escape);
    EXPECT_EQ(heard<TargetCancelRequest>().size(), 1);
}

TEST_F(ChosenOne, of_an_assisted_friend_is_chosen_but_never_attacked) {
    constexpr std::int32_t OTHER = 99;
    say(PartyAll{FRIEND, 0, {{{.obj = FRIEND, .name = "Rorik"}}}});
    module<Party>(world)->assist(FRIEND);
    const auto asked = [&](std::int32_t target) {
        heard<ActionRequest>();
        say(ActorTargetSelected{FRIEND, target});
        return heard<ActionRequest>().size();
    };
    EXPECT_EQ(asked(WOLF), 1);
    EXPECT_EQ(asked(WOLF), 0) << "the answer is still due";
    EXPECT_EQ(asked(OTHER), 1);
    // The wish for OTHER has replaced the one for WOLF, so WOLF must be asked for again.
    EXPECT_EQ(asked(WOLF), 1);
    say(TargetSelected{WOLF});
    EXPECT_EQ(asked(WOLF), 0);
    EXPECT_EQ(asked(OTHER), 1);
    // WOLF is still the confirmed target, but the wish for OTHER is on its way and would win
    // without a new request.
    EXPECT_EQ(asked(WOLF), 1) << "back to the old one";
    EXPECT_EQ(asked(WOLF), 0);
}

TEST_F(ChosenOne, speaks_no_old_language) {
    constexpr std::int32_t KIND = 20003;
    WorldFiles content(files);
    content.write("data/npcs.json", R"({"20003": {"name": "Волк"}})");
    content.write("data/en/npcs.json", R"({"20003": {"name": "Wolf"}})");
    core.i18n.set_language("en");
    run(0.2);
    // The npc_id carries 1'000'000 on top of the key in the data files, and the message has no
    // name, so the panel must take it from there.
    say(NpcInfo{.obj_id = 50, .npc_id = 1'000'000 + KIND, .pos = {100, 0, 0}, .move_mult = 1});
    say(TargetSelected{50});
    EXPECT_THAT(panel(), Contains("Wolf"));
    core.i18n.set_language("ru");
    run(0.2);
    EXPECT_THAT(panel(), Contains("Волк"));
}

TEST_F(ChosenOne, is_who_he_was_until_the_server_agrees) {
    say(TargetSelected{WOLF});
    frame();
    press("×");
    EXPECT_THAT(panel(), IsEmpty());
    // The panel clears at once, but the server still holds WOLF, so attacks keep going to him
    // until TargetCleared.
    EXPECT_THAT(attack(), ElementsAre(WOLF));
    say(TargetCleared{ME});
    EXPECT_THAT(attack(), IsEmpty());
}

}  // namespace
}  // namespace kv
