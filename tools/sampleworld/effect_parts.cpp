/*
 * Turns plain numbers and colours into the nested lists that effect files hold, and from these
 * builds ready-made emitters such as flashes, smoke or bolts. A recipe starts from an Emit with
 * its defaults, chains keys onto it and returns it by value, so a caller can go on changing it; a
 * later set of the same key wins. Sizes, speeds and counts come from the caller, while the
 * proportions are fixed factors here. At the end effect, flying and on_the_ground wrap finished
 * emitters into the map that is written out.
 */
#include "sampleworld/effect_parts.h"

#include <string_view>

namespace kv::sample {

// --- numbers as effect files have them ---

Value range(double from, double to) { return Value::List{from, to}; }
// Each argument is itself a from-to pair, so the result is a list of three lists: x, y, z for
// places and speeds, red, green, blue for colours.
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
    // Every row becomes a list of its own: the age first, then the values at that age. Rows are
    // kept in the order given and not sorted, so callers write them with rising ages.
    for (const auto& point : points) list.push_back(Value::List(point.begin(), point.end()));
    return list;
}

// A row is age, three colour factors that stay 1, and alpha. fades(0.2, 0.15) gives alpha 0.2 at
// birth, 1 at 0.15 of the life and 0 at its end. Keep best between 0 and 1, or the ages stop
// rising.
Value fades(double at_birth, double best) {
    return curve({{0, 1, 1, 1, at_birth}, {best, 1, 1, 1, 1}, {1, 1, 1, 1, 0}});
}
// Only red, green and blue go in; the alpha of both colours is dropped, so transparency has to
// come from color_scale or opacity.
Value between(Colour a, Colour b) {
    return ranges(range(a.r, b.r), range(a.g, b.g), range(a.b, b.b));
}
Value plain(Colour c) { return between(c, c); }

// --- parts that many effects have ---

Emit flash(const Tone& tone, double size, double life) {
    // The size runs from 0.3 of the full one to all of it at a quarter of the life, then back to
    // 0.7, while alpha holds at 1 until 0.3.
    return Emit::sprite("glow", "scr", 1)
        .at_once()
        .life(life, life)
        .size(size, size)
        .set("size_scale", curve({{0, 0.3}, {0.25, 1}, {1, 0.7}}))
        .set("color_mult", plain(tone.deep))
        .set("color_scale", fades(1, 0.3));
}
// Without at_once this keeps glowing, and its size begins and ends at the same 0.8, so one life
// joins the next without a jump.
Emit core(const Tone& tone, double size) {
    return Emit::sprite("glow", "add", 2)
        .life(0.6, 0.6)
        .size(size, size)
        .set("color_mult", plain(tone.deep))
        .set("size_scale", curve({{0, 0.8}, {0.5, 1.1}, {1, 0.8}}));
}
Emit sparks(const Tone& tone, int count, double speed, double size) {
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
Emit wave(const Tone& tone, double size, double life) {
    // Lies at 0.03, a little above the 0.025 of signs, so the two flat pictures do not share a
    // plane in effects that have both.
    return Emit::sprite("ring", "add", 1)
        .at_once()
        .lies()
        .at(0, 0.03, 0)
        .life(life, life)
        .size(size, size)
        .set("size_scale", curve({{0, 0.1}, {0.4, 0.75}, {1, 1}}))
        .set("color_mult", plain(tone.deep))
        .set("color_scale", fades(1, 0.2));
}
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
// Speed grows with reach, so the way covered keeps its proportion: 1.7 to 2 times reach over a
// life of 0.35 to 0.5 is about 0.6 to 1 reach, from a start at 0.8 to 1. vel_scale runs evenly
// around 1, slow first and fast at the end.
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
// Overshoots to 1.05 at 0.08 of the life and rests at 1 from 0.12. Alpha holds until 0.85, so with
// a life of 6 the fading begins at 5.1.
Emit signs(const Tone& tone, double size, double life) {
    return Emit::sprite("runes", "add", 1)
        .at_once()
        .lies()
        .at(0, 0.025, 0)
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
Emit smoke(Colour colour, int count, double size, double speed, const char* blend) {
    // The 2 by 2 in "sub" must match the sheet on which the puffs are painted. No color_scale is
    // set, so the default of Emit lets each puff fade in and out.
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
// Like smoke, tied to its picture: "sub" says 4 by 2, as the flame sheet is laid out. Flames run
// from deep to light and start at alpha 0.2.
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
    // The picture is given with its whole path, since only Emit::sprite adds folder and ending.
    // Callers pass `end` as three ranges, and it becomes the first half of a single pair in
    // "end_pts".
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
    // The flat color_scale replaces the default fade, so shards are solid from birth and
    // "fade_out" alone is left to end them.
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
Emit bloom(const Tone& tone, double width, double height, double life) {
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

Value::Map effect(Parts emitters) { return {{"emitters", Value::List(emitters)}}; }
// Same map as effect makes, with the speed of the shot beside its emitters.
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

// Replaces the velocity the emitter came with, so the rise given to fire or smoke is lost here and
// only a drift of up to 0.08 each way stays. Set any other velocity after this call.
Emit trail(Emit emit) {
    return emit.set("coords", 0).set("vel", around(0.08, 0.08, 0.08)).set("auto", true);
}

}  // namespace kv::sample
