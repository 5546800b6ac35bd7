#pragma once

#include "engine/ui/image_button.h"
#include "engine/ui/label.h"
#include "kit/widgets.h"

namespace kv {

class InputModifiers;

// A line in the middle, dark behind its words.
class HintLine : public Label {
public:
    HintLine();
    void draw(Canvas& canvas) override;
};

// Round; the bar gives it its size.
class DiscButton : public Button {
public:
    DiscButton(std::string text, std::function<void()> when_pressed, float font_size,
               Colour fill = {0.1f, 0.1f, 0.12f, 0.85f}, Colour border = {0.55f, 0.47f, 0.3f});
    bool contains(Vec2 local) const override;
    void draw(Canvas& canvas) override;

private:
    const Colour fill_, border_;
};

// Opens and closes with the bar.
class LockButton : public DiscButton {
public:
    explicit LockButton(std::function<void()> when_pressed)
        : DiscButton("", std::move(when_pressed), 0) {}
    void show(bool locked);
    void draw(Canvas& canvas) override;

private:
    ImageButton::Pictures pictures_;
};

// Ctrl or Shift for a finger. Looks pressed while the key is, too.
class ModifierButton : public SlotButton {
public:
    enum class Key : std::uint8_t { ctrl, shift };
    explicit ModifierButton(Key key);

    void ready() override;
    void update(double dt) override;

private:
    const Key key_;
};

// Finds targets: a tap the next one, whoever holds it that of his party.
class TargetButton : public SlotButton {
public:
    TargetButton();
    Signal<> tapped, held_long;

    void on_pointer(PointerEvent& event) override;

private:
    std::int64_t down_ms_ = 0;
};

}  // namespace kv
