/*
 * Makes the first clothes of each race and sex as three meshes with one picture on them. SUITS
 * holds a Plan for each; first_suit picks one, has Body build the meshes from its numbers and
 * colours, and turns its SVG drawing into the picture. Solid extras such as collars, pelts and
 * pouches are added to the upper mesh by the plan's more function, which shapes a Sculpture
 * through wrap and pouch. Skin colours come from people, so that bare parts in the drawing match
 * the body. The drawings are laid out in fixed sheets, and the grains given to the cloth decide
 * which sheet lies on which part.
 */
#include "sampleworld/suits.h"

#include <fmt/format.h>

#include "sampleworld/peoples.h"
#include "sampleworld/tailoring.h"

namespace kv::sample {
namespace {

// For parts in one plain colour. A Stuff keeps only the pointer to its grain, so the grain has to
// live as long as the Stuff does.
Stuff dyed(std::uint32_t rgb) { return {Colour::hex(rgb), &fabric::BARE}; }

// Everything that sets one suit apart from the others. The numbers shape the meshes, more adds
// solid parts, and draw paints the picture.
struct Plan {
    float skirt;  // its length
    // Goes unchanged into the cloth of all three meshes: upper, lower and boots.
    float loose;
    // Plain colours of the lower mesh and the boots. The fourth drawn sheet has hips as its ground
    // in every suit, and the fifth has shoes in all but the gown with bare shoulders, so change
    // the number and the drawing together, or the plain and the drawn parts no longer match.
    std::uint32_t hips, shoes;
    // Empty where the table says nullptr. Calling an empty std::function throws, so whoever gets
    // it has to test it first.
    std::function<void(Sculpture&)> more;
    // A plain function pointer, so the lambdas in the table can't capture anything. Each must take
    // both colours, even where it paints no skin.
    SuitDrawing (*draw)(const std::string& skin, const std::string& shade);
};

// Cloth around the shoulders: heights and half its depth and width there.
struct Wrap {
    // In hundredths, as wrap multiplies them by 0.01. The depth goes along x and the width along
    // z, so a ring may be wider than it is deep.
    float height, deep, wide;
};
// Joins the rings in the order given, so a list may go up, inwards and down again to show an edge
// with some thickness. Both bones of each ring are CHEST, so the cloth moves stiffly with the
// chest and does not follow the arms or the head.
void wrap(Sculpture& shape, std::initializer_list<Wrap> rings, const Stuff& colour) {
    std::vector<Ring> tube;
    for (const auto& [height, deep, wide] : rings)
        tube.push_back({body_point(0, height, 0), Vec2(deep, wide) * 0.01f, colour, CHEST, CHEST});
    shape.tube(tube, 14);
}

// Goes up on the outside from 40.8 to 44, inwards at the same height from 3 to 2.7, and down on
// the inside to 42. Without the last two rings the collar would be a sheet with no thickness at
// its rim.
void high_collar(Sculpture& shape, const Stuff& colour) {
    wrap(shape, {{40.8f, 2.5f, 3.1f}, {44, 3, 3}, {44, 2.7f, 2.7f}, {42, 1.8f, 2}}, colour);
}

// Only the lower rings take the width: with 0.86 the widest goes from 7.4 to about 6.4, while the
// two rings at the neck stay the same, so the pelt closes around it as before.
void pelt(Sculpture& shape, const Stuff& colour, float wide) {
    // Makes tufts by pushing points outwards or inwards, and half as far up or down. Seven waves
    // go around; being a whole number, they meet without a step where atan2 jumps from pi to -pi.
    // The height shifts them by 300 * 0.01 = 3 radians per hundredth, nearly half a wave, so tufts
    // at different heights do not line up. They are strongest low down: low is 1 up to y = 0.137
    // and falls to 0.3 from y = 0.16 on.
    shape.bend = [](Vec3 at) {
        const float turn = std::atan2(at.z, at.x),
                    low = glm::clamp((0.17f - at.y) * 30, 0.3f, 1.0f);
        return at + Vec3(std::cos(turn), 0.5f, std::sin(turn)) *
                        (0.006f * low * std::sin(turn * 7 + at.y * 300));
    };
    wrap(shape,
         {{38.2f, 3.7f * wide, 6.9f * wide},
          {39.6f, 4.4f * wide, 7.4f * wide},
          {41.6f, 4, 5.6f * wide},
          {43, 2.8f, 3.6f},
          {42.8f, 1.8f, 2.2f}},
         colour);
    // Has to be cleared once the pelt is made, or whatever is shaped next would get tufts too.
    shape.bend = nullptr;
}

// side is 1 or -1 and only mirrors the place across the body, 3.2 hundredths from the middle. The
// bone and the colour stay set in the sculpture afterwards, so parts added later must not count on
// what was there before.
void pouch(Sculpture& shape, float side, const Stuff& colour) {
    shape.bone = PELVIS;
    const auto box = [&](Vec3 least, Vec3 most, const Stuff& leather) {
        const Vec3 middle(3.4f, 0, side * 3.2f);
        shape.colour = leather;
        shape.box(body_point(0, 0, 0) + (least + middle) * 0.01f,
                  body_point(0, 0, 0) + (most + middle) * 0.01f, {0.9f, 0.85f});
    };
    box({-1.2f, 25.6f, -1.2f}, {1.2f, 28.6f, 1.2f}, colour);
    // The flap: it overlaps the top of the bag from 27.4 to 28.6 and stands out by 0.1 or 0.15 on
    // the sides, so that no face of it lies in the same plane as one of the bag, where the two
    // would flicker.
    box({-1.3f, 27.4f, -1.35f}, {1.35f, 28.8f, 1.35f}, colour.darkened(0.2f));
}

// Indexed by race, then 0 for the man and 1 for the woman. If RACES grows without a new row here,
// the language fills the gap with a plan whose draw is null, and first_suit would call it. The
// lambdas read colours and fabrics only when they run, so setting up the table needs nothing from
// other files.
const Plan SUITS[RACES][2]{
    {// A waistcoat over a shirt with rolled sleeves.
     {6.5f, 0.35f, 0x57616E, 0x6E4A34,
      [](Sculpture& shape) {
          // The last ring is lower and narrower than the one before, 42.6 after 43, so the rim of
          // the neckcloth turns inwards.
          wrap(shape, {{40.4f, 3, 4}, {41.6f, 3.1f, 3.5f}, {43, 2.2f, 2.4f}, {42.6f, 1.6f, 1.8f}},
               dyed(0x3F7F86));
          pouch(shape, -1, dyed(0x6A4630));
      },
      [](const std::string& skin, const std::string& shade) {
          // Five sheets in a fixed order: trunk, skirt, sleeve, leg and boot. The paths take the
          // trunk as 256 by 144 and the skirt as 256 by 112, with the front at x = 128; the others
          // are 96 wide. Within a sheet the later pieces cover the earlier ones, so all comes
          // first as the ground. The sleeve ends at 88, where skin begins, with a half clear shade
          // as the shadow below the roll.
          return SuitDrawing{
              all("e6dac0") + area(skin, "M110 0 L128 44 L146 0Z") +
                  line("cdbd9c", 2, "M110 0 L128 44 L146 0") + laces("7a5236", 16, 44, 6) +
                  both(area("7d5233", "M0 0 H100 L112 34 L120 116 L112 144 H0Z") +
                       line("a87a4e", 2.5f, "M98 0 L110 34 L118 116") +
                       line("5e3c26", 1.5f, "M64 60 L70 118 M30 66 L28 118")) +
                  belt("46301f", "d9b25c", 111, 125),
              all("d6c8aa") + both(area("75492d", "M0 0 H118 L106 112 H0Z") +
                                   line("a87a4e", 5, "M0 106 H107 L118 4")),
              all("e6dac0") + band("c9b996", 84, 88) + band("efe5cf", 66, 84) +
                  band("d0c0a0", 74, 76) + band(skin, 88, 144) + band(shade, 88, 93, 0.5f),
              all("57616e") + line("454e5a", 2.5f, "M48 0 V144") +
                  area("6a7480", "M0 66 Q22 74 0 92Z"),
              all("6e4a34") + band("8f6848", 0, 26) + band("4e3324", 26, 31, 0.7f) +
                  line("4e3324", 2, "M48 30 V112")};
      }},
     // A laced bodice and an apron.
     {17, 0.3f, 0x8C7A66, 0x6B4332, nullptr,
      [](const std::string& skin, const std::string& shade) {
          // The neckline and the upper edge of the bodice are each written twice, once closed as
          // an area and once open as its border. Change both together, or the border leaves the
          // edge.
          return SuitDrawing{
              all("f0e7d4") + area(skin, "M92 0 Q104 34 128 38 Q152 34 164 0Z") +
                  line("d8cab0", 3, "M92 0 Q104 34 128 38 Q152 34 164 0") +
                  area("a04e3e",
                       "M0 62 Q64 40 96 50 Q112 60 128 54 Q144 60 160 50 Q192 40 256 62 "
                       "V144 H0Z") +
                  line("d9a45c", 2.5f,
                       "M0 62 Q64 40 96 50 Q112 60 128 54 Q144 60 160 50 Q192 40 "
                       "256 62") +
                  area("f0e7d4", "M119 58 L137 58 L133 124 L123 124Z") +
                  laces("5e2c26", 60, 122, 7) + band("7c3a30", 120, 144),
              all("4f7480") +
                  row(6, 8, 42,
                      [](float x) {
                          // Folds that lean 3 to the right on their way down, the first at x = 8
                          // and the next ones 42 apart. The apron comes after them and hides those
                          // in the middle.
                          return line("42636e", 3, fmt::format("M{} 0 L{} 112", x, x + 3));
                      }) +
                  area("ece2cc", "M96 0 H160 Q172 60 166 86 Q128 98 90 86 Q84 60 96 0Z") +
                  line("b8564a", 2.5f, "M91 76 Q128 88 165 76") + band("d9a45c", 99, 103),
              all("f0e7d4") + band("cfc0a4", 92, 95) + band("fbf5e8", 95, 108) +
                  band(skin, 108, 144) + band(shade, 108, 112, 0.5f),
              all("8c7a66"), all("6b4332") + band("86593f", 0, 16) + row(4, 26, 18, [](float y) {
                                 // Straps from the left edge, at y = 26, 44, 62 and 80, each
                                 // falling by 9.
                                 return line("d9c49c", 2, fmt::format("M0 {} L14 {}", y, y + 9));
                             })};
      }}},
    {// A tunic of leaves.
     {12, 0.25f, 0xB9AD88, 0x5C5236, [](Sculpture& shape) { high_collar(shape, dyed(0x4F6E40)); },
      [](const std::string& skin, const std::string&) {
          // One closed outline, used first for filling and then for the border. The veins are
          // drawn around the same middle, x = 128, and have to move with it.
          const Svg leaf =
              "M128 144 Q92 112 100 70 Q110 40 128 24 Q146 40 156 70 Q164 112 128 144Z";
          return SuitDrawing{
              all("66874e") +
                  both(area("55743f", "M0 0 H60 Q84 60 56 144 H0Z") +
                       line("d8bf6e", 2, "M78 0 Q98 60 74 118")) +
                  area("7d9c5c", leaf) + line("d8bf6e", 2, leaf) +
                  line("4f6e40", 1.8f,
                       "M128 30 V110 M128 54 L112 44 M128 54 L144 44 M128 74 L108 62 M128 74 L148 "
                       "62 M128 94 L108 82 M128 94 L148 82") +
                  belt("6e5a34", "ead08a", 113, 123),
              all("b0a37c") +
                  row(7, -18, 42.7f,
                      [](float x) {
                          // A leaf is 48 wide at the top, bulges to both sides and ends in a point
                          // at x + 18. The first has its point at -18 + 18 = 0 and the seventh at
                          // 238.2 + 18 = 256.2, so each edge of the sheet cuts a leaf in half, and
                          // the halves make a whole one where the edges meet.
                          return area("55743f",
                                      fmt::format("M{0} 0 H{1} Q{2} 60 {3} 110 Q{4} 60 {0} 0Z",
                                                  x - 6, x + 42, x + 48, x + 18, x - 12)) +
                                 line("86a565", 2.2f, fmt::format("M{} 4 V98", x + 18));
                      }),
              all("d9d0ae") + line("b9ad88", 2, "M20 0 V86") + band("55743f", 82, 144) +
                  band("d8bf6e", 82, 86) + band("d8bf6e", 136, 140) +
                  line("86a565", 2, "M48 92 V132 M48 104 L36 96 M48 118 L36 110"),
              all("b9ad88") + line("a1956f", 2, "M48 0 V144"),
              all("5c5236") + area("74683f", "M0 0 H96 V16 L48 44 L0 16Z") +
                  line("d8bf6e", 2, "M0 17 L48 45 L96 17") +
                  line("453d28", 2, "M0 60 H96 M0 84 H96")};
      }},
     // A gown that leaves the shoulders bare.
     {24, 0.2f, 0xD9DEC4, 0xA3996E,
      [](Sculpture& shape) {
          // Two rings only, from 42.4 to 43: a narrow band around the neck, with no inner side.
          wrap(shape, {{42.4f, 1.95f, 1.95f}, {43, 2, 2}}, dyed(0xE6CB7C));
      },
      [](const std::string& skin, const std::string& shade) {
          // Left open, so that it can serve as a border by itself; with V144 H0Z added it becomes
          // the area of the gown below it.
          const Svg edge = "M0 44 Q70 26 100 40 Q116 46 128 62 Q140 46 156 40 Q186 26 256 44";
          // The ground is skin, and what lies above the edge stays bare. The sleeve and the boot
          // have skin as their ground too: there only the bands and straps are clothing, the
          // straps in the colour that the plan gives to the shoes.
          return SuitDrawing{
              all(skin) + line(shade, 2, "M128 34 V58", 0.5f) + area("a9c494", edge + " V144 H0Z") +
                  line("ecd38c", 3, edge) +
                  both(line("e9f0d8", 2,
                            "M128 112 Q100 100 100 78 Q100 58 84 52 M106 88 Q92 86 "
                            "86 76 M101 70 Q112 66 114 58") +
                       line("8dab78", 2, "M64 50 V118")) +
                  area("ecd38c",
                       "M0 114 Q64 108 128 126 Q192 108 256 114 V122 Q192 118 128 138 "
                       "Q64 118 0 122Z"),
              all("dfe7cd") +
                  row(8, 0, 32,
                      [](float x) {
                          // Eight scallops of 32 fill the 256 of the sheet exactly, from x = 0 to
                          // 224, so the pattern goes on without a gap where the edges meet.
                          // Another count needs another step, and the x + 16 and x + 32 below have
                          // to follow.
                          return line("cbd6b6", 4, fmt::format("M{} 0 V112", x + 4)) +
                                 area("93b17d",
                                      fmt::format("M{0} 112 Q{0} 84 {1} 74 Q{2} 84 {2} 112Z", x,
                                                  x + 16, x + 32)) +
                                 line("dfe7cd", 1.6f, fmt::format("M{0} 80 V108", x + 16));
                      }) +
                  area("ecd38c", "M122 0 H134 L136 70 L128 78 L120 70Z") + band("ecd38c", 107, 110),
              all(skin) + band("ecd38c", 34, 39) + band("ecd38c", 43, 45) +
                  band("93b17d", 112, 136) + band("ecd38c", 112, 115) + band("ecd38c", 133, 136),
              all("d9dec4"),
              all(skin) +
                  line("a3996e", 4,
                       "M0 20 L96 50 M0 50 L96 20 M0 80 L96 50 "
                       "M0 50 L96 80") +
                  band("a3996e", 92, 112)};
      }}},
    {// A long coat, closed aslant.
     {20, 0.3f, 0x2F2B3C, 0x2B2631, [](Sculpture& shape) { high_collar(shape, dyed(0x54406E)); },
      [](const std::string& skin, const std::string&) {
          return SuitDrawing{
              all("403853") + area("5e4879", "M96 0 L146 0 L150 40 L132 118 L112 118 L120 60Z") +
                  line("b9bccb", 2.4f, "M150 0 L152 40 L134 118") +
                  row(4, 34, 21,
                      [](float y) {
                          // Moves the clasps along the slanting border: y = 34 gives x = 150.2 and
                          // y = 97 gives 137.6. Each clasp goes from x - 14 to x + 3 and so
                          // reaches across the border. If the border gets another slope, the 0.2
                          // has to change with it.
                          const float x = 151 - (y - 30) * 0.2f;
                          return line("dfe2ec", 3.4f, fmt::format("M{} {} H{}", x - 14, y, x + 3));
                      }) +
                  both(line("2d273c", 2.2f, "M56 64 Q66 96 58 118 M20 60 V118")) +
                  belt("231f2b", "cfd2de", 112, 123),
              all("2c2838") + both(area("403853", "M0 0 H124 Q108 60 92 112 H0Z") +
                                   line("8a6fae", 7, "M120 8 Q106 60 90 108 H0") +
                                   line("cfd2de", 2, "M125 0 Q110 60 94 112")),
              all("403853") + line("2d273c", 2, "M24 0 V100") + band("5e4879", 100, 144) +
                  band("cfd2de", 98, 101) +
                  row(3, 110, 10,
                      [](float y) { return line("dfe2ec", 3, fmt::format("M84 {} h.1", y)); }),
              all("2f2b3c") + line("262231", 2, "M48 0 V144"),
              all("2b2631") + band("54406e", 0, 14) + band("cfd2de", 14, 17) +
                  line("cfd2de", 2.4f, "M0 44 H96 M0 72 H96")};
      }},
     // Dark silk with the wings of a moth.
     {24, 0.2f, 0x33283F, 0x30263A,
      [](Sculpture& shape) {
          // Like the band of the gown, but higher, from 41.8 to 43.4, to meet the silk that the
          // drawing leads up to the neck.
          wrap(shape, {{41.8f, 1.95f, 1.95f}, {43.4f, 2, 2}}, dyed(0x4A3058));
      },
      [](const std::string& skin, const std::string& shade) {
          // Starts at 58 on the sides and rises to the top of the sheet between x = 108 and 148,
          // so the silk covers the throat and leaves the shoulders bare.
          const Svg edge = "M0 58 Q60 50 92 30 Q104 22 108 0 H148 Q152 22 164 30 Q196 50 256 58";
          // The order matters: silk over skin, then the opening at the breast painted with skin
          // again, then its border and the shade inside. An opening drawn before the silk would
          // vanish below it.
          return SuitDrawing{
              all(skin) + area("4a3058", edge + " V144 H0Z") +
                  area(skin, "M128 14 Q146 40 128 66 Q110 40 128 14Z") +
                  line("c9cbd8", 2, "M128 14 Q146 40 128 66 Q110 40 128 14Z") +
                  line(shade, 1.5f, "M128 34 V58", 0.6f) + line("c9cbd8", 2.2f, edge) +
                  both(area("8c4f80",
                            "M128 112 Q110 104 104 84 Q92 80 80 62 Q100 62 116 76 Q126 90 "
                            "128 112Z") +
                       line("d9b6d0", 1.5f, "M126 106 Q112 92 88 66 M124 98 Q118 82 112 76")) +
                  area("c9cbd8", "M0 112 H256 V116 L128 130 L0 116Z"),
              all("3b2a49") + area("7c4270", "M128 0 Q176 50 184 112 H112 Q108 50 128 0Z") +
                  line("c9cbd8", 2.4f, "M128 0 Q176 50 184 112 M128 0 Q108 50 112 112") +
                  row(6, 10, 44,
                      [](float x) {
                          // Partly clear, so the folds darken both the silk and the lighter panel
                          // that was painted before them.
                          return line("2e2039", 3, fmt::format("M{} 0 L{} 112", x, x + 2), 0.7f);
                      }) +
                  band("c9cbd8", 106, 109),
              all(skin) + band("3b2a49", 62, 144) + band("c9cbd8", 60, 63) +
                  line("7c4270", 3, "M0 76 L96 104 M0 104 L96 76 M0 132 L96 104"),
              all("33283f"),
              all("30263a") + band("c9cbd8", 0, 4) +
                  line("7c4270", 3, "M0 24 L40 40 M0 44 L40 60 M0 64 L40 80")};
      }}},
    {// A pelt, straps and a kilt of hide.
     {11, 0.15f, 0x6E4D35, 0x5E4430, [](Sculpture& shape) { pelt(shape, dyed(0x7B6450), 1); },
      [](const std::string& skin, const std::string& shade) {
          // The chest is bare, so faint lines of shade model it on the skin, and the straps are
          // painted over them. The ring is written as plain SVG, where a colour needs its #; the
          // helpers take six digits without one. On the leg, skin shows between 62 and 100, from
          // the hide down to the fur.
          return SuitDrawing{
              all(skin) +
                  both(line(shade, 3, "M126 62 Q108 70 92 56", 0.8f) +
                       line(shade, 2.4f, "M126 80 H112 M126 94 H114", 0.6f) +
                       line(shade, 2, "M100 78 Q104 98 110 112", 0.5f)) +
                  line(shade, 2.6f, "M128 40 V108", 0.7f) +
                  line("d8ded0", 4,
                       "M88 44 L104 50 M86 52 L102 58 M168 44 L152 50 M170 52 L154 58") +
                  line("5a3b28", 11, "M72 10 Q120 70 176 118 M184 10 Q136 70 80 118") +
                  line("8a6242", 1.8f, "M77 8 Q124 66 180 114 M179 8 Q132 66 76 114") +
                  R"(<circle cx="128" cy="66" r="9" fill="#8d9096" stroke="#4b4d54" stroke-width="3"/>)" +
                  belt("4b3122", "a9acb2", 104, 126),
              all("846244") +
                  row(9, 4, 30,
                      [](float x) {
                          // Nine folds from x = 4 to 244. The red cloth and the fur at the hem
                          // come later and cover them.
                          return line("644830", 3.5f, fmt::format("M{} 0 L{} 112", x, x + 3));
                      }) +
                  area("9c3f2c", "M102 0 H154 L160 96 L128 112 L96 96Z") +
                  line("e0cfa4", 3,
                       "M108 20 L128 34 L148 20 M106 42 L128 56 L150 42 M104 64 L128 "
                       "78 L152 64") +
                  both(area("b09a7c",
                            "M0 98 L14 88 L26 100 L40 90 L54 100 L68 90 L82 100 L96 92 "
                            "V112 H0Z")),
              all(skin) + line(shade, 3, "M10 20 Q40 50 20 80", 0.5f) + band("5a3b28", 40, 48) +
                  band("5a3b28", 100, 140) +
                  line("a9886a", 3, "M0 104 L96 118 M0 118 L96 104 M0 132 L96 118 M0 118 L96 132"),
              all("6e4d35") + band(skin, 62, 100) + line(shade, 2.5f, "M0 72 Q16 80 0 90", 0.6f) +
                  band("b09a7c", 100, 144),
              all("5e4430") + band("b09a7c", 0, 26) +
                  line("8f7a5e", 3, "M8 2 V24 M24 4 V26 M40 2 V24 M56 4 V26 M72 2 V24 M88 4 V26") +
                  line("a9886a", 4, "M0 40 L96 64 M0 64 L96 40 M0 88 L96 64 M0 64 L96 88")};
      }},
     {10, 0.15f, 0x7A5234, 0x6B4B34, [](Sculpture& shape) { pelt(shape, dyed(0x9C8468), 0.86f); },
      [](const std::string& skin, const std::string& shade) {
          // The light hem follows the lower edge of the breast cloth 3 above it: 71 against 74 at
          // the sides and 77 against 80 in the middle. Move one and the other has to follow.
          return SuitDrawing{
              all(skin) + line(shade, 2, "M128 84 V106", 0.6f) +
                  area("8f4632",
                       "M0 36 Q64 28 128 40 Q192 28 256 36 V74 Q192 72 128 80 Q64 72 0 "
                       "74Z") +
                  line("d8b98a", 2.5f, "M0 71 Q64 69 128 77 Q192 69 256 71") +
                  both(line("6b3324", 2, "M124 44 Q104 54 84 48 M122 58 Q100 68 80 60")) +
                  area("5a3b28", "M120 40 H136 L133 78 H123Z") + laces("e0cfa4", 44, 74, 6) +
                  line("d8ded0", 3.4f, "M112 92 L120 98 M144 92 L136 98") +
                  belt("5a3b28", "c9a35c", 108, 124),
              all("8d6a48") +
                  row(9, 4, 30,
                      [](float x) {
                          // A strip of hide 15 wide at the top and 20 at the hem, as its left side
                          // goes out by 2 and its right side by 3. With 30 from one to the next,
                          // the gaps narrow from 15 to 10.
                          return area("7a5839", fmt::format("M{} 0 h15 l3 112 h-20Z", x));
                      }) +
                  area("3f6c6a", "M108 0 H148 L152 88 L128 104 L104 88Z") +
                  line("e0cfa4", 3, "M113 18 H143 M112 32 H144 M128 44 L116 58 L128 72 L140 58Z") +
                  both(line("e0cfa4", 2.4f, "M0 96 H98")),
              all(skin) + band("8f4632", 30, 40) + band("d8b98a", 33, 35) +
                  band("5a3b28", 104, 138) + line("d8b98a", 2.5f, "M0 110 H96 M0 131 H96"),
              all("7a5234") + band(skin, 50, 112) + line(shade, 2.5f, "M0 70 Q16 78 0 88", 0.6f) +
                  band("9c8468", 112, 144),
              all("6b4b34") + band("9c8468", 0, 20) +
                  line("d8b98a", 3, "M0 36 L96 56 M0 56 L96 36 M0 76 L96 56 M0 56 L96 76")};
      }}},
    {// A quilted doublet below a smith's leather.
     {8.5f, 0.5f, 0x4C5560, 0x5A4232,
      [](Sculpture& shape) {
          pouch(shape, 1, dyed(0x5A3F2C));
          pouch(shape, -1, dyed(0x5A3F2C));
      },
      [](const std::string&, const std::string&) {
          // Crossing diagonals, shared by the trunk, the skirt and the sleeve. They start at x =
          // -120, well outside the sheet, because each one moves 144 to the side on its way;
          // starting at 0 would leave the corners on the left without quilting.
          const auto quilt = [](const char* dark) {
              return row(24, -120, 16, [dark](float x) {
                  return line(dark, 1.8f, fmt::format("M{0} 0 l144 144 M{0} 144 l144 -144", x));
              });
          };
          // The quilting comes right after the ground, so that the leather, the belt and the bands
          // hide it where they lie. The dark line of each strap is drawn before its round stud for
          // the same reason.
          return SuitDrawing{
              all("8f4034") + quilt("6d2f28") +
                  area("6e4d35", "M92 0 H164 L172 40 L168 144 H88 L84 40Z") +
                  line("a9825a", 2.5f, "M92 0 L84 40 L88 144 M164 0 L172 40 L168 144") +
                  both(line("3c2a1e", 5, "M88 30 L64 18") +
                       R"(<circle cx="92" cy="32" r="4" fill="#d9b25c"/>)"
                       R"(<circle cx="94" cy="96" r="3" fill="#d9b25c"/>)") +
                  belt("3c2a1e", "e6bf62", 100, 126),
              all("8f4034") + quilt("6d2f28") + area("6e4d35", "M90 0 H166 L170 112 H86Z") +
                  line("a9825a", 3, "M90 0 L86 109 H170 L166 0") + both(band("5a3f2c", 102, 112)),
              all("8f4034") + quilt("6d2f28") + band("6e4d35", 88, 144) + band("d9b25c", 88, 92) +
                  row(3, 104, 13,
                      [](float y) { return line("3c2a1e", 3.5f, fmt::format("M0 {0} H96", y)); }),
              all("4c5560") + line("3d4550", 3, "M48 0 V144"),
              all("5a4232") + band("7a5c44", 0, 24) + line("d9b25c", 3.5f, "M0 42 H96 M0 72 H96") +
                  R"(<circle cx="6" cy="42" r="5" fill="#e6bf62"/><circle cx="6" cy="72" r="5" fill="#e6bf62"/>)"};
      }},
     // An embroidered bodice above wide skirts.
     {16, 0.35f, 0x7C6A58, 0x6A4634, nullptr, [](const std::string& skin, const std::string&) {
          // The dots on the bodice are strokes only 0.1 long. In SVG such a stroke shows as a
          // round dot, as wide as the line, only if its ends are round, so they depend on how line
          // draws its ends.
          return SuitDrawing{
              all("efe4cc") + area(skin, "M100 0 Q112 24 128 26 Q144 24 156 0Z") +
                  line("b8564a", 2.4f, "M100 0 Q112 24 128 26 Q144 24 156 0") +
                  area("4f6647",
                       "M0 30 H70 Q96 40 108 64 L128 76 L148 64 Q160 40 186 30 H256 V144 "
                       "H0Z") +
                  line("e0b45c", 2.6f,
                       "M0 30 H70 Q96 40 108 64 L128 76 L148 64 Q160 40 186 30 H256") +
                  both(line("d9705c", 3.2f, "M96 74 h.1 M104 90 h.1 M92 104 h.1 M74 60 h.1") +
                       line("e0b45c", 1.8f,
                            "M112 112 Q92 96 98 78 Q92 64 76 62 M102 94 Q92 98 90 "
                            "106")) +
                  line("e0b45c", 2.2f, "M128 78 V116") + belt("6a4634", "e6bf62", 108, 125),
              all("c08a3e") +
                  row(8, 6, 32,
                      [](float x) {
                          return line("a5742f", 4, fmt::format("M{} 0 L{} 112", x, x + 3));
                      }) +
                  band("a04638", 84, 106) + band("efe4cc", 82, 85) + band("efe4cc", 105, 108) +
                  row(8, 16, 32,
                      [](float x) {
                          // A lozenge 16 wide and 14 high, from y = 88 to 102, inside the red band
                          // from 84 to 106. Middles at x = 16, 48 and so on to 240 leave 8 free at
                          // either edge of the sheet, which together make the same gap of 16 as
                          // between the others.
                          return area("e6bf62", fmt::format("M{} 88 l8 7 l-8 7 l-8 -7Z", x));
                      }),
              all("efe4cc") + band("d6c7a6", 70, 73) + band("a04638", 100, 116) +
                  band("e6bf62", 106, 109) + band(skin, 118, 144),
              all("7c6a58"), all("6a4634") + band("9c8468", 0, 24) + row(3, 40, 20, [](float y) {
                                 return line("e0b45c", 2.4f, fmt::format("M0 {} L16 {}", y, y + 9));
                             })};
      }}}};

}  // namespace

// race has to be from 0 to RACES - 1, as it goes into the table without a test.
Suit first_suit(int race, bool female) {
    const Plan& plan = SUITS[race][female ? 1 : 0];
    const Colour skin = people(race, female).skin;
    // The drawing gets its colours as text. The shade for shadows on skin is mixed halfway from
    // the skin itself, so it suits each people without a colour of its own in the table.
    const SuitDrawing drawing =
        plan.draw(skin.hex_text(), skin.mixed(Colour::hex(0x5A2E34), 0.5f).hex_text());
    const Body body{female};
    // What the three meshes have in common. The trim is the same as the main cloth, since the
    // borders are in the picture. The address of limbs is kept, so pass a grain that lives on,
    // never a temporary.
    const auto cloth = [&](const Stuff& main, const Grain& limbs) {
        return Cloth{.main = main,
                     .trim = main,
                     .loose = plan.loose,
                     .cut = Cloth::drawn,
                     .limbs = {WHITE, &limbs}};
    };
    // The upper cloth is white all over and takes its colours from the drawing, while the lower
    // mesh and the boots have a dyed main part and only drawn limbs. Skirt and length are set here
    // alone, so the other two keep the defaults of Cloth.
    Cloth upper = cloth({WHITE, &fabric::TRUNK}, fabric::SLEEVE);
    upper.skirt = {WHITE, &fabric::SKIRT};
    upper.length = plan.skirt;
    // Only the upper mesh gets more, so all solid extras, even pouches at the hip, belong to it.
    // The one picture serves all three meshes.
    Suit suit{.upper = body.upper(upper, plan.more),
              .lower = body.lower(cloth(dyed(plan.hips), fabric::LEG)),
              .boots = body.feet(cloth(dyed(plan.shoes), fabric::SHAFT)),
              .picture = picture_of(drawing)};
    return suit;
}

}  // namespace kv::sample
