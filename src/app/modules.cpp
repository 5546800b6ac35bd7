#include "app/modules.h"

#include "activities/duel_panel.h"
#include "activities/petition_window.h"
#include "effects/effects_module.h"
#include "hud/buffs.h"
#include "hud/character_window.h"
#include "hud/controls.h"
#include "hud/ground_items.h"
#include "hud/hud.h"
#include "hud/joystick.h"
#include "hud/loading.h"
#include "hud/main_menu.h"
#include "hud/map_window.h"
#include "hud/minimap.h"
#include "hud/quests_window.h"
#include "hud/screen_messages.h"
#include "hud/screen_settle.h"
#include "hud/status_strip.h"
#include "hud/target_panel.h"
#include "items/augment_window.h"
#include "items/enchant_window.h"
#include "items/inventory_window.h"
#include "pages/board_window.h"
#include "pages/npc_dialog.h"
#include "skills/actions_window.h"
#include "skills/shortcut_bar.h"
#include "skills/skill_learn_window.h"
#include "skills/skills_window.h"
#include "social/chat.h"
#include "social/friends_window.h"
#include "social/party.h"
#include "social/party_match.h"
#include "social/server_dialogs.h"
#include "social/siege_window.h"
#include "sound/audio_module.h"
#include "trade/exchange_window.h"
#include "trade/recipes_window.h"
#include "trade/shop_window.h"
#include "trade/trade_window.h"
#include "trade/warehouse_window.h"

namespace kv {

const Modules MODULES{
    {"03_screen_settle", make_module<ScreenSettle>},
    {"04_effects", make_module<EffectsModule>},
    {"05_loading", make_module<Loading>},
    {"10_hud", make_module<Hud>},
    {"11_target", make_module<TargetPanel>},
    {"12_buffs", make_module<Buffs>},
    {"13_status", make_module<StatusStrip>},
    {"14_screen_msg", make_module<ScreenMessages>},
    {"15_joystick", make_module<Joystick>},
    {"16_controls", make_module<Controls>},
    {"17_minimap", make_module<Minimap>},
    {"20_chat", make_module<Chat>},
    {"30_shortcuts", make_module<ShortcutBar>},
    {"31_skills", make_module<SkillsWindow>},
    {"40_inventory", make_module<InventoryWindow>},
    {"41_character", make_module<CharacterWindow>},
    {"46_ground_items", make_module<GroundItems>},
    {"50_npc_dialog", make_module<NpcDialog>},
    {"51_shop", make_module<ShopWindow>},
    {"52_board", make_module<BoardWindow>},
    {"60_party", make_module<Party>},
    {"61_trade", make_module<TradeWindow>},
    {"63_warehouse", make_module<WarehouseWindow>},
    {"64_dialogs", make_module<ServerDialogs>},
    {"66_friends", make_module<FriendsWindow>},
    {"68_recipes", make_module<RecipesWindow>},
    {"70_multisell", make_module<ExchangeWindow>},
    {"71_enchant", make_module<EnchantWindow>},
    {"72_quests", make_module<QuestsWindow>},
    {"73_map", make_module<MapWindow>},
    {"74_macros_actions", make_module<ActionsWindow>},
    {"77_siege", make_module<SiegeWindow>},
    {"79_skill_learn", make_module<SkillLearnWindow>},
    {"80_augment", make_module<AugmentWindow>},
    {"81_party_match", make_module<PartyMatch>},
    {"83_duel", make_module<DuelPanel>},
    {"86_petition", make_module<PetitionWindow>},
    {"90_menu", make_module<MainMenu>},
    {"95_audio", make_module<AudioModule>},
};

}  // namespace kv
