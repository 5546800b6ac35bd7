#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/deployment.h"
#include "engine/net/resolver.h"

namespace kv {

// The gateways to the game server, in the order in which every session tries them. One that has
// failed is left alone for a while, whatever name leads to it.
class GatewayRoutes {
public:
    static constexpr int QUIET_MS = 50'000;

    GatewayRoutes(const Clock& clock, Resolver& resolver, const GatewaySettings& settings);

    // Finds the addresses in the background. Until one is known the name stands for it.
    void look_up();

    std::size_t count() const { return hosts_.size(); }
    const std::string& host(std::size_t route) const { return hosts_[route]; }
    std::string address(std::size_t route) const;

    void note_failure(std::size_t route) { failed_ms_[address(route)] = clock_.ms(); }
    bool is_quiet(std::size_t route) const;

private:
    const Clock& clock_;
    Resolver& resolver_;
    std::vector<std::string> hosts_;
    std::vector<Lookup> lookups_;
    std::map<std::string, std::int64_t> failed_ms_;  // by address
};

}  // namespace kv
