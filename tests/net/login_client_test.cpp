/*
 * Plays the login server against the client, from the first connection to the grant of play, and
 * checks what the client asks for and what it tells the player. The order is fixed: init, guard
 * answer, credentials, acceptance, then a list of worlds and a list of proxies, each answered by a
 * request for one id. The fixture's helpers stop at different points of that road, so that a test
 * can go on from there in its own way. Status and failure texts are gathered from the signals of
 * the net object, not from the client, so they run on across several sign-ins.
 */
#include "net/login_client.h"

#include <gmock/gmock.h>

#include "support/loopback_server.h"
#include "support/test_session.h"

namespace kv {
namespace {

using Texts = std::vector<std::string>;

ServerEntry server(int id, bool up = true) {
    return {.id = static_cast<std::uint8_t>(id), .state = up};
}

class LoginClientTest : public testing::Test, protected TestSession {
protected:
    LoginClientTest() {
        net.status.connect(net, [this](const std::string& text) { told_.push_back(text); });
        net.failed.connect(net, [this](const std::string& text) { failed_.push_back(text); });
    }

    // Each call starts a new attempt, and the client is fetched from net afterwards, so the
    // reference belongs to the latest one.
    LoginClient& sign_in(const std::string& login = "anna") {
        net.connect_to("127.0.0.1", 443, login, "secret");
        return *net.login();
    }
    // Up to the lists.
    LoginClient& be_let_in() {
        LoginClient& client = sign_in();
        say_init();
        say(GuardAuth{});
        // Called for its waiting, not for the size: the server must not accept before the
        // credentials have been sent.
        size_of_credentials();
        say(GuardAuth{});  // the answer is under way
        say(LoginOk{11, 12});
        heard<RequestServerList>();
        return client;
    }
    // Of their whole packet, with padding and checksum.
    std::size_t size_of_credentials() {
        std::vector<Bytes> packets;
        // The request need not be ready in the first frame, so frames run until the latest packet
        // heard is the login request.
        EXPECT_TRUE(eventually([&] {
            frame(0);
            packets = lines.back().heard();
            return !packets.empty() && packets.back()[0] == RequestAuthLogin::op.code;
        }));
        return packets.back().size();
    }
    // The id that the client asks for after this list; 0: none.
    int asked_after(const ServerList& list) {
        // The same helper serves worlds and proxies, because both come as a ServerList and are
        // answered by the same request.
        say(list);
        const auto asked = heard<RequestServerLogin>();
        return asked.empty() ? 0 : asked.back().server_id;
    }

