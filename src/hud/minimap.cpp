/*
 * Runs the small map in the corner: its visibility, place, zoom and the labels around it, while
 * MinimapView does the drawing. The constructor builds the controls and ready() connects them to
 * input, the network and the timers. A slow timer decides whether the box is shown and where, and
 * a faster one redraws it. The zoom is kept as a step in ZOOM_STEPS, goes through set_zoom() and
 * is saved only when a button changes it.
 */
#include "hud/minimap.h"

#include <algorithm>
#include <array>

#include "core/hang_watch.h"
#include "core/platform.h"
#include "engine/base/fill.h"
#include "engine/files/config_file.h"
#include "engine/ui/label.h"
#include "engine/ui/ui.h"
#include "faces/map.h"
#include "hud/hud_messages.h"
#include "hud/main_menu.h"
#include "hud/map_model.h"
#include "hud/minimap_view.h"
#include "kit/hud_element.h"
#include "kit/palette.h"
#include "kit/settings_ui.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "world/own_character.h"
#include "world/world.h"

namespace kv {

namespace {

constexpr auto PATH = "user:/minimap.cfg", SECTION = "minimap", ZOOM = "zoom";
constexpr std::array ZOOM_STEPS{1500.0f, 3000.0f, 6000.0f, 12000.0f};  // radius, in server units
constexpr float EDGE = MinimapView::EDGE;

struct ZoneKind {
    int kind;
    const char* name;
    Colour colour;
};
// Several kinds may share a name, as 8 and 9 do. A kind that is not listed here leaves the zone
// label empty.
constexpr ZoneKind ZONE_KINDS[]{
    {8, "Особая зона", Colour::hex(0xc8a0ff)},   {9, "Особая зона", Colour::hex(0xc8a0ff)},
    {11, "Осада", Colour::hex(0xffa040)},        {12, "Мирная зона", Colour::hex(0x6fb8ff)},
    {13, "Ночь фонарей", Colour::hex(0xc0c0c0)}, {14, "Боевая зона", Colour::hex(0xff6a5a)}};

}  // namespace

Minimap::Minimap() : box_(make<Control>()), view_(box_.make<MinimapView>()) {
    constexpr float BUTTON = 28, GAP = 4, INSIDE = 4, SPREAD = 30, BELOW = 3;
    // The model is made here and not in ready(), so that it exists by the time others ask for it
    // as a service. view_ is constructed even earlier, which works because it asks for the model
    // only while drawing.
    make<MapModel>();
    box_.set_min_size(Vec2(EDGE));
    box_.catches = Catch::stop;
    box_.set_visible(false);

    zone_ = &box_.make<Label>("", 14, TEXT);
    zone_->dock({0, 1}, Vec2(8, 4));
    zone_->set_min_size({124, 0});
    zone_->set_fits_content(false);
    fights_ = &box_.make<Label>("", 15, GOLD);
    fights_->set_align(Align::centre);
    fights_->set_anchors({0, 1, 1, 1});
    // The line reaches 30 units past both sides of the box and takes the strip from 3 to 23 units
    // below it.
    fights_->set_offsets({-SPREAD, BELOW, SPREAD, BELOW + 20});
    room_ = &fights_->make<Control>();
    room_->fill_parent();

    auto& buttons = box_.make<Column>(GAP);
    buttons.dock({1, 1}, Vec2(INSIDE));
    // A lower step means a smaller radius, so "+" subtracts one. The result may leave the range,
    // as set_zoom() clamps it.
    auto& closer = buttons.make<PushButton>(
        "+", [this] { set_zoom(zoom_ - 1), save_zoom(); }, Vec2(BUTTON), 18);
    // The touch area grows to the left and up here, and to the left and down for the other button,
    // so the two do not grow into each other.
    closer.hit_pad = {28, 16, 0, 0};
    auto& farther = buttons.make<PushButton>(
        "−", [this] { set_zoom(zoom_ + 1), save_zoom(); }, Vec2(BUTTON), 18);
    farther.hit_pad = {28, 0, 0, 16};
}

void Minimap::ready() {
    mark_hud(box_, {.id = "minimap", .title = "Миникарта"});
    mark_taken(*room_);
    box_.input.connect(*this, [this](PointerEvent& event) {
        // Lifting the finger outside the box does not count as a tap, nor does a cancelled touch.
        const bool tapped = event.kind == PointerEvent::Kind::up && !event.cancelled &&
                            event.presses() && box_.contains(event.local);
        if (!tapped) return;
        if (auto* map = module<Module>(*this, MapFace::MODULE)) map->toggle();
    });
    auto& own = service<OwnCharacter>();
    own.renewed.connect(*this, [this](const UserInfo&) { show_fights(); });
    // The signal tells only of later changes, so the present numbers are shown once by hand.
    show_fights();
    service<Net>().on(*this, &Minimap::take_zone);

    ConfigFile file;
    file.load(service<Files>(), PATH);
    // Without a stored value the step stays at its initial 1, a radius of 3000.
    set_zoom(file.get(SECTION, ZOOM).as_int(zoom_));
    ui().size_changed.connect(*this, &Minimap::place);
    every(0.5, [this] { refresh(); });
    every(0.1, [this] {
        service<HangWatch>().at(HangWatch::PHASE_MINIMAP);
        if (box_.visible()) view_.redraw();
    });
}

void Minimap::set_zoom(std::int64_t step) {
    // Clamped while still 64 bits wide, so a huge number from the file cannot overflow the int. A
    // step of 99 becomes 3, a radius of 12000, and -1 becomes 0.
    zoom_ = static_cast<int>(std::clamp<std::int64_t>(step, 0, ZOOM_STEPS.size() - 1));
    view_.radius = ZOOM_STEPS[static_cast<std::size_t>(zoom_)];
    view_.redraw();
}

void Minimap::save_zoom() {
    auto& files = service<Files>();
    ConfigFile file;
    // The file is loaded before the one value is set, so that other entries in it survive the
    // save.
    file.load(files, PATH);
    file.set(SECTION, ZOOM, zoom_);
    file.save_soon(files, PATH);
}

void Minimap::refresh() {
    box_.set_visible(service<SettingsUi>().value("minimap").as_bool() && service<World>().avatar());
    // The space of the line below is marked as taken only when the box has been moved from its
    // usual place.
    room_->set_visible(box_.overlay().shift != Vec2(0));
    if (box_.visible()) place();
}

// Beside the menu's buttons.
void Minimap::place() {
    constexpr float MENU = 96, GAP = 10, TOP = 30;
    const Rect safe = service<Platform>().safe_rect();
    // The menu can only push the map further left. With the safe area ending at 1920 the limit is
    // 1824; quick buttons that begin at 1700 lower it to 1700, and the box ends 10 units before
    // that.
    float right = safe.end().x - MENU;
    if (const auto* menu = module<MainMenu>(*this))
        right = std::min(right, menu->quick_buttons_left());
    box_.set_position({right - GAP - EDGE, safe.at.y + TOP});
}

void Minimap::show_fights() {
    const UserInfo& info = service<OwnCharacter>().info;
    fights_->set_text("PvP: %d  /  PK: %d", info.pvp, info.pk);
    fights_->set_colour(info.pk == 0 ? GOLD : Colour::hex(0xff7a6a));
}

void Minimap::take_zone(const CompassZone& zone) {
    // A message without a kind leaves the label as it was, whereas an unknown kind empties it.
    if (!zone.kind) return;
    const auto* kind = std::ranges::find(ZONE_KINDS, *zone.kind, &ZoneKind::kind);
    const bool known = kind != std::end(ZONE_KINDS);
    zone_->set_text(known ? kind->name : "");
    if (known) zone_->set_colour(kind->colour);
}

}  // namespace kv
