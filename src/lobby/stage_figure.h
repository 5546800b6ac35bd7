#pragma once

#include <optional>
#include <string>

#include "engine/scene/node3d.h"
#include "figures/figure_files.h"
#include "figures/player_look.h"

namespace kv {

class AnimationPlayer;

// The one figure on the stage. It stays until all that its successor needs is there, and only the
// last one that was asked for is built. Its place is where its feet are.
class StageFigure : public Node3D {
public:
    explicit StageFigure(const Node& world);

    // Does nothing when the key is that of the figure on show.
    void show(const PlayerLook& look, const std::string& key);
    void clear();

    float turn = 0;      // by the player, radians
    float base_yaw = 0;  // where it looks without that

    const Node3D* body() const { return body_.get(); }
    const std::string& key() const { return key_; }

    void update(double dt) override;

private:
    struct Wanted {
        PlayerLook look;
        std::string key;
    };

    void build_wanted();
    void build(const Wanted& wanted);
    void rest(double dt);
    std::string find_clip(const std::vector<std::string>& wishes) const;

    Appearance& look_;
    FigureFiles files_;
    std::optional<Wanted> wanted_;  // whose files are on their way
    std::string key_;               // of the figure on show
    Ref<Node3D> body_;
    Ref<AnimationPlayer> player_;
    std::string idle_clip_;
    double until_gesture_ = 0;  // seconds
};

}  // namespace kv
