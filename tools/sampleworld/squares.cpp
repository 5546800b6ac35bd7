/*
 * Writes the map squares of a world, one folder per square, with heights, layer shares, actors,
 * surface and ambient data and a summary. write_squares makes the list of props once and lends it
 * to one task per square and one for the maps, while doors and footing are written on the calling
 * thread. Heights, cover, waters and props are measured from START, so start takes START off for
 * looking them up and it is added again to what goes into the files.
 */
#include "sampleworld/squares.h"

#include <future>

#include "engine/base/compress.h"
#include "engine/base/text.h"
#include "engine/files/image_codec.h"
#include "sampleworld/hearing.h"
#include "sampleworld/land.h"
#include "sampleworld/output.h"
#include "sampleworld/village.h"
#include "sampleworld/world_map.h"

namespace kv::sample {
namespace {

constexpr int CELLS = 256, SPLAT = 512;  // along the edge of a square
constexpr float LOW = -20, HIGH = 130;   // of heights that the files can hold, above the start
constexpr std::array LAYERS{"grass", "sand", "rock", "path"};

// Rounding in double drops the noise of a float: 0.1f comes out as 0.1, not as 0.10000000149.
Value number(float value) { return std::round(value * 1000.0) / 1000; }

Vec2 start(Square square) {
    const Vec3 corner = start_of(square) - START;
    return {corner.x, corner.z};
}

// Both edges count, so there are 257 * 257 points, row by row along x, and neighbouring squares
// repeat the heights on their common edge. Each takes two bytes, low byte first.
Bytes heights(Vec2 from) {
    Bytes file;
    for (int j = 0; j <= CELLS; ++j)
        for (int i = 0; i <= CELLS; ++i) {
            const float y = height(from + Vec2(i, j) * (SQUARE_EDGE / CELLS));
            // Clamped first, because the level has to fit 16 bits. Height 0 gives 20 / 150 * 65535
            // = 8738.
            const auto level = static_cast<std::uint16_t>(
                std::lround(glm::clamp((y - LOW) / (HIGH - LOW), 0.0f, 1.0f) * 65'535));
            file.push_back(static_cast<std::uint8_t>(level));
            file.push_back(static_cast<std::uint8_t>(level >> 8));
        }
    return file;
}

Image splat(Vec2 from) {
    Image picture(SPLAT, SPLAT);
    for (int j = 0; j < SPLAT; ++j)
        for (int i = 0; i < SPLAT; ++i) {
            // Divided by SPLAT - 1, so pixel 511 lies on the far edge, just where the next square
            // has its pixel 0.
            const Vec4 share = cover(from + Vec2(i, j) * (SQUARE_EDGE / (SPLAT - 1)));
            picture.set(i, j, {share.x, share.y, share.z, share.w});
        }
    return picture;
}

// As far as they reach into the square.
Value::List waters(Vec2 from) {
    Value::List list;
    for (const Water& water : WATERS) {
        const Vec2 least = glm::max(water.least, from),
                   most = glm::min(water.most, from + SQUARE_EDGE);
        // Water that misses the square or only touches its edge gives no box.
        if (least.x >= most.x || least.y >= most.y) continue;
        const Vec2 origin(START.x, START.z);
        list.push_back(
            water_box(least + origin, most + origin, water.top + START.y, LOW + START.y));
    }
    return list;
}

Value::List actors(Square square, const std::vector<Prop>& props) {
    Value::List list;
    for (const Prop& prop : props) {
        const Vec3 at = prop.at + START;
        // square_under names a single square, so a prop that reaches over an edge is still written
        // only once.
        if (square_under(at) != square) continue;
        Value::Map actor = standing_mesh(prop.mesh, at, prop.yaw, prop.scale);
        if (prop.opens) {
            const Vec3i place = scene_to_server(at);
            actor.set("mover", Value::List{place.x, place.y, place.z});
        }
        list.push_back(std::move(actor));
    }
    return list;
}

void write_square(const std::filesystem::path& folder, Square square,
                  const std::vector<Prop>& props) {
    const Vec2 from = start(square);
    write_file(folder / "heights.u16", heights(from));
    write_file(folder / "splat.png", encode_png(splat(from), 6));
    write_json(folder / "actors.json", actors(square, props));
    write_json(folder / "surface.json", footing(square));
    write_json(folder / "ambient.json", ambience(square, props));
    // low and high are the bounds used by heights, moved by START.y. A height comes back as low +
    // level / 65535 * (high - low), so both places must change together.
    Value::Map info{{"ground", Value::Map{{"cells", CELLS},
                                          {"low", number(LOW + START.y)},
                                          {"high", number(HIGH + START.y)}}},
                    {"layers", Value::List(LAYERS.begin(), LAYERS.end())},
                    {"grass", Value::List{1.0, 0.04, 0.0, 0.0}}};
    if (Value::List water = waters(from); !water.empty()) info.set("water", std::move(water));
    if (square == Square{16, 25}) info.set("weather", "rain");
    if (square == Square{18, 24}) info.set("weather", "snow");
    write_json(folder / "square.json", info);
}

// Each door's place, height and footprint in server coordinates.
void write_doors(const std::filesystem::path& folder) {
    const Vec3i at = scene_to_server(GATE.at + START);
    // In hundredths: a gate 4 wide has half = 200, and its footprint runs from -200 to 200 around
    // the middle.
    const int half = static_cast<int>(GATE.width * 50), top = static_cast<int>(GATE.height * 100);
    constexpr int THICK = 10;
    Value::List footprint;
    for (const auto& [x, y] :
         {std::pair{-half, -THICK}, {half, -THICK}, {half, THICK}, {-half, THICK}}) {
        footprint.push_back(at.x + x);
        footprint.push_back(at.y + y);
    }
    write_json(
        folder / "data/doors.json",
        Value::Map{{std::to_string(GATE.id), Value::List{at.x, at.y, at.z, at.z, at.z + top,
                                                         std::move(footprint), "north_gate"}}});
}

}  // namespace

Value::Map standing_mesh(const std::string& mesh, Vec3 at, float yaw, float scale) {
    Value::Map entry{{"mesh", mesh}, {"at", Value::List{number(at.x), number(at.y), number(at.z)}}};
    // Left out at 0, as scale is at 1, so a reader must take these as defaults.
    if (yaw != 0) entry.set("yaw", number(yaw));
    if (scale != 1) entry.set("scale", number(scale));
    return entry;
}

Value::Map water_box(Vec2 least, Vec2 most, float top, float bottom) {
    return {{"box", Value::List{number(least.x), number(least.y), number(most.x), number(most.y)}},
            {"top", number(top)},
            {"bottom", number(bottom)}};
}

void write_squares(const std::filesystem::path& folder) {
    const std::vector<Prop> all = props();
    // Declared after the props: futures of std::async wait when destroyed, so even when something
    // throws here, no task outlives the list it refers to.
    std::vector<std::future<void>> made;
    for (int y = 0; y < SQUARES; ++y)
        for (int x = 0; x < SQUARES; ++x) {
            const Square square{FIRST.x + x, FIRST.y + y};
            made.push_back(std::async(std::launch::async, write_square,
                                      folder / "maps" / square.name(), square, std::cref(all)));
        }
    made.push_back(std::async(std::launch::async, write_maps, folder, std::cref(all)));
    write_doors(folder);
    write_footing(folder);
    // get throws again what its task threw, so a failed square fails the whole call.
    for (auto& part : made) part.get();
}

}  // namespace kv::sample
