/*
 * Defines every effect of the sample world by name and writes them with their pictures, meshes and
 * the tables that say which skill shows which. The add functions fill one map in turn, each from
 * the parts and tones of the parts header; write_effects saves an entry of that map as one file.
 * index and engine_fx then tie skills to effects by plain strings, so a renamed effect must be
 * renamed there too. Magic goes through index, while blows, songs and dances go through engine_fx.
 */
#include "sampleworld/effects.h"

#include <fmt/format.h>

#include <array>
#include <initializer_list>

#include "engine/base/colour.h"
#include "sampleworld/effect_parts.h"
#include "sampleworld/output.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

// --- the schools of magic ---

struct School {
    // Becomes the front part of effect names, as in "flame_circle", and spell joins the same word
    // to find them again.
    const char* name;
    Tone tone;
};
// Each entry gets a circle and a hand from the loop below, but its blast or light has to be added
// by hand: mend and ward have a "_light", the other four a "_blast".
constexpr std::array SCHOOLS{School{"flame", FLAME}, School{"frost", FROST}, School{"storm", STORM},
                             School{"mend", MEND},   School{"ward", GOLDEN}, School{"curse", DUSK}};

// First the two effects that every school shares but for its tone, then those that are made for
// one school alone.
void add_schools(std::map<std::string, Value::Map>& all_effects) {
    for (const auto& [name, tone] : SCHOOLS) {
        const auto add = [&](const char* role, Value::Map made) {
            all_effects[fmt::format("{}_{}", name, role)] = std::move(made);
        };
        // The sign circle holds for its default life of 6, while the motes keep coming, as they
        // are not set to come at once.
        add("circle", on_the_ground({signs(tone, 0.34), motes("star", tone, 14, 0.2, 0.35)}));
        add("hand", effect({core(tone, 0.09), gathering(tone, 16, 0.16)}));
    }
    // Where the thick bolts end: 1.2 to 1.5 up and at most 0.15 to either side.
    const Value sky = ranges(range(-0.15, 0.15), range(1.2, 1.5), range(-0.15, 0.15));
    // Core and first fire travel as the head; the two trails are what it leaves behind. Since
    // trail replaces the velocity, the last number of the inner fire and smoke does not count.
    all_effects["flame_shot"] =
        flying(7, {core(FLAME, 0.16), fire(FLAME, 10, 0.09, 0.1), trail(fire(FLAME, 26, 0.07, 0.2)),
                   trail(smoke(Colour::hex(0x6A5A52), 14, 0.05, 0.2))});
    // Smoke and fire would go on for ever by their recipes, so at_once turns them into a single
    // burst beside flash, sparks and wave.
    all_effects["flame_blast"] =
        effect({smoke(Colour::hex(0x5A4C46), 12, 0.2, 0.5).at_once(), flash(FLAME, 0.55),
                fire(FLAME, 14, 0.16, 0.5).at_once(), sparks(FLAME, 26, 1.9), wave(FLAME, 0.55)});
    // The ice is a single stretched shard, about three times as long as wide, with a life of 4.
    // Its start angle is fixed and it turns about one axis only, so it flies the same way each
    // time.
    all_effects["frost_shot"] =
        flying(8, {core(FROST, 0.13),
                   Emit("mesh", "meshes/shard.glb", "add", 1)
                       .at_once()
                       .life(4, 4)
                       .set("size", ranges(range(0.09, 0.09), range(0.26, 0.26), range(0.09, 0.09)))
                       .set("spin", true)
                       .set("spin_start", ranges(range(0, 0), range(0.25, 0.25), range(0, 0)))
                       .set("spin_rate", ranges(range(0, 0), range(0, 0), range(1, 1)))
                       .set("color_mult", plain(FROST.deep)),
                   trail(Emit::sprite("frost", "premul", 22).life(0.4, 0.8).size(0.02, 0.05))});
    // Shards and sparks fly outwards while the crystals of frost stay near the middle and turn
    // slowly. The opacity set last replaces the 0.5 that smoke brings, so the mist stays thin.
    all_effects["frost_blast"] =
        effect({flash(FROST, 0.5), shards(Colour::hex(0xBFE8FF), 12, 0.12, 1.1),
                sparks(FROST, 18, 1.4), wave(FROST, 0.5),
                Emit::sprite("frost", "premul", 6)
                    .at_once()
                    .life(0.6, 1.1)
                    .size(0.08, 0.2)
                    .grows(0.4, 1.2)
                    .set("loc_box", around(0.12, 0.16, 0.12))
                    .set("spin", true)
                    .set("spin_start", all(0, 1))
                    .set("spin_rate", all(0.02, 0.1))
                    .set("color_mult", plain(FROST.light)),
                smoke(Colour::hex(0xD8ECF4), 6, 0.12, 0.15).at_once().set("opacity", 0.25)});
    // These bolts do not use at_once: a far lower "ipps" than its 1000 lets them strike one after
    // another, and with "auto" and "respawn" off none follow. Six thick ones go up to the sky,
    // nine thin ones spread low about the target.
    all_effects["storm_blast"] = effect(
        {lightning(STORM, 6, 0.07, sky).set("ipps", 18).set("auto", false).set("respawn", false),
         flash(STORM, 0.6, 0.5), sparks(STORM, 24, 1.8), wave(STORM, 0.6),
         lightning(STORM, 9, 0.03, around(0.35, 0.1, 0.35))
             .set("ipps", 16)
             .set("auto", false)
             .set("respawn", false)});
    // The core is lifted to 0.25 and dimmed to half, as this stands on the ground and should glow
    // at the height of the body.
    all_effects["mend_light"] =
        on_the_ground({wave(MEND, 0.45, 0.8), bloom(MEND, 0.26, 0.5),
                       motes("star", MEND, 22, 0.17, 0.55), leaves(Colour::hex(0x9BE07A), 8, 0.16),
                       core(MEND, 0.32).at(0, 0.25, 0).set("opacity", 0.5)});
    // The dome swells from 0.7 to 1.05 at 0.2 of its life and settles at 1 from 0.3, which is 0.22
    // and 0.33 for a life of 1.1. Its mesh path is also the key under which write_effects gives it
    // moving layers, so change both together.
    all_effects["ward_light"] =
        effect({Emit("mesh", "meshes/dome.glb", "add", 1)
                    .at_once()
                    .life(1.1, 1.1)
                    .set("size", ranges(range(0.6, 0.6), range(0.85, 0.85), range(0.6, 0.6)))
                    .set("size_scale", curve({{0, 0.7}, {0.2, 1.05}, {0.3, 1}, {1, 1}}))
                    .set("particle_color", true)
                    .set("color_mult", plain(GOLDEN.deep))
                    .set("color_scale", fades(0, 0.25)),
                motes("star", GOLDEN, 14, 0.2, 0.3), flash(GOLDEN, 0.4, 0.6)});
    // Darkens in two ways: the "sub" glow of darkness and smoke blended with "mul". The sign lies
    // flat at 0.38 and shrinks from 1.5 to 0.7 times its size, that is from 0.255 to 0.119.
    all_effects["curse_blast"] =
        effect({darkness(0.5, 1.1),
                smoke(Colour::hex(0x3A2850), 10, 0.2, 0.25, "mul").at_once().set("opacity", 0.8),
                sparks(DUSK, 14, 0.9), motes("star", DUSK, 14, 0.16, 0.4),
                Emit::sprite("runes", "premul", 1)
                    .at_once()
                    .at(0, 0.38, 0)
                    .lies()
                    .life(1, 1)
                    .size(0.17, 0.17)
                    .grows(1.5, 0.7)
                    .set("color_mult", plain(DUSK.deep))});
}

