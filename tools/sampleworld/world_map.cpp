/*
 * Draws maps of the sample world and writes them as PNG pictures with JSON files that say which
 * server coordinates each one covers. For each Region, write_map paints the land pixel by pixel,
 * lays simple signs for the props over it and returns the entry for the JSON. write_maps runs
 * these drawings in parallel and then collects the entries in a fixed order. map_points adds where
 * townsfolk and beasts are found, independently of the pictures.
 */
#include "sampleworld/world_map.h"

#include <fmt/format.h>

#include <algorithm>
#include <future>
#include <numbers>

#include "engine/files/image_codec.h"
#include "sampleworld/land.h"
#include "sampleworld/output.h"
#include "sampleworld/tables.h"
#include "sampleworld/townsfolk.h"
#include "sampleworld/village.h"
#include "sampleworld/wildlife.h"
#include "sampleworld/words.h"

namespace kv::sample {
namespace {

constexpr Colour GRASS = Colour::hex(0x9DB778), SAND = Colour::hex(0xE3D3A2),
                 ROCK = Colour::hex(0xA39A92), ROAD = Colour::hex(0xC9A877);
constexpr Colour SHALLOW = Colour::hex(0x8FBFC4), DEEP = Colour::hex(0x4E7F9B);

// The colour of one spot. step is the size of a pixel in scene units and serves as the distance to
// the neighbour that the slope is measured against.
Colour drawn(Vec2 place, float step) {
    const float y = height(place);
    // Ground that rises above the surface within a water's area is drawn as land. Below it the
    // colour deepens with depth: 3 units down is half way to DEEP, and from 6 on it stays DEEP.
    if (const Water* water = water_at(place); water && y < water->top)
        return SHALLOW.mixed(DEEP, std::min((water->top - y) / 6, 1.0f));
    // The shares weigh the four tones, so they have to add up to 1 for the colour to keep its
    // brightness.
    const Vec4 share = cover(place);
    Colour colour{0, 0, 0, 1};
    for (const auto& [part, tone] :
         {std::pair{share.x, GRASS}, {share.y, SAND}, {share.z, ROCK}, {share.w, ROAD}})
        colour = {colour.r + tone.r * part, colour.g + tone.g * part, colour.b + tone.b * part, 1};
    // Lit from the north-west, higher places lighter.
    const float lit =
        1 + glm::clamp((y - height(place - step)) / step * 0.35f, -0.3f, 0.16f) + y * 0.001f;
    return colour * Colour{lit, lit, lit, 1};
}

// The land from above, lit from the north-west.
Image draw_land(Vec2 from, Vec2 size, int width) {
    // Pixels are square, so the height of the picture follows from its width: the town's 84 units
    // over 896 pixels make 0.09375 units each, and 84 / 0.09375 gives 896 rows.
    const float step = size.x / static_cast<float>(width);
    Image map(width, static_cast<int>(size.y / step));
    // The added half samples the middle of each pixel instead of its corner.
    for (int y = 0; y < map.height(); ++y)
        for (int x = 0; x < width; ++x)
            map.set(x, y, drawn(from + (Vec2(x, y) + 0.5f) * step, step));
    return map;
}

// How things are drawn, by the beginning of their names: width and depth in scene units.
struct Sign {
    // Compared with the start of the prop's mesh name.
    const char* name;
    float width, depth;
    const char* colour;
    bool round = false;
};
// The first match wins, so a longer name has to stand before the shorter one that it begins with:
// after "house_", the entry "house_cottage" would never be reached. Round signs have equal width
// and depth, which makes them circles.
constexpr Sign SIGNS[]{{"house_cottage", 3, 2.4f, "c9a96a"},
                       {"house_fisher", 2.8f, 2.3f, "7f95a3"},
                       {"house_store", 4.5f, 3.1f, "7f95a3"},
                       {"house_", 3.6f, 2.9f, "c47a58"},
                       {"bell_tower", 2.4f, 2.4f, "66809a"},
                       {"lighthouse", 4, 4, "c47a58", true},
                       {"windmill", 3, 3, "d9c49a", true},
                       {"wall", 5, 0.9f, "8c867e"},
                       {"gatehouse", 5, 1.6f, "7a746c"},
                       {"pier", 2, 5, "a5835f"},
                       {"landing", 3.6f, 8.7f, "a5835f"},
                       {"quay", 5, 2.2f, "a7a298"},
                       {"sea_stairs", 1.6f, 5.4f, "a7a298"},  // half of it below the quay
                       {"bridge", 13.2f, 2.4f, "a7a298"},
                       {"stall", 1.9f, 1.4f, "d98a62"},
                       {"boat", 2.7f, 1, "8a6a4c"},
                       {"well", 1.3f, 1.3f, "7c8c96", true},
                       {"standing_stone", 1.4f, 1.4f, "6e6a66", true},
                       {"grove_pine", 5, 5, "4f7a58", true},
                       {"grove_", 5.4f, 5.4f, "6f9350", true},
                       {"tree_pine", 2, 2, "4f7a58", true},
                       {"tree_", 2.4f, 2.4f, "6f9350", true}};

// scale is in pixels per scene unit. Props are drawn in the order of the list, so later ones cover
// earlier ones.
void draw_props(Image& map, Vec2 from, float scale, const std::vector<Prop>& props) {
    std::string signs;
    for (const Prop& prop : props) {
        const auto sign = std::ranges::find_if(
            SIGNS, [&](const Sign& s) { return prop.mesh.starts_with(s.name); });
        const Vec2 at = (Vec2(prop.at.x, prop.at.z) - from) * scale;
        // A prop without a sign is left out, and so is one whose middle lies outside the picture,
        // even if its edge would reach in.
        if (sign == std::end(SIGNS) || at.x < 0 || at.y < 0 ||
            at.x > static_cast<float>(map.width()) || at.y > static_cast<float>(map.height()))
            continue;
        // On the town map, at 896 / 84 or about 10.67 pixels a unit, a cottage of scale 1 is 32
        // pixels wide, so half.x is 16.
        const Vec2 half = Vec2(sign->width, sign->depth) * (scale * prop.scale / 2);
        // The rectangle is laid around the origin, and SVG applies the rotation before the
        // translation written ahead of it, so the sign turns about its own middle. The second raw
        // string needs its own delimiter because its text contains a bracket followed by a quote,
        // which would end a plain one.
        signs += fmt::format(
            R"(<rect x="{:.1f}" y="{:.1f}" width="{:.1f}" height="{:.1f}" rx="{:.1f}")"
            R"svg( transform="translate({:.1f} {:.1f}) rotate({:.1f})" fill="#{}")svg"
            R"( stroke="#4a3c30" stroke-width="{:.2f}"/>)",
            -half.x, -half.y, half.x * 2, half.y * 2, sign->round ? half.x : 0, at.x, at.y,
            -prop.yaw * 180 / std::numbers::pi_v<float>, sign->colour, scale * 0.09f);
    }
    const auto drawing = draw_svg(
        fmt::format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="{}" height="{}">{}</svg>)",
                    map.width(), map.height(), signs),
        1);
    // If the drawing fails, the map keeps the bare land.
    if (drawing) map.blend(*drawing, drawing->area(), 0, 0);
}

