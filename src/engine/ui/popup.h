#pragma once

#include "engine/ui/canvas_layer.h"
#include "engine/ui/control.h"

namespace kv {

// Lies over the whole screen and above everything else, wherever it was added. It looks and speaks
// like its parent, goes with it, and is freed when it closes.
class Popup : public CanvasLayer {
public:
    Popup();
    void enter() override;

protected:
    virtual void dismiss() { free(); }  // by Escape or the back key
    virtual void press_beside() {}      // its content

    Control& sheet_;  // what the content lies on
};

// A popup that waits for an answer. Nobody types into what it covers.
class Dialog : public Popup {
public:
    Dialog();
    void enter() override;

    Signal<> cancelled;

protected:
    void dismiss() override;
};

}  // namespace kv
