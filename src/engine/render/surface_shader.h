#pragma once

#include <glm/mat4x4.hpp>

#include "engine/render/shader.h"

// Puts the text of a Shader into a whole program, and tells what that reads.
namespace kv::surface_shader {

enum Location : std::uint8_t {
    // of a corner
    POSITION,
    NORMAL,
    COORDINATES,
    COLOUR,
    JOINTS,
    WEIGHTS,
    // of an instance
    ROW_X,
    ROW_Y,
    ROW_Z,
    TINT,
    CUSTOM,
    BONES,
};

enum Variant { SKINNED = 1, SHADOW = 2, SKY = 4, VARIANTS };  // a sky is neither of the others

inline constexpr int LIGHTS = 2, LAMPS = 4;
// Of a material: every card has 16 for surfaces, one is the sun's.
inline constexpr int MOST_TEXTURES = 15;

// What a whole view shares, as the programs read it.
struct ViewBlock {
    glm::mat4 projection;   // from the world, as seen from the eye, to the picture
    glm::mat4 sun;          // from the world to the map of its shadows, 0..1
    Vec4 eye;               // w: game seconds
    Vec4 ahead;             // w: 1 when there are shadows
    Vec4 ambient;           // w: metres ahead where the fog begins
    Vec4 fog;               // w: where it hides everything
    Vec4 to_light[LIGHTS];  // w of the second: how many lamps
    Vec4 light[LIGHTS];     // black without one; w of the first: a texel of the shadows in metres
    Vec4 lamp_at[LAMPS];    // w: how far it shines
    Vec4 lamp[LAMPS];
};

// The textures of the shader come first, then the map of the sun's shadows and the table of bones.
ProgramText program(const Shader& shader, int variant);  // `Variant`s joined

// Bytes of the block of parameters, laid out by the rules of std140.
struct Block {
    std::vector<int> offsets;  // of each parameter; for a texture, of its part of the page
    int size = 0;
};
Block block_of(const Shader& shader);

}  // namespace kv::surface_shader
