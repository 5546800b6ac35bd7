#pragma once

#include "engine/ui/control.h"

namespace kv {

// How heavy the character's load is: the more of what he can bear, the darker it gets.
class WeightGauge : public Control {
public:
    WeightGauge() { set_min_size({0, 22}); }

    void show(std::int32_t load, std::int32_t most);
    void draw(Canvas& canvas) override;

private:
    std::int32_t load_ = 0, most_ = 0;
};

}  // namespace kv
