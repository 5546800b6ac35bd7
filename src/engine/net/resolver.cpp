/*
 * Looks up host names on detached threads and remembers the results by host. A Lookup and its
 * thread share one State, so either may outlive the other and the Resolver too. The thread fills
 * in the addresses and then sets the flag; readers look at the flag first.
 */
#include "engine/net/resolver.h"

#include <arpa/inet.h>
#include <netdb.h>

#include <atomic>
#include <utility>

#include "engine/base/workers.h"

namespace kv {

struct Lookup::State {
    std::vector<std::string> addresses;  // written before `done`
    std::atomic<bool> done = false;
};

bool Lookup::done() const { return state_->done; }

std::vector<std::string> Lookup::addresses() const {
    return done() ? state_->addresses : std::vector<std::string>();
}

Resolver::Resolver(const Clock& clock, Query query) : clock_(clock), query_(std::move(query)) {}

// A search under way serves everybody who asks, so hanging ones do not pile up.
Lookup Resolver::resolve(const std::string& host, bool drop_cached) {
    std::lock_guard lock(mutex_);
    const auto now = clock_.ms();
    const auto known = known_.find(host);
    if (known != known_.end()) {
        const auto& [lookup, since] = known->second;
        // Holds even with drop_cached.
        if (!lookup.done()) return lookup;
        // The time counts from the start of the search: one begun at 1000 serves until just before
        // 61000. An empty result is not kept, so the next call tries again.
        if (!drop_cached && !lookup.addresses().empty() && now - since < KEEP_MS) return lookup;
    }
    return known_.insert_or_assign(host, Known{start(host), now}).first->second.lookup;
}

Lookup Resolver::start(const std::string& host) const {
    const auto state = std::make_shared<Lookup::State>();
    // Copies all it needs, without `this`, as nothing waits for the thread.
    auto search = [state, query = query_, host] {
        state->addresses = query(host);
        state->done = true;
    };
    if (auto thread = Thread::start("name look-up", std::move(search)))
        thread->detach();
    else
        state->done = true;
    return Lookup(state);
}

std::vector<std::string> Resolver::ask_system(const std::string& host) {
    addrinfo wanted{};
    // One socket type, or each address could come several times.
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return {};
    std::vector<std::string> addresses;
    for (const addrinfo* a = found; a; a = a->ai_next) {
        char text[NI_MAXHOST];
        if (getnameinfo(a->ai_addr, a->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) ==
            0)
            addresses.emplace_back(text);
    }
    freeaddrinfo(found);
    return addresses;
}

bool is_numeric_address(const std::string& host) {
    // Has room for either kind, 4 bytes or 16; only the result counts.
    in6_addr address;
    return inet_pton(AF_INET, host.c_str(), &address) == 1 ||
           inet_pton(AF_INET6, host.c_str(), &address) == 1;
}

}  // namespace kv
