/*
 * Lists the realms and decides in which order their hosts are tried. A realm is looked up by id,
 * `addresses` spreads it into host and port pairs, and `order_addresses` moves those behind that
 * `mark_host_failed` has noted within the last minute. Realm ids are also converted to and from
 * the places that account files store.
 */
#include "core/login_servers.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "core/config.h"
#include "engine/base/clock.h"
#include "engine/base/numbers.h"

namespace kv {
namespace {

constexpr int GATEWAY_PORT = 443;

// Places in these lists are stored in files, so neither order may change. Place 1 is the local
// realm here, but the test realm in version 1.
constexpr std::array INDEXES{LoginServers::MAIN_REALM_ID, LoginServers::LOCAL_REALM_ID,
                             LoginServers::TEST_REALM_ID};
constexpr std::array FIRST_INDEXES{LoginServers::LOCAL_REALM_ID, LoginServers::TEST_REALM_ID,
                                   LoginServers::MAIN_REALM_ID};

}  // namespace

// Splits at the first colon. With 7000 as the other port, "host" and "host:" both give port 7000,
// while ":7000" has no host and gives nothing. A port of zero or less gives nothing either.
std::optional<LoginAddress> LoginAddress::of(std::string_view text, int otherwise) {
    const std::size_t colon = text.find(':');
    LoginAddress found{std::string(text.substr(0, colon)), otherwise};
    if (colon != text.npos)
        if (const auto port = leading_int(text.substr(colon + 1)))
            found.port = saturated<int>(port);
    if (found.host.empty() || found.port <= 0) return {};
    return found;
}

std::string LoginAddress::text() const { return fmt::format("{}:{}", host, port); }

std::vector<RealmEntry> LoginServers::listed() const {
    const GatewaySettings& gateway = config_.deployment.gateway;
    return {{.id = MAIN_REALM_ID,
             .name = "Korvane",
             .kind = "Официальный сервер",
             .platforms = "Android · PC",
             .note = "Безопасное соединение",
             .worlds = {"Korvane"},
             .host = gateway.primary,
             .backup = gateway.backups,
             .port = GATEWAY_PORT}};
}

std::optional<RealmEntry> LoginServers::realm_by_id(std::string_view id) const {
    for (const RealmEntry& realm : listed())
        if (realm.id == id) return realm;
    // The local realm is not in the list and has no backup hosts. Other unknown ids, the test
    // realm's among them, find nothing.
    if (id != LOCAL_REALM_ID) return {};
    return RealmEntry{.id = LOCAL_REALM_ID,
                      .name = "Korvane",
                      .host = config_.deployment.gateway.primary,
                      .port = GATEWAY_PORT};
}

bool LoginServers::is_listed_realm(std::string_view id) const {
    return id != LOCAL_REALM_ID && realm_by_id(id);
}

std::vector<LoginAddress> LoginServers::addresses(const RealmEntry& realm) {
    std::vector<LoginAddress> list{{realm.host, realm.port}};
    for (const std::string& host : realm.backup) list.push_back({host, realm.port});
    return list;
}

std::vector<LoginAddress> LoginServers::order_addresses(
    const std::vector<LoginAddress>& list) const {
    std::vector<LoginAddress> ordered = list;
    // Hosts are moved, not dropped, so there is still something to try when all have failed. With
    // a failure of the first, a, b, c becomes b, c, a; the partition is stable and keeps the order
    // within both groups.
    std::ranges::stable_partition(
        ordered, [this](const LoginAddress& a) { return !host_failed_recently(a.host); });
    return ordered;
}

// Kept by host without its port, so one failure counts for all its ports. A new failure starts the
// minute again.
void LoginServers::mark_host_failed(const std::string& host) { failed_ms_[host] = clock_.ms(); }

bool LoginServers::host_failed_recently(const std::string& host) const {
    const auto found = failed_ms_.find(host);
    return found != failed_ms_.end() && clock_.ms() - found->second < FAILED_HOST_MS;
}

std::string LoginServers::from_index(std::int64_t index, std::int64_t version) {
    // Places outside the lists are pulled to the nearest end: 7 is read as 2, and -1 as 0.
    const auto place = static_cast<std::size_t>(std::clamp<std::int64_t>(index, 0, 2));
    return (version == 1 ? FIRST_INDEXES : INDEXES)[place];
}

int LoginServers::to_index(std::string_view id) {
    const auto found = std::ranges::find(INDEXES, id);
    // An unknown id is written as 0, the main realm.
    return found == INDEXES.end() ? 0 : static_cast<int>(found - INDEXES.begin());
}

}  // namespace kv
