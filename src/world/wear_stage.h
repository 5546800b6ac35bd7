#pragma once

#include <span>

#include "engine/ui/world_picture.h"

namespace kv {

class Appearance;
class Camera;
class Label;
class StageFigure;

// Something that the player may get.
struct OfferedItem {
    std::int32_t id{};
    std::uint32_t body{};  // bits of the places where it is worn; 0: as the tables have it
};

// The player's character dressed in what he may get. He turns it with a finger.
class WearStage : public WorldPicture {
public:
    explicit WearStage(const Node& from);  // any node in the tree

    using Offer = std::span<const OfferedItem>;
    bool can_try_on(Offer items) const;  // whether anything of them would be seen
    void try_on(Offer items);            // once the files are there
    void clear();

    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;
    bool keeps_drag(Vec2 way) const override { return std::abs(way.x) > std::abs(way.y); }

private:
    std::string model() const;
    void make_light();
    void make_floor();
    void frame_figure();

    Appearance& look_;
    StageFigure& figure_;
    Camera& camera_;
    Label& loading_;
};

}  // namespace kv
