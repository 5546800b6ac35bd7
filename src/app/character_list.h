#pragma once

#include "engine/ui/control.h"

namespace kv {

// Who can be played with the account that has logged in. A press enters the world.
class CharacterList : public Control {
public:
    void ready() override;
};

}  // namespace kv
