/*
 * Checks how states told by messages or set directly become signs on figures, name plates and
 * actor records. Play puts three beasts into a registry of actors and makes VisualStates over it.
 * A test sets a state or says a message, then reads the signs, the record or the stored state.
 * Changes made behind the back of VisualStates, such as a new node, a removed actor or a setting,
 * are seen only after time has been advanced.
 */
#include "figures/visual_states.h"

#include <gtest/gtest.h>

#include "faces/figure.h"
#include "net/world_messages.h"
#include "support/figure_client.h"
#include "support/test_session.h"

namespace kv {
namespace {

// A session in the world with the player himself, another player and one npc. The crowd is
// declared before the VisualStates that refers to it, so it outlives the construction; the
// constructor body fills it afterwards.
struct Play : TestSession {
    static constexpr std::int32_t OWN = 1, ANNA = 5, WOLF = 9;

    Play() {
        crowd.own = OWN;
        enter_world({.obj_id = OWN, .name = "Ivo"});
        for (const std::int32_t obj : {OWN, ANNA, WOLF}) {
            Node3D& node = figure("npc_beast");
            crowd.all[obj] = {.node = node, .npc = obj == WOLF};
        }
    }
    // Leaves while the members are still alive, since they are destroyed only after this body.
    ~Play() { leave(); }

    // An empty model name gives a node that carries a Figure but has nothing to show yet.
    Node3D& figure(const std::string& model) {
        auto& node = world.make<Node3D>();
        node.set_extra(Figure{.model = model});
        return node;
    }
    // Keys of the signs now shown, in the order they are kept; empty when nothing is known of the
    // actor.
    std::vector<std::string> seen(std::int32_t obj) const {
        std::vector<std::string> keys;
        if (const auto* shown = vis.shown(obj))
            for (const auto& thing : *shown) keys.push_back(thing.key);
        return keys;
    }

