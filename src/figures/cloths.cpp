/*
 * Shares out the right to swing. Each cloth reports itself through has_turn during a frame; at a
 * later frame start the reported ones are ranked by distance and the first few become the chosen
 * ones. The list of the seen lasts one frame, that of the chosen until the next choice, so
 * has_turn answers from an earlier frame.
 */
#include "figures/cloths.h"

#include <algorithm>

#include "core/config.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "engine/scene/world3d.h"
#include "figures/cloth.h"

namespace kv {

Cloths::Cloths(const Config& config, Tree& tree)
    : config_(config), tree_(tree), hook_count_(strict_int(config.hook("TYV_CLOTH_N"))) {
    tree.frame_start.connect(*this, &Cloths::begin_frame);
}

bool Cloths::has_turn(Cloth& cloth) {
    seen_.emplace_back(cloth);
    return std::ranges::find(chosen_, cloth.id()) != chosen_.end();
}

void Cloths::begin_frame() {
    frame_us = frame_n = 0;
    // Chooses before the list is emptied, since the ranking needs the cloths seen in the frame
    // that has just ended.
    if (tree_.clock().ms() >= next_choice_ms_) choose();
    seen_.clear();
}

std::size_t Cloths::most() const {
    constexpr std::array BY_QUALITY{0, 3, 6};
    if (force_count >= 0) return force_count;
    return hook_count_ ? saturated<std::uint32_t>(*hook_count_) : BY_QUALITY[config_.gfx_quality()];
}

void Cloths::choose() {
    constexpr int EVERY_MS = 250;
    constexpr float FARTHEST = 18, KEPT = 1.5f, UNSEEN = 22.5f;  // scene units
    next_choice_ms_ = tree_.clock().ms() + EVERY_MS;
    std::vector<std::pair<float, Id>> ranks;
    for (const Ref<Cloth>& ref : seen_) {
        const Cloth* cloth = ref.get();
        const auto* world = cloth ? cloth->ancestor<World3D>() : nullptr;
        const Camera* camera = world ? world->camera() : nullptr;
        if (!camera) continue;
        const Vec3 at = cloth->ancestor<Skeleton>()->world_position();
        float rank = glm::distance(at, camera->world_position());
        if (rank > FARTHEST) continue;
        // A chosen one counts as 1.5 nearer, so two cloths at nearly the same distance don't swap
        // turns at each choice.
        if (std::ranges::find(chosen_, cloth->id()) != chosen_.end()) rank -= KEPT;
        const auto planes = camera->planes();
        // Unseen ranks start at 22.5 - 1.5 = 21, behind the farthest seen one at 18.
        if (std::ranges::any_of(planes, [&](const Plane& p) { return p.distance(at) > 0.5f; }))
            rank += UNSEEN;
        // Below -1.5, the least that another cloth can reach, so the player's own comes first.
        if (own_figure && cloth->is_below(*own_figure)) rank = -UNSEEN;
        ranks.emplace_back(rank, cloth->id());
    }
    std::ranges::sort(ranks);
    ranks.resize(std::min(ranks.size(), most()));
    chosen_.clear();
    for (const auto& [rank, id] : ranks) chosen_.push_back(id);
}

Cloths::Stopwatch::Stopwatch(Cloths& cloths)
    : cloths_(cloths), last_us_(cloths.force_count < 0 ? 0 : cloths.tree_.clock().us()) {
    cloths.frame_n += last_us_ > 0;
}

void Cloths::Stopwatch::lap(Work work) {
    if (last_us_ == 0) return;
    const std::int64_t now = cloths_.tree_.clock().us(), spent = now - last_us_;
    last_us_ = now;
    cloths_.prof[work] += static_cast<double>(spent);
    cloths_.frame_us += spent;
}

}  // namespace kv
