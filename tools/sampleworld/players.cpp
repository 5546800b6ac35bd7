#include "sampleworld/players.h"

#include <fmt/format.h>

#include "engine/files/image_codec.h"
#include "sampleworld/clips.h"
#include "sampleworld/output.h"

namespace kv::sample {
namespace {

constexpr Colour PALE = Colour::hex(0xF1C9A5);
constexpr int FACES = 4;  // beside the one in the body's own file

struct Face {
    const char *eyes, *brows;
    float brow;  // how sternly they slope
    const char* more;
};
constexpr Face LOOKS[FACES + 1]{
    {"4a7a8c", "6b4a32", 0, ""},
    {"5c7f45", "3f2c22", 1.5f,
     R"(<path d="M22 49 Q32 60 42 49 L44 44 Q46 62 32 63 Q18 62 20 44Z" fill="#3f2c22" opacity="0.55"/>)"},
    {"7a5a36", "8a5a30", -1,
     R"(<g fill="#b5603c" opacity="0.45"><circle cx="19" cy="42" r="0.9"/><circle cx="22" cy="43.5" r="0.9"/><circle cx="24" cy="41.5" r="0.8"/><circle cx="45" cy="42" r="0.9"/><circle cx="42" cy="43.5" r="0.9"/><circle cx="40" cy="41.5" r="0.8"/></g>)"},
    {"6a5a9c", "2e2a30", 2.5f,
     R"(<path d="M41 26 L45 46" stroke="#a8604c" stroke-width="1.4" opacity="0.8"/>)"},
    {"3c6f9c", "c9b48a", 0.5f,
     R"(<path d="M14 40 L25 43 M15 44 L25 46 M50 40 L39 43 M49 44 L39 46" stroke="#3f6c8c" stroke-width="1.6"/>)"},
};

std::string eye(float x, const char* colour, bool lashes) {
    const float out = x < 32 ? -1.0f : 1.0f;  // away from the nose
    return fmt::format(
        R"(<ellipse cx="{0}" cy="36.2" rx="5" ry="4.2" fill="#fbf8f3"/><ellipse cx="{0}" cy="36.4" rx="3.3" ry="3.7" fill="#{1}"/><ellipse cx="{0}" cy="36.4" rx="1.7" ry="2.1" fill="#1d191e"/><circle cx="{2}" cy="34.9" r="1.1" fill="#ffffff"/><path d="M{3} 36 Q{0} 28.8 {4} 35.2" stroke="#2c201d" stroke-width="{5}" fill="none"/>)",
        x, colour, x + 1.1f, x - out * 5, x + out * 5.6f, lashes ? 2.2f : 1.5f);
}

}  // namespace

// All have the same skeleton, larger or smaller.
const std::vector<Folk> FOLKS = [] {
    struct Race {
        float scale, ears;
        Colour men, women;
    };
    constexpr Race RACES[]{{1, 1, PALE, PALE},
                           {1.06f, 2.6f, Colour::hex(0xF3D9C2), Colour::hex(0xF6DECB)},
                           {1.05f, 2.6f, Colour::hex(0x8C8DA8), Colour::hex(0xA3A0BC)},
                           {1.16f, 1.6f, Colour::hex(0x93A878), Colour::hex(0xA4B588)},
                           {0.8f, 1.1f, Colour::hex(0xE0A887), Colour::hex(0xEDBB9C)}};
    std::vector<Folk> folks{{"human_male_fighter", {false}, 1, 1, PALE},
                            {"human_female_fighter", {true}, 0.97f, 1, PALE}};
    for (int race = 0; race < static_cast<int>(std::size(RACES)); ++race)
        for (const bool female : {false, true}) {
            const auto& [scale, ears, men, women] = RACES[race];
            folks.push_back({fmt::format("pc_{}_{}_fighter", race, female ? 1 : 0),
                             {female},
                             female ? scale * 0.97f : scale,
                             ears,
                             female ? women : men,
                             folks[female].model});
        }
    return folks;
}();

Bytes face_picture(const Folk& folk, int face) {
    const Face& look = LOOKS[face];
    const bool female = folk.body.female;
    const std::string skin = folk.skin.hex_text(),
                      blush = folk.skin.mixed(Colour::hex(0xD8604C), 0.4f).hex_text();
    const std::string shade = folk.skin.mixed(Colour::hex(0x8A4A3C), 0.45f).hex_text();
    std::string svg = fmt::format(
        R"(<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64"><rect width="64" height="64" fill="#{}"/><ellipse cx="20" cy="45" rx="6" ry="4" fill="#{}" opacity="0.35"/><ellipse cx="44" cy="45" rx="6" ry="4" fill="#{}" opacity="0.35"/>)",
        skin, blush, blush);
    if (!female || face != 1) svg += look.more;
    svg += eye(22.5f, look.eyes, female) + eye(41.5f, look.eyes, female);
    svg += fmt::format(
        R"(<path d="M17 {0} Q22 {1} 28 {2} M47 {0} Q42 {1} 36 {2}" stroke="#{3}" stroke-width="{4}" fill="none"/>)",
        29 - look.brow * 0.4f, 26.5f, 29 + look.brow, look.brows, female ? 1.2f : 2.2f);
    svg += fmt::format(
        R"(<path d="M27 53 Q32 {0} 37 53" stroke="#{1}" stroke-width="{2}" fill="none"/></svg>)",
        55.5f - look.brow * 0.6f, female ? "b8504c" : shade, female ? 2.2f : 1.6f);
    return encode_png(*draw_svg(svg, 4), 9);
}

Bytes hair_picture(Colour colour) {
    Image strands(32, 32);
    for (int y = 0; y < 32; ++y)
        for (int x = 0; x < 32; ++x) {
            const float lit = 1.12f - static_cast<float>(y) * 0.011f +
                              (chance(static_cast<std::uint32_t>(x)) - 0.5f) * 0.16f;
            strands.set(x, y, colour * Colour{lit, lit, lit, 1});
        }
    return encode_png(strands, 9);
}

namespace {

struct HairColour {
    const char* name;
    Colour colour;
};
constexpr HairColour HAIR_COLOURS[]{{"brown", Colour::hex(0x6E4A30)},
                                    {"fair", Colour::hex(0xD9B26A)},
                                    {"black", Colour::hex(0x35313A)},
                                    {"red", Colour::hex(0xB2552C)},
                                    {"silver", Colour::hex(0xC3CBD6)}};

std::string hair_part(int style, bool under_hat) {
    return fmt::format("hair_{}_{}", style, under_hat ? "ah" : "bh");
}

void write_player(const std::filesystem::path& folder, const Folk& folk) {
    const Body& body = folk.body;
    const Cloth shirt{Colour::hex(body.female ? 0x93AFA6 : 0xC2AF8C), Colour::hex(0xB08A5C), 0.3f,
                      Cloth::belted};
    const Cloth trousers{Colour::hex(0x6E7A84), Colour::hex(0x4C5660)},
        shoes{Colour::hex(0x7C5A40), Colour::hex(0x5C4030), 0.3f};
    const Cloth skin{folk.skin, folk.skin, 0};
    const std::string own_hair = hair_part(0, false);

    Model model{.bones = bones(HUMAN, folk.scale)};
    model.parts = {{"body_upper", body.upper(shirt, folk.skin)},
                   {"body_lower", body.lower(trousers)},
                   {"body_gloves", body.hands(skin)},
                   {"body_boots", body.feet(shoes)},
                   {"face", body.head(folk.ears)},
                   {own_hair, body.hair(0, false)}};
    for (auto& surface : model.parts[4].mesh.surfaces) surface.name = "face";
    for (auto& surface : model.parts[5].mesh.surfaces) surface.name = "hair";
    model.looks = {{"face", {.picture = face_picture(folk, 0)}},
                   {"hair", {.picture = hair_picture(HAIR_COLOURS[0].colour), .roughness = 0.7f}}};
    for (auto& part : model.parts)
        for (Vec3& at : part.mesh.positions) at = grown(at, folk.scale);
    model.clips = player_clips(body.female, folk.scale);
    const auto own = folder / folk.model;
    write_file(own / (folk.model + ".glb"), write_glb(model), Form::packed);

    Value::Map parts;
    Value::List styles, colours, faces;
    for (const HairColour& hair : HAIR_COLOURS) {
        const std::string file = fmt::format("hair/{}.png", hair.name);
        write_file(own / file, hair_picture(hair.colour));
        colours.push_back(file);
    }
    for (int style = 0; style < HAIR_STYLES; ++style) {
        for (const bool under_hat : {false, true}) {
            const std::string part = hair_part(style, under_hat);
            parts.set(part, Value::Map{{"color_files", colours}});
            Model hair{.bones = bones(HUMAN), .parts = {{part, body.hair(style, under_hat)}}};
            hair.parts[0].mesh.surfaces[0].name = "hair";
            hair.looks["hair"] = model.looks["hair"];
            if (part != own_hair) write_file(own / "parts" / (part + ".glb"), write_glb(hair));
        }
        styles.push_back(
            Value::Map{{"bh", hair_part(style, false)}, {"ah", hair_part(style, true)}});
    }
    for (int face = 1; face <= FACES; ++face) {
        const std::string file = fmt::format("face/{}.png", face);
        write_file(own / file, face_picture(folk, face));
        faces.push_back(file);
    }
    parts.set("face", Value::Map{{"texture_variant_files", std::move(faces)}});
    const Value manifest = Value::Map{{"mesh_space", Value::Map{{"feet_y_ondel", FLOOR}}},
                                      {"slots", Value::Map{{"upper", "body_upper"},
                                                           {"lower", "body_lower"},
                                                           {"gloves", "body_gloves"},
                                                           {"boots", "body_boots"},
                                                           {"hair", own_hair},
                                                           {"face", "face"}}},
                                      {"hair_styles", std::move(styles)},
                                      {"parts", std::move(parts)}};
    write_json(own / (folk.model + ".json"), manifest);
}

}  // namespace

void write_players(const std::filesystem::path& folder) {
    Value::Map by_body, wears;
    for (const Folk& folk : FOLKS) {
        write_player(folder, folk);
        if (folk.wears.empty()) continue;
        by_body.set(folk.model.substr(3), folk.model);
        wears.set(folk.model, folk.wears);
    }
    write_json(folder / "players_index.json", Value::Map{{"class_to_model", Value::Map{}},
                                                         {"by_race_sex_body", std::move(by_body)},
                                                         {"wears", std::move(wears)}});
}

}  // namespace kv::sample
