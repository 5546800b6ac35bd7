/*
 * Checks that a text loses its network addresses and host names before it is shown, and that the
 * host is cut correctly out of a URL. The mask gets its host names from a Config, which the test
 * fills in before making the mask.
 */
#include "core/address_mask.h"

#include "support/test_engine.h"

#include "core/config.h"
#include "engine/engine.h"

namespace kv {
namespace {

TEST(AddressMask, hides_addresses_and_names_of_hosts) {
    TestEngine engine;
    Config config(engine.files, engine.environment);
    config.deployment.gateway = {.primary = "gate.example.games", .backups = {"b1.example.games"}};
    config.deployment.site = "Korvane.net";
    config.update_url = "https://files.example.games:8443/{platform}";
    const AddressMask mask(config);

    // Ports stay readable, three numbers with points are no address, and a file name with a line
    // is no host. Hosts from the config are found in any case, the one in update_url too. The
    // site's own name stays, but a name below it is hidden.
    constexpr const char* CASES[][2]{
        {"вход 10.0.0.1:443", "вход IP скрыт:443"},
        {"версия 1.2.3.4, 1.2.3", "версия IP скрыт, 1.2.3"},
        {"at a-1.Example.ORG, x.io.", "at адрес скрыт, адрес скрыт."},
        {"main.cpp:12 engine.game", "main.cpp:12 engine.game"},
        {"GATE.example.games b1.example.games", "адрес скрыт адрес скрыт"},
        {"files.example.games:8443", "адрес скрыт:8443"},
        {"korvane.net www.korvane.net", "korvane.net адрес скрыт"},
    };
    for (const auto& [text, masked] : CASES) EXPECT_EQ(mask(text), masked);
}

TEST(AddressMask, host_is_the_site_that_answers) {
    // What stands before an @ is a login and not the host, unless the @ comes after the path has
    // begun. An IPv6 host keeps its brackets.
    const std::pair<const char*, const char*> CASES[]{
        {"https://a.b", "a.b"},
        {"https://a.b:80/c?d@e", "a.b"},
        {"https://known.site@other.site/x", "other.site"},
        {"http://[::1]:80#x", "[::1]"}};
    for (const auto& [url, host] : CASES) EXPECT_EQ(host_of(url), host) << url;
}

}  // namespace
}  // namespace kv
