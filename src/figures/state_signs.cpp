/*
 * Keeps the table of signs, makes the picture or ring that signs of a kind share, and moves the
 * pictures about a character. A row's test decides from the visual state whether its sign is due;
 * its way decides both which half of the look is filled and which nodes are built from it.
 * Pictures are placed anew at an update out of one growing age, while a ring turns in its shader
 * and needs no updates.
 */
#include "figures/state_signs.h"

#include <fmt/format.h>

#include <cmath>
#include <numbers>

#include "engine/files/image_codec.h"
#include "engine/render/shapes.h"
#include "engine/scene/mesh_node.h"
#include "engine/scene/sprite3d.h"
#include "figures/visual_state.h"

namespace kv {
namespace {

constexpr float TURN = 2 * std::numbers::pi_v<float>;

// The bit is a template argument so that each one gives a plain function, which fits the pointer
// in the table.
template <int BIT>
bool is_held(const VisualState& state) {
    return (state.abnormal & BIT) != 0;
}

constexpr const char* STAR =
    R"(<path d="M16 2 L19.5 12 L30 12.5 L21.5 18.5 L24.5 29 L16 22.5 L7.5 29 L10.5 18.5 L2 12.5 L12.5 12Z" fill="#ffe27a" stroke="#c8882a" stroke-width="1.6"/>)";
constexpr const char* LETTER =
    R"(<path d="M7 6 H25 V11 L14 22 H25 V27 H7 V22 L18 11 H7Z" fill="#dff0ff" stroke="#4a6fa8" stroke-width="1.8"/>)";
constexpr const char* BUBBLE =
    R"(<circle cx="16" cy="16" r="11" fill="#7fd64a" fill-opacity="0.7" stroke="#3f8a2a" stroke-width="2"/><circle cx="12" cy="12" r="3.4" fill="#ecffd8"/>)";
constexpr const char* DROP =
    R"(<path d="M16 2 Q26 17 26 22 A10 9 0 0 1 6 22 Q6 17 16 2Z" fill="#d8303a" stroke="#7c1420" stroke-width="1.6"/><circle cx="12.5" cy="21" r="2.6" fill="#ffb0a8"/>)";
constexpr const char* MUTE =
    R"(<path d="M3 5 H29 V23 H17 L11 30 V23 H3Z" fill="#f4f1e6" stroke="#5a5468" stroke-width="2"/><path d="M11 9 L21 19 M21 9 L11 19" stroke="#c83a48" stroke-width="3.4"/>)";
constexpr const char* SPARK =
    R"(<path d="M16 1 Q17.5 14.5 31 16 Q17.5 17.5 16 31 Q14.5 17.5 1 16 Q14.5 14.5 16 1Z" fill="#fff0b0"/><circle cx="16" cy="16" r="4" fill="#ffffff"/>)";

// The tests stand by themselves, so one state can bring several signs: a hero has both sparks and
// a ring, while a noble hero has no noble sparks. Signs keep references to these rows and looks
// are found by their addresses, so the rows have to stay where they are.
constexpr SignKind SIGNS[]{
    {"stun", SignKind::circles, STAR, 3, 0.05f, 1.4, WHITE, is_held<64>},
    {"sleep", SignKind::rises, LETTER, 3, 0.05f, 2.4, WHITE, is_held<128>},
    {"silence", SignKind::hovers, MUTE, 1, 0.075f, 2, WHITE, is_held<256>},
    {"poison", SignKind::rises, BUBBLE, 5, 0.03f, 1.6, WHITE, is_held<2>},
    {"bleed", SignKind::falls, DROP, 4, 0.028f, 0.9, WHITE, is_held<1>},
    {"root", SignKind::lies, "", 1, 0.16f, 2, {0.35f, 0.8f, 0.2f, 1}, is_held<512>},
    {"hero",
     SignKind::rises,
     SPARK,
     7,
     0.034f,
     2.6,
     {1, 0.85f, 0.4f, 1},
     [](const VisualState& s) { return s.hero; }},
    {"hero_ring",
     SignKind::lies,
     "",
     1,
     0.2f,
     6,
     {1, 0.68f, 0.2f, 1},
     [](const VisualState& s) { return s.hero; }},
    {"noble",
     SignKind::rises,
     SPARK,
     3,
     0.026f,
     3,
     {0.7f, 0.85f, 1, 1},
     [](const VisualState& s) { return s.noble && !s.hero; }},
    {"team_blue",
     SignKind::lies,
     "",
     1,
     0.24f,
     5,
     {0.2f, 0.45f, 1, 1},
     [](const VisualState& s) { return s.team == 1; }},
    {"team_red",
     SignKind::lies,
     "",
     1,
     0.24f,
     5,
     {1, 0.2f, 0.15f, 1},
     [](const VisualState& s) { return s.team == 2; }},
};

TexturePtr picture_of(const SignKind& kind) {
    const auto image = draw_svg(
        fmt::format(R"(<svg xmlns="http://www.w3.org/2000/svg" width="32" height="32">{}</svg>)",
                    kind.picture),
        2);
    // A drawing that fails gives one pixel, so that the width the sprites divide by is not zero.
    return Texture::make(image ? *image : Image(1, 1));
}

// A ring of light that turns slowly.
MaterialPtr ring_material(const SignKind& kind) {
    auto shader = std::make_shared<const Shader>(
        "", R"(void fragment(Frag f, inout Surface s) {
    float edge = smoothstep(0.6, 0.82, f.uv.y) * smoothstep(1.0, 0.9, f.uv.y);
    float arcs = 0.55 + 0.45 * sin((f.uv.x * 3.0 + seconds / period) * 6.2832);
    s.colour = glow * (0.9 + 0.4 * edge * arcs);
    s.alpha = edge * arcs + 0.15 * f.uv.y * smoothstep(1.0, 0.8, f.uv.y);
})",
        std::vector<Shader::Parameter>{{"glow", Vec3(0)}, {"period", 1.0f}},
        SurfaceRules{.blend = Blend::mix,
                     .lit = false,
                     .depth_write = false,
                     .two_sided = true,
                     .casts_shadow = false});
    auto material = std::make_shared<Material>(std::move(shader));
    // The text is the same for all rings; colour and period come in as parameters.
    material->set("glow", Vec3(kind.colour.r, kind.colour.g, kind.colour.b));
    material->set("period", static_cast<float>(kind.seconds));
    return material;
}

}  // namespace

