/*
 * Fills a Theme with flat boxes, text colours and a few measures, dark with golden accents.
 * fill_default_theme sets the base entries under Widget::any, then lets Looks add the rest, group
 * by group. Every box goes through one helper, which builds a shape once and sets it for several
 * slots. No two groups write the same widget and slot, so their order is free; theme.changed()
 * comes last, when all entries are in place.
 */
#include "engine/ui/default_theme.h"

#include <initializer_list>

namespace kv {
namespace {

constexpr Colour GOLD = Colour::hex(0xe8c77a);
constexpr Colour PALE_GOLD = Colour::hex(0xf6e3b4);
constexpr Colour TEXT = Colour::hex(0xe4e1d8);
constexpr Colour DIM = Colour::hex(0x8f929b);
constexpr Colour BAD = Colour::hex(0xb8261e);
constexpr Colour DEEP = Colour::hex(0x0d0f14);
constexpr Colour PANEL = Colour::hex(0x161920);
constexpr Colour FACE = Colour::hex(0x242833);
constexpr Colour EDGE = Colour::hex(0x3b4150);

// The border is 1 wide unless told otherwise, so callers that pass CLEAR for it also pass a width
// of 0.
BoxShape round_box(Colour fill, Colour border, float radius, float border_width = 1) {
    return {.fill = fill,
            .border = border,
            .border_width = border_width,
            .radius = {radius, radius, radius, radius}};
}

// Writes straight into the theme it refers to, which must outlive it.
struct Looks {
    Theme& theme;

    // The slots of one call share one box, so a later edit of it shows in all of them; looks that
    // must differ need calls of their own. `expand` is set on the finished box before any slot
    // gets it.
    void box(Widget widget, std::initializer_list<Box> slots, const BoxShape& shape,
             const Sides& margins = 0, const Sides& expand = 0) {
        const auto made = flat_box(shape, margins);
        made->edit().expand = expand;
        for (const Box slot : slots) theme.set(widget, slot, made);
    }
    void colour(Widget widget, std::initializer_list<Tone> slots, Colour colour) {
        for (const Tone slot : slots) theme.set(widget, slot, colour);
    }

    void surfaces() {
        BoxShape window = round_box(PANEL, EDGE, 10);
        window.shadow = BLACK.with_alpha(0.5f);
        window.shadow_size = 24;
        window.shadow_offset = {0, 6};
        box(Widget::panel, {Box::panel}, window, 20);
        // A copy: border, radius and shadow follow the window's, while the fill is forced opaque
        // and the margins are 6 instead of 20.
        BoxShape menu = window;
        menu.fill.a = 1;
        box(Widget::popup, {Box::panel}, menu, 6);
        const Sides row{12, 8, 12, 8};
        // Same margins as the highlighted row below, so that an entry's content stays in place
        // when the highlight comes and goes.
        box(Widget::popup, {Box::normal}, {}, row);
        box(Widget::popup, {Box::hover, Box::pressed, Box::hover_pressed},
            round_box(GOLD.with_alpha(0.16f), CLEAR, 5, 0), row);
        BoxShape hint = round_box(DEEP, EDGE, 6);
        hint.shadow = BLACK.with_alpha(0.4f);
        hint.shadow_size = 8;
        box(Widget::tooltip, {Box::panel}, hint, {12, 8, 12, 9});
    }

    void windows() {
        BoxShape window = round_box(DEEP.with_alpha(0.97f), GOLD.with_alpha(0.5f), 8);
        window.shadow = BLACK.with_alpha(0.5f);
        window.shadow_size = 16;
        box(Widget::window, {Box::panel}, window, 16);
        box(Widget::title_bar, {Box::panel}, round_box(FACE.with_alpha(0.6f), CLEAR, 5, 0),
            {14, 0, 0, 0});
        box(Widget::slot, {Box::panel}, round_box(DEEP, EDGE, 4), 3);

        box(Widget::close_button, {Box::hover}, round_box(BAD.with_alpha(0.3f), CLEAR, 5, 0));
        box(Widget::close_button, {Box::pressed, Box::hover_pressed},
            round_box(BAD.with_alpha(0.6f), CLEAR, 5, 0));
        const Sides margins{12, 6, 12, 6};
        // Normal and hover share a box: under the mouse only the text changes, from GOLD to WHITE
        // in the loop below.
        box(Widget::tab, {Box::normal, Box::hover}, round_box(DEEP, EDGE, 5), margins);
        box(Widget::tab, {Box::pressed, Box::hover_pressed},
            round_box(Colour::hex(0x3a3324), GOLD, 5), margins);
        box(Widget::list_row, {Box::normal, Box::hover, Box::disabled},
            round_box(DEEP.with_alpha(0.6f), GOLD.with_alpha(0.15f), 4), 6);
        box(Widget::list_row, {Box::pressed, Box::hover_pressed},
            round_box(Colour::hex(0x29241a, 0.85f), GOLD.with_alpha(0.8f), 4), 6);
        const Sides item{4, 4, 8, 4};
        box(Widget::item_row, {Box::normal, Box::disabled},
            round_box({0.10f, 0.10f, 0.12f, 0.85f}, {0.30f, 0.30f, 0.34f, 0.8f}, 4), item);
        box(Widget::item_row, {Box::hover},
            round_box({0.14f, 0.14f, 0.17f, 0.9f}, GOLD.with_alpha(0.5f), 4), item);
        box(Widget::item_row, {Box::pressed, Box::hover_pressed},
            round_box({0.20f, 0.18f, 0.12f, 0.95f}, GOLD, 4), item);
        for (const Widget widget : {Widget::close_button, Widget::tab}) {
            colour(widget, {Tone::text, Tone::text_focus}, GOLD);
            colour(widget, {Tone::text_hover, Tone::text_pressed, Tone::text_hover_pressed}, WHITE);
            colour(widget, {Tone::text_disabled}, DIM);
        }
    }

