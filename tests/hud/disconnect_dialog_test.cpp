/*
 * Exercises what follows the loss of a connection, with two kinds of session behind one set of
 * helpers. In the first a realm does the answering and disturb() sets how it misbehaves; in the
 * second the test speaks for the server packet by packet. The usual path is to enter, lose the
 * connection, let an attempt be answered, and then look at the dialog, the current scene or the
 * requests sent. The net outlives the scenes, so what it remembers (last_login, me) is what a
 * repair starts from.
 */
#include "hud/disconnect_dialog.h"

#include <gmock/gmock.h>

#include "engine/base/scenes.h"
#include "engine/ui/label.h"
#include "faces/reconnected.h"
#include "faces/scene_names.h"
#include "hud/leaving.h"
#include "hud/ping_probe.h"
#include "net/handover.h"
#include "net/world_messages.h"
#include "support/realm_session.h"
#include "support/test_session.h"

namespace kv {
namespace {

using realm::Fault;
using testing::HasSubstr;

// Counts the calls, so that a test can tell a scene that was told of the repair from one that was
// replaced by a new node.
struct Lobby : Node, Reconnected {
    void reconnected() override { ++times; }
    int times = 0;
};

// The scenes of the program, empty.
template <class Session>
class Dialog : public testing::Test, protected Session {
protected:
    // The scenes have to be registered before open() changes to the first of them. Members of the
    // session are reached through this-> because the base depends on the template parameter.
    Dialog() {
        DisconnectDialog::follow(net());
        for (const char* name : {scene::WORLD, scene::LOGIN})
            this->scenes.add(name, [] { return std::make_unique<Node>(); });
        this->scenes.add(scene::CHARACTERS, [] { return std::make_unique<Lobby>(); });
        open(scene::WORLD);
    }
    ~Dialog() override { this->leave(); }

    Net& net() { return Session::net; }
    // The frame runs before current() is read, so that scene holds the node of the new scene and
    // not that of the one being left.
    void open(const char* name) {
        this->scenes.change(name);
        this->frame();
        scene = this->scenes.current();
    }
    // The name alone would not do: a player lost in the world comes back to a scene of the same
    // name. Only a node other than the one remembered by open() proves that it was opened again.
    bool stands(const char* name) {  // anew
        return this->scenes.current() != scene.get() && this->scenes.current_name() == name;
    }
    DisconnectDialog* dialog() { return net().template child<DisconnectDialog>(); }
    std::string reason() {
        return dialog() ? dialog()->template find_below<Paragraph>()->text() : "";
    }
    // Both lookups below dereference what they find, so the dialog has to be up before again() or
    // offers_help() is called.
    Button& again() { return *this->button("Переподключиться"); }
    bool offers_help() { return this->button("Скопировать лог и написать в поддержку")->shown(); }

