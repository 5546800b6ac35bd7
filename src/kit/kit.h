#pragma once

#include "kit/body_masks.h"
#include "kit/crests.h"
#include "kit/hud_layout.h"
#include "kit/item_time.h"
#include "kit/lobby_ui.h"
#include "kit/menu_icons.h"
#include "kit/page_pictures.h"
#include "kit/settings_ui.h"
#include "kit/ui_features.h"
#include "kit/ui_royal.h"
#include "kit/ui_style.h"

namespace kv {

struct Core;

// The services of the interface. They must outlive the nodes, as those of `Core`.
struct Kit {
    Kit(Core& core, Engine& engine);

    SettingsUi settings;
    UiFeatures features;
    UiStyle style;
    UiRoyal royal;
    LobbyUi lobby;
    MenuIcons icons;
    PagePictures page_pictures;
    Crests crests;
    HudLayout hud;
    BodyMasks body_masks;
    ItemTime item_time;
};

}  // namespace kv
