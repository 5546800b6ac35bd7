/*
 * Writes the models, pictures and tables for what players can wear and hold: garments, hats,
 * cloaks and weapons, in the grades of GRADE_LOOKS. Each kind has a function that makes a file
 * name from a shape and a grade, and both the writers and the index use it, so the index points at
 * files that exist without reading them back. The index goes through item ids, finds the kind,
 * grade and name of an item and turns these into model parts. Small tables tie names to cuts and
 * hats, and some of them depend on their order.
 */
#include "sampleworld/wardrobe.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/files/image_codec.h"
#include "engine/scene/mesh_parts.h"
#include "sampleworld/grains.h"
#include "sampleworld/item_kinds.h"
#include "sampleworld/output.h"
#include "sampleworld/patterns.h"
#include "sampleworld/players.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

// Grades run from 0 to GRADES - 1 and index GRADE_LOOKS directly, so a new look adds a whole set
// of files by itself.
constexpr int GRADES = static_cast<int>(GRADE_LOOKS.size());

Value::Map part(const std::string& glb, const char* slot) { return {{"glb", glb}, {"slot", slot}}; }

// Grade 0 keeps the bare name, higher ones get two underscores and the name of their look. Those
// names must differ from each other, or one grade's files would overwrite another's.
std::string graded(const std::string& name, int grade) {
    return grade > 0 ? name + "__" + GRADE_LOOKS[static_cast<std::size_t>(grade)].name : name;
}

// --- clothes ---

// How the eight names of breastplates, jackets and robes are cut.
constexpr std::array CUTS{Cloth::armoured, Cloth::belted, Cloth::plain,    Cloth::robe,
                          Cloth::armoured, Cloth::belted, Cloth::armoured, Cloth::belted};

// `leather`: how much of the cloth it takes the place of.
Cloth cloth_of(int grade, Cloth::Cut cut, float leather) {
    const GradeLook& look = GRADE_LOOKS[static_cast<std::size_t>(grade)];
    const auto sewn = [](Colour colour) { return Stuff(colour, &grains::SEWN); };
    // Plate takes its colour from cloth and metal and does not look at `leather`; the other cuts
    // mix in the lightened colour of the grip by that share.
    if (cut == Cloth::armoured)
        return {sewn(look.cloth.mixed(look.metal, 0.6f)), sewn(look.trim), 0.45f, cut};
    return {sewn(look.cloth.mixed(look.grip.lightened(0.15f), leather)), sewn(look.trim), 0.35f,
            cut};
}

struct Garment {
    // named() finds the garment of an item by this.
    std::string_view icon;  // of its items
    // Serves three times: in the file name, as the name of the mesh part and as the slot in the
    // index. Changing it changes all three together.
    const char* slot;
    float leather;
    // A plain function pointer. The lambdas in the table capture nothing, which is what lets them
    // convert to it.
    MeshData (*sew)(const Body& body, const Cloth& cloth);
};
// Only the chest goes through patterned(), and write_garments gives it the picture from pattern()
// to match.
constexpr Garment GARMENTS[]{
    {"chest", "upper", 0,
     [](const Body& body, const Cloth& cloth) { return body.upper(patterned(cloth)); }},
    {"legs", "lower", 0.5f, [](const Body& body, const Cloth& cloth) { return body.lower(cloth); }},
    {"gloves", "gloves", 0.8f,
     [](const Body& body, const Cloth& cloth) { return body.hands(cloth); }},
    {"boots", "boots", 0.9f, [](const Body& body, const Cloth& cloth) { return body.feet(cloth); }},
};
// Runs parallel to CUT_NAMES: the place of a cut here picks its name there, so "plate" stands
// third like `armoured`. Keep both in the same order and length.
constexpr std::array SEWN{Cloth::plain, Cloth::belted, Cloth::armoured, Cloth::robe};
constexpr std::array CUT_NAMES{"plain", "belted", "plate", "robe"};

// Robes have their own cut only above the waist: trousers, gloves and shoes are the plain ones.
Cloth::Cut cut_of(const Garment& garment, Cloth::Cut cut) {
    // Wrapped in a string_view so that the text is compared; two char pointers would compare
    // addresses.
    return cut == Cloth::robe && std::string_view(garment.slot) != "upper" ? Cloth::plain : cut;
}