// --- blows, songs, honours and whatever else happens ---

Value::Map blow(double scale) {
    // The scale changes the sizes of flash, sparks and star, but not the number or speed of the
    // sparks. The star starts at a chance angle and, with a spin rate of zero, keeps it.
    return effect({flash(GOLDEN, 0.22 * scale, 0.3), sparks(GOLDEN, 16, 1.6, 0.025 * scale),
                   Emit::sprite("star", "add", 1)
                       .at_once()
                       .life(0.25, 0.25)
                       .size(0.26 * scale, 0.26 * scale)
                       .set("spin", true)
                       .set("spin_start", all(0, 1))
                       .set("spin_rate", all(0, 0))
                       .set("color_mult", plain(GOLDEN.light))
                       .set("color_scale", fades(1, 0.4))});
}

// Several names from here are used again in index and engine_fx, among them "hit", "strike",
// "charge", "arrow", "slash" and "song".
void add_deeds(std::map<std::string, Value::Map>& e) {
    e["hit"] = blow(0.4);  // plain blows are shown 2.5 times as large
    e["strike"] = blow(1);
    // Only "respawn" is switched off for the core; unlike with at_once, its rate and "auto" stay
    // as they were.
    e["charge"] = effect({core(GOLDEN, 0.13).set("respawn", false), sparks(GOLDEN, 14, 0.5)});
    e["charge_blue"] = effect({core(FROST, 0.13).set("respawn", false), sparks(FROST, 14, 0.5)});
    // The level color_scale matters: with the default the arrow would be invisible at first and
    // fade away in flight. Its trail shrinks to a tenth, which gives the thin tail.
    e["arrow"] = effect({Emit("mesh", "meshes/arrow.glb", "mix", 1)
                             .at_once()
                             .life(2, 2)
                             .set("size", all(1.7, 1.7))
                             .set("color_scale", curve({{0, 1, 1, 1, 1}, {1, 1, 1, 1, 1}})),
                         trail(Emit::sprite("glow", "add", 24)
                                   .life(0.12, 0.2)
                                   .size(0.01, 0.014)
                                   .grows(1, 0.1)
                                   .set("color_mult", plain(GOLDEN.deep)))});
    // Sets the same "dir_as" as lies but with a tilted normal, so the ring cuts through the air at
    // a slant and does not lie on the ground.
    e["slash"] = effect({Emit::sprite("ring", "add", 1)
                             .at_once()
                             .life(0.28, 0.28)
                             .size(0.3, 0.3)
                             .grows(0.5, 1.2)
                             .set("dir_as", 4)
                             .set("normal", vec(0.3, 0.9, 0.2))
                             .set("color_mult", plain(FROST.light)),
                         sparks(FROST, 10, 1.4)});
    // Two rings from one shout: the smaller sets out 0.15 later and lives longer, so it follows
    // the first.
    e["shout"] = on_the_ground({wave(EMBER, 0.8, 0.7),
                                wave(EMBER, 0.55, 0.9).set("delay", range(0.15, 0.15)),
                                smoke(Colour::hex(0xB09A80), 10, 0.09, 0.3).at_once()});
    e["song"] =
        on_the_ground({signs(ROSY, 0.3, 1.6), bloom(ROSY, 0.3, 0.35),
                       motes("star", ROSY, 18, 0.22, 0.5), leaves(Colour::hex(0xFF9EBC), 14, 0.2)});
    // The "rev" given here replaces the 0.25 to 0.5 of motes, so these whirl two to three times as
    // fast.
    e["dance"] =
        on_the_ground({signs(SEA, 0.3, 1.6), wave(SEA, 0.5, 0.8),
                       motes("glow", SEA, 26, 0.2, 0.6)
                           .set("rev", ranges(range(0, 0), range(0.8, 1.1), range(0, 0)))});
    e["dash"] = on_the_ground({smoke(Colour::hex(0xC8B89A), 10, 0.07, 0.25).at_once(),
                               wave(SEA, 0.4, 0.35), sparks(SEA, 10, 1.2).at(0, 0.1, 0)});

    // Also shown for "levelup" in the special table of index. The two beams get an upward speed in
    // place of an end point, so they shoot up through the wall of light.
    e["e_u004_a"] =
        on_the_ground({bloom(GOLDEN, 0.4, 1, 1.3), wave(GOLDEN, 0.8, 0.9), signs(GOLDEN, 0.4, 2.2),
                       motes("star", GOLDEN, 40, 0.26, 0.9),
                       flash(GOLDEN, 0.6, 0.8).at(0, 0.3, 0).set("opacity", 0.6),
                       Emit("beam", "tex/bolt.png", "add", 2)
                           .at_once()
                           .life(0.9, 1.3)
                           .set("size", all(0.07, 0.12))
                           .set("vel", ranges(range(0, 0), range(1.8, 2.2), range(0, 0)))
                           .set("color_mult", plain(GOLDEN.deep))});
    e["e_u540_levelup"] = effect({core(DUSK, 0.14), motes("star", DUSK, 20, 0.06, 0.4)});
    e["e_u091_a"] =
        on_the_ground({bloom(FROST, 0.4, 1.2, 1.5), motes("star", FROST, 46, 0.3, 1),
                       leaves(Colour::hex(0xFFF2B0), 24, 0.3), signs(FROST, 0.45, 2.4)});
    e["e_u056_a"] = effect({wave(GOLDEN, 0.14, 0.6), sparks(GOLDEN, 8, 0.7, 0.012),
                            motes("star", GOLDEN, 6, 0.05, 0.25)});
    e["e_u056_b"] = effect({smoke(Colour::hex(0xB8A88C), 6, 0.05, 0.15).at_once()});
    e["s_u008_spoil"] = effect({motes("star", MEND, 10, 0.1, 0.15), core(MEND, 0.06)});
}

