/*
 * Drives logins from the form to the characters against a realm that can be told to fail. A test
 * starts the road, waits until a choice is offered, answers it and waits for the arrival; in
 * between it may disturb the realm, cut the connection or move the clock. The results are read
 * from the status, from the trouble text, which is empty while no help is offered, and from the
 * saved accounts.
 */
#include "login/login_road.h"

#include <gmock/gmock.h>

#include "login/accounts.h"
#include "support/realm_session.h"

namespace kv {
namespace {

using realm::Fault;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

// In the realm, world 1 is reached through the proxies 11 and 12, and world 2 directly.
class LoginRoadTest : public testing::Test, protected RealmSession {
protected:
    LoginRoadTest() {
        road.done.connect(road, [this] { ++arrivals; });
        // Collecting the texts keeps a status that another one soon replaces. The bar ends each of
        // them, so a test can ask for a text up to its very end.
        road.status_changed.connect(road, [this](const std::string& text) { told += text + "|"; });
    }

    void start(std::string login = "anna", std::string password = "lantern",
               bool auto_world = false) {
        road.start_login({.login = std::move(login),
                          .password = std::move(password),
                          .sid = LoginServers::MAIN_REALM_ID,
                          .auto_world = auto_world});
    }
    bool offers(ServerChoice::Kind kind) {
        // A list alone is not enough: after a step back the old one stays in the road until the
        // new one comes, and an answer needs a login connection that waits for it.
        return until([&] {
            return road.choosing() && road.choice().kind == kind && net.login() &&
                   net.login()->waiting;
        });
    }
    bool comes_to_the_proxies() {
        start();
        if (!offers(ServerChoice::WORLD)) return false;
        road.choose_server(1);
        return offers(ServerChoice::PROXY);
    }
    bool arrives() {
        // The count is not reset here. A test that logs in twice has to set it to 0 in between, or
        // the second wait ends at once.
        return until([&] { return arrivals > 0; });
    }
    AccountRecord account() { return accounts.find("anna@korvane").value(); }

