/*
 * Times the node tree and its signals: idle frames, listeners, weak references to nodes, adding
 * and freeing, and refreshes gathered over a frame. Where allocations matter, they are counted
 * around the loop alone, after the set-up.
 */
#include <benchmark/benchmark.h>

#include "support/allocations.h"
#include "support/test_engine.h"

namespace kv {
namespace {

void idle_frame(benchmark::State& state) {
    TestEngine engine;
    for (int i = 0; i < 50; ++i) {
        Node& part = engine.tree.root().make<Node>();
        // Starts at 1: 99 children and their parent make 100, and 50 such parts make the 5,000
        // nodes.
        for (int k = 1; k < 100; ++k) part.make<Node>();
        part.children().front()->set_updating(true);
    }
    for (int i = 0; i < 3; ++i) engine.frame();
    const auto before = allocations();
    for (auto _ : state) engine.frame();
    // Whole ones: the workers may still be starting.
    const auto each = (allocations() - before) / state.iterations();
    state.counters["allocations"] = static_cast<double>(each);
}
BENCHMARK(idle_frame)
    ->Name("tree/idle frame of 5000 nodes, 50 updating (limit 0.1 ms, 0 allocations)");

void emit(benchmark::State& state) {
    Signal<int> signal;
    Object owner;
    int heard = 0;
    for (int i = 0; i < 60; ++i)
        signal.connect(owner, [&heard, i](int packet) { heard += packet == i; });
    const auto before = allocations();
    // The listeners wait for 0 to 59, so 100 reaches them all and matches none.
    for (auto _ : state) signal.emit(100);
    state.counters["allocations"] = static_cast<double>(allocations() - before);
    benchmark::DoNotOptimize(heard);
}
BENCHMARK(emit)->Name("signal/60 listeners that ignore the packet (limit 3000 ns, 0 allocations)");

void get(benchmark::State& state) {
    Node node;
    Ref<Node> ref = node;
    for (auto _ : state) {
        // Makes the compiler take ref as possibly changed, so that get() is not worked out once
        // and reused for every round.
        benchmark::DoNotOptimize(ref);
        benchmark::DoNotOptimize(ref.get());
    }
}
BENCHMARK(get)->Name("tree/Ref::get (limit 5 ns)");

void add_and_free(benchmark::State& state) {
    TestEngine engine;
    Node& root = engine.tree.root();
    // These listeners ask for other kinds than the plain nodes added below, so the time shows what
    // they cost when they have nothing to do.
    for (const auto kind : {Node::CONTROL, Node::NODE_3D, Node::LABEL_3D, Node::MESH})
        engine.tree.node_added(kind).connect(root, [](Node&) {});
    for (auto _ : state) {
        Node& list = root.make<Node>();
        for (int i = 0; i < 1000; ++i) list.make<Node>();
        list.free_now();
    }
}
BENCHMARK(add_and_free)
    ->Name("tree/add and free 1000 nodes, 4 listeners of other kinds (limit 2 ms)");

// refresh is the request and count the work. refreshed tells how often the work really ran,
// however often it was asked for.
struct Window : Node {
    int refreshed = 0;
    Coalesced refresh{*this, &Window::count};
    void count() { ++refreshed; }
};

void refresh_windows(benchmark::State& state) {
    TestEngine engine;
    Signal<> packet;
    std::vector<Window*> windows;
    for (int i = 0; i < 15; ++i) {
        auto& window = *windows.emplace_back(&engine.tree.root().make<Window>());
        packet.connect(window, [&window] { window.refresh(); });
    }
    for (auto _ : state) {
        for (int i = 0; i < 10'000; ++i) packet.emit();
        engine.frame();
    }
    double refreshed = 0;
    for (const Window* window : windows) refreshed += window->refreshed;
    // Each round makes 15 * 10,000 = 150,000 requests. kAvgIterations divides the sum by the
    // rounds, so 15 means that each window refreshed once a frame.
    state.counters["refreshes"] = benchmark::Counter(refreshed, benchmark::Counter::kAvgIterations);
}
BENCHMARK(refresh_windows)
    ->Name("tree/10,000 packets in a frame refresh 15 windows (limit 15 refreshes)");

}  // namespace
}  // namespace kv