void add_cubics(std::map<std::string, Value::Map>& e) {
    // All orbs are built alike and differ in tone alone, so a new one needs only a line here.
    const std::map<std::string, Tone> orbs{{"s_u013_a", STORM}, {"s_u013_b", DUSK},
                                           {"s_u013_c", MEND},  {"s_u013_d", FROST},
                                           {"s_u013_e", EMBER}, {"e_u096_cubic", GOLDEN}};
    // The shard is not set to come at once, and its colour curve is level, so it does not dim
    // towards the end of a life of 3. Its start angle is fixed at zero.
    for (const auto& [name, tone] : orbs)
        e[name] = effect(
            {core(tone, 0.05),
             Emit("mesh", "meshes/shard.glb", "mix", 1)
                 .life(3, 3)
                 .set("size", ranges(range(0.028, 0.028), range(0.05, 0.05), range(0.028, 0.028)))
                 .set("spin", true)
                 .set("spin_start", all(0, 0))
                 .set("spin_rate", ranges(range(0.3, 0.3), range(0, 0), range(0, 0)))
                 .set("color_mult", plain(tone.light))
                 .set("color_scale", curve({{0, 1, 1, 1, 1}, {1, 1, 1, 1, 1}})),
             trail(Emit::sprite("star", "add", 10)
                       .life(0.4, 0.7)
                       .size(0.006, 0.012)
                       .set("color_mult", plain(tone.deep)))});
    e["s_u013_x"] = effect({flash(FROST, 0.2, 0.25), sparks(FROST, 8, 0.8, 0.012)});
    // One recipe for all touches: flash, sparks and motes in the tone beside the name.
    const std::map<std::string, Tone> touches{
        {"m_u000_c", STORM},  {"m_u003_c", DUSK},   {"m_u003_b", MEND}, {"m_u001_b", MEND},
        {"m_u007_b", FROST},  {"m_u018_b", DUSK},   {"m_u037_d", ROSY}, {"s_u011_a", GOLDEN},
        {"m_u013_c", GOLDEN}, {"ph_hate_ta", EMBER}};
    for (const auto& [name, tone] : touches)
        e[name] =
            effect({flash(tone, 0.3), sparks(tone, 14, 1), motes("star", tone, 10, 0.12, 0.35)});
}

