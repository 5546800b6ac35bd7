#include "app/modules.h"

#include "activities/petition_window.h"
#include "hud/disconnect_dialog.h"
#include "hud/loading.h"

namespace kv {

const Modules MODULES{
    {"05_loading", make_module<Loading>},
    {"86_petition", make_module<PetitionWindow>},
    {"99_disconnect", make_module<DisconnectDialog>},
};

}  // namespace kv
