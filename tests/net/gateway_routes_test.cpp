/*
 * Checks how a failed gateway is set aside for a while, together with other names that lead to the
 * same address. Lookups and failures are given by route index: 0 is the primary, 1 and 2 are the
 * backups.
 */
#include "net/gateway_routes.h"

#include <gtest/gtest.h>

#include "support/loopback_server.h"

namespace kv {
namespace {

class GatewayRoutesTest : public testing::Test {
protected:
    GatewayRoutesTest() { clock_.hold(); }
    Clock clock_;
    const GatewaySettings settings_{.primary = "a.test", .backups = {"b.test", "c.test"}};
};

TEST_F(GatewayRoutesTest, are_left_alone_by_their_address) {
    Resolver resolver(clock_, [](const std::string& host) {
        return std::vector<std::string>{host == "c.test" ? "192.0.2.2" : "192.0.2.1"};
    });
    GatewayRoutes routes(clock_, resolver, settings_);
    routes.look_up();
    // Answers come in their own time; until then a route's address is its name.
    EXPECT_TRUE(eventually([&] {
        return routes.address(0) != "a.test" && routes.address(1) != "b.test" &&
               routes.address(2) != "c.test";
    }));
    routes.note_failure(0);
    EXPECT_TRUE(routes.is_quiet(1)) << "another name of the same machine";
    EXPECT_FALSE(routes.is_quiet(2));
    // The quiet ends at exactly QUIET_MS, not one step later.
    clock_.advance(GatewayRoutes::QUIET_MS);
    EXPECT_FALSE(routes.is_quiet(0));
}

TEST_F(GatewayRoutesTest, wait_for_no_name_server) {
    HangingResolver hanging(clock_);
    GatewayRoutes routes(clock_, hanging.resolver, settings_);
    routes.look_up();
    // With no address known, the failure silences its own route alone.
    routes.note_failure(0);
    EXPECT_TRUE(routes.is_quiet(0));
    EXPECT_FALSE(routes.is_quiet(1));
}

}  // namespace
}  // namespace kv