// Their light lies along z, from the grip to the point.
void add_cursed_weapons(std::map<std::string, Value::Map>& e) {
    // The middle sits at 0.2 and the box reaches 0.16 either way, so the light runs from 0.04 to
    // 0.36 along z. Place and colour are set last and win: the colour handed to smoke and the
    // range of fire are replaced by the deep tone. The plain return type makes a copy, so nothing
    // refers to the parameter afterwards.
    const auto blade = [](Emit emit, const Tone& tone) {
        return emit.at(0, 0, 0.2)
            .set("loc_box", around(0.01, 0.01, 0.16))
            .set("color_mult", plain(tone.deep));
    };
    for (int stage = 1; stage <= 3; ++stage) {
        // Stages 1, 2 and 3 give 0.045, 0.06 and 0.075. The counts are multiples of the stage as
        // well, so a higher stage is both larger and denser.
        const double size = 0.03 + 0.015 * stage;
        e[fmt::format("s_dusk_{}", stage)] = effect(
            {blade(smoke(Colour::hex(0x402060), 6 * stage, size * 1.4, 0.1), DUSK),
             blade(Emit::sprite("glow", "add", 6 * stage).life(0.4, 0.8).size(size * 0.6, size),
                   DUSK)});
        e[fmt::format("s_ember_{}a", stage)] =
            effect({blade(fire(EMBER, 7 * stage, size, 0.15), EMBER)});
        // trail goes inside and blade outside; they set different keys, so both the drift and the
        // place along the blade are kept.
        e[fmt::format("s_ember_{}b", stage)] = effect(
            {blade(trail(Emit::sprite("star", "add", 5 * stage).life(0.4, 0.9).size(0.006, 0.014)),
                   EMBER)});
    }
    e["s_dusk_levelup"] = on_the_ground({darkness(0.7, 1.5), bloom(DUSK, 0.45, 1.1, 1.4),
                                         motes("star", DUSK, 40, 0.3, 0.9), signs(DUSK, 0.45, 2)});
    e["s_dusk_hit"] = effect({darkness(0.3, 0.5), sparks(DUSK, 16, 1.5)});
}

