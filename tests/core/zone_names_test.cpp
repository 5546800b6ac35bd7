/*
 * Builds a small catalogue of zones and checks which name a point gets: that of its grid cell,
 * else that of a box around it, else its coordinates.
 */
#include "core/zone_names.h"

#include <gtest/gtest.h>

#include "engine/base/compress.h"
#include "engine/base/crypto.h"
#include "support/test_client.h"

namespace kv {
namespace {

TEST(ZoneNames, come_from_the_grid_then_from_boxes_then_from_the_coordinates) {
    Bytes grid(128 * 128, 1);
    // The last cell of tile 19_17 covers -256 to -1 on both axes. At x = -257 the point is in cell
    // 126, whose zone 1 has no name.
    grid[127 * 128 + 127] = 7;
    const auto packed = [](const Bytes& cells) {
        return crypto::base64(compress(cells, Packing::zlib, 9));
    };
    const Value catalogue = Value::Map{
        {"tiles", Value::Map{{"19_17", packed(grid)}, {"20_18", packed(Bytes(16383, 7))}}},
        {"names", Value::Map{{"19_17/7", Value::List{Value::List{-10, 10, "Порог"}}},
                             {"*/7", Value::List{Value::List{-99, 99, "Тень порога"}}}}},
        {"map_bounds",
         Value::Map{{"20_18", Value::List{Value::List{0, 0, 100, 50, 0, 9, "Двор"}}}}},
    };
    TestClient engine;
    engine.files.write_whole("user:/zones", bytes_of(to_text(catalogue, Notation::json)));
    ZoneNames zones(engine.core.tables, "user:/zones");
    // Height ranges include both ends, while a box stops before its far x and y: 99 is inside, 100
    // is not.
    struct {
        int x, y, z;
        const char* name;
    } const CASES[] = {
        {-1, -1, 10, "Порог"},
        {-256, -256, 11, "Тень порога"},
        {-1, -1, 100, "(-1, -1, 100)"},
        {-257, -1, 0, "(-257, -1, 0)"},
        {0, 0, 9, "Двор"},
        {99, 49, 0, "Двор"},
        {100, 0, 0, "(100, 0, 0)"},
        {0, 50, 0, "(0, 50, 0)"},
        {0, 0, 10, "(0, 0, 10)"},
        {-1, -1, -10, "Порог"},
    };
    for (const auto& [x, y, z, name] : CASES) EXPECT_EQ(zones.at(x, y, z), name);
}

}  // namespace
}  // namespace kv
