/*
 * Holds the GLSL that draws pictures, boxes and shapes without vertex attributes. The vertex
 * shader finds its quad and item from gl_VertexID, places the corner and passes the quad's
 * settings on as flat values; the fragment shader then clips and works out coverage and colour.
 * The kinds share these values with different meanings, so a change to one must be checked against
 * all branches on kind. The bit positions in a head, the 3 cells of a slot and the 4 of an item
 * are written out as numbers and must match head(), SLOT and ITEM.
 */
#include "engine/render/canvas_shader.h"

namespace kv::canvas_shader {
namespace {

// Cells lie in rows of 256, so cell 300 is texel (44, 1). Index 23 is corner 3 of slot 5, which
// starts at cell 15. Kind 0 puts its corners on one point and so covers no pixels. A picture with
// 4 texels in a unit, shown at 2 pixels in a unit, gets mipmap level 1. Boxes are enlarged to hold
// their soft edge and shadow: a shadow of 8 with offset (2, 3) needs 11 units on each side. The
// clip swaps its upper and lower ends because gl_FragCoord counts from the bottom.
constexpr const char* VERTEX = R"(
uniform usampler2D quads;
uniform usampler2D items;

layout(std140) uniform Screen {
    vec2 units;     // size of the screen
    float density;  // pixels in a unit
    float height;   // in pixels
};

flat out int kind;
flat out int lane;
flat out float premultiplied_texture;
flat out float covers;      // 0: adds light and hides nothing
flat out float level;       // of the texture's mipmaps
flat out vec4 colour;       // premultiplied, as all colours from here on
flat out vec4 clip;         // in pixels, from the bottom left corner of the screen
flat out vec4 size;         // box: half its size, soft edge, shadow; shape: half its width
flat out vec4 radius;
flat out vec4 border_width;
flat out vec4 border;
flat out vec4 shadow;
flat out vec2 shadow_offset;
flat out float pixel;       // in units of the item
out vec2 place;             // box: from its centre; shape: from the middle of its width
out vec2 coordinates;

uvec4 quad(int cell) { return texelFetch(quads, ivec2(cell & 255, cell >> 8), 0); }
vec4 item(int cell) { return uintBitsToFloat(texelFetch(items, ivec2(cell & 255, cell >> 8), 0)); }
vec4 halves(uvec2 v) { return vec4(unpackHalf2x16(v.x), unpackHalf2x16(v.y)); }
vec4 premultiplied(vec4 c) { return vec4(c.rgb * c.a, c.a); }

void main() {
    int cell = gl_VertexID / 4 * 3;
    uvec4 start = quad(cell);
    kind = int(start.x & 7u);
    if (kind == 0) {
        gl_Position = vec4(0, 0, 0, 1);
        return;
    }
    int own = int(start.x >> 9u) * 4;
    vec4 axes = item(own), origin = item(own + 1), end = item(own + 2), tint = item(own + 3);
    float scale = density * sqrt(abs(axes.x * axes.w - axes.y * axes.z));
    pixel = 1.0 / max(scale, 1e-6);

    vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1 & 1);
    bool more = kind > 3;
    uvec4 a = quad(cell + 1), b = quad(cell + 2);
    vec4 area = uintBitsToFloat(a);
    vec4 part = uintBitsToFloat(b);
    colour = premultiplied(halves(start.zw) * tint);
    lane = int(start.x >> 4u & 15u);
    premultiplied_texture = (start.x & 8u) != 0u ? 1.0 : 0.0;
    covers = (start.x & 256u) != 0u ? 0.0 : 1.0;
    vec2 p;
    if (kind == 1) {
        p = area.xy + area.zw * corner;
        coordinates = part.xy + part.zw * corner;
        level = log2(uintBitsToFloat(start.y) * pixel);
        size = vec4(1e6);
        place = vec2(0);
    } else if (kind == 3 || kind == 5) {
        p = corner.y < 0.5 ? mix(area.xy, area.zw, corner.x) : mix(part.xy, part.zw, corner.x);
        vec2 width = unpackHalf2x16(start.y);
        size = vec4(width.x);
        place = vec2(corner.x * width.y, 0);
        if (width.y < 0.0) place.x = (0.5 - corner.x) * 2.0 * width.y;
        if (more) {
            vec4 t = uintBitsToFloat(quad(cell + (corner.y < 0.5 ? 4 : 5)));
            coordinates = mix(t.xy, t.zw, corner.x);
            level = 0.0;
        }
    } else {
        vec2 soft = unpackHalf2x16(start.y);
        size = vec4(area.zw * 0.5, max(soft.x, 0.01) * pixel, soft.y);
        radius = halves(b.xy);
        border_width = halves(b.zw);
        float around = size.z * 0.5;
        float skew = 0.0;
        border = colour;
        shadow = vec4(0);
        shadow_offset = vec2(0);
        if (more) {
            uvec4 c = quad(cell + 3), d = quad(cell + 4);
            border = premultiplied(halves(c.zw) * tint);
            shadow = premultiplied(halves(d.xy) * tint);
            shadow_offset = unpackHalf2x16(c.y);
            skew = uintBitsToFloat(d.z);
            around = max(around, soft.y + max(abs(shadow_offset.x), abs(shadow_offset.y)));
        }
        place = (corner * 2.0 - 1.0) * (size.xy + around);
        p = area.xy + size.xy + place;
        p.x += skew * (size.y - place.y);
    }

