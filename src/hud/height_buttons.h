#pragma once

#include "engine/ui/button.h"

namespace kv {

class World;

// Raise and lower a character that flies or swims. They stand beside the stick.
class HeightButtons : public Column {
public:
    HeightButtons();

    int step() const;  // up 1, down -1

    void follow(const World& world, const Control& stick);  // every frame

    void ready() override;

private:
    Button &up_, &down_;
};

}  // namespace kv
