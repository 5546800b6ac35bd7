/*
 * Runs the client against a simulated realm, from signing in through the list of characters into
 * the world, and on to the ways it can end. Each test brings the client to some stage with
 * reach_characters() and enter_world(), or with start() where the way there is expected to fail or
 * to take long, and then lets realm.disturb() spoil the line. What the player would be told
 * collects in failures. The network has its own thread, so tests wait for conditions and never for
 * a fixed number of frames.
 */
#include <gtest/gtest.h>

#include "net/actor_info.h"
#include "net/world_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

using realm::Fault;

// An opcode without a body; the realm sends it in the test of reasons below.
struct ServerClose {
    static constexpr Op op{0x26};
    void fields(auto&) {}
};

// The whole road: gateway, login server, game server, world.
class RoadTest : public testing::Test, protected RealmSession {
protected:
    // Shows that the line works both ways: the words have to reach the server and come back. They
    // are matched by text and not by speaker.
    bool hears_itself() {
        net.send(Say2{"Hello"});
        return hears<CreatureSay>([](const CreatureSay& said) { return said.text == "Hello"; })
            .has_value();
    }

    // Time flies while the client waits for what got lost, as fast as its network thread follows.
    bool comes_to(const std::function<bool()>& test) {
        return eventually([&] {
            // The login connection comes first and gives way to that of the game server, so the
            // one that is active now sets the pace.
            const ServerClient* client = net.login();
            if (!client) client = net.game();
            constexpr int STEP_MS = 250;
            const Wire::State line = client->connection().wire().state();
            // passed_ms is how far the network thread has got. Were the clock to run ahead of it,
            // the thread would see one great leap, which can pass for a suspended process and not
            // for a silent server.
            const bool follows = clock.ms() - line.passed_ms < STEP_MS;
            // Long steps begin only after a fault has struck. Until then time creeps by 1 ms, so
            // that no deadline runs out on a healthy line.
            frame(realm.harmed() > 0 && line.up && follows ? STEP_MS : 1);
            return test();
        });
    }
    // Only begins to connect; the caller has to draw the frames, as comes_to() does.
    void start() { net.connect_to("127.0.0.1", 443, "anna", "lantern"); }
};

TEST_F(RoadTest, leads_to_the_characters_into_the_world_and_back) {
    ASSERT_TRUE(reach_characters());
    ASSERT_EQ(net.char_list.size(), 3u);
    net.game()->create_character({.name = "Wren", .race = 1, .class_id = 18});
    ASSERT_TRUE(until([&] { return net.char_list.size() == 4; }));
    // Characters are counted from 0, so 3 is the new one at the back of the list.
    net.send(CharacterDelete{3});
    ASSERT_TRUE(until([&] { return net.char_list.back().delete_timer > 0; }));
    net.send(CharacterRestore{3});
    ASSERT_TRUE(until([&] { return net.char_list.back().delete_timer == 0; }));

    ASSERT_TRUE(enter_world(3));
    EXPECT_EQ(net.me.name, "Wren");
    EXPECT_EQ(net.me.obj_id, net.char_list[3].obj_id);
    EXPECT_TRUE(hears_itself());
    net.send(RequestRestart{});
    EXPECT_TRUE(
        hears<RestartResponse>([](const RestartResponse& answer) { return answer.ok == 1; }));
    // The server's consent is awaited before the client leaves, and the same session must then let
    // another character in.
    net.leave_world();
    EXPECT_TRUE(enter_world(0));
    EXPECT_EQ(net.me.name, "Anna");
}

