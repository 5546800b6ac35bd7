/*
 * Puts the large map on screen and keeps it in step with the player. ready() builds the head, the
 * layer bar and the map once; the button handlers read view_ and list_panel_ only when they run,
 * so those can be created last. While the window is open, one timer looks up the player's zone and
 * a faster one calls refresh_view(), which chooses between the zone's sheet and the world's. Marks
 * are kept in the MapModel, where both show_mark() and the server's radar messages put them, and a
 * row of the list leads back to the map through show_mark().
 */
#include "hud/map_window.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/hang_watch.h"
#include "core/i18n.h"
#include "engine/ui/style.h"
#include "hud/map_model.h"
#include "hud/map_view.h"
#include "hud/quests_window.h"
#include "kit/palette.h"
#include "kit/steady_rows.h"
#include "kit/ui_style.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

struct LayerTab {
    const char* name;
    MapLayer layer;
};
constexpr LayerTab LAYERS[]{{"NPC", MapLayer::npcs},
                            {"Квесты", MapLayer::quests},
                            {"Рейды", MapLayer::raids},
                            {"Монстры", MapLayer::monsters}};

constexpr auto WORLD_TITLE = "Карта мира";

}  // namespace

MapWindow::MapWindow() : WindowModule(WORLD_TITLE, GameWindow::Size::screen) {}

void MapWindow::ready() {
    constexpr double FRAME = 1.0 / 15, LOOK_AROUND = 0.5;  // seconds
    maps_ = &service<MapModel>();
    build_head();
    build_layer_bar();
    build_map();
    register_window("map");
    service<Net>().on(*this, &MapWindow::take_radar);
    maps_->marks_changed.connect(*this, [this] { clear_->set_visible(!maps_->marks().empty()); });
    // The rows hold text that was translated when the list was filled, so a visible list is filled
    // anew. A hidden one can wait, as its button fills it before showing it.
    service<I18n>().changed.connect(*this, [this] {
        if (list_panel_->visible()) fill_list();
    });
    every(FRAME, [this] {
        if (!is_open()) return;
        service<HangWatch>().at(HangWatch::PHASE_MAP);
        refresh_view();
    });
    // The lookup runs twice a second against fifteen refreshes, so zone_ can lag behind the player
    // by up to half a second.
    every(LOOK_AROUND, [this] {
        if (is_open()) zone_ = maps_->find_zone(maps_->own_position());
    });
}

// --- building ---

void MapWindow::build_head() {
    auto& head = window.bar.head;
    place_ = &head.make<Label>("", 17, DIM);
    // Both view buttons share this group because refresh_view() only switches one of them on and
    // leaves it to the group to release the other.
    const auto which = std::make_shared<ButtonGroup>();
    const auto tab = [&](const char* name, bool zone) {
        auto& button = head.make<PushButton>(
            name, [this, zone] { choose_zone(zone); }, Vec2(128, 52));
        button.set_group(which);
        return &button;
    };
    by_zone_ = tab("Локация", true);
    by_world_ = tab("Мир", false);
    clear_ = &head.make<PushButton>(
        "Снять метки", [this] { maps_->clear_marks(); }, Vec2(170, 56), 18);
    clear_->set_visible(false);
    constexpr float STEP = 1.5f;
    head.make<PushButton>(
        "−", [this] { view_->zoom(1 / STEP); }, Vec2(64, 56), 26);
    head.make<PushButton>(
        "+", [this] { view_->zoom(STEP); }, Vec2(64, 56), 26);
    head.make<PushButton>(
        "Я", [this] { view_->centre_on_player(); }, Vec2(64, 56), 22);
}

void MapWindow::build_layer_bar() {
    auto& bar = window.body.make<Row>();
    for (const LayerTab& tab : LAYERS) {
        auto& button = bar.make<PushButton>(tab.name, Task(), Vec2(120, 48));
        button.set_toggle(true);
        button.set_on(map_layers_shown(*this)[tab.layer]);
        // Capturing tab by reference is fine here: it refers to an element of the static LAYERS
        // array, not to a variable of the loop.
        button.pressed.connect(*this, [this, &button, &tab] {
            map_layers_shown(*this)[tab.layer] = button.is_on();
            view_->redraw();
        });
    }
    expand(bar.make<Control>());
    list_button_ = &bar.make<PushButton>("Список", Task(), Vec2(130, 48));
    list_button_->set_toggle(true);
    list_button_->pressed.connect(*this, [this] {
        if (list_button_->is_on()) fill_list();
        list_panel_->set_visible(list_button_->is_on());
    });
}

void MapWindow::build_map() {
    constexpr float LIST_WIDTH = 430;
    auto& area = expand(window.body.make<Control>(), 1, 1);
    view_ = &area.make<MapView>();
    view_->fill_parent();
    // Without a quests window quest_marks stays an empty function, which is why fill_list() tests
    // it before calling.
    if (auto* quests = module<QuestsWindow>(*this)) {
        view_->quest_marks = [quests] { return quests->map_marks(); };
        quests->list_changed.connect(*view_, [this] {
            view_->redraw();
            if (list_panel_->visible()) fill_list();
        });
    }
    list_panel_ = &area.make<Panel>(UiStyle::panel(0.93f, 8, false));
    list_panel_->set_anchors({1, 0, 1, 1});
    list_panel_->set_offsets({-LIST_WIDTH, 0, 0, 0});
    list_panel_->set_visible(false);
    list_ = &list_panel_->make<List>();
}