// An area to draw, with from and size in scene units counted from START. The name is read only for
// regions that pass through zone in write_maps; WORLD does not, and its name holds null pointers.
struct Region {
    const char* file;
    Words name;
    Vec2 from, size;
    int width;  // of its picture
};
// It shows more than where players get to, so that their map is full wherever they are.
constexpr Region WORLD{"ui/map/worldmap.png", {}, {-770, -720}, {1400, 1100}, 1540};
// The order here is the order of the zones in the index and sets their ids. The last one reaches
// 60 units to each side of FORD.
constexpr Region PLACES[]{
    {"ui/map/loc/amber_shore.png", {"Янтарный берег", "Amber Shore"}, {-90, -110}, {220, 220}, 768},
    {"ui/map/loc/quiet_bowl.png", {"Тихая Чаша", "Quiet Bowl"}, {-230, -240}, {200, 200}, 640},
    {"ui/map/loc/northern_verge.png",
     {"Северный предел", "Northern Verge"},
     {-300, -616},
     {600, 400},
     768},
    {"ui/map/loc/heather_ford.png",
     {"Вересковый Брод", "Heather Ford"},
     FORD - 60.0f,
     {120, 120},
     640}};
constexpr Region TOWN{"ui/map/town/amber_harbour.png",
                      {"Янтарная Гавань", "Amber Harbour"},
                      {-36, -36},
                      {84, 84},
                      896};

