#pragma once

#include <optional>

#include "engine/base/errand.h"
#include "engine/base/geometry.h"
#include "engine/ui/control.h"
#include "faces/quest_pointer.h"
#include "figures/model_reader.h"

namespace kv {

class Label;
class Node3D;
class World;
struct RadarControl;

// A small arrow at the top of the screen that turns towards where a quest goes on, with the way
// that is left.
class QuestArrow : public Control {
public:
    QuestArrow(World& world, QuestPointer& pointer);

    bool has_target() const { return target_.has_value(); }
    void clear();

    void ready() override;
    void update(double dt) override;

private:
    void take_radar(const RadarControl& radar);
    void check_arrival();
    using Models = std::vector<std::shared_ptr<const Node3D>>;
    Models read() const;  // by a worker
    void build(const Models& models);
    void place();

    World& world_;
    QuestPointer& pointer_;
    std::optional<Vec3> target_;

    const ModelReader files_;
    Errand<Models> reading_;
    Control* box_ = nullptr;  // once it has been needed
    Node3D *pivot_ = nullptr, *spin_ = nullptr;
    Label* label_ = nullptr;
    float turns_ = 0;  // of the part that glows
};

}  // namespace kv