void add_waters_and_fires(std::map<std::string, Value::Map>& e) {
    // Thrown up and pulled back within about one life: at speed 1.3 the fastest rise for 1.3 / 4 =
    // 0.325, up to 0.21, while they live for 0.35 to 0.6. Sideways they get at most 0.4 of the
    // speed.
    const auto drops = [](int count, double speed) {
        return Emit::sprite("streak", "premul", count)
            .at_once()
            .life(0.35, 0.6)
            .set("size", ranges(range(0.005, 0.009), range(0.012, 0.025), range(1, 1)))
            .set("loc_box", around(0.03, 0, 0.03))
            .set("vel", ranges(range(-speed * 0.4, speed * 0.4), range(speed * 0.6, speed),
                               range(-speed * 0.4, speed * 0.4)))
            .set("acc", vec(0, -4, 0))
            .set("dir_as", 1)
            .set("color_mult", plain(Colour::hex(0xD8F0FF)));
    };
    // The second, smaller ring waits 0.2 after the first, as ripples on water do.
    e["e_u075_w"] = effect({drops(22, 1.3), wave(FROST, 0.22, 0.8),
                            wave(FROST, 0.15, 1).set("delay", range(0.2, 0.2))});
    e["etc_noctilucence_bait"] = effect({core(SEA, 0.12), motes("glow", SEA, 8, 0.08, 0.1)});
    e["etc_fish_gura_skill"] =
        effect({drops(16, 1.7), flash(SEA, 0.25), motes("star", SEA, 12, 0.1, 0.4)});
    // The rate is set after at_once and so replaces its 1000: the nine bubbles rise one by one,
    // and still none come after. The reverse order would let them all out together.
    e["e_u061_bubble"] =
        effect({Emit::sprite("bubble", "mix", 9)
                    .at_once()
                    .set("ipps", 12)
                    .life(0.3, 0.6)
                    .size(0.008, 0.02)
                    .set("loc_off", vec(0, -0.28, 0))  // below the surface, when he swims on it
                    .set("loc_box", around(0.04, 0.02, 0.04))
                    .set("vel", ranges(range(-0.03, 0.03), range(0.2, 0.3), range(-0.03, 0.03)))
                    .set("max_vel", vec(0.1, 0.5, 0.1))
                    .set("coords", 0)});
    // The place in this list is the number at the end of the effect names, so a new order changes
    // which number has which colour.
    constexpr std::array TONES{ROSY, GOLDEN, SEA, STORM};
    for (int i = 0; i < 4; ++i) {
        const Tone& tone = TONES[static_cast<std::size_t>(i)];
        // Only the core shows the tone; the trail is golden for all four.
        e[fmt::format("e_u519_fireseed_{}", i)] =
            effect({core(tone, 0.06), trail(Emit::sprite("star", "add", 40)
                                                .life(0.3, 0.6)
                                                .size(0.008, 0.018)
                                                .set("color_mult", plain(GOLDEN.light)))});
        // The flash is gone at 0.4 while the stars live for 0.9 to 1.4. These fly out at nearly
        // one speed, which makes a round shell, then lose speed and sink. The small glows are many
        // but short-lived and keep to the deep tone.
        e[fmt::format("e_u519_firecracker_{}", i)] =
            effect({flash(tone, 0.8, 0.4),
                    Emit::sprite("star", "add", 60)
                        .at_once()
                        .set("src", 1)
                        .life(0.9, 1.4)
                        .size(0.02, 0.035)
                        .outwards(0.8, 1.1)
                        .set("acc", vec(0, -0.5, 0))
                        .set("vel_loss", all(1.2, 1.2))
                        .set("coords", 0)
                        .set("color_mult", between(tone.deep, tone.light))
                        .set("color_scale", fades(1, 0.5)),
                    Emit::sprite("glow", "add", 90)
                        .life(0.3, 0.5)
                        .size(0.008, 0.012)
                        .set("add_loc_from", 1)
                        .set("coords", 0)
                        .set("color_mult", plain(tone.deep))});
    }
}

