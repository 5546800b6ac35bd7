/*
 * Gives the lobby's shared widgets their looks, mostly in their constructors, by setting a box or
 * colour for the states of a button. ClassIcon and StatRow are filled afterwards through show(),
 * as often as the shown character or class changes.
 */
#include "lobby/lobby_parts.h"

#include "engine/base/fill.h"
#include "engine/base/tree.h"
#include "engine/render/gradients.h"
#include "kit/lobby_ui.h"
#include "kit/peoples.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

constexpr Colour GOLD_DIM = LobbyUi::GOLD_DIM;
constexpr Colour CARD{0.05f, 0.055f, 0.08f, 0.82f}, CARD_HOVER{0.1f, 0.1f, 0.13f, 0.88f};
constexpr Colour CARD_ON{0.22f, 0.17f, 0.08f, 0.92f};

}  // namespace

// As a toggle the card keeps its pressed look, which is how it shows that it is chosen. Owners set
// that state themselves from their own data.
Card::Card(std::string text, std::function<void()> when_pressed)
    : Button(std::move(text), std::move(when_pressed)) {
    using Look = LobbyLook;
    const Sides margins{14, 8, 14, 8};
    set_toggle(true);
    set_style(Box::normal, Look::box({CARD, GOLD_DIM.with_alpha(0.35f), 1, 8}, margins));
    set_style(Box::hover, Look::box({CARD_HOVER, GOLD_DIM.with_alpha(0.7f), 1, 8}, margins));
    // Both pressed states share one look, so a chosen card does not lose its glow under the
    // pointer.
    for (const Box slot : {Box::pressed, Box::hover_pressed})
        set_style(slot, Look::glowing_box({CARD_ON, GOLD, 2, 8}, margins));
    set_style(Box::disabled,
              Look::box({CARD.with_alpha(0.5f), Look::GREY.with_alpha(0.2f), 1, 8}, margins));
    set_style(Tone::text, LobbyUi::TEXT);
    for (const Tone tone : {Tone::text_pressed, Tone::text_hover_pressed})
        set_style(tone, Look::PALE_GOLD);
    set_style(Tone::text_disabled, Look::GREY);
}

GhostButton::GhostButton(std::string text, std::function<void()> when_pressed, float height,
                         float font_size)
    : Button(std::move(text), std::move(when_pressed)) {
    using Look = LobbyLook;
    const Sides margins{16, 6, 16, 6};
    const Colour dark = BLACK.with_alpha(0.35f);
    set_style(Box::normal, Look::box({dark, GOLD_DIM.with_alpha(0.55f), 1, 8}, margins));
    set_style(Box::hover, Look::box({dark, GOLD, 1, 8}, margins));
    set_style(Box::pressed, Look::box({CARD_ON, GOLD, 1, 8}, margins));
    set_style(Box::disabled, Look::box({dark, Look::GREY.with_alpha(0.3f), 1, 8}, margins));
    for (const Tone tone : {Tone::text, Tone::text_hover, Tone::text_pressed})
        set_style(tone, GOLD);
    set_style(Tone::text_disabled, Look::GREY);
    set_style(Measure::font_size, font_size);
    // Only the height is fixed; the width is left to the text and the layout.
    set_min_size({0, height});
}

// The picture has no size of its own and is stretched over whatever its anchors span.
EdgeShade::EdgeShade(Edge edge, float extent, float opacity) : Picture({}, Vec2(0), Fit::stretch) {
    const bool across = edge == Edge::left || edge == Edge::right;
    const bool from_start = edge == Edge::left || edge == Edge::top;
    const Vec2 axis = across ? Vec2(1, 0) : Vec2(0, 1);
    // With an opacity of 0.8 the shade is 0.8 at the edge, 0.44 a little past the middle and
    // nothing at its inner end.
    const ColourStop stops[]{
        {0, BLACK.with_alpha(opacity)}, {0.55f, BLACK.with_alpha(opacity * 0.55f)}, {1, CLEAR}};
    // For the right and bottom edges the ends are swapped, so that the dark stop still lies on the
    // edge.
    set_texture(linear_gradient(from_start ? Vec2(0) : axis, from_start ? axis : Vec2(0), stops));
    // Starts with the whole parent and pulls in the side opposite the edge: right with an extent
    // of 0.42 begins at 0.58 of the width.
    Sides anchors{0, 0, 1, 1};
    if (edge == Edge::left) anchors.right = extent;
    if (edge == Edge::top) anchors.bottom = extent;
    if (edge == Edge::right) anchors.left = 1 - extent;
    if (edge == Edge::bottom) anchors.top = 1 - extent;
    set_anchors(anchors);
}

OutlinedLabel::OutlinedLabel(std::string text, float size, Colour colour)
    : Label(std::move(text), size, colour) {
    set_style(Measure::outline, 3);
    set_style(Tone::outline, BLACK.with_alpha(0.75f));
}

void ClassIcon::show(int class_id) { set_texture(peoples::class_icon(*this, class_id)); }

// The least widths of name and number make the bars of several rows begin and end in line.
StatRow::StatRow(const char* name, int greatest) : Row(10, Align::centre), greatest_(greatest) {
    make<Label>(name, 17, LobbyLook::TEXT_MUTED).set_min_size({42, 0});
    bar_ = &make<ProgressBar>();
    bar_->set_min_size({0, 6});
    bar_->set_sizing({.y = Fill::centre, .expand_x = 1});
    bar_->set_style(Box::background, LobbyLook::box({WHITE.with_alpha(0.1f), CLEAR, 0, 3}));
    bar_->set_style(Box::fill, LobbyLook::box({GOLD, CLEAR, 0, 3}));
    value_ = &make<Label>("", 17, LobbyUi::TEXT);
    value_->set_min_size({24, 0});
    value_->set_align(Align::end);
}

void StatRow::show(int value) {
    // Without the casts whole-number division would give 0 for anything below the greatest: 30 of
    // 45 should fill two thirds. The greatest must not be 0.
    bar_->set_share(static_cast<float>(value) / static_cast<float>(greatest_));
    value_->set_text(fill("%d", value));
}

}  // namespace kv
