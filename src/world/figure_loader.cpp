/*
 * Dresses actors in their figures as files and time allow. A wish for a look is put into waits_
 * with the files it needs; each update collects what has arrived and, if something is due, goes
 * through the wishes from the nearest on and builds those that are ready. due_ spares the walk
 * when nothing has changed, so whatever could make a wish ready must raise it. A newer wish for
 * the same actor takes the place of the older.
 */
#include "world/figure_loader.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/frame_prof.h"
#include "core/hang_watch.h"
#include "engine/base/tree.h"
#include "engine/scene/camera.h"
#include "faces/figure.h"
#include "scenery/gfx.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr std::int64_t BUDGET_US = 4000, FAST_BUDGET_US = 40'000, MOST_REST_US = 150'000;

std::string key_of(const PlayerLook& look, const Ride& mount) {
    return look.key() + (mount.npc ? fmt::format("|mount:{}", mount.npc) : "");
}

}  // namespace

FigureLoader::FigureLoader(World& world, Entities& entities)
    : world_(world),
      entities_(entities),
      look_(world.scene.service<Appearance>()),
      files_(world.scene, "tyv npc models") {
    join_group(GROUP);
    set_updating(true);
}

// --- who needs a figure ---

bool FigureLoader::dress_player(Actor& actor, const PlayerLook& look, const Ride& mount) {
    const std::string key = key_of(look, mount);
    const auto known = waits_.find(actor.obj);
    const Figure* worn = actor.node ? actor.node->extra<Figure>() : nullptr;
    // He may have changed back before the other look was built, so that wish is dropped.
    if (worn && worn->look == key) {
        forget(actor.obj);
        return true;
    }
    if (known != waits_.end() && known->second.key == key) return false;
    // A change of look does not release somebody who is held.
    const bool held = known != waits_.end() && known->second.held;
    await({.actor = actor, .key = key, .held = held, .look = look, .mount = mount});
    return false;
}

void FigureLoader::dress_npc(Actor& actor, std::int32_t npc_id, std::int32_t rhand,
                             std::int32_t lhand) {
    const std::string key = fmt::format("{}:{},{}", npc_id, rhand, lhand);
    // The key is stored with the wish, not with the finished figure, so a repeated call asks for
    // nothing twice.
    if (std::exchange(actor.npc_look, key) == key) return;
    await({.actor = actor, .key = key, .npc_id = npc_id, .rhand = rhand, .lhand = lhand});
}

void FigureLoader::await(Wait wait) {
    wait.files = files_of(wait);
    waits_[wait.actor->obj] = std::move(wait);
    due_ = true;
}

void FigureLoader::hold(Actor& actor, bool held) {
    if (const auto found = waits_.find(actor.obj); found != waits_.end()) found->second.held = held;
    due_ = true;
}

std::vector<std::string> FigureLoader::files_of(const Wait& wait) const {
    // An empty model name marks the wish of an NPC.
    if (wait.look.model.empty()) return look_.npc_files(wait.npc_id, wait.rhand, wait.lhand);
    auto files = look_.player_files(wait.look);
    if (wait.mount.npc == 0) return files;
    for (auto& file : look_.npc_files(wait.mount.npc)) files.push_back(std::move(file));
    files.push_back(Appearance::ROOT + std::string("mounts.json"));
    return files;
}

// --- files ---

bool FigureLoader::prepare(const std::vector<std::string>& files) {
    // Files still on their way wake update through collect; for those fetched but not yet
    // uploaded, due_ has it ask again in the next frame.
    if (!files_.fetch(files)) return false;
    const bool uploaded = files_.uploaded(files);
    due_ |= !uploaded;
    return uploaded;
}

// Some files are known only once others are there.
bool FigureLoader::is_ready(Wait& wait) {
    if (!prepare(wait.files)) return false;
    // The list is asked for again now that its files are there; if it has changed, the new one
    // must be ready, too.
    auto all = files_of(wait);
    if (all == wait.files) return true;
    wait.files = std::move(all);
    return prepare(wait.files);
}