// --- which skill shows what ---

Value action(const std::string& name, Value::Map more = {}) {
    // Begins with the name of the effect and lays the other settings over it; a key "fx" in `more`
    // would replace the name.
    Value::Map act{{"fx", name}};
    for (const auto& [key, value] : more) act.set(key, value);
    return act;
}
// The last two share one "attach" and differ only in the offset, which moves the circle down by 1.
const Value::Map IN_HAND{{"attach", 1}}, AT_FEET{{"attach", 5}, {"off", vec(0, -1, 0)}},
    ON_BODY{{"attach", 5}};

// Ties a skill to the effects of a school: circle and hand while casting, then the blast on the
// target. `shot` and `blast` bring their own underscore, since they are joined straight to the
// school; "flame" and "_blast" must together be a name that add_schools has made. Nothing checks
// this here.
Value::Map spell(const std::string& school, const char* shot, const char* blast,
                 bool many = false) {
    // A copy, as ON_BODY is shared by all spells and must not take on the "multi" of one.
    Value::Map on_target = ON_BODY;
    on_target.set("multi", many);
    Value::Map skill{{"cast", Value::List{action(school + "_circle", AT_FEET),
                                          action(school + "_hand", IN_HAND)}},
                     {"exp", Value::List{action(school + blast, on_target)}}};
    // Looks at the first letter only, so an empty text leaves the shot out; a null pointer is not
    // allowed.
    if (*shot) skill.set("shot", Value::List{action(school + shot, IN_HAND)});
    return skill;
}

// By the place of an art in the table of skills; all others show their first kin.
Value::Map index() {
    // The names come from the effects themselves, so this list and the written files cannot drift
    // apart. It costs building all effects a second time.
    Value::List names;
    for (const auto& [name, effect] : effects()) names.emplace_back(name);
    // The keys are places within one group of ARTS skills. They leave out 1, 2, 7, 8, 14 and 15,
    // which engine_fx fills, so an art is shown by one table or the other.
    const std::map<int, Value::Map> shown{
        {3, spell("flame", "_shot", "_blast")},  {4, spell("frost", "_shot", "_blast")},
        {5, spell("storm", "", "_blast", true)}, {6, spell("mend", "", "_light", true)},
        {9, spell("ward", "", "_light")},        {10, spell("ward", "", "_light", true)},
        {11, spell("curse", "", "_blast")},      {12, spell("curse", "", "_blast")},
        {13, spell("mend", "", "_light")},       {16, spell("curse", "", "_blast")}};
    Value::Map skills;
    for (int id = 1; id <= SKILLS; ++id) {
        // Leads back to the same art in the first group: id ARTS + 3 gives 3. Taking 1 off and
        // adding it again keeps the last art of a group from becoming 0.
        const int first = (id - 1) % ARTS + 1;
        // Only the first of its kin carries the whole entry, the others point to it with "as".
        // Arts without an entry in `shown` are left out of the table altogether.
        if (const auto found = shown.find(first); found != shown.end())
            skills.set(std::to_string(id),
                       id == first ? Value(found->second) : Value::Map{{"as", first}});
    }
    return {{"skills", std::move(skills)},
            {"effects", std::move(names)},
            {"shots", Value::Map{{"2039", "charge"}, {"2047", "charge_blue"}}},
            {"special", Value::Map{{"hit", "hit"},
                                   {"levelup", "e_u004_a"},
                                   {"charge", "charge"},
                                   {"charge_blue", "charge_blue"}}}};
}

