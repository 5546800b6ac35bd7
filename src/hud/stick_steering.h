#pragma once

#include <optional>

#include "engine/base/space.h"
#include "hud/detours.h"

namespace kv {

class World;
struct Actor;

// Runs the player's character where the stick points, by a stream of short orders to the server.
// Slides along walls, tries ways around what only the server knows of, and ends each run with a
// short stop. Directions are level and of length 1. The character is in the world when it is asked.
class StickSteering {
public:
    explicit StickSteering(World& world);

    void steer(std::optional<Vec3> way, double dt);  // every frame; none: the stick rests
    void release();                                  // the thumb is off

    // Raises (1) or lowers (-1) a character that flies or swims; runs go that way, too.
    void climb(int step, bool stick_rests, double dt);

private:
    void end_run();
    void stop();
    bool is_sent_away() const;  // to his target, after the last order
    void plan(Vec3 way, bool turned);
    std::optional<bool> was_blocked();  // the last order; none: there is no news
    bool plan_around_wall(Vec3 way, std::optional<bool> blocked);
    void stand_at_wall(Vec3 feet, Vec3 way, std::optional<bool> blocked);
    bool order(Vec3 way, float distance, bool up_to_walls = false);  // false: there is no room
    Vec3 ahead() const;                                              // where the character looks
    Vec3 open_way() const;                                           // or near that

    World& world_;
    const Actor& me_;

    bool running_ = false;         // a stop is due
    double order_in_ = 0;          // seconds
    std::int64_t ordered_ms_ = 0;  // the last time
    double rest_ = 0;              // seconds in which the stick has rested
    std::optional<Vec3> wanted_;   // by the stick at the last order
    Vec3 live_way_{0};             // by the stick in the last frame
    Vec3 way_{0};                  // really ordered
    float length_ = 0;             // of the last order
    bool straight_ = false;        // the world may turn the character between orders
    std::optional<Vec3i> cell_;    // of the server, that the last order led to

    Detours detours_;
    int paths_seen_ = 0, refusals_seen_ = 0;

    std::optional<Vec3> slide_to_;  // along a wall
    // There is no way on, unless the server knows better: it is asked now and then.
    struct Stand {
        Vec3 at, way;
        int periods = 0;
        bool asked = false, refused = false;
    };
    std::optional<Stand> stand_;

    int climb_ = 0;
    bool climbing_ = false;  // a stop is due
    double climb_in_ = 0;    // seconds
};

}  // namespace kv