// Writes the picture and tells what it shows.
Value::Map write_map(const std::filesystem::path& folder, const Region& region,
                     const std::vector<Prop>& props) {
    Image map = draw_land(region.from, region.size, region.width);
    draw_props(map, region.from, static_cast<float>(region.width) / region.size.x, props);
    write_file(folder / region.file, encode_png(map, 6));
    // The second coordinate of a flat place is z in the scene, where y is the height.
    const Vec3 corner = START + Vec3(region.from.x, 0, region.from.y);
    const Vec3i least = scene_to_server(corner),
                most = scene_to_server(corner + Vec3(region.size.x, 0, region.size.y));
    return {{"image", region.file}, {"w", map.width()}, {"h", map.height()}, {"x0", least.x},
            {"x1", most.x},         {"y0", least.y},    {"y1", most.y}};
}

}  // namespace

// Bosses are listed with their exact position, other beasts only by the cell they live in. Beasts
// that share a cell are not merged.
Value::Map map_points() {
    Value::List people, raids, levels;
    for (const Townsman& who : TOWNSFOLK) {
        const Vec3i at = home_of(who.npc);
        people.push_back(Value::List{at.x, at.y, who.npc, int{who.trade}});
    }
    // A beast at server x -120000 is 11072 past X0, which is -131072, and so falls into cell 2.
    // The division cuts towards zero, so the cells hold for places at or beyond X0 and Y0.
    constexpr int CELL = 4096, X0 = -32 * CELL, Y0 = 48 * CELL;  // server units
    for (const Wild& beast : WILDLIFE) {
        const Vec3i at = scene_to_server(START + Vec3(beast.at.x, 0, beast.at.y));
        if (beast.boss)
            raids.push_back(Value::List{at.x, at.y, beast.npc, beast.level});
        else
            levels.push_back(
                Value::List{(at.x - X0) / CELL, (at.y - Y0) / CELL, beast.level, beast.level});
    }
    return {{"npcs", std::move(people)},
            {"raids", std::move(raids)},
            {"levels", std::move(levels)},
            {"level_cell", CELL},
            {"x0", X0},
            {"y0", Y0}};
}

void write_maps(const std::filesystem::path& folder, const std::vector<Prop>& props) {
    const auto draw = [&](const Region& region) {
        // Folder and region are copied into the task, but props is only referred to and must stay
        // unchanged until it ends. Futures from std::async wait when destroyed, so no task
        // outlives this function, even if an exception leaves it early.
        return std::async(std::launch::async, write_map, folder, region, std::cref(props));
    };
    int id = 0;
    // Waits for the drawing, and rethrows here whatever it threw. Ids count up by call, so the
    // places get 1 to 4 and the town 5.
    const auto zone = [&](const Region& region, std::future<Value::Map> drawing) {
        Value::Map map = drawing.get();
        map.set("id", ++id);
        map.set("name", region.name.russian);
        map.set("name_en", region.name.english);
        return map;
    };
    // All drawings are started before the first result is awaited; waiting in between would make
    // them run one after another.
    auto world = draw(WORLD), village = draw(TOWN);
    std::vector<std::future<Value::Map>> drawings;
    for (const Region& place : PLACES) drawings.push_back(draw(place));

    Value::List places;
    // Collected in the order of PLACES, so ids do not depend on which drawing is done first.
    for (std::size_t i = 0; i < drawings.size(); ++i)
        places.push_back(zone(PLACES[i], std::move(drawings[i])));
    write_json(folder / "ui/map/worldmap.json", world.get());
    write_json(folder / "ui/map/loc/index.json", Value::Map{{"zones", std::move(places)}});
    write_json(folder / "ui/map/points.json", map_points());
    // A zone with a height goes before those around it that have none.
    Value::Map town = zone(TOWN, std::move(village));
    town.set("bottom", -6000);
    town.set("top", 2000);
    write_json(folder / "ui/map/town/index.json",
               Value::Map{{"zones", Value::List{std::move(town)}}});
}

}  // namespace kv::sample
