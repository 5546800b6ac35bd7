/*
 * Draws the finished scene into a target, with distance blur, glow and colour adjustment worked
 * into a single pass. `draw` turns the wanted effects into a number, which picks one of eight
 * programs, each built when first needed. The glow has to be made before that pass, since it is
 * one of its textures. Every pass goes through `cover`, and the settings reach the last one in the
 * block that `block_for` fills.
 */
#include "engine/render/picture_effects.h"

namespace kv {
namespace {

// Three vec4 in std140 lie one after the other, just as in `PictureEffects::Block`; a change to
// one needs the same change in the other.
constexpr const char* BLOCK = R"(
layout(std140) uniform Effects {
    vec4 adjust;
    vec4 blur;
    vec4 lens;
};
)";

// One triangle over the whole picture.
constexpr const char* VERTEX = R"(
out vec2 uv;
void main() {
    uv = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(uv * 2.0 - 1.0, 0, 1);
}
)";

// Softened along one axis; the first time only what is bright.
constexpr const char* GLOW = R"(
uniform sampler2D scene;
in vec2 uv;
out vec4 result;

vec3 look(vec2 at) {
    vec3 c = texture(scene, at).rgb;
#ifdef ACROSS
    c *= smoothstep(0.85, 1.0, max(c.r, max(c.g, c.b)));
#endif
    return c;
}

void main() {
    vec3 sum = vec3(0);
#ifdef ACROSS
    // From one pixel of the result to the next: with other steps thin bright things get stripes.
    float step = 4.0 / float(textureSize(scene, 0).x);
    for (int i = -7; i <= 7; ++i)
        sum += look(uv + vec2(step * float(i), 0)) * (0.098 - 0.008 * abs(float(i)));
#else
    float step = 1.5 / float(textureSize(scene, 0).y);
    sum = look(uv) * 0.2;
    for (int i = 1; i <= 5; ++i) {
        vec2 way = vec2(0, step * float(i));
        sum += (look(uv + way) + look(uv - way)) * (0.1258 - 0.0153 * float(i));
    }
#endif
    result = vec4(sum, 1);
}
)";

// The blur grows from `blur.y` over `blur.z` metres: with 20 and 10, a pixel at 25 gets half the
// radius. Twelve samples lie on a spiral, where the root spreads them evenly over the disc, and
// with the pixel itself they make 13. A sample nearer than `blur.y` is replaced by the pixel
// itself, so sharp things in front do not smear into the distance. Colours are premultiplied, so
// the adjustment divides by alpha first and multiplies by it at the end.
constexpr const char* FINISH = R"(
uniform sampler2D scene, depth, glow;
in vec2 uv;
out vec4 result;

float metres(vec2 at) {
    float d = texture(depth, at).r * 2.0 - 1.0;
    return 2.0 * lens.x * lens.y / (lens.y + lens.x - d * (lens.y - lens.x));
}

void main() {
    vec4 c = texture(scene, uv);
#ifdef BLUR
    float far = clamp((metres(uv) - blur.y) / blur.z, 0.0, 1.0);
    vec2 radius = blur.x * far * vec2(1.0 / lens.z, 1);
    for (int i = 0; i < 12; ++i) {
        float turn = float(i) * 2.4, out_to = sqrt((float(i) + 0.5) / 12.0);
        vec2 at = uv + radius * out_to * vec2(cos(turn), sin(turn));
        c += metres(at) > blur.y ? texture(scene, at) : texture(scene, uv);
    }
    c /= 13.0;
#endif
    if (lens.w == 0.0) c.a = 1.0;
#ifdef GLOW
    c.rgb += texture(glow, uv).rgb * c.a;
#endif
#ifdef ADJUST
    vec3 rgb = c.rgb / max(c.a, 0.001) * adjust.x;
    rgb = mix(vec3(0.5), rgb, adjust.y);
    rgb = mix(vec3(dot(rgb, vec3(0.299, 0.587, 0.114))), rgb, adjust.z);
    c.rgb = pow(clamp(rgb, 0.0, 1.0), vec3(adjust.w)) * c.a;
#endif
    result = c;
}
)";

// Bits that add up to a place in `finish_`: glow and adjustment without blur give 2 + 4 = 6.
enum Finish { BLUR = 1, GLOWING = 2, ADJUST = 4 };

