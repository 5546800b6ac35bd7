#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/clock.h"

namespace kv {

// The search for a host's addresses; copies name the same one. It may hang for half a minute, so it
// has a thread of its own that nobody waits for. Any thread.
class Lookup {
public:
    bool done() const;
    // Numeric, the preferred one first. None while it runs, and for an unknown name.
    std::vector<std::string> addresses() const;

private:
    friend class Resolver;
    struct State;
    explicit Lookup(std::shared_ptr<State> state) : state_(std::move(state)) {}
    std::shared_ptr<State> state_;
};

// Finds the addresses of hosts and remembers them for a while. Any thread.
class Resolver {
public:
    using Query = std::function<std::vector<std::string>(const std::string& host)>;

    explicit Resolver(const Clock& clock, Query query = ask_system);

    Lookup resolve(const std::string& host, bool drop_cached = false);

    static constexpr int KEEP_MS = 60'000;

private:
    struct Known {
        Lookup lookup;
        std::int64_t since;  // ms
    };

    static std::vector<std::string> ask_system(const std::string& host);
    Lookup start(const std::string& host) const;

    const Clock& clock_;
    const Query query_;
    std::mutex mutex_;
    std::map<std::string, Known> known_;
};

bool is_numeric_address(const std::string& host);

}  // namespace kv
