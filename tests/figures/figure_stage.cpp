/*
 * Makes a small set of character content by code, so that figures can be built without real
 * assets. Functions shape the models (cloak, sabre, buckler, helmet, beast), others form the index
 * entries, and write_content stores them all as GLB, JSON and PNG files below one folder. The
 * files refer to each other by path, bone, clip and surface name, so a name changed in one place
 * has to change in the others. figure_content does the writing on its first call and hands out the
 * same folder from then on.
 */
#include "figure_stage.h"

#include "engine/files/image_codec.h"
#include "sampleworld/output.h"
#include "sampleworld/players.h"

namespace fs = std::filesystem;

namespace kv::sample {
namespace {

// Four strands of six knots give 24 bones, "Cloak_0_0" to "Cloak_3_5". Both cloak and cloak_bones
// count with these, so that the names in the model and in its cloth file agree.
constexpr int STRANDS = 4, KNOTS = 6;

// Hangs from the shoulders to the calves; every knot is a bone.
Model cloak() {
    Model model{.bones = bones(HUMAN)};
    // Must be read before the knots are added: it is the index of the first cloak bone, from which
    // the vertices find theirs.
    const int chest = CHEST, first = static_cast<int>(model.bones.size());
    // Gives the place of a knot and, for fractions, of points between knots. Row 0 lies at height
    // 40.5 with a half width of 5.2, row 5 at 8.5 with 8.2, so the cloak widens and leans back on
    // its way down. Strand 0 is one edge and strand 3 the other.
    const auto knot = [](float strand, float row) {
        const float down = row / (KNOTS - 1), wide = 5.2f + down * 3;
        return body_point(-3.9f - down * 3, 40.5f - down * 32,
                          (strand / (STRANDS - 1) * 2 - 1) * wide);
    };
    // Strand by strand, so that a knot's bone is first + strand * KNOTS + row. The skinning below
    // relies on this order.
    for (int strand = 0; strand < STRANDS; ++strand)
        for (int row = 0; row < KNOTS; ++row) {
            const auto s = static_cast<float>(strand), r = static_cast<float>(row);
            // A bone's move is relative to its parent: the chest for the top row, otherwise the
            // knot above, which was pushed just before and is therefore the last bone.
            const Vec3 from = row > 0 ? knot(s, r - 1) : HUMAN[CHEST].at;
            const int parent = row > 0 ? static_cast<int>(model.bones.size()) - 1 : chest;
            model.bones.push_back({"Cloak_" + std::to_string(strand) + "_" + std::to_string(row),
                                   parent,
                                   {.move = knot(s, r) - from}});
        }

    constexpr int FINE = 3;  // faces between two knots
    // Nine faces across and fifteen down, which takes 10 by 16 vertices.
    constexpr int ACROSS = (STRANDS - 1) * FINE, DOWN = (KNOTS - 1) * FINE;
    MeshData mesh;
    auto& surface = mesh.surfaces.emplace_back();
    surface.name = "cloth";
    for (int y = 0; y <= DOWN; ++y)
        for (int x = 0; x <= ACROSS; ++x) {
            const float strand = static_cast<float>(x) / FINE, row = static_cast<float>(y) / FINE;
            mesh.positions.push_back(knot(strand, row));
            mesh.normals.emplace_back(-1, 0, 0);
            mesh.coordinates.emplace_back(strand / (STRANDS - 1), row / (KNOTS - 1));
            // The last two rows of vertices, so a whole band of faces gets the hem's colour.
            const bool hem = y >= DOWN - 1;
            mesh.colours.push_back((hem ? Colour::hex(0xE0B860) : Colour::hex(0x9C2F3A)).pixel());
            // Held one short of the end so that the neighbours s + 1 and r + 1 exist. At the right
            // edge strand is 3, s stays 2 and a becomes 1, which gives all the weight to the last
            // strand.
            const int s = std::min(static_cast<int>(strand), STRANDS - 2),
                      r = std::min(static_cast<int>(row), KNOTS - 2);
            const float a = strand - static_cast<float>(s), b = row - static_cast<float>(r);
            // Joints are stored in one byte, so body bones and cloak bones together must not
            // exceed 256.
            const auto bone = [&](int i, int k) {
                return static_cast<std::uint8_t>(first + (s + i) * KNOTS + r + k);
            };
            mesh.joints.push_back({bone(0, 0), bone(1, 0), bone(0, 1), bone(1, 1)});
            // In the same order as the joints above, and with a sum of 1. At x = 4, y = 0 the
            // strand is 1.33, so strands 1 and 2 get about 0.67 and 0.33, and the lower knots
            // nothing.
            mesh.weights.emplace_back((1 - a) * (1 - b), a * (1 - b), (1 - a) * b, a * b);
            // The last column and row only close the faces that began before them; they start
            // none.
            if (x == ACROSS || y == DOWN) continue;
            const auto corner = static_cast<std::uint32_t>(y * (ACROSS + 1) + x);
            const std::uint32_t below = corner + ACROSS + 1;
            for (const std::uint32_t i : {corner, below, corner + 1, corner + 1, below, below + 1})
                surface.indices.push_back(i);
        }
    model.parts = {{"cloak", std::move(mesh)}};
    // Keyed by the surface's name. The cloth is a single layer, so without two_sided its inside
    // could vanish when it swings.
    model.looks["cloth"] = {.two_sided = true};
    return model;
}

// Has no bones, since a weapon is hung on a hand; the grip lies around the origin and the blade
// runs along +x. The guard is drawn last and still belongs to the surface "grip", as only the
// colour changes before it.
Model sabre() {
    Sculpture shape;
    shape.surface = "steel";
    shape.colour = Colour::hex(0xC8D0DC);
    shape.rod({0.02f, 0, 0}, {0.2f, 0.006f, 0}, 0.009f, 0.007f, 4);
    shape.rod({0.2f, 0.006f, 0}, {0.25f, 0.016f, 0}, 0.007f, 0.001f, 4);
    shape.surface = "grip";
    shape.colour = Colour::hex(0x6B4A32);
    shape.rod({-0.03f, 0, 0}, {0.02f, 0, 0}, 0.006f, 0.006f);
    shape.colour = Colour::hex(0xD8A840);
    shape.rod({0.02f, -0.022f, 0}, {0.02f, 0.022f, 0}, 0.006f, 0.006f);
    return {.parts = {{"sabre", shape.finish()}},
            .looks = {{"steel", {.roughness = 0.3f, .metal = 0.6f}}}};
}

Model buckler() {
    Sculpture shape;
    shape.colour = Colour::hex(0x3F5F8C);
    shape.lump({0, 0, -0.02f}, {0.07f, 0.07f, 0.012f}, 0, 1, 12);
    shape.colour = Colour::hex(0xE0C060);
    // Sits 0.01 further along -z than the disc with the same depth, so it stands out instead of
    // sinking in.
    shape.lump({0, 0, -0.03f}, {0.02f, 0.02f, 0.012f}, 0, 1, 8);
    return {.parts = {{"buckler", shape.finish()}}};
}

Model helmet() {
    Sculpture shape;
    // Follows the head alone. The whole human skeleton goes into the model so that this index
    // means the same bone as in the body.
    shape.bone = HEAD;
    shape.colour = Colour::hex(0xB8BEC8);
    shape.lump(body_point(0, 50, 0), {0.046f, 0.045f, 0.044f}, 0, 1, 10);
    return {.bones = bones(HUMAN), .parts = {{"helmet", shape.finish(true)}}};
}

Model beast() {
    // The seat is at 0.16, just the body's centre of 0.05 plus its 0.11 in height, so a rider sits
    // on the back and not inside it.
    const Joints joints{{"Root", -1, {0, 0, 0}}, {"Seat", 0, {0, 0.16f, 0}}};
    Sculpture shape;
    shape.colour = Colour::hex(0x8A6A48);
    shape.lump({0, 0.05f, 0}, {0.3f, 0.11f, 0.1f}, 0.03f, 3, 10);
    shape.lump({0.36f, 0.2f, 0}, {0.09f, 0.07f, 0.06f}, 0.03f, 4);
    for (const float x : {-0.2f, 0.2f})
        for (const float z : {-0.07f, 0.07f}) shape.rod({x, 0, z}, {x, FLOOR, z}, 0.035f, 0.025f);
    // An empty pose keeps the beast still, but the clip has to exist, because npc_beast.json names
    // "Wait" as its waiting clip.
    const Clip wait = make_clip(
        "Wait", 1, [](float) { return Pose(); }, joints);
    return {.bones = bones(joints), .parts = {{"beast", shape.finish(true)}}, .clips = {wait}};
}

void write_model(const fs::path& folder, const std::string& name, const Model& model) {
    write_file(folder / name, write_glb(model));
}

Value cloak_bones() {
    Value::List strands;
    for (int strand = 0; strand < STRANDS; ++strand) {
        Value::List knots;
        // From the shoulder down to the hem, the same order in which the bones are chained.
        for (int row = 0; row < KNOTS; ++row)
            knots.push_back("Cloak_" + std::to_string(strand) + "_" + std::to_string(row));
        strands.push_back(std::move(knots));
    }
    return Value::Map{{"kind", "grid"}, {"strands", std::move(strands)}};
}

// Takes more by value and adds type and parts to that copy, so extra entries such as "hair" are
// kept. Both fighters share one file.
Value armour(const char* file, const char* slot, Value::Map more) {
    const Value parts = Value::List{Value::Map{{"glb", file}, {"slot", slot}}};
    more.set("type", "armor");
    more.set("parts", Value::Map{{"human_male_fighter", parts}, {"human_female_fighter", parts}});
    return more;
}

Value weapon(const char* stance, Value::List models) {
    return Value::Map{{"type", "weapon"}, {"anim_suffix", stance}, {"models", std::move(models)}};
}

void write_content(const fs::path& root) {
    const fs::path folder = root / "characters";
    write_players(folder);
    const Cloth mail{Colour::hex(0x8C98A8), Colour::hex(0xB88A3C), 0.35f, Cloth::armoured};
    write_model(folder, "items/mail.glb",
                {.bones = bones(HUMAN), .parts = {{"mail", Body{}.upper(mail, WHITE)}}});
    write_model(folder, "items/helmet.glb", helmet());
    write_model(folder, "items/cloak.glb", cloak());
    write_model(folder, "items/weapons/w_sabre.glb", sabre());
    write_model(folder, "items/weapons/w_buckler.glb", buckler());
    write_model(folder, "npc_beast/npc_beast.glb", beast());
    write_json(folder / "npc_beast/npc_beast.json",
               Value::Map{{"basic", Value::Map{{"wait", "Wait"}}}});

    // Lies beside cloak.glb under the same stem; the cloak for the male fighter further down gets
    // such a file as well.
    write_json(folder / "items/cloak.cloth.json", cloak_bones());

    const Value sword = Value::Map{{"glb", "items/weapons/w_sabre.glb"}};
    // The same sabre again, marked for the left hand; DUAL lists both, so one item arms two hands.
    const Value second = Value::Map{{"glb", "items/weapons/w_sabre.glb"}, {"hand", "left"}};
    const Value shield = Value::Map{{"glb", "items/weapons/w_buckler.glb"}};
    write_json(
        folder / "items_index.json",
        Value::Map{{std::to_string(SABRE), weapon("1HS", {sword})},
                   {std::to_string(DUAL), weapon("Dual", {sword, second})},
                   {std::to_string(BUCKLER), weapon("", {shield})},
                   {std::to_string(MAIL), armour("items/mail.glb", "upper", {})},
                   {std::to_string(HELMET), armour("items/helmet.glb", "head", {{"hair", "none"}})},
                   {std::to_string(CLOAK), armour("items/cloak.glb", "cloak", {})}});
    write_json(folder / "npc_index.json",
               Value::Map{{std::to_string(BEAST), Value::Map{{"model", "npc_beast"}}},
                          {std::to_string(GUARD),
                           Value::Map{{"model", "npc_guard__red"},
                                      {"humanoid", "human_male_fighter"},
                                      {"rhand", SABRE},
                                      {"scale", 1.5},
                                      {"basic", Value::Map{{"wait", "Wait_1HS_MFighter"}}}}},
                          {std::to_string(GHOST),
                           Value::Map{{"model", "npc_ghost"}, {"familiar", true}}}});
    write_json(folder / "players_index.json",
               Value::Map{{"class_to_model", Value::Map{{"10_1", "human_female_mystic"}}},
                          {"by_race_sex_body", Value::Map{{"0_0_fighter", "human_male_fighter"}}}});
    write_json(folder / "mounts.json", Value::Map{{"1", Value::Map{{"pose", "Ride"}}}});
    write_model(folder, "items/cloaks/human_male_fighter.glb", cloak());
    write_json(folder / "items/cloaks/human_male_fighter.cloth.json", cloak_bones());
    // With the body's name in place of %s the path leads to the file written just above. Visual 2
    // differs from 1 by its picture, and visual 7 names a mesh "wings" that the cloak model
    // doesn't contain.
    write_json(folder / "cloaks.json",
               Value::Map{{"model", "items/cloaks/%s.glb"},
                          {"mesh", "cloak"},
                          {"enchant", Value::List{"1", "1", "2"}},
                          {"visuals",
                           Value::Map{{"1", Value::Map{{"note", "plain"}, {"mesh", "cloak"}}},
                                      {"2", Value::Map{{"note", "striped"},
                                                       {"mesh", "cloak"},
                                                       {"cloth", "items/cloaks/striped.png"}}},
                                      {"7", Value::Map{{"note", "wings"}, {"mesh", "wings"}}}}}});
    Image stripes(8, 8, Colour::hex(0x2F6F8C));
    // Fills rows 0, 1, 4 and 5 of eight, an even pattern that also repeats without a seam when the
    // picture is tiled.
    for (int y = 0; y < 8; y += 4) stripes.fill({0, y, 8, 2}, Colour::hex(0xF0E0B0));
    write_file(folder / "items/cloaks/striped.png", encode_png(stripes, 1));

    const Value flow = Value::Map{{"image", "items/weapons/flow.png"},
                                  {"move", Value::List{-0.5, 0.0}},
                                  {"colour", "ff9040"},
                                  {"strength", 1.4}};
    // Both names must match: the path is the one used in the item index, and "grip" is a surface
    // of the sabre.
    write_json(folder / "items/weapons/weapon_fx.json",
               Value::Map{{"items/weapons/w_sabre.glb",
                           Value::Map{{"grip", Value::Map{{"layers", Value::List{flow}}}}}}});
    write_file(folder / "items/weapons/flow.png", encode_png(stripes, 1));
}

}  // namespace
}  // namespace kv::sample

namespace kv {

const fs::path& figure_content() {
    static const TestFolder folder;
    // Statics in a function are set up once, in the order they are declared, so the folder exists
    // before the content is written into it, and later calls skip the writing. The flag is there
    // only to hang the call on.
    static const bool written = (sample::write_content(folder.path), true);
    (void)written;
    return folder.path;
}

}  // namespace kv
