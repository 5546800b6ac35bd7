/*
 * Gives a fake process sets of network interfaces and checks both the text and the kind made from
 * them.
 */
#include "core/network_text.h"

#include <gtest/gtest.h>

#include "support/test_platform.h"

namespace kv {
namespace {

TEST(NetworkText, names_what_leads_out_of_the_device) {
    // Loopback and 169.254 addresses lead nowhere outside, so the first case has no data.
    const NetworkInterface wifi{"wlan0", {"fe80::1", "192.168.1.5"}},
        mobile{"rmnet0", {"10.1.1.1"}}, vpn{"tun0", {"10.8.0.2"}}, second_vpn{"wg1", {"10.9.0.2"}},
        loopback{"lo", {"127.0.0.1"}}, idle{"wlan1", {"169.254.3.3"}};
    // Where the system reports its connectivity, that decides over the interfaces: wlan0 has an
    // address, yet an empty report means no active network. VPNs are still added from the
    // interfaces.
    const Connectivity active{"MOBILE", "LTE", true}, nothing;
    const struct {
        std::vector<NetworkInterface> interfaces;
        std::optional<Connectivity> connectivity;
        const char* text;
        NetworkKind kind;
    } CASES[]{
        {{loopback, idle}, {}, "нет данных", NetworkKind::unknown},
        {{mobile}, {}, "сотовая", NetworkKind::mobile},
        {{vpn, mobile, wifi, second_vpn}, {}, "Wi-Fi, сотовая, VPN (tun0, wg1)", NetworkKind::wifi},
        {{mobile, vpn}, active, "MOBILE LTE, подключена: true, VPN (tun0)", NetworkKind::mobile},
        {{wifi}, nothing, "нет активной сети", NetworkKind::unknown},
    };
    TestProcess process;
    for (const auto& [interfaces, connectivity, text, kind] : CASES) {
        process.answers.network_interfaces = interfaces;
        process.answers.connectivity = connectivity;
        EXPECT_EQ(network_text(process), text);
        EXPECT_EQ(network_kind(process), kind) << text;
    }
}

}  // namespace
}  // namespace kv
