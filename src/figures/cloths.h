#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/scene/node3d.h"

namespace kv {

class Clock;
class Cloth;
class Config;
class Tree;

// Lets as many cloths swing as the quality allows: the player's own, then the nearest. A service.
class Cloths : public Object {
public:
    Cloths(const Config& config, Tree& tree);

    Ref<Node3D> own_figure;

    // Called for each cloth that is seen, in every frame.
    bool has_turn(Cloth& cloth);

    // --- for measurements ---

    int force_count = -1;  // 0 and up: lets so many swing, and measures them
    std::int64_t frame_us = 0;
    int frame_n = 0;
    enum Work { FORCES, CONSTRAINTS, PLACES, TURNS, WORKS };
    std::array<double, WORKS> prof{};  // microseconds since somebody emptied it

    class Stopwatch {
    public:
        explicit Stopwatch(Cloths& cloths);
        void lap(Work work);  // what went on since the last one

    private:
        Cloths& cloths_;
        std::int64_t last_us_;  // 0: nobody wants to know
    };

private:
    void begin_frame();
    void choose();
    std::size_t most() const;

    const Config& config_;
    Tree& tree_;
    const std::optional<std::int64_t> hook_count_;
    std::vector<Ref<Cloth>> seen_;  // in this frame
    std::vector<Id> chosen_;
    std::int64_t next_choice_ms_ = 0;
};

}  // namespace kv
