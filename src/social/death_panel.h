#pragma once

#include <vector>

#include "engine/ui/containers.h"

namespace kv {

class Label;
struct OwnDeath;

// Where the player can come back to life.
class DeathPanel : public Panel {
public:
    DeathPanel();

    void show(const OwnDeath& death);

private:
    std::vector<Control*> ways_;  // by the server's numbers
    Label* waiting_;
};

}  // namespace kv
