#pragma once

#include <string>

#include "engine/base/object.h"
#include "engine/ui/style.h"
#include "kit/recipe.h"

namespace kv {

class Button;
class Control;
class Engine;
class Label;

// What the screens of the game are dressed in: one theme for their controls, and the boxes that
// they put together themselves. Each call makes a box that its caller may edit.
class UiStyle : public Object {
public:
    explicit UiStyle(Engine& engine);

    static constexpr Colour GOLD = Colour::hex(0xe8c77a);  // accents, button texts, titles
    static constexpr Colour TEXT = Colour::hex(0xe0e0e0);
    static constexpr Colour DIM = Colour::hex(0x9a9a9a);  // what matters less
    static constexpr Colour CP = Colour::hex(0xd99a1e);   // of the gauges
    static constexpr Colour HP = Colour::hex(0xb8261e);
    static constexpr Colour MP = Colour::hex(0x2a5fc4);
    static constexpr Colour EXP = Colour::hex(0xd8c040);

    const ThemePtr& theme() const { return theme_; }

    StyleBoxPtr box(const Recipe& recipe);
    StyleBoxPtr window(float alpha = 0.92f, float margin = 10) {
        return box(WindowBox{alpha, margin});
    }
    StyleBoxPtr button_box(BoxState state = BoxState::normal) { return box(ButtonBox{state}); }
    StyleBoxPtr tab_box(bool active) { return box(TabBox{active}); }
    StyleBoxPtr slot_box(BoxState state = BoxState::normal, float margin = 3) {
        return box(SlotBox{state, margin});
    }
    StyleBoxPtr title_box(float height = 56) { return box(TitleBox{height}); }
    static StyleBoxPtr panel(float alpha = 0.78f, float margin = 8, bool border = true);

    void style_button(Button& button);
    void style_slot_button(Button& button, bool selected = false);
    void style_close_button(Button& button);

    // New children of `parent`.
    static Label& label(Control& parent, std::string text, float size = 18, Colour colour = TEXT);
    Button& button(Control& parent, std::string text, Vec2 min_size = {56, 56}, float size = 20);

private:
    void fill_theme();
    void dress_windows();

    const ThemePtr theme_ = std::make_shared<Theme>();
};

}  // namespace kv
