#include "sampleworld/effects.h"

#include <fmt/format.h>

#include <array>
#include <initializer_list>

#include "engine/base/colour.h"
#include "sampleworld/output.h"
#include "sampleworld/tables.h"

namespace kv::sample {
namespace {

// --- numbers as effect files have them ---

Value range(double from, double to) { return Value::List{from, to}; }
Value ranges(Value x, Value y, Value z) {
    return Value::List{std::move(x), std::move(y), std::move(z)};
}
Value all(double from, double to) {
    return ranges(range(from, to), range(from, to), range(from, to));
}
Value around(double x, double y, double z) {
    return ranges(range(-x, x), range(-y, y), range(-z, z));
}
Value vec(double x, double y, double z) { return Value::List{x, y, z}; }
Value curve(std::initializer_list<std::initializer_list<double>> points) {
    Value::List list;
    for (const auto& point : points) list.push_back(Value::List(point.begin(), point.end()));
    return list;
}

// Comes and goes: alpha at birth, up to its best age, and none at the end.
Value fades(double at_birth, double best = 0.2) {
    return curve({{0, 1, 1, 1, at_birth}, {best, 1, 1, 1, 1}, {1, 1, 1, 1, 0}});
}

struct Tone {
    Colour light, deep;
};
constexpr Tone FLAME{Colour::hex(0xFFD890), Colour::hex(0xFF6420)};
constexpr Tone FROST{Colour::hex(0xDDF6FF), Colour::hex(0x4AA4F0)};
constexpr Tone STORM{Colour::hex(0xEEE6FF), Colour::hex(0x7C68FF)};
constexpr Tone MEND{Colour::hex(0xF0FFD8), Colour::hex(0x58D070)};
constexpr Tone GOLDEN{Colour::hex(0xFFF4D0), Colour::hex(0xFFB840)};
constexpr Tone DUSK{Colour::hex(0xE0B8FF), Colour::hex(0x7030C0)};
constexpr Tone ROSY{Colour::hex(0xFFE0EC), Colour::hex(0xFF6898)};
constexpr Tone SEA{Colour::hex(0xE0FFFA), Colour::hex(0x38B8C8)};
constexpr Tone EMBER{Colour::hex(0xFFC080), Colour::hex(0xE02818)};

Value between(Colour a, Colour b) {
    return ranges(range(a.r, b.r), range(a.g, b.g), range(a.b, b.b));
}
Value plain(Colour c) { return between(c, c); }

// One source of particles; what is not set here is as the program has it.
class Emit {
public:
    Emit(const char* type, const std::string& picture, const char* blend, int most)
        : data_{{"type", type},           {"blend", blend},          {"max", most},
                {"life", range(1, 1)},    {"loc_off", vec(0, 0, 0)}, {"loc_box", all(0, 0)},
                {"vel", all(0, 0)},       {"size", all(0.1, 0.1)},   {"color_mult", all(1, 1)},
                {"color_scale", fades(0)}} {
        data_.set(std::string_view(type) == "mesh"    ? "mesh"
                  : std::string_view(type) == "vmesh" ? "vmesh"
                                                      : "tex",
                  picture);
    }
    static Emit sprite(const char* picture, const char* blend, int most) {
        return {"sprite", fmt::format("tex/{}.png", picture), blend, most};
    }

