#include "sampleworld/players.h"

#include <fmt/format.h>

#include <algorithm>

#include "sampleworld/clips.h"
#include "sampleworld/faces.h"
#include "sampleworld/output.h"

namespace kv::sample {
namespace {

constexpr Colour PALE = Colour::hex(0xF1C9A5);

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

double height_of(int race, bool female) {
    constexpr double USUAL = 55;
    const auto folk = std::ranges::find(
        FOLKS, fmt::format("pc_{}_{}_fighter", race, female ? 1 : 0), &Folk::model);
    return folk == FOLKS.end() ? USUAL : USUAL * folk->scale;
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

// In the body's own file.
const std::string OWN_HAIR = hair_part(0, false);

Model::Part named(const char* surface, std::string part, MeshData mesh) {
    for (auto& own : mesh.surfaces) own.name = surface;
    return {std::move(part), std::move(mesh)};
}

const std::map<std::string, Paint>& hair_look() {
    static const std::map<std::string, Paint> LOOK{
        {"hair", {.picture = hair_picture(HAIR_COLOURS[0].colour), .roughness = 0.7f}}};
    return LOOK;
}

Model body_model(const Folk& folk) {
    const Body& body = folk.body;
    const Cloth shirt{Colour::hex(body.female ? 0x93AFA6 : 0xC2AF8C), Colour::hex(0x8A6244), 0.3f,
                      Cloth::belted};
    const Cloth trousers{Colour::hex(0x6E7A84), Colour::hex(0x4C5660)};
    const Cloth shoes{Colour::hex(0x7C5A40), Colour::hex(0x5C4030), 0.3f};
    const Cloth skin{folk.skin, folk.skin, 0};
    Model model{.bones = bones(HUMAN, folk.scale), .looks = hair_look()};
    model.parts = {
        {"body_upper", body.upper(shirt)},           {"body_lower", body.lower(trousers)},
        {"body_gloves", body.hands(skin)},           {"body_boots", body.feet(shoes)},
        named("face", "face", body.head(folk.ears)), named("hair", OWN_HAIR, body.hair(0, false))};
    model.looks["face"] = {.picture = face_picture(folk.skin, body.female, 0)};
    for (auto& part : model.parts)
        for (Vec3& at : part.mesh.positions) at = grown(at, folk.scale);
    model.clips = player_clips(body.female, folk.scale);
    return model;
}

// These write the files to choose from, and tell the manifest about them.

Value::List write_hair(const std::filesystem::path& own, const Body& body, Value::Map& parts) {
    Value::List colours, styles;
    for (const HairColour& hair : HAIR_COLOURS) {
        colours.push_back(fmt::format("hair/{}.png", hair.name));
        write_file(own / colours.back().text(), hair_picture(hair.colour));
    }
    for (int style = 0; style < HAIR_STYLES; ++style) {
        for (const bool under_hat : {false, true}) {
            const std::string part = hair_part(style, under_hat);
            parts.set(part, Value::Map{{"color_files", colours}});
            if (part == OWN_HAIR) continue;
            const Model hair{.bones = bones(HUMAN),
                             .parts = {named("hair", part, body.hair(style, under_hat))},
                             .looks = hair_look()};
            write_file(own / "parts" / (part + ".glb"), write_glb(hair));
        }
        styles.push_back(
            Value::Map{{"bh", hair_part(style, false)}, {"ah", hair_part(style, true)}});
    }
    return styles;
}

void write_faces(const std::filesystem::path& own, const Folk& folk, Value::Map& parts) {
    Value::List faces;
    for (int face = 1; face <= FACES; ++face) {
        faces.push_back(fmt::format("face/{}.png", face));
        write_file(own / faces.back().text(), face_picture(folk.skin, folk.body.female, face));
    }
    parts.set("face", Value::Map{{"texture_variant_files", std::move(faces)}});
}

void write_player(const std::filesystem::path& folder, const Folk& folk) {
    const auto own = folder / folk.model;
    write_file(own / (folk.model + ".glb"), write_glb(body_model(folk)), Form::packed);
    Value::Map parts;
    Value::List styles = write_hair(own, folk.body, parts);
    write_faces(own, folk, parts);
    write_json(own / (folk.model + ".json"),
               Value::Map{{"mesh_space", Value::Map{{"feet_y_ondel", FLOOR}}},
                          {"slots", Value::Map{{"upper", "body_upper"},
                                               {"lower", "body_lower"},
                                               {"gloves", "body_gloves"},
                                               {"boots", "body_boots"},
                                               {"hair", OWN_HAIR},
                                               {"face", "face"}}},
                          {"hair_styles", std::move(styles)},
                          {"parts", std::move(parts)}});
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
