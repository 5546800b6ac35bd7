/*
 * Drives the whole game connection against a server played by the test session: dialling, key
 * exchange, choice of a character, the world and its end. Tests call for something, let frames or
 * time pass, and then look at what the server heard and what the player was told. Time is the
 * test's own, so waits of many seconds cost nothing. The gateways are tried in turn, and a failed
 * one is avoided for a while, so tests that count hosts depend on what failed before. The later
 * tests cover silence, late packets and the diagnostic texts.
 */
#include "net/game_client.h"

#include <gmock/gmock.h>

#include "net/crypto/game_cipher.h"
#include "support/test_session.h"

namespace kv {
namespace {

using testing::ElementsAre;
using Texts = std::vector<std::string>;

class GameClientTest : public testing::Test, protected TestSession {
protected:
    GameClientTest() {
        // Both signals go into one list, with "lost: " before those of a broken session, so their
        // order can be checked too.
        net.failed.connect(net, [this](const std::string& text) { told_.push_back(text); });
        net.connection_lost.connect(
            net, [this](const std::string& reason) { told_.push_back("lost: " + reason); });
    }

    // Up to the dialled game connection, which is up.
    GameClient& play() {
        net.connect_to("127.0.0.1", 443, "anna", "secret");
        grant_play();
        frame();
        return *net.game();
    }
    // The client notices the closed line in the next frame. It may dial another gateway there,
    // after which lines.back() is a new line.
    void hang_up() {
        lines.back().server.become(Peer::Status::none);
        frame();
    }
    Texts hosts() const {
        Texts hosts;
        for (const ServerLine& line : lines)
            if (line.route == "game") hosts.push_back(line.host);
        return hosts;
    }
    // Empties the list as it returns it, so each check sees what was told since the one before.
    Texts told() { return std::exchange(told_, {}); }

private:
    Texts told_;
};

TEST_F(GameClientTest, leads_from_the_protocol_to_the_world) {
    GameClient& game = play();
    std::vector<std::string> seen;
    net.characters.connect(net, [&](const std::vector<CharacterSummary>& list) {
        seen.push_back("characters: " + list.at(1).name);
    });
    net.entered.connect(net, [&](const Me& me) { seen.push_back("entered: " + me.name); });
    game.packet.connect(net,
                        [&](ByteView body) { seen.push_back(fmt::format("0x{:02X}", body[0])); });

    EXPECT_EQ(heard<ProtocolVersion>().at(0).protocol, 747);
    say(Packet(0x2E));  // too early for anybody
    say_key();
    const AuthLogin login = heard<AuthLogin>().at(0);
    EXPECT_EQ(login.account, "anna");
    // The order on the wire: the play keys come first, and the second of them before the first.
    EXPECT_THAT((std::array{login.play2, login.play1, login.login1, login.login2}),
                ElementsAre(4, 3, 1, 2));

    say(CharSelectionInfo{{{.name = "Anna"}, {.name = "Boris"}}});
    // Slots count from 0, so this is Boris.
    game.select_character(1);
    EXPECT_EQ(heard<CharacterSelect>().at(0).slot, 1);
    say(CharSelected{"Boris", 5});
    EXPECT_EQ(heard<EnterWorld>().size(), 1u);
    game.send(Packet(0x48));  // no position yet to report
    // Nothing goes out: the packet is held back until the client knows where the player stands.
    EXPECT_EQ(lines.back().heard().size(), 0u);

    say(Me{.pos = {1, 2, 30}, .obj_id = 5, .name = "Boris"});
    // A second description of the player enters no world again. The object id follows it, while
    // net.me keeps the position of the first, with 30 lowered by 16 to 14.
    say(Me{.obj_id = 6});
    EXPECT_EQ(net.me.pos, Vec3i(1, 2, 14));
    EXPECT_EQ(game.player_obj_id(), 6);
    // The packet signal is silent until the world is entered, so the list and the choice do not
    // show up here, and "entered" comes before the packet that caused it.
    EXPECT_THAT(seen, ElementsAre("characters: Boris", "entered: Boris", "0x04", "0x04"));
    EXPECT_EQ(told(), Texts{});
}

TEST_F(GameClientTest, keeps_the_orders_of_a_lost_world_to_itself) {
    GameClient& game = play();
    // Gives one order to move and returns how many requests the server has heard of since.
    const auto order = [&] {
        game.move_to({1, 2, 3}, {});
        return heard<MoveRequest>().size();
    };
    EXPECT_EQ(order(), 0u) << "before there is a cipher";
    say_key();
    EXPECT_EQ(order(), 0u);
    say(CharSelectionInfo{{{.name = "Anna"}}});
    game.select_character(0);
    EXPECT_EQ(heard<CharacterSelect>().size(), 1u);
    EXPECT_EQ(order(), 0u);
    say(CharSelected{"Anna", 5});
    say(Me{.obj_id = 5});
    // One, and not four: the three orders given too early were dropped, not kept for later.
    EXPECT_EQ(order(), 1u);
}

TEST_F(GameClientTest, answers_the_players_own_teleports) {
    const auto answers_to = [this](int obj_id) {
        say(TeleportNotice{obj_id});
        return heard<Appearing>().size();
    };
    reach_characters();
    // No character is chosen yet, so a 0 must not match an object id that has not been set.
    EXPECT_EQ(answers_to(0), 0u);
    say(CharSelected{"Anna", 5});
    // The id from the choice is enough. A teleport before the first description of the player must
    // be answered too.
    EXPECT_EQ(answers_to(5), 1u);
    EXPECT_EQ(answers_to(7), 0u);
    say(Me{.obj_id = 5});
    EXPECT_EQ(answers_to(5), 1u);
    EXPECT_EQ(answers_to(7), 0u);
}

TEST_F(GameClientTest, tries_the_next_gateway_when_one_is_silent_or_closes) {
    play();
    // Just past the 15 seconds that a gateway has to answer.
    advance(15100);
    EXPECT_THAT(hosts(), ElementsAre("127.0.0.1", "127.0.0.2"));
    hang_up();
    EXPECT_THAT(hosts(), ElementsAre("127.0.0.1", "127.0.0.2", "127.0.0.3"));
    // The player hears nothing while there is another gateway to try.
    EXPECT_EQ(told(), Texts{});
    frame();
    say_key();
    EXPECT_EQ(heard<AuthLogin>().size(), 1u);
    // A gateway that has led to the login is kept by the name of its route in the user's files.
    EXPECT_EQ(files.read_text("user:/game_route.cfg", 100), "[route]\ngame=\"kv_wss\"\n");
}

TEST_F(GameClientTest, leaves_a_gateway_alone_for_a_while_after_a_failure) {
    play();
    hang_up();
    play();
    // The first was marked as failed, so a new attempt begins with the second.
    EXPECT_EQ(hosts().back(), "127.0.0.2");
    hang_up();
    hang_up();
    // The second and third have now failed too. One message tells of that, not one for each
    // gateway.
    EXPECT_EQ(told().size(), 1u);
    play();
    EXPECT_EQ(hosts().back(), "127.0.0.1") << "all have failed, so the first is tried";
    net.close();
    // Long enough for the marks to lapse. The first gateway is dialled again, and its new failure
    // moves the next attempt to the second.
    clock.advance(50000);
    play();
    hang_up();
    play();
    EXPECT_EQ(hosts().back(), "127.0.0.2");
}

TEST_F(GameClientTest, says_why_it_fails) {
    const std::string LOST = "Соединение с сервером потеряно: ";
    const std::string KICKED =
        "сервер завершил сессию (ServerClose: вход с этого аккаунта в другом месте или кик)";
    const auto no_road = [] {};
    const auto key = [this] { say_key(); };
    const auto characters = [this] {
        say_key();
        say(CharSelectionInfo{});
    };
    const auto drop = [this] { hang_up(); };
    const struct {
        // The road leads to a stage of the login and the trouble ends it there. The texts are what
        // the player must be told, in order.
        std::function<void()> road, trouble;
        Texts texts;
        // True where the gateway never brought a key. Once the server itself has answered, even
        // with a refusal, the route is not to blame.
        bool route_failed;
    } cases[]{
        {no_road,
         [this] { advance(15100); },
         {"Игровой сервер не отвечает. Попробуйте другую прокси или зайдите позже."},
         true},
        {no_road, drop, {LOST + "сервер закрыл соединение"}, true},
        {no_road,
         [this] {
             say(KeyPacket{0, Bytes(8)});
         },
         {"Сервер не принял версию протокола 747"},
         false},
        {no_road,
         [this] {
             say(KeyPacket{1, Bytes(7)});
         },
         {"Сервер не принял версию протокола 747"},
         false},
        {key,
         [this] { advance(20100); },
         {"Игровой сервер не подтвердил вход. Попробуйте ещё раз позже."},
         false},
        {key, [this] { say(AuthLoginFail{4}); }, {"Игровой сервер отклонил вход (код 4)"}, false},
        {key, drop, {LOST + "сервер закрыл соединение"}, false},
        {characters,
         drop,
         {"lost: сервер закрыл соединение", LOST + "сервер закрыл соединение"},
         false},
        {characters,
         [this] { say(AuthLoginFail{4}); },
         {"lost: Игровой сервер отклонил вход (код 4)",
          LOST + "Игровой сервер отклонил вход (код 4)"},
         false},
        {characters,
         [this] {
             // The server's notice alone ends nothing. It is remembered, and gives the reason when
             // the line closes.
             say(Packet(0x26));
             hang_up();
         },
         {"lost: " + KICKED, LOST + KICKED},
         false},
    };
    for (const auto& [road, trouble, texts, route_failed] : cases) {
        // Lets the marks of the round before lapse, so that every round starts at the first
        // gateway.
        advance(50000);
        play();
        while (hosts().back() != "127.0.0.3") hang_up();
        frame();
        road();
        trouble();
        EXPECT_EQ(net.game()->route_failed, route_failed) << texts[0];
        // A long wait, to catch a message told twice or a timer still running after the failure.
        advance(60000);
        EXPECT_EQ(told(), texts);
    }
}

TEST_F(GameClientTest, is_in_the_world_as_long_as_the_line_lives) {
    std::string note;
    // The device's note must be written before the flag falls, or it would say that the player was
    // not in the world when the line ended.
    tree.service<Device>().noted.connect(net, [&](const std::string& text) { note = text; });
    const std::vector<std::function<void()>> ends{
        [&] { hang_up(); }, [&] { say(AuthLoginFail{4}); }, [&] { net.close(); }};
    // Three ways to end: the server closes, the server refuses, the client closes. Each round
    // enters anew, so what one end leaves behind must not hinder the next entry.
    for (const auto& end : ends) {
        enter_world();
        EXPECT_TRUE(net.in_world());
        EXPECT_TRUE(process.in_world);
        end();
        EXPECT_FALSE(net.in_world());
        EXPECT_FALSE(process.in_world);
        EXPECT_THAT(note, testing::HasSubstr("в мире: true")) << "as it was";
    }
}

TEST_F(GameClientTest, asks_soon_after_the_background_whether_the_server_lives) {
    enter_world();
    GameClient& game = *net.game();
    game.on_app_paused();
    clock.advance(60000);
    say(Packet(0xD3).d(1));
    game.on_app_resumed();
    // A ping sent by somebody else must not count as the client's own question, which still has to
    // follow.
    game.ping_sent();  // one of the status strip
    advance(699);
    EXPECT_EQ(lines.back().heard().size(), 1u) << "the answer to the server's ping";
    advance(20);
    // Between 699 and 719 ms after the return the client asks by itself. heard() had emptied the
    // list, so this is the one new packet.
    EXPECT_THAT(lines.back().heard(), ElementsAre(Bytes{0x9D}));
    // The question stays unanswered for over 8 seconds, far less than the client would allow in
    // quiet play at the characters.
    advance(8100);
    EXPECT_EQ(told().at(0), "lost: сервер не отвечает");
}

TEST_F(GameClientTest, notices_at_the_characters_that_nobody_answers) {
    reach_characters();
    net.send(CharacterDelete{0});
    // After an unanswered request the line counts as dead somewhere past 29 seconds and no later
    // than 32.
    for (int second = 0; second < 29; ++second) frame(1000);
    EXPECT_EQ(told(), Texts());
    for (int second = 0; second < 3; ++second) frame(1000);
    EXPECT_EQ(told().at(0), "lost: сервер не отвечает");
}

TEST_F(GameClientTest, knows_the_products_own_servers) {
    // Has to be set before the connection is made.
    core.config.build.meta_extensions = true;
    play();
    // Takes the first packet out while the line is still without a cipher. Read later, it would be
    // deciphered by mistake.
    lines.back().heard();
    say(KeyPacket{1, Bytes(16, 9)});
    // The key here is not that of say_key(), so the server's end gets its cipher by hand, and
    // after the key packet, which goes out in the clear.
    lines.back().link = std::make_unique<GameCipher>(
        *GameCipher::key_from(Bytes(16, 9), Deployment().game_key_tail));
    EXPECT_EQ(heard<AuthLogin>().size(), 1u);
    say(CharSelectionInfo{});
    say(CharSelected{"Anna", 5});
    say(Me{.obj_id = 5});
    say(Packet(0xFE).h(0x7F01).h(0).h(500));  // wants to know twice a second how the client fares
    // Just past the 500 ms asked for, so the newest packet must be the report.
    advance(600);
    EXPECT_EQ(lines.back().heard().back()[0], 0xD0);
}

TEST_F(GameClientTest, skips_what_comes_too_late) {
    enter_world();
    int heard = 0;
    net.packet.connect(net, [&](ByteView) { ++heard; });
    // say and turn bring the packet to the client, and the clock moves on before a frame handles
    // it. A second old by then, it is dropped unread.
    lines.back().say(Packet(0x2D).d(9).d(1));  // somebody waves
    lines.back().turn();
    clock.advance(1000);
    frame();
    EXPECT_EQ(heard, 0);
    say(Packet(0x2D).d(9).d(1));
    EXPECT_EQ(heard, 1);
    // The dropped packet is still counted under its opcode, so the report shows that something was
    // lost.
    EXPECT_THAT(net.game()->op_report(), ElementsAre(testing::HasSubstr("0x2D"),
                                                     testing::HasSubstr("устарело до разбора 1")));
}

TEST_F(GameClientTest, tells_how_an_entry_stands) {
    reach_characters();
    GameClient& game = *net.game();
    EXPECT_EQ(game.select_summary(), "выбор персонажа не отправлялся");
    game.select_character(0);
    // -1 means that nothing has come since the choice, which is not the same as 0 ms of quiet.
    EXPECT_EQ(game.select_quiet_ms(), -1);
    say(CharSelected{"", 5});
    say(Packet(0xFE).h(0x10));
    say(Packet(0xFE).h(0x10));
    advance(1500);
    EXPECT_EQ(game.select_quiet_ms(), 1500);
    // The 13 bytes are 7 for the choice (opcode, empty name, id) and twice 3. The more frequent
    // code comes first, though 0x15 arrived before it, and an 0xFE is named together with its
    // second number.
    EXPECT_EQ(
        game.select_summary(),
        "пакетов 3, байт 13 за 1.5 с; коды: 0xFE10 x2, 0x15 x1; последний 0xFE10 1.5 с назад; "
        "UserInfo не приходил; в очереди 0 пакетов, 0 байт");
}

}  // namespace
}  // namespace kv
