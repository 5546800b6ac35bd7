#pragma once

#include <functional>
#include <vector>

#include "engine/ui/containers.h"
#include "kit/lasting_effect.h"

namespace kv {

class Label;

// The picture of an effect, framed by its kind, with the time that it has left.
class EffectCell : public Control {
public:
    using Tap = std::function<void(EffectCell&)>;
    explicit EffectCell(Tap tap);

    void show(const LastingEffect& effect);
    void show_time();
    const LastingEffect& effect() const { return effect_; }

    void draw(Canvas& canvas) override;
    void on_pointer(PointerEvent& event) override;

private:
    const Tap tap_;
    LastingEffect effect_;
    TexturePtr icon_;
    std::string time_;
};

// What works on somebody, line by line; its times go on by themselves:
//
//     auto& row = panel.make<EffectRow>(24);
//     row.show(effects);
class EffectRow : public Row {
public:
    // Without a handler a tap reaches what lies below.
    explicit EffectRow(float side, EffectCell::Tap tap = {});

    static constexpr float GAP = 2;

    std::size_t most = 48;  // "+3" stands for the others
    void show(const std::vector<LastingEffect>& effects);
    void set_side(float side);  // of each cell
    void set_in_line(int most);

    int count() const { return static_cast<int>(cells_.children().size()); }
    EffectCell& cell(int index) const {
        return static_cast<EffectCell&>(*cells_.children()[index]);
    }
    EffectCell* find(int skill) const;

    void ready() override;

private:
    void fit();

    float side_;
    int in_line_ = 12;
    const EffectCell::Tap tap_;
    Grid& cells_;
    Label& others_;
};

}  // namespace kv
