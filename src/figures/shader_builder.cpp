/*
 * Writes a shader's text from a material graph: the layers become terms in a sum of light, and a
 * fragment function adds that sum to the surface by the rules of its blend. The image list links
 * the steps: a layer's place in it is the number of its texture parameter, and the caller reads it
 * after the build to fill these parameters. The next build empties it.
 */
#include "figures/shader_builder.h"

#include <fmt/format.h>

#include <algorithm>
#include <numbers>

#include "engine/base/value.h"

namespace kv {
namespace {

constexpr std::size_t MOST_IMAGES = 8;

// A surface without coordinates, which read as 1, has those of its place.
constexpr const char* PLACES = R"(void vertex(inout Vertex v) {
    if (v.uv == vec2(1)) v.uv = v.position.xy * 4.0;
})";

Vec2 pair_of(const Value& value, float otherwise) {
    const auto part = [&](std::size_t i) {
        return static_cast<float>(value[i].as_real(otherwise));
    };
    return {part(0), part(1)};
}

Blend blend_of(const std::string& name) {
    return name == "add" ? Blend::add : name == "mix" ? Blend::mix : Blend::off;
}

}  // namespace

// A term of the sum of lights. Numbers are written out: a graph's texts never reach the shader.
std::string ShaderBuilder::layer(const Value& layer) {
    const std::string wrap = layer["wrap"].text() == "s" ? "s" : "r";
    const std::string image = layer["image"].text() + "|" + wrap;
    const auto known = std::ranges::find(images, image);
    // Taken before push_back(), which may move the list and spoil the iterator; for a new image it
    // is the old size, the very index it gets. The same path with another wrap has another slot.
    const auto slot = known - images.begin();
    if (known == images.end()) images.push_back(image);

    const Vec2 tile = pair_of(layer["tile"], 1), move = pair_of(layer["move"], 0);
    const Colour colour = Colour::parse(layer["colour"].text()).value_or(WHITE);
    const double strength = layer["strength"].as_real(1), pulse = layer["pulse"].as_real();
    // fract() keeps the shift below 1 however long the game runs: a move of 0.25 after 10 seconds
    // is 2.5, so 0.5.
    std::string place = fmt::format("f.uv * vec2({:f}, {:f}) + fract(vec2({:f}, {:f}) * seconds)",
                                    tile.x, tile.y, move.x, move.y);
    if (wrap == "s") place = fmt::format("clamp({}, 0.0, 1.0)", place);
    std::string term = fmt::format("texture(t{}, {}).rgb * vec3({:f}, {:f}, {:f}) * {:f}", slot,
                                   place, colour.r, colour.g, colour.b, strength);
    // A pulse is a period in seconds, and the factor swings between 0.4 and 1; zero would divide
    // by zero and means a steady light.
    if (pulse > 0)
        term += fmt::format(" * (0.7 + 0.3 * sin(seconds * {:f}))", 2 * std::numbers::pi / pulse);
    return term;
}

ShaderPtr ShaderBuilder::build(const Value& graph, bool with_base_texture, bool scissor) {
    images.clear();
    std::string light = "vec3(0)";
    // With eight images listed the layers that follow are left out, even those whose image has a
    // slot already.
    for (const Value& entry : graph["layers"].list())
        if (images.size() < MOST_IMAGES) light += " + " + layer(entry);

    SurfaceRules rules{.blend = blend_of(graph["blend"].text()),
                       .cut_out = scissor,
                       .two_sided = graph["two"].as_bool()};
    rules.lit = rules.fog = !vertex_color_mode;
    rules.casts_shadow = !vertex_color_mode && rules.blend == Blend::off;
    rules.depth_write = rules.blend == Blend::off;

    const bool shines = rules.blend == Blend::add;  // and has no colour of its own
    std::string text = "void fragment(Frag f, inout Surface s) {\n";
    text += fmt::format("vec3 light = {};\n", light);
    if (with_base_texture) {
        text += "vec4 base = texture(base_tex, f.uv);\n";
        text += shines ? "light += base.rgb;\n" : "s.colour *= base.rgb;\ns.alpha *= base.a;\n";
    }
    // Where it shines its own colour fades, or light on bright metal would only be white.
    text +=
        shines ? "s.colour = vec3(0);\n"
               : "s.colour *= tone * (1.0 - 0.8 * min(max(light.r, max(light.g, light.b)), 1.0));\n"
                 "s.roughness = gloss.x;\ns.metallic = gloss.y;\n";
    if (shines && vertex_color_mode) text += "light *= f.colour.rgb * f.colour.a;\n";
    text += "s.emission = light;\n}\n";

    std::vector<Shader::Parameter> parameters{{"tone", Vec3(1)}, {"gloss", Vec2(1, 0)}};
    if (with_base_texture) parameters.push_back({"base_tex", TexturePtr()});
    // The names have to match those that layer() wrote into the text.
    for (std::size_t i = 0; i < images.size(); ++i)
        parameters.push_back({fmt::format("t{}", i), TexturePtr()});
    return std::make_shared<const Shader>(PLACES, std::move(text), std::move(parameters), rules);
}

}  // namespace kv
