/*
 * Shows one picture, the world or a zone, and lets fingers, wheel and pan move and zoom it. `show`
 * swaps the sheet and remembers views by image; changes to `view_` end in `keep_inside`, which
 * bounds the offset and asks for a redraw. `draw` paints the backdrop, the dimmed world beside a
 * zone, the picture and the layers, while `People` redraws on its own timer. `ready` must come
 * before a picture is drawn, since it makes `layers_`.
 */
#include "hud/map_view.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/palette.h"
#include "world/own_character.h"

namespace kv {

constexpr float ZOOM_MIN = 0.2f, ZOOM_MAX = 5;
constexpr Colour AROUND{0.5f, 0.52f, 0.56f};  // the world is dimmed beside a zone

// The player, who pulses, and the party: drawn many times a second above a map that rests.
class MapView::People : public Control {
public:
    explicit People(const MapView& map) : map_(map) { fill_parent(); }

    void ready() override {
        constexpr double FRAME = 1.0 / 15;  // seconds
        every(FRAME, [this] {
            if (shown()) redraw();
        });
    }

    void draw(Canvas& canvas) override {
        const auto& maps = service<MapModel>();
        const MapPlace place = map_.place();
        // A sheet without land has scale 0 and would put everybody at the picture's corner.
        if (!map_.picture_ || place.scale() <= 0) return;
        for (const auto& [pos, name] : maps.party_points()) {
            const Vec2 at = place.at(pos);
            canvas.disc(at, 9, BLACK.with_alpha(0.7f));
            canvas.disc(at, 7, Colour::hex(0x5aa0ff));
            canvas.text(at + Vec2(12, 6), name,
                        {.size = 17, .colour = Colour::hex(0x9cc4ff), .outline = 4});
        }
        if (const auto me = maps.own_position()) draw_me(canvas, place.at(*me));
    }

private:
    void draw_me(Canvas& canvas, Vec2 at) {
        constexpr double PERIOD = 0.5 * std::numbers::pi;  // seconds
        // The sine runs over four times the seconds, so a beat lasts about 1.57 s, while `pulse`
        // goes from 0 to 1 and the halo's radius from 16 to 22.
        const double turns = static_cast<double>(tree().clock().ms()) / 1000 / PERIOD;
        const double pulse = 0.5 + 0.5 * std::sin(turns * 2 * std::numbers::pi);
        canvas.disc(at, static_cast<float>(16 + 6 * pulse), {1, 0.3f, 0.2f, 0.25f});
        canvas.disc(at, 9, BLACK);
        canvas.disc(at, 7, {1, 0.35f, 0.25f});
        canvas.disc(at, 3, WHITE);
    }

