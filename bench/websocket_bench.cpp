/*
 * Times one poll of an open but silent WebSocket, with its server in the same process, and counts
 * the allocations made meanwhile. The connection is set up before the measured loop, so only the
 * idle path is timed.
 */
#include "engine/net/websocket.h"

#include <benchmark/benchmark.h>

#include "realm/websocket_server.h"
#include "support/allocations.h"

namespace kv {
namespace {

void idle_poll(benchmark::State& state) {
    const auto certificate = realm::make_certificate("DNS:gate.test");
    const realm::WebSocketServer server(
        certificate, {.admit = [](const auto&, auto) { return [](const Bytes&, bool) {}; }});
    const Clock clock;
    Resolver names(clock, [](const std::string&) { return std::vector<std::string>{"127.0.0.1"}; });
    WebSocket socket(clock, names,
                     {.host = "gate.test",
                      .path = "/",
                      .port = server.port(),
                      .trust_anchor = certificate.certificate});
    while (socket.state() == WebSocket::State::connecting) socket.poll();

    // Taken once connecting is over, so the handshake's allocations stay out; the counter is the
    // total of all iterations, not a figure per poll.
    const auto before = allocations();
    for (auto _ : state) socket.poll();
    state.counters["allocations"] = static_cast<double>(allocations() - before);
    if (socket.state() != WebSocket::State::open) state.SkipWithError("not open");
}
BENCHMARK(idle_poll)->Name("websocket/idle poll (limit 5000 ns, 0 allocations)");

}  // namespace
}  // namespace kv
