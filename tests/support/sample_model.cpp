/*
 * Builds an animated model as a binary glTF file in memory. `column` makes the vertices, `Arrays`
 * packs each list into one buffer and describes it, and `sample_model` joins these descriptions
 * with the nodes, skin and clips. All arrays must be added before the JSON is formatted, since it
 * takes over their indices, their descriptions and the size of the buffer.
 */
#include "support/sample_model.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <initializer_list>
#include <numbers>

namespace kv {
namespace {

// Collects arrays and describes them.
class Arrays {
public:
    // Adds one view and one accessor per call, so the returned index is good for both. `parts` is
    // how many numbers make one element: 6 floats as VEC3 count as 2.
    template <class T>
    int add(const std::vector<T>& values, const char* type, int component, int parts = 1) {
        const std::size_t at = data.size(), size = values.size() * sizeof(T);
        // Rounds the end up to a multiple of four, so that the next array starts aligned: 10 bytes
        // at 0 make the buffer 12 long.
        data.resize((at + size + 3) / 4 * 4);
        std::memcpy(&data[at], values.data(), size);
        const char* comma = count_ > 0 ? "," : "";
        views +=
            fmt::format(R"({}{{"buffer":0,"byteOffset":{},"byteLength":{}}})", comma, at, size);
        accessors +=
            fmt::format(R"({}{{"bufferView":{},"componentType":{},"count":{},"type":"{}"}})", comma,
                        count_, component, values.size() / static_cast<std::size_t>(parts), type);
        return count_++;
    }
    int floats(const std::vector<float>& values, const char* type, int parts) {
        return add(values, type, 5126, parts);
    }

