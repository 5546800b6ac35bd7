/*
 * Times the arrival of one chat message, from its packet to the end of the frame, once the chat
 * has taken 1000 others. The messages enter through the session's packet signal.
 */
#include <benchmark/benchmark.h>

#include "kit/ui_root.h"
#include "net/game_messages.h"
#include "net/world_messages.h"
#include "social/chat.h"
#include "support/test_session.h"
#include "world/own_character.h"

namespace kv {
namespace {

void say_more(benchmark::State& state) {
    constexpr int SHOUT = 1;
    const Modules modules = modules_of<Chat>();
    TestSession session;
    session.tree.root().make<OwnCharacter>();
    session.enter_world();
    session.open<UiRoot>(modules);
    session.tree.root().find_below<Chat>()->toggle();  // shows more than the latest lines
    // count lives in the lambda, so each message has a new text, in the timed loop too: it goes on
    // at 1001.
    auto say = [&, count = 0]() mutable {
        session.net.packet.emit(
            write(CreatureSay{7, SHOUT, "Ждана", fmt::format("Нас трое, нужен щит {}", ++count)})
                .data);
        session.frame();
    };
    for (int i = 0; i < 1000; ++i) say();
    for (auto _ : state) say();
    session.leave();
}
BENCHMARK(say_more)->Name("chat/one more line after 1000, with its frame (limit 1 ms)");

}  // namespace
}  // namespace kv
