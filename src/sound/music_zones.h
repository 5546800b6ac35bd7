#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/square.h"
#include "engine/base/value.h"

namespace kv {

// A part of the world with music of its own. Server units.
struct MusicZone {
    struct Plane {
        double a, b, c, d;  // outside is where ax + by + cz goes beyond d
    };

    std::string name;
    double size = 0;
    Vec3 low{0}, high{0};
    std::vector<Plane> planes;
    Value::List tracks;
    bool loop = false;

    bool contains(Vec3 point) const;
    bool has(std::string_view track) const;
};

// The music zones of the sound index, read square by square when somebody comes near.
class MusicZones {
public:
    explicit MusicZones(const Value& by_square) : data_(by_square) {}

    // The smallest zone around a point, in its square or a neighbouring one; null when there is
    // none.
    const MusicZone* at(Vec3 point);

private:
    const std::vector<MusicZone>& of(Square square);

    const Value& data_;
    std::map<Square, std::vector<MusicZone>> read_;
};

}  // namespace kv
