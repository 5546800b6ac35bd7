#pragma once

#include "engine/ui/world_picture.h"
#include "world/tried_on.h"

namespace kv {

class Camera;
class Label;
class StageFigure;

// The player's character dressed in what he may get. He turns it with a finger.
class WearStage : public WorldPicture {
public:
    explicit WearStage(const Node& from);  // any node in the tree

    void try_on(Offer items);  // once the files are there
    void clear();

    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;
    bool keeps_drag(Vec2 way) const override { return std::abs(way.x) > std::abs(way.y); }

private:
    void make_light();
    void make_floor();
    void frame_figure();

    StageFigure& figure_;
    Camera& camera_;
    Label& loading_;
};

}  // namespace kv
