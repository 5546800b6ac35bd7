#pragma once

#include <memory>
#include <string>

#include "activities/anglers.h"
#include "engine/scene/mesh_node.h"

namespace kv {

struct Actor;

// A float on the water, and the line to the rod of whom it belongs to.
class Bobber : public Node3D {
public:
    Bobber(std::int32_t angler, Vec3 at, const Anglers::Tackle& tackle);

    void splash(float scale) const;
    void begin_fight();
    void end(bool caught);  // soon it is gone
    // What its owner does whenever nothing else binds him; the beginning of a clip's name.
    void set_pose(std::string clip);

    void ready() override;
    void update(double dt) override;

private:
    void pose(Actor& angler);
    void draw_line(const Actor& angler);

    const std::int32_t angler_;
    const Vec3 at_;
    bool fights_ = false;
    double time_ = 0;       // seconds; a random start, or all floats would bob as one
    double splash_in_ = 0;  // seconds
    std::string pose_, posed_;
    const std::shared_ptr<Mesh> line_;
    MeshNode& line_node_;
};

}  // namespace kv
