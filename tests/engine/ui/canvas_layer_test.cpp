/*
 * Checks that a canvas layer placed below a control still belongs to it: theme, visibility, hits
 * and focus all pass through the layer.
 */
#include "engine/ui/canvas_layer.h"

#include <algorithm>

#include "engine/ui/button.h"
#include "support/test_ui.h"

namespace kv {
namespace {

// What the last frame shows in this colour.
std::size_t shown(const TestUi& ui, Colour colour) {
    return std::ranges::count(ui.graphics.canvas.shown(), colour, &CanvasRenderer::Shown::colour);
}

TEST(CanvasLayer, below_a_control_is_drawn_once_in_its_looks_and_hides_with_it) {
    TestUi ui;
    auto& window = ui.open<Control>();
    const auto theme = std::make_shared<Theme>();
    const Colour red{1, 0, 0, 1};
    theme->set(Widget::button, Box::normal, flat_box({.fill = red}));
    window.set_theme(theme);
    auto& layer = window.make<CanvasLayer>(5);
    auto& button = layer.make<Button>("OK");
    button.set_size({100, 50});
    ui.frame();
    // Exactly one: the button must not be drawn both with the window and with the layer. Its red
    // comes from the window's theme, found through the layer.
    EXPECT_EQ(shown(ui, red), 1);
    EXPECT_EQ(ui.ui.hit({50, 25}), &button);

    button.grab_focus();
    window.set_visible(false);
    ui.frame();
    EXPECT_EQ(shown(ui, red), 0);
    EXPECT_EQ(ui.ui.hit({50, 25}), nullptr);
    // A hidden control may not keep the focus, even when it is an ancestor beyond the layer that
    // was hidden.
    EXPECT_FALSE(button.has_focus());
}

}  // namespace
}  // namespace kv
