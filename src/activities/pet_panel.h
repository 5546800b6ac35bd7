#pragma once

#include "engine/ui/containers.h"

namespace kv {

class EffectRow;
class Label;
class Pet;
class StatBar;

// How the player's creature fares, below his own panel and that of his party. A tap chooses it.
class PetPanel : public Panel {
public:
    PetPanel(Pet& pet, Task open_window);

    static constexpr Colour FED = Colour::hex(0xd99a1e);

    void ready() override;
    void update(double dt) override;
    void on_pointer(PointerEvent& event) override;

private:
    void show_pet();
    void show_effects();
    void mark();
    void shorten(bool on);
    std::optional<Vec2> find_place();

    Pet& pet_;
    Label *name_, *level_;
    StatBar *hp_, *mp_, *fed_;
    EffectRow* effects_;

    struct Stage {
        Rect room;                 // of the screen
        std::vector<Rect> others;  // parts of the HUD
        int effects = 0;
        friend bool operator==(const Stage&, const Stage&) = default;
    } stage_;
    bool short_ = false, has_room_ = true;
    Vec2 pressed_at_{0, 0};
};

}  // namespace kv
