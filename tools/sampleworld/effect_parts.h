/*
 * Declares the number helpers, colour pairs and emitter recipes that effects are written with, and
 * defines Emit, the builder beneath them. An Emit begins with a full set of defaults, each setter
 * overwrites one or more keys and hands back the same object, and the conversion to Value lets it
 * stand straight in the braces of effect, flying or on_the_ground. Sizes, ages and speeds are
 * plain doubles that nothing here checks.
 */
#pragma once

#include <fmt/format.h>

#include <initializer_list>
#include <string>

#include "engine/base/colour.h"
#include "engine/base/value.h"

// What effects are put together from.
namespace kv::sample {

Value range(double from, double to);
Value ranges(Value x, Value y, Value z);
Value all(double from, double to);
Value around(double x, double y, double z);
Value vec(double x, double y, double z);
Value curve(std::initializer_list<std::initializer_list<double>> points);
// Comes and goes: alpha at birth, up to its best age, and none at the end.
Value fades(double at_birth, double best = 0.2);

// The order matters, as the tones below are filled by position: light first, deep second. Recipes
// with one colour mostly take deep, those with many particles spread from deep to light.
struct Tone {
    Colour light, deep;
};
inline constexpr Tone FLAME{Colour::hex(0xFFD890), Colour::hex(0xFF6420)};
inline constexpr Tone FROST{Colour::hex(0xDDF6FF), Colour::hex(0x4AA4F0)};
inline constexpr Tone STORM{Colour::hex(0xEEE6FF), Colour::hex(0x7C68FF)};
inline constexpr Tone MEND{Colour::hex(0xF0FFD8), Colour::hex(0x58D070)};
inline constexpr Tone GOLDEN{Colour::hex(0xFFF4D0), Colour::hex(0xFFB840)};
inline constexpr Tone DUSK{Colour::hex(0xE0B8FF), Colour::hex(0x7030C0)};
inline constexpr Tone ROSY{Colour::hex(0xFFE0EC), Colour::hex(0xFF6898)};
inline constexpr Tone SEA{Colour::hex(0xE0FFFA), Colour::hex(0x38B8C8)};
inline constexpr Tone EMBER{Colour::hex(0xFFC080), Colour::hex(0xE02818)};

Value between(Colour a, Colour b);
Value plain(Colour c);

// One source of particles; what is not set here is as the program has it.
class Emit {
public:
    // Defaults are a life of 1, no offset or motion, size 0.1, white, and an alpha that rises from
    // 0 to 1 at 0.2 of the life and falls to 0. A recipe that must be solid from birth has to
    // replace color_scale.
    Emit(const char* type, const std::string& picture, const char* blend, int most)
        : data_{{"type", type},           {"blend", blend},          {"max", most},
                {"life", range(1, 1)},    {"loc_off", vec(0, 0, 0)}, {"loc_box", all(0, 0)},
                {"vel", all(0, 0)},       {"size", all(0.1, 0.1)},   {"color_mult", all(1, 1)},
                {"color_scale", fades(0)}} {
        // The type decides under which key the path is stored; a beam, like a sprite, ends up with
        // "tex". The string_view makes this compare the letters and not the pointers.
        data_.set(std::string_view(type) == "mesh"    ? "mesh"
                  : std::string_view(type) == "vmesh" ? "vmesh"
                                                      : "tex",
                  picture);
    }
    static Emit sprite(const char* picture, const char* blend, int most) {
        return {"sprite", fmt::format("tex/{}.png", picture), blend, most};
    }

    // Returns a reference so that calls can be chained. On a temporary it ends with the full
    // expression, so copy the result into an Emit or Value and never keep it as a reference.
    Emit& set(const char* key, Value value) {
        data_.set(key, std::move(value));
        return *this;
    }
    Emit& life(double from, double to) { return set("life", range(from, to)); }
    // Also marks the size as uniform. Parts with different widths and heights set "size" directly
    // and leave that mark out.
    Emit& size(double from, double to) { return set("size", all(from, to)).set("uniform", true); }
    Emit& grows(double from, double to) { return set("size_scale", curve({{0, from}, {1, to}})); }
    // All of them at once, and none after.
    Emit& at_once() { return set("ipps", 1000).set("auto", false).set("respawn", false); }
    Emit& at(double x, double y, double z) { return set("loc_off", vec(x, y, z)); }
    Emit& lies() { return set("dir_as", 4).set("normal", vec(0, 1, 0)); }
    // With the default start, particles are born 0.03 to 0.048 from the middle. This writes both
    // sphere and velocity, so an earlier "vel" is lost.
    Emit& outwards(double from, double to, double start = 0.03) {
        return set("shape", 1)
            .set("sphere", range(start, start * 1.6))
            .set("vel", all(from, to))
            .set("vel_dir", 1);
    }
    // Implicit on purpose, and a copy: changing the Emit afterwards does not reach an effect that
    // already holds it.
    operator Value() const { return data_; }

private:
    Value::Map data_;
};

Emit flash(const Tone& tone, double size, double life = 0.35);
Emit core(const Tone& tone, double size);
Emit sparks(const Tone& tone, int count, double speed, double size = 0.02);
Emit wave(const Tone& tone, double size, double life = 0.5);
// Drift upwards in a slow whirl.
Emit motes(const char* picture, const Tone& tone, int count, double width, double speed);
// Gather from all around.
Emit gathering(const Tone& tone, int count, double reach);
// The signs under whoever casts: they stay as long as the spell.
Emit signs(const Tone& tone, double size, double life = 6);
Emit smoke(Colour colour, int count, double size, double speed, const char* blend = "mix");
Emit fire(const Tone& tone, int count, double size, double speed);
Emit lightning(const Tone& tone, int count, double width, Value end);
Emit shards(Colour colour, int count, double size, double speed);
Emit bloom(const Tone& tone, double width, double height, double life = 0.9);
Emit darkness(double size, double life);
Emit leaves(Colour colour, int count, double width);

using Parts = std::initializer_list<Value>;
// Parts only looks at values that live until the end of the calling expression, so they are copied
// into the map here; do not store a Parts.
Value::Map effect(Parts emitters);
Value::Map flying(double speed, Parts emitters);
Value::Map on_the_ground(Parts emitters);
// What a shot leaves behind.
Emit trail(Emit emit);

}  // namespace kv::sample
