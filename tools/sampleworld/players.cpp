/*
 * Writes everything a player's body is made of: one model per entry of FOLKS, separate hair
 * pieces, pictures of hair and faces, and the JSON that lists them. write_players() takes the
 * entries one by one and ends with an index of all bodies. Within a body the model comes first;
 * then write_hair() and write_faces() write their files and enter them in a shared map of parts,
 * which goes into the manifest last. The part names in the model and in the manifest have to be
 * the same.
 */
#include "sampleworld/players.h"

#include <fmt/format.h>

#include <algorithm>

#include "sampleworld/clips.h"
#include "sampleworld/output.h"
#include "sampleworld/suits.h"

namespace kv::sample {

// Twelve entries: two human bodies, then both sexes of all five races. `female` serves as an index
// into the first two, so the male has to stay first and the female second, or bodies would be
// given the clothes of the other sex.
const std::vector<Folk> FOLKS = [] {
    std::vector<Folk> folks{{"human_male_fighter", HUMANS, {false}},
                            {"human_female_fighter", HUMANS, {true}}};
    for (int race = 0; race < RACES; ++race)
        for (const bool female : {false, true})
            folks.push_back({fmt::format("pc_{}_{}_fighter", race, female ? 1 : 0),
                             race,
                             {female},
                             folks[female].model});
    return folks;
}();

// A race outside the list is drawn to the nearest one, so 9 is measured as DWARFS. CROWN is
// already in hundredths and is not multiplied by 100: a head joint 1.6 above FLOOR, with scale and
// head.y at 1, gives 160 + 11 = 171.
double height_of(int race, bool female) {
    constexpr double CROWN = 11;  // above the joint of the head
    const Build& build = people(std::clamp(race, 0, RACES - 1), female).build;
    return (build.joints()[HEAD].at.y - FLOOR) * 100 * build.scale +
           CROWN * build.head.y * build.scale;
}

namespace {

std::string hair_part(int style, bool under_hat) {
    return fmt::format("hair_{}_{}", style, under_hat ? "ah" : "bh");
}

// In the body's own file.
const std::string OWN_HAIR = hair_part(0, false);

// Gives all surfaces of the mesh the name of a look, since the looks of a model are found by that
// name.
Model::Part named(const char* surface, std::string part, MeshData mesh) {
    for (auto& own : mesh.surfaces) own.name = surface;
    return {std::move(part), std::move(mesh)};
}

// The first colour is the one that models come with, so a people needs at least one; the same
// holds for haircuts in body_model().
std::map<std::string, Paint> hair_look(const People& people) {
    return {{"hair", {.picture = hair_picture(people.hair.front().colour), .roughness = 0.7f}}};
}

Model body_model(const Folk& folk) {
    const Body& body = folk.body;
    const People& people = folk.people();
    const Build& build = people.build;
    Suit suit = first_suit(folk.race, body.female);
    const Cloth skin{people.skin, people.skin, 0};
    Model model{.bones = bones(build.joints(), build.scale),
                .to_bones = build.to_bones(),
                .looks = hair_look(people)};
    model.parts = {{"body_upper", std::move(suit.upper)},
                   {"body_lower", std::move(suit.lower)},
                   named("skin", "body_gloves", body.hands(skin)),
                   {"body_boots", std::move(suit.boots)},
                   named("face", "face", head(people.skull)),
                   named("hair", OWN_HAIR, hair(people.skull, people.haircuts.front(), false))};
    model.looks["paint"] = {.picture = std::move(suit.picture)};
    // Face 0 is built into the model; write_faces() numbers the ones to choose from 1.
    model.looks["face"] = {.picture = face_picture(people.face, people.skin, body.female, 0)};
    // The bones above are already scaled, so the meshes must follow or they would not fit them. It
    // has to come after the last part is in the list.
    for (auto& part : model.parts)
        for (Vec3& at : part.mesh.positions) at = grown(at, build.scale);
    model.clips = player_clips(body.female, build, people.bearing);
    return model;
}

// These write the files to choose from, and tell the manifest about them.

Value::List write_hair(const std::filesystem::path& own, const Folk& folk, Value::Map& parts) {
    Value::List colours, styles;
    const People& people = folk.people();
    for (const HairColour& hair : people.hair) {
        colours.push_back(fmt::format("hair/{}.png", hair.name));
        write_file(own / colours.back().text(), hair_picture(hair.colour));
    }
    for (int style = 0; style < std::ssize(people.haircuts); ++style) {
        const Haircut cut = people.haircuts[static_cast<std::size_t>(style)];
        for (const bool under_hat : {false, true}) {
            const std::string part = hair_part(style, under_hat);
            // Also for the hair in the body's own file: it needs no file of its own, but its
            // colours can be chosen like the others. So this comes before the `continue`.
            parts.set(part, Value::Map{{"color_files", colours}});
            if (part == OWN_HAIR) continue;
            const Model piece{.bones = bones(HUMAN),
                              .parts = {named("hair", part, hair(people.skull, cut, under_hat))},
                              .looks = hair_look(people)};
            write_file(own / "parts" / (part + ".glb"), write_glb(piece));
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
        write_file(own / faces.back().text(),
                   face_picture(folk.people().face, folk.people().skin, folk.body.female, face));
    }
    parts.set("face", Value::Map{{"texture_variant_files", std::move(faces)}});
}

void write_player(const std::filesystem::path& folder, const Folk& folk) {
    const auto own = folder / folk.model;
    write_file(own / (folk.model + ".glb"), write_glb(body_model(folk)), Form::packed);
    // Filled by both calls below, so the manifest can be written only after them.
    Value::Map parts;
    Value::List styles = write_hair(own, folk, parts);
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
        // The two bodies with clothes of their own stay out of the index.
        if (folk.wears.empty()) continue;
        // Cuts off "pc_", which leaves race, sex and body: "pc_1_0_fighter" is found under
        // "1_0_fighter". Every entry that wears another's clothes has to begin with these three
        // characters.
        by_body.set(folk.model.substr(3), folk.model);
        wears.set(folk.model, folk.wears);
    }
    write_json(folder / "players_index.json", Value::Map{{"class_to_model", Value::Map{}},
                                                         {"by_race_sex_body", std::move(by_body)},
                                                         {"wears", std::move(wears)}});
}

}  // namespace kv::sample
