/*
 * Draws surfaces and effects once ahead of play and keeps count of them for a loading display.
 * `needed` compares a key of graphics card, driver, quality and build with those already tried.
 * `start` notes that key, sets a time limit and launches `warm_up`, a coroutine that spreads the
 * work over many frames. Either the limit or the end of the coroutine sets `finished`, which
 * `progress` then shows as 1.
 */
#include "world/shader_warm.h"

#include <fmt/format.h>

#include <algorithm>
#include <set>

#include "core/config.h"
#include "core/hang_watch.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/engine.h"
#include "engine/files/config_file.h"
#include "engine/render/material.h"
#include "engine/render/shapes.h"
#include "engine/scene/first_draws.h"
#include "engine/scene/mesh_node.h"
#include "figures/figure_spells.h"
#include "figures/meshes.h"
#include "figures/state_signs.h"
#include "figures/weapon_fx.h"
#include "figures/weapon_glow.h"
#include "scenery/map_meshes.h"
#include "scenery/surfaces.h"
#include "world/world.h"

namespace kv {
namespace {

// Beside the stored programs: whoever clears those has them built again.
constexpr const char *PATH = "user:/shader_cache/shader_warm.cfg", *TRIED = "tried";

// A change in any one of these parts makes a new key and so asks for another warm-up. `needed` and
// `start` must both take it from here, or the stored key would never match.
std::string key_of(const Node& from) {
    const GpuFacts& gpu = from.service<Engine>().gpu->facts();
    const auto& config = from.service<Config>();
    return fmt::format("{}, {}, {}, {}", gpu.adapter, gpu.version, config.gfx_quality(),
                       config.build.version);
}

// What this run has prepared, where programs are not kept for the next one.
struct Prepared {
    std::string key;
};

// --- what there is to draw ---

// Whatever is in the world already, hidden or behind the player's back. The map has the same meshes
// in many places.
void draw_all_below(const Node& top, FirstDraws& draws, std::set<const Mesh*>& of_the_map) {
    // Goes through the whole subtree but does not look at `top` itself.
    for (const auto& child : top.children()) {
        if (const auto* mesh = dynamic_cast<const MeshNode*>(child.get())) draws.draw(*mesh);
        if (const auto* batch = dynamic_cast<const BatchNode*>(child.get()))
            draws.draw(MeshNode(batch->mesh()), batch->material());
        // Of each batch only the first form counts, and `insert` lets a mesh through only at its
        // first appearance.
        if (const auto* meshes = dynamic_cast<const MapMeshes*>(child.get()))
            for (const auto& batch : meshes->batches)
                if (const MeshPtr& mesh = batch.forms.front().mesh;
                    of_the_map.insert(mesh.get()).second)
                    draws.draw(MeshNode(mesh));
        draw_all_below(*child, draws, of_the_map);
    }
}

// What those who come later may look like.
std::vector<MaterialPtr> figure_looks() {
    // One white pixel is enough to have looks with a texture beside those without.
    const TexturePtr picture = Texture::make(Image(1, 1, WHITE));
    std::vector<MaterialPtr> looks{stone_material()};
    const auto add = [&](const StandardLook& look) {
        looks.push_back(std::make_shared<Material>(look));
    };
    // Four looks for each of the two cases, with the stone material nine in all.
    for (const TexturePtr& albedo : {TexturePtr(), picture}) {
        add({.textures = {albedo}});
        add({.textures = {albedo}, .roughness = 0.5f});
        add({.textures = {albedo}, .rules = {.cut_out = true}});
        add({.textures = {albedo}, .rules = {.blend = Blend::mix, .depth_write = false}});
    }
    return looks;
}

void draw_newcomers(const World& world, FirstDraws& draws) {
    const auto looks = figure_looks();
    // Each mesh of the player's figure is drawn with each of the looks. Without a figure this part
    // is left out, and only the boxes below are queued.
    if (world.avatar())
        each_mesh(*world.avatar(), [&](const MeshNode& worn) {
            for (const MaterialPtr& look : looks) draws.draw(worn, look);
        });
    auto others = world.service<WeaponFx>().samples();
    others.insert(others.end(), {WeaponGlow{}.material(), surfaces::water({})});
    for (const SignKind& sign : all_signs())
        if (sign.way == SignKind::lies) others.push_back(SignLook(sign).ring);
    // These materials have no mesh of their own at hand, so a box carries them.
    for (const MaterialPtr& other : others) draws.draw(MeshNode(shapes::box()), other);
}

}  // namespace

bool ShaderWarm::needed(const Node& from) {
    const std::string hook = from.service<Config>().hook("TYV_SHADER_WARM");
    // Any value set here decides alone: "0" turns the warm-up off, anything else forces it,
    // whatever has been stored.
    if (!hook.empty()) return hook != "0";
    auto& engine = from.service<Engine>();
    if (engine.gpu->facts().adapter.empty()) return false;  // nothing is drawn
    if (!engine.graphics.programs.keeps()) {
        // Without kept programs the note lives on the root of the tree, so it lasts as long as the
        // run. A change of quality within that run changes the key and asks again.
        const auto* prepared = engine.tree.root().extra<Prepared>();
        return !prepared || prepared->key != key_of(from);
    }
    ConfigFile known;
    known.load(engine.files, PATH);
    return !known.has(TRIED, key_of(from));
}

void ShaderWarm::start(World& world) {
    constexpr double MOST = 90, STEP = 1;  // seconds
    // Noted before the work begins, so that a warm-up that is broken off is not repeated at each
    // start.
    tree().root().set_extra(Prepared{key_of(*this)});
    if (auto& engine = service<Engine>(); engine.graphics.programs.keeps()) {
        ConfigFile known;
        known.load(engine.files, PATH);
        known.set(TRIED, key_of(*this), true);
        known.save_soon(engine.files, PATH);
    }

    const std::string hook = service<Config>().hook("TYV_SHADER_WARM_S");
    // Counts in ticks of one second, and a minimised window stops the count: nothing is drawn
    // then, so the work cannot move on either. With the usual 90, the ninetieth counted tick ends
    // the wait.
    every(STEP, [this, left = hook.empty() ? MOST : leading_real(hook)]() mutable {
        if (finished || service<Window>().minimised()) return;  // which draws nothing
        left -= STEP;
        if (left > 0) return;
        log::print("[shader warm] ПРЕДЕЛ ВРЕМЕНИ: {} из {}", done_, steps_);  // untranslated
        finished = true;
    });
    warm_up(world);
}

Flow ShaderWarm::warm_up(World& world) {
    constexpr std::size_t SLICE = 16;
    service<HangWatch>().at(HangWatch::PHASE_SHADER_WARM);
    const std::int64_t began_ms = tree().clock().ms();
    auto& draws = make<FirstDraws>();
    draws.at_once = FirstDraws::MANY;
    std::set<const Mesh*> of_the_map;
    // Both calls only queue, so the number waiting afterwards is the full number of surfaces.
    draw_all_below(world.scene, draws, of_the_map);
    draw_newcomers(world, draws);
    auto* effects = world.find_below<WarmedEffects>();
    // Without an effects node the list is empty, and the loop that dereferences `effects` is never
    // entered.
    const auto names = effects ? effects->all_fx_names() : std::vector<std::string>();
    const int before = effects ? effects->warmed() : 0;

    const int surfaces = draws.waiting();
    // 40 surfaces and 35 effects make 75 steps; surfaces count one by one, effects by the slice.
    steps_ = surfaces + static_cast<int>(names.size());
    // Each pass gives one frame away, then counts what has left the queue.
    for (; draws.waiting() > 0; done_ = surfaces - draws.waiting()) co_await frames(1);
    // 35 names go as 16, 16 and 3. Each batch must be idle before it is trimmed, and trimmed
    // before the next is read, so that the effects are never all held at once.
    for (std::span left(names); !left.empty();) {
        const auto slice = left.first(std::min(SLICE, left.size()));
        const auto batch = effects->warm_batch(slice);
        while (!effects->warm_idle()) co_await frames(1);
        effects->warm_trim(batch);
        done_ += static_cast<int>(slice.size());
        left = left.subspan(slice.size());
    }
    const int grown = effects ? effects->warmed() - before : 0;
    log::print("[shader warm] готово за {:.1f} с: видов поверхностей {}, эффектов {} с {} новыми",
               static_cast<double>(tree().clock().ms() - began_ms) / 1000, draws.count(),
               names.size(), grown);
    finished = true;
}

float ShaderWarm::progress() const {
    if (finished) return 1;
    // Zero steps would divide by zero, as before `warm_up` has counted. With all steps done but
    // `finished` not yet set, it stays at 0.99.
    return steps_ == 0 ? 0
                       : std::min(static_cast<float>(done_) / static_cast<float>(steps_), 0.99f);
}

}  // namespace kv
