/*
 * Builds the figure services in the order of their members, as weapon_fx needs the reader and look
 * needs both, then offers three of them to the tree and ties the model store to the memory sweep
 * and the device report.
 */
#include "figures/figures.h"

#include "core/core.h"
#include "engine/engine.h"

namespace kv {

Figures::Figures(Core& core, Engine& engine)
    : reader(core.assets, engine.graphics.textures),
      weapon_fx(reader, core.tables, engine),
      look(core.config, reader, core.tables, core.device, weapon_fx, engine),
      cloths(core.config, engine.tree) {
    engine.tree.provide(weapon_fx);
    engine.tree.provide(look);
    engine.tree.provide(cloths);
    core.memory.sweep.connect(look, [this](MemoryWatch::Sweep& sweep) {
        sweep.models += look.trim(sweep.IDLE_MS, sweep.BUDGET_US, sweep.MIN_AGE_MS);
    });
    core.report.counting.connect(look, [this](DeviceReport::World& world) {
        world.cached_models += static_cast<int>(look.model_count());
        world.freed_models += look.trimmed_total;
    });
}

}  // namespace kv
