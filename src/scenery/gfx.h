#pragma once

#include <string>

#include "scenery/day_night.h"
#include "scenery/square_loader.h"
#include "scenery/weather.h"

namespace kv {

class World3D;

// The looks of the world around it: light, sky, weather, and the map squares that its host asks
// for.
//
//     auto& gfx = host.make<Gfx>(world);
//     gfx.load_square("17_25", root);     // a node of the host's, below the world
//
// That of the game is `tree().find_service<Gfx>()` for everybody else, null where no game runs.
class Gfx : public Node {
public:
    enum class Stage { game, lobby };
    explicit Gfx(World3D& world, Stage stage = Stage::game);

    // Each square is loaded by it as it is then, so a host may change it.
    QualityPreset quality;
    float far_distance() const { return quality.far; }

    // The sun is its first light. Stop the day, or it changes what a host has set.
    Surroundings& env() const;
    DayNight& day_night() const { return day_night_; }
    Weather& weather() const { return weather_; }

    // --- map squares ---

    Signal<const std::string&>& collision_added() { return squares_.collision_added; }  // its key

    using Floor = SquareLoader::Floor;
    void load_square(const std::string& key, Node& root, Floor floor = Floor::with_the_rest);
    void unload_square(Node& root);  // frees it little by little
    void flush_unloaded();           // now, with all that nobody uses any more

    void prioritize(const std::vector<std::string>& keys) { squares_.prioritize(keys); }
    float square_progress(const std::string& key) const { return squares_.progress(key); }
    int queue_size() const { return squares_.loading(); }  // squares that are not complete
    void set_fast_loading(bool on);                        // behind a loading screen
    void sweep_soon() { sweep_at_ = 0; }
    std::string perf() const;  // for the log

    // How far from the player squares are kept: in squares, and in scene units.
    int keep_radius() const;
    float load_dist() const;
    static constexpr float UNLOAD_MARGIN = 60;

    // What the loaded square there is built on; null without one.
    const MapBase* base_at(float x, float z) const { return squares_.base_at(x, z); }

    // --- where one can stand ---

    // The floor below a point or a little above it; further up or down when asked. The point's own
    // height when there is none.
    float floor_y(Vec3 point, float up = 0, float down = 0) const;
    // The highest surface of the water that holds the point, or that lies anywhere above or below a
    // place. Any thread.
    std::optional<float> water_top(Vec3 point) const { return squares_.waters.top(point); }
    std::optional<float> water_top_at(float x, float z) const {
        return squares_.waters.top_at(x, z);
    }
    std::vector<Waters::Volume> water_volumes() const { return squares_.waters.volumes(); }

    void ready() override;
    void exit() override;
    void update(double dt) override;

private:
    void follow_settings();
    void sweep();

    World3D& world_;
    const Stage stage_;
    Textures& textures_;
    const std::shared_ptr<MapReader> reader_;
    SquareLoader squares_;
    int settings_seen_ = -1;  // their revision
    float view_ = 0;          // how far the player sees, in scene units
    bool fast_ = false;
    std::int64_t sweep_at_ = 0;  // ms
    DayNight& day_night_;
    Weather& weather_;
};

}  // namespace kv
