#pragma once

#include <optional>
#include <string>

#include "engine/base/workers.h"
#include "engine/scene/node3d.h"
#include "figures/figure_files.h"
#include "figures/player_look.h"

namespace kv {

class AnimationPlayer;

// The one figure on a stage, for the player to look at. It stays until all that its successor needs
// is there, and only the last one that was asked for is built. Its place is where its feet are.
class StageFigure : public Node3D {
public:
    explicit StageFigure(const Node& world);

    // Does nothing when the key is that of the figure on show.
    void show(const PlayerLook& look, const std::string& key);
    void clear();

    float turn = 0;      // by the player, radians
    float base_yaw = 0;  // where it looks without that
    // Seconds, after which it is shown with what is there, and once more when the rest has come.
    double patience = INFINITY;

    bool gestures = true;  // now and then; else it only stands

    Signal<> built;
    bool waits() const { return wanted_.has_value(); }

    const Node3D* body() const { return body_.get(); }
    const std::string& key() const { return key_; }

    void update(double dt) override;

private:
    struct Wanted {
        PlayerLook look;
        std::string key;
    };

    void build_wanted();
    void build(const PlayerLook& look, Appearance::Missing missing = Appearance::Missing::load);
    void rest(double dt);
    std::string find_clip(const std::vector<std::string>& wishes) const;

    Appearance& look_;
    const Job index_;  // reads what items look like: a large table
    FigureFiles files_;
    std::optional<Wanted> wanted_;  // whose files are on their way
    double patience_left_ = 0;
    std::string key_;  // of the figure on show; "" while it lacks something
    Ref<Node3D> body_;
    Ref<AnimationPlayer> player_;
    std::string idle_clip_;
    double until_gesture_ = 0;  // seconds
};

}  // namespace kv
