#pragma once

#include "engine/ui/style.h"

namespace kv {

// Calm dark panels with golden accents: makes every control usable without a skin.
void fill_default_theme(Theme& theme);

}  // namespace kv
