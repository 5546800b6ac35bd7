#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/object.h"

namespace kv {

class Clock;
class Config;

struct LoginAddress {
    std::string host;
    int port = 0;

    // "host:port"; a host alone gets the other port, and none of both is no address.
    static std::optional<LoginAddress> of(std::string_view text, int otherwise = 0);
    std::string text() const;
    friend bool operator==(const LoginAddress&, const LoginAddress&) = default;
};

// A login service with worlds of its own.
struct RealmEntry {
    std::string id, name;
    std::string kind, platforms, note;  // shown in the player's language
    std::vector<std::string> worlds;
    std::string host;
    std::vector<std::string> backup;  // hosts, tried after the first one
    int port = 0;                     // of all of them
};

// The realms that a player can log in to. Remembers which of their hosts were silent lately, so
// that the next attempt begins with another one.
class LoginServers : public Object {
public:
    static constexpr auto MAIN_REALM_ID = "korvane", DEFAULT = MAIN_REALM_ID;
    static constexpr auto LOCAL_REALM_ID = "kv_local_disabled";    // of logins to a single address
    static constexpr auto TEST_REALM_ID = "kv_test_unconfigured";  // in old files only

    LoginServers(const Config& config, const Clock& clock) : config_(config), clock_(clock) {}

    std::vector<RealmEntry> listed() const;
    std::optional<RealmEntry> realm_by_id(std::string_view id) const;  // or the local one
    bool is_listed_realm(std::string_view id) const;

    static std::vector<LoginAddress> addresses(const RealmEntry& realm);
    std::vector<LoginAddress> order_addresses(const std::vector<LoginAddress>& list) const;

    static constexpr int FAILED_HOST_MS = 60'000;
    void mark_host_failed(const std::string& host);
    bool host_failed_recently(const std::string& host) const;

    // Milliseconds to wait before a host is asked again, where servers turn the hasty away.
    std::function<int(const std::string& host)> cooldown_ms = [](const std::string&) { return 0; };
    int cooldown_seconds(const std::string& host) const { return (cooldown_ms(host) + 999) / 1000; }

    // Files of accounts name a realm by its place in a list, too; version 1 had another order.
    static std::string from_index(std::int64_t index, std::int64_t version);
    static int to_index(std::string_view id);

private:
    const Config& config_;
    const Clock& clock_;
    std::map<std::string, std::int64_t> failed_ms_;  // by host
};

}  // namespace kv
