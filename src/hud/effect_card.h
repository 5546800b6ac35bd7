#pragma once

#include "engine/ui/containers.h"

namespace kv {

class Button;
class RichText;
struct LastingEffect;

// Tells all about an effect. A press on it puts it away.
class EffectCard : public Panel {
public:
    EffectCard();

    Signal<> dispel, shrink;  // its buttons

    void show(const LastingEffect& effect, bool can_be_dispelled);
    void stand_below(const Control& cell);

    void on_pointer(PointerEvent& event) override;

private:
    RichText* text_;
    Button* dispel_;
};

}  // namespace kv
