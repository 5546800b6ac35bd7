#pragma once

#include "kit/widgets.h"

namespace kv {

class AutoUse;

// Opens the window of what is used by itself, and glows while anything is.
class AutoButton : public SlotButton {
public:
    explicit AutoButton(AutoUse& use);

    void ready() override;
    void draw(Canvas& canvas) override;

private:
    AutoUse& use_;
};

}  // namespace kv
