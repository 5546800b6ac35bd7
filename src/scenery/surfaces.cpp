/*
 * Builds the materials of ground, water, sky, grass, rain and snow, each from shader text, named
 * parameters with starting values and drawing rules. ground() and drops() put #define lines before
 * a shared text, which does not compile without them; the others use their text as it stands.
 * Everything ends in make(). A speed must stay a whole number of rounds in 3600 seconds, or the
 * picture jumps when the clock starts again.
 */
#include "scenery/surfaces.h"

#include "engine/render/material.h"
#include "faces/coordinates.h"

// Motion is a whole number of turns or pictures in an hour, since the clock of shaders starts again
// then.
namespace kv::surfaces {
namespace {

// Wide patches of lighter, darker and drier ground: worked out at the corners, which lie closer.
constexpr const char* GROUND_CORNERS = R"(
void vertex(inout Vertex v) {
    vec3 patches = textureLod(noise, v.position.xz * 0.011, 0.0).rgb;
    float light = 0.86 + 0.22 * patches.r;
    light += 0.1 * (textureLod(noise, v.position.xz * 0.07, 0.0).g - 0.5);
    v.colour.rgb = light * mix(vec3(1), vec3(1.08, 1.0, 0.82), patches.b * 0.6);
}
)";
constexpr const char* GROUND = R"(
vec4 weights(vec2 place) {
    vec2 pixels = vec2(textureSize(splat, 0)) * splat_part.zw;
    vec2 at = (clamp((place - area.xy) / area.z, 0.0, 1.0) * (pixels - 1.0) + 0.5) / pixels;
    return texture(splat, splat_part.xy + at * splat_part.zw);
}

// What is bright in a layer stands higher, and shows first between two of them.
vec4 layer(vec3 colour, float weight) {
    float high = weight * (0.25 + dot(colour, vec3(0.2, 0.7, 0.1)));
    return vec4(colour, 1) * high * high;
}
vec3 mixed(vec4 sum) { return sum.rgb / max(sum.a, 0.0001); }

void fragment(Frag f, inout Surface s) {
    vec2 uv = f.position.xz * 0.25;
    vec4 w = weights(f.position.xz);
    s.colour *= LAYERS;
    s.colour *= mix(0.62, 1.0, smoothstep(0.02, 0.3, f.uv.x));
    s.colour *= exp(min(f.uv.x, 0.0) * vec3(0.5, 0.2, 0.14));
}
)";

// `uv.x` of a corner is the depth of the water.
constexpr const char* WATER = R"(
void fragment(Frag f, inout Surface s) {
    vec2 at = f.position.xz;
    vec2 slow = texture(noise, at * 0.021 + seconds * vec2(0.005, 0.0025)).rg;
    vec2 quick = texture(noise, at * 0.083 - seconds * vec2(0.0075, 0.0125)).gb;
    vec2 ripple = texture(noise, at * 0.31 + seconds * vec2(-0.02, 0.03)).br;
    float away = length(eye - f.position);
    vec2 slope = (slow - 0.5) * 0.05 + (quick - 0.5) * 0.15 + (ripple - 0.5) * 0.2;
    slope /= 1.0 + away * 0.03;  // what lies close together in the picture is seen as one
    vec3 normal = normalize(vec3(slope.x, 1.0, slope.y));

    vec3 to_eye = (eye - f.position) / away;
    float depth = max(f.uv.x, 0.0);
    float thick = 1.0 - exp(-depth * 0.9);
    float mirror = 0.04 + 0.66 * pow(1.0 - clamp(dot(normal, to_eye), 0.0, 1.0), 4.0);
    vec3 shine = mix(horizon, zenith, clamp(reflect(-to_eye, normal).y * 1.4, 0.0, 1.0));
    vec3 body = mix(vec3(0.16, 0.50, 0.52), vec3(0.04, 0.23, 0.36), thick) * day;
    s.colour = mix(body, shine, mirror);
    s.alpha = clamp(mix(0.25, 0.94, thick) + mirror, 0.0, 1.0);

    float glint = pow(max(dot(normal, normalize(to_eye + to_light)), 0.0), 420.0);
    s.colour += light * glint * 1.2;

    // A line of foam runs to the shore again and again, and a seam stays there.
    float wave = fract(seconds * 0.125 + slow.r * 1.5);
    float line = smoothstep(0.10, 0.0, abs(depth - 0.42 * (1.0 - wave))) * wave * (1.0 - wave) * 3.0;
    float foam = max(smoothstep(0.09, 0.01, depth), line) * smoothstep(0.25, 0.6, quick.r + ripple.g * 0.4);
    s.colour = mix(s.colour, vec3(0.95) * day, foam * 0.85);
    s.alpha = max(s.alpha, foam * 0.85) * smoothstep(0.0, 0.02, depth);
}
)";