    Figures figures{core, *this};
    StandIns crowd;
    World3D& world = tree.root().make<World3D>();
    VisualStates& vis = world.make<VisualStates>(crowd);
};

TEST(VisualStates, show_what_the_server_tells_of_somebody) {
    Play play;
    PlayerInfo info{.obj_id = Play::ANNA};
    // Two bits are set, yet besides the team only one key shows up. The record is frozen as well,
    // and clearing the bits undoes both while the team sign stays.
    info.abnormal = 64 | 2048;
    info.team = 1;
    play.vis.set_state(Play::ANNA, VisualState(info));
    EXPECT_EQ(play.seen(Play::ANNA), (std::vector<std::string>{"stun", "team_blue"}));
    EXPECT_TRUE(play.crowd.all[Play::ANNA].vis_frozen);

    info.abnormal = 0;
    play.vis.set_state(Play::ANNA, VisualState(info));
    EXPECT_EQ(play.seen(Play::ANNA), (std::vector<std::string>{"team_blue"}));
    EXPECT_FALSE(play.crowd.all[Play::ANNA].vis_frozen);

    PlayerInfo brief = info;
    // Without a colour in the message the name is white.
    brief.name_color.reset();
    EXPECT_EQ(VisualState(brief).name_color, 0xFFFFFF);

    play.vis.set_state(Play::WOLF, VisualState(NpcInfo{}));
    EXPECT_FALSE(play.vis.states.contains(Play::WOLF)) << "nothing to see";

    // Another figure in place of the first gets the same; one that left is forgotten.
    play.crowd.all[Play::ANNA].node = play.figure("");
    // VisualStates is not told of the new node, so the advance gives it time to notice. Nothing
    // can be hung on a node without a model, and the sign has to wait for the next one.
    play.advance(250);
    EXPECT_EQ(play.crowd.all[Play::ANNA].node->find_below("team_blue"), nullptr) << "no figure yet";
    Node3D& dressed = play.figure("npc_beast");
    play.crowd.all[Play::ANNA].node = dressed;
    play.advance(250);
    EXPECT_TRUE(dressed.find_below("team_blue"));
    play.crowd.all.erase(Play::ANNA);
    play.advance(250);
    EXPECT_FALSE(play.vis.states.contains(Play::ANNA));
    EXPECT_TRUE(play.seen(Play::ANNA).empty());
}

TEST(VisualStates, signs_go_and_come_back_with_the_lasting_effects) {
    Play play;
    PlayerInfo info{.obj_id = Play::ANNA};
    info.team = 1;
    play.vis.set_state(Play::ANNA, VisualState(info));
    for (const bool on : {false, true}) {
        play.kit.settings.set_value("fx_states", on);
        play.advance(250);
        // The bool counts as 0 or 1, so with the setting off no sign is left and with it on the
        // team sign is back, without the state being set again.
        EXPECT_EQ(play.seen(Play::ANNA).size(), on);
    }
}

TEST(VisualStates, a_name_gives_way_to_a_head_that_has_grown) {
    Play play;
    ActorRecord& anna = play.crowd.all[Play::ANNA];
    anna.height = 0.5f;
    anna.plate = play.world.make<NamePlate>("Anna");
    anna.plate->stand_on(0, anna.height);
    // The height of the plate before any effect, to compare with later.
    const float usual = anna.plate->position().y;
    VisualState state;
    state.abnormal = 8192;
    play.vis.set_state(Play::ANNA, state);
    // The plate rises within set_state itself, while the way back is checked only after an
    // advance.
    EXPECT_GT(anna.plate->position().y, usual + 0.08f);
    play.vis.set_state(Play::ANNA, VisualState{});
    play.advance(250);
    EXPECT_FLOAT_EQ(anna.plate->position().y, usual);
}

TEST(VisualStates, a_relation_reaches_the_record_the_name_and_the_player) {
    Play play;
    play.vis.set_state(Play::ANNA, VisualState(PlayerInfo{}));
    // The fields after the id are the relation, whether he can be attacked, karma and the pvp
    // flag. Only a message about the player himself may reach the own repute in the crowd, which
    // is why karma stays 0 here.
    play.say(RelationChanged{Play::ANNA, 0x8000, 1, 300, 0});
    const ActorRecord& anna = play.crowd.all[Play::ANNA];
    EXPECT_EQ(anna.relation, 0x8000);
    EXPECT_TRUE(anna.auto_atk);
    EXPECT_EQ(play.vis.states.find(Play::ANNA)->karma, 300);
    EXPECT_EQ(play.crowd.karma, 0);

    play.say(RelationChanged{Play::OWN, 0, 0, 40, 1});
    EXPECT_EQ(play.crowd.karma, 40);
    EXPECT_EQ(play.crowd.pvp_flag, 1);
    UserInfo own{.obj_id = Play::OWN};
    own.cubics = {3, 4};
    play.say(own);
    EXPECT_EQ(play.vis.states.find(Play::OWN)->cubics, own.cubics);
    // An update that carries nothing but karma is enough to change the own repute from 40 to 7.
    play.say(StatusUpdate{Play::OWN, {{StatusUpdate::KARMA, 7}}});
    EXPECT_EQ(play.crowd.karma, 7);
}

TEST(VisualStates, sides_of_an_event_count_while_there_are_opponents) {
    Play play;
    const auto join = [&](std::int32_t obj, int team) {
        VisualState state;
        state.npc = obj == Play::WOLF;
        state.team = team;
        play.vis.set_state(obj, state);
    };
    join(Play::OWN, 2);
    join(Play::WOLF, 1);
    // The wolf wears the other colour but is an npc, so it is no opponent and no event is on. Once
    // Anna joins team 1 the player's own team, 2, is reported.
    EXPECT_EQ(play.vis.event_team(), 0);
    join(Play::ANNA, 1);
    EXPECT_EQ(play.vis.event_team(), 2);
    using Side = VisualStates::Side;
    EXPECT_EQ(play.vis.event_side_of(Play::ANNA), Side::enemy);
    EXPECT_EQ(play.vis.event_side_of(Play::WOLF), Side::none);
    EXPECT_EQ(play.vis.event_side_of(Play::OWN), Side::none);
}

TEST(VisualStates, cloaks_look_as_far_as_they_are_enchanted) {
    Play play;
    // VisualStates was already made by Play, so this relies on the file being read later than
    // that.
    WorldFiles(play.files)
        .write("characters/cloaks.json", R"({"mesh": "cloak", "enchant": ["1", "2"],
"visuals": {"1": {"note": "plain", "mesh": "cloak"}, "2": {"note": "striped", "mesh": "cloak"}, "7": {"note": "wings", "mesh": "wings"}}})");
    const auto note = [&](int id, int enchant) {
        return play.vis.cloak_visual({id, enchant})["note"].text();
    };
    // At enchant 0 an item shows its own visual, if it has one for the mesh at the top of the
    // file: 2 is striped. Items 7, whose mesh is wings, and 8, which is not listed, fall back to
    // the first of the enchant list. Enchant 99 is past its two entries and takes the last.
    EXPECT_EQ(note(1, 0), "plain");
    EXPECT_EQ(note(1, 99), "striped");
    EXPECT_EQ(note(2, 0), "striped");
    EXPECT_EQ(note(7, 0), "plain") << "made for something else";
    EXPECT_EQ(note(8, 0), "plain");
}

}  // namespace
}  // namespace kv