    Emit& set(const char* key, Value value) {
        data_.set(key, std::move(value));
        return *this;
    }
    Emit& life(double from, double to) { return set("life", range(from, to)); }
    Emit& size(double from, double to) { return set("size", all(from, to)).set("uniform", true); }
    Emit& grows(double from, double to) { return set("size_scale", curve({{0, from}, {1, to}})); }
    // All of them at once, and none after.
    Emit& at_once() { return set("ipps", 1000).set("auto", false).set("respawn", false); }
    Emit& at(double x, double y, double z) { return set("loc_off", vec(x, y, z)); }
    Emit& lies() { return set("dir_as", 4).set("normal", vec(0, 1, 0)); }
    Emit& outwards(double from, double to, double start = 0.03) {
        return set("shape", 1)
            .set("sphere", range(start, start * 1.6))
            .set("vel", all(from, to))
            .set("vel_dir", 1);
    }
    operator Value() const { return data_; }

private:
    Value::Map data_;
};

// --- parts that many effects have ---

Emit flash(const Tone& tone, double size, double life = 0.35) {
    return Emit::sprite("glow", "scr", 1)
        .at_once()
        .life(life, life)
        .size(size, size)
        .set("size_scale", curve({{0, 0.3}, {0.25, 1}, {1, 0.7}}))
        .set("color_mult", plain(tone.deep))
        .set("color_scale", fades(1, 0.3));
}
Emit core(const Tone& tone, double size) {
    return Emit::sprite("glow", "add", 2)
        .life(0.6, 0.6)
        .size(size, size)
        .set("color_mult", plain(tone.deep))
        .set("size_scale", curve({{0, 0.8}, {0.5, 1.1}, {1, 0.8}}));
}
Emit sparks(const Tone& tone, int count, double speed, double size = 0.02) {
    return Emit::sprite("streak", "add", count)
        .at_once()
        .life(0.3, 0.7)
        .set("size", ranges(range(size * 0.4, size * 0.6), range(size, size * 2.2), range(1, 1)))
        .outwards(speed * 0.4, speed)
        .set("acc", vec(0, -1.4, 0))
        .set("vel_loss", all(1.5, 1.5))
        .set("dir_as", 1)
        .set("color_mult", between(tone.deep, tone.light))
        .set("color_scale", fades(1, 0.4));
}
Emit wave(const Tone& tone, double size, double life = 0.5) {
    return Emit::sprite("ring", "add", 1)
        .at_once()
        .lies()
        .life(life, life)
        .size(size, size)
        .set("size_scale", curve({{0, 0.1}, {0.4, 0.75}, {1, 1}}))
        .set("color_mult", plain(tone.deep))
        .set("color_scale", fades(1, 0.2));
}
// Drift upwards in a slow whirl.
Emit motes(const char* picture, const Tone& tone, int count, double width, double speed) {
    return Emit::sprite(picture, "add", count)
        .life(0.7, 1.3)
        .size(0.012, 0.03)
        .set("loc_box", around(width, 0.02, width))
        .set("vel", ranges(range(0, 0), range(speed * 0.6, speed), range(0, 0)))
        .set("rev", ranges(range(0, 0), range(0.25, 0.5), range(0, 0)))
        .set("rev_scale", curve({{0, 1, 1.6, 1}, {1, 1, 0.4, 1}}))
        .set("spin", true)
        .set("spin_start", all(0, 1))
        .set("spin_rate", all(0.1, 0.4))
        .set("color_mult", between(tone.deep, tone.light));
}
// Gather from all around.
Emit gathering(const Tone& tone, int count, double reach) {
    return Emit::sprite("streak", "add", count)
        .life(0.35, 0.5)
        .set("size", ranges(range(0.006, 0.01), range(0.02, 0.04), range(1, 1)))
        .set("shape", 1)
        .set("sphere", range(reach * 0.8, reach))
        .set("vel", all(reach * 1.7, reach * 2))
        .set("vel_dir", 2)
        .set("vel_scale", curve({{0, 0.4, 0.4, 0.4}, {1, 1.6, 1.6, 1.6}}))
        .set("dir_as", 1)
        .set("color_mult", between(tone.deep, tone.light));
}
// The signs under whoever casts: they stay as long as the spell.
Emit signs(const Tone& tone, double size, double life = 6) {
    return Emit::sprite("runes", "add", 1)
        .at_once()
        .lies()
        .at(0, 0.01, 0)
        .life(life, life)
        .size(size, size)
        .set("size_scale", curve({{0, 0.6}, {0.08, 1.05}, {0.12, 1}, {1, 1}}))
        .set("spin", true)
        .set("spin_start", all(0, 1))
        .set("spin_rate", all(0.09, 0.09))
        .set("spin_ccw", vec(1, 1, 1))
        .set("fade_in", 0.25)
        .set("color_mult", plain(tone.deep))
        .set("color_scale", fades(1, 0.85));
}
Emit smoke(Colour colour, int count, double size, double speed, const char* blend = "mix") {
    return Emit::sprite("puff", blend, count)
        .life(0.8, 1.4)
        .size(size * 0.6, size)
        .grows(0.5, 1.6)
        .set("sub", Value::List{2, 2})
        .set("sub_rand", true)
        .set("loc_box", around(size * 0.6, size * 0.3, size * 0.6))
        .set("vel", ranges(range(-speed * 0.4, speed * 0.4), range(speed * 0.3, speed),
                           range(-speed * 0.4, speed * 0.4)))
        .set("vel_loss", all(0.8, 0.8))
        .set("spin", true)
        .set("spin_start", all(0, 1))
        .set("spin_rate", all(0.03, 0.12))
        .set("opacity", 0.5)
        .set("color_mult", plain(colour));
}
Emit fire(const Tone& tone, int count, double size, double speed) {
    return Emit::sprite("flame", "add", count)
        .life(0.4, 0.7)
        .set("size",
             ranges(range(size * 0.6, size * 0.8), range(size * 0.9, size * 1.3), range(1, 1)))
        .set("sub", Value::List{4, 2})
        .set("sub_blend", true)
        .set("loc_box", around(size * 0.6, size * 0.2, size * 0.6))
        .set("vel", ranges(range(0, 0), range(speed * 0.5, speed), range(0, 0)))
        .set("color_mult", between(tone.deep, tone.light))
        .set("color_scale", fades(0.2, 0.15));
}
Emit lightning(const Tone& tone, int count, double width, Value end) {
    return Emit("beam", "tex/bolt.png", "add", count)
        .life(0.12, 0.25)
        .set("size", all(width * 0.6, width))
        .set("end_by", 2)
        .set("end_pts", Value::List{Value::List{std::move(end), 1}})
        .set("lf_noise", around(0.05, 0.03, 0.05))
        .set("hf_noise", around(0.015, 0.015, 0.015))
        .set("hf_pts", 9)
        .set("u_scale", 2)
        .set("color_mult", between(tone.deep, tone.light))
        .set("color_scale", fades(1, 0.3));
}
Emit shards(Colour colour, int count, double size, double speed) {
    return Emit("mesh", "meshes/shard.glb", "mix", count)
        .at_once()
        .life(0.5, 0.9)
        .set("size", ranges(range(size * 0.3, size * 0.5), range(size * 0.7, size),
                            range(size * 0.3, size * 0.5)))
        .outwards(speed * 0.5, speed)
        .set("acc", vec(0, -2.5, 0))
        .set("spin", true)
        .set("spin_start", all(0, 1))
        .set("spin_rate", all(0.3, 1.2))
        .set("particle_color", true)
        .set("fade_out", 0.35)
        .set("color_mult", plain(colour))
        .set("color_scale", curve({{0, 1, 1, 1, 1}, {1, 1, 1, 1, 1}}));
}
Emit bloom(const Tone& tone, double width, double height, double life = 0.9) {
    return Emit("vmesh", "meshes/light_wall.json", "add", 1)
        .at_once()
        .life(life, life)
        .set("size", ranges(range(width, width), range(height, height), range(width, width)))
        .set("particle_color", true)
        .set("color_mult", plain(tone.deep))
        .set("color_scale", fades(0.6, 0.3));
}
Emit darkness(double size, double life) {
    return Emit::sprite("glow", "sub", 1)
        .at_once()
        .life(life, life)
        .size(size, size)
        .grows(0.5, 1.1)
        .set("opacity", 0.7)
        .set("color_scale", fades(0, 0.35));
}
Emit leaves(Colour colour, int count, double width) {
    return Emit::sprite("leaf", "mix", count)
        .life(0.9, 1.5)
        .size(0.014, 0.024)
        .set("loc_box", around(width, 0.1, width))
        .set("vel", ranges(range(-0.1, 0.1), range(0.1, 0.35), range(-0.1, 0.1)))
        .set("acc", vec(0, -0.25, 0))
        .set("rev", ranges(range(0, 0), range(0.2, 0.4), range(0, 0)))
        .set("spin", true)
        .set("spin_start", all(0, 1))
        .set("spin_rate", all(0.3, 0.9))
        .set("color_mult", between(colour.darkened(0.25f), colour));
}

using Parts = std::initializer_list<Value>;
Value::Map effect(Parts emitters) { return {{"emitters", Value::List(emitters)}}; }
Value::Map flying(double speed, Parts emitters) {
    Value::Map shot = effect(emitters);
    shot.set("speed", speed);
    return shot;
}
Value::Map on_the_ground(Parts emitters) {
    Value::Map standing = effect(emitters);
    standing.set("prepivot", true);
    return standing;
}

// What a shot leaves behind.
Emit trail(Emit emit) {
    return emit.set("coords", 0).set("vel", around(0.08, 0.08, 0.08)).set("auto", true);
}

// --- the schools of magic ---

struct School {
    const char* name;
    Tone tone;
};
constexpr std::array SCHOOLS{School{"flame", FLAME}, School{"frost", FROST}, School{"storm", STORM},
                             School{"mend", MEND},   School{"ward", GOLDEN}, School{"curse", DUSK}};

void add_schools(std::map<std::string, Value::Map>& all_effects) {
    for (const auto& [name, tone] : SCHOOLS) {
        const auto add = [&](const char* role, Value::Map made) {
            all_effects[fmt::format("{}_{}", name, role)] = std::move(made);
        };
        add("circle", on_the_ground({signs(tone, 0.34), motes("star", tone, 14, 0.2, 0.35)}));
        add("hand", effect({core(tone, 0.09), gathering(tone, 16, 0.16)}));
    }
    const Value sky = ranges(range(-0.15, 0.15), range(1.2, 1.5), range(-0.15, 0.15));
    all_effects["flame_shot"] =
        flying(7, {core(FLAME, 0.16), fire(FLAME, 10, 0.09, 0.1), trail(fire(FLAME, 26, 0.07, 0.2)),
                   trail(smoke(Colour::hex(0x6A5A52), 14, 0.05, 0.2))});
    all_effects["flame_blast"] =
        effect({smoke(Colour::hex(0x5A4C46), 12, 0.2, 0.5).at_once(), flash(FLAME, 0.55),
                fire(FLAME, 14, 0.16, 0.5).at_once(), sparks(FLAME, 26, 1.9), wave(FLAME, 0.55)});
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
    all_effects["storm_blast"] = effect(
        {lightning(STORM, 6, 0.07, sky).set("ipps", 18).set("auto", false).set("respawn", false),
         flash(STORM, 0.6, 0.5), sparks(STORM, 24, 1.8), wave(STORM, 0.6),
         lightning(STORM, 9, 0.03, around(0.35, 0.1, 0.35))
             .set("ipps", 16)
             .set("auto", false)
             .set("respawn", false)});
    all_effects["mend_light"] =
        on_the_ground({wave(MEND, 0.45, 0.8), bloom(MEND, 0.26, 0.5),
                       motes("star", MEND, 22, 0.17, 0.55), leaves(Colour::hex(0x9BE07A), 8, 0.16),
                       core(MEND, 0.32).at(0, 0.25, 0).set("opacity", 0.5)});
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

void add_deeds(std::map<std::string, Value::Map>& e) {
    // Blows are shown large: their sprites are 2.5 times as big as they say, their meshes a
    // quarter.
    e["hit"] = effect({flash(GOLDEN, 0.07, 0.18), sparks(GOLDEN, 12, 1.4, 0.007),
                       Emit::sprite("star", "add", 1)
                           .at_once()
                           .life(0.16, 0.16)
                           .size(0.075, 0.075)
                           .set("spin", true)
                           .set("spin_start", all(0, 1))
                           .set("spin_rate", all(0, 0))
                           .set("color_mult", plain(GOLDEN.light))
                           .set("color_scale", fades(1, 0.3))});
    e["charge"] = effect({core(GOLDEN, 0.13).set("respawn", false), sparks(GOLDEN, 14, 0.5)});
    e["charge_blue"] = effect({core(FROST, 0.13).set("respawn", false), sparks(FROST, 14, 0.5)});
    e["arrow"] = effect({Emit("mesh", "meshes/arrow.glb", "mix", 1)
                             .at_once()
                             .life(2, 2)
                             .set("size", all(1.3, 1.3))
                             .set("color_scale", curve({{0, 1, 1, 1, 1}, {1, 1, 1, 1, 1}})),
                         trail(Emit::sprite("glow", "add", 24)
                                   .life(0.12, 0.2)
                                   .size(0.01, 0.014)
                                   .grows(1, 0.1)
                                   .set("color_mult", plain(GOLDEN.deep)))});
    e["slash"] = effect({Emit::sprite("ring", "add", 1)
                             .at_once()
                             .life(0.28, 0.28)
                             .size(0.3, 0.3)
                             .grows(0.5, 1.2)
                             .set("dir_as", 4)
                             .set("normal", vec(0.3, 0.9, 0.2))
                             .set("color_mult", plain(FROST.light)),
                         sparks(FROST, 10, 1.4)});
    e["shout"] = on_the_ground({wave(EMBER, 0.8, 0.7),
                                wave(EMBER, 0.55, 0.9).set("delay", range(0.15, 0.15)),
                                smoke(Colour::hex(0xB09A80), 10, 0.09, 0.3).at_once()});
    e["song"] =
        on_the_ground({signs(ROSY, 0.3, 1.6), bloom(ROSY, 0.3, 0.35),
                       motes("star", ROSY, 18, 0.22, 0.5), leaves(Colour::hex(0xFF9EBC), 14, 0.2)});
    e["dance"] =
        on_the_ground({signs(SEA, 0.3, 1.6), wave(SEA, 0.5, 0.8),
                       motes("glow", SEA, 26, 0.2, 0.6)
                           .set("rev", ranges(range(0, 0), range(0.8, 1.1), range(0, 0)))});
    e["dash"] = on_the_ground({smoke(Colour::hex(0xC8B89A), 10, 0.07, 0.25).at_once(),
                               wave(SEA, 0.4, 0.35), sparks(SEA, 10, 1.2).at(0, 0.1, 0)});

    e["e_u004_a"] =
        on_the_ground({bloom(GOLDEN, 0.4, 1, 1.3), wave(GOLDEN, 0.8, 0.9), signs(GOLDEN, 0.4, 2.2),
                       motes("star", GOLDEN, 40, 0.26, 0.9), flash(GOLDEN, 0.8, 0.9).at(0, 0.3, 0),
                       Emit("beam", "tex/bolt.png", "add", 3)
                           .life(1.2, 1.6)
                           .set("size", all(0.09, 0.16))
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
    const std::map<std::string, Tone> orbs{{"s_u013_a", STORM}, {"s_u013_b", DUSK},
                                           {"s_u013_c", MEND},  {"s_u013_d", FROST},
                                           {"s_u013_e", EMBER}, {"e_u096_cubic", GOLDEN}};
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
    const std::map<std::string, Tone> touches{
        {"m_u000_c", STORM},  {"m_u003_c", DUSK},   {"m_u003_b", MEND}, {"m_u001_b", MEND},
        {"m_u007_b", FROST},  {"m_u018_b", DUSK},   {"m_u037_d", ROSY}, {"s_u011_a", GOLDEN},
        {"m_u013_c", GOLDEN}, {"ph_hate_ta", EMBER}};
    for (const auto& [name, tone] : touches)
        e[name] =
            effect({flash(tone, 0.3), sparks(tone, 14, 1), motes("star", tone, 10, 0.12, 0.35)});
}

// The light lies along a weapon, whose blade points along x.
void add_cursed_weapons(std::map<std::string, Value::Map>& e) {
    const auto blade = [](Emit emit, const Tone& tone) {
        return emit.at(0.2, 0, 0)
            .set("loc_box", around(0.16, 0.01, 0.01))
            .set("color_mult", plain(tone.deep));
    };
    for (int stage = 1; stage <= 3; ++stage) {
        const double size = 0.03 + 0.015 * stage;
        e[fmt::format("s_dusk_{}", stage)] = effect(
            {blade(smoke(Colour::hex(0x402060), 6 * stage, size * 1.4, 0.1), DUSK),
             blade(Emit::sprite("glow", "add", 6 * stage).life(0.4, 0.8).size(size * 0.6, size),
                   DUSK)});
        e[fmt::format("s_ember_{}a", stage)] =
            effect({blade(fire(EMBER, 7 * stage, size, 0.15), EMBER)});
        e[fmt::format("s_ember_{}b", stage)] = effect(
            {blade(trail(Emit::sprite("star", "add", 5 * stage).life(0.4, 0.9).size(0.006, 0.014)),
                   EMBER)});
    }
    e["s_dusk_levelup"] = on_the_ground({darkness(0.7, 1.5), bloom(DUSK, 0.45, 1.1, 1.4),
                                         motes("star", DUSK, 40, 0.3, 0.9), signs(DUSK, 0.45, 2)});
    e["s_dusk_hit"] = effect({darkness(0.3, 0.5), sparks(DUSK, 16, 1.5)});
}

void add_waters_and_fires(std::map<std::string, Value::Map>& e) {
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
    e["e_u075_w"] = effect({drops(22, 1.3), wave(FROST, 0.22, 0.8),
                            wave(FROST, 0.15, 1).set("delay", range(0.2, 0.2))});
    e["etc_noctilucence_bait"] = effect({core(SEA, 0.12), motes("glow", SEA, 8, 0.08, 0.1)});
    e["etc_fish_gura_skill"] =
        effect({drops(16, 1.7), flash(SEA, 0.25), motes("star", SEA, 12, 0.1, 0.4)});
    e["e_u061_bubble"] =
        effect({Emit::sprite("bubble", "mix", 9)
                    .at_once()
                    .set("ipps", 12)
                    .life(0.9, 1.6)
                    .size(0.008, 0.02)
                    .set("loc_box", around(0.04, 0.02, 0.04))
                    .set("vel", ranges(range(-0.03, 0.03), range(0.25, 0.45), range(-0.03, 0.03)))
                    .set("max_vel", vec(0.1, 0.5, 0.1))
                    .set("coords", 0)});
    constexpr std::array TONES{ROSY, GOLDEN, SEA, STORM};
    for (int i = 0; i < 4; ++i) {
        const Tone& tone = TONES[static_cast<std::size_t>(i)];
        e[fmt::format("e_u519_fireseed_{}", i)] =
            effect({core(tone, 0.06), trail(Emit::sprite("star", "add", 40)
                                                .life(0.3, 0.6)
                                                .size(0.008, 0.018)
                                                .set("color_mult", plain(GOLDEN.light)))});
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
    Value::Map act{{"fx", name}};
    for (const auto& [key, value] : more) act.set(key, value);
    return act;
}
const Value::Map IN_HAND{{"attach", 1}}, AT_FEET{{"attach", 5}, {"off", vec(0, -1, 0)}},
    ON_BODY{{"attach", 5}};

Value::Map spell(const std::string& school, const char* shot, const char* blast,
                 bool many = false) {
    Value::Map on_target = ON_BODY;
    on_target.set("multi", many);
    Value::Map skill{{"cast", Value::List{action(school + "_circle", AT_FEET),
                                          action(school + "_hand", IN_HAND)}},
                     {"exp", Value::List{action(school + blast, on_target)}}};
    if (*shot) skill.set("shot", Value::List{action(school + shot, IN_HAND)});
    return skill;
}

// By the place of an art in the table of skills; all others show their first kin.
Value::Map index() {
    constexpr int ARTS = 25;
    const std::map<int, Value::Map> shown{
        {3, spell("flame", "_shot", "_blast")},  {4, spell("frost", "_shot", "_blast")},
        {5, spell("storm", "", "_blast", true)}, {6, spell("mend", "", "_light", true)},
        {9, spell("ward", "", "_light")},        {10, spell("ward", "", "_light", true)},
        {11, spell("curse", "", "_blast")},      {12, spell("curse", "", "_blast")},
        {13, spell("mend", "", "_light")},       {16, spell("curse", "", "_blast")}};
    Value::Map skills;
    for (int id = 1; id <= SKILLS; ++id) {
        const int first = (id - 1) % ARTS + 1;
        if (const auto found = shown.find(first); found != shown.end())
            skills.set(std::to_string(id),
                       id == first ? Value(found->second) : Value::Map{{"as", first}});
    }
    return {{"skills", std::move(skills)},
            {"shots", Value::Map{{"2039", "charge"}, {"2047", "charge_blue"}}},
            {"special", Value::Map{{"hit", "hit"},
                                   {"levelup", "e_u004_a"},
                                   {"charge", "charge"},
                                   {"charge_blue", "charge_blue"}}}};
}

// Skills of the body in stages, songs and dances at once, and what lies on the ground.
Value::Map engine_fx() {
    constexpr int ARTS = 25, STRIKE = 1, VOLLEY = 2, SONG = 7, DANCE = 8, DASH = 14, ROAR = 15;
    Value::Map skills, at_once;
    const auto names = [](const char* name) { return Value::List{name}; };
    for (int first = 1; first <= SKILLS; first += ARTS) {
        const auto id = [&](int art) { return std::to_string(first + art - 1); };
        skills.set(
            id(STRIKE),
            Value::Map{{"cast", names("charge")}, {"pre", names("slash")}, {"exp", names("hit")}});
        skills.set(
            id(VOLLEY),
            Value::Map{{"cast", names("charge")}, {"shot", names("arrow")}, {"exp", names("hit")}});
        at_once.set(id(SONG), names("song"));
        at_once.set(id(DANCE), names("dance"));
        at_once.set(id(DASH), names("dash"));
        at_once.set(id(ROAR), names("shout"));
    }
    return {
        {"skills", std::move(skills)},
        {"trans", std::move(at_once)},
        {"place", Value::Map{{"cast:charge", "hand"}}},
        {"drop", Value::Map{{"a", Value::List{range(57, 57)}},
                            {"b", Value::List{Value::List{1, 56}, Value::List{58, LAST_ITEM}}}}}};
}

}  // namespace

std::map<std::string, Value::Map> effects() {
    std::map<std::string, Value::Map> all_effects;
    add_schools(all_effects);
    add_deeds(all_effects);
    add_cubics(all_effects);
    add_cursed_weapons(all_effects);
    add_waters_and_fires(all_effects);
    return all_effects;
}

void write_effects(const std::filesystem::path& folder) {
    for (const auto& [name, effect] : effects())
        write_json(folder / "fx" / (name + ".json"), effect);
    for (const auto& files : {effect_pictures(), effect_models()})
        for (const auto& [name, file] : files) write_file(folder / name, file);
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