// The way from the eye is cut into cells of 1/160, and about 4 in 1000 of them hold a star. The
// mix from horizon to zenith starts flat: at a height of 0.1 it is 0.18, straight up it is over
// 0.99. Clouds lie on a plane reached by dividing by up + 0.16, which keeps the division finite at
// the horizon. A second look at the noise, a step towards the light, darkens clouds that have more
// cloud on that side.
constexpr const char* SKY = R"(
float star(vec3 way) {
    vec3 cell = floor(way * 160.0);
    float dice = fract(sin(dot(cell, vec3(12.99, 78.23, 37.72))) * 43758.5);
    float middle = length(fract(way * 160.0) - 0.5);
    return step(0.996, dice) * smoothstep(0.45, 0.1, middle) * (0.4 + 0.6 * fract(dice * 977.0));
}

float cloud_at(vec2 at) {
    return texture(noise, at * 0.06 + seconds * vec2(0.00111111, 0.000555556)).r * 0.68;
}

void fragment(Frag f, inout Surface s) {
    vec3 way = normalize(f.position - eye);
    float up = max(way.y, 0.0);
    // A broad band has the colour of the fog, so that far hills end in it.
    s.colour = mix(horizon, zenith, 1.0 - exp(-7.0 * up * up / (up + 0.25)));

    float near = max(dot(way, to_light), 0.0);
    float disc = smoothstep(0.9993, 0.9996, near);
    float halo = pow(near, 6.0) * 0.16 + pow(near, 90.0) * 0.3;
    s.colour += light * halo * smoothstep(-0.1, 0.1, way.y);
    s.colour += vec3(star(way) * stars * smoothstep(0.02, 0.3, up));

    vec2 at = way.xz / (up + 0.16);
    float fine = texture(noise, at * 0.21 + seconds * vec2(0.00166667, 0.00111111)).g;
    float wisps = texture(noise, at * 0.77).b;
    float thin = fine * 0.22 + wisps * 0.1 - (1.0 - cover);
    float density = cloud_at(at) + thin;
    float behind = cloud_at(at + to_light.xz * 0.35) + thin;  // towards the light
    float cloud = smoothstep(0.0, 0.2, density) * smoothstep(0.01, 0.2, up);
    vec3 bright = horizon * 0.75 + light * (0.45 + 0.3 * pow(near, 3.0));
    vec3 dark = mix(zenith, horizon, 0.75) * 0.9;
    float shade = smoothstep(-0.15, 0.55, density * 0.5 + behind * 0.7);
    s.colour = mix(s.colour, mix(bright, dark, shade), cloud * 0.94);
    s.colour += (light * 1.5 + stars * 0.5) * disc * (1.0 - cloud) * smoothstep(0.0, 0.02, way.y);
}
)";

