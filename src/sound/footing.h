#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/base/node.h"
#include "sound/near_squares.h"

namespace kv {

class Audio;
class World;
struct Actor;

// What the ground and the floors of a map square are made of, by numbers of kinds.
class SquareFooting {
public:
    SquareFooting() = default;
    explicit SquareFooting(const Value& file);

    std::optional<int> ground_at(Vec2 server) const;  // none: the file does not tell
    std::optional<int> floor_at(Vec3 scene) const;

private:
    struct Grid {
        int width = 0, height = 0;
        Vec2 corner{0}, cell{1};  // server units
        Bytes kinds;              // row by row
    };
    static std::optional<Grid> read_grid(const Value& file);

    std::optional<Grid> ground_;
    float cell_ = 2;  // scene units
    Value floors_;    // by cell: heights with their kinds
};

// Lets steps be heard on what the feet stand on.
class Footing : public Node {
public:
    Footing(Audio& audio, World& world);

    void step(Actor& actor, bool runs, double volume);
    std::string surface_under(Vec3 feet) const;

    // By what a ray has hit, and where.
    std::string surface_at(std::string_view source, Vec3 point) const;

    void ready() override { set_updating(true); }
    void update(double dt) override;

private:
    const std::string& surface_of(Actor& actor);

    Audio& audio_;
    World& world_;
    const std::shared_ptr<const Value> surfaces_;  // null: nobody tells them apart
    NearSquares<SquareFooting> squares_;
};

}  // namespace kv
