/*
 * Checks in which order login hosts are tried, which realms are known and listed, and how an
 * address is read from text. A host marked as failed moves behind the others for 60 s but is never
 * dropped.
 */
#include "core/login_servers.h"

#include <gmock/gmock.h>

#include "support/test_client.h"

namespace kv {
namespace {

struct LoginServersTest : testing::Test {
    TestClient client;
    // Refers into client, so client has to be declared first.
    LoginServers& servers = client.core.login_servers;
    LoginServersTest() {
        client.core.config.deployment.gateway.primary = "a";
        client.core.config.deployment.gateway.backups = {"b", "c", "d"};
    }
};

TEST_F(LoginServersTest, silent_hosts_are_tried_last_for_a_minute) {
    const auto realm = servers.realm_by_id(LoginServers::DEFAULT);
    ASSERT_TRUE(realm);
    const auto order = [&] {
        std::string hosts;
        for (const auto& [host, port] : servers.order_addresses(servers.addresses(*realm))) {
            EXPECT_EQ(port, 443);
            hosts += host;
        }
        return hosts;
    };
    EXPECT_EQ(order(), "abcd");
    servers.mark_host_failed("b");
    client.clock.advance(10'000);
    servers.mark_host_failed("d");
    EXPECT_EQ(order(), "acbd");
    // Now b has served its 60 s. d is at 50 s, but it stands last anyway.
    client.clock.advance(50'000);
    EXPECT_EQ(order(), "abcd");
    for (const char* host : {"a", "b", "c"}) servers.mark_host_failed(host);
    // With all four marked the configured order returns; d failed first and still comes last, so
    // the time of failure does not sort them.
    EXPECT_EQ(order(), "abcd");
}

TEST_F(LoginServersTest, only_the_main_realm_is_listed) {
    EXPECT_TRUE(servers.is_listed_realm(LoginServers::MAIN_REALM_ID));
    // The local realm can be found by its id although it is not listed.
    EXPECT_TRUE(servers.realm_by_id(LoginServers::LOCAL_REALM_ID));
    EXPECT_FALSE(servers.is_listed_realm(LoginServers::LOCAL_REALM_ID));
    EXPECT_FALSE(servers.realm_by_id(LoginServers::TEST_REALM_ID));
}

TEST(LoginAddress, needs_a_host_and_a_port) {
    using Address = std::optional<LoginAddress>;
    EXPECT_EQ(LoginAddress::of("home", 2106), Address({"home", 2106}));
    EXPECT_EQ(LoginAddress::of("home:", 2106), Address({"home", 2106}));
    EXPECT_EQ(LoginAddress::of("home:7000", 2106), Address({"home", 7000}));
    // Without a default port "home" and "home:" are no addresses.
    for (const char* text : {"", "home", ":7000", "home:", "home:x"})
        EXPECT_EQ(LoginAddress::of(text), std::nullopt) << text;
}

}  // namespace
}  // namespace kv
