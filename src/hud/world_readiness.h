#pragma once

#include <string>
#include <vector>

namespace kv {

class World;

// How far the world around the player's character is from being seen and played in.
class WorldReadiness {
public:
    explicit WorldReadiness(World& world) : world_(world) {}

    struct State {
        bool world = false;   // stands, with the character in it
        bool fights = false;  // can be shown at once, too
        float progress = 0;   // of both, from 0 to 1
        // For the log:
        std::string waits_for;
        std::vector<std::string> squares;  // in view
        std::vector<float> built;          // how far each of them is, from 0 to 1

        bool all() const { return world && fights; }
    };
    // Also has the squares in view loaded before all others. Call it every so many seconds.
    State look(double seconds);
    void restart() { without_floor_ = 0; }

    void set_fast(bool on);  // nobody sees the game

private:
    struct Share {
        float done = 0;
        int of = 0;
        bool all() const { return done >= static_cast<float>(of); }
    };
    Share squares_in_view(State& state) const;
    Share preparations(std::string& waits_for) const;
    bool has_floor() const;

    World& world_;
    double without_floor_ = 0;  // seconds in which everything else was there
};

}  // namespace kv
