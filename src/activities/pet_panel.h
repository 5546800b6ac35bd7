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

    Pet& pet_;
    Label *name_, *level_;
    StatBar *hp_, *mp_, *fed_;
    EffectRow* effects_;

    struct Room {
        float top, bottom, beside;  // `beside`: x to the right of the stick
        int effects;
        friend bool operator==(const Room&, const Room&) = default;
    };
    Room room() const;
    std::optional<Room> room_;
    bool short_ = false;
    Vec2 pressed_at_{0, 0};
};

}  // namespace kv
