/*
 * Times how long the exchange window takes to show a page of 1,000 exchanges. The page is written
 * as a packet, emitted as if it came from the net, and followed by one frame.
 */
#include <benchmark/benchmark.h>

#include "kit/ui_root.h"
#include "support/test_session.h"
#include "trade/exchange_window.h"
#include "world/own_character.h"

namespace kv {
namespace {

void open_exchange(benchmark::State& state) {
    const Modules modules = modules_of<ExchangeWindow>();
    TestSession session;
    session.tree.root().make<OwnCharacter>();
    session.enter_world();
    session.open<UiRoot>(modules);
    ExchangePage page{.last = true};
    for (int i = 1; i <= 1000; ++i)
        page.exchanges.push_back({i, 0, 0, {{{i}, 0, 5, 1, 0}}, {{{57}, 5, 100 * i, 0}}});
    for (auto _ : state) {
        // Gives every packet a list number that differs from the last.
        ++page.list;
        session.net.packet.emit(write(page).data);
        session.frame();
    }
    session.leave();
}
BENCHMARK(open_exchange)->Name("trade/a list of 1000 exchanges opens (limit 16 ms)");

}  // namespace
}  // namespace kv
