/*
 * Dresses the screens outside the world with one shared theme and gives them pictures from the
 * application package. The theme is built when first asked for and refilled in place when the look
 * changes, so screens that hold it need no new one. Each box comes from the royal look's recipe or
 * from a flat drawing, as the style says at that moment. Pictures are read once by name and
 * remembered, and the background and the logo are put together from them.
 */
#include "kit/lobby_ui.h"

#include <algorithm>
#include <utility>

#include "core/drawn_texture.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/files/image_codec.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "engine/ui/picture.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

constexpr auto LOGO = "logo.png";
constexpr Colour WELL{0.02f, 0.025f, 0.04f, 0.9f};  // of what is written or ticked in

StyleBoxPtr framed(Colour fill, Colour border, float width, float radius, const Sides& margins) {
    return flat_box({.fill = fill,
                     .border = border,
                     .border_width = width,
                     .radius = {radius, radius, radius, radius}},
                    margins);
}

// What the royal look has a box for takes that.
struct LobbyTheme {
    Theme& theme;
    UiStyle& style;

    // The flat box is already made by the time this is called; the choice holds until the next
    // fill.
    StyleBoxPtr royal_or(const Recipe& recipe, const StyleBoxPtr& flat) {
        return style.royal() ? style.box(recipe) : flat;
    }

    void buttons() {
        constexpr Colour SAND = Colour::hex(0xf0dca8);
        // Both kinds share every setting here, so a list of options looks like a button beside it.
        const auto widgets = {Widget::button, Widget::option_list};
        theme.set(widgets, {Box::normal},
                  royal_or(ButtonBox{},
                           framed({0.09f, 0.08f, 0.06f, 0.92f}, LobbyUi::GOLD_DIM, 1, 6, 10)));
        theme.set(widgets, {Box::hover},
                  royal_or(ButtonBox{BoxState::hover},
                           framed({0.16f, 0.13f, 0.08f, 0.95f}, LobbyUi::GOLD, 1, 6, 10)));
        theme.set(widgets, {Box::pressed, Box::hover_pressed},
                  royal_or(ButtonBox{BoxState::pressed},
                           framed({0.26f, 0.2f, 0.1f, 0.98f}, LobbyUi::GOLD, 2, 6, 10)));
        theme.set(widgets, {Box::disabled},
                  royal_or(ButtonBox{BoxState::disabled},
                           framed({0.07f, 0.07f, 0.08f, 0.8f}, {0.35f, 0.33f, 0.3f}, 1, 6, 10)));
        theme.set(widgets, {Box::focus}, nullptr);
        theme.set(widgets, {Tone::text, Tone::text_focus}, SAND);
        theme.set(widgets, {Tone::text_hover}, Colour::hex(0xfff0c8));
        theme.set(widgets, {Tone::text_pressed, Tone::text_hover_pressed}, WHITE);
        theme.set(widgets, {Tone::text_disabled}, {0.55f, 0.55f, 0.55f});
    }

    void fields() {
        const auto field = Widget::text_field;
        // Read-only fields share the box of idle ones; just the focus changes the frame.
        const auto rest = royal_or(EditBox{}, framed(WELL, {0.35f, 0.32f, 0.26f}, 1, 6, 12));
        theme.set({field}, {Box::normal, Box::read_only}, rest);
        theme.set(field, Box::focus,
                  royal_or(EditBox{true},
                           framed({0.03f, 0.035f, 0.055f, 0.95f}, LobbyUi::GOLD, 1, 6, 12)));
        theme.set(field, Tone::placeholder, {0.55f, 0.56f, 0.6f});
        theme.set(field, Tone::caret, LobbyUi::GOLD);
        theme.set(field, Tone::selection, {0.6f, 0.5f, 0.25f, 0.5f});
    }

    void menus() {
        // Used for the plain rows and the highlighted ones, so a row's text stays in place as the
        // pointer passes.
        const Sides row{6, 9, 6, 9};
        const auto menu = Widget::popup;
        theme.set(menu, Box::panel,
                  framed({0.05f, 0.055f, 0.08f, 0.98f}, LobbyUi::GOLD_DIM, 1, 4, 8));
        theme.set(menu, Box::normal, flat_box({}, row));
        theme.set({menu}, {Box::hover, Box::pressed, Box::hover_pressed},
                  framed({0.2f, 0.16f, 0.09f}, CLEAR, 0, 3, row));
        theme.set(menu, Tone::text_hover, LobbyUi::GOLD);
        theme.set(menu, Measure::font_size, 24);
    }

    void check_boxes() {
        const auto check = Widget::check_box;
        // The row itself gets no box in these states; the square and its mark are set apart below.
        theme.set({check}, {Box::normal, Box::hover, Box::pressed, Box::hover_pressed, Box::focus},
                  nullptr);
        theme.set(check, Box::background, framed(WELL, LobbyUi::GOLD, 2, 0, 17));
        const auto mark = flat_box({.fill = LobbyUi::GOLD});
        // Negative, so the mark is drawn smaller than its box. With a border 2 wide, an inset of 7
        // leaves 5 of the dark well between border and mark.
        mark->edit().expand = -7;
        theme.set(check, Box::fill, mark);
        theme.set(check, Tone::text_hover, WHITE);
        theme.set({check}, {Tone::text_pressed, Tone::text_hover_pressed}, LobbyUi::GOLD);
        theme.set(check, Measure::gap, 10);
    }

