#pragma once

#include "engine/ui/canvas_layer.h"
#include "engine/ui/containers.h"
#include "engine/ui/text_field.h"

namespace kv {

// Keys for a number field, in place of the system's keyboard that would cover half of the game.
class NumPad : public CanvasLayer {
public:
    // From now on a tap on the field opens it, on devices that have no keys of their own.
    static void attach(TextField& field) { attach(field, field); }
    // `row`: the field with its buttons, which the keypad does not cover.
    static void attach(TextField& field, const Control& row);

    NumPad(TextField& field, const Control& row);
    void ready() override;

private:
    void place();
    void press(char key);

    TextField& field_;    // its parent
    const Control& row_;  // what it stands beside
    Panel& panel_;
    bool fresh_ = true;  // the first key replaces the text
};

}  // namespace kv
