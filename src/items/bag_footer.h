#pragma once

#include "engine/ui/containers.h"

namespace kv {

class Label;
class WeightGauge;

// The player's money, the weight and the number of what he carries.
class BagFooter : public Row {
public:
    BagFooter();
    void refresh();
    void ready() override;

private:
    Label *money_, *count_;
    WeightGauge* weight_;
    Control* synthesis_;
};

}  // namespace kv