    void buttons() {
        const Sides margins{18, 11, 18, 11};
        // No Tone::text is set for these two; the plain text colour is the one under Widget::any.
        for (const Widget widget : {Widget::button, Widget::option_list}) {
            box(widget, {Box::normal}, round_box(FACE, EDGE, 7), margins);
            box(widget, {Box::hover}, round_box(FACE.lightened(0.06f), GOLD.with_alpha(0.6f), 7),
                margins);
            box(widget, {Box::pressed, Box::hover_pressed},
                round_box(Colour::hex(0x3a3324), GOLD, 7), margins);
            box(widget, {Box::disabled}, round_box(FACE.with_alpha(0.4f), EDGE.with_alpha(0.5f), 7),
                margins);
            colour(widget, {Tone::text_hover}, WHITE);
            colour(widget, {Tone::text_pressed, Tone::text_hover_pressed}, PALE_GOLD);
            colour(widget, {Tone::text_disabled}, DIM);
        }
        // The ring reaches 2 units beyond the control on each side. Its radius of 9 is the
        // buttons' 7 plus these 2, which keeps both curves parallel; change these numbers
        // together.
        for (const Widget widget : {Widget::button, Widget::option_list, Widget::check_box})
            box(widget, {Box::focus}, round_box(CLEAR, GOLD, 9, 2), 0, 2);

        box(Widget::check_box, {Box::background}, round_box(DEEP, GOLD.with_alpha(0.7f), 5, 1.5f),
            12);
        // The negative expand pulls the mark in by 6 on each side: in a square of 24, twice the
        // background's margin of 12, it is 12 wide.
        box(Widget::check_box, {Box::fill}, round_box(GOLD, CLEAR, 2, 0), 0, -6);
        colour(Widget::check_box, {Tone::text_hover, Tone::text_hover_pressed}, WHITE);
        colour(Widget::check_box, {Tone::text_pressed}, TEXT);
        colour(Widget::check_box, {Tone::text_disabled}, DIM);
    }

    void fields() {
        const Sides margins{12, 10, 12, 10};
        for (const Widget widget : {Widget::text_field, Widget::text_area}) {
            box(widget, {Box::normal}, round_box(DEEP, EDGE, 6), margins);
            box(widget, {Box::read_only},
                round_box(DEEP.with_alpha(0.4f), EDGE.with_alpha(0.5f), 6), margins);
            // Clear inside, so it hides nothing beneath it, and with the margins of the normal
            // box.
            box(widget, {Box::focus}, round_box(CLEAR, GOLD, 6, 1.5f), margins);
        }
        colour(Widget::any, {Tone::placeholder, Tone::read_only}, DIM);
        colour(Widget::any, {Tone::caret}, GOLD);
        colour(Widget::any, {Tone::selection}, GOLD.with_alpha(0.3f));
    }

    void lines_and_bars() {
        // As thick as their margins.
        box(Widget::slider, {Box::slider}, round_box(EDGE, CLEAR, 3, 0), 3);
        box(Widget::slider, {Box::fill}, round_box(GOLD.darkened(0.15f), CLEAR, 3, 0), 3);
        // The margins used below equal the radius of 11: a knob 22 across, whose corners meet in a
        // full circle. A `glow` of 0 gives a dark shadow of size 4, one of 6 a golden shadow of
        // size 10.
        const auto knob = [](Colour fill, float glow) {
            BoxShape shape = round_box(fill, DEEP, 11, 2);
            shape.shadow = glow > 0 ? GOLD.with_alpha(0.35f) : BLACK.with_alpha(0.5f);
            shape.shadow_size = 4 + glow;
            return shape;
        };
        box(Widget::slider, {Box::grabber}, knob(GOLD, 0), 11);
        box(Widget::slider, {Box::grabber_highlight}, knob(PALE_GOLD, 0), 11);
        box(Widget::slider, {Box::grabber_pressed}, knob(PALE_GOLD, 6), 11);

        box(Widget::progress_bar, {Box::background}, round_box(DEEP, EDGE, 6), 2);
        // Radius 4 is the background's 6 less its margin of 2: set in by that margin, the fill
        // follows the corners evenly.
        box(Widget::progress_bar, {Box::fill}, round_box(GOLD, CLEAR, 4, 0));

        // The scroll boxes below have a radius of 3, half this width, which rounds their ends
        // fully; another width needs another radius.
        theme.set(Widget::any, Measure::bar_width, 6);
        box(Widget::any, {Box::scroll, Box::scroll_focus},
            round_box(DEEP.with_alpha(0.6f), CLEAR, 3, 0));
        box(Widget::scroll_area, {Box::grabber}, round_box(EDGE.lightened(0.12f), CLEAR, 3, 0));
        box(Widget::scroll_area, {Box::grabber_highlight},
            round_box(GOLD.darkened(0.2f), CLEAR, 3, 0));
        box(Widget::scroll_area, {Box::grabber_pressed}, round_box(GOLD, CLEAR, 3, 0));
    }
};

}  // namespace

void fill_default_theme(Theme& theme) {
    Looks looks{theme};
    theme.set(Widget::any, Measure::font_size, 18);
    theme.set(Widget::any, Measure::gap, 10);
    looks.colour(Widget::any, {Tone::text, Tone::text_focus}, TEXT);
    looks.colour(Widget::any, {Tone::outline}, BLACK);
    looks.colour(Widget::any, {Tone::shadow}, CLEAR);
    looks.surfaces();
    looks.windows();
    looks.buttons();
    looks.fields();
    looks.lines_and_bars();
    theme.changed();
}

}  // namespace kv
