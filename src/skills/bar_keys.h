#pragma once

#include <string>

#include "engine/base/node.h"
#include "engine/platform/events.h"

namespace kv {

class InputModifiers;

// The keys that press cells: F1 to F12 the first row, with Shift or Ctrl the second one, which has
// the row of digits as well.
class BarKeys : public Node {
public:
    static std::string name_of(int cell);
    static int cell_of(const KeyEvent& key);  // -1: none

    Signal<int> pressed;
    bool in_use = false;  // the player has a keyboard
    Signal<> noticed;     // that he has

    void ready() override;
    void update(double dt) override;
    void exit() override;

private:
    void hear(Event& event);
    void press(int cell, Mods mods);
    InputModifiers& modifiers() const;
};

}  // namespace kv
