/*
 * Checks the name lookup: how long an answer is kept, when a host is asked for again and how
 * simultaneous lookups share one search. A function given to the resolver stands in for the
 * system's lookup and counts its calls, and a held clock makes the age of an answer exact.
 * resolve() returns at once with a Lookup, which the tests watch until it is done.
 */
#include "engine/net/resolver.h"

#include <gtest/gtest.h>

#include <atomic>
#include <semaphore>

#include "support/loopback_server.h"

namespace kv {
namespace {

using Addresses = std::vector<std::string>;

TEST(Resolver, knows_this_machine) {
    const Clock clock;
    Resolver resolver(clock);
    const Lookup lookup = resolver.resolve("127.0.0.1");
    ASSERT_TRUE(eventually([&] { return lookup.done(); }));
    EXPECT_EQ(lookup.addresses(), Addresses{"127.0.0.1"});
}

TEST(Resolver, asks_again_when_told_or_after_a_while) {
    Clock clock;
    clock.hold();
    std::atomic<int> asked = 0;
    Resolver resolver(clock, [&](const std::string& host) {
        ++asked;
        return host == "known.test" ? Addresses{"192.0.2.1"} : Addresses{};
    });
    const auto resolve = [&](const std::string& host, bool drop_cached = false) {
        const Lookup lookup = resolver.resolve(host, drop_cached);
        EXPECT_TRUE(eventually([&] { return lookup.done(); }));
        return asked.load();
    };
    EXPECT_EQ(resolve("known.test"), 1);
    EXPECT_EQ(resolve("known.test"), 1);
    // Dropping the cached answer forces a new search although the old one is still fresh.
    EXPECT_EQ(resolve("known.test", true), 2);
    clock.advance(Resolver::KEEP_MS);
    // At an age of exactly KEEP_MS an answer is already too old.
    EXPECT_EQ(resolve("known.test"), 3);
    EXPECT_EQ(resolve("unknown.test"), 4);
    // An empty result is not kept, so a failed name is searched for again each time.
    EXPECT_EQ(resolve("unknown.test"), 5);
}

TEST(Resolver, shares_a_search_that_hangs) {
    const Clock clock;
    std::atomic<int> asked = 0;
    std::binary_semaphore answer(0);
    Resolver resolver(clock, [&](const std::string&) {
        ++asked;
        answer.acquire();
        return Addresses{"192.0.2.1"};
    });
    // The second call wants a fresh answer, yet joins the search that is still running. A search
    // of its own would wait for a second release() that never comes.
    const Lookup first = resolver.resolve("a.test"), second = resolver.resolve("a.test", true);
    EXPECT_FALSE(first.done());
    answer.release();
    EXPECT_TRUE(eventually([&] { return first.done() && second.done(); }));
    EXPECT_EQ(asked, 1);
}

TEST(Resolver, tells_addresses_from_names) {
    for (const char* address : {"127.0.0.1", "::1", "2001:db8::7"})
        EXPECT_TRUE(is_numeric_address(address)) << address;
    // "1.2.3" counts as a name, though some system functions accept such short forms as addresses.
    for (const char* name : {"", "localhost", "1.2.3", "1.2.3.4.example"})
        EXPECT_FALSE(is_numeric_address(name)) << name;
}

}  // namespace
}  // namespace kv