    vec2 screen = axes.xy * p.x + axes.zw * p.y + origin.xy;
    clip = vec4(origin.z, end.y, end.x, origin.w) * density;
    clip.yw = height - clip.yw;
    gl_Position = vec4(screen / units * vec2(2, -2) + vec2(-1, 1), 0, 1);
}
)";

// Lane 8 matches no case and leaves the texel white, so plain shapes show their own colour. The
// explicit level lets the lookups stand inside branches, where implicit derivatives are undefined.
// In a box, a side without a border counts as -soft: with half size 50, soft edge 1 and only a
// left border of 4, the inside runs from -46 to 51, past the right edge. The shadow is weighted by
// 1 - cover and so stays out from under the box. A line of half width 0.25 pixels reaches a cover
// of 0.5 at most. Alpha times `covers` makes light add without hiding.
constexpr const char* FRAGMENT = R"(
uniform sampler2D lane0, lane1, lane2, lane3, lane4, lane5, lane6, lane7;

flat in int kind;
flat in int lane;
flat in float premultiplied_texture;
flat in float covers;
flat in float level;
flat in vec4 colour;
flat in vec4 clip;
flat in vec4 size;
flat in vec4 radius;
flat in vec4 border_width;
flat in vec4 border;
flat in vec4 shadow;
flat in vec2 shadow_offset;
flat in float pixel;
in vec2 place;
in vec2 coordinates;

out vec4 result;

vec4 texel() {
    vec4 t = vec4(1);
    switch (lane) {
        case 0: t = textureLod(lane0, coordinates, level); break;
        case 1: t = textureLod(lane1, coordinates, level); break;
        case 2: t = textureLod(lane2, coordinates, level); break;
        case 3: t = textureLod(lane3, coordinates, level); break;
        case 4: t = textureLod(lane4, coordinates, level); break;
        case 5: t = textureLod(lane5, coordinates, level); break;
        case 6: t = textureLod(lane6, coordinates, level); break;
        case 7: t = textureLod(lane7, coordinates, level); break;
    }
    return vec4(t.rgb * mix(t.a, 1.0, premultiplied_texture), t.a);
}

// How far a point lies outside a rectangle with round corners; negative inside.
float outside(vec2 p, vec2 half_size, vec4 radii) {
    vec2 side = p.x < 0.0 ? radii.xw : radii.yz;
    float r = p.y < 0.0 ? side.x : side.y;
    vec2 q = abs(p) - half_size + r;
    return min(max(q.x, q.y), 0.0) + length(max(q, 0.0)) - r;
}

vec4 box() {
    float soft = size.z;
    float cover = clamp(0.5 - outside(place, size.xy, radius) / soft, 0.0, 1.0);

    // Sides without a border must not show one in their soft edge.
    vec4 width = mix(vec4(-soft), border_width, greaterThan(border_width, vec4(0)));
    vec2 centre = (width.xy - width.zw) * 0.5;
    vec4 inner_radius = max(radius - max(width.xyzw, width.yzwx), 0.0);
    float inner = clamp(0.5 - outside(place - centre, size.xy - (width.xy + width.zw) * 0.5,
                                      inner_radius) / soft, 0.0, 1.0);
    vec4 c = mix(border, colour, inner) * cover;

    if (kind == 4 && shadow.a > 0.0) {
        float away = outside(place - shadow_offset, size.xy, radius) / max(size.w, pixel);
        c += shadow * (1.0 - smoothstep(0.0, 1.0, away)) * (1.0 - cover);
    }
    return c;
}

void main() {
    vec2 p = gl_FragCoord.xy;
    if (any(lessThan(p, clip.xy)) || any(greaterThan(p, clip.zw))) {
        result = vec4(0);
    } else if (kind == 2 || kind == 4) {
        result = box();
    } else {
        float half_width = size.x / pixel;  // lines thinner than a pixel fade
        float cover = clamp(half_width - abs(place.x) / pixel + 0.5, 0.0, min(1.0, half_width * 2.0));
        result = texel() * colour * cover * vec4(1, 1, 1, covers);
    }
}
)";

}  // namespace

// The draw call passes its textures without names, as the two tables and then the lanes, so this
// list must keep that order and have as many lanes as LANES.
ProgramText text() {
    return {
        VERTEX,
        FRAGMENT,
        {"quads", "items", "lane0", "lane1", "lane2", "lane3", "lane4", "lane5", "lane6", "lane7"},
        {"Screen"}};
}

}  // namespace kv::canvas_shader
