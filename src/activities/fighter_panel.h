#pragma once

#include "activities/olympiad_messages.h"
#include "engine/ui/containers.h"

namespace kv {

class EffectRow;
class Label;
struct LastingEffect;
class StatBar;

Colour side_colour(int side);  // of a fight in the arena

// How one of those in the arena stands, at the top of the screen.
class FighterPanel : public Panel {
public:
    explicit FighterPanel(const OlympiadFighter& fighter);

    void show(const OlympiadFighter& fighter);
    void set_small(bool on);  // name and life only
    void show_effects(const std::vector<LastingEffect>& effects);

    void ready() override;

private:
    const std::int32_t class_id_;
    Label *name_, *class_;
    StatBar *cp_, *hp_;
    EffectRow* effects_;
};

}  // namespace kv