// --- the list of quests and raids ---

struct MapWindow::Entry {
    // A heading or a remark uses only the text; a goal becomes a button and needs place and mark
    // as well.
    enum Kind : std::uint8_t { heading, remark, goal } kind;
    std::string text;
    Vec2 place{0, 0};
    std::string mark;  // at that place on the map
    // Compares every field, so a quest whose point has moved is a different entry even if its text
    // is the same.
    friend bool operator==(const Entry&, const Entry&) = default;
};

void MapWindow::fill_list() {
    std::vector<Entry> entries{{Entry::heading, "Квесты"}};
    const auto quests = view_->quest_marks ? view_->quest_marks() : std::vector<QuestMark>{};
    if (quests.empty()) entries.push_back({Entry::remark, "Нет взятых квестов с точкой на карте"});
    // With text "A" and target "B" the row reads "A  —  B", while the mark set on the map is just
    // "A".
    for (const QuestMark& quest : quests)
        entries.push_back({Entry::goal,
                           quest.target.empty() ? quest.text : quest.text + "  —  " + quest.target,
                           quest.pos, quest.text});
    entries.push_back({Entry::heading, "Рейд-боссы"});
    // Raids for which the game data has no name are left out; the heading above them stays even if
    // no row follows.
    for (const auto& raid : view_->points().raids)
        if (const std::string name = service<GameData>().npc_name(raid.id); !name.empty())
            entries.push_back({Entry::goal, service<I18n>().t("ур. %d", raid.level) + "  " + name,
                               raid.pos, name});
    change_rows(*list_, entries, [this](const Entry& entry) { add_entry(entry); });
}

void MapWindow::add_entry(const Entry& entry) {
    if (entry.kind == Entry::heading) return void(list_->rows.make<Label>(entry.text, 19, GOLD));
    if (entry.kind == Entry::remark) return void(list_->rows.make<Paragraph>(entry.text, 16, DIM));
    // Place and mark are copied into the handler, since the entry belongs to a vector that is gone
    // once fill_list() returns.
    auto& button = list_->rows.make<PushButton>(
        as_is(entry.text),
        [this, place = entry.place, mark = entry.mark] {
            list_button_->set_on(false);
            list_panel_->set_visible(false);
            show_mark(place, mark);
        },
        Vec2(0, 46), 17);
    button.set_text_align(Align::start);
    button.set_ellipsis(true);
}

// --- what it shows ---

void MapWindow::open() {
    WindowModule::open();
    prefers_zone_ = true;
    // Looked up at once, or the first refresh would use the zone from before the window was last
    // closed.
    zone_ = maps_->find_zone(maps_->own_position());
    refresh_view();
    defer([this] { view_->centre_on_player(); });  // once it has its size
}

// A mark at exactly the same position is not added twice. The order of the steps matters: open()
// prefers the zone again and queues a centring on the player, so switching to the world and
// queueing the centring on the place must both come after it. An open window is not opened again,
// which keeps the player's choice of view unless the place lies outside the zone.
void MapWindow::show_mark(Vec2 place, const std::string& text) {
    const auto is_there = [place](const MapMark& mark) { return mark.pos == place; };
    if (std::ranges::none_of(maps_->marks(), is_there)) maps_->add_mark({place, text});
    if (!is_open()) open();
    if (zone_ && !zone_->land.contains(place)) choose_zone(false);
    defer([this, place] { view_->centre_on(place); });
}

void MapWindow::choose_zone(bool zone) {
    prefers_zone_ = zone;
    refresh_view();
}

// Pictures come when they are ready, and the player walks on.
void MapWindow::refresh_view() {
    // show_zone() is reached only when a zone is known and wanted. If its picture is not there
    // yet, the world is shown while prefers_zone_ stays true, so a later refresh changes to the
    // zone by itself.
    const bool by_zone = zone_ && prefers_zone_ && view_->show_zone(*zone_);
    if (!by_zone) view_->show_world();
    window.bar.title.set_text(by_zone ? zone_->name_in(service<I18n>()) : WORLD_TITLE);
    by_zone_->set_visible(zone_ != nullptr);
    by_world_->set_visible(zone_ != nullptr);
    (by_zone ? by_zone_ : by_world_)->set_on(true);
    // The casts cut the fraction towards zero, so -120.7 is shown as -120; without a position the
    // label is empty.
    const auto me = maps_->own_position();
    place_->set_text(me ? fill("%d, %d", static_cast<int>(me->x), static_cast<int>(me->y)) : "");
    // In a narrow window the title needs the room.
    place_->set_visible(window.size().x > (clear_->visible() ? 1100 : 940));
}

void MapWindow::take_radar(const RadarControl& radar) {
    // This comes before the switch, so a message without a position changes nothing, whichever
    // action it carries.
    if (!radar.pos) return;
    const Vec2 place{Vec3(*radar.pos)};
    switch (radar.show) {
        case RadarControl::ADD:
            maps_->add_mark({place, service<I18n>().t("Метка")});
            break;
        case RadarControl::REMOVE:
            maps_->remove_marks(place);
            break;
        // Any value other than ADD and REMOVE clears all marks, and the position is then not used.
        default:
            maps_->clear_marks();
    }
}

}  // namespace kv