    Bytes data;
    std::string views, accessors;

private:
    int count_ = 0;
};

struct Column {
    std::vector<float> positions, normals, weights;
    std::vector<std::uint8_t> joints;
    std::vector<std::uint16_t> indices;
};

// An open tube of `rows` + 1 rings. Each ring has 17 vertices for 16 sides, the last in the same
// place as the first. With 16 rows that makes 289 vertices, which 16-bit indices can number.
Column column(float radius, float from, float to, int rows) {
    constexpr int SIDES = 16;
    Column column;
    for (int row = 0; row <= rows; ++row)
        for (int side = 0; side <= SIDES; ++side) {
            const float turn = static_cast<float>(side) * 2 * std::numbers::pi_v<float> / SIDES;
            const float height =
                from + (to - from) * static_cast<float>(row) / static_cast<float>(rows);
            // The share of the upper bone: 0 up to a height of 0.75, 0.5 at 1, and 1 from 1.25 on.
            // The two weights of a vertex add up to 1.
            const float upper = std::clamp(height * 2 - 1.5f, 0.0f, 1.0f);
            const float x = std::cos(turn), z = -std::sin(turn);
            column.positions.insert(column.positions.end(), {x * radius, height, z * radius});
            column.normals.insert(column.normals.end(), {x, 0, z});
            // These count within the joints of the skin, not the nodes: 0 is "Bip01", 1 is "Bip01
            // Head".
            column.joints.insert(column.joints.end(), {0, 1, 0, 0});
            column.weights.insert(column.weights.end(), {1 - upper, upper, 0, 0});
            // The top ring and the last vertex of a ring have no neighbour beyond them to form a
            // quad with.
            if (row == rows || side == SIDES) continue;
            // In row 1, side 2 this gives a = 19, b = 20, c = 36 and d = 37, where c and d lie on
            // the ring above. Both triangles run counterclockwise as seen from outside.
            const auto a = static_cast<std::uint16_t>(row * (SIDES + 1) + side);
            const auto b = static_cast<std::uint16_t>(a + 1),
                       c = static_cast<std::uint16_t>(a + SIDES + 1);
            const auto d = static_cast<std::uint16_t>(c + 1);
            column.indices.insert(column.indices.end(), {a, b, c, b, d, c});
        }
    return column;
}

void append(Bytes& out, std::uint32_t number) {
    out.resize(out.size() + 4);
    store(&out[out.size() - 4], number);
}

}  // namespace

Bytes sample_model(const std::vector<std::pair<std::string, std::string>>& exchanged) {
    Arrays arrays;
    const auto mesh = [&](const Column& c, bool skinned) {
        const int positions = arrays.floats(c.positions, "VEC3", 3);
        const int normals = arrays.floats(c.normals, "VEC3", 3);
        std::string text = fmt::format(R"("POSITION":{},"NORMAL":{})", positions, normals);
        if (skinned) {
            const int joints = arrays.add(c.joints, "VEC4", 5121, 4);
            text += fmt::format(R"(,"JOINTS_0":{},"WEIGHTS_0":{})", joints,
                                arrays.floats(c.weights, "VEC4", 4));
        }
        return fmt::format(R"("attributes":{{{}}},"indices":{})", text,
                           arrays.add(c.indices, "SCALAR", 5123));
    };
    const std::string body = mesh(column(0.3f, 0, 2, 16), true);
    const std::string hat = mesh(column(0.4f, 0, 0.3f, 1), false);
    // One inverse bind matrix per joint, column by column. The second moves down by 1, which
    // undoes the height of the head bone.
    const int ties = arrays.floats({1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0,  0, 1,
                                    1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, -1, 0, 1},
                                   "MAT4", 16);
    // A quaternion holds the sine and cosine of half the angle, and for 45 degrees both are this
    // number.
    const float half = std::sqrt(0.5f);  // a quarter turn
    const int second = arrays.floats({0, 1}, "SCALAR", 1);
    const int left = arrays.floats({0, 0, 0, 1, 0, 0, half, half}, "VEC4", 4);
    const int short_time = arrays.floats({0, 0.5f}, "SCALAR", 1);
    const int forward = arrays.floats({0, 0, 0, 1, half, 0, 0, half}, "VEC4", 4);

    std::string json = fmt::format(
        R"({{"asset":{{"version":"2.0"}},"scene":0,"scenes":[{{"nodes":[0]}}],
"nodes":[{{"name":"Body","children":[1,3]}},
{{"name":"Bip01","children":[2]}},
{{"name":"Bip01 Head","translation":[0,1,0],"children":[4]}},
{{"name":"Coat","mesh":0,"skin":0}},
{{"name":"Hat","mesh":1,"translation":[0,1,0]}}],
"meshes":[{{"primitives":[{{{},"material":0}}]}},{{"primitives":[{{{},"material":1}}]}}],
"materials":[{{"name":"cloth","pbrMetallicRoughness":{{"baseColorFactor":[0.1,0.3,0.8,1],"metallicFactor":0}},"doubleSided":true}},
{{"name":"felt","pbrMetallicRoughness":{{"baseColorFactor":[0.8,0.2,0.1,1],"metallicFactor":0}},"doubleSided":true}}],
"skins":[{{"joints":[1,2],"inverseBindMatrices":{}}}],
"animations":[{},{}],
"buffers":[{{"byteLength":{}}}],"bufferViews":[{}],"accessors":[{}]}})",
        body, hat, ties,
        fmt::format(
            R"({{"name":"Nod","channels":[{{"sampler":0,"target":{{"node":2,"path":"rotation"}}}}],"samplers":[{{"input":{},"output":{}}}]}})",
            second, left),
        fmt::format(
            R"({{"name":"Bow","channels":[{{"sampler":0,"target":{{"node":2,"path":"rotation"}}}}],"samplers":[{{"input":{},"output":{}}}]}})",
            short_time, forward),
        arrays.data.size(), arrays.views, arrays.accessors);
    // Replaces the first occurrence only and passes over a text that is not found. It comes before
    // the padding and the lengths, so the sizes in the file still fit when the new text is longer
    // or shorter.
    for (const auto& [from, to] : exchanged)
        if (const auto at = json.find(from); at != json.npos) json.replace(at, from.size(), to);
    // A chunk's length must be a multiple of four, and JSON is padded with spaces. The binary data
    // was already padded by `add`.
    json.resize((json.size() + 3) / 4 * 4, ' ');

    Bytes file;
    const auto words = [&](std::initializer_list<std::size_t> numbers) {
        for (const std::size_t number : numbers) append(file, static_cast<std::uint32_t>(number));
    };
    // The 28 bytes are the seven words written here and below: three of the file header and two
    // ahead of each chunk.
    words({0x46546C67, 2, 28 + json.size() + arrays.data.size(), json.size(), 0x4E4F534A});
    file.insert(file.end(), json.begin(), json.end());
    words({arrays.data.size(), 0x004E4942});
    file.insert(file.end(), arrays.data.begin(), arrays.data.end());
    return file;
}

}  // namespace kv
