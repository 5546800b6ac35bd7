/*
 * Builds the content parts of a phone page: plans, forms, notes, results, side cards and embedded
 * pages. Each part is a function that reads one node and adds widgets to the parent it is given.
 * Buttons go through the board's press() and inputs are registered in its fields under their
 * "var", so a press can fill its action from any input on the board. Embedded pages become a
 * MobileFlow where their fields allow it, otherwise an HtmlView. inner_text() and options_of() are
 * the readers that turn nodes into plain values for these parts.
 */
#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/ui/option_list.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/text_field.h"
#include "engine/ui/ui.h"
#include "kit/amount_picker.h"
#include "kit/widgets.h"
#include "pages/html_tree.h"
#include "pages/html_view.h"
#include "pages/mobile_board.h"
#include "pages/mobile_controls.h"
#include "pages/mobile_flow.h"
#include "pages/mobile_parts.h"
#include "pages/page_layout.h"

namespace kv {
namespace {

constexpr Colour BADGE = Colour::hex(0x9fd88a);

Paragraph& add_text(Node& parent, const std::string& text, float size, Colour colour = TEXT) {
    auto& paragraph = expand(parent.make<Paragraph>(text, size, colour));
    // The least width keeps a wrapping text from being squeezed into a narrow strip by its
    // neighbours in a row.
    paragraph.set_min_size({240, 0});
    return paragraph;
}

PushButton& add_button(MobileBoard& board, Node& parent, const HtmlNode& node, float height = 56) {
    const bool primary = is_on(node, "primary");
    auto& button =
        parent.make<PushButton>(node.attr("title"), nullptr, Vec2(0, height), primary ? 22 : 19);
    button.set_text_align(Align::start);
    button.set_ellipsis(true);
    if (!node.attr("icon").empty()) button.set_icon(board.icon(node.attr("icon")), 36);
    // Only a primary button keeps the colour that PushButton gives its text.
    if (!primary) button.set_style(Tone::text, TEXT);
    board.press(button, node.attr("action"), node.attr("msg"));
    return button;
}

// As wide as its text.
void add_short_button(MobileBoard& board, Node& parent, const HtmlNode& node, float least) {
    // An estimate by the number of characters, not a measurement: 20 of them give 300, and 5 give
    // 105, which is raised to `least`. That has to stay at or below 600, or std::clamp has no
    // valid range.
    const float needed = 40 + 13 * static_cast<float>(text::length(node.attr("title")));
    auto& button = add_button(board, parent, node);
    button.set_min_size({std::clamp(needed, least, 600.0f), 56});
    // Has to follow add_button(), which aligns the text to the start.
    button.set_text_align(Align::centre);
    // At the bottom of the row, level with the inputs, which may have a title above them.
    button.set_sizing({.y = Fill::end});
}

// --- what can be filled in ---

void add_edit(MobileBoard& board, Node& parent, const HtmlNode& node) {
    auto& field = parent.make<TextField>(node.attr("hint"));
    field.set_min_size({140, 56});
    // A length of 0 or less becomes 1, so that something can still be typed; without one it is 16.
    field.set_limit(
        saturated<std::size_t>(std::max<std::int64_t>(1, number_of(node, "length", 16))));
    field.set_masked(is_on(node, "pass"));
    board.fields.add(node.attr("var"), field);
}

void add_options(MobileBoard& board, Node& parent, const HtmlNode& node) {
    std::vector<std::string> items = options_of(node);
    const bool empty = items.empty();
    // An empty list still gets a widget, a disabled one with a dash, and is registered like the
    // others, so its "var" is known to the board's fields.
    if (empty) items.emplace_back("—");
    auto& options = parent.make<OptionList>(std::move(items));
    options.set_min_size({140, 56});
    options.set_disabled(empty);
    board.fields.add(node.attr("var"), options);
}

void add_stepper(MobileBoard& board, Node& parent, const HtmlNode& node) {
    constexpr float FONT_SIZE = 24, AROUND = 40;  // the longest number
    // `most` is never below `least`, as std::clamp requires: a "min" of 10 with a "max" of 5
    // allows just 10. The step is at least 1, so "-" can't count upwards and negating it can't
    // overflow.
    const std::int64_t least = number_of(node, "min", 0),
                       most = std::max(least, number_of(node, "max", 999)),
                       step = std::max<std::int64_t>(1, number_of(node, "step", 1));
    auto& row = parent.make<Row>();
    auto& less = row.make<PushButton>("-", nullptr, Vec2(64, 56), 26);
    auto& field = expand(row.make<TextField>());
    auto& more = row.make<PushButton>("+", nullptr, Vec2(64, 56), 26);
    field.set_centred(true);
    // The number changes through the two buttons alone, which keeps it within its range.
    field.set_read_only(true);
    field.set_style(Measure::font_size, FONT_SIZE);
    field.set_style(Tone::read_only, GOLD);
    field.set_text(std::to_string(std::clamp(number_of(node, "value", least), least, most)));
    // Both ends of the range and the first value are measured, since the lower end can be the
    // wider one, as with -100 and 5. The field then needn't grow while the player steps.
    float widest = 0;
    for (const std::string& value : {std::to_string(least), std::to_string(most), field.text()})
        widest = std::max(widest, field.ui().fonts().width(value, FONT_SIZE));
    field.set_min_size({std::max(90.0f, widest + AROUND), 56});
    // Makes the handler for one direction. The field's text is the only state: a press reads it,
    // adds and writes the clamped sum back. From 90 with a step of 30 and a "max" of 100, "+"
    // gives 100, and "-" then gives 70.
    const auto steps = [&field, least, most](std::int64_t by) {
        return [&field, least, most, by] {
            const std::int64_t now = saturated_sum(typed_amount(field.text()), by);
            field.set_text(std::to_string(std::clamp(now, least, most)));
        };
    };
    less.pressed.connect(field, steps(-step));
    more.pressed.connect(field, steps(step));
    board.fields.add(node.attr("var"), field);
}

struct Field {
    std::string_view tag;
    void (*add)(MobileBoard&, Node&, const HtmlNode&);
};
constexpr Field FIELDS[]{{"medit", add_edit}, {"mcombo", add_options}, {"mstep", add_stepper}};

// Below its title, if it has one.
void add_field(MobileBoard& board, Node& parent, const HtmlNode& node) {
    const auto* field = std::ranges::find(FIELDS, node.tag, &Field::tag);
    // Other tags are ignored without a word, so callers may hand over each child without looking
    // at it first.
    if (field == std::end(FIELDS)) return;
    auto& column = expand(parent.make<Column>(4));
    if (!node.attr("title").empty()) add_line(column, node.attr("title"), 16, DIM);
    field->add(board, column, node);
}

// --- cards ---

void add_pair(Node& parent, const HtmlNode& node) {
    const InnerText value = inner_text(node);
    auto& row = parent.make<Row>();
    expand(add_line(row, node.attr("k"), 19));
    constexpr std::size_t LONG = 20;
    auto& shown = row.make<Label>(value.text, 19, value.colour.value_or(GOLD));
    shown.set_align(Align::end);
    // A value of more than 20 characters wraps and gets twice the share of the row that its name
    // has; a shorter one takes just its own width.
    if (text::length(value.text) > LONG) expand(shown, 2).set_wrap(true);
}

void add_card(MobileBoard& board, Node& parent, const HtmlNode& card) {
    const auto box = card_box({0.07f, 0.06f, 0.045f, 0.95f}, GOLD.with_alpha(0.28f), 1, 14);
    auto& column = parent.make<Panel>(box).make<Column>(6);
    if (!card.attr("title").empty()) add_line(column, text::upper(card.attr("title")), 15, DIM);
    for (const HtmlNode& child : card.children) {
        if (child.tag == "mkv") add_pair(column, child);
        if (child.tag == "mbtn") add_button(board, column, child);
        if (child.tag == "mnote") {
            const bool big = is_on(child, "big");
            const std::string text = inner_text(child).text;
            if (!text.empty()) add_text(column, text, big ? 20 : 16, big ? TEXT : DIM);
        }
        // Does nothing for the three tags above, as none of them is in FIELDS.
        add_field(board, column, child);
    }
}

void add_plan(MobileBoard& board, Node& parent, const HtmlNode& plan) {
    const bool hot = is_on(plan, "hot");
    const auto box = hot ? card_box({0.16f, 0.12f, 0.07f, 0.97f}, GOLD.with_alpha(0.9f), 2, 18)
                         : card_box({0.09f, 0.075f, 0.055f, 0.96f}, GOLD.with_alpha(0.3f), 1, 18);
    auto& column = expand(parent.make<Panel>(box), 1, 1).make<Column>();
    // The badge's line is made even when it is empty, unlike "sub" and "sub2", so the plans of a
    // row all begin with the same three lines.
    add_line(column, plan.attr("badge"), 16, BADGE);
    add_line(column, plan.attr("title"), 32, GOLD);
    add_line(column, plan.attr("pct"), 52);
    for (const char* more : {"sub", "sub2"})
        if (!plan.attr(more).empty()) column.make<Paragraph>(plan.attr(more), 18, DIM);
    // Takes the spare height, so the buttons of neighbouring plans stand at the bottom whatever
    // the length of their texts.
    expand(column.make<Control>(), 0, 1);
    // "OK" stands in only when "btn" is absent; an empty "btn" stays empty.
    const std::string text = plan.attrs.contains("btn") ? plan.attr("btn") : "OK";
    auto& button = column.make<PushButton>(text, nullptr, Vec2(0, 62), 22);
    button.set_ellipsis(true);
    board.press(button, plan.attr("action"), plan.attr("msg"));
}

}  // namespace

// Joins the text of all descendants in their order, with a line end for each break. The colour is
// the first one met, an outer "font" before those within it. One that can't be read counts as TEXT
// and still keeps later ones out. Each level trims its own result before its parent appends it.
InnerText inner_text(const HtmlNode& node) {
    InnerText inner;
    for (const HtmlNode& child : node.children) {
        if (child.is_text()) {
            inner.text += child.text;
            continue;
        }
        if (child.tag == "br" || child.tag == "br1") inner.text += '\n';
        if (child.tag == "font" && !inner.colour && child.attrs.contains("color"))
            inner.colour = page_colour(child.attr("color")).value_or(TEXT);
        const InnerText within = inner_text(child);
        inner.text += within.text;
        if (!inner.colour) inner.colour = within.colour;
    }
    inner.text = text::trim(inner.text);
    return inner;
}

std::vector<std::string> options_of(const HtmlNode& node) {
    constexpr std::size_t LONGEST = 10'000;  // characters of all together
    std::vector<std::string> items;
    std::string_view list = node.attr("list");
    // When the list is too long, the cut goes back to the last ";" so that no half option is
    // offered: "a;bb;c|cc", cut at the bar, leaves "a;bb". Without any ";" rfind() gives npos, and
    // min() keeps the whole cut piece.
    if (const auto whole = text::cut(list, LONGEST); whole.size() < list.size())
        list = list.substr(0, std::min(whole.size(), whole.rfind(';')));
    for (const std::string& raw : text::split(list, ";"))
        if (const std::string item = text::trim(raw); !item.empty()) items.push_back(item);
    return items;
}

void add_plans(MobileBoard& board, Node& parent, const HtmlNode& plans) {
    auto& row = expand(parent.make<Row>(12), 1, 1);
    for (const HtmlNode& plan : plans.children)
        if (plan.tag == "mplan") add_plan(board, row, plan);
}

void add_form(MobileBoard& board, Node& parent, const HtmlNode& form) {
    auto& row = parent.make<Row>(10);
    // Inputs and buttons share one row in the order of the page; other children are left out.
    for (const HtmlNode& child : form.children) {
        if (child.tag == "mbtn") add_short_button(board, row, child, 150);
        add_field(board, row, child);
    }
}

void add_note(MobileBoard&, Node& parent, const HtmlNode& note) {
    add_text(parent, inner_text(note).text, 20);
}

void add_result(MobileBoard& board, Node& parent, const HtmlNode& result) {
    constexpr Colour WARNING = Colour::hex(0xeba070), SUCCESS = Colour::hex(0x7ccb8b);
    auto& column = expand(parent.make<Column>(12, Align::centre), 1, 1);
    column.set_min_size({520, 0});
    // Any other kind, or none, is shown as a success.
    const bool warns = result.attr("kind") == "warn";
    add_line(column, result.attr("title"), 30, warns ? WARNING : SUCCESS).set_align(Align::centre);
    // A copy without the buttons, so that their contents don't turn up in the text. The buttons
    // themselves are read from `result` below.
    HtmlNode words = result;
    std::erase_if(words.children, [](const HtmlNode& child) { return child.tag == "mbtn"; });
    if (const std::string text = inner_text(words).text; !text.empty())
        add_text(column, text, 20).set_align(Align::centre);
    auto& buttons = column.make<Row>(12, Align::centre);
    for (const HtmlNode& child : result.children)
        if (child.tag == "mbtn") add_short_button(board, buttons, child, 200);
}

void add_side(MobileBoard& board, Node& parent, const HtmlNode& side, float least_width) {
    // No share of the spare width, only of the height: the column stays as wide as its least width
    // or its content asks.
    auto& scroll = expand(parent.make<ScrollArea>(), 0, 1);
    scroll.set_min_size({least_width, 0});
    auto& column = scroll.make<Column>(10);
    for (const HtmlNode& child : side.children) {
        if (child.tag == "mcard") add_card(board, column, child);
        if (child.tag == "mbtn") add_button(board, column, child, 66);
    }
}

void add_embedded(MobileBoard& board, Node& parent, const HtmlNode& page) {
    if (is_on(page, "old")) return;  // for other programs
    // A root of its own around copied children, since strip_decor() changes the tree and the board
    // needs its own for the next rebuild.
    HtmlNode root{.tag = std::string(HtmlNode::ROOT), .children = page.children};
    if (!has_unknown_fields(root)) {
        auto& scroll = expand(parent.make<FittingArea>(LEAST_SCROLLED), 1, 1);
        auto& flow = scroll.make<MobileFlow>(root, board.title());
        // The flow has already filled in the action from its own fields, so it is passed on as it
        // is. The handler outlives this function: it may use `board` and `flow`, which refer to
        // lasting objects, but no local variable.
        flow.pressed.connect(board, [&](const std::string& action, const std::string& msg) {
            board.fields.join(flow.fields);  // of a long page some have come since
            board.pressed.emit(action, msg);
        });
        // Joined now as well, so that the board's own buttons can use the inputs that are there
        // already.
        board.fields.join(flow.fields);
        return;
    }
    strip_decor(root);
    auto& view = expand(parent.make<HtmlView>(HtmlView::Form{.design = 780, .fills = true}), 1, 1);
    // A third of the screen, about 238 of 720, so that other parts can't squeeze the view to
    // nothing.
    view.set_min_size({0, LEAST_SCROLLED * board.ui().size().y});
    view.show(std::move(root));
    // Comes last, so that listeners get a view that already holds its page.
    board.embedded.emit(view);
}

}  // namespace kv