TEST_F(RoadTest, ends_in_a_world_where_people_walk_talk_and_fight) {
    constexpr double FAST = 50;
    // Fits any message with an obj_id, and leaves out what the player does himself.
    const auto other = [&](const auto& message) { return message.obj_id != net.me.obj_id; };
    ASSERT_TRUE(reach_characters() && enter_world());
    const auto toad = hears<NpcInfo>([](const NpcInfo& npc) { return npc.attackable; });
    ASSERT_TRUE(toad);
    EXPECT_TRUE(hears<CreatureSay>(other, FAST));
    EXPECT_TRUE(hears<MoveToLocation>(other, FAST));
    EXPECT_TRUE(hears<AttackHits>([](const AttackHits&) { return true; }, FAST));

    // The request goes out twice, and the answers must show both effects: the toad is selected,
    // then the player's blows land on something.
    for (int tap = 0; tap < 2; ++tap) net.send(ActionRequest{toad->obj_id});
    EXPECT_TRUE(
        hears<TargetSelected>([&](const TargetSelected& t) { return t.obj_id == toad->obj_id; }));
    EXPECT_TRUE(
        hears<AttackHits>([&](const AttackHits& a) { return a.attacker == net.me.obj_id; }, FAST));
    EXPECT_TRUE(hears<Die>([&](const Die& dead) { return dead.obj_id == toad->obj_id; }, FAST));
    // After its death the toad has to be announced again under the same number.
    EXPECT_TRUE(
        hears<NpcInfo>([&](const NpcInfo& npc) { return npc.obj_id == toad->obj_id; }, FAST));
}

TEST_F(RoadTest, ends_early_for_those_who_are_not_let_in) {
    const struct {
        const char *login, *password, *text;
    } cases[]{{"anna", "guess", "Неверный логин или пароль"},
              {"nobody", "lantern", "Неверный логин или пароль"},
              {"banned", "lantern", "Доступ запрещён"},
              {"late", "lantern", "Сервер переполнен"}};
    // The list must hold exactly one text each time, so nothing may be left over from the attempt
    // before. An unknown login and a wrong password read the same.
    for (const auto& [login, password, text] : cases) {
        EXPECT_FALSE(reach_characters(login, password));
        EXPECT_EQ(failures, std::vector<std::string>{text}) << login;
    }
    EXPECT_TRUE(reach_characters("a.name.of.many.letters"));
}