// Skills of the body in stages, songs and dances at once, and what lies on the ground.
Value::Map engine_fx() {
    // Places of the arts within a group, counted from 1 as in index.
    constexpr int STRIKE = 1, VOLLEY = 2, SONG = 7, DANCE = 8, DASH = 14, ROAR = 15;
    Value::Map skills, at_once;
    const auto names = [](const char* name) { return Value::List{name}; };
    // Steps from group to group and tests only the first id, so SKILLS should be a whole multiple
    // of ARTS; otherwise the last round could write ids beyond it.
    for (int first = 1; first <= SKILLS; first += ARTS) {
        // Turns a place into an id: with first at ARTS + 1, art 7 becomes ARTS + 7.
        const auto id = [&](int art) { return std::to_string(first + art - 1); };
        skills.set(id(STRIKE), Value::Map{{"cast", names("charge")},
                                          {"pre", names("slash")},
                                          {"exp", names("strike")}});
        skills.set(id(VOLLEY), Value::Map{{"cast", names("charge")},
                                          {"shot", names("arrow")},
                                          {"exp", names("strike")}});
        at_once.set(id(SONG), names("song"));
        at_once.set(id(DANCE), names("dance"));
        at_once.set(id(DASH), names("dash"));
        at_once.set(id(ROAR), names("shout"));
    }
    // In "drop", number 57 stands alone under "a", and the two spans under "b" take 1 to 56 and 58
    // to LAST_ITEM. Together they cover each number once; to move 57, change all of these.
    return {
        {"skills", std::move(skills)},
        {"trans", std::move(at_once)},
        {"place", Value::Map{{"cast:charge", "hand"}}},
        {"drop", Value::Map{{"a", Value::List{range(57, 57)}},
                            {"b", Value::List{Value::List{1, 56}, Value::List{58, LAST_ITEM}}}}}};
}

}  // namespace

// Builds the whole map anew at each call and keeps nothing. Entries are assigned by name, so if
// two functions used the same one, the later call would win silently.
std::map<std::string, Value::Map> effects() {
    std::map<std::string, Value::Map> all_effects;
    add_schools(all_effects);
    add_deeds(all_effects);
    add_cubics(all_effects);
    add_cursed_weapons(all_effects);
    add_waters_and_fires(all_effects);
    return all_effects;
}

// Files of effects get their folder and ending here, whereas pictures and models already carry a
// path such as "tex/glow.png" as their name and are only put below the folder.
void write_effects(const std::filesystem::path& folder) {
    for (const auto& [name, effect] : effects())
        write_json(folder / "fx" / (name + ".json"), effect);
    // Both functions must return the same type for this list to work. It holds the two maps until
    // the loop is done.
    for (const auto& files : {effect_pictures(), effect_models()})
        for (const auto& [name, file] : files) write_file(folder / name, file);
    // The path must stay the one that bloom names for its mesh.
    write_json(folder / "meshes/light_wall.json", light_wall());
    write_json(folder / "index.json", index());
    write_json(folder / "engine_fx.json", engine_fx());
    // The dome shines in moving clouds.
    write_json(
        folder / "mesh_fx.json",
        Value::Map{{"meshes/dome.glb",
                    Value::Map{{"blend", "add"},
                               {"layers", Value::List{Value::Map{{"image", "tex/bolt.png"},
                                                                 {"tile", Value::List{3, 2}},
                                                                 {"move", Value::List{0.05, 0.25}},
                                                                 {"strength", 0.5}}}}}}});
}

}  // namespace kv::sample
