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
}

}  // namespace kv