std::string garment_file(const Garment& garment, Cloth::Cut cut, int grade, bool female) {
    // cut_of() comes first, so a robe asked for with the lower garment gives
    // items/armor/lower_plain_f.glb for a woman at grade 0. Whatever it returns must be in SEWN,
    // as the search is not tested for failure.
    const auto name = CUT_NAMES[static_cast<std::size_t>(
        std::ranges::find(SEWN, cut_of(garment, cut)) - SEWN.begin())];
    return graded(fmt::format("items/armor/{}_{}_{}", garment.slot, name, female ? "f" : "m"),
                  grade) +
           ".glb";
}

void write_garments(const std::filesystem::path& folder) {
    const Bytes sewn = grains::sewn(), metal = grains::hammered();
    for (const Garment& garment : GARMENTS)
        for (const Cloth::Cut cut : SEWN) {
            // Passes over a cut that would only stand in for another. Robes exist for the chest
            // alone; for the other three garments the name would be that of the plain cut and the
            // same file would be written twice.
            if (cut_of(garment, cut) != cut) continue;
            // The chest has a picture for each cut. Elsewhere the grain alone decides: hammered
            // metal for plate, sewn cloth for the rest.
            const Bytes picture = garment.icon == "chest"  ? pattern(cut)
                                  : cut == Cloth::armoured ? metal
                                                           : sewn;
            for (int grade = 0; grade < GRADES; ++grade)
                for (const bool female : {false, true}) {
                    const Model model{
                        .bones = bones(HUMAN),
                        .parts = {{garment.slot,
                                   garment.sew({female}, cloth_of(grade, cut, garment.leather))}},
                        .looks = {{"paint", {.picture = picture}}}};
                    write_file(folder / garment_file(garment, cut, grade, female),
                               write_glb(model));
                }
        }
}

// --- hats ---

