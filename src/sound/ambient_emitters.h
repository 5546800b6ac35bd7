#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "core/square.h"
#include "engine/base/value.h"

namespace kv {

// A fixed source of sound in the world. Server units.
struct AmbientEmitter {
    enum class When { always, by_day, by_night, under_water };

    Vec3 at{0};
    std::string sound;  // a ref
    float radius = 0;   // where it falls silent
    float volume = 0;   // 0 to 1
    float pitch = 1;
    When when = When::always;
    float chance = 0;  // percent at each opportunity; 0: it sounds all the time
};

// Who hears them.
struct AmbientListener {
    Vec3 at{0};
    bool night = false;
    bool swimming = false;
};

// How well an emitter is heard, from 0 to 1.
float ambient_score(const AmbientEmitter& emitter, const AmbientListener& listener);

// The emitters of one map square, found by the place of the listener.
class AmbientSquare {
public:
    AmbientSquare() = default;
    AmbientSquare(const Value& file, Square square);

    const std::vector<AmbientEmitter>& emitters() const { return emitters_; }
    std::span<const int> near(Vec3 point) const;  // those whose radius may reach the point

private:
    static constexpr int CELL = 2048;
    static constexpr int SIDE = 3 * Square::SIZE / CELL;  // with the neighbouring squares

    struct Cell {
        int x, y;  // -1 and SIDE: outside
    };
    Cell cell_at(Vec3 point) const;

    Square square_;
    std::vector<AmbientEmitter> emitters_;
    std::vector<std::vector<int>> cells_;  // row by row; numbers of emitters
};

struct AmbientCandidate {
    struct Key {
        Square square;
        int number = 0;  // in its square
        friend auto operator<=>(const Key&, const Key&) = default;
    };
    Key key;
    float score = 0;
    const AmbientEmitter* emitter = nullptr;  // lives as long as its square's record
};

// Everything that is worth hearing, the best first.
std::vector<AmbientCandidate> ambient_candidates(const std::map<Square, AmbientSquare>& squares,
                                                 const AmbientListener& listener);
void sort_by_score(std::vector<AmbientCandidate>& candidates);

// The first that fit the players, and no sound more than twice.
std::vector<AmbientCandidate> choose_ambients(std::span<const AmbientCandidate> sorted,
                                              std::size_t players);

}  // namespace kv
