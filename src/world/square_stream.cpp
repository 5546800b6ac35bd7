/*
 * Loads and drops map squares around the character on a timer. Each round of `stream` first drops
 * what is too far away, then asks for one missing square at most, so that the cost is spread out.
 * `loaded_` lists a square from the moment it is asked for. While a teleport is under way
 * `closed_` halts both streaming and loading, and `end_teleport` opens them again.
 */
#include "world/square_stream.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/device.h"
#include "core/hang_watch.h"
#include "engine/base/log.h"
#include "engine/files/files.h"
#include "faces/coordinates.h"
#include "figures/appearance.h"
#include "scenery/gfx.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

int squares_between(Square a, Square b) {
    // Diagonal neighbours count as 1, like straight ones: from (20, 18) to (21, 20) it is 2.
    return std::max(std::abs(a.x - b.x), std::abs(a.y - b.y));
}

}  // namespace

void SquareStream::ready() {
    constexpr double EVERY_S = 0.5;
    every(EVERY_S, [this] { stream(); });
}

bool SquareStream::exists(Square square) {
    // The files are asked once per square; later calls answer from the map, also for squares that
    // do not exist.
    const auto [known, is_new] = known_.try_emplace(square);
    if (is_new)
        known->second = service<Files>().exists("world:/maps/" + square.name() + "/actors.json");
    return known->second;
}

void SquareStream::load(Square square) {
    if (closed_ || loaded_.contains(square)) return;
    service<HangWatch>().at(HangWatch::PHASE_SQUARE_LOAD);
    // The first one of an area has its floor at once, so that the character can stand on it.
    const bool first = std::ranges::none_of(
        loaded_, [&](const auto& entry) { return squares_between(entry.first, square) <= 1; });
    auto& root = world_.make<Node>();
    root.set_name("map_" + square.name());
    loaded_[square] = root;
    world_.gfx.load_square(square.name(), root,
                           first ? Gfx::Floor::at_once : Gfx::Floor::with_the_rest);
}

void SquareStream::drop(Square square) {
    Node& root = *loaded_[square];
    // Leaves the `map_` name free in case `load` makes a new root for the same square.
    root.set_name("unload_" + root.name());
    world_.gfx.unload_square(root);
    loaded_.erase(square);
}

float SquareStream::distance_to(Square square) const {
    const Vec3 least = start_of(square), at = world_.entities.own.at();
    const Vec3 most = least + Vec3(SQUARE_EDGE, 0, SQUARE_EDGE);
    // On each axis this is how far the character is beyond the nearer edge, or 0 between the
    // edges; height is masked out. Being 30 outside on x and 40 on z gives 50, and anywhere inside
    // gives 0.
    return glm::length(glm::max(Vec3(0), glm::max(least - at, at - most)) * Vec3(1, 0, 1));
}

void SquareStream::stream() {
    service<HangWatch>().at(HangWatch::PHASE_SQUARE_STREAM);
    if (closed_ || !world_.avatar()) return;
    const Square here = square_under(world_.entities.own.at());
    const int radius = world_.gfx.keep_radius();
    const float reach = world_.gfx.load_dist();

    // Collected first, because `drop` erases from `loaded_` and would break the loop over it.
    std::vector<Square> far;
    // A square between `reach` and the margin beyond it is neither loaded nor dropped, so walking
    // to and fro at the border does not reload it each time.
    for (const auto& [square, root] : loaded_)
        if (squares_between(square, here) > radius ||
            (square != here && distance_to(square) > reach + Gfx::UNLOAD_MARGIN))
            far.push_back(square);
    std::ranges::for_each(far, [this](Square square) { drop(square); });

    const auto wanted = [&](Square square) {
        // `exists` comes last because it may have to ask the files.
        return !loaded_.contains(square) && distance_to(square) <= reach && exists(square);
    };
    // The ground under the character goes before all neighbours, and returning here leaves those
    // to later rounds.
    if (wanted(here)) return load(here);
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x)
            if (const Square square{here.x + x, here.y + y}; wanted(square)) return load(square);
}

void SquareStream::end_teleport(Square there, float distance) {
    // Must come first, since `load` does nothing while this is set.
    closed_ = false;
    drop_far(there, distance);
    load(there);
}

void SquareStream::drop_far(Square centre, float distance) {
    constexpr float LONG_WAY = 50;
    service<HangWatch>().at(HangWatch::PHASE_TELEPORT);
    std::vector<Square> far;
    for (const auto& [square, root] : loaded_)
        if (squares_between(square, centre) > world_.gfx.keep_radius()) far.push_back(square);
    std::ranges::for_each(far, [this](Square square) { drop(square); });
    // A jump of 20 units that drops no square keeps the old figures and effects. Without a given
    // distance it is infinite, so they always go.
    if (!far.empty() || distance > LONG_WAY) {
        auto& device = service<Device>();
        // The mark is taken before the trimming and the signal, so that the noted cost covers
        // both.
        const auto mark = device.cost_mark();
        log::print("[world] телепорт: освобождено моделей старого места {}",
                   service<Appearance>().trim(0, 30'000));
        world_.left_place.emit();
        device.note_cost("телепорт: модели и эффекты старого места", mark);
    }
    if (!far.empty()) world_.gfx.flush_unloaded();
}

}  // namespace kv
