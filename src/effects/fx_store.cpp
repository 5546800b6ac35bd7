/*
 * Keeps effects by name and takes each from request to first use. prefetch_fx() queues new names,
 * a worker reads them, arrive() takes the results, and drain_prefetch() draws them once and marks
 * them ready, which is when fx_data() begins to hand them out. update() drives this each frame and
 * now and then drops what has lain idle. The state in entries_ ties the steps together.
 */
#include "effects/fx_store.h"

#include <algorithm>

#include "core/assets.h"
#include "core/device.h"
#include "core/frame_prof.h"
#include "core/hang_watch.h"
#include "core/tables.h"
#include "engine/base/tree.h"
#include "engine/render/shapes.h"
#include "engine/render/textures.h"
#include "engine/scene/first_draws.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/world3d.h"

namespace kv {
namespace {

constexpr double TRIM_PERIOD = 30;  // seconds
// Five minutes without use, or one when memory is low.
constexpr std::int64_t IDLE_MS = 300'000, IDLE_LOW_MS = 60'000;

}  // namespace

// reader_ is built on files_, so files_ has to stay declared before it.
FxStore::FxStore(const Assets& assets, Textures& textures)
    : files_(assets, textures),
      reader_(std::make_shared<EffectReader>(files_)),
      trim_in_(TRIM_PERIOD),
      draws_(make<FirstDraws>()) {
    join_group(GROUP);
    set_updating(true);
}

// --- asking ---

FxStore::EffectPtr FxStore::fx_data(const std::string& name) {
    const auto found = entries_.find(name);
    if (found == entries_.end()) {
        prefetch_fx({&name, 1}, Keep::while_used);
        return nullptr;
    }
    Entry& entry = found->second;
    // Asking counts as use and puts off the trimming, even while the effect is still being read.
    entry.used_ms = tree().clock().ms();
    return entry.state == Entry::ready ? entry.effect : nullptr;
}

void FxStore::when_read(const std::string& name, Task task) {
    Entry& entry = entries_[name];
    // A task for an effect that is ready already is dropped, so ask fx_data() first; that call
    // also queues an unknown name.
    if (entry.state != Entry::ready) entry.waiting.push_back(std::move(task));
}

void FxStore::prefetch_fx(std::span<const std::string> names, Keep keep) {
    for (const std::string& name : names) {
        if (name.empty()) continue;
        const auto [entry, is_new] = entries_.try_emplace(name);
        // Once sticky, an entry stays so, whatever later calls ask for. A known name is not queued
        // again.
        entry->second.sticky |= keep == Keep::always;
        if (is_new) queue_.push_back(name);
    }
    start_prefetch();
}

// --- reading ---

void FxStore::start_prefetch() {
    // One job runs at a time. Names that come meanwhile stay in queue_ until update() calls this
    // again.
    if (queue_.empty() || !job_.done()) return;
    job_ = service<Workers>().run(
        "tyv fx prefetch", Priority::normal,
        [this, self = id(), reader = reader_, names = std::exchange(queue_, {}),
         &schedule = tree().schedule()](StopFlag stop) {
            for (const std::string& name : names) {
                // A stop takes effect between two names, not in the middle of a read.
                if (stop.stopped()) return;
                // The worker leaves entries_ alone: the result is handed over through the
                // schedule, and arrive() stores it.
                schedule.defer(self,
                               [this, name, effect = reader->read(name)] { arrive(name, effect); });
            }
        });
}

void FxStore::arrive(const std::string& name, EffectPtr effect) {
    Entry& entry = entries_[name];
    entry.effect = std::move(effect);
    entry.state = Entry::arriving;
    arriving_.push_back(name);
}

void FxStore::update(double dt) {
    start_prefetch();
    drain_prefetch();
    trim_in_ -= dt;
    // trim_in_ keeps falling while something is waiting, so an overdue trim runs in the first
    // frame with nothing left to prepare.
    if (trim_in_ > 0 || waiting() > 0) return;
    trim_in_ = TRIM_PERIOD;
    service<HangWatch>().at(HangWatch::PHASE_FX_SWEEP);
    const FrameProf::Section timing(service<FrameProf>(), "fx trim");
    trim_cache(service<Device>().is_memory_low() ? IDLE_LOW_MS : IDLE_MS);
}

// At least one in each frame, and more while the time lasts.
void FxStore::drain_prefetch() {
    constexpr std::int64_t US = 3000, FAST_US = 40'000;
    if (base_warmed_ && arriving_.empty()) return;
    service<HangWatch>().at(HangWatch::PHASE_FX_PRELOAD);
    const FrameProf::Section timing(service<FrameProf>(), "fx warm");
    const auto& clock = tree().clock();
    const std::int64_t end = clock.us() + (fast_ ? FAST_US : US);
    // The reader's sample materials are drawn once, as soon as the world has a camera.
    if (!base_warmed_ && ancestor<World3D>()->camera()) {
        base_warmed_ = true;
        for (const MaterialPtr& material : reader_->samples())
            draws_.draw(MeshNode(shapes::quad()), material);
    }
    bool in_time = true;
    std::erase_if(arriving_, [&](const std::string& name) {
        Entry& entry = entries_[name];
        // An effect whose pictures are still missing stays in arriving_ for a later frame. One
        // that could not be read has none to wait for and becomes ready with a null effect.
        if (!in_time || (entry.effect && !entry.effect->has_pictures())) return false;
        entry.state = Entry::ready;
        entry.used_ms = clock.ms();
        if (entry.effect) {
            warm_fx(*entry.effect);
            // Deferred, so that no task runs in the middle of this sweep. Without an effect the
            // tasks are dropped.
            for (Task& task : entry.waiting) defer(std::move(task));
        }
        entry.waiting.clear();
        in_time = clock.us() < end;
        return true;
    });
}

void FxStore::warm_fx(const EffectData& effect) {
    // Each emitter needs at least one mesh here; further ones are not drawn ahead.
    for (const EmitterData& emitter : effect.emitters)
        draws_.draw(MeshNode(emitter.meshes.front()), emitter.material);
}

// --- forgetting ---

int FxStore::trim_cache(std::int64_t idle_ms, const Names* only) {
    const std::int64_t now = tree().clock().ms();
    return static_cast<int>(std::erase_if(entries_, [&](const auto& item) {
        const Entry& entry = item.second;
        // A use count of 1 means that only this entry holds the effect, so nothing that plays
        // loses its data. Names without an effect are kept, which spares reading them again.
        return entry.state == Entry::ready && entry.effect && !entry.sticky &&
               entry.effect.use_count() == 1 && now - entry.used_ms >= idle_ms &&
               (!only || only->contains(item.first));
    }));
}

// --- for the one-time warm-up ---

std::vector<std::string> FxStore::all_fx_names() const {
    const auto index = service<Tables>().whole("world:/effects/index.json");
    std::vector<std::string> names;
    Names known;
    const auto add = [&](const Value& name) {
        // insert() tells whether the name is new, so each is listed once, in the order of its
        // first mention.
        if (name.is_text() && !name.text().empty() && known.insert(name.text()).second)
            names.push_back(name.text());
    };
    for (const auto& [id, skill] : (*index)["skills"].map())
        for (const char* stage : {"cast", "chan", "shot", "exp"})
            for (const Value& action : skill[stage].list()) add(action["fx"]);
    for (const Value& name : (*index)["effects"].list()) add(name);
    for (const auto& [key, name] : (*index)["special"].map()) add(name);
    return names;
}

FxStore::Names FxStore::warm_batch(std::span<const std::string> names) {
    Names batch;
    // Names known before are left out, so that warm_trim() on this batch can't forget what others
    // have asked for.
    for (const std::string& name : names)
        if (!entries_.contains(name)) batch.insert(name);
    // Copied because a set is not contiguous and can't be passed as a span.
    prefetch_fx(std::vector(batch.begin(), batch.end()), Keep::while_used);
    return batch;
}

int FxStore::warmed() const { return draws_.count(); }

// --- for the loading screen ---

const char* FxStore::what() const { return "эффекты"; }  // untranslated

// Until they have been drawn, too.
int FxStore::waiting() const {
    return draws_.waiting() +
           static_cast<int>(std::ranges::count_if(
               entries_, [](const auto& item) { return item.second.state != Entry::ready; }));
}

void FxStore::set_fast(bool on) {
    fast_ = on;
    draws_.at_once = on ? FirstDraws::MANY : 1;
}

float FxStore::progress() const {
    if (entries_.empty()) return 1;
    // With 10 entries, 3 of them unready, and 2 draws to come it is 1 - 5 / 10 = 0.5. Draws can
    // outnumber entries, hence the lower bound.
    return std::max(0.0f, 1 - static_cast<float>(waiting()) / static_cast<float>(entries_.size()));
}

}  // namespace kv
