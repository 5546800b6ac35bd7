#include "app/modules.h"

#include "activities/petition_window.h"
#include "effects/effects_module.h"
#include "hud/disconnect_dialog.h"
#include "hud/loading.h"

namespace kv {

const Modules MODULES{
    {"04_effects", make_module<EffectsModule>},
    {"05_loading", make_module<Loading>},
    {"86_petition", make_module<PetitionWindow>},
    {"99_disconnect", make_module<DisconnectDialog>},
};

}  // namespace kv