TEST_F(RoadTest, survives_lines_that_are_only_bad) {
    for (const Fault& fault :
         {Fault{.kind = Fault::PIECES, .amount = 3}, Fault{.kind = Fault::TOGETHER},
          Fault{.kind = Fault::DELAY, .amount = 20},
          Fault{.kind = Fault::SLOW, .amount = 50'000}}) {
        realm.disturb(fault);
        // Each round signs in anew under its fault. These faults change only how and when bytes
        // arrive, so no failure may be reported.
        EXPECT_TRUE(reach_characters() && enter_world() && hears_itself()) << fault.kind;
        EXPECT_TRUE(failures.empty());
    }
}

TEST_F(RoadTest, survives_packets_that_are_cut_short_in_the_world) {
    ASSERT_TRUE(reach_characters() && enter_world());
    realm.disturb({.kind = Fault::TRUNCATED});
    // More than 20 packets are spoilt before the line is mended; the player must still be in the
    // world afterwards, without a new login.
    ASSERT_TRUE(until([&] { return realm.harmed() > 20; }, 100));
    realm.disturb({});
    EXPECT_TRUE(hears_itself());
}

TEST_F(RoadTest, leads_through_another_gateway_when_one_is_silent) {
    // The host is part of the place, so only this gateway falls silent for the game. Time has to
    // fly here until the client turns to another.
    realm.disturb({.kind = Fault::SILENCE, .where = "127.0.0.1/game"});
    start();
    EXPECT_TRUE(comes_to([&] { return !net.char_list.empty(); }));
    EXPECT_TRUE(enter_world() && hears_itself());
    EXPECT_TRUE(failures.empty());
}

TEST_F(RoadTest, ends_with_the_right_words) {
    const std::string login = "Нет связи с сервером входа: ",
                      game = "Соединение с сервером потеряно: ",
                      broken = "сервер закрыл соединение (код 1006)";
    // The fields are kind, amount, after and where. A length of 60'000 promises bytes that never
    // come, so the client waits until its deadline; a length of 1 cannot be, as the length counts
    // its own two bytes, and ends the line at once. The number in after moves the same fault to a
    // later stage, which for "/game" changes the words.
    const std::pair<Fault, std::string> CASES[]{
        {{Fault::SILENCE, 0, 0, "/login"}, login + "сервер не отвечает"},
        {{Fault::SILENCE, 0, 2, "/login"}, login + "сервер не отвечает"},
        {{Fault::WRONG_LENGTH, 60'000, 0, "/login"}, login + "сервер не отвечает"},
        {{Fault::WRONG_LENGTH, 1, 0, "/login"}, login + "неверный кадр от сервера"},
        {{Fault::TRUNCATED, 0, 0, "/login"}, "Неверный ответ логин-сервера"},
        {{Fault::DROP, 0, 1, "/login"}, login + broken},
        {{Fault::SILENCE, 0, 0, "/game"},
         "Игровой сервер не отвечает. Попробуйте другую прокси или зайдите позже."},
        {{Fault::SILENCE, 0, 1, "/game"},
         "Игровой сервер не подтвердил вход. Попробуйте ещё раз позже."},
        {{Fault::TRUNCATED, 0, 0, "/game"}, "Сервер не принял версию протокола 747"},
        {{Fault::DROP, 0, 1, "/game"}, game + broken},
    };
    for (const auto& [fault, text] : CASES) {
        realm.disturb(fault);
        // start() does not go through reach_characters(), so the words of the last round have to
        // be removed here.
        failures.clear();
        start();
        EXPECT_TRUE(comes_to([&] { return !failures.empty(); }));
        EXPECT_EQ(failures, std::vector{text}) << fault.kind << " after " << fault.after;
    }
}

TEST_F(RoadTest, tells_why_the_world_is_lost) {
    const struct {
        std::function<void()> trouble;
        std::string reason;
    } cases[]{
        {[&] { realm.disturb({.kind = Fault::DROP}); }, "сервер закрыл соединение (код 1006)"},
        {[&] {
             realm.tell_all(write(ServerClose{}));
             // Heard before the line breaks: a reset may overtake it.
             EXPECT_TRUE(hears<ServerClose>([](const auto&) { return true; }));
             realm.disturb({.kind = Fault::DROP});
         },
         "сервер завершил сессию (ServerClose: вход с этого аккаунта в другом месте или кик)"},
        {[&] {  // a line that has died while the player was away
             realm.disturb({.kind = Fault::SILENCE});
             net.game()->on_app_paused();
             net.game()->on_app_resumed();
         },
         "сервер не отвечает"}};
    for (const auto& [trouble, reason] : cases) {
        realm.disturb({});
        ASSERT_TRUE(reach_characters() && enter_world());
        std::vector<std::string> lost;
        // Declared after lost and so destroyed before it: the slot cannot outlive the vector it
        // writes to.
        const Object listener;
        net.connection_lost.connect(listener, [&](const std::string& why) { lost.push_back(why); });
        trouble();
        // Gives the realm something to harm, without which comes_to() would not let time fly.
        net.send(Say2{"Is anybody here?"});
        EXPECT_TRUE(comes_to([&] { return !failures.empty(); }));
        EXPECT_EQ(lost, std::vector{reason});
        EXPECT_EQ(failures, std::vector{"Соединение с сервером потеряно: " + reason});
    }
}

TEST_F(RoadTest, is_not_lost_when_no_frame_is_drawn_for_a_minute) {
    constexpr int PING_MS = 5000;
    ASSERT_TRUE(reach_characters() && enter_world() && hears_itself());
    for (int ms = 0; ms < 60'000; ms += PING_MS) {
        // Counted before the clock moves, since the network thread may send its ping right after.
        // No frame is drawn in this loop, so whatever arrives comes from that thread alone.
        const int before = realm.received();
        clock.advance(PING_MS);
        ASSERT_TRUE(eventually([&] { return realm.received() > before; })) << "after " << ms;
    }
    EXPECT_TRUE(hears_itself());
    EXPECT_TRUE(failures.empty());
}

TEST_F(RoadTest, ends_for_a_player_who_signs_in_elsewhere) {
    ASSERT_TRUE(reach_characters() && enter_world());
    TestClient other;
    // Both clients have to reach the same realm, or the second login would disturb nobody.
    other.core.config.deployment = core.config.deployment;
    Net& net_there = other.tree.root().make<Net>(other.tree);
    net_there.connect_to("127.0.0.1", 443, "anna", "lantern");
    EXPECT_TRUE(eventually([&] {
        // Only the second client is driven here; the first learns of its fate in the frames of
        // until() below.
        other.frame(1);
        return !net_there.char_list.empty();
    }));
    EXPECT_TRUE(until([&] { return !failures.empty(); }));
    EXPECT_NE(failures.at(0).find("вход с этого аккаунта в другом месте"), std::string::npos);
}

}  // namespace
}  // namespace kv