struct Hat {
    const char* name;
    // Copied into the index as it stands, by entry_of().
    const char* hair;  // how it is worn below: beards belong to it
    void (*shape)(Sculpture& shape, const GradeLook& look);
};
Vec3 on_head(float ahead, float height, float right) {
    // Heights on the head are counted from 43 and stretched by 1.14, so 7 becomes 50.98. The other
    // two directions are passed on unchanged.
    return body_point(ahead, 43 + height * 1.14f, right);
}
// A ring slightly narrower one way than the other: a half of 4.3 gives 0.049 by 0.0456. Both bones
// are HEAD, so the ring follows the head and nothing else.
Ring hat_ring(float height, float half, Colour colour, float ahead = -0.2f) {
    return {on_head(ahead, height, 0), Vec2(half * 0.0114f, half * 0.0106f), colour, HEAD, HEAD};
}
// The order must be that of HatShape. add_hat() uses the enum as an index here, and write_hats()
// turns the index back into the enum.
constexpr Hat HATS[]{
    {"helm", "ah",
     [](Sculpture& shape, const GradeLook& look) {
         // Open before the face, low at the nape.
         const auto guard = [&](float height, float ahead, Vec2 half) {
             // Takes its two halves separately, unlike hat_ring, so that the lower rings can be
             // drawn in and moved back to leave the face free.
             return Ring{on_head(ahead, height, 0), half * 0.0114f, look.metal, HEAD, HEAD};
         };
         // Two rings at one height make a step. At 6.5 the helm widens from 4.1 to 4.3 and turns
         // to trim, at 7.2 it goes back to 4.05 and metal; the band between stands out with sharp
         // edges.
         shape.tube({guard(3.2f, -2.0f, {2.9f, 3.7f}), guard(5.6f, -1.5f, {3.4f, 3.85f}),
                     hat_ring(6.5f, 4.1f, look.metal, -0.3f), hat_ring(6.5f, 4.3f, look.trim),
                     hat_ring(7.2f, 4.3f, look.trim), hat_ring(7.2f, 4.05f, look.metal),
                     hat_ring(8.8f, 3.5f, look.metal), hat_ring(10.3f, 1.2f, look.metal)},
                    12);
         shape.colour = look.gem;
         // The crest runs from the brow over the top, highest at 11.6, and down to the nape.
         shape.tube({{on_head(2.6f, 9, 0), {0.006f, 0.004f}, look.gem, HEAD, HEAD},
                     {on_head(0, 11.6f, 0), {0.016f, 0.006f}, look.gem, HEAD, HEAD},
                     {on_head(-3.4f, 10.2f, 0), {0.014f, 0.005f}, look.gem, HEAD, HEAD},
                     {on_head(-5.2f, 6.6f, 0), {0.005f, 0.003f}, look.gem, HEAD, HEAD}},
                    6);
     }},
    {"hood", "ah",
     [](Sculpture& shape, const GradeLook& look) {
         // Lumps take the colour that was set last, unlike rings, which carry their own. The order
         // of these lines therefore matters: three lumps of cloth, then the tip in the colour of
         // the trim.
         shape.colour = look.cloth;
         shape.lump(on_head(-0.6f, 7, 0), Vec3(4.7f, 4.0f, 4.5f) * 0.01f, 0, 1, 14);
         shape.lump(on_head(-2.2f, 4.6f, 0), Vec3(3.5f, 4.6f, 4.5f) * 0.01f, 0, 1, 14);
         shape.lump(on_head(-1.2f, -1.2f, 0), Vec3(4.2f, 2.4f, 5.4f) * 0.01f, 0.02f, 2, 12);
         shape.colour = look.trim;
         shape.lump(on_head(-4.4f, 8.2f, 0), Vec3(2.2f, 1.6f, 1.4f) * 0.01f, 0, 3, 8);
     }},
    {"cap", "ah",
     [](Sculpture& shape, const GradeLook& look) {
         // The brim is almost flat, going from 6.4 wide to 4.2 while it rises only 0.4. Above it
         // come a band of trim up to 7.1 and a crown that narrows to 1.4.
         shape.tube({hat_ring(6.0f, 6.4f, look.trim), hat_ring(6.3f, 6.2f, look.cloth),
                     hat_ring(6.4f, 4.2f, look.trim), hat_ring(7.1f, 4.15f, look.trim),
                     hat_ring(7.1f, 4.0f, look.cloth), hat_ring(9.4f, 3.2f, look.cloth),
                     hat_ring(9.9f, 1.4f, look.cloth)},
                    12);
     }},
    {"circlet", "bh",
     [](Sculpture& shape, const GradeLook& look) {
         // Two rings half a unit apart make the band. The gem is a lump set 4.2 ahead, at the
         // band's upper edge.
         shape.tube(
             {hat_ring(6.1f, 4.25f, look.trim, -0.4f), hat_ring(6.6f, 4.3f, look.trim, -0.4f)}, 14);
         shape.colour = look.gem;
         shape.lump(on_head(4.2f, 6.6f, 0), Vec3(0.5f, 0.8f, 0.6f) * 0.01f, 0, 0, 6);
     }},
};
// From the number of an item's name to its shape. Each of the four shapes serves two of the eight
// names.
constexpr std::array<HatShape, 8> HAT_NAMES{HELM, HOOD, CAP, CIRCLET, HELM, CIRCLET, HOOD, CAP};

// Carries no mark for man or woman: one file fits both, as the parts of the helmet entry in
// entry_of() show.
std::string hat_file(const Hat& hat, int grade) {
    return graded(std::string("items/armor/head_") + hat.name, grade) + ".glb";
}

void write_hats(const std::filesystem::path& folder) {
    for (const Hat& hat : HATS)
        for (int grade = 0; grade < GRADES; ++grade) {
            Sculpture shape;
            // The place in the table is the shape, which works because `hat` is a reference into
            // HATS; a copy would have another address.
            add_hat(shape, static_cast<HatShape>(&hat - HATS),
                    GRADE_LOOKS[static_cast<std::size_t>(grade)]);
            write_file(folder / hat_file(hat, grade),
                       write_glb({.bones = bones(HUMAN), .parts = {{"head", shape.finish(true)}}}));
        }
}

// --- cloaks ---

constexpr int STRANDS = 5, KNOTS = 5;

// A height of the cloth: how far behind the middle of the body its middle and its edges hang, and
// half its width.
struct Drape {
    // In the units of body_point. `back` holds for the middle of the cloth and `edge` for both
    // sides.
    float height, back, edge, width;
};
// It comes out below the collar, lies on the shoulders and hangs from there.
constexpr Drape DRAPES[]{{41.2f, 4.1f, 1.2f, 5.1f}, {38.6f, 4.9f, 2.7f, 7.0f},
                         {33, 5.7f, 2.8f, 7.9f},    {24.5f, 6.5f, 2.9f, 8.9f},
                         {16, 7.2f, 3.2f, 9.8f},    {7.5f, 8.1f, 3.6f, 10.8f}};
