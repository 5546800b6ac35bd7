#pragma once

#include "engine/render/view.h"
#include "engine/scene/world3d.h"
#include "engine/ui/control.h"

namespace kv {

// Shows a 3D world of its own, as large as the control. Drawn only while the control is shown.
class WorldPicture : public Control {
public:
    struct Kind {
        bool transparent = false;  // where nothing stands
        int samples = 1;           // 4: smooth edges
        float density = 2;         // most pixels to an interface unit
    };
    explicit WorldPicture(const Kind& kind);

    World3D& world;  // what it shows goes below; it needs a current camera

    void enter() final;
    void ready() final;
    void exit() final;
    void draw(Canvas& canvas) override;

private:
    void fit();

    const float density_;
    View view_;
};

}  // namespace kv
