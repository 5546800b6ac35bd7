#include "app/modules.h"

#include "activities/petition_window.h"

namespace kv {

const Modules MODULES{
    {"86_petition", make_module<PetitionWindow>},
};

}  // namespace kv