int FigureLoader::forget_requests() {
    const int count = files_.waiting();
    files_.forget();
    // The player himself goes on waiting, and due_ below has his files asked for again.
    std::erase_if(waits_, [](const auto& entry) {
        const Actor* actor = entry.second.actor.get();
        return !actor || !actor->self;
    });
    due_ = true;
    return count;
}

// --- figures ---

std::unique_ptr<Node3D> FigureLoader::build_player(const Wait& wait) {
    auto figure = look_.build_player_model(wait.look);
    const auto& [npc, type] = wait.mount;
    return npc ? look_.mount_rider(std::move(figure), npc, type) : std::move(figure);
}

void FigureLoader::dress(const Wait& wait) {
    service<HangWatch>().at(HangWatch::PHASE_MODEL_BUILD);
    const bool npc = wait.look.model.empty();
    const FrameProf::Section timing(service<FrameProf>(), npc ? "npc build" : "pc build");
    entities_.dress(*wait.actor, npc ? look_.build_npc_model(look_.npc_model(wait.npc_id),
                                                             wait.npc_id, wait.rhand, wait.lhand)
                                     : build_player(wait));
}

bool FigureLoader::has_time() const {
    // Fast mode has ten times the budget and ignores the rest after a long build.
    if (fast_) return spent_us_ < FAST_BUDGET_US;
    return spent_us_ < BUDGET_US && tree().clock().us() >= rest_until_us_;
}

bool FigureLoader::build_in_time(const Task& build) {
    if (!has_time()) return false;
    const auto& clock = tree().clock();
    const std::int64_t begun = clock.us();
    build();
    const std::int64_t now = clock.us(), spent = now - begun;
    spent_us_ += spent;
    // A build of 30 ms is followed by a rest of 60; one of 100 ms by 150, not 200.
    if (spent > BUDGET_US) rest_until_us_ = now + std::min(2 * spent, MOST_REST_US);
    return true;
}

void FigureLoader::build_some() {
    due_ = false;
    std::vector<std::pair<float, std::int32_t>> order;
    const Vec3 centre = world_.avatar() ? entities_.own.at() : world_.camera().position();
    for (auto entry = waits_.begin(); entry != waits_.end();) {
        const auto& [obj, wait] = *entry;
        if (!wait.actor) {
            entry = waits_.erase(entry);
            continue;
        }
        // Those with prio count as distance 0 and so come first; equals go by id.
        if (!wait.held && !wait.actor->crowd_hidden)
            order.emplace_back(wait.actor->prio ? 0 : glm::distance(centre, wait.actor->at()), obj);
        ++entry;
    }
    std::ranges::sort(order);
    for (const auto& [distance, obj] : order) {
        if (!has_time()) {
            due_ = true;
            return;
        }
        // extract takes the wish out before dress runs, and its node lives until the call ends, so
        // the reference stays good.
        if (is_ready(waits_[obj])) build_in_time([&] { dress(waits_.extract(obj).mapped()); });
    }
}

void FigureLoader::update(double) {
    service<HangWatch>().at(HangWatch::PHASE_MODEL_FILES);
    spent_us_ = 0;
    due_ |= files_.collect();
    if (due_ && has_time()) build_some();
}

// --- progress ---

void FigureLoader::set_fast(bool on) {
    fast_ = on;
    if (on) files_.begin_count();
}

// Held and hidden ones are left out, as they are not built until that changes and would keep the
// count above zero.
int FigureLoader::waiting() const {
    return static_cast<int>(files_.waiting() + std::ranges::count_if(waits_, [](const auto& entry) {
                                const Wait& wait = entry.second;
                                return !wait.held && wait.actor && !wait.actor->crowd_hidden;
                            }));
}

}  // namespace kv
