#pragma once

#include "engine/base/node.h"

namespace kv {

class Control;
class World;
struct Earthquake;
struct RedSky;

// What seizes the whole picture: earthquakes and a red sky.
class ScreenFx : public Node {
public:
    explicit ScreenFx(World& world);

    void ready() override;
    void update(double dt) override;

private:
    void take_quake(const Earthquake& quake);
    void take_red_sky(const RedSky& sky);

    World& world_;
    float quake_left_ = 0, quake_amp_ = 0;  // seconds, and scene units
    Control& red_;
    float red_total_ = 0, red_left_ = 0;  // seconds
};

}  // namespace kv
