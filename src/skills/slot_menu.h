#pragma once

#include <string>
#include <vector>

#include "engine/base/schedule.h"
#include "engine/ui/control.h"
#include "engine/ui/phrase.h"

namespace kv {

// What can be done with a cell, in a small panel above it. A touch beside that closes it.
class SlotMenu : public Control {
public:
    struct Choice {
        std::string text;
        Task action;
    };
    SlotMenu(Phrase title, Phrase note, std::vector<Choice> choices);

    void stand_above(const Control& cell);
    Signal<> closed;  // frees nothing by itself

    void on_pointer(PointerEvent& event) override;

private:
    Control* panel_;
};

}  // namespace kv