    Texts told_, failed_;
};

TEST_F(LoginClientTest, signs_in_and_hands_over_the_grant_of_play) {
    be_let_in();
    std::vector<GameSession> granted;
    net.login()->play_ok.connect(net, [&](const GameSession& s) { granted.push_back(s); });
    // The first list offers worlds and the second proxies. The grant below carries the id from the
    // second, 9, and not the 7 of the world.
    EXPECT_EQ(asked_after({7, {server(3), server(7)}}), 7);
    EXPECT_EQ(asked_after({9, {server(8), server(9)}}), 9);
    say(PlayOk{13, 14});
    ASSERT_EQ(granted.size(), 1u);
    EXPECT_EQ(granted[0].login, "anna");
    EXPECT_EQ(granted[0].login2, 12);
    EXPECT_EQ(granted[0].play1, 13);
    EXPECT_EQ(granted[0].server_id, 9);
    EXPECT_EQ(told_, (Texts{"Подключение к серверу входа...", "Проверка...", "Авторизация...",
                            "Вход на игровой сервер...", "Подключение к игровому серверу..."}));
    EXPECT_EQ(failed_, Texts{});
}

// The last server is taken if it is up, otherwise the first that is up. When 9 is not listed the
// choice is 1, and when none is up it is still the first, 1. No PlayOk is said here, so no case
// leaves a remembered choice to the next.
TEST_F(LoginClientTest, chooses_a_server_that_is_up) {
    const struct {
        int listed;
        std::vector<ServerEntry> servers;
        int chosen;
    } cases[]{{2, {server(1), server(2)}, 2},
              {2, {server(1, false), server(2, false), server(3)}, 3},
              {9, {server(1), server(2)}, 1},
              {2, {server(1, false), server(2, false)}, 1}};
    for (const auto& [listed, servers, chosen] : cases) {
        be_let_in();
        EXPECT_EQ(asked_after({static_cast<std::uint8_t>(listed), servers}), chosen);
    }
}

TEST_F(LoginClientTest, returns_to_where_the_account_played_last) {
    const auto play = [&](int world, int proxy) {
        be_let_in();
        const int first = asked_after({static_cast<std::uint8_t>(world), {server(1), server(2)}});
        const int second = asked_after({static_cast<std::uint8_t>(proxy), {server(7), server(8)}});
        say(PlayOk{});
        return std::pair(first, second);
    };
    // The first grant of play stores world 2 with proxy 8. The second sign-in is offered 1 and 7
    // as the last ones, but what was stored wins.
    EXPECT_EQ(play(2, 8), std::pair(2, 8));
    EXPECT_EQ(play(1, 7), std::pair(2, 8));

    be_let_in();
    // World 2 is down now, so world 1 is taken. Proxy 8 was stored with world 2 and therefore does
    // not count here, although it is listed and up.
    EXPECT_EQ(asked_after({1, {server(1), server(2, false)}}), 1);
    EXPECT_EQ(asked_after({7, {server(7), server(8)}}), 7) << "the proxy was another world's";
}

TEST_F(LoginClientTest, lets_the_player_choose_a_world_and_a_proxy) {
    LoginClient& client = be_let_in();
    client.manual = true;
    Texts seen;
    client.servers.connect(net, [&](const LoginClient::Servers& list) {
        seen.push_back(fmt::format("{} servers, waiting: {}", list.size(), client.waiting));
    });
    client.proxies.connect(net, [&](const LoginClient::Servers&, int world) {
        seen.push_back(fmt::format("proxies of {}, waiting: {}", world, client.waiting));
    });
    EXPECT_TRUE(client.list_pending());
    // Nothing can be chosen before a list has come.
    EXPECT_FALSE(client.choose(1));
    EXPECT_EQ(asked_after({2, {server(1), server(2)}}), 0);
    EXPECT_EQ(client.last_server_id, 2);
    // Silence of 15 seconds is a failure elsewhere, but not while the client waits for the player.
    advance(60000);  // the player thinks
    EXPECT_TRUE(client.choose(1));
    EXPECT_EQ(heard<RequestServerLogin>().at(0).server_id, 1);
    // The proxies are held back for the player as well, so no request goes out until the next
    // choice.
    EXPECT_EQ(asked_after({8, {server(8)}}), 0);
    EXPECT_EQ(client.proxy_last_id, 8);
    EXPECT_TRUE(client.choose(8));
    EXPECT_EQ(asked_after({9, {server(9)}}), 9) << "a third list needs no player";
    // The servers signal comes for each list. For the second it comes before the client starts
    // waiting, and the proxies signal follows with waiting already set.
    EXPECT_EQ(seen, (Texts{"2 servers, waiting: true", "1 servers, waiting: false",
                           "proxies of 1, waiting: true", "1 servers, waiting: false"}));
}

TEST_F(LoginClientTest, sends_a_long_login_in_two_blocks) {
    // A login of 14 letters fits one block of 128 bytes; the fifteenth letter needs another, and
    // 160 becomes 288.
    const std::pair<std::string, std::size_t> CASES[]{{std::string(14, 'a'), 160 + 16},
                                                      {std::string(15, 'a'), 288 + 16}};
    for (const auto& [login, size] : CASES) {
        sign_in(login);
        say_init();
        say(GuardAuth{});
        EXPECT_EQ(size_of_credentials(), size);
    }
}

TEST_F(LoginClientTest, says_why_the_server_refuses) {
    // A code without a text of its own, such as 99, is shown as a number.
    const std::pair<int, std::string> CASES[]{
        {3, "Неверный логин или пароль"}, {7, "Аккаунт уже в игре"}, {99, "Отказ входа (код 99)"}};
    for (const auto& [code, text] : CASES) {
        LoginClient& client = be_let_in();
        say(PlayFail{{code}});
        EXPECT_TRUE(client.refused);
        EXPECT_FALSE(client.dropped_early);
        // Taking the texts out leaves the list empty for the next case, and the comparison also
        // fails if a reason is told twice.
        EXPECT_EQ(std::exchange(failed_, {}), Texts{text});
    }
}

TEST_F(LoginClientTest, says_why_it_fails) {
    const std::string NO_ANSWER = "Нет связи с сервером входа: сервер не отвечает";
    const std::string CLOSED = "Нет связи с сервером входа: сервер закрыл соединение";
    // Slightly more than the 15 seconds that the client allows.
    const auto wait = [this] { advance(15100); };
    // The newest line is closed from the server's side, and a frame lets the client notice.
    const auto hang_up = [this] {
        lines.back().server.become(Peer::Status::none);
        frame();
    };
    // The road leads to some stage and the trouble ends the attempt there. It counts as early
    // until the login has been accepted: silence after init is early, silence after be_let_in is
    // not.
    const struct {
        std::function<void()> road, trouble;
        std::string text;
        bool early;
    } cases[]{
        {[] {}, [&] { say(Packet(0x00)); }, "Неверный ответ логин-сервера", true},
        {[this] { frame(); }, wait, NO_ANSWER, true},
        {[this] { say_init(); }, wait, NO_ANSWER, true},
        {[this] { say_init(); }, hang_up, CLOSED, true},
        {[this] { be_let_in(); }, wait, NO_ANSWER, false},
        {[this] { be_let_in(); }, hang_up, CLOSED, false},
        {[this] { be_let_in(); }, [&] { say(ServerList{}); }, "Нет доступных серверов", false},
    };
    for (const auto& [road, trouble, text, early] : cases) {
        sign_in();
        road();
        trouble();
        EXPECT_EQ(net.login()->dropped_early, early);
        EXPECT_FALSE(net.login()->refused);
        // A whole minute more must not bring a second report of the same failure.
        advance(60000);
        EXPECT_EQ(std::exchange(failed_, {}), Texts{text});
    }
}

}  // namespace
}  // namespace kv
