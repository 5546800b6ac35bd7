#pragma once

#include <vector>

#include "engine/ui/containers.h"
#include "kit/lasting_effect.h"

namespace kv {

// The picture of an effect with the time that it has left.
class EffectCell : public Control {
public:
    EffectCell() { catches = Catch::stop; }

    void show(const LastingEffect& effect, Colour frame, float side);
    void show_time();
    const LastingEffect& effect() const { return effect_; }
    Signal<EffectCell&> tapped;

    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;

private:
    LastingEffect effect_;
    TexturePtr icon_;
    Colour frame_;
    std::string time_;
};

// As many effects as there are, line by line.
class EffectRow : public Grid {
public:
    EffectRow() : Grid(1, Vec2(GAP)) {}

    static constexpr float GAP = 2;

    struct Item {
        LastingEffect effect;
        Colour frame;
    };
    void show(const std::vector<Item>& items, float side);
    void show_times();
    Signal<EffectCell&> tapped;

    int count() const { return static_cast<int>(children().size()); }
    EffectCell* find(int skill) const;

private:
    EffectCell& cell(std::size_t index) const {
        return static_cast<EffectCell&>(*children()[index]);
    }
};

}  // namespace kv
