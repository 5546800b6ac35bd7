/*
 * Carries map squares from workers into the scene. load() queues a square, start_jobs() gives it
 * to a worker, and make() fills its Load with floor, surface and the rest, in that order. In each
 * frame run() moves finished parts from there under their root, and takes down roots that unload()
 * has put aside. The mutex of a Load guards what both threads touch; the lists of the loader
 * itself belong to the main thread.
 */
#include "scenery/square_loader.h"

#include <algorithm>

#include "engine/base/discard.h"
#include "engine/base/log.h"
#include "faces/coordinates.h"

namespace kv {
namespace {

constexpr int JOBS = 3;  // at once; workers have more to do than this

// A texture without a size still waits for its image, and a part is held back until all of its
// pictures have come.
bool is_there(const TexturePtr& picture) { return picture->size() != Vec2(0); }

}  // namespace

SquareLoader::SquareLoader(std::shared_ptr<MapReader> reader, Workers& workers, const Clock& clock)
    : reader_(std::move(reader)), workers_(workers), clock_(clock) {}

SquareLoader::~SquareLoader() {
    // Only asks the jobs to stop. Each holds its Load and the reader by shared pointers, so it can
    // end after the loader is gone.
    for (const LoadPtr& load : loads_) load->job.stop();
    discard(workers_, std::move(loaded_));
}

// --- what is wanted ---

void SquareLoader::load(MapReader::Request square, Node& root, Floor floor) {
    const auto load = std::make_shared<Load>(std::move(square), root);
    // The floor is made on this thread, before any worker knows the load, so what is ready of it
    // stands in the scene when load() returns. The worker finds load->floor set and goes on with
    // the surface.
    if (floor == Floor::at_once) {
        const auto start = clock_.ms();
        make_floor(*reader_, *load);
        while (add_part(*load)) {
        }
        log::print("[gfx] {} основа сразу: {} мс", load->square.key, clock_.ms() - start);
    }
    loads_.push_back(load);
    sort();
    start_jobs();
}

// The base and the waters go at once, so that base_at() no longer finds the square; the nodes go
// bit by bit in free_part().
void SquareLoader::unload(Node& root) {
    std::erase_if(loads_, [&](const LoadPtr& load) {
        if (load->root.id() != root.id()) return false;
        load->job.stop();
        return true;
    });
    std::erase_if(loaded_, [&](const Loaded& loaded) { return loaded.root.id() == root.id(); });
    waters.remove(root.id());
    leaving_.emplace_back(root);
}

int SquareLoader::unload_rest() {
    const auto count = static_cast<int>(leaving_.size());
    while (free_part()) {
    }
    return count;
}

void SquareLoader::prioritize(const std::vector<std::string>& keys) {
    if (keys == wanted_) return;
    wanted_ = keys;
    sort();
}

void SquareLoader::sort() {
    // A key that is not wanted gets the place after the last, and equal ones keep their order:
    // with b and a wanted, loads a, c, b become b, a, c.
    std::ranges::stable_sort(loads_, {}, [this](const LoadPtr& load) {
        return std::ranges::find(wanted_, load->square.key) - wanted_.begin();
    });
}

// --- how far it is ---

float SquareLoader::progress(const std::string& key) const {
    const auto found =
        std::ranges::find(loads_, key, [](const LoadPtr& l) { return l->square.key; });
    if (found == loads_.end()) return 1;
    Load& load = **found;
    std::lock_guard lock(load.mutex);
    // The base fills the first 0.4 and the rest goes on from 0.5. With 3 base parts, 2 added give
    // 0.4 * 2 / 4 = 0.2; once the base is complete, 5 added with 4 more expected give 0.5 + 0.5 *
    // 2 / 4 = 0.75.
    if (!load.has_base || load.added < load.base_parts)
        return 0.4f * static_cast<float>(load.added) / static_cast<float>(load.base_parts + 1);
    return std::min(0.99f, 0.5f + 0.5f * static_cast<float>(load.added - load.base_parts) /
                                      static_cast<float>(load.expected));
}

const MapBase* SquareLoader::base_at(float x, float z) const {
    // The answer points into loaded_, so it holds only until that list changes.
    const auto found = std::ranges::find(loaded_, square_under({x, 0, z}),
                                         [](const Loaded& loaded) { return loaded.base.place; });
    return found == loaded_.end() ? nullptr : &found->base;
}

// --- on a worker ---

void SquareLoader::start_jobs() {
    // A finished job no longer counts, even if its parts still wait to be added, so workers stay
    // ahead of the scene.
    auto running = std::ranges::count_if(
        loads_, [](const LoadPtr& load) { return load->started && !load->job.done(); });
    for (const LoadPtr& load : loads_) {
        if (running >= JOBS) return;
        if (load->started) continue;
        load->started = true;
        load->job = workers_.run(
            "map square " + load->square.key, load->floor ? Priority::high : Priority::normal,
            [reader = reader_, load](const StopFlag& stop) { make(*reader, *load, stop); });
        ++running;
    }
}

void SquareLoader::make(MapReader& reader, Load& load, const StopFlag& stop) {
    if (!load.floor && !stop.stopped()) make_floor(reader, load);
    // The floor is missing if the stop came before it was made, and make_surface() needs it.
    if (load.floor && !stop.stopped()) make_surface(reader, load);
    // Before the rest, so that add_part() can already take floor and surface while the worker goes
    // on.
    reader.pictures.read_awaited();
    reader.rest(
        load.square,
        [&](int parts) {
            std::lock_guard lock(load.mutex);
            load.expected = parts;
        },
        [&](MapPart part) {
            std::lock_guard lock(load.mutex);
            load.parts.push_back(std::move(part));
        },
        stop);
    // Comes last: run() drops a load that is complete and has no parts left, so nothing may be
    // added after this.
    std::lock_guard lock(load.mutex);
    load.complete = true;
}

void SquareLoader::make_floor(MapReader& reader, Load& load) {
    auto [base, parts] = reader.floor(load.square);
    // A copy stays with the worker, because settle() may move load.base away before the surface is
    // made. It needs no lock: only whoever makes the square at that moment uses it.
    load.floor = base;
    std::lock_guard lock(load.mutex);
    load.base_parts = static_cast<int>(parts.size());
    load.base = std::move(base);
    std::ranges::move(parts, std::back_inserter(load.parts));
}

void SquareLoader::make_surface(MapReader& reader, Load& load) {
    auto parts = reader.surface(load.square, *load.floor);
    std::lock_guard lock(load.mutex);
    load.has_base = true;
    // Added to the parts of the floor, some of which may be in the scene already.
    load.base_parts += static_cast<int>(parts.size());
    load.base = std::move(load.floor);
    std::ranges::move(parts, std::back_inserter(load.parts));
}

// --- into the scene and out of it ---

void SquareLoader::settle(Load& load, Node& root) {
    // The caller holds load.mutex. A square can come here twice, first with the base of the floor
    // and then with that of the surface; the second replaces the first, while the waters are
    // entered once.
    if (!load.base) return;
    const auto known = std::ranges::find(loaded_, root.id(),
                                         [](const Loaded& loaded) { return loaded.root.id(); });
    if (known == loaded_.end()) {
        for (const Box3& box : load.base->waters) waters.add({root.id(), box});
        loaded_.push_back({root, std::move(*load.base)});
    } else {
        known->base = std::move(*load.base);
    }
    load.base.reset();
}

bool SquareLoader::add_part(Load& load) {
    Node* root = load.root.get();
    if (!root) return false;
    MapPart part;
    {
        std::lock_guard lock(load.mutex);
        settle(load, *root);
        // The first part that is ready, not simply the first: one that waits for a picture does
        // not hold up those behind it.
        const auto ready = std::ranges::find_if(
            load.parts, [](const MapPart& p) { return std::ranges::all_of(p.pictures, is_there); });
        if (ready == load.parts.end()) return false;
        part = std::move(*ready);
        load.parts.erase(ready);
        ++load.added;
    }
    // Outside the lock, so that the worker need not wait for the scene.
    root->add(std::move(part.node));
    // After the node is in the tree, so that listeners find it there.
    if (part.solid) collision_added.emit(load.square.key);
    return true;
}

bool SquareLoader::free_part() {
    if (leaving_.empty()) return false;
    Node* root = leaving_.front().get();
    // One child for each call and the root last: a root with 3 children takes 4 calls, which
    // spreads the work over frames. A root freed elsewhere is just struck off.
    if (root && !root->children().empty()) {
        root->children().back()->free_now();
        return true;
    }
    if (root) root->free_now();
    leaving_.pop_front();
    return true;
}

// Roots that somebody has freed without a word.
void SquareLoader::forget_freed() {
    std::erase_if(loaded_, [this](const Loaded& loaded) {
        if (loaded.root) return false;
        waters.remove(loaded.root.id());
        return true;
    });
}

void SquareLoader::run(double milliseconds) {
    const auto end = clock_.us() + static_cast<std::int64_t>(milliseconds * 1000);
    free_part();
    // A copy, because adding a part can call listeners of collision_added, and one that loads or
    // unloads a square changes loads_.
    for (const LoadPtr& load : std::vector(loads_))
        while (add_part(*load))
            if (clock_.us() >= end) return;
    std::erase_if(loads_, [this](const LoadPtr& load) {
        std::lock_guard lock(load->mutex);
        const bool over = !load->root || (load->complete && load->parts.empty());
        if (over) load->job.stop();
        return over;
    });
    forget_freed();
    start_jobs();
    // What is left of the time goes to old squares.
    while (clock_.us() < end && free_part()) {
    }
}

}  // namespace kv
