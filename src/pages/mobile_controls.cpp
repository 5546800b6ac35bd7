/*
 * Holds what phone pages share: the look of cards, small drawn marks, a grid that chooses its
 * columns by the room it has, and a memory of where the player was. PlaceInPage is taken from the
 * old widgets and applied to the new ones. It matches them by their order in the tree alone, so
 * both have to list their scroll areas and text entries in the same order. Scrolling is repeated
 * over several frames, because a long page keeps growing after it is shown.
 */
#include "pages/mobile_controls.h"

#include <cmath>
#include <numbers>

#include "engine/platform/process.h"
#include "engine/ui/scroll_area.h"
#include "engine/ui/text_entry.h"

namespace kv {

constexpr Colour LIGHT_GOLD = Colour::hex(0xe8cb86);

namespace {

// Collects in depth-first order, parents before children and `node` itself included. PlaceInPage
// uses positions in this list as keys, so the order matters. The lambda gets itself as an
// argument, since it can't call itself by name.
template <class T>
std::vector<T*> all_below(Node& node) {
    std::vector<T*> all;
    const auto collect = [&](const auto& self, Node& from) -> void {
        if (auto* found = dynamic_cast<T*>(&from)) all.push_back(found);
        for (const auto& child : from.children()) self(self, *child);
    };
    collect(collect, node);
    return all;
}

}  // namespace

StyleBoxPtr card_box(Colour fill, Colour border, float border_width, float margin) {
    constexpr float RADIUS = 12;
    return flat_box({.fill = fill,
                     .border = border,
                     .border_width = border_width,
                     .radius = {RADIUS, RADIUS, RADIUS, RADIUS}},
                    margin);
}

CardButton::CardButton(float least_height, State state) {
    const auto dim = card_box({0.075f, 0.07f, 0.065f, 0.9f}, {0.4f, 0.38f, 0.34f, 0.5f});
    const auto usual = card_box({0.1f, 0.085f, 0.06f, 0.96f},
                                GOLD.with_alpha(state == State::marked ? 0.85f : 0.32f));
    const auto pressed = card_box({0.2f, 0.16f, 0.09f, 0.98f}, GOLD, 2);
    for (const Box box : {Box::normal, Box::hover})
        set_style(box, state == State::dim ? dim : usual);
    for (const Box box : {Box::pressed, Box::hover_pressed}) set_style(box, pressed);
    // A disabled card looks like a dim one, which is what a tile without an action gets.
    set_style(Box::disabled, dim);
    set_min_size({0, least_height});
    expand(*this);
    clips = true;
}

// --- marks ---

SwitchMark::SwitchMark(bool on) : on_(on) {
    set_min_size({68, 36});
    set_sizing({.y = Fill::centre});
}

void SwitchMark::draw(Canvas& canvas) {
    // Half the height makes the ends full half circles. At 68 by 36 the knob has a radius of 13
    // and its centre at 18 when off, at 50 when on.
    const float round = size().y / 2;
    canvas.box(area(), {.fill = on_ ? Colour(0.36f, 0.29f, 0.11f) : Colour(0.2f, 0.2f, 0.23f),
                        .border = on_ ? LIGHT_GOLD : Colour(0.35f, 0.34f, 0.38f),
                        .border_width = 1,
                        .radius = {round, round, round, round}});
    canvas.disc({on_ ? size().x - round : round, round}, round - 5,
                on_ ? LIGHT_GOLD : Colour(0.66f, 0.63f, 0.58f));
}

StarButton::StarButton(bool lit) : lit_(lit) {
    set_min_size({54, 54});
    set_sizing({.y = Fill::centre});
}

void StarButton::draw(Canvas& canvas) {
    constexpr std::size_t CORNERS = 10;
    std::array<Vec2, CORNERS> corners;
    for (std::size_t i = 0; i < CORNERS; ++i) {
        // Steps of 36 degrees from -90, so the first corner points straight up. Even corners lie
        // 15 from the centre and odd ones 6.5, which makes five points.
        const float angle = (static_cast<float>(i) / 5 - 0.5f) * std::numbers::pi_v<float>;
        const float away = i % 2 == 0 ? 15 : 6.5f;
        corners[i] = area().centre() + Vec2(std::cos(angle), std::sin(angle)) * away;
    }
    if (lit_)
        canvas.polygon(corners, LIGHT_GOLD);
    else
        canvas.line(corners, {0.66f, 0.63f, 0.58f}, 2, true);
}

// --- scrolling ---

CardGrid::CardGrid(int columns, float gap, int least)
    : FittingArea(LEAST_SCROLLED),
      cards(expand(make<Grid>(columns, Vec2(gap)))),
      asked_(columns),
      least_(std::min(least, columns)),
      gap_(gap),
      columns_(columns) {
    // The constructor keeps least_ at or below the columns asked for, as the clamp in fit() needs
    // valid bounds.
    resized.connect(*this, &CardGrid::fit);
}

float CardGrid::widest_card() const {
    // Starts at 1, so that an empty grid without a gap doesn't make fit() divide by zero.
    float widest = 1;
    for (const auto& card : cards.children())
        widest = std::max(widest, static_cast<Control&>(*card).needed_width());
    return widest;
}

float CardGrid::content_width() {
    // Asks for the room of the fewest columns instead of the present ones; otherwise a grid of
    // four could never be made narrow enough to drop to three. Two columns of 180 with a gap of 12
    // need 372.
    const float needed = static_cast<float>(least_) * (widest_card() + gap_) - gap_;
    return FittingArea::content_width() - cards.needed_width() + needed;
}

void CardGrid::fit() {
    // One gap is added because the last column has none after it. Four cards of 180 with gaps of
    // 12 take 756, and 768 / 192 gives exactly 4; without the extra gap it would be 3.
    const float room = cards.size().x + gap_;
    const int fitting = std::clamp(static_cast<int>(room / (widest_card() + gap_)), least_, asked_);
    // An unchanged count ends here, so a resize alone neither sets the columns again nor emits
    // `regrouped`.
    if (std::exchange(columns_, fitting) == fitting) return;
    cards.set_columns(fitting);
    regrouped.emit();
}

constexpr int LONGEST = 20;  // frames, in which the rest of a long list comes

PlaceInPage::PlaceInPage(Node& below) {
    for (const ScrollArea* area : all_below<ScrollArea>(below)) offsets_.push_back(area->offset());
    // Who has put a screen's keyboard away doesn't want it back.
    const ScreenKeyboard keyboard = below.service<Process>().keyboard();
    const bool writes = !keyboard.present || keyboard.height > 0;
    for (const TextEntry* entry : all_below<TextEntry>(below)) {
        // The index this entry is about to get in texts_.
        if (writes && entry->has_focus()) writes_in_ = texts_.size();
        texts_.push_back(entry->text());
    }
}

void PlaceInPage::restore(Node& below) const {
    // Works on a copy, as the caller's object may be gone by the time this runs.
    below.defer([&below, before = *this] {
        before.scroll(below, LONGEST, {});
        const auto entries = all_below<TextEntry>(below);
        // With another number of entries the positions no longer match, so neither texts nor focus
        // are restored. This also keeps the index of the focused one within range.
        if (entries.size() != before.texts_.size()) return;
        for (std::size_t i = 0; i < entries.size(); ++i)
            if (const std::string& text = before.texts_[i]; !text.empty())
                if (entries[i]->text() != text) entries[i]->set_text(text);
        if (before.writes_in_) entries[*before.writes_in_]->grab_focus();
    });
}

// `reached`: where the last frame has left them. Whoever has moved one since then has another wish.
void PlaceInPage::scroll(Node& below, int frames, const std::vector<Vec2>& reached) const {
    constexpr int AT_LEAST = 6;  // frames
    std::vector<Vec2> now;
    bool moved = false;
    for (ScrollArea* area : all_below<ScrollArea>(below)) {
        const std::size_t i = now.size();
        if (i == offsets_.size()) break;
        // One area moved by the player ends the restoring of all of them.
        if (i < reached.size() && area->offset() != reached[i]) return;
        moved |= area->scroll_to(offsets_[i]);
        now.push_back(area->offset());
    }
    // The first six calls, with `frames` from 20 to 15, go on in any case, since a list may not
    // have its content yet. After that it goes on only while something still moves, down to 0.
    if (frames > LONGEST - AT_LEAST || (moved && frames > 0))
        below.next_frame(
            [&below, before = *this, frames, now] { before.scroll(below, frames - 1, now); });
}

float spare_height(const Node& node) {
    // Stays infinite when there is no scroll area below.
    float spare = INFINITY;
    for (const auto& child : node.children()) spare = std::min(spare, spare_height(*child));
    const auto* scroll = dynamic_cast<const ScrollArea*>(&node);
    auto* content = scroll ? scroll->child<Control>() : nullptr;
    if (!content) return spare;
    // Negative when the content is taller than its view. A list with 80 to spare beside one that
    // lacks 90 gives -90, as the tightest one decides.
    return std::min(spare, scroll->view().size.y - content->needed_height(content->size().x));
}

Label& add_line(Node& parent, const std::string& text, float size, Colour colour) {
    auto& line = parent.make<Label>(text, size, colour);
    line.set_ellipsis(true);
    return line;
}

}  // namespace kv