    Ref<Node> scene;
};

class Reconnection : public Dialog<RealmSession> {
protected:
    // The fault is set before the packet goes out, so that the packet runs into it. It stays in
    // force until the next disturb(), and attempts made meanwhile meet it too.
    void lose() {
        realm.disturb({.kind = Fault::DROP, .where = "/game"});
        net().send(Packet(0x9D));
        ASSERT_TRUE(until([&] { return dialog() != nullptr; }));
    }
};

TEST_F(Reconnection, leads_back_into_the_world) {
    ASSERT_TRUE(reach_characters());
    ASSERT_TRUE(enter_world());
    const std::string name = net().me.name;
    lose();
    realm.disturb({});
    EXPECT_TRUE(until([&] { return stands(scene::WORLD); }));
    EXPECT_TRUE(net().game()->in_world());
    EXPECT_EQ(net().me.name, name);
}

TEST_F(Reconnection, is_also_how_a_new_run_of_the_program_goes_on) {
    EXPECT_EQ(session_of(net()), "");
    ASSERT_TRUE(reach_characters());
    ASSERT_TRUE(enter_world());
    // Taken while the connection still stands, because the lines below wipe what the net knows.
    // After that only this string can lead back.
    const std::string session = session_of(net()), name = net().me.name;
    net().close();
    net().me = {};
    net().last_login.reset();
    open(scene::LOGIN);
    // Without a session taken over there is nothing to go on with. It works once take_over() has
    // run, and no longer after the return to the world.
    EXPECT_FALSE(go_on(net()));
    take_over(net(), session);
    EXPECT_TRUE(go_on(net()));
    EXPECT_TRUE(until([&] { return stands(scene::WORLD); }));
    EXPECT_EQ(net().me.name, name);
    EXPECT_FALSE(go_on(net()));
}

TEST_F(Reconnection, leads_back_to_the_characters_without_a_new_scene) {
    open(scene::CHARACTERS);
    ASSERT_TRUE(reach_characters());
    lose();
    realm.disturb({});
    // The cast holds because open(CHARACTERS) made a Lobby. The same object has to count the call,
    // which shows that the scene stayed.
    auto& lobby = static_cast<Lobby&>(*scene);
    EXPECT_TRUE(until([&] { return lobby.times == 1; }));
    frame();
    EXPECT_FALSE(dialog());
}

TEST_F(Reconnection, goes_on_by_the_other_addresses_of_the_realm) {
    ASSERT_TRUE(reach_characters());
    ASSERT_TRUE(enter_world());
    // This fault is never lifted, so the way back can only lead through another address, as
    // last_login shows afterwards.
    realm.disturb({.kind = Fault::DROP, .where = "127.0.0.1"});
    net().send(Packet(0x9D));
    EXPECT_TRUE(until([&] { return stands(scene::WORLD); }, 5));
    EXPECT_EQ(net().last_login->host, "127.0.0.2");
}

TEST_F(Reconnection, follows_a_silence_as_well) {
    // A silence closes nothing, so this test adds a PingProbe to the tree for the loss to be
    // noticed.
    tree.root().make<PingProbe>();
    ASSERT_TRUE(reach_characters());
    ASSERT_TRUE(enter_world());
    realm.disturb({.kind = Fault::SILENCE, .where = "/game"});
    ASSERT_TRUE(until([&] { return dialog() != nullptr; }, 50));
    realm.disturb({});
    EXPECT_TRUE(until([&] { return stands(scene::WORLD); }));
}

TEST_F(Reconnection, tries_twice_and_leaves_the_rest_to_the_player) {
    ASSERT_TRUE(reach_characters());
    ASSERT_TRUE(enter_world());
    lose();
    // The fault is kept until the dialog has used up its own attempts and offers help. Only then
    // is the realm repaired, so the return must come from the tap.
    ASSERT_TRUE(until([&] { return offers_help(); }, 10));
    EXPECT_FALSE(again().disabled());
    realm.disturb({});
    tap(again());
    EXPECT_TRUE(until([&] { return stands(scene::WORLD); }));
}

TEST_F(Reconnection, by_hand_tries_all_addresses_anew) {
    ASSERT_TRUE(reach_characters());
    ASSERT_TRUE(enter_world());
    // No place is named here, so every address fails. The next fault is narrowed to the host tried
    // last, and the tap succeeds only if it goes on to a different one.
    realm.disturb({.kind = Fault::DROP});
    net().send(Packet(0x9D));
    ASSERT_TRUE(until([&] { return dialog() && offers_help(); }, 10));
    realm.disturb({.kind = Fault::DROP, .where = net().last_login->host});
    tap(again());
    EXPECT_TRUE(until([&] { return stands(scene::WORLD); }));
}

class LostConnection : public Dialog<TestSession> {
protected:
    void lose() {
        lines.back().server.become(Peer::Status::none);
        frame();
        frame();
    }
    // Has to follow lose() or a tap on the button, with a login under way. The order is that of a
    // login: permission to play, the key, then the list of characters.
    void answer(const std::vector<CharacterSummary>& characters) {  // the attempt that follows
        grant_play();
        frame();
        say_key();
        say(CharSelectionInfo{characters});
    }
};

TEST_F(LostConnection, is_not_repaired_when_the_server_wanted_it) {
    constexpr int SERVER_CLOSE = 0x26;
    enter_world();
    say(Packet(SERVER_CLOSE));
    lose();
    EXPECT_THAT(reason(), HasSubstr("сервер завершил сессию"));
    // Time passes without a login, so no attempt was merely postponed. One by hand is still
    // possible, as the tap below shows.
    advance(5000);
    EXPECT_FALSE(net().login());
    process.answers.is_phone = true;
    press(Key::back);
    EXPECT_FALSE(process.in_background);
    tap(again());
    EXPECT_TRUE(net().login());
}

TEST_F(LostConnection, may_come_while_one_screen_follows_another) {
    const struct {
        const char *from, *to;
        bool in_world;
        const char* back;
    } cases[]{{scene::LOGIN, scene::CHARACTERS, false, scene::CHARACTERS},
              {scene::CHARACTERS, scene::WORLD, true, scene::WORLD}};
    for (const auto& [from, to, in_world, back] : cases) {
        open(from);
        in_world ? enter_world({.obj_id = 5, .name = "Anna"}) : reach_characters();
        // The change is only asked for here; the frames inside lose() then deal with the new scene
        // and the loss together.
        scenes.change(to);
        lose();
        EXPECT_EQ(reason(), "сервер закрыл соединение");
        EXPECT_EQ(scenes.current_name(), to);
        answer({{.name = "Anna", .obj_id = 5}});
        // With a character in the world the list is not enough: the dialog must ask for the
        // character once and hear that it has entered.
        if (in_world) {
            EXPECT_EQ(heard<CharacterSelect>().size(), 1u);
            say(CharSelected{"Anna", 5});
            say(Me{.obj_id = 5, .name = "Anna"});
        }
        advance(100);
        EXPECT_FALSE(dialog());
        EXPECT_EQ(scenes.current_name(), back);
        // The net is shared by the cases, so the next one must not find this connection or
        // character.
        net().close();
        net().me = {};
    }
}

TEST_F(LostConnection, ends_whatever_the_player_was_doing) {
    enter_world();
    auto& stick = scene->make<Button>("stick");
    stick.set_min_size({200, 200});
    frame();
    down({100, 100});
    EXPECT_EQ(ui.input.owner(0), &stick);
    lose();
    EXPECT_FALSE(ui.input.owner(0));
    // A second finger at the same spot must not reach the button either, now that the connection
    // is lost.
    down({100, 100}, 1);
    EXPECT_NE(ui.input.owner(1), &stick);
}

TEST_F(LostConnection, is_repaired_by_hand_before_the_next_attempt_of_its_own) {
    enter_world({.obj_id = 5, .name = "Anna"});
    lose();
    grant_play();
    frame();
    say(KeyPacket{0, Bytes(8)});  // refused
    ASSERT_FALSE(again().disabled());
    tap(again());
    // The list lacks obj_id 5, so the repair ends at the characters and no entry into the world
    // has to be played.
    answer({{.name = "Boris", .obj_id = 6}});
    ASSERT_FALSE(dialog());
    // Counted after the repair by hand. Were the attempt planned after the refusal still pending,
    // it would open one more line within the 5000.
    const auto dialled = lines.size();
    advance(5000);
    EXPECT_EQ(lines.size(), dialled);
}

// Two losses in a row are repaired unasked, the third is not. Three things allow two more: a tap
// on the button, a minute on the clock, and a new login by way of the login screen.
TEST_F(LostConnection, is_not_repaired_for_ever_when_the_server_drops_everybody) {
    open(scene::CHARACTERS);
    reach_characters();
    const auto is_repaired_twice = [&] {
        for (int i = 0; i < 2; ++i) {
            lose();
            EXPECT_TRUE(net().login());
            answer({{.name = "Anna"}});
            ASSERT_FALSE(dialog());
        }
    };
    is_repaired_twice();
    lose();
    advance(5000);
    EXPECT_FALSE(net().login());
    tap(again());
    answer({{.name = "Anna"}});
    is_repaired_twice();
    clock.advance(60'000);
    is_repaired_twice();
    lose();
    tap(*button("На экран входа"));
    open(scene::CHARACTERS);
    reach_characters();
    is_repaired_twice();
}

TEST_F(LostConnection, is_not_cut_anew_for_what_was_asked_before) {
    enter_world({.obj_id = 5, .name = "Anna"});
    // The wish to leave belongs to the old connection. If it outlived the loss, it would close the
    // new one within the 7000 that pass below.
    scene->make<Leaving>().to_characters();
    lose();
    answer({{.name = "Anna", .obj_id = 5}});
    advance(7000);
    EXPECT_TRUE(net().game()->connection().is_open());
}

TEST_F(LostConnection, can_be_the_end) {
    enter_world();
    lose();
    ASSERT_TRUE(net().login());
    tap(*button("На экран входа"));
    frame();
    EXPECT_TRUE(stands(scene::LOGIN));
    EXPECT_FALSE(net().login());
    EXPECT_FALSE(net().last_login);
    EXPECT_EQ(net().me.obj_id, 0);
}

TEST_F(LostConnection, is_given_up_when_the_world_never_opens) {
    enter_world();
    lose();
    answer({{.name = "Anna"}});
    EXPECT_EQ(heard<CharacterSelect>().size(), 1u);
    // After 74 frames of 1000 the dialog still waits, after 76 it has given up: the limit lies
    // between, with a little slack on both sides.
    for (int i = 0; i < 74; ++i) frame(1000);
    EXPECT_FALSE(offers_help());
    for (int i = 0; i < 2; ++i) frame(1000);
    EXPECT_TRUE(offers_help());
    picture("lost_connection");
}

TEST_F(LostConnection, asks_twice_for_a_character_that_the_server_still_has_in_the_world) {
    enter_world({.obj_id = 5, .name = "Anna"});
    lose();
    answer({{.name = "Anna", .obj_id = 5}});
    say(ActionRefused{});
    advance(1000);
    // heard() hands over what has come since it was last called. The first 1 is the original
    // request; the second is a repeat sent between 1000 and 2000 after the refusal. A second
    // refusal ends the attempt.
    EXPECT_EQ(heard<CharacterSelect>().size(), 1u);
    advance(1000);
    EXPECT_EQ(heard<CharacterSelect>().size(), 1u);
    EXPECT_TRUE(again().disabled());
    say(ActionRefused{});
    EXPECT_FALSE(again().disabled());
}

TEST_F(LostConnection, tells_why_the_server_refuses_the_character) {
    enter_world({.obj_id = 5, .name = "Anna"});
    lose();
    answer({{.name = "Anna", .obj_id = 5}});
    // The message comes before the refusal and explains it, so its text is shown and the character
    // is not asked for again.
    say(ScreenMessage{.ms = 3000, .text = "До понедельника"});
    say(ActionRefused{});
    EXPECT_TRUE(std::ranges::any_of(
        shown(), [](const std::string& text) { return text.starts_with("До понедельника"); }));
    EXPECT_EQ(heard<CharacterSelect>().size(), 1u);
}

TEST_F(LostConnection, asks_once_when_the_list_is_told_twice) {
    const CharSelectionInfo list{{{.name = "Anna", .obj_id = 5}}};
    enter_world({.obj_id = 5, .name = "Anna"});
    lose();
    answer(list.characters);
    say(list);
    say(CharSelected{"Anna", 5});
    advance(3000);
    EXPECT_EQ(heard<CharacterSelect>().size(), 1u);
}

TEST_F(LostConnection, asks_twice_when_the_list_is_all_that_answers) {
    const CharSelectionInfo list{{{.name = "Anna", .obj_id = 5}}};
    enter_world({.obj_id = 5, .name = "Anna"});
    lose();
    answer(list.characters);
    std::size_t asked = 0;
    // Thirty rounds of 100 make 3000, with a list in each. The sum stays at 2, so repeated lists
    // do not set off further requests, and the button is free at the end.
    for (int i = 0; i < 30; ++i) {
        asked += heard<CharacterSelect>().size();
        say(list);
        advance(100);
    }
    EXPECT_EQ(asked, 2);
    EXPECT_FALSE(again().disabled());
}

TEST_F(LostConnection, opens_the_characters_when_the_own_one_is_gone) {
    enter_world({.obj_id = 5, .name = "Anna"});
    lose();
    answer({{.name = "Boris", .obj_id = 6}});
    advance(100);
    EXPECT_TRUE(stands(scene::CHARACTERS));
}

}  // namespace
}  // namespace kv
