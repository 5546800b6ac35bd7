/*
 * Checks that a signal bears listeners that come, go or destroy it while it is emitting. Listeners
 * run in the order of connection, and each is tied to an owner whose death removes it.
 */
#include "engine/base/signal.h"

#include <gtest/gtest.h>

#include <optional>
#include <string>

namespace kv {
namespace {

TEST(Signal, bears_any_change_while_it_emits) {
    // Kept in an optional so that a listener can destroy the signal in the middle of an emission.
    std::optional<Signal<int>> signal(std::in_place);
    Object owner;
    std::string heard;
    Connection second;
    signal->connect(
        owner,
        [&](int) {
            heard += "a";
            // Cut before its turn in this very emission, so it is never heard, while the listener
            // added in the next line waits for the next emission.
            second.cut();
            signal->connect(owner, [&](int) { heard += "new"; });
        },
        Once::yes);
    second = signal->connect(owner, [&](int) { heard += "cut"; });
    signal->connect(owner, [&](int value) {
        heard += "c" + std::to_string(value);
        if (value == 2) signal.reset();
    });
    signal->connect(owner, [&](int) { heard += "d"; });

    signal->emit(1);
    EXPECT_EQ(heard, "ac1d");
    heard.clear();
    signal->emit(2);
    EXPECT_EQ(heard, "c2dnew");  // the listeners outlive the signal they destroyed
}

TEST(Signal, listeners_vanish_with_their_owner) {
    Signal<> signal;
    int heard = 0;
    {
        Object owner;
        signal.connect(owner, [&] { ++heard; });
        signal.emit();
    }
    signal.emit();
    EXPECT_EQ(heard, 1);
}

TEST(Signal, collects_no_dead_listeners_while_it_is_silent) {
    Signal<> signal;
    // Each listener holds a copy, so the use count tells how many listeners still exist.
    const auto held = std::make_shared<int>();
    for (int i = 0; i < 1000; ++i) {
        Object owner;
        signal.connect(owner, [held] {});
    }
    // Nothing is ever emitted, so dead listeners must be cleared out while others connect. A few
    // may linger.
    EXPECT_LE(held.use_count(), 20);
}

TEST(Signal, nested_emission_runs_to_its_end_at_once) {
    Signal<int> signal;
    Object owner;
    std::string heard;
    signal.connect(owner, [&](int depth) {
        // The inner emission reaches both listeners before the outer one goes on, hence a1 b1
        // before a0 b0.
        if (depth == 0) signal.emit(1);
        heard += "a" + std::to_string(depth);
    });
    signal.connect(owner, [&](int depth) { heard += "b" + std::to_string(depth); });
    signal.emit(0);
    EXPECT_EQ(heard, "a1b1a0b0");
}

}  // namespace
}  // namespace kv
