/*
 * Puts the classes that make up the interface in the world into one constant, as a list of types
 * given to modules_of. The factory of the world scene in add_scenes passes this constant on. A new
 * module therefore needs two changes here, its header above and its name in the list; with the
 * header alone it compiles but is not among the modules that the scene is given.
 */
#include "app/modules.h"

#include "activities/duel_panel.h"
#include "activities/fishing.h"
#include "activities/henna_window.h"
#include "activities/manor_window.h"
#include "activities/olympiad_window.h"
#include "activities/pet_window.h"
#include "activities/petition_window.h"
#include "activities/records_window.h"
#include "activities/talents_window.h"
#include "auction/auction_window.h"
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
#include "items/synthesis_window.h"
#include "pages/board_window.h"
#include "pages/heroes_window.h"
#include "pages/npc_dialog.h"
#include "pages/tutorial.h"
#include "skills/actions_window.h"
#include "skills/auto_window.h"
#include "skills/macro_window.h"
#include "skills/shortcut_bar.h"
#include "skills/skill_learn_window.h"
#include "skills/skills_window.h"
#include "social/chat.h"
#include "social/clan_window.h"
#include "social/friends_window.h"
#include "social/mail_window.h"
#include "social/party.h"
#include "social/party_match.h"
#include "social/server_dialogs.h"
#include "social/siege_window.h"
#include "sound/audio_module.h"
#include "trade/exchange_window.h"
#include "trade/preview_window.h"
#include "trade/private_stores.h"
#include "trade/recipes_window.h"
#include "trade/shop_window.h"
#include "trade/store_editor.h"
#include "trade/store_visit.h"
#include "trade/trade_window.h"
#include "trade/warehouse_window.h"
#include "trade/workshop_window.h"

namespace kv {

// A const at namespace scope is private to its source file unless an earlier declaration says
// extern. The one in modules.h does, so that include has to stay, or scenes.cpp would find nothing
// to link with. The names are template arguments: a misspelt one fails to compile, and their order
// is the order in which modules_of receives them. The world's factory reads the constant when it
// makes a scene, which is after main has begun, so the list is ready by then.
const Modules MODULES =
    modules_of<ScreenSettle, EffectsModule, Loading, Hud, TargetPanel, Buffs, StatusStrip,
               ScreenMessages, Joystick, Controls, Minimap, Chat, ShortcutBar, SkillsWindow,
               AutoWindow, InventoryWindow, CharacterWindow, GroundItems, NpcDialog, ShopWindow,
               BoardWindow, HeroesWindow, Tutorial, Party, TradeWindow, PrivateStores, StoreEditor,
               StoreVisit, WorkshopWindow, WarehouseWindow, ServerDialogs, ClanWindow,
               FriendsWindow, PetWindow, RecipesWindow, OlympiadWindow, ExchangeWindow,
               EnchantWindow, QuestsWindow, MapWindow, ActionsWindow, MacroWindow, HennaWindow,
               SiegeWindow, Fishing, SkillLearnWindow, AugmentWindow, PartyMatch, ManorWindow,
               DuelPanel, RecordsWindow, PreviewWindow, PetitionWindow, SynthesisWindow,
               TalentsWindow, MailWindow, MainMenu, AuctionWindow, AudioModule>();

}  // namespace kv