// `uv` of a corner is its height above the root, and a number of the tuft's own.
constexpr const char* GRASS_BLADES = R"(
void vertex(inout Vertex v) {
    float high = v.uv.x;
    float away = length(eye.xz - v.position.xz) / range;
    vec2 wind = sin(6.28318531 * (seconds * vec2(0.25, 0.375) + v.position.xz * 0.06 + v.uv.y * 0.2));
    v.colour = vec4(textureLod(ground, v.position.xz * 0.25, 5.0).rgb * v.colour.rgb, 1);
    v.colour.rgb *= 1.02 + min(high, 0.14) * 1.6;
    v.position.xz += (wind * 1.1 + 0.5) * high * high;
    v.position.y -= high * smoothstep(0.7, 1.0, away);
}
)";
// A normal that points down is turned round, so neither side of a blade is lit from below.
constexpr const char* GRASS = R"(
void fragment(Frag f, inout Surface s) { s.normal *= sign(s.normal.y); }  // as the ground
)";

// A drop is a corner of its own box around the eye, from 0 to 1, and goes round in it.
constexpr const char* DROPS = R"(
void vertex(inout Vertex v) {
    const vec3 BOX = vec3(SIZE);
    vec3 seed = v.position;
    vec3 at = mod(seed * BOX + FALL * seconds + SWING - eye, BOX) - BOX * 0.5;
    vec3 along = LONG;
    vec3 aside = normalize(cross(along, at)) * WIDE;
    v.position = eye + at + aside * v.uv.x + along * v.uv.y;
    float shown = step(fract(seed.x * 977.0 + seed.z * 131.0), share);
    v.position = mix(eye, v.position, shown);
    v.colour = vec4(day, smoothstep(0.5, 0.3, length(at / BOX)) * smoothstep(0.3, 1.2, length(at)));
}
)";
// The streak is densest along its middle line and gone at uv.x of -1 and 1.
constexpr const char* RAIN = R"(
void fragment(Frag f, inout Surface s) { s.alpha *= 0.42 * (1.0 - abs(f.uv.x)); }
)";
// Measured from the middle in both directions, which makes the flake round.
constexpr const char* SNOW = R"(
void fragment(Frag f, inout Surface s) { s.alpha *= smoothstep(1.0, 0.3, length(f.uv)); }
)";

// Shader and Material are new for each call, so a parameter set on one material does not reach
// another.
MaterialPtr make(const char* vertex, const char* fragment,
                 std::vector<Shader::Parameter> parameters, const SurfaceRules& rules) {
    return std::make_shared<Material>(
        std::make_shared<Shader>(vertex, fragment, std::move(parameters), rules));
}

MaterialPtr drops(const std::string& measures, const char* fragment) {
    return make((measures + DROPS).c_str(), fragment, {{"day", Vec3(1)}, {"share", 0.0f}},
                {.blend = Blend::mix,
                 .lit = false,
                 .fog = false,
                 .depth_write = false,
                 .two_sided = true,
                 .casts_shadow = false});
}

}  // namespace

MaterialPtr ground(const GroundLook& look) {
    // weights() takes area as the corner of the square and the length of its edge, to turn a place
    // into 0 to 1.
    std::vector<Shader::Parameter> parameters{
        {"splat", look.splat},
        {"noise", look.noise},
        {"area", Vec3(look.start.x, look.start.z, SQUARE_EDGE)}};
    // Which layers they are stands in a parameter, so that all with as many share a program.
    Vec4 channels(0);
    // What the shader gets when there is no layer at all: plain white.
    std::string one = "vec3(1)", sum = "vec4(0)";
    int count = 0;
    for (std::size_t i = 0; i < look.layers.size(); ++i) {
        if (!look.layers[i]) continue;
        one = fmt::format("texture(layer{}, uv).rgb", count);
        sum += fmt::format(" + layer({}, w[int(channels[{}])])", one, count);
        parameters.push_back({fmt::format("layer{}", count), look.layers[i]});
        // Textures are numbered without gaps, and channels remembers which weight belongs to each.
        // With layers 0 and 2 present, layer1 in the text is layer 2 of the look, and channels
        // starts with 0, 2. Both numbers pick from four components, so there is no room for a
        // fifth layer.
        channels[count++] = static_cast<float>(i);
    }
    parameters.push_back({"channels", channels});
    // A single layer needs no weighing: one still holds its plain texture read, and the splat has
    // no say.
    const std::string layers = count > 1 ? "mixed(" + sum + ")" : one;
    // LAYERS must be defined before GROUND uses it. The joined text is a temporary that ends with
    // this statement, so nobody may keep the pointer.
    return make(GROUND_CORNERS, ("#define LAYERS " + layers + "\n" + GROUND).c_str(),
                std::move(parameters), {.casts_shadow = false});
}