    const MapView& map_;
};

MapView::MapView() : people_(make<People>(*this)) {
    clips = true;
    catches = Catch::stop;
}

void MapView::ready() {
    layers_.emplace(*this);
    service<MapModel>().marks_changed.connect(*this, [this] { redraw(); });
    resized.connect(*this, &MapView::keep_inside);
}

// --- what it shows ---

void MapView::show_world() {
    auto& maps = service<MapModel>();
    around_ = nullptr;
    show(maps.world(), maps.picture(maps.world()), true);
}

bool MapView::show_zone(const MapZone& zone) {
    TexturePtr picture = service<MapModel>().picture(zone);
    // What is on the screen stays until the zone's picture is there; false tells the caller to ask
    // again.
    if (!picture) return false;
    auto& maps = service<MapModel>();
    // `show` returns early for a zone already shown, so a world picture that comes later needs
    // this redraw.
    if (const bool comes = !std::exchange(around_, maps.picture(maps.world())); comes) redraw();
    show(zone, std::move(picture), false);
    return true;
}

void MapView::show(const MapSheet& sheet, TexturePtr picture, bool whole_world) {
    const bool other = sheet.image != sheet_.image;
    if (!other && picture == picture_ && sheet.land == sheet_.land) return;
    picture_ = std::move(picture);
    // Must come before `sheet_` is replaced, as the view belongs to the old image.
    if (other) left_[sheet_.image] = view_;
    sheet_ = sheet;
    if (!other) return keep_inside();  // it has just come, or stands for another zone, too
    whole_world_ = whole_world;
    const auto known = left_.find(sheet.image);
    fit_ = known == left_.end() && !whole_world;
    // Of a remembered view the zoom survives; `centre_on_player` then sets the offset anew. A
    // world not seen before starts with the default view instead of being fitted.
    view_ = known == left_.end() ? View{} : known->second;
    centre_on_player();
}

// --- where ---

void MapView::centre_on(Vec2 point) {
    // Solves offset + pixel * zoom = middle: in a room 800 wide, pixel 1000 at zoom 0.5 gives 400
    // - 500 = -100.
    view_.offset = size() / 2.0f - sheet_.to_pixel(point) * view_.zoom;
    keep_inside();
}

void MapView::centre_on_player() {
    // `fit_` stays set until a call finds both a picture and a room with height. A room of 800 by
    // 600 and a picture of 1600 by 1000 give 0.5 and 0.6, of which the smaller is taken.
    if (fit_ && picture_ && size().y > 0) {
        fit_ = false;
        const Vec2 zoom = size() / sheet_.pixels;
        view_.zoom = std::clamp(std::min(zoom.x, zoom.y), ZOOM_MIN, ZOOM_MAX);
    }
    const auto me = service<MapModel>().own_position();
    centre_on(me ? Vec2(*me) : sheet_.land.centre());
}

void MapView::zoom_at(Vec2 place, float factor) {
    const float zoom = std::clamp(view_.zoom * factor, ZOOM_MIN, ZOOM_MAX);
    // Holds the point under `place` still: with place 100, offset 20 and zoom going from 1 to 2,
    // the offset becomes 100 - 80 * 2 = -60, and pixel 80 is at 100 again. The ratio uses the
    // clamped zoom, so nothing drifts at the limits.
    view_.offset = place - (place - view_.offset) * (zoom / view_.zoom);
    view_.zoom = zoom;
    keep_inside();
}

// A zone fills the room or stands in its middle; the world always covers the middle.
void MapView::keep_inside() {
    redraw();
    people_.redraw();
    if (!picture_) return;
    const Vec2 room = size(), whole = sheet_.pixels * view_.zoom;
    for (const int axis : {0, 1}) {
        float& at = view_.offset[axis];
        // In a room of 800 a picture 1000 wide may start from -200 to 0 as a zone, and from -600
        // to 400 as the world. A zone 600 wide rests at 100.
        const float middle = room[axis] / 2, spare = room[axis] - whole[axis];
        if (whole_world_)
            at = std::clamp(at, middle - whole[axis], middle);
        else
            at = spare >= 0 ? spare / 2 : std::clamp(at, spare, 0.0f);
    }
}

// --- fingers ---

void MapView::on_pointer(PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    constexpr float WHEEL = 1.15f;
    event.taken = event.kind != Kind::hover;
    switch (event.kind) {
        case Kind::down:
            if (event.presses()) fingers_[event.pointer] = event.local;
            break;
        case Kind::up:
            fingers_.erase(event.pointer);
            break;
        case Kind::move:
            drag(event);
            break;
        case Kind::wheel:
            // As a power, equal turns forth and back cancel out unless a limit cuts in.
            zoom_at(event.local, std::pow(WHEEL, event.amount));
            break;
        case Kind::magnify:
            if (event.amount > 0) zoom_at(event.local, event.amount);
            break;
        case Kind::pan:
            view_.offset -= event.relative;
            keep_inside();
            break;
        case Kind::hover:
            break;
    }
}

// One finger moves the map, two zoom it about their middle.
void MapView::drag(const PointerEvent& event) {
    const auto finger = fingers_.find(event.pointer);
    if (finger == fingers_.end()) return;
    // Stored before the distances are taken, so `a` and `b` below hold the new place and `from`
    // the old one.
    const Vec2 from = std::exchange(finger->second, event.local);
    if (fingers_.size() == 1) {
        view_.offset += event.local - from;
        return keep_inside();
    }
    const auto& [first, a] = *fingers_.begin();
    const auto& [second, b] = *std::next(fingers_.begin());
    if (event.pointer != first && event.pointer != second) return;
    const float before = glm::distance(from, event.pointer == first ? b : a);
    const float now = glm::distance(a, b);
    // Fingers 100 apart that come to be 120 apart zoom by 1.2. Where they coincide there is no
    // usable ratio.
    if (before > 0 && now > 0) zoom_at((a + b) / 2.0f, now / before);
}

// --- drawing ---

void MapView::draw(Canvas& canvas) {
    canvas.rect(area(), {0.02f, 0.03f, 0.05f});
    if (!picture_) {
        const bool comes = service<MapModel>().is_loading(sheet_);
        canvas.text({20, 40},
                    service<I18n>().t(comes ? "Загрузка..." : "Нет картинки карты (assets/ui/map)"),
                    {.size = 20, .colour = DIM});
        return;
    }
    const MapPlace place = this->place();
    if (around_) {
        // The world's corners go through the zone's place, so both pictures share one scale. For a
        // zone from x 1000, 2000 wide on 500 pixels at zoom 1, a world from -7000 starts 2000
        // units left of the zone's corner.
        const Rect& land = service<MapModel>().world().land;
        const Vec2 corner = place.at(land.at);
        canvas.texture(around_, {corner, place.at(land.end()) - corner}, AROUND);
    }
    canvas.texture(picture_, {place.offset, sheet_.pixels * place.zoom});
    // The quest marks are asked for anew at each drawing; without a callback there are none.
    layers_->draw(canvas, size(), place,
                  {.shown = map_layers_shown(*this),
                   .whole_world = whole_world_,
                   .player_level = service<OwnCharacter>().info.level,
                   .quests = quest_marks ? quest_marks() : std::vector<QuestMark>{},
                   .marks = service<MapModel>().marks()});
}

}  // namespace kv
