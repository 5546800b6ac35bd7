/*
 * Turns the land and its props into sound data, one square at a time. footing samples the ground
 * into a packed grid of numbers, and ambience lists sound sources, first from props and then from
 * a coarse walk over the open land. write_footing saves the table that gives the numbers of the
 * grid their names, so the grid, the table and the constants here have to agree.
 */
#include "sampleworld/hearing.h"

#include <array>
#include <glm/geometric.hpp>
#include <map>

#include "engine/base/compress.h"
#include "engine/base/crypto.h"
#include "sampleworld/land.h"
#include "sampleworld/output.h"

namespace kv::sample {
namespace {

// Positions in FOOTINGS, written out as numbers by footing and write_footing, so both lines have
// to change together.
constexpr int DIRT = 0, GRASS = 1, SAND = 2, STONE = 3, WOOD = 4;
constexpr std::array FOOTINGS{"dirt", "grass", "sand", "stone", "wood"};

// The first match wins, so a road over stone or sand counts as dirt. The fourth share of cover
// overrides even roads: stone within 10 of the middle of the land, dirt beyond.
int footing_at(Vec2 place) {
    const Vec4 share = cover(place);
    if (share.w > 0.5f) return glm::length(place) < 10 ? STONE : DIRT;
    if (nearest_road(place) < 1.4f) return DIRT;
    if (share.z > 0.5f) return STONE;
    return share.y > 0.5f ? SAND : GRASS;
}

// A source of sound, as the game's files list it. Radius in server units, volume up to 255.
struct Sound {
    const char* file;
    int radius, volume;
    // Goes out as a number from 0 to 3, so the order is part of the data.
    enum When : std::uint8_t { always, by_day, by_night, under_water } when = always;
    int chance = 0;  // in percent at each turn; 0: without a pause
};
const std::multimap<std::string, Sound> SOUNDS_OF_THINGS{
    {"pier", {"ambient/waves", 1800, 170}},
    {"lighthouse", {"ambient/wind", 2600, 150}},
    {"windmill", {"ambient/mill", 1400, 150}},
    {"bell_tower", {"ambient/bell", 6000, 190, Sound::always, 2}},
    {"campfire", {"ambient/fire", 900, 200}},
    {"house_inn", {"ambient/tavern", 900, 130, Sound::by_night}},
    {"stall_fruit", {"ambient/market", 1100, 120, Sound::by_day}},
    {"boat_blue", {"ambient/gulls", 3000, 150, Sound::by_day, 12}},
    {"boat_red", {"ambient/creak", 700, 120, Sound::always, 20}},
    {"reeds", {"ambient/frogs", 1200, 110, Sound::by_night, 15}},
    {"standing_stone", {"ambient/hum", 800, 110, Sound::by_night}},
};

}  // namespace

Value::Map footing(Square square) {
    constexpr int CELLS = 128, CELL = Square::SIZE / CELLS;
    const Vec3 corner = start_of(square);
    Bytes grid;
    for (int j = 0; j < CELLS; ++j)
        for (int i = 0; i < CELLS; ++i) {
            // Takes the middle of a cell, in the land's own coordinates without START. Cells run
            // along x first, so column 3 of row 2 is byte 2 * 128 + 3 = 259.
            const Vec3 at = corner - START + Vec3(i + 0.5f, 0, j + 0.5f) * (CELL * 0.01f);
            grid.push_back(static_cast<std::uint8_t>(footing_at({at.x, at.z})));
        }
    const Vec3i origin = scene_to_server(corner);
    return {{"terrain", Value::Map{{"w", CELLS},
                                   {"h", CELLS},
                                   {"x0", origin.x},
                                   {"y0", origin.y},
                                   {"sx", CELL},
                                   {"sy", CELL},
                                   {"grid", crypto::base64(compress(grid, Packing::gzip, 9))}}}};
}

Value::Map ambience(Square square, const std::vector<Prop>& props) {
    Value::List files, sources;
    std::map<std::string, int> known;
    const auto add = [&](const Sound& sound, Vec3 scene) {
        // A source goes to the one square it stands on, so neighbouring squares don't repeat it.
        if (square_under(scene) != square) return;
        // The size is read before the insertion, so the first file gets 0 and the next new one 1,
        // which is its position in files. A known file keeps its number.
        const auto [file, is_new] = known.try_emplace(sound.file, static_cast<int>(known.size()));
        if (is_new) files.push_back(sound.file);
        const Vec3i at = scene_to_server(scene);
        constexpr int USUAL_PITCH = 64;
        sources.push_back(Value::List{at.x, at.y, at.z, file->second, sound.radius, sound.volume,
                                      USUAL_PITCH, static_cast<int>(sound.when), sound.chance});
    };
    for (const Prop& prop : props) {
        const auto [first, last] = SOUNDS_OF_THINGS.equal_range(prop.mesh);
        for (auto sound = first; sound != last; ++sound) add(sound->second, prop.at + START);
    }
    // The open land has its own: the sea along the coast, birds in the woods, crickets at night.
    constexpr float APART = 41;
    const Vec3 corner = start_of(square);
    for (float z = APART / 2; z < SQUARE_EDGE; z += APART)
        for (float x = APART / 2; x < SQUARE_EDGE; x += APART) {
            const Vec3 scene = corner + Vec3(x, 0, z), place = scene - START;
            const Vec2 at(place.x, place.z);
            const float inland = coast(at), y = height(at);
            // One above the ground, or above the water where the ground lies under SEA.
            const Vec3 heard(scene.x, std::max(y, SEA) + START.y + 1, scene.z);
            if (std::abs(inland) < APART * 0.6f) add({"ambient/waves", 3600, 190}, heard);
            if (inland < -4)
                add({"ambient/deep", 3600, 190, Sound::under_water}, heard - Vec3(0, 3, 0));
            // At -10 from the coast there are waves and the deep; at 10 waves, birds and crickets;
            // at 30 the waves are gone, as they reach 0.6 * 41 = 24.6.
            if (inland < 0) continue;
            add({"ambient/birds", 2600, 130, Sound::by_day, 30}, heard);
            add({"ambient/crickets", 2600, 110, Sound::by_night}, heard);
            if (y > 30) add({"ambient/wind", 3600, 150}, heard);
        }
    return {{"sounds", std::move(files)}, {"o", std::move(sources)}};
}

void write_footing(const std::filesystem::path& folder) {
    Value::Map meshes;
    for (const char* stone :
         {"quay", "sea_stairs", "bridge", "wall", "gatehouse", "well", "standing_stone", "rock_1",
          "rock_2", "rock_3", "lighthouse", "bell_tower"})
        meshes.set(stone, STONE);
    // types names a number by its position. A mesh that isn't listed counts as wood, so a new
    // building of stone belongs in the list above.
    write_json(folder / "audio/surfaces.json",
               Value::Map{{"types", Value::List(FOOTINGS.begin(), FOOTINGS.end())},
                          {"meshes", std::move(meshes)},
                          {"mesh_default", WOOD},
                          {"bsp_default", STONE}});
}

}  // namespace kv::sample
