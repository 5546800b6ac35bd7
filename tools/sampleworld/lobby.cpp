/*
 * Builds the scenery behind the character screens: one piece of ground that carries all stages,
 * the meshes that stand on it, and the water of a bay. Each Stage gives a spot and a camera in
 * server coordinates, which are turned into scene coordinates wherever they are used. ground_at()
 * is the common base: ground() samples it for the mesh, and actors() sets pieces and scattered
 * trees on the same heights. write_lobby() writes the three results into one folder.
 */
#include "sampleworld/lobby.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "engine/files/image_codec.h"
#include "engine/scene/mesh_parts.h"
#include "faces/coordinates.h"
#include "sampleworld/chance.h"
#include "sampleworld/glb.h"
#include "sampleworld/land.h"
#include "sampleworld/layers.h"
#include "sampleworld/output.h"
#include "sampleworld/squares.h"

namespace kv::sample {
namespace {

// Seen from the camera, which looks over the spot of a model: how far behind it, how far to the
// right, and how far it is turned away from the camera, in degrees.
struct Piece {
    const char* mesh;
    // A model left at turn 0 faces the camera, as actors() adds this to the direction towards it.
    float behind, right, turn = 0, scale = 1;
};
struct Stage {
    // The height of the spot sets the level of the ground around it. Of the camera only the
    // direction in plan is used here, so it must not stand straight above the spot.
    Vec3 spot, camera;  // server coordinates
    Colour ground;
    std::vector<Piece> pieces;
};

const Colour MEADOW = Colour::hex(0x8FAE62), PAVING = Colour::hex(0xB3A892),
             SHADE = Colour::hex(0x5E7A5C), EARTH = Colour::hex(0xA8875E),
             GRAVEL = Colour::hex(0xA39C94);

// The quay has to stay first, because actors() treats STAGES[0] specially. A spot must lie between
// FROM and TO, or its stage would stand beyond the ground. To read a piece: {"crate", 0.9f, 1.5f,
// 20} stands 0.9 beyond the spot and 1.5 to the right, turned by 20 degrees at its normal size.
const std::vector<Stage> STAGES{
    // where a character is chosen: the end of a quay at dusk
    {{-8620, 238312, -6688},
     {-8320, 238312, -6688},
     PAVING,
     {{"quay", 0.9f, -5, 0},
      {"quay", 0.9f, 0, 0},
      {"quay", 0.9f, 5, 0},
      {"crate", 0.9f, 1.5f, 20},
      {"barrel", 1.3f, 1.7f},
      {"crate", 1.2f, 2.3f, 50},
      {"boat_blue", 11, -2.6f, 60},
      {"boat_red", 9, 1.4f, 100},
      {"boat_blue", 16, 3.8f, 20},
      {"pier", 4.4f, -4.2f, 180},
      {"pier", 9.4f, -4.2f, 180},
      {"crate", 1.6f, -1.3f, 35},
      {"barrel", 1.9f, -1.0f},
      {"lamp", 8, -3.4f, -90},
      {"lighthouse", 41, -8, 0, 1.1f},
      {"windmill", 52, 10, 20},
      {"house_fisher", 39, 3.6f, 10},
      {"house_cottage", 41, 8, -10}}},
    // people: a village square
    {{-14560, 243950, -6400},
     {-14820, 243850, -6370},
     PAVING,
     {{"bench", 2.4f, -1.7f, 10},
      {"lamp", 3.2f, 1.6f},
      {"well", 6, -2.4f},
      {"stall_fruit", 7.5f, 3, -25},
      {"barrel", 5, 2.6f},
      {"house_inn", 13.5f, -3.8f, 8},
      {"house_tall", 14, 3.6f, -10},
      {"bell_tower", 20, 0.5f},
      {"house_merchant", 21, 7.5f, -15},
      {"house_cottage", 21, -8.5f, 15},
      {"tree_oak_1", 10, 7.6f},
      {"tree_oak_2", 9, -7.4f}}},
    // elves: a birch grove around old stones
    {{-8530, 246900, -6420},
     {-8750, 246990, -6400},
     MEADOW,
     {{"flowers_blue", 0.9f, -0.8f},
      {"flowers_gold", 1.4f, 0.9f},
      {"flowers_blue", 2.4f, 1.5f},
      {"flowers_gold", 2.8f, -1.3f},
      {"grass_tall", 1.1f, 0.75f, 0, 0.5f},
      {"grass_tall", 1.6f, -0.6f, 40, 0.6f},
      {"fern", 1.9f, -1.1f},
      {"fern", 1.8f, 1.5f, 70},
      {"grass_ripe", 2.4f, 0.4f},
      {"flowers_white", 3.4f, 0.5f},
      {"standing_stone", 9, 0, 180},
      {"standing_stone", 8.2f, -2.6f, 160},
      {"standing_stone", 8.2f, 2.6f, 200},
      {"tree_birch", 4.6f, -2.2f},
      {"tree_birch", 5.4f, 2.5f, 40},
      {"tree_birch", 7, -4.4f, 80},
      {"tree_amber", 10.5f, 4.4f},
      {"tree_birch", 12, -1.6f, 120},
      {"tree_birch", 13, 2, 10},
      {"tree_oak_2", 15, -6, 0, 1.3f},
      {"tree_amber", 17, 1},
      {"bush_2", 3.6f, 2},
      {"tree_birch", 16, 6, 60}}},
    // dark elves: deep woods
    {{-11050, 250150, -6420},
     {-11280, 250250, -6400},
     SHADE,
     {{"standing_stone", 3.2f, -1.5f, 150, 0.8f},
      {"standing_stone", 4, 1.8f, 210, 0.9f},
      {"rock_2", 5.4f, -3},
      {"rock_3", 8, 3.6f},
      {"tree_pine_1", 6, -1.4f, 0, 1.3f},
      {"tree_pine_1", 7, 1.6f, 40, 1.4f},
      {"tree_pine_2", 8, -3.8f, 0, 1.5f},
      {"tree_pine_1", 10, 0.2f, 80, 1.5f},
      {"tree_pine_1", 11, -5, 0, 1.6f},
      {"tree_pine_1", 12, 4.6f, 0, 1.5f},
      {"tree_pine_2", 14, -2, 0, 1.8f},
      {"tree_pine_1", 15, 2.4f, 0, 1.7f},
      {"fern", 1.0f, -0.7f, 0, 0.7f},
      {"fern", 1.3f, 0.8f, 50, 1.1f},
      {"fern", 2.6f, -1.2f, 90, 1.3f},
      {"log", 3.6f, 0.4f, 15},
      {"grass_tall", 1.8f, -0.2f},
      {"stump", 2.2f, 1.4f}}},
    // orcs: a camp among rocks
    {{-20330, 251350, -6030},
     {-20520, 251470, -6015},
     EARTH,
     {{"campfire", 2.6f, -1.1f},
      {"grass_ripe", 1.2f, 0.8f, 0, 0.7f},
      {"grass_ripe", 2.1f, 0.3f, 50, 0.8f},
      {"log", 3.3f, -0.2f, 80},
      {"stump", 2.4f, -2},
      {"tent", 6, 2.6f, -25},
      {"tent", 7.5f, -3.2f, 20},
      {"cart", 4.2f, 1.5f, 60},
      {"rock_3", 10, 0.8f, 0, 1.6f},
      {"rock_3", 12, -4.4f, 50, 2},
      {"rock_2", 9, 5.4f, 0, 1.5f},
      {"rock_3", 15, 4, 120, 2.4f},
      {"rock_1", 3.4f, 2.2f},
      {"hay", 8.8f, -6},
      {"tree_pine_2", 13, 8}}},
    // dwarves: a gate into the mountain
    {{-21720, 240250, -6320},
     {-21940, 240320, -6305},
     GRAVEL,
     {{"gatehouse", 14, 0, 0, 1.1f},
      {"gate_leaf", 14, 0, 0, 1.1f},
      {"wall", 14.2f, -5.4f},
      {"wall", 14.2f, 5.4f},
      {"rock_3", 20, -5, 0, 2.6f},
      {"rock_3", 18, 4.6f, 70, 2.9f},
      {"rock_3", 20, 0, 140, 3.4f},
      {"lamp", 5.6f, -1.9f, 90},
      {"lamp", 5.6f, 1.9f, -90},
      {"barrel", 3.6f, 2},
      {"cart", 4, -2.2f, 40},
      {"crate", 3.1f, 1.7f, 15},
      {"rock_1", 2.4f, -1.8f}}},
};

constexpr Vec2 FROM{-275, 2335}, TO{-30, 2575};  // of the ground, in the scene
constexpr Vec2 BAY{-114, 2383};                  // behind the quay
// Half the axes of the oval hollow in ground_at(), and also half the sides of the water box in
// write_lobby(); both move together when this changes.
constexpr Vec2 BAY_HALF{22, 17};
constexpr float WATER = -67.55f, STEP = 1.5f, FLAT = 6;

Vec2 flat(Vec3 point) { return {point.x, point.z}; }
Vec3 spot_of(const Stage& stage) { return server_to_scene(stage.spot); }

// Measured in plan, without heights. The reference points into STAGES, which must not be empty; if
// two spots are equally near, the earlier stage is taken.
const Stage& stage_near(Vec2 place) {
    return *std::ranges::min_element(
        STAGES, {}, [&](const Stage& stage) { return glm::distance(place, flat(spot_of(stage))); });
}
float nearest_stage(Vec2 place) { return glm::distance(place, flat(spot_of(stage_near(place)))); }

// What the ground looks like near by.
const char* surface_at(Vec2 place) {
    // Beyond this distance from the nearest spot everything is grown over, whatever the stage.
    constexpr float STREET = 8;
    // The colour of a stage also decides its surface: MEADOW and SHADE are grown, EARTH is bare.
    // Any other colour, such as PAVING, GRAVEL or a new one, counts as paved.
    const Colour ground = stage_near(place).ground;
    if (nearest_stage(place) > STREET || ground == MEADOW || ground == SHADE) return "grown";
    return ground == EARTH ? "bare" : "paved";
}

// Level around each spot, hills between them, and higher ones where the ground ends.
float ground_at(Vec2 place) {
    float sum = 0, weights = 0;
    for (const Stage& stage : STAGES) {
        const Vec3 spot = spot_of(stage);
        // A mean of the heights of all spots, weighted by nearness. Within FLAT of a spot the
        // distance is held at 0.05, which gives a weight of 8000, while a spot 16 away has 0.001:
        // so the ground there is as good as level. Without the lower bound the power would run to
        // infinity.
        const float weight =
            std::pow(std::max(glm::distance(place, flat(spot)) - FLAT, 0.05f), -3.0f);
        sum += (spot.y - 0.02f) * weight;
        weights += weight;
    }
    const Vec2 inside = glm::min(place - FROM, TO - place);
    // The rim starts to rise 32 before the border. Hills wait until 10 from the nearest spot and
    // are full at 24, so they leave the stages alone.
    const float edge = std::max(32 - std::min(inside.x, inside.y), 0.0f),
                away = glm::clamp((nearest_stage(place) - 10) / 14, 0.0f, 1.0f);
    const float land = sum / weights + away * (noise(place, 23, 31) * 5 - 1) +
                       edge * (0.35f + 0.5f * noise(place, 15, 32));
    // Below 1 inside the oval. Up to 0.94 the ground is the bed, 2.5 under the water, and it
    // climbs to the full height of the land at 1.14. Being last, this also overrules the level
    // ground around the quay.
    const float bay = glm::length((place - BAY) / BAY_HALF);
    return std::lerp(WATER - 2.5f, land, glm::clamp((bay - 0.94f) * 5, 0.0f, 1.0f));
}

Colour colour_at(Vec2 place, float y) {
    Colour colour = MEADOW.mixed(SHADE, noise(place, 19, 33) * 0.5f);
    // A stage has its full colour up to 4 from the spot and none from 12 on. Where two overlap,
    // the later one is mixed over the earlier.
    for (const Stage& stage : STAGES)
        colour = colour.mixed(
            stage.ground,
            glm::clamp(1.5f - glm::distance(place, flat(spot_of(stage))) / 8, 0.0f, 1.0f));
    // Sand covers all that lies lower than about 0.27 above the water and is gone at 0.6.
    return colour.mixed(Colour::hex(0xDFCB9C), glm::clamp((WATER + 0.6f - y) * 3, 0.0f, 1.0f));
}

Model ground() {
    MeshData mesh;
    std::map<std::string, std::vector<std::uint32_t>> surfaces;
    // Whole steps only: 245 units make 163 columns, which end half a unit before TO.x, and 240
    // units make 160 rows.
    const int columns = static_cast<int>((TO.x - FROM.x) / STEP),
              rows = static_cast<int>((TO.y - FROM.y) / STEP);
    for (int j = 0; j <= rows; ++j)
        for (int i = 0; i <= columns; ++i) {
            const Vec2 place = FROM + Vec2(i, j) * STEP;
            const float y = ground_at(place);
            mesh.positions.emplace_back(place.x, y, place.y);
            // The pictures are four units wide, so one copy covers four units of ground.
            mesh.coordinates.push_back(place / 4.0f);
            mesh.colours.push_back(colour_at(place, y).pixel());
            // There is one corner more than cells in each direction, so the last column and row
            // add corners but begin no cell.
            if (i == columns || j == rows) continue;
            // Corners lie row by row, 164 to a row: a is this one, b its eastern neighbour, and c
            // the one to the south. For i = 0 and j = 1 they are 164, 165 and 328.
            const auto a = static_cast<std::uint32_t>(j * (columns + 1) + i), b = a + 1,
                       c = a + static_cast<std::uint32_t>(columns) + 1;
            // The middle of the cell chooses the surface, so both its triangles get the same one.
            // They are wound a, c, b so that they face upwards.
            auto& list = surfaces[surface_at(place + STEP / 2)];
            list.insert(list.end(), {a, c, b, b, c, c + 1});
        }
    for (auto& [name, indices] : surfaces)
        mesh.surfaces.push_back({.indices = std::move(indices), .name = name});
    fill_normals(mesh);
    // The keys have to match the names that surface_at() returns. The pictures hold only light and
    // shade; the hue comes from the colours of the corners.
    return {.parts = {{"ground", std::move(mesh)}},
            .looks = {{"paved", {.picture = encode_png(cobbles(), 9)}},
                      {"grown", {.picture = encode_png(blades(), 9)}},
                      {"bare", {.picture = encode_png(speckles(), 9)}}}};
}

Value::List actors() {
    Value::List list;
    for (const Stage& stage : STAGES) {
        const Vec3 spot = spot_of(stage);
        // The way the camera looks, in plan and with length 1. With x eastwards and y standing for
        // south, a look to the north is (0, -1), and right becomes (1, 0), the east.
        const Vec2 behind = glm::normalize(flat(spot - server_to_scene(stage.camera))),
                   right(-behind.y, behind.x);
        const float to_camera = std::atan2(-behind.x, -behind.y);
        for (const Piece& piece : stage.pieces) {
            const Vec2 place = flat(spot) + behind * piece.behind + right * piece.right;
            const std::string_view mesh = piece.mesh;
            // Boats are asked for first: the red one lies 9 behind the first spot and would
            // otherwise count as paved. Quays, piers and whatever stands less than 10 behind that
            // spot take its height, since ground_at() may already dip into the bay there.
            const bool floats = mesh.starts_with("boat"),
                       paved = mesh == "quay" || mesh == "pier" ||
                               (&stage == &STAGES[0] && piece.behind < 10);
            const float y = floats  ? WATER - 0.12f
                            : paved ? spot.y - (mesh == "quay" ? 0.05f : 0)
                                    : ground_at(place);
            // The edge of the quay looks to the water.
            const float turn = mesh == "quay" || mesh == "pier" ? 180 : piece.turn;
            // The turns in the table are degrees, while to_camera is in radians.
            list.push_back(standing_mesh(piece.mesh, {place.x, y, place.y},
                                         to_camera + turn * std::numbers::pi_v<float> / 180,
                                         piece.scale));
        }
    }
    // Trees are strewn over a grid, at most one to a cell, each shifted within its cell so that no
    // rows show.
    constexpr float CELL = 4.4f, CLEARING = 17;
    for (float z = FROM.y; z < TO.y; z += CELL)
        for (float x = FROM.x; x < TO.x; x += CELL) {
            // Whole numbers that name the cell. The shifted arguments below make separate draws,
            // so that size, kind and place of a tree do not follow from one another.
            const auto a = static_cast<std::uint32_t>(x - FROM.x),
                       b = static_cast<std::uint32_t>(z - FROM.y);
            const Vec2 place = Vec2(x, z) + Vec2(chance(a, b), chance(b, a + 9)) * CELL;
            const float y = ground_at(place);
            // About four cells in ten keep their tree. None grows within 17 of a spot, where it
            // could hide the stage, nor in the bay or less than 0.5 above its water.
            if (chance(a + 3, b) > 0.42f || nearest_stage(place) < CLEARING || y < WATER + 0.5f)
                continue;
            // Pines stand together where the slow noise is high; elsewhere oaks and birches take
            // turns by chance.
            const char* tree = noise(place, 30, 34) > 0.52f ? "tree_pine_1"
                               : chance(a, b + 5) > 0.5f    ? "tree_oak_1"
                                                            : "tree_birch";
            list.push_back(standing_mesh(tree, {place.x, y, place.y}, chance(b, a) * 6,
                                         0.8f + 0.6f * chance(a + 1, b)));
        }
    return list;
}

}  // namespace

void write_lobby(const std::filesystem::path& folder) {
    const auto own = folder / "maps/lobby";
    write_file(own / "building.glb", write_glb(ground()), Form::packed);
    write_json(own / "actors.json", actors());
    // The box is a rectangle around the oval hollow. Its corners lie under the land, as far as
    // that rises above WATER, so only the bay shows water.
    write_json(own / "square.json",
               Value::Map{{"water", Value::List{water_box(BAY - BAY_HALF, BAY + BAY_HALF, WATER,
                                                          WATER - 10)}}});
}

}  // namespace kv::sample
