/*
 * Writes the files of one map square: its description, heights, layer weights, layer pictures, a
 * model and the actors. `sample_height` is the one source for the form of the ground. The height
 * samples, the weights and the places of the columns all come from it, so they agree with each
 * other.
 */
#include "support/sample_square.h"

#include <cmath>

#include "engine/files/image_codec.h"
#include "faces/coordinates.h"
#include "support/sample_model.h"

namespace kv {
namespace {

constexpr int CELLS = 64;
// The range that the samples are spread over, also written to the description. `sample_height`
// stays between -5 and 32 inside the square; a height outside the range would not fit into 16
// bits.
constexpr float LOW = -10, HIGH = 40;

Bytes layer(Colour colour) {
    Image image(64, 64);
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x)
            image.set(x, y, colour.darkened(static_cast<float>((x * 7 ^ y * 13) % 16) / 100));
    return encode_png(image, 1);
}

Bytes heights() {
    Bytes file;
    // One sample more than cells each way, as both edges count: 65 by 65 samples, 8450 bytes.
    for (int j = 0; j <= CELLS; ++j)
        for (int i = 0; i <= CELLS; ++i) {
            const float share =
                (sample_height(static_cast<float>(i) / CELLS, static_cast<float>(j) / CELLS) -
                 LOW) /
                (HIGH - LOW);
            // Height 0 is a share of 0.2 and becomes 13107. The low byte goes first.
            const auto sample = static_cast<std::uint16_t>(std::lround(share * 65'535));
            file.push_back(static_cast<std::uint8_t>(sample & 255));
            file.push_back(static_cast<std::uint8_t>(sample >> 8));
        }
    return file;
}

Bytes splat() {
    Image image(CELLS, CELLS);
    for (int y = 0; y < CELLS; ++y)
        for (int x = 0; x < CELLS; ++x) {
            const float height =
                sample_height(static_cast<float>(x) / CELLS, static_cast<float>(y) / CELLS);
            const float sand = std::clamp(2 - height, 0.0f, 1.0f);
            // Rock begins above height 20 and is full from 24 on, so 22 gives a half. Sand is full
            // up to 1 and gone from 2 on. Grass takes the rest, and the three add up to 1, in the
            // order of "layers" in the description.
            const float rock = std::clamp(height / 4 - 5, 0.0f, 1 - sand);
            image.set(x, y, {1 - sand - rock, sand, rock, 0});
        }
    return encode_png(image, 1);
}

}  // namespace

float sample_height(float x, float z) {
    const float away = std::hypot(x - 0.5f, z - 0.5f);
    return 30 * std::exp(-away * away * 22) - 4 + 5 * x + std::sin(x * 17) * std::cos(z * 13);
}

void write_sample_square(WorldFiles& files, Square square) {
    const std::string folder = "maps/" + square.name() + "/";
    const auto write = [&](const std::string& path, const Bytes& file) {
        files.write(path, text_of(file));
    };
    const Vec3 start = start_of(square);
    files.write(folder + "square.json",
                fmt::format(R"({{"ground": {{"cells": {}, "low": {}, "high": {}}},
                    "layers": ["grass", "sand", "rock"], "grass": [1], "weather": "rain",
                    "water": [{{"box": [{}, {}, {}, {}], "top": 0, "bottom": -20}}]}})",
                            CELLS, LOW, HIGH, start.x, start.z, start.x + SQUARE_EDGE,
                            start.z + SQUARE_EDGE));
    write(folder + "heights.u16", heights());
    write(folder + "splat.png", splat());
    write("maps/layers/grass.png", layer(Colour::hex(0x6f9a45)));
    write("maps/layers/sand.png", layer(Colour::hex(0xd8c08a)));
    write("maps/layers/rock.png", layer(Colour::hex(0x8a8580)));
    write("staticmeshes/column.glb", sample_model());

    std::string actors;
    // Ten columns to a row, six rows: number 23 stands at the shares 0.42 and 0.42. The height is
    // asked by share, the place is in world units.
    for (int i = 0; i < 60; ++i) {
        const float x = 0.3f + 0.04f * static_cast<float>(i % 10),
                    z = 0.3f + 0.06f * static_cast<float>(i / 10);
        actors += fmt::format(R"({{"mesh": "column", "at": [{}, {}, {}], "yaw": {}}},)",
                              start.x + x * SQUARE_EDGE, sample_height(x, z),
                              start.z + z * SQUARE_EDGE, i);
    }
    // Each column's text ends with a comma, so the entry with the mover has to come last.
    files.write(folder + "actors.json",
                fmt::format(R"([{} {{"mesh": "column", "at": [{}, 50, {}], "mover": [3, 0, 4]}}])",
                            actors, start.x + 10, start.z + 10));
}

}  // namespace kv