// Three columns for each gap between strands and one to close the last: 3 * 4 + 1 = 13. Every
// third column thus lies right on a strand.
constexpr int ROWS = std::size(DRAPES), COLUMNS = 3 * (STRANDS - 1) + 1;  // of corners
// Knots sit at the heights from the second drape down, so there must be one drape more than knots.
static_assert(ROWS == KNOTS + 1);

// `across` goes from -1 at the left edge to 1; `fold` tells how far a fold stands out there.
Vec3 cloak_point(const Drape& drape, float across, float fold = 0) {
    // The square makes the cloth round, the same on both sides. In the last drape, halfway to an
    // edge gives 8.1 - 4.5 * 0.25 = 6.975 behind the body.
    const float back = std::lerp(drape.back, drape.edge, across * across) + fold;
    return body_point(-back, drape.height, across * drape.width);
}

// A cloth between strands of bones, with a collar that stays where it is.
Model cloak(ByteView cloth, ByteView collar) {
    Joints joints = HUMAN;
    // The joints of the cloak follow those of the body, strand by strand, so knot k of strand i
    // has the index HUMAN.size() + i * KNOTS + k; the weights below count on that. The first knot
    // hangs from the chest, each further one from the joint pushed just before it.
    for (int i = 0; i < STRANDS; ++i)
        for (int k = 0; k < KNOTS; ++k)
            joints.push_back(
                {fmt::format("Cloak_{}_{}", i, k),
                 k == 0 ? CHEST : static_cast<int>(joints.size()) - 1,
                 cloak_point(DRAPES[k + 1], static_cast<float>(i) * 2 / (STRANDS - 1) - 1)});
    MeshData sheet;
    sheet.surfaces.resize(2);
    sheet.surfaces[0].name = "cloth";
    for (int row = 0; row < ROWS; ++row)
        for (int i = 0; i < COLUMNS; ++i) {
            // Goes from 0 at the collar to 1 at the hem and steers the depth of the folds, the
            // picture's second coordinate and the shade.
            const float low = static_cast<float>(row) / (ROWS - 1);
            // Three corners to a fold, which gives each a steep side and a gentle one.
            constexpr std::array WAVE{0.1f, 0.8f, -0.9f};
            const float across = static_cast<float>(i) * 2 / (COLUMNS - 1) - 1, wave = WAVE[i % 3];
            // Scaling by `low` leaves the top row smooth and lets the folds grow to full depth at
            // the hem.
            sheet.positions.push_back(cloak_point(DRAPES[row], across, wave * low));
            sheet.coordinates.emplace_back((across + 1) / 2, low);
            // Darkens the hollows of the folds, more towards the hem. There a ridge of 0.8 keeps
            // 0.97 of the light and a hollow of -0.9 about 0.715.
            const float lit = 1 - 0.3f * low * (0.5f - wave / 2);
            sheet.colours.push_back(Colour{lit, lit, lit, 1}.pixel());
            // The last column lies on the last strand and has no neighbour, so `next` is held back
            // to the same strand; its share is 0 anyway.
            const int strand = i / 3, next = std::min(strand + 1, STRANDS - 1);
            // A corner follows the knot at its own height, which is row - 1, and the two top rows
            // share the first. Row 3 on strand 2 gives HUMAN.size() + 12. The result must fit into
            // eight bits, so body and cloak together may have at most 256 joints.
            const auto knot = [&](int of) {
                return static_cast<std::uint8_t>(static_cast<int>(HUMAN.size()) + of * KNOTS +
                                                 std::max(row - 1, 0));
            };
            // 0, 1/3 or 2/3 of the way to the next strand. The two weights add up to 1.
            const float share = static_cast<float>(i % 3) / 3;
            sheet.joints.push_back({knot(strand), knot(next)});
            sheet.weights.emplace_back(1 - share, share, 0, 0);
            // The last row and column have added their corners but begin no square of their own,
            // as there is nothing beyond them to join.
            if (i + 1 == COLUMNS || row + 1 == ROWS) continue;
            // `b` lies to the right of `a` and `c` below it. Both triangles go round the same way,
            // which the normals depend on.
            const auto a = static_cast<std::uint32_t>(row * COLUMNS + i), b = a + 1,
                       c = a + COLUMNS;
            auto& list = sheet.surfaces[0].indices;
            list.insert(list.end(), {a, c, b, b, c, c + 1});
        }
    // Done while the sheet holds nothing but the cloth and before the collar's corners join it.
    fill_normals(sheet);
    Sculpture shape;
    shape.surface = "collar";
    // Bound to the chest alone, so the collar stays put while the strands swing.
    const auto ring = [](float height, float half) {
        return Ring{body_point(-0.1f, height, 0), Vec2(half * 0.0078f, half * 0.01f), WHITE, CHEST,
                    CHEST};
    };
    shape.tube({ring(40.2f, 5.9f), ring(41.6f, 5.2f), ring(43.2f, 2.7f)}, 12);
    MeshData top = shape.finish(true);
    // The collar's indices count from its own first corner. Once its corners stand behind those of
    // the cloth, they must be shifted by as many.
    const std::uint32_t first = add_corners(sheet, top);
    sheet.surfaces[1] = top.surfaces[0];
    for (std::uint32_t& corner : sheet.surfaces[1].indices) corner += first;
    // The looks are matched by name: "cloth" and "collar" must be the names given to the two
    // surfaces above.
    return {.bones = bones(joints),
            .parts = {{"cloak", std::move(sheet)}},
            .looks = {{"cloth", {.picture = {cloth.begin(), cloth.end()}, .two_sided = true}},
                      {"collar", {.picture = {collar.begin(), collar.end()}, .two_sided = true}}}};
}

