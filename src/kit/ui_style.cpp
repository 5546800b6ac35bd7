#include "kit/ui_style.h"

#include <utility>

#include "engine/engine.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"

namespace kv {
namespace {

// The states of a button, each with its box.
constexpr std::pair<Box, BoxState> BUTTON_STATES[]{{Box::normal, BoxState::normal},
                                                   {Box::hover, BoxState::hover},
                                                   {Box::pressed, BoxState::pressed},
                                                   {Box::hover_pressed, BoxState::hover_pressed},
                                                   {Box::disabled, BoxState::disabled}};

}  // namespace

UiStyle::UiStyle(Engine& engine) {
    engine.tree.provide(*this);
    fill_theme();
    dress_windows();
}

StyleBoxPtr UiStyle::panel(float alpha, float margin, bool border) {
    return flat_box({.fill = {0.05f, 0.05f, 0.07f, alpha},
                     .border = GOLD.with_alpha(0.5f),
                     .border_width = border ? 1.0f : 0.0f,
                     .radius = {6, 6, 6, 6}},
                    margin);
}

StyleBoxPtr UiStyle::box(const Recipe& recipe) {
    const auto* window = std::get_if<WindowBox>(&recipe);
    const auto made = panel(window ? window->alpha : 0.78f, window ? window->margin : 8);
    made->note = recipe;
    return made;
}

void UiStyle::fill_theme() {
    for (const auto& [slot, state] : BUTTON_STATES)
        theme_->set(Widget::button, slot, button_box(state));
    theme_->changed();
}

void UiStyle::dress_windows() {
    theme_->set(Widget::window, Box::panel, window(0.96f, 16));
    theme_->set(Widget::title_bar, Box::panel, title_box(44));
    theme_->set(Widget::slot, Box::panel, slot_box());
    for (const auto& [slot, state] : BUTTON_STATES) {
        const bool down = state == BoxState::pressed || state == BoxState::hover_pressed;
        theme_->set(Widget::close_button, slot, box(CloseBox{state}));
        theme_->set(Widget::tab, slot, tab_box(down));
    }
    for (const Widget widget : {Widget::close_button, Widget::tab})
        theme_->set(widget, Tone::text, GOLD);
    theme_->set(Widget::label, Tone::text, TEXT);
    theme_->set(Widget::label, Measure::font_size, 20);
    theme_->set(Widget::label, Measure::outline, 3);
}

void UiStyle::style_button(Button& button) {
    for (const auto& [slot, state] : BUTTON_STATES) button.set_style(slot, button_box(state));
    button.set_style(Box::focus, nullptr);
}

void UiStyle::style_slot_button(Button& button, bool selected) {
    const auto rest = selected ? BoxState::selected : BoxState::normal;
    for (const Box slot : {Box::normal, Box::hover}) button.set_style(slot, slot_box(rest));
    for (const Box slot : {Box::pressed, Box::hover_pressed})
        button.set_style(slot, slot_box(BoxState::pressed));
    button.set_style(Box::focus, nullptr);
}

void UiStyle::style_close_button(Button& button) {
    for (const auto& [slot, state] : BUTTON_STATES) button.set_style(slot, box(CloseBox{state}));
    button.set_style(Box::focus, nullptr);
    button.set_style(Tone::text, GOLD);
    button.set_text("✕");
}

Label& UiStyle::label(Control& parent, std::string text, float size, Colour colour) {
    auto& label = parent.make<Label>(std::move(text), size, colour);
    label.set_style(Measure::outline, 4);
    return label;
}

Button& UiStyle::button(Control& parent, std::string text, Vec2 min_size, float size) {
    auto& button = parent.make<Button>(std::move(text));
    button.set_min_size(min_size);
    button.set_style(Measure::font_size, size);
    button.set_style(Tone::text, GOLD);
    style_button(button);
    return button;
}

}  // namespace kv
