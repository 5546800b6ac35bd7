/*
 * Measures how much of the world around the player is loaded, and asks for what is not. Each
 * look() requests the squares in view, checks for a model and a floor and counts the preparations;
 * from these it makes the flags, the progress and a text of what is still awaited. The seconds
 * passed in add up in without_floor_, so they must be the time since the last call. set_fast()
 * passes its switch on to the loaders and the preparations.
 */
#include "hud/world_readiness.h"

#include <fmt/format.h>

#include "engine/render/textures.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "faces/coordinates.h"
#include "faces/preparation.h"
#include "scenery/gfx.h"
#include "world/crowd.h"
#include "world/entities.h"
#include "world/square_stream.h"
#include "world/world.h"

namespace kv {
namespace {

// Calls `fn` with whatever prepares for fights.
template <class Fn>
void for_each_preparation(const World& world, const Fn& fn) {
    for (Node* node : world.tree().group(Preparation::GROUP))
        if (auto* preparation = dynamic_cast<Preparation*>(node)) fn(*preparation);
}

}  // namespace

WorldReadiness::State WorldReadiness::look(double seconds) {
    constexpr double NO_FLOOR_GRACE = 2;  // there are holes where one can stand all the same
    const Node3D* avatar = world_.avatar();
    if (!avatar) return {.waits_for = "нет персонажа"};  // untranslated

    State state;
    const Share squares = squares_in_view(state);
    const bool model = avatar->find_below<MeshNode>();
    const bool floor = has_floor();
    // Counts only while squares and model are there and the floor is not; anything else sets it
    // back to 0.
    without_floor_ = squares.all() && model && !floor ? without_floor_ + seconds : 0;
    const bool stands = floor || without_floor_ >= NO_FLOOR_GRACE;

    state.waits_for =
        fmt::format("квадраты {:.0f}/{}{}{}, очередь {}", squares.done, squares.of,
                    model ? "" : ", модель", stands ? "" : ", пол", world_.gfx.queue_size());
    const Share fights = preparations(state.waits_for);
    // With 3 of 4 squares, the model, no floor and 1 of 2 preparations this is 0.6 + 0.05 + 0 +
    // 0.05 = 0.7. preparations() counts the pictures in any case, so fights.of is at least 1.
    const float progress = 0.8f * squares.done / static_cast<float>(std::max(1, squares.of)) +
                           (model ? 0.05f : 0) + (floor ? 0.05f : 0) +
                           0.1f * fights.done / static_cast<float>(fights.of);
    state.world = squares.all() && model && stands;
    state.fights = fights.all();
    state.progress = std::min(progress, 1.0f);
    return state;
}

// His own, and the neighbours that the camera reaches.
WorldReadiness::Share WorldReadiness::squares_in_view(State& state) const {
    SquareStream& stream = world_.squares;
    const Square here = square_under(world_.entities.own.at());
    std::vector<Square> needed;
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
            const Square square{here.x + x, here.y + y};
            const bool seen = stream.distance_to(square) < world_.camera().lens.far;
            if ((square == here || seen) && stream.exists(square)) needed.push_back(square);
        }

    for (const Square square : needed) state.squares.push_back(square.name());
    world_.gfx.prioritize(state.squares);

    Share share{.of = static_cast<int>(needed.size())};
    for (const Square square : needed) {
        stream.load(square);
        // A square that the stream does not hold yet counts as 0; one that is partly built adds
        // its fraction, so done need not be whole.
        const bool begun = stream.loaded().contains(square);
        state.built.push_back(begun ? world_.gfx.square_progress(square.name()) : 0);
        share.done += state.built.back();
    }
    return share;
}

WorldReadiness::Share WorldReadiness::preparations(std::string& waits_for) const {
    Share share;
    const auto count = [&](const char* what, int waiting, float progress) {
        ++share.of;
        // Whoever has nothing left to do is done, and nobody else.
        share.done += waiting == 0 ? 1 : std::min(progress, 0.99f);
        if (waiting > 0) waits_for += fmt::format(", {} {}", what, waiting);
    };
    const auto pictures = static_cast<int>(world_.scene.service<Textures>().queued());
    // The pictures give no progress of their own: they count 0 until the queue is empty, then 1.
    count("картинки", pictures, 0);  // untranslated
    for_each_preparation(world_, [&](const Preparation& preparation) {
        count(preparation.what(), preparation.waiting(), preparation.progress());
    });
    return share;
}

bool WorldReadiness::has_floor() const {
    constexpr float ABOVE = 3, BELOW = 6;
    // The ray starts 3 above him and ends 6 below, so he need not stand exactly on the floor.
    return world_.terrain
        .cast(world_.entities.own.at() + Vec3(0, ABOVE, 0), {0, -(ABOVE + BELOW), 0})
        .has_value();
}

void WorldReadiness::set_fast(bool on) {
    world_.gfx.set_fast_loading(on);
    world_.entities.crowd.set_loading(on);
    // Reaches only those in the group now; one that joins later is not told by this call.
    for_each_preparation(world_, [on](Preparation& preparation) { preparation.set_fast(on); });
}

}  // namespace kv