Value cloak_strands() {
    Value::List strands;
    for (int i = 0; i < STRANDS; ++i) {
        Value::List strand;
        // The names have to be spelled as in cloak(), with the knots from the collar downwards.
        for (int k = 0; k < KNOTS; ++k) strand.push_back(fmt::format("Cloak_{}_{}", i, k));
        strands.push_back(std::move(strand));
    }
    return Value::Map{{"kind", "grid"}, {"strands", std::move(strands)}};
}

// Cloth with a border and the sign of a lighthouse.
Bytes cloak_picture(const GradeLook& look, bool plain) {
    const std::string trim = look.trim.hex_text();
    // The border runs along both sides and near the bottom, which is the hem; the top gets none,
    // as it lies under the collar.
    std::string svg = fmt::format(
        R"(<svg xmlns="http://www.w3.org/2000/svg" width="64" height="64">)"
        R"(<rect width="64" height="64" fill="#{}"/>)"
        R"(<path d="M0 58 L64 58 M2 0 L2 64 M62 0 L62 64" stroke="#{}" stroke-width="4"/>)",
        look.cloth.hex_text(), trim);
    if (!plain)
        svg += fmt::format(
            R"(<path d="M29 28 L35 28 L37 44 L27 44Z M28 25 L36 25 L32 20Z" fill="#{0}"/>)"
            R"(<path d="M38 24 L50 19 M38 26 L50 27 M26 24 L14 19 M26 26 L14 27" stroke="#{0}")"
            R"( stroke-width="1.6"/>)",
            trim);
    return encode_png(*draw_svg(svg + "</svg>", 2), 9);
}

std::string cloak_file(int grade) { return graded("items/cloaks/cloak", grade) + ".glb"; }