// Depth decides how much shows through: at 0 the alpha starts from 0.25, at 1 it is about 0.66,
// and the mirror adds 0.04 seen from straight above and up to 0.7 at a flat angle. The line of
// foam wanders from a depth of 0.42 to 0 in 8 seconds, which makes 450 rounds in an hour. At the
// very shore all of it fades to nothing, so the water has no hard edge.
MaterialPtr water(TexturePtr noise) {
    auto material = make("", WATER,
                         {{"noise", std::move(noise)},
                          {"to_light", Vec3(0, 1, 0)},
                          {"light", Vec3(1)},
                          {"zenith", Vec3(0.5f)},
                          {"horizon", Vec3(0.5f)},
                          {"day", Vec3(1)}},
                         {.blend = Blend::mix,
                          .lit = false,
                          .depth_write = false,
                          .two_sided = true,
                          .casts_shadow = false});
    material->priority = -2;  // before the outlines of names, which it would cover
    return material;
}

// A cover of 1 takes nothing from the clouds and a lower one thins them: the 0.4 here subtracts
// 0.6 from their density. The clouds drift 0.00111111 of the noise in a second, which is 4 whole
// pictures in an hour.
MaterialPtr sky(TexturePtr noise) {
    return make("", SKY,
                {{"noise", std::move(noise)},
                 {"to_light", Vec3(0, 1, 0)},
                 {"light", Vec3(1)},
                 {"zenith", Vec3(0.5f)},
                 {"horizon", Vec3(0.5f)},
                 {"cover", 0.4f},
                 {"stars", 0.0f}},
                {.lit = false, .fog = false, .depth_write = false, .two_sided = true});
}

// The sway grows with the square of the height, so roots stand still and a corner at 0.5 leans
// 0.125 even without wind. From 0.7 of the range on a tuft sinks, and at the range it lies flat
// instead of vanishing suddenly. The shader divides by range, so it has to be set above 0 before
// grass is drawn. The colour comes from a coarse mipmap of the ground, so blades match the patch
// they stand on.
MaterialPtr grass(TexturePtr ground) {
    return make(GRASS_BLADES, GRASS, {{"ground", std::move(ground)}, {"range", 0.0f}},
                {.two_sided = true, .casts_shadow = false});
}

// A streak points the way it falls, as LONG is a share of FALL. In an hour a drop crosses the box
// 180, 2700 and 90 times along its axes; a new SIZE or FALL must keep these numbers whole.
MaterialPtr rain() {
    return drops(R"(
#define SIZE 16.0, 12.0, 16.0
#define FALL vec3(0.8, -9.0, 0.4)
#define SWING vec3(0)
#define LONG (FALL * 0.017)
#define WIDE 0.005
)",
                 RAIN);
}

// SWING can use seed because it is a macro, put in where vertex() has that variable; each flake
// sways at its own moment. The fall makes 30, 300 and 30 boxes in an hour and the sway 450 turns,
// all whole.
MaterialPtr snow() {
    return drops(R"(
#define SIZE 12.0, 9.0, 12.0
#define FALL vec3(0.1, -0.75, 0.1)
#define SWING vec3(0.3 * sin(6.28318531 * (seconds * 0.125 + seed.x)), 0, 0)
#define LONG vec3(0, -0.016, 0)
#define WIDE 0.016
)",
                 SNOW);
}

}  // namespace kv::surfaces
