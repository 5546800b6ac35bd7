/*
 * Starts a separate coroutine for each test whose hook has a value, and passes made packets to the
 * listeners of the net.
 */
#include "selftest/world_test.h"

#include "core/config.h"
#include "kit/ui_root.h"
#include "net/net.h"

namespace kv {
namespace {

// Keeps `test` by reference across the waits, so the table must outlive them.
Flow run_in_world(Node& root, const WorldTest& test, std::string value) {
    while (!root.tree().find_service<UiRoot>()) co_await frames(1);
    test.run(root, value);
}

}  // namespace

void run_world_tests(Node& root, std::span<const WorldTest> tests) {
    for (const WorldTest& test : tests)
        if (auto value = root.service<Config>().hook(test.hook); !value.empty())
            run_in_world(root, test, std::move(value));
}

void feed(const Node& node, const Packet& packet) { node.service<Net>().packet.emit(packet.data); }

}  // namespace kv
