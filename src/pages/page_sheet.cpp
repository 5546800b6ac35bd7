/*
 * Turns the items of a laid-out page into something that can be seen and used. ready() goes
 * through the items once and makes controls for links, buttons, text fields, text areas and option
 * lists, while draw() paints texts, fills, frames and pictures straight onto the canvas. Both take
 * their rectangles from place_of(), so that painted and pressable things line up. Presses leave
 * through a signal with the node of the item, and inputs are registered with the PageFields that
 * the constructor was given. served_ links the two halves: it tells draw() which links have a
 * control by now.
 */
#include "pages/page_sheet.h"

#include <algorithm>
#include <array>

#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/ui/option_list.h"
#include "engine/ui/text_area.h"
#include "engine/ui/text_field.h"
#include "engine/ui/ui.h"
#include "kit/num_pad.h"
#include "kit/page_pictures.h"
#include "kit/ui_style.h"
#include "pages/page_buttons.h"

namespace kv {
namespace {

constexpr std::size_t MOST_CONTROLS = 2000;  // pages that people use have some dozens
constexpr float LEAST_TOUCH = 44;            // each way
constexpr float ABOVE_LINK = 4;              // and below it, in units of the page

constexpr Colour SQUARE{0.55f, 0.55f, 0.55f, 0.8f};

// What stands for a picture that is no more than a colour, and for one that is missing.
std::optional<Colour> plain_colour(const PageItem& picture) {
    constexpr std::pair<std::string_view, Colour> COLOURS[]{{"squarewhite", {1, 1, 1, 0.8f}},
                                                            {"squaregray", SQUARE},
                                                            {"squaregrey", SQUARE},
                                                            {"squareblack", {0, 0, 0, 0.8f}},
                                                            {"squareblank", CLEAR}};
    // The words are searched for within the name, so whatever stands before or behind them does
    // not matter. The first one in the table that occurs decides.
    const std::string name = text::lower(picture.text);
    for (const auto& [word, colour] : COLOURS)
        if (name.find(word) != name.npos) return colour;
    constexpr float LINE = 3;
    // Measured in units of the page, before scaling. A missing picture of 200 by 1 becomes a grey
    // bar, one of 32 by 32 yields nothing.
    const bool is_line = std::min(picture.place.size.x, picture.place.size.y) <= LINE;
    return is_line ? std::optional(SQUARE.with_alpha(0.6f)) : std::nullopt;
}

// Packages whose pictures have the size of a button, whatever else is in the file.
constexpr std::array<std::string_view, 5> BUTTON_PACKAGES{"kvgkclassic", "kvkorvanealpha",
                                                          "kvshopfx", "kvshoppro", "kvshopclassic"};

// Null if the picture is not found, which lets draw() fall back on a colour. For the listed
// packages only a part from the corner at 0, 0 is shown: a place of 32 by 32 and a reported size
// of 64 by 20 give a part of 32 by 20.
TexturePtr face(PagePictures& pictures, const std::string& name, Vec2 size) {
    const TexturePtr whole = pictures.find(name);
    // Without a dot, find() gives npos and the whole name counts as the package.
    const std::string package = text::lower(text::trim(name.substr(0, name.find('.'))));
    if (!whole || !std::ranges::count(BUTTON_PACKAGES, package)) return whole;
    return Texture::part(whole, {{0, 0}, glm::min(size, pictures.size(name))});
}

}  // namespace

PageSheet::PageSheet(LaidPage page, PageFields& fields) : page_(std::move(page)), fields_(fields) {
    draws_only_seen = true;
    set_min_size(page_.size);
}

void PageSheet::ready() {
    using Kind = PageItem::Kind;
    dress_fields();
    for (const PageItem& item : page_.items) {
        // Items behind this point get no control. served_ stays at their index, so draw() still
        // paints the links among them as plain text.
        if (children().size() == MOST_CONTROLS) return;
        ++served_;
        switch (item.kind) {
            case Kind::text:
                if (item.node) add_link(item);
                break;
            case Kind::button:
                add_button(item);
                break;
            case Kind::field:
                add_field(item);
                break;
            case Kind::text_area:
                add_input(std::make_unique<TextArea>(), item);
                break;
            case Kind::options:
                add_options(item);
                break;
            default:
                break;
        }
    }
}

// On whole units, without gaps between neighbours.
Rect PageSheet::place_of(const PageItem& item) const {
    // Both edges are rounded, rather than the start and the size, so an edge that two items share
    // falls on the same unit. At a scale of 1.3 an item from 1 to 4 covers 1 to 5, and its
    // neighbour from 4 to 7 covers 5 to 9.
    const Vec2 start = glm::round(item.place.at * page_.scale);
    const Vec2 end = glm::round(item.place.end() * page_.scale);
    // A thin line would vanish if both its edges were rounded to the same unit; it keeps a size of
    // 1.
    return {start, glm::max(end - start, Vec2(1))};
}

// --- what only stands there ---

void PageSheet::draw(Canvas& canvas) {
    // Later items are painted over earlier ones, so the order of the layout matters.
    for (std::size_t i = 0; i < page_.items.size(); ++i) {
        const PageItem& item = page_.items[i];
        const bool is_link = item.kind == PageItem::Kind::text && item.node;
        // A served link is left out because its control was given the same text; painting it here
        // too would show it twice.
        if (place_of(item).overlaps(seen()) && !(is_link && i < served_)) draw(canvas, item);
    }
}

void PageSheet::draw(Canvas& canvas, const PageItem& item) {
    using Kind = PageItem::Kind;
    const Rect place = place_of(item);
    if (item.kind == Kind::text) {
        const TextStyle style{.size = item.font_size, .colour = item.colour};
        draw_line(canvas, place, item.text, style);
    } else if (item.kind == Kind::fill) {
        canvas.rect(place, item.colour);
    } else if (item.kind == Kind::frame) {
        canvas.frame(place, {0.6f, 0.6f, 0.6f, 0.7f});
    } else if (item.kind == Kind::picture || item.kind == Kind::backdrop) {
        if (const auto texture = face(service<PagePictures>(), item.text, item.place.size))
            canvas.texture(texture, place);
        else if (const auto colour = plain_colour(item))
            canvas.rect(place, *colour);
    }
}

// --- what can be pressed or filled in ---

void PageSheet::add(std::unique_ptr<Control> control, const PageItem& item) {
    const Rect place = place_of(item);
    control->set_offsets({place.at.x, place.at.y, place.end().x, place.end().y});
    control->set_fits_content(false);
    // The add() of this class hides the inherited one, which therefore has to be named in full.
    Node::add(std::move(control));
}

void PageSheet::add_press(std::unique_ptr<PagePress> press, const PageItem& item) {
    // Needs an item with a node, which ready() checks for texts. The node is captured by
    // reference, not copied.
    press->pressed.connect(*this, [this, &node = *item.node] { pressed.emit(node); });
    add(std::move(press), item);
}

void PageSheet::add_link(const PageItem& item) {
    auto link = std::make_unique<PageLink>(item.text, item.font_size, item.colour);
    // Only above and below, since another link may follow beside it in the same line.
    link->hit_pad = {0, ABOVE_LINK * page_.scale, 0, ABOVE_LINK * page_.scale};
    add_press(std::move(link), item);
}

void PageSheet::add_button(const PageItem& item) {
    const auto picture = [&](const char* attribute) {
        return face(service<PagePictures>(), item.node->attr(attribute), item.place.size);
    };
    auto button = std::make_unique<PageButton>(item.text, item.font_size,
                                               PageButton::Faces{picture("fore"), picture("back")});
    // Half of what is missing goes to each side: a button of 65 by 21 gets 0 at the sides and 11.5
    // above and below. Without the max a large button would get a negative pad.
    const Vec2 pad = glm::max(Vec2(0), (Vec2(LEAST_TOUCH) - place_of(item).size) / 2.0f);
    button->hit_pad = {pad.x, pad.y, pad.x, pad.y};
    add_press(std::move(button), item);
}

void PageSheet::add_input(std::unique_ptr<Control> input, const PageItem& item) {
    input->set_style(Measure::font_size, item.font_size);
    // Has to come before the move, which leaves input empty.
    fields_.add(item.node->attr("var"), *input);
    add(std::move(input), item);
}

void PageSheet::add_field(const PageItem& item) {
    auto made = std::make_unique<TextField>();
    // Stays valid when made is handed on, since only the pointer moves and not the field.
    TextField& field = *made;
    field.set_limit(saturated<std::size_t>(typed_amount(item.node->attr("length"))));
    field.submitted.connect(*this,
                            [this, &name = item.node->attr("var")] { submitted.emit(name); });
    add_input(std::move(made), item);
    if (text::lower(item.node->attr("type")) != "number") return;
    field.keyboard = TextInput::number;
    NumPad::attach(field);
}

void PageSheet::add_options(const PageItem& item) {
    constexpr float LEAST_FONT_SIZE = 24;  // of the open list
    auto options =
        std::make_unique<OptionList>(text::split(item.node->attr("list"), ";", text::Empty::drop));
    // Concerns the open list alone; add_input() gives the closed control the font size of the
    // page.
    options->menu_font_size = std::max(LEAST_FONT_SIZE, item.font_size);
    add_input(std::move(options), item);
}

// Fields as the game has them, but with hardly any margins: pages leave them little room.
void PageSheet::dress_fields() {
    const auto theme = std::make_shared<Theme>();
    const auto dress = [&](std::initializer_list<Widget> fields, std::initializer_list<Box> states,
                           EditBox look) {
        const auto box = service<UiStyle>().box(look);
        // Without a box for this look, the theme gets no entry for these states.
        if (!box) return;
        box->edit().margins = {3 * page_.scale, 0, 3 * page_.scale, 0};
        theme->set(fields, states, box);
    };
    dress({Widget::text_field, Widget::text_area, Widget::option_list},
          {Box::normal, Box::hover, Box::pressed, Box::hover_pressed, Box::read_only}, {});
    dress({Widget::text_field, Widget::text_area}, {Box::focus}, {.focus = true});
    set_theme(theme);
}

}  // namespace kv
