/*
 * Turns recipes into style boxes by asking the look in force, and gathers them with colours and
 * measures into one theme for all controls. Screens ask for single boxes through box and its
 * shorthands, while the theme is filled when it is first asked for and again at each change of
 * look. Both ways share look_, which points into looks_ and is set before anything is built.
 * Pictures come from UiTex by name, and where one is missing the plainer box or a null result
 * stands in. The theme object itself stays the same for good, so those who hold it see the new
 * contents.
 */
#include "kit/ui_style.h"

#include <algorithm>
#include <cassert>
#include <utility>

#include "core/drawn_texture.h"
#include "engine/engine.h"
#include "kit/classic_look.h"
#include "kit/colour_look.h"
#include "kit/palette.h"
#include "kit/royal_look.h"
#include "kit/settings_ui.h"

namespace kv {

// looks_ owns the looks and look_ only points at one of them, so an entry must not be replaced
// while it is in force. Royal is the look until set_look is called.
UiStyle::UiStyle(Engine& engine, SettingsUi& settings)
    : engine_(engine), settings_(settings), pictures_(engine) {
    engine.tree.provide(*this);
    look_ = looks_.set("royal", std::make_unique<RoyalLook>(engine)).get();
    looks_.set("classic", std::make_unique<ClassicLook>(engine, pictures_));
    for (const ColourScheme& scheme : ColourLook::schemes())
        looks_.set(std::string(scheme.id), std::make_unique<ColourLook>(scheme));
}

// The id has to be one that the constructor has entered. The order matters: the theme is built
// from look_, and listeners of look_changed may read the theme at once. When nobody has asked for
// the theme yet there is nothing to refill, and theme() will build it from the new look.
void UiStyle::set_look(std::string_view id) {
    const auto* look = looks_.find(id);
    assert(look);
    look_ = look->get();
    settings_.set_value("ui_skin", id);
    if (theme_) fill_theme();
    look_changed.emit();
}

// --- boxes ---

StyleBoxPtr UiStyle::panel(float alpha, float margin, bool border) {
    // Built without the look, so it is never null and carries no note of a recipe.
    return flat_box({.fill = {0.05f, 0.05f, 0.07f, alpha},
                     .border = GOLD.with_alpha(0.5f),
                     .border_width = border ? 1.0f : 0.0f,
                     .radius = {6, 6, 6, 6}},
                    margin);
}

StyleBoxPtr UiStyle::box(const Recipe& recipe) {
    const auto made = look_->box(recipe);
    // The recipe and the look together are enough to tell later that a box belongs to another
    // look, and to build it again.
    if (made) made->note = BuiltBox{recipe, look_};
    return made;
}

StyleBoxPtr UiStyle::slot_box_cached(BoxState state, float margin, Colour tint) {
    // The look is part of the key, so boxes of an earlier look stay in the list and serve again
    // when that look returns. Margins are compared exactly.
    const auto known = std::ranges::find_if(slots_, [&](const SharedSlot& slot) {
        return slot.look == look_ && slot.state == state && slot.margin == margin &&
               slot.tint == tint;
    });
    if (known != slots_.end()) return known->box;
    const auto made = slot_box(state, margin);
    // Tinting comes before the box is shared; afterwards it would change for everyone who holds
    // it.
    if (made) made->edit().tint = tint;
    // A null result is kept as well, so the look is not asked again for a box it does not have.
    slots_.push_back({look_, state, margin, tint, made});
    return made;
}

// --- the theme ---

const ThemePtr& UiStyle::theme() {
    // theme_ has to exist before fill_theme runs, since that writes straight into it.
    if (!theme_) {
        theme_ = std::make_shared<Theme>();
        fill_theme();
    }
    return theme_;
}

void UiStyle::put(std::initializer_list<Widget> widgets, std::initializer_list<Box> slots,
                  const Recipe& recipe, std::optional<Sides> margins) {
    // One box serves all the widgets and slots given, so the margins are changed before it is
    // handed to the theme.
    const auto made = box(recipe);
    if (!made) return;
    if (margins) made->edit().margins = *margins;
    theme_->set(widgets, slots, made);
}

void UiStyle::fill_theme() {
    // Without this, slots that the new look has no box for would keep those of the look before.
    theme_->clear();
    theme_->set(Widget::label, Tone::text, TEXT);
    theme_->set(Widget::label, Measure::font_size, 20);
    theme_->set(
        {Widget::label, Widget::button, Widget::option_list, Widget::tab, Widget::close_button},
        {Measure::outline}, 3);
    dress_windows();
    dress_fields();
    // Has to follow dress_fields, whose slider boxes it replaces where there are pictures.
    if (look_->has_bar_textures()) dress_sliders();
    // Told once, when everything is in place, so that nobody sees a half filled theme.
    theme_->changed();
}

void UiStyle::dress_windows() {
    put({Widget::window}, {Box::panel}, WindowBox{0.96f, 16});
    put({Widget::title_bar}, {Box::panel}, TitleBox{44});
    put({Widget::slot}, {Box::panel}, SlotBox{});
    // A part of a window: as dark as a row of a list.
    theme_->set(Widget::panel, Box::panel,
                flat_box({.fill = {0.08f, 0.08f, 0.10f, 0.6f},
                          .border = GOLD.with_alpha(0.15f),
                          .border_width = 1,
                          .radius = {4, 4, 4, 4}},
                         6));
    // Too small for the ornaments of windows.
    theme_->set({Widget::tooltip, Widget::popup}, {Box::panel}, panel(0.97f, 8));

    constexpr std::pair<Box, BoxState> STATES[]{{Box::normal, BoxState::normal},
                                                {Box::hover, BoxState::hover},
                                                {Box::pressed, BoxState::pressed},
                                                {Box::hover_pressed, BoxState::hover_pressed},
                                                {Box::disabled, BoxState::disabled}};
    // Each state of a button gets its own box where the look has one. Tabs and slots know only up
    // and down, so hover and disabled fall together with normal, and hover_pressed with pressed.
    for (const auto& [slot, state] : STATES) {
        const bool down = slot == Box::pressed || slot == Box::hover_pressed;
        put({Widget::button, Widget::option_list}, {slot}, ButtonBox{state});
        put({Widget::close_button}, {slot}, CloseBox{state});
        put({Widget::tab}, {slot}, TabBox{down});
        put({Widget::slot}, {slot}, SlotBox{down ? BoxState::pressed : BoxState::normal});
    }
    // Gold as the look adapts it for text; the hover tone is derived from the adapted colour, not
    // from gold itself.
    const Colour accent = look_->adapted_text(GOLD);
    const auto buttons = {Widget::button, Widget::option_list, Widget::close_button, Widget::tab};
    theme_->set(buttons, {Box::focus}, nullptr);
    theme_->set(buttons, {Tone::text, Tone::text_focus}, accent);
    theme_->set(buttons, {Tone::text_hover}, accent.lightened(0.35f));
    theme_->set(buttons, {Tone::text_pressed, Tone::text_hover_pressed}, WHITE);
    // A look that draws the cross into the box needs no letter on top of it. What follows
    // overrides the outline of 3 from fill_theme and the tones set just above, so it has to come
    // last; anything for all looks belongs before this return.
    if (!look_->draws_crosses()) return;
    theme_->set(Widget::close_button, Measure::outline, 0);
    theme_->set({Widget::close_button},
                {Tone::text, Tone::text_hover, Tone::text_pressed, Tone::text_hover_pressed},
                CLEAR);
}

void UiStyle::dress_fields() {
    const auto fields = {Widget::text_field, Widget::text_area};
    put(fields, {Box::normal, Box::read_only}, EditBox{});
    put(fields, {Box::focus}, EditBox{true});

    const Recipe track = ScrollBox{ScrollBox::track}, grabber = ScrollBox{ScrollBox::grabber};
    theme_->set(Widget::scroll_area, Measure::bar_width, 10);
    put({Widget::scroll_area}, {Box::scroll, Box::scroll_focus}, track);
    put({Widget::scroll_area}, {Box::grabber}, grabber);
    put({Widget::scroll_area}, {Box::grabber_highlight, Box::grabber_pressed},
        ScrollBox{ScrollBox::highlight});
    // Lines are as thick as their margins.
    put({Widget::slider}, {Box::slider}, track, 4);
    // The same margin as the track below it, so both lines come out equally thick: 4 above and 4
    // below make 8.
    put({Widget::slider}, {Box::fill}, grabber, 4);
    put({Widget::progress_bar}, {Box::background}, EditBox{}, 2);
    put({Widget::progress_bar}, {Box::fill}, grabber);
}

// With the pictures of the world's data, where it has them. The knob there is small for a finger.
void UiStyle::dress_sliders() {
    const Sides thickness{0, 6, 0, 6};
    // Without the picture the boxes of dress_fields stay. The fill changes only together with the
    // line, so that their thickness matches.
    if (const auto line = tex_box("ZrUI_CH3.button.slider_back", 3, thickness)) {
        theme_->set(Widget::slider, Box::slider, line);
        theme_->set(Widget::slider, Box::fill,
                    flat_box({.fill = GOLD.with_alpha(0.45f), .radius = {3, 3, 3, 3}}, thickness));
    }
    constexpr int TIMES = 3;
    const auto* knob = pictures_.find("ZrUI_CH3.button.slider_cursor");
    if (!knob) return;
    // The entry is copied into the callback, which then does not depend on the pointer from find.
    // Nearest keeps the enlarged pixels sharp.
    const auto texture = drawn_texture(engine_, [&files = engine_.files, entry = *knob] {
        const Image image = UiTex::load(files, entry);
        return image.resized(image.width() * TIMES, image.height() * TIMES, Filter::nearest);
    });
    // Margins of half the enlarged picture on each side add up to its full size. A used part 16
    // wide becomes 48, with 24 left and 24 right.
    const Vec2 half = knob->used * (TIMES / 2.0f);
    theme_->set({Widget::slider}, {Box::grabber, Box::grabber_highlight, Box::grabber_pressed},
                picture_box(texture, 0, {half.x, half.y, half.x, half.y}));
}

// --- pictures of the world's data ---

StyleBoxPtr UiStyle::tex_box(std::string_view name, const Sides& patch,
                             std::optional<Sides> margins, Colour tint) {
    // Null when there is no such picture, which callers use to fall back. Without margins of its
    // own the box takes the patch for them.
    const auto texture = tex(name);
    return texture ? picture_box(texture, patch, margins.value_or(patch), tint) : nullptr;
}

std::optional<UiStyle::BarTextures> UiStyle::bar_textures(Colour colour) {
    constexpr std::pair<Colour, std::string_view> BARS[]{{CP, "ZrUI_CH3.ps_cpbar"},
                                                         {HP, "ZrUI_CH3.ps_hpbar"},
                                                         {MP, "ZrUI_CH3.ps_mpbar"},
                                                         {EXP, "ZrUI_CH3.ps_expbar"}};
    for (const auto& [own, name] : BARS) {
        // The colour is what tells the gauges apart, so it has to be near one of the four
        // constants.
        if (!colour.near(own) || !look_->has_bar_textures()) continue;
        const BarTextures found{tex(name), tex(std::string(name) + "_back")};
        // Half a pair is no use: if either the fill or its back is missing, the gauge gets
        // neither.
        if (found.fill && found.back) return found;
    }
    return std::nullopt;
}

}  // namespace kv