std::span<const SignKind> all_signs() { return SIGNS; }

SignLook::SignLook(const SignKind& kind) {
    if (kind.way == SignKind::lies)
        ring = ring_material(kind);
    else
        picture = picture_of(kind);
}

StateSign::StateSign(const SignKind& kind, const SignLook& look, float feet, float height)
    : kind_(kind), feet_(feet), height_(height) {
    set_name(kind.key);
    if (kind.way == SignKind::lies) {
        auto& ring = make<MeshNode>(shapes::disc());
        ring.set_material(look.ring);
        ring.set_place({Mat3(kind.size), {0, feet + 0.015f, 0}});
        // No sprites are listed, by which ready() knows that there is nothing to move.
        return;
    }
    // Makes the sprite as wide as the kind's size whatever the picture's resolution: 0.05 over 64
    // pixels is about 0.0008 for a pixel.
    const Sprite3D::Look sprite{.pixel = kind.size / look.picture->size().x};
    for (int i = 0; i < kind.count; ++i) {
        sprites_.push_back(&make<Sprite3D>(look.picture, sprite));
        sprites_.back()->set_sight({.shadow = ShadowMode::off, .end = 22, .margin = 3});
    }
}

void StateSign::ready() {
    set_updating(!sprites_.empty());
    update(0);
}

void StateSign::update(double dt) {
    age_ += dt;
    if (!shown()) return;
    const auto count = static_cast<float>(sprites_.size());
    for (std::size_t i = 0; i < sprites_.size(); ++i) {
        const auto number = static_cast<float>(i);
        // Spreads the pictures evenly over the way: three stars of 1.4 seconds at age 0.7 stand at
        // 0.5, 0.83 and 0.17.
        const float share = static_cast<float>(std::fmod(age_ / kind_.seconds + number / count, 1));
        place(*sprites_[i], share, number);
    }
}

void StateSign::place(Sprite3D& sprite, float share, float number) const {
    const float top = feet_ + height_, around = (share + number * 0.618f) * TURN;
    // Comes in over the first fifth of the way and goes out over the last third, which hides the
    // jump from its end to its start. Circling and hovering pictures return before it is used, as
    // they have no such jump.
    const float fade = std::min({1.0f, share * 5, (1 - share) * 3});
    const auto at = [&](float radius, float height, float angle) {
        sprite.set_position({std::cos(angle) * radius, height, std::sin(angle) * radius});
    };
    switch (kind_.way) {
        case SignKind::circles:
            at(0.075f, top + 0.04f + 0.012f * std::sin(share * TURN * 2), share * TURN);
            return;
        case SignKind::rises:
            // More than three pictures climb along the body, from 0.1 to 1.1 of its height; three
            // or fewer start just above the head and rise 0.2 units.
            at(kind_.count > 3 ? 0.1f : 0.05f,
               kind_.count > 3 ? feet_ + height_ * (0.1f + share) : top + 0.04f + 0.2f * share,
               number * 2.4f + share);
            break;
        case SignKind::falls:
            // The square makes the drop gain speed: 0.7 of the height at the start, about 0.54
            // halfway, 0.05 at the end.
            at(0.07f, feet_ + height_ * (0.7f - 0.65f * share * share), number * 1.9f + 0.4f);
            break;
        default:
            at(0, top + 0.24f + 0.008f * std::sin(around), 0);  // above the name
            return;
    }
    sprite.set_tint(kind_.colour.with_alpha(fade));
}

}  // namespace kv
