/*
 * Builds the models of villagers and monsters from two tables, and one golem from lumps. For each
 * row, dressed makes clothes, skin, head, hair and hat as separate meshes, and join puts them into
 * one whose surfaces keep their names. Those names are what ties a surface to its look: face, hair
 * and paint. All figures use the HUMAN skeleton, so they can share the clips that villager_clips
 * makes for a stance.
 */
#include <numbers>

#include "engine/scene/mesh_parts.h"
#include "sampleworld/chance.h"
#include "sampleworld/clips.h"
#include "sampleworld/creatures.h"
#include "sampleworld/patterns.h"
#include "sampleworld/peoples.h"
#include "sampleworld/tailoring.h"
#include "sampleworld/wardrobe.h"

namespace kv::sample {
namespace {

constexpr Colour FAIR = Colour::hex(0xF1C9A5), TANNED = Colour::hex(0xD9A77E),
                 DARK = Colour::hex(0xA87654);
constexpr Colour LINEN = Colour::hex(0xE2D8C0), TEAL = Colour::hex(0x5E9C98),
                 WINE = Colour::hex(0x94505A), OCHRE = Colour::hex(0xCB9A4E),
                 MOSS = Colour::hex(0x75885C), NAVY = Colour::hex(0x46597A),
                 GREY = Colour::hex(0x7E848C), LEATHER = Colour::hex(0x7C5A40),
                 PLUM = Colour::hex(0x765A7E);

// Both colours get the same cloth grain; `loose` and `cut` are handed on as they are.
constexpr Cloth of(Colour main, Colour trim, Cloth::Cut cut = Cloth::plain, float loose = 0.3f) {
    return {{main, &fabric::CLOTH}, {trim, &fabric::CLOTH}, loose, cut};
}

// The rows below fill this by position, so a new field belongs at the end, with a default, or
// every row must change.
struct Resident {
    const char* name;
    Colour skin;
    // A `lower` left empty means that the figure has no legs or feet at all and is drawn as a
    // glowing, see-through one.
    Cloth upper, lower, boots;
    int face;
    // One row serves both sexes; dressed picks the haircut.
    Haircut men, women;
    Colour hair_colour;
    // The hat is a HatShape as a number, with -1 for a bare head; the grade picks an entry of
    // GRADE_LOOKS and is not read without a hat.
    int hat = -1, hat_grade = 0;
    const char* stance = "Hand";
    Race race = HUMANS;
    float ears = 0;  // their length; 0: as usual for the people
    bool bearded = false;
};

// Those who live here, in the order of their callings.
const Resident VILLAGERS[]{
    {"keeper", FAIR, of(NAVY, OCHRE, Cloth::belted), of(GREY, GREY),
     of(LEATHER, LEATHER, Cloth::belted), 1, WAVES, PLAITS, Colour::hex(0xC3CBD6), CAP, 2, "Hand",
     HUMANS, 0, true},
    {"smith", TANNED, of(LEATHER, GREY, Cloth::belted), of(GREY, GREY),
     of(LEATHER, GREY, Cloth::belted), 1, KNOT, TAIL, Colour::hex(0x35313A), -1, 0, "Hand", HUMANS,
     0, true},
    {"amber_seller", FAIR, of(OCHRE, WINE, Cloth::robe), of(WINE, WINE), of(LEATHER, LEATHER), 2,
     TAIL, LONG, Colour::hex(0xB2552C), CIRCLET, 3},
    {"harbour_master", TANNED, of(WINE, OCHRE, Cloth::belted, 0.45f), of(NAVY, NAVY),
     of(LEATHER, OCHRE, Cloth::belted), 3, TAIL, TAIL, Colour::hex(0x6E4A30), CAP, 4},
    {"runesmith", DARK, of(PLUM, TEAL, Cloth::robe), of(PLUM, PLUM), of(LEATHER, LEATHER), 4, LONG,
     LONG, Colour::hex(0xC3CBD6), HOOD, 6},
    {"warehouse_keeper", FAIR, of(MOSS, LEATHER, Cloth::belted), of(GREY, GREY),
     of(LEATHER, LEATHER), 0, PARTED, BOB, Colour::hex(0xD9B26A)},
    {"ferryman", TANNED, of(TEAL, LINEN, Cloth::belted), of(LINEN, LINEN), of(LEATHER, LEATHER), 2,
     PARTED, PLAITS, Colour::hex(0x6E4A30), CAP, 0},
    {"herbalist", FAIR, of(MOSS, LINEN, Cloth::robe), of(MOSS, MOSS), of(LEATHER, LEATHER), 0, LONG,
     PLAITS, Colour::hex(0x6E4A30)},
    {"lamplighter", DARK, of(GREY, OCHRE, Cloth::belted), of(NAVY, NAVY),
     of(LEATHER, OCHRE, Cloth::belted), 3, WAVES, BOB, Colour::hex(0x35313A), CAP, 7},
    {"guard", TANNED, of(Colour::hex(0x8E9AA6), TEAL, Cloth::armoured, 0.45f),
     of(NAVY, TEAL, Cloth::armoured), of(GREY, TEAL, Cloth::belted), 3, WAVES, KNOT,
     Colour::hex(0x35313A), HELM, 2, "Pole"},
};

// Made with the male body only, so the second haircut of a row is not used here. The gremlin must
// stay last: people_and_monsters copies the model at the end of its list under a second name.
const Resident MONSTERS[]{
    {"drowned", Colour::hex(0x8FB5A6),
     of(Colour::hex(0x4F6E70), Colour::hex(0x7C8C5C), Cloth::belted, 0.5f),
     of(Colour::hex(0x46585E), Colour::hex(0x46585E)),
     of(Colour::hex(0x3E4A4C), Colour::hex(0x3E4A4C)), 3, LONG, LONG, Colour::hex(0x5C7C5A)},
    {"bogling", Colour::hex(0x8FA860),
     of(Colour::hex(0x6E7A46), Colour::hex(0xC8B070), Cloth::belted, 0.8f),
     of(Colour::hex(0x7C9654), Colour::hex(0x7C9654), Cloth::plain, 0.5f),
     of(Colour::hex(0x7C9654), Colour::hex(0x7C9654)), 1, KNOT, LONG, Colour::hex(0x5C7040), -1, 0,
     "Fist", ORCS, 2.6f},
    {"troll", Colour::hex(0x8C9AA0),
     of(Colour::hex(0x7E8C92), Colour::hex(0x6E5240), Cloth::belted, 1.1f),
     of(Colour::hex(0x6E5240), Colour::hex(0x5E4636), Cloth::plain, 0.8f),
     of(Colour::hex(0x7E8C92), Colour::hex(0x7E8C92)), 3, KNOT, LONG, Colour::hex(0x4E5A50), -1, 0,
     "2HS", ORCS},
    {"ghost",
     Colour::hex(0xDCEAF4),
     of(Colour::hex(0xC4D8EA), Colour::hex(0xA6C4DE), Cloth::robe, 0.6f),
     {},
     {},
     4,
     LONG,
     LONG,
     Colour::hex(0xDDE8F2),
     HOOD,
     5},
    {"marauder", DARK, of(Colour::hex(0x5E4A44), Colour::hex(0xA6443C), Cloth::armoured),
     of(Colour::hex(0x4A4048), Colour::hex(0x4A4048)),
     of(Colour::hex(0x3E3430), Colour::hex(0xA6443C), Cloth::belted), 3, PARTED, LONG,
     Colour::hex(0x35313A), HOOD, 4, "1HS"},
    {"sentinel",
     Colour::hex(0xB8B0A0),
     of(Colour::hex(0xB8B0A0), Colour::hex(0xD9B25C), Cloth::armoured, 0.7f),
     of(Colour::hex(0xA69E90), Colour::hex(0xD9B25C), Cloth::armoured, 0.4f),
     of(Colour::hex(0xA69E90), Colour::hex(0xD9B25C), Cloth::belted),
     4,
     KNOT,
     LONG,
     {},
     HELM,
     7,
     "Pole"},
    {"gremlin", Colour::hex(0xA8C07A),
     of(Colour::hex(0x96704E), Colour::hex(0xC8A060), Cloth::belted),
     of(Colour::hex(0x6E5A48), Colour::hex(0x6E5A48)),
     of(Colour::hex(0xA8C07A), Colour::hex(0xA8C07A)), 2, KNOT, LONG, Colour::hex(0xB2552C), -1, 0,
     "Hand", ORCS, 3.2f},
};

// All meshes in one: nobody changes their clothes.
void join(MeshData& body, MeshData part, const char* surface = nullptr) {
    // The part counts its corners from its own start, so each index moves up: if `first` is 120,
    // its corner 3 becomes 123.
    const std::uint32_t first = add_corners(body, part);
    for (auto& old : part.surfaces) {
        // A given name gathers all surfaces of the part under it; without one they keep their own
        // and merge with those of the same name.
        const std::string name = surface ? surface : old.name;
        auto same = std::ranges::find(body.surfaces, name, &MeshData::Surface::name);
        // The insertion can invalidate the old iterator, so the one it returns is used from here
        // on.
        if (same == body.surfaces.end()) same = body.surfaces.insert(same, {.name = name});
        for (const std::uint32_t corner : old.indices) same->indices.push_back(corner + first);
    }
}

// Puts on from the body outwards, then gives each named surface its look. Everything must be
// joined before the mesh is moved into the model.
Model dressed(const Resident& who, bool female) {
    const Body body{female};
    // The variable hides the function of the same name, hence the qualified call.
    const People& people = sample::people(who.race, female);
    // A copy, because the ears and beard of this one resident must not change the whole people.
    Skull skull = people.skull;
    if (who.ears > 0) skull.ears = who.ears;
    skull.bearded = who.bearded && !female;
    // An unset main colour is the sign for no clothes below, so real trousers must not have the
    // default colour.
    const bool floats = who.lower.main == Colour{};  // nothing below the robe
    MeshData mesh = body.upper(patterned(who.upper));
    join(mesh, body.hands({who.skin, who.skin, 0}));
    // Lower body and feet are left out together; boots given in such a row would not be seen.
    if (!floats) {
        join(mesh, body.lower(who.lower));
        join(mesh, body.feet(who.boots));
    }
    join(mesh, head(skull), "face");
    // Helm and hood go without hair. A cap keeps it, but tells hair() about itself; a circlet or a
    // bare head gets the full cut.
    if (who.hat != HELM && who.hat != HOOD)
        join(mesh, hair(skull, female ? who.women : who.men, who.hat == CAP), "hair");
    if (who.hat >= 0) {
        Sculpture hat;
        add_hat(hat, static_cast<HatShape>(who.hat),
                GRADE_LOOKS[static_cast<std::size_t>(who.hat_grade)]);
        // Finished with its ties to the bones, so that the hat follows the head.
        join(mesh, hat.finish(true));
    }
    Model model{.bones = bones(HUMAN),
                .parts = {{"body", std::move(mesh)}},
                .clips = villager_clips(who.stance)};
    // The looks are found by surface name. The hair look is there even when no hair was made, and
    // the pattern follows the cut of the upper garment alone.
    model.looks = {{"face", {.picture = face_picture(people.face, who.skin, female, who.face)}},
                   {"hair", {.picture = hair_picture(who.hair_colour), .roughness = 0.7f}},
                   {"paint", {.picture = pattern(who.upper.cut)}}};
    // Replaces the whole look, so the pattern picture goes too and the surface becomes pale,
    // shining and partly clear.
    if (floats)
        model.looks["paint"] = {
            .colour = {1, 1, 1, 0.72f}, .light = {0.12f, 0.16f, 0.2f, 1}, .glass = true};
    return model;
}

// Boulders that have learnt to walk.
Model golem() {
    const Colour stone = Colour::hex(0x9A948C), moss = Colour::hex(0x7F9468);
    Sculpture shape;
    // Goes up by one with each lump, so that each gets a shape and a tone of its own, in a fixed
    // order: adding a lump in between changes all later ones.
    std::uint32_t seed = 1;
    const auto lump = [&](HumanJoint bone, Vec3 at, Vec3 half, Colour colour) {
        shape.bone = bone;
        // A chance of 0.5 leaves the colour as it is; the farther from that, the darker or lighter
        // the stone.
        const float tone = 0.92f + 0.16f * chance(seed, 3);
        shape.colour = colour * Colour{tone, tone, tone, 1};
        // Sizes are written in hundredths, while places go through body_point. Seven sides keep
        // the boulders coarse.
        shape.lump(body_point(at.x, at.y, at.z), half * 0.01f, 0.12f, ++seed, 7);
    };
    lump(PELVIS, {0, 27, 0}, {5.4f, 4.6f, 6.4f}, stone);
    lump(CHEST, {0.4f, 37, 0}, {7, 6.6f, 9}, stone);
    lump(CHEST, {-1, 42, 0}, {5, 2.6f, 7}, moss);
    lump(HEAD, {2.4f, 46, 0}, {3.8f, 3.6f, 4}, stone);
    for (const bool left : {false, true}) {
        // Counts on the left bones following one another in the same order as the right ones, so
        // that one distance leads from any right bone to its left twin.
        const int side = left ? L_CLAVICLE - R_CLAVICLE : 0;
        const float out = left ? -1 : 1;
        const auto limb = [&](HumanJoint bone, Vec3 at, Vec3 half) {
            // Only z changes sign, as the body is mirrored across the plane between left and
            // right.
            lump(static_cast<HumanJoint>(bone + side), at * Vec3(1, 1, out), half, stone);
        };
        limb(R_ARM, {0, 39, 8.4f}, {3.6f, 4, 3.4f});
        limb(R_FOREARM, {0, 30, 9}, {3.2f, 4.6f, 3.2f});
        limb(R_HAND, {0.6f, 22.5f, 9}, {4.2f, 4, 4});
        limb(R_THIGH, {0, 20.5f, 3.8f}, {3.6f, 5, 3.4f});
        limb(R_CALF, {0, 10, 4}, {3.4f, 5, 3.2f});
        limb(R_FOOT, {1.6f, 2.2f, 4}, {5, 2.6f, 3.8f});
        // Each round adds one eye on its own side. The surface must go back to paint afterwards,
        // or the limbs of the second round would shine as well.
        shape.surface = "glow";
        lump(HEAD, {5.6f, 46.8f, out * 1.7f}, Vec3(0.75f), Colour::hex(0xF6C46A));
        shape.surface = "paint";
    }
    // Comes after the last lump and before finish, since it rebuilds all triangles made so far
    // with hard edges.
    shape.facet();
    return {.bones = bones(HUMAN),
            .parts = {{"body", shape.finish(true)}},
            .clips = villager_clips("Fist"),
            .looks = {{"glow", {.light = {0.6f, 0.4f, 0.15f, 1}}}}};
}

}  // namespace

std::vector<Creature> people_and_monsters() {
    std::vector<Creature> all;
    // Each villager comes twice, the man first: keeper_m, then keeper_f. Monsters keep their bare
    // names.
    for (const Resident& villager : VILLAGERS)
        for (const bool female : {false, true})
            all.push_back(
                {std::string(villager.name) + (female ? "_f" : "_m"), dressed(villager, female)});
    for (const Resident& monster : MONSTERS) all.push_back({monster.name, dressed(monster, false)});
    // The model is copied into the new entry before the list grows, so back() still means the
    // gremlin.
    all.push_back({"gremlin_m00", all.back().model});
    all.push_back({"stone_eater", golem()});
    return all;
}

}  // namespace kv::sample
