#pragma once

#include <string>

#include "engine/ui/picture.h"
#include "kit/game_window.h"

namespace kv {

// Darkens the screen and stays above all windows until the player has dealt with it.
class ModalFrame : public ColourRect {
public:
    explicit ModalFrame(float width = 560);

    Column& box;

    void close();
    virtual void dismiss() { close(); }  // by the back key
    void enter() override;
    void exit() override;
};

ModalFrame* open_question(const Node& screen);  // or module; the one on top, or null

// With a title and a close button. Closing frees it.
class ModalWindow : public ModalFrame {
public:
    explicit ModalWindow(Phrase title, float width = 560);

    TitleBar& bar;
    Signal<> closed;  // by the player

    void dismiss() override { bar.close.press(); }
};

}  // namespace kv
