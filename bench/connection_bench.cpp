/*
 * Measures what it costs to bring packets from a peer to a listener, next to a plain copy of as
 * many bytes. Babbler hands out 600 ready frames whenever it is asked, so the wire does not run
 * dry. In deliver each turn passes the wire, then polls the connection, which emits the bodies.
 */
#include <benchmark/benchmark.h>

#include "net/crypto/game_cipher.h"
#include "net/lag.h"
#include "net/server_connection.h"
#include "support/allocations.h"
#include "support/test_engine.h"

namespace kv {
namespace {

constexpr int PACKETS = 600, SIZE = 100;  // what one read may bring

// Says the same again each time it is asked.
class Babbler : public Peer {
public:
    bool open(const std::string&, std::string_view) override { return true; }
    Status poll() override { return Status::connected; }
    void receive(Bytes& to) override { to.insert(to.end(), frames_.begin(), frames_.end()); }
    std::optional<std::size_t> send(ByteView bytes) override { return bytes.size(); }
    void close() override {}
    EndReason detail() const override { return {}; }

private:
    static Bytes make_frames() {
        Bytes frames;
        for (int i = 0; i < PACKETS; ++i) {
            // Adds 102 bytes of 1, then stores the length over the first two. The length counts
            // itself: 100 + 2 = 102. For the second frame the offset is 204 - 102 = 102.
            frames.insert(frames.end(), SIZE + 2, 1);
            store<std::uint16_t>(&frames[frames.size() - SIZE - 2], SIZE + 2);
        }
        return frames;
    }
    const Bytes frames_ = make_frames();
};

void deliver(benchmark::State& state) {
    TestEngine engine;
    Lag lag;
    engine.tree.provide(lag);
    const auto wire =
        std::make_shared<Wire>(Wire::Settings{}, std::make_unique<Babbler>(), engine.clock);
    wire->set_link(std::make_unique<GameCipher>(GameCipher::Key{1, 2, 3}));
    wire->open("host");
    auto& connection = engine.tree.root().make<ServerConnection>(wire);
    std::int64_t sum = 0;
    connection.body_received.connect(connection, [&](ByteView body) { sum += body[0]; });
    const auto turn = [&] {
        wire->pass();
        connection.poll();
    };
    // A first turn before the count lets buffers grow, so the figure shows only what later packets
    // allocate.
    turn();
    const std::int64_t before = allocations();
    for (auto _ : state) turn();
    benchmark::DoNotOptimize(sum);
    // A turn is taken to bring one batch of 600 packets. The library turns this into
    // items_per_second, the figure to hold against the limit of 1 M/s.
    state.SetItemsProcessed(state.iterations() * PACKETS);
    state.counters["allocations a packet (limit 0)"] =
        static_cast<double>(allocations() - before) / (state.iterations() * PACKETS);
}
BENCHMARK(deliver)->Name("connection/split, decipher and deliver 100 bytes (limit 1 M/s)");

void copy(benchmark::State& state) {
    const Bytes from(PACKETS * SIZE, 1);
    Bytes to(from.size());
    for (auto _ : state) {
        for (int i = 0; i < PACKETS; ++i) std::memcpy(&to[i * SIZE], &from[i * SIZE], SIZE);
        // Makes the compiler treat the copied bytes as used, so that it does not drop the copies.
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * PACKETS);
}
BENCHMARK(copy)->Name("connection/copy 100 bytes, for comparison");

}  // namespace
}  // namespace kv
