#pragma once

#include <string>

#include "engine/base/tree.h"
#include "engine/scene/world3d.h"
#include "engine/ui/tween.h"
#include "lobby/obstacles.h"
#include "world/stage_figure.h"

namespace kv {

class Camera;
class Gfx;

// A piece of the world on a certain evening.
struct StageBackground {
    std::string square;
    Vec3 spot{0};   // of the figure, in server coordinates
    float yaw = 0;  // degrees: on which side of the spot the camera stands
    double hour = 0;

    // "KEY:X:Y:Z:YAW" and perhaps ":HOUR". Nothing else is one.
    static std::optional<StageBackground> of(const std::string& text);
};

// The live scene behind choosing and creating characters: a place in the world, one figure, and a
// camera that flies from spot to spot.
class LobbyStage : public World3D {
public:
    void ready() override;
    void update(double dt) override;

    // How the camera sees a spot: away from it, and moved aside in the picture.
    struct Framing {
        Vec2 offset{0, 0};
        float distance = 1.75f;
    };
    Framing framing;  // from the next spot on

    enum class Move { fly, jump };
    void focus_select_spot(Move move = Move::fly);
    void focus_race_spot(int race);

    StageFigure& figure() { return *figure_; }

    // Once: the map is complete, or slow to come and grows around whoever stands there.
    Signal<> presentable;

private:
    void light();
    bool has_square(const std::string& key) const;
    void choose_background();
    void load_map();
    void load_background();
    std::optional<float> ground(Vec3 point);  // its height; none: there is nothing
    void place(Vec3 spot, Vec3 to_camera, Move move);
    void fly(const Transform3& target);
    void map_grew();

    std::optional<StageBackground> background_;  // none: the map that was made for the lobby
    Gfx* gfx_ = nullptr;
    Camera* camera_ = nullptr;
    Node* map_ = nullptr;
    StageFigure* figure_ = nullptr;
    std::optional<Obstacles> obstacles_;
    struct {
        Vec3 eye, spot;
    } view_{};
    Tween flight_;
    bool loading_ = true, presented_ = false;
    double waited_ = 0;   // seconds
    bool solid_ = false;  // some of the map can be hit
};

}  // namespace kv
