#pragma once

#include "figures/appearance.h"
#include "figures/cloths.h"
#include "figures/model_reader.h"
#include "figures/weapon_fx.h"

namespace kv {

struct Core;

// The services that build figures. They must outlive the nodes, as those of `Core`.
struct Figures {
    Figures(Core& core, Engine& engine);

    const ModelReader reader;
    WeaponFx weapon_fx;
    Appearance look;
    Cloths cloths;
};

}  // namespace kv
