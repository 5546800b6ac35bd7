/*
 * Builds the menu button, the quick buttons beside it and the menu panel, and opens whatever they
 * name. A press on any of them leads by its id to open_window(), which runs an action of the menu
 * itself or asks UiRoot for the window. offers() decides both what is shown and what may be
 * opened, so the two agree. Changes of the screen size, of the known buttons and of the settings
 * lead to the quick buttons being built anew.
 */
#include "hud/main_menu.h"

#include <algorithm>
#include <set>

#include "core/platform.h"
#include "core/support.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "engine/ui/picture.h"
#include "engine/ui/ui.h"
#include "faces/chat.h"
#include "faces/shortcuts.h"
#include "hud/leaving.h"
#include "hud/menu_panel.h"
#include "hud/menu_tiles.h"
#include "hud/party_dialog.h"
#include "kit/hud_element.h"
#include "kit/keyboard_room.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"
#include "kit/settings_window.h"
#include "kit/ui_features.h"
#include "kit/ui_root.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

constexpr float SIDE = 72, GAP = 10;

// A square button with a picture and its name, or with the name alone.
void make_icon_button(Node& parent, std::string_view icon, std::string_view name, std::string part,
                      std::function<void()> when_pressed) {
    auto& button = parent.make<SlotButton>("", std::move(when_pressed));
    button.set_min_size(Vec2(SIDE));
    mark_hud(button, {.id = "menu", .part = std::move(part), .title = std::string(name)});
    auto& face = button.make<Control>();
    const TexturePtr texture = menu_icon(parent, icon);
    // The picture leaves 15 at the bottom for the name.
    if (texture) face.make<Picture>(texture).fill_parent({5, 3, 5, 15});
    auto& caption = face.make<Label>(std::string(name), texture ? 12.0f : 16.0f, GOLD);
    caption.set_align(Align::centre);
    caption.set_ellipsis(true);
    // Under a picture the name gets a strip 17 high at the lower edge; without one it fills the
    // whole button, in larger letters.
    caption.set_anchors({0, texture ? 1.0f : 0.0f, 1, 1});
    caption.set_offsets({0, texture ? -17.0f : 0.0f, 0, 0});
}

}  // namespace

// What the menu does itself.
struct MainMenu::Action {
    std::string_view id;
    void (MainMenu::*run)();
};

// Null means that the menu has no action of its own for the id, and open_window() turns to UiRoot
// instead.
const MainMenu::Action* MainMenu::find_action(const std::string& id) {
    static constexpr Action ALL[]{
        {"settings", &MainMenu::open_settings}, {"party", &MainMenu::open_party},
        {"sit", &MainMenu::sit_or_stand},       {"support", &MainMenu::ask_for_help},
        {"telegram", &MainMenu::open_telegram}, {"prof", &MainMenu::open_professions},
        {"restart", &MainMenu::restart},        {"exit", &MainMenu::leave}};
    const auto* found = std::ranges::find(ALL, id, &Action::id);
    return found == std::end(ALL) ? nullptr : found;
}

MainMenu::MainMenu() = default;

void MainMenu::ready() {
    // Comes first, as fill_quick_buttons() puts its buttons into the column and the row made here.
    build_column();
    panel_ = &make<MenuPanel>([this](const std::string& id) { return offers(id); });
    panel_->chosen.connect(*this, &MainMenu::open_window);
    settings_ = &make<SettingsWindow>();
    leaving_ = &make<Leaving>();
    ui().size_changed.connect(*this, [this] { refill_(); });
    service<UiRoot>().buttons_changed.connect(*this, [this] { refill_(); });
    // Has to be connected before scale_interface() below, which may set a value and wait to be
    // called again for it.
    service<SettingsUi>().value_changed.connect(*this, &MainMenu::follow_setting);
    fill_quick_buttons();
    scale_interface();
    make_keyboard_room();
}

void MainMenu::make_keyboard_room() {
    constexpr float MOST = 0.6f;  // of the screen
    make<KeyboardRoom>([this](const Control& field) {
        // The module around the field is what gets lifted above the keyboard. The chat sees to
        // that itself, so for it, as for a field outside any module, there is nothing to lift.
        auto* window = field.ancestor<Module>();
        const bool lifts_itself = dynamic_cast<ChatFace*>(window);
        return KeyboardRoom::Lifted{lifts_itself ? nullptr : window, MOST * ui().size().y};
    });
}

// --- the buttons in the corner ---

void MainMenu::build_column() {
    constexpr float RIGHT = 12, TOP = 16, BELOW_STATUS = 28;
    auto& area = make<Control>();
    service<Platform>().fit_safe(area);
    auto& column = area.make<Column>(GAP);
    column.dock({1, 0}, {RIGHT, TOP});
    mark_hud(column, {.id = "menu"});
    make_icon_button(column, "menu:menu", "Меню", "menu", [this] { toggle(); });
    first_ = &column.make<Column>(GAP);
    others_ = &area.make<Row>(GAP);
    // To the left of the first column: 12 + 72 + 10 = 94 from the right edge.
    others_->dock({1, 0}, {RIGHT + SIDE + GAP, BELOW_STATUS});
    mark_hud(*others_, {.id = "menu"});
}

