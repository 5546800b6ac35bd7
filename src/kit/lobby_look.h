#pragma once

#include <string>

#include "engine/ui/button.h"
#include "kit/recipe.h"

namespace kv {

// Boxes of the screens outside the world, beside the theme of `LobbyUi`.
struct LobbyLook {
    static constexpr Colour TEXT_MUTED = Colour::hex(0xa0a4b0), INK = Colour::hex(0x1c1508);
    static constexpr Colour PALE_GOLD = Colour::hex(0xf4d99a), DARK_GOLD = Colour::hex(0xb8934a);
    static constexpr Colour GREY{0.55f, 0.55f, 0.55f};  // texts of what is disabled

    struct Frame {
        Colour fill, border;
        float width = 1, radius = 6;
    };
    static StyleBoxPtr box(const Frame& frame, const Sides& margins = 0);
    static StyleBoxPtr glowing_box(const Frame& frame, const Sides& margins = 0);
    // Gives way to that of the look in force.
    static StyleBoxPtr marked(StyleBoxPtr box, const Recipe& recipe);
};

// The one that its panel or screen is about. Enter presses it, too.
class GoldButton : public Button {
public:
    explicit GoldButton(std::string text, std::function<void()> when_pressed = {},
                        float height = 52, float font_size = 23);
    void ready() override;

private:
    std::int64_t entered_ms_ = 0;  // the last Enter
};

}  // namespace kv
