#pragma once

#include <vector>

#include "engine/ui/button.h"

namespace kv {

class World;

// Raise and lower a character that flies or swims. They stand beside the stick.
class HeightButtons : public Grid {
public:
    HeightButtons();

    int step() const;  // up 1, down -1

    void follow(const World& world, const Control& stick);  // every frame

    void ready() override;

private:
    void place();

    Button &up_, &down_;
    struct Stage {
        bool on_left = true;
        Vec2 corner{0, 0};        // the lower one that is next to the stick
        std::vector<Rect> taken;  // by other parts of the HUD

        friend bool operator==(const Stage&, const Stage&) = default;
    } stage_;
};

}  // namespace kv