void MainMenu::fill_quick_buttons() {
    constexpr int IN_FIRST = 4, IN_OTHERS = 5;
    constexpr float FIRST_TOP = 16, OTHERS_TOP = 28;
    // The last button needs no gap below it, hence the one added. On a screen 720 high the end is
    // 406: (406 - 16) / 82 gives 4 places in the first column, of which the menu button takes one,
    // and (406 - 28) / 82 gives 4 in the others.
    const float end = 0.55f * ui().size().y + GAP;  // below that one fights and walks
    const auto fitting = [&](float top) { return static_cast<int>((end - top) / (SIDE + GAP)); };
    first_->free_children();
    others_->free_children();
    std::set<std::string> shown{""};
    Column* column = first_;
    int room = std::clamp(fitting(FIRST_TOP) - 1, 1, IN_FIRST);
    for (const std::string& id : service<SettingsUi>().quick_list()) {
        // Checked before any room is counted, so an id that is not offered or comes twice leaves
        // no hole.
        if (!offers(id) || !shown.insert(id).second) continue;
        if (room-- == 0) {
            // Each further column goes in front of the earlier ones, so the buttons grow to the
            // left. The one taken off its room below is for the button about to be made: with 4
            // places, 3 remain.
            column = static_cast<Column*>(&others_->add(std::make_unique<Column>(GAP), 0));
            room = std::clamp(fitting(OTHERS_TOP), 1, IN_OTHERS) - 1;
        }
        const MenuTile* tile = find_menu_tile(id);
        make_icon_button(*column, tile ? tile->icon : "", SettingsUi::quick_title(id), "q_" + id,
                         [this, id] { open_window(id); });
    }
}

// Where the player has moved them does not count.
float MainMenu::quick_buttons_left() const {
    // The place of the row is relative to its area, so both are added to get an x of the screen.
    return others_->parent_control()->rect().at.x + others_->rect().at.x;
}

void MainMenu::follow_setting(const std::string& key) {
    if (key == "ui_scale") scale_interface();
    if (key.starts_with("quick")) refill_();
}

void MainMenu::scale_interface() {
    constexpr double AT_FIRST = 0.9;  // in the world there is more to show than before it
    auto& settings = service<SettingsUi>();
    // Setting the value leads back here through follow_setting(), and only that second call scales
    // anything.
    if (!settings.is_set("ui_scale")) return settings.set_value("ui_scale", AT_FIRST);
    ui().set_content_scale(static_cast<float>(settings.value("ui_scale").as_real()));
}

// --- the menu ---

bool MainMenu::is_open() const { return panel_->visible(); }
void MainMenu::close() { panel_->close(); }

void MainMenu::open() {
    // The settings and the menu are not open together: open_window() closes the menu in turn.
    settings_->close();
    panel_->open();
    raise_module(*this);
}

// A window switched off among the features is refused even if the menu or UiRoot knows it.
bool MainMenu::offers(const std::string& id) const {
    if (!service<UiFeatures>().window_on(id)) return false;
    return find_action(id) || service<UiRoot>().window(id);
}

void MainMenu::open_window(const std::string& id) {
    // Asked again here, since callers may bring any id, not only those of buttons on show.
    if (!offers(id)) return;
    close();
    if (const Action* action = find_action(id)) return (this->*action->run)();
    // Only for windows of UiRoot; the menu's own actions, opening the settings among them, have
    // returned above.
    settings_->close();
    service<UiRoot>().open_window(id);
}

// --- what it does itself ---

void MainMenu::open_settings() { settings_->open(); }
// The dialog gets a way to the game page of the settings, to be used after this call has returned.
void MainMenu::open_party() {
    open_party_dialog(*this, [this] { settings_->open(SettingsWindow::GAME); });
}
void MainMenu::restart() { leaving_->to_characters(); }
void MainMenu::leave() { leaving_->ask(); }

void MainMenu::sit_or_stand() { service<Net>().send(ActionUse{}); }
void MainMenu::open_telegram() { service<Net>().send(BypassRequest{"user_tg"}); }
void MainMenu::open_professions() { service<Net>().send(BypassRequest{"user_prof"}); }

void MainMenu::ask_for_help() {
    service<Support>().copy_report_and_open("", "обращение из игры");  // untranslated
    // The bar of shortcuts may not be there; the report is copied all the same, only without the
    // hint.
    if (auto* bar = module<ShortcutsFace>(*this)) bar->hint("Скопировано — вставьте в сообщение");
}

}  // namespace kv
