/*
 * Draws the minimap with the player at its centre. Each draw() reads the player's position, the
 * pictures and the marks afresh from the MapModel and paints from back to front: background,
 * world, zone, dots, heading, zone name and frames. All positions are in server units and are
 * scaled by one reach, the distance from the centre to the edge, so land and dots stay aligned.
 * Only the zone is remembered between draws.
 */
#include "hud/minimap_view.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "faces/coordinates.h"
#include "kit/palette.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {

MinimapView::MinimapView() {
    clips = true;
    set_min_size(Vec2(EDGE));
}

void MinimapView::draw(Canvas& canvas) {
    constexpr float WORLD_MIN_RADIUS = 6000, STRIP = 22, INSET = 5;
    canvas.rect(area(), {0.03f, 0.04f, 0.06f, 0.92f});
    auto& maps = service<MapModel>();
    const auto me = maps.own_position();
    // Without a position there is no centre to draw around, so only the background appears.
    if (!me) return;
    find_zone(*me);

    const TexturePtr near = zone_ ? maps.picture(*zone_) : nullptr,
                     far = maps.picture(maps.world());
    // While there is no zone picture, the view covers at least 6000 units: a radius of 1500 is
    // raised to 6000, one of 12000 stays.
    const float reach = near ? radius : std::max(radius, WORLD_MIN_RADIUS);
    if (far) draw_land(canvas, maps.world(), far, *me, reach);
    // Painted over the world, which remains visible where the zone's land ends.
    if (near) draw_land(canvas, *zone_, near, *me, reach);

    for (const auto& [pos, colour, size] : dots()) {
        // With a reach of 3000, a point 1500 units away lands halfway between the centre and the
        // edge.
        const Vec2 at = area().centre() + (pos - Vec2(*me)) * (EDGE / 2 / reach);
        // Dots beyond the reach are pulled back to just inside the border, where they still show
        // roughly which way to go.
        const Vec2 inside = area().shrunk(INSET).nearest(at);
        canvas.disc(inside, size + 1.5f, BLACK);
        canvas.disc(inside, size, colour);
    }
    draw_heading(canvas);

    const auto& i18n = service<I18n>();
    const std::string name = zone_ ? i18n.t(zone_->name_in(i18n)) : "";
    if (!name.empty()) {
        constexpr float SIDE = 4;
        const TextStyle style{.size = 13, .colour = Colour::hex(0xf1dfb0), .outline = 3};
        canvas.rect({{0, 0}, {EDGE, STRIP}}, BLACK.with_alpha(0.55f));
        canvas.text({SIDE, 16}, name, style, EDGE - 2 * SIDE, Align::centre);
    }
    canvas.frame(area(), BLACK.with_alpha(0.9f), 3);
    canvas.frame(area().shrunk(2), GOLD.with_alpha(0.85f), 2);
    // The letter moves down from 17 to 37 when the name strip, 22 high, takes the top.
    canvas.text({7, name.empty() ? 17 : 37}, "N",
                {.size = 14, .colour = Colour::hex(0xff5a4a), .outline = 4});
}

void MinimapView::find_zone(Vec3 me) {
    constexpr int LOOK_EVERY_MS = 1000;
    // draw() calls this at each redraw, but the search runs at most once a second. In between the
    // last answer holds, even if it was null.
    const std::int64_t now = tree().clock().ms();
    if (now < look_again_ms_) return;
    look_again_ms_ = now + LOOK_EVERY_MS;
    zone_ = service<MapModel>().find_zone(me);
}

// Beyond the edge of the picture the background shows.
void MinimapView::draw_land(Canvas& canvas, const MapSheet& sheet, const TexturePtr& picture,
                            Vec2 me, float reach) {
    // Only the part of the view that lies on the sheet is drawn. With the player at x 500, a reach
    // of 1000 and land starting at 0, the view spans -500 to 1500, so the picture begins a quarter
    // of the way across.
    const Rect around{me - reach, Vec2(reach * 2)}, land = around.common(sheet.land);
    if (land.empty()) return;
    // Two scales are needed: picture pixels per unit of land to cut out the source, and view units
    // per unit of land to place it.
    const Vec2 pixels = picture->size() / sheet.land.size, units = size() / around.size;
    canvas.texture_part(picture, {(land.at - sheet.land.at) * pixels, land.size * pixels},
                        {(land.at - around.at) * units, land.size * units},
                        WHITE.with_alpha(0.95f));
}

std::vector<MinimapView::Dot> MinimapView::dots() const {
    const auto& maps = service<MapModel>();
    const Entities& entities = service<World>().entities;
    std::vector<Dot> dots;
    // Later dots cover earlier ones, so the player's own marks end up on top.
    for (const MapMark& member : maps.party_points())
        dots.push_back({member.pos, Colour::hex(0x5aa0ff), 4.5f});
    const auto* target = entities.objects().find(entities.targeting.target_id());
    // The target may be unknown here or have no body yet. Its position is in scene coordinates and
    // is converted to match the other dots.
    if (target && (*target)->body)
        dots.push_back({Vec2(Vec3(scene_to_server((*target)->at()))), Colour::hex(0xff4a3a), 4.5f});
    for (const MapMark& mark : maps.marks()) dots.push_back({mark.pos, GOLD, 5});
    return dots;
}

void MinimapView::draw_heading(Canvas& canvas) {
    const Node3D* me = service<World>().avatar();
    // Without an avatar the angle is -π/2, which gives the direction (0, -1), straight up, since y
    // grows downwards. A yaw of 0 points to the right.
    const float angle = me ? -me->yaw() : -std::numbers::pi_v<float> / 2;
    const Vec2 ahead{std::cos(angle), std::sin(angle)}, aside{-ahead.y, ahead.x};
    const auto arrow = [&](float tip, float tail, float notch, Colour colour) {
        const Vec2 centre = area().centre();
        const Vec2 corners[]{centre + ahead * tip, centre - ahead * tail + aside * tail,
                             centre - ahead * notch, centre - ahead * tail - aside * tail};
        canvas.polygon(corners, colour);
    };
    // The larger black arrow goes first, so that its rim stays visible around the coloured one.
    arrow(11, 7, 3, BLACK);
    arrow(9, 5.5f, 2, Colour::hex(0xffd36a));
}

}  // namespace kv
