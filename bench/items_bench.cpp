/*
 * Times the inventory window with 240 items: its opening, and a frame in which it merely stays
 * open. FullBag brings a session into the world, opens the UI and then delivers the item list as a
 * packet.
 */
#include <benchmark/benchmark.h>

#include <thread>

#include "items/inventory_window.h"
#include "kit/bag_messages.h"
#include "kit/ui_root.h"
#include "support/allocations.h"
#include "support/test_session.h"
#include "world/own_character.h"

namespace kv {
namespace {

// A bag with 240 items.
struct FullBag : TestSession {
    FullBag() {
        tree.root().make<OwnCharacter>();
        enter_world();
        open<UiRoot>(modules);
        ItemList list;
        // Ids repeat after 60, so each is shared by four items: 1, 61, 121 and 181 have id 1. obj
        // tells them apart.
        for (int i = 1; i <= 240; ++i)
            list.items.push_back({.obj = i, .id = i % 60, .count = i, .type2 = 5});
        net.packet.emit(write(list).data);
        frame();
    }
    // The body of the destructor runs before modules is destroyed, so the session leaves while
    // they still exist.
    ~FullBag() { leave(); }

    const Modules modules = modules_of<InventoryWindow>();
    InventoryWindow& window() { return *tree.root().find_below<InventoryWindow>(); }
};

void open_bag(benchmark::State& state) {
    for (auto _ : state) {
        // A new bag for each iteration makes every opening a first one. Building and destroying it
        // stay outside the timing, and as the library would choose its number of iterations by the
        // timed part alone, that number is fixed at 20 below.
        state.PauseTiming();
        auto bag = std::make_unique<FullBag>();
        state.ResumeTiming();
        bag->window().open();
        bag->frame();
        state.PauseTiming();
        bag.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(open_bag)->Iterations(20)->Name("items/a bag with 240 items opens (limit 16 ms)");

void show_bag(benchmark::State& state) {
    FullBag bag;
    bag.window().open();
    for (int i = 0; i < 100; ++i) {  // what workers fetch takes real time
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        bag.frame();
    }
    std::int64_t allocated = 0, uploaded = 0;
    for (auto _ : state) {
        const std::int64_t before = allocations();
        bag.frame();
        allocated += allocations() - before;
        uploaded += bag.gpu->counts().uploaded_bytes;
    }
    // Allocations are an average per frame, while uploads are the sum over the loop, so a single
    // upload is enough to miss the limit of 0.
    state.counters["allocations"] = static_cast<double>(allocated) / state.iterations();
    state.counters["uploads"] = static_cast<double>(uploaded);
}
BENCHMARK(show_bag)->Name(
    "items/a frame with an open bag (limits 0 uploads, 0.1 allocations: those of the session)");

}  // namespace
}  // namespace kv