    void fill() {
        // The same theme is filled again after a change of look, so the settings of the former
        // look have to go first.
        theme.clear();
        theme.set(Widget::any, Measure::font_size, 22);
        theme.set(Widget::any, Tone::text, LobbyUi::TEXT);
        theme.set(
            Widget::panel, Box::panel,
            royal_or(WindowBox{0.92f, 12}, framed(LobbyUi::PANEL, LobbyUi::GOLD_DIM, 1, 8, 18)));
        // Not passed through royal_or: here the style makes the box itself in either look.
        theme.set(Widget::window, Box::panel, style.window(0.97f, 16));  // of questions
        buttons();
        fields();
        menus();
        check_boxes();
        // Bars are flat in both looks.
        theme.set(Widget::progress_bar, Box::background,
                  framed({0.02f, 0.025f, 0.04f, 0.85f}, LobbyUi::GOLD_DIM, 1, 5, 0));
        theme.set(Widget::progress_bar, Box::fill,
                  framed(Colour::hex(0xc9a657), Colour::hex(0xf4d18a), 1, 5, 0));
        // Comes last, so that whoever it tells finds the theme complete.
        theme.changed();
    }
};

}  // namespace

LobbyUi::LobbyUi(UiStyle& style, Engine& engine) : style_(style), engine_(engine) {
    // Lets any node of the tree reach this object through service.
    engine.tree.provide(*this);
    style.look_changed.connect(*this, [this] {
        // Nothing to refill while no screen has asked for the theme; the first call of theme()
        // takes the look in force by then.
        if (theme_) LobbyTheme{*theme_, style_}.fill();
    });
}

const ThemePtr& LobbyUi::theme() {
    if (!theme_) {
        theme_ = std::make_shared<Theme>();
        LobbyTheme{*theme_, style_}.fill();
    }
    return theme_;
}

const LobbyUi::Packaged& LobbyUi::picture(const std::string& file) {
    // Finds failures as well, so a missing file is read and warned about once and not at each
    // request.
    if (const Packaged* known = pictures_.find(file)) return *known;
    // The entry exists before the reading starts. On failure it stays as it is, with a null
    // texture and no size.
    Packaged& made = pictures_[file];
    const std::string path = "app:/ui_static/" + file;
    // 32 << 20 is 33554432 bytes, or 32 MiB.
    constexpr std::size_t MOST_BYTES = 32 << 20;
    const auto bytes = engine_.files.read(path, MOST_BYTES);
    // A file that cannot be read and one whose size cannot be told both end as an empty size, so
    // one check serves for both.
    const PixelSize size = bytes ? image_size(*bytes) : PixelSize{};
    if (size == PixelSize{}) {
        log::warn("lobby_ui: нет картинки {}", path);
        return made;
    }
    made.size = {size.width, size.height};
    // The closure has its own copy of the bytes, as the drawing may run after this call has
    // returned. Data that has a readable size but does not decode becomes an image of one pixel.
    made.texture = drawn_texture(
        engine_, [bytes = *bytes] { return decode_image(bytes).value_or(Image(1, 1)); }, 1,
        Sampling::mipmaps);
    return made;
}

// The order of the children is the order of painting: ground, faint logo, shade. Without a logo
// file the ground and the shade still come.
void LobbyUi::add_background(Control& parent, float dim) {
    parent.make<ColourRect>(BG_COLOR).fill_parent();
    if (const TexturePtr logo = texture(LOGO)) {
        auto& behind = parent.make<Picture>(logo);
        behind.fill_parent();
        behind.self_tint.a = 0.18f;
    }
    if (dim > 0) parent.make<ColourRect>(Colour{0.02f, 0.025f, 0.04f, dim}).fill_parent();
}

Column& LobbyUi::logo(Control& parent, float height, float text_size) {
    auto& column = parent.make<Column>(0, Align::centre);
    const Packaged& logo = picture(LOGO);
    if (logo.texture) {
        // The width follows from the picture's proportions: a logo of 400 by 200 pixels at height
        // 96 becomes 192 wide. A missing picture has no texture and does not reach this division.
        auto& shown =
            column.make<Picture>(logo.texture, Vec2(height * logo.size.x / logo.size.y, height));
        shown.set_sizing({.x = Fill::centre});
    }
    // Without a logo picture the name is written even if no text size was given, so the place is
    // not left empty.
    if (text_size <= 0 && logo.texture) return column;
    // 40 is the least size: a text_size of 0 or 30 gives 40, and 60 stays 60.
    auto& name = column.make<Label>("Korvane", std::max(text_size, 40.0f), GOLD);
    name.set_align(Align::centre);
    name.set_style(Tone::shadow, BLACK.with_alpha(0.8f));
    return column;
}

}  // namespace kv