void write_cloaks(const std::filesystem::path& folder) {
    Value::Map visuals;
    for (int grade = 0; grade < GRADES; ++grade) {
        const GradeLook& look = GRADE_LOOKS[static_cast<std::size_t>(grade)];
        // The two lowest grades go without the sign.
        const Bytes cloth = cloak_picture(look, grade < 2),
                    collar = encode_png(Image(4, 4, look.trim), 9);
        const std::string name = graded("items/cloaks/cloak", grade);
        write_file(folder / (name + ".glb"), write_glb(cloak(cloth, collar)));
        write_json(folder / (name + ".cloth.json"), cloak_strands());
        write_file(folder / (name + ".png"), cloth);
        write_file(folder / (name + "_collar.png"), collar);
        // The keys count from 1, so grade 0 is "1". The `enchant` list below uses the same keys.
        visuals.set(std::to_string(grade + 1), Value::Map{{"note", grade > 0 ? look.name : "plain"},
                                                          {"mesh", "cloak"},
                                                          {"cloth", name + ".png"},
                                                          {"collar", name + "_collar.png"}});
    }
    // Made once, in the colours of grade 0, and written again under the name of each model in
    // FOLKS.
    const Bytes plain = write_glb(cloak(cloak_picture(GRADE_LOOKS[0], true),
                                        encode_png(Image(4, 4, GRADE_LOOKS[0].trim), 9)));
    for (const Folk& folk : FOLKS) {
        write_file(folder / "items/cloaks" / (folk.model + ".glb"), plain);
        write_json(folder / "items/cloaks" / (folk.model + ".cloth.json"), cloak_strands());
    }
    Value::List enchant;
    // One step up for every three levels: 0 to 2 give "1", 3 to 5 give "2". Level 20 asks for "7",
    // and the minimum keeps it within the looks there are.
    for (int level = 0; level <= 20; ++level)
        enchant.push_back(std::to_string(1 + std::min(level / 3, GRADES - 1)));
    write_json(folder / "cloaks.json", Value::Map{{"model", "items/cloaks/%s.glb"},
                                                  {"mesh", "cloak"},
                                                  {"enchant", std::move(enchant)},
                                                  {"visuals", std::move(visuals)}});
}

// --- weapons ---

std::string weapon_file(const WeaponKind& kind, int grade) {
    return graded(fmt::format("items/weapons/w_{}", kind.icon), grade) + ".glb";
}

void write_weapons(const std::filesystem::path& folder) {
    constexpr int FIRST_GLOWING = 5;
    Value::Map glowing;
    for (const WeaponKind& kind : WEAPON_KINDS)
        for (int grade = 0; grade < GRADES; ++grade) {
            const GradeLook& look = GRADE_LOOKS[static_cast<std::size_t>(grade)];
            Sculpture shape;
            kind.shape(shape, look);
            const std::string file = weapon_file(kind, grade);
            write_file(folder / file,
                       write_glb({.parts = {{"weapon", shape.finish()}},
                                  .looks = {{"blade", {.roughness = 0.35f, .metal = 0.3f}}}}));
            // Lower grades get their model but no entry in the table of effects.
            if (grade < FIRST_GLOWING) continue;
            // The layers differ only in the colour of the gem. The picture they share is drawn at
            // the end of this function.
            const Value::Map layer{{"image", "items/weapons/fx/flow.png"},
                                   {"wrap", "r"},
                                   {"tile", Value::List{2, 1}},
                                   {"move", Value::List{0.35, 0.05}},
                                   {"colour", look.gem.hex_text()},
                                   {"strength", 0.8},
                                   {"pulse", 2.5}};
            // Filed under the path of the model; "blade" has to be the name its look was given
            // above.
            glowing.set(file, Value::Map{{"blade", Value::Map{{"blend", "off"},
                                                              {"two", false},
                                                              {"layers", Value::List{layer}}}}});
        }
    write_json(folder / "items/weapons/weapon_fx.json", glowing);

    constexpr int EDGE = 64;
    Image flow(EDGE, EDGE);
    for (int y = 0; y < EDGE; ++y)
        for (int x = 0; x < EDGE; ++x) {
            const float turn = 2 * 3.14159265f / EDGE, u = static_cast<float>(x) * turn,
                        v = static_cast<float>(y) * turn;
            // u and v go once round a full circle across the picture, and inside the sines they
            // are taken only in whole multiples. The pattern therefore meets itself at all four
            // edges and can be repeated without a seam.
            const float wave = std::sin(u * 2 + std::sin(v) * 1.6f) *
                               std::sin(v * 2 + std::cos(u) * 1.3f),
                        lit = std::pow(std::abs(wave), 3.0f);
            flow.set(x, y, {lit, lit, lit, 1});
        }
    write_file(folder / "items/weapons/fx/flow.png", encode_png(flow, 9));
}

// --- the index ---