int finish_of(const View& view) {
    const Surroundings& e = view.world->surroundings;
    const bool plain = e.brightness == 1 && e.contrast == 1 && e.saturation == 1 && e.gamma == 1;
    return (PictureEffects::blurs(view) ? BLUR : 0) | (e.glow ? GLOWING : 0) | (plain ? 0 : ADJUST);
}

}  // namespace

// The shader reads the depth through a plain sampler2D, which cannot read a multisampled texture.
// Where this is true, `draw` needs a depth.
bool PictureEffects::blurs(const View& view) {
    return view.eye.far_blur.amount > 0 && view.form.samples == 1;
}

PictureEffects::Block PictureEffects::block_for(const View& view) {
    constexpr float WIDEST_BLUR = 0.1f;  // for an amount of 1, as a share of the height
    const Surroundings& e = view.world->surroundings;
    const Eye& eye = view.eye;
    // The shader uses gamma as an exponent, so it is turned over here: 2 becomes 0.5. An amount of
    // 0.5 gives a radius of 0.05 of the height.
    return {{e.brightness, e.contrast, e.saturation, 1 / e.gamma},
            {eye.far_blur.amount * WIDEST_BLUR, eye.far_blur.begin, eye.far_blur.transition, 0},
            {eye.near, eye.far, view.aspect(), view.form.transparent}};
}

void PictureEffects::draw(View& view, const GpuTexture& scene, const GpuTexture* depth,
                          const BufferPart& block, const GpuTarget& target) {
    const int finish = finish_of(view);
    if (finish & GLOWING) make_glow(view, scene, block);

    GpuProgram& program = finish_[finish];
    if (!program) {
        std::string defines = BLOCK;
        if (finish & BLUR) defines += "#define BLUR\n";
        if (finish & GLOWING) defines += "#define GLOW\n";
        if (finish & ADJUST) defines += "#define ADJUST\n";
        // The names stand in the order in which `cover` gets the textures below.
        program =
            programs_.build({VERTEX, defines + FINISH, {"scene", "depth", "glow"}, {"Effects"}});
    }
    cover(target, program, {&scene, depth, finish & GLOWING ? &view.glow_[1].picture : nullptr},
          block);
}

void PictureEffects::make_glow(View& view, const GpuTexture& scene, const BufferPart& block) {
    // A quarter of the scene each way, 480 by 270 for 1920 by 1080, but at least one pixel, as a
    // scene 3 pixels high would otherwise give 0.
    const glm::ivec2 size = glm::max(scene.form.size / 4, glm::ivec2(1));
    // Both programs are built together, so one test does for the two.
    if (!glow_across_) {
        const auto build = [&](const char* define) {
            return programs_.build({VERTEX, std::string(define) + GLOW, {"scene"}, {}});
        };
        glow_across_ = build("#define ACROSS\n");
        glow_down_ = build("");
    }
    for (View::Soft& soft : view.glow_) {
        // The pictures belong to the view and are made anew only when its size changes.
        if (soft.picture.form.size == size) continue;
        soft.picture = gpu_.make_texture({.size = size, .sampling = Sampling::linear});
        soft.target = gpu_.make_target(&soft.picture, nullptr);
    }
    // The first pass keeps what is bright and softens it sideways; the second reads that result
    // and softens it up and down. The last pass reads `glow_[1]`.
    cover(view.glow_[0].target, glow_across_, {&scene}, block);
    cover(view.glow_[1].target, glow_down_, {&view.glow_[0].picture}, block);
}

// No vertex stream is needed: `VERTEX` turns the numbers 0, 1 and 2 into the corners (-1, -1), (3,
// -1) and (-1, 3), which cover the whole target. Without a program the pass begins but draws
// nothing.
void PictureEffects::cover(const GpuTarget& target, const GpuProgram& program,
                           std::initializer_list<const GpuTexture*> textures,
                           const BufferPart& block) {
    gpu_.begin_pass(target, std::nullopt);
    if (program)
        gpu_.draw({.program = &program,
                   .count = 3,
                   .textures = {textures.begin(), textures.size()},
                   .blocks = {&block, 1}});
}

}  // namespace kv
