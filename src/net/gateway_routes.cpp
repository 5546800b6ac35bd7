/*
 * Keeps one lookup per host at the same index, so a route number serves both lists; `look_up` has
 * to run before anything asks for an address.
 */
#include "net/gateway_routes.h"

namespace kv {

GatewayRoutes::GatewayRoutes(const Clock& clock, Resolver& resolver,
                             const GatewaySettings& settings)
    : clock_(clock), resolver_(resolver), hosts_{settings.primary} {
    hosts_.insert(hosts_.end(), settings.backups.begin(), settings.backups.end());
}

void GatewayRoutes::look_up() {
    lookups_.clear();
    for (const std::string& host : hosts_) lookups_.push_back(resolver_.resolve(host));
}

std::string GatewayRoutes::address(std::size_t route) const {
    const auto addresses = lookups_[route].addresses();
    return addresses.empty() ? hosts_[route] : addresses.front();
}

bool GatewayRoutes::is_quiet(std::size_t route) const {
    const auto failed = failed_ms_.find(address(route));
    // A failure at 10,000 ms keeps the address quiet up to 59,999; at 60,000 it may be tried
    // again.
    return failed != failed_ms_.end() && clock_.ms() - failed->second < QUIET_MS;
}

}  // namespace kv