template <class List>
auto* named(const List& list, std::string_view icon) {
    // Gives a pointer into the list itself, or null when no entry has that icon. Callers use the
    // null to go on to the next kind.
    const auto found = std::ranges::find(list, icon, [](const auto& entry) { return entry.icon; });
    return found == std::end(list) ? nullptr : &*found;
}

Value::Map weapon_entry(const WeaponKind& kind, int grade) {
    Value::List models;
    const std::string file = weapon_file(kind, grade);
    // One hand gives the right model alone, 0 or less the left alone, and two give both from the
    // same file. The right one carries no "hand" mark.
    if (kind.hands > 0) models.push_back(Value::Map{{"glb", file}});
    if (kind.hands != 1) models.push_back(Value::Map{{"glb", file}, {"hand", "left"}});
    Value::Map entry{{"type", "weapon"}, {"models", std::move(models)}};
    // An empty stance leaves the key out altogether.
    if (*kind.stance) entry.set("anim_suffix", kind.stance);
    return entry;
}

// `parts` tells what a body wears.
template <class Parts>
Value::Map armour_entry(int body_part, Parts parts) {
    Value::Map by_model;
    // Models with clothes of their own in `wears` get no parts, so they are missing from the
    // entry.
    for (const Folk& folk : FOLKS)
        if (folk.wears.empty()) by_model.set(folk.model, parts(folk.body.female));
    return {{"type", "armor"}, {"body_part", body_part}, {"parts", std::move(by_model)}};
}

Value::Map entry_of(int id, const Sort& sort) {
    const std::string_view icon = sort.kind->icon;
    if (const WeaponKind* weapon = named(WEAPON_KINDS, icon))
        return weapon_entry(*weapon, sort.grade);
    // Weapons have returned by now, so only their names may go beyond the eight entries of CUTS.
    const Cloth::Cut cut = CUTS[sort.name];
    // Asked by id and before the icon, so a costume always comes out as a full set of garments,
    // even if its icon is that of a single one.
    if (std::ranges::find(COSTUMES, id) != COSTUMES.end())
        return armour_entry(16, [&](bool female) {
            Value::List all;
            for (const Garment& garment : GARMENTS)
                all.push_back(part(garment_file(garment, cut, sort.grade, female), garment.slot));
            return all;
        });
    if (const Garment* garment = named(GARMENTS, icon))
        return armour_entry(
            icon == "chest" && cut == Cloth::robe ? 15 : sort.kind->slot, [&](bool female) {
                return Value::List{
                    part(garment_file(*garment, cut, sort.grade, female), garment->slot)};
            });
    if (icon == "cloak")
        return armour_entry(sort.kind->slot, [&](bool) {
            return Value::List{part(cloak_file(sort.grade), "cloak")};
        });
    // For an icon that nothing here can dress, the empty map tells index() to leave the item out.
    if (icon != "helmet") return {};
    const Hat& hat = HATS[HAT_NAMES[sort.name]];
    Value::Map entry = armour_entry(sort.kind->slot, [&](bool) {
        return Value::List{part(hat_file(hat, sort.grade), "head")};
    });
    entry.set("hair", hat.hair);
    return entry;
}

Value::Map index() {
    Value::Map table;
    const auto add = [&](int id) {
        const Sort sort = sort_of(id);
        if (!sort.kind) return;
        Value::Map entry = entry_of(id, sort);
        // Tested before the name is set, as the name alone would make the entry look filled.
        if (entry.empty()) return;
        entry.set("name", sort.kind->names[sort.name].russian);
        table.set(std::to_string(id), std::move(entry));
    };
    for (int id = 1; id <= LAST_ITEM; ++id) add(id);
    for (const int id : COSTUMES) add(id);
    return table;
}

}  // namespace

void add_hat(Sculpture& shape, HatShape hat, const GradeLook& look) {
    // The lumps of the hood and the circlet name no bone and take this one. It stays set
    // afterwards, so whoever goes on shaping the same sculpture must choose a bone again.
    shape.bone = HEAD;
    HATS[hat].shape(shape, look);
}

void write_wardrobe(const std::filesystem::path& folder) {
    write_garments(folder);
    write_hats(folder);
    write_cloaks(folder);
    write_weapons(folder);
    // The index is built from ids and tables alone, so it does not depend on the order of the
    // writers above.
    write_json(folder / "items_index.json", index(), Form::packed);
}

}  // namespace kv::sample