    Accounts accounts{*this};
    LoginRoad& road = tree.root().make<LoginRoad>(accounts);
    int arrivals = 0;
    std::string told;
};

TEST_F(LoginRoadTest, leads_over_a_world_and_a_proxy_to_the_characters) {
    start(" anna ");
    EXPECT_TRUE(road.busy());
    ASSERT_TRUE(offers(ServerChoice::WORLD));
    EXPECT_EQ(road.choice().picked, 1);
    EXPECT_EQ(road.label(2), "Korvane · 2");
    road.choose_server(1);
    ASSERT_TRUE(offers(ServerChoice::PROXY));
    EXPECT_EQ(road.choice().picked, 11);
    road.choose_server(12);
    ASSERT_TRUE(arrives());
    EXPECT_FALSE(road.busy());
    EXPECT_EQ(account().game_server, 1);
    EXPECT_EQ(account().proxy, 12);
    EXPECT_EQ(account().addr, "127.0.0.1:443");
    EXPECT_EQ(accounts.last_addr, "127.0.0.1:443");

    arrivals = 0;
    start("anna", "lantern", true);  // the same way without a question
    EXPECT_TRUE(arrives());
    // The road may hold a choice on its way, but not one that is ready for the player. World 1 and
    // proxy 12 come from the account saved by the first login.
    EXPECT_FALSE(road.choosing() && road.choice().ready);
    EXPECT_EQ(account().proxy, 12);
}

TEST_F(LoginRoadTest, says_that_nobody_has_told_where_the_servers_are) {
    core.config.deployment = {};
    start();
    EXPECT_THAT(road.status(), HasSubstr("deployment.cfg"));
    EXPECT_FALSE(road.busy());
    EXPECT_FALSE(net.login());
}

TEST_F(LoginRoadTest, asks_for_login_and_password) {
    for (const auto& [login, password] : {std::pair{" ", "lantern"}, {"anna", ""}}) {
        start(login, password);
        EXPECT_EQ(road.status(), "Введите логин и пароль");
        EXPECT_FALSE(road.busy());
    }
    EXPECT_FALSE(net.login());
}

TEST_F(LoginRoadTest, goes_on_by_the_next_address_and_begins_with_it_the_next_time) {
    // Only the first address is disturbed, so the login gets through by 127.0.0.2. The second
    // start is checked before a frame has run: the address that worked comes first, without
    // another failure before it.
    realm.disturb({.kind = Fault::DROP, .where = "127.0.0.1/login"});
    start();
    ASSERT_TRUE(offers(ServerChoice::WORLD));
    EXPECT_THAT(told, HasSubstr("Сервер входа не отвечает - пробуем резервный адрес...|"));
    EXPECT_EQ(net.last_login->host, "127.0.0.2");
    road.abandon();
    start();
    EXPECT_EQ(net.last_login->host, "127.0.0.2");
    ASSERT_TRUE(offers(ServerChoice::WORLD));
}

TEST_F(LoginRoadTest, goes_on_by_the_next_proxy_when_one_leads_nowhere) {
    ASSERT_TRUE(comes_to_the_proxies());
    realm.disturb({.kind = Fault::DROP, .where = "/game"});
    road.choose_server(11);
    ASSERT_TRUE(until([&] { return told.find("«Korvane · 11» не отвечает") != told.npos; }));
    // The fault names no proxy, so it would hit 12 as well. It is lifted once 11 has been
    // reported, and the next attempt gets through.
    realm.disturb({});
    ASSERT_TRUE(arrives());
    EXPECT_EQ(account().proxy, 12);
}

TEST_F(LoginRoadTest, lets_the_player_choose_who_turns_back_while_another_proxy_is_tried) {
    ASSERT_TRUE(comes_to_the_proxies());
    realm.disturb({.kind = Fault::DROP, .where = "/game"});
    road.choose_server(11);
    ASSERT_TRUE(until([&] { return told.find("«Korvane · 11» не отвечает") != told.npos; }));
    // The step back must also end the search for another proxy. Otherwise the road could answer
    // the next list of proxies by itself, and the offer awaited below would not come.
    road.leave_choice();
    ASSERT_TRUE(offers(ServerChoice::WORLD));
    road.choose_server(1);
    EXPECT_TRUE(offers(ServerChoice::PROXY));
}

TEST_F(LoginRoadTest, ends_when_no_proxy_is_left) {
    ASSERT_TRUE(comes_to_the_proxies());
    realm.disturb({.kind = Fault::DROP, .where = "/game"});
    road.choose_server(11);
    ASSERT_TRUE(until([&] { return !road.busy(); }));
    EXPECT_THAT(road.status(), HasSubstr("Игровой сервер недоступен из вашей сети."));
    EXPECT_EQ(road.trouble(), road.status());
    EXPECT_FALSE(road.choosing());
}

TEST_F(LoginRoadTest, repeats_a_choice_that_came_after_the_server_had_hung_up) {
    ASSERT_TRUE(comes_to_the_proxies());
    // The connection is stopped and its failure reported by hand. The choice stays open, and
    // answering it makes the road log in again and pass world 1 without a new question.
    net.login()->stop();
    net.failed.emit("Соединение закрыто");
    EXPECT_THAT(road.status(), StartsWith("Связь с сервером входа закрыта"));
    road.choose_server(12);
    ASSERT_TRUE(arrives());
    EXPECT_EQ(account().proxy, 12);
}

TEST_F(LoginRoadTest, tells_why_a_choice_could_not_be_repeated) {
    ASSERT_TRUE(comes_to_the_proxies());
    // The way to the login is cut before the choice is made, so it is the repeated login that
    // fails.
    realm.disturb({.kind = Fault::DROP, .where = "/login"});
    net.login()->stop();
    net.failed.emit("Соединение закрыто");
    EXPECT_TRUE(road.choosing());
    road.choose_server(12);
    ASSERT_TRUE(until([&] { return !road.busy(); }));
    EXPECT_THAT(road.status(), StartsWith("Нет связи с сервером входа"));
    EXPECT_THAT(road.status(), HasSubstr("Сервер входа недоступен из этой сети"));
    EXPECT_EQ(road.trouble(), road.status());
}

TEST_F(LoginRoadTest, blames_the_clock_and_not_the_network_when_the_date_is_wrong) {
    // Three years. The 365.0 makes the product a double; as an int, 94,608,000,000 ms would
    // overflow.
    clock.advance(3 * 365.0 * 24 * 3600 * 1000);
    start();
    ASSERT_TRUE(until([&] { return !road.busy(); }));
    EXPECT_THAT(road.status(), HasSubstr("неверная дата"));
    EXPECT_THAT(road.status(), Not(HasSubstr("из этой сети")));
}

TEST_F(LoginRoadTest, leads_back_from_the_proxies_to_the_worlds_and_to_the_form) {
    ASSERT_TRUE(comes_to_the_proxies());
    road.leave_choice();
    EXPECT_EQ(road.choice().kind, ServerChoice::WORLD);  // the old list, until the new one comes
    EXPECT_FALSE(road.choice().ready);
    // This answer comes before the new list is ready. The road keeps it, and as world 2 is reached
    // directly, no question about a proxy follows.
    road.choose_server(2);
    ASSERT_TRUE(arrives());
    EXPECT_EQ(account().game_server, 2);

    start();
    ASSERT_TRUE(offers(ServerChoice::WORLD));
    road.leave_choice();
    EXPECT_FALSE(road.busy());
    EXPECT_FALSE(road.choosing());
    EXPECT_EQ(road.status(), "");
}

TEST_F(LoginRoadTest, tells_what_to_do_about_a_failure) {
    const struct {
        const char *login, *password, *text;
        bool offers_support;
    } CASES[]{
        {"anna", "guess", "Неверный логин или пароль\nЛогин в игре - с префиксом", false},
        {"ab_anna", "guess", "Неверный логин или пароль\nСверьте логин", false},
        {"banned", "lantern", "Доступ запрещён", true},
    };
    // The banned login comes last, so its trouble text is still there when the empty start below
    // has to clear it.
    for (const auto& [login, password, text, offers_support] : CASES) {
        start(login, password);
        ASSERT_TRUE(until([&] { return !road.busy(); }));
        EXPECT_THAT(road.status(), StartsWith(text));
        EXPECT_EQ(!road.trouble().empty(), offers_support) << login;
    }
    EXPECT_TRUE(accounts.list.empty());
    start("", "");
    EXPECT_EQ(road.trouble(), "");
}

TEST_F(LoginRoadTest, offers_help_when_nothing_happens_until_there_is_a_choice) {
    // Silence is no failure, so the login stays busy and the trouble text is only an offer of
    // help. It has to go once there is a choice.
    realm.disturb({.kind = Fault::SILENCE, .where = "/login"});
    start();
    ASSERT_TRUE(until([&] { return !road.trouble().empty(); }, 100));
    EXPECT_THAT(road.trouble(), StartsWith("Вход занимает слишком долго ("));
    EXPECT_TRUE(road.busy());
    realm.disturb({});
    ASSERT_TRUE(until([&] { return road.choosing(); }, 100));
    frame();
    EXPECT_EQ(road.trouble(), "");
}

TEST_F(LoginRoadTest, a_server_of_ones_own_is_not_saved_with_the_accounts) {
    road.start_login({.login = "anna", .password = "lantern", .target = {{"127.0.0.3", 2106}}});
    ASSERT_TRUE(offers(ServerChoice::WORLD));
    EXPECT_EQ(net.last_login->host, "127.0.0.3");
    road.choose_server(2);
    ASSERT_TRUE(arrives());
    EXPECT_TRUE(accounts.list.empty());
    EXPECT_EQ(accounts.last_addr, "127.0.0.3:2106");
}

TEST_F(LoginRoadTest, waits_where_a_server_asks_for_it) {
    // The time left is rounded up: 1500 ms read as 2 s, and the 400 ms left after the first step
    // as 1 s. After 2200 ms the wait is over and the connection exists.
    core.login_servers.cooldown_ms = [](const std::string&) { return 1500; };
    start();
    EXPECT_EQ(road.status(), "Защита сервера: подключение через 2 с");
    advance(1100);
    EXPECT_EQ(road.status(), "Защита сервера: подключение через 1 с");
    EXPECT_FALSE(net.login());
    advance(1100);
    EXPECT_TRUE(net.login());
    road.abandon();
    start();
    road.abandon();
    // Longer than the wait of 1500 ms: a login given up during the wait must not connect later.
    advance(3000);
    EXPECT_FALSE(net.login());
}

}  // namespace
}  // namespace kv
