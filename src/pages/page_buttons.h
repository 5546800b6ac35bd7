#pragma once

#include "engine/ui/button.h"

namespace kv {

// What can be pressed on a page. A finger beside it is enough, where no other one is nearer.
class PagePress : public Button {
public:
    using Button::Button;
    bool contains(Vec2 local) const override;
};

class PageLink : public PagePress {
public:
    PageLink(std::string text, float font_size, Colour colour);
    void draw(Canvas& canvas) override;

private:
    const float font_size_;
    const Colour colour_;
};

// Its text becomes as small as it has to be. The page may bring pictures for its face.
class PageButton : public PagePress {
public:
    struct Faces {
        TexturePtr normal, pressed;
    };
    PageButton(std::string text, float font_size, Faces faces);
    void draw(Canvas& canvas) override;

private:
    const float font_size_;
    const Faces faces_;
};

// Half-way between the top and the bottom of an area.
void draw_line(Canvas& canvas, const Rect& area, const std::string& text, const TextStyle& style,
               Align align = Align::start);

}  // namespace kv
