#include "effects/fx_store.h"

#include <algorithm>

#include "core/assets.h"
#include "core/device.h"
#include "core/frame_prof.h"
#include "core/hang_watch.h"
#include "engine/base/tree.h"
#include "engine/render/shapes.h"
#include "engine/render/textures.h"
#include "engine/scene/camera.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/world3d.h"

namespace kv {
namespace {

constexpr double TRIM_PERIOD = 30;  // seconds
constexpr std::int64_t IDLE_MS = 300'000, IDLE_LOW_MS = 60'000;

}  // namespace

FxStore::FxStore(const Assets& assets, Textures& textures)
    : files_(assets, textures), reader_(files_), trim_in_(TRIM_PERIOD) {
    join_group(GROUP);
    set_updating(true);
}

void FxStore::exit() {
    job_.stop();
    join_serving(job_, [this] { service<Textures>().serve_queue(); });
}

// --- asking ---

FxStore::EffectPtr FxStore::fx_data(const std::string& name) {
    const auto found = entries_.find(name);
    if (found == entries_.end()) {
        prefetch_fx({&name, 1}, Keep::while_used);
        return nullptr;
    }
    Entry& entry = found->second;
    entry.used_ms = tree().clock().ms();
    return entry.state == Entry::ready ? entry.effect : nullptr;
}

void FxStore::when_read(const std::string& name, Task task) {
    Entry& entry = entries_[name];
    if (entry.state != Entry::ready) entry.waiting.push_back(std::move(task));
}

void FxStore::prefetch_fx(std::span<const std::string> names, Keep keep) {
    for (const std::string& name : names) {
        if (name.empty()) continue;
        const auto [entry, is_new] = entries_.try_emplace(name);
        entry->second.sticky |= keep == Keep::always;
        if (is_new) queue_.push_back(name);
    }
    start_prefetch();
}

// --- reading ---

void FxStore::start_prefetch() {
    if (queue_.empty() || !job_.done()) return;
    job_ = service<Workers>().run(
        "tyv fx prefetch", Priority::normal,
        [this, names = std::exchange(queue_, {}), &schedule = tree().schedule()](StopFlag stop) {
            for (const std::string& name : names) {
                if (stop.stopped()) return;
                schedule.defer(*this,
                               [this, name, effect = reader_.read(name)] { arrive(name, effect); });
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
    std::erase_if(warming_, [](Warming& warming) {
        if (--warming.frames > 0) return false;
        if (warming.node) warming.node->free();
        return true;
    });
    start_prefetch();
    drain_prefetch();
    trim_in_ -= dt;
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
    if (!base_warmed_ && ancestor<World3D>()->camera()) {
        base_warmed_ = true;
        for (const MaterialPtr& material : reader_.samples()) warm_pair(shapes::quad(), material);
    }
    bool in_time = true;
    std::erase_if(arriving_, [&](const std::string& name) {
        Entry& entry = entries_[name];
        if (!in_time || (entry.effect && !entry.effect->has_pictures())) return false;
        entry.state = Entry::ready;
        entry.used_ms = clock.ms();
        if (entry.effect) {
            warm_fx(*entry.effect);
            for (Task& task : entry.waiting) defer(std::move(task));
        }
        entry.waiting.clear();
        in_time = clock.us() < end;
        return true;
    });
}

// --- drawing once ---

void FxStore::warm_fx(const EffectData& effect) {
    for (const EmitterData& emitter : effect.emitters) {
        const MeshPtr& mesh = emitter.meshes.front();
        if (emitter.material) {
            warm_pair(mesh, emitter.material);
            continue;
        }
        for (const auto& surface : mesh->surfaces()) warm_pair(mesh, surface.material);
    }
}

void FxStore::warm_pair(const MeshPtr& mesh, const MaterialPtr& material) {
    constexpr float SCALE = 0.001f, AHEAD = 1, REACH = 1;
    constexpr int FRAMES = 3;
    const Camera* camera = ancestor<World3D>()->camera();
    const int format = mesh->format_key(mesh->surfaces().front());
    if (!camera || !warmed_.emplace(material->shader(), format).second) return;
    const Vec3 at = camera->world_position() - camera->world_turn()[2] * AHEAD;
    auto& node = make<BatchNode>(mesh, material);
    node.instances = {Instance::at({Mat3(SCALE), at}, CLEAR)};
    node.set_box({at - REACH, at + REACH});
    node.set_sight({.shadow = ShadowMode::off});
    warming_.push_back({node, FRAMES});
}

// --- forgetting ---

int FxStore::trim_cache(std::int64_t idle_ms) {
    const std::int64_t now = tree().clock().ms();
    return static_cast<int>(std::erase_if(entries_, [&](const auto& item) {
        const Entry& entry = item.second;
        return entry.state == Entry::ready && entry.effect && !entry.sticky &&
               entry.effect.use_count() == 1 && now - entry.used_ms >= idle_ms;
    }));
}

// --- for the loading screen ---

const char* FxStore::what() const { return "эффекты"; }  // untranslated

int FxStore::waiting() const {
    return static_cast<int>(std::ranges::count_if(
        entries_, [](const auto& item) { return item.second.state != Entry::ready; }));
}

float FxStore::progress() const {
    if (entries_.empty()) return 1;
    return 1 - static_cast<float>(waiting()) / static_cast<float>(entries_.size());
}

}  // namespace kv
