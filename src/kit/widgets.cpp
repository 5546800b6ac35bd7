/*
 * The small controls that screens are put together from: buttons, tabs, lists and icon slots. Most
 * of them only set sizes and styles on a base control. List does more: it builds its rows in
 * portions over several frames, and filling_ tells which job is the current one, so that an older
 * job stops by itself.
 */
#include "kit/widgets.h"

#include <algorithm>

#include "engine/ui/label.h"
#include "kit/palette.h"

namespace kv {

PushButton::PushButton(Phrase text, std::function<void()> when_pressed, Vec2 least, float font_size)
    : Button(std::move(text), std::move(when_pressed)) {
    set_min_size(least);
    set_style(Measure::font_size, font_size);
    set_sizing({.y = Fill::centre});
}

// --- tabs ---

namespace {

struct Tab : Button {
    using Button::Button;
    Widget widget() const override { return Widget::tab; }
    Sides inset() const override {
        // The cap only narrows the sides: with infinite air the usual inset stays.
        const Sides usual = Button::inset();
        return {std::min(usual.left, air), usual.top, std::min(usual.right, air), usual.bottom};
    }
    float air = INFINITY;
};

}  // namespace

Tabs::Tabs(const std::vector<std::string>& names, std::function<void(int)> shown, float air)
    : shown_(std::move(shown)) {
    for (int i = 0; const std::string& name : names) {
        auto& tab = expand(make<Tab>(name, [this, i] { show(i); }));
        tab.set_min_size({0, 52});
        tab.set_style(Measure::font_size, 19);
        tab.set_group(group_);
        tab.air = air;
        // Marks the first tab without calling shown_, so the owner shows its first page himself.
        tab.set_on(i == current_);
        ++i;
    }
}

void Tabs::show(int tab) {
    // Set before shown_ runs, so that current() already gives the new tab there.
    current_ = tab;
    this->tab(tab).set_on(true);
    shown_(tab);
}

Button& Tabs::tab(int index) const {
    // The cast holds because the constructor adds nothing but Tab; other children would also shift
    // the numbers.
    return static_cast<Tab&>(*children()[static_cast<std::size_t>(index)]);
}

// --- lists ---

ListRow::ListRow(std::function<void()> when_pressed, float height)
    : Button({}, std::move(when_pressed)) {
    set_min_size({0, height});
    clips = true;
}

List::List(Phrase text_when_empty, float gap)
    : rows(make<Column>(gap)), when_empty(std::move(text_when_empty)) {
    expand(*this, 1, 1);
}

void List::clear() {
    // A portion still waiting for the next frame finds another job in place and adds nothing.
    filling_.reset();
    rows.free_children();
}

void List::start(std::size_t count, std::function<void(std::size_t)> add) {
    // Counted before the old rows are freed: all that begin above the lower edge of the visible
    // part, with those scrolled past. As many come back at once, which keeps the player's place.
    const auto is_seen = [end = visible_part().end().y](const auto& row) {
        return static_cast<const Control&>(*row).position().y < end;
    };
    const std::size_t seen = std::ranges::count_if(rows.children(), is_seen);
    rows.free_children();
    filling_ = std::make_shared<Filling>(Filling{0, count, std::move(add)});
    if (count == 0 && !when_empty.empty())
        rows.make<Paragraph>(when_empty, 18, DIM).set_align(Align::centre);
    go_on(seen);
}

// What the player has `seen` comes at once. A row may hold several things.
void List::go_on(std::size_t seen) {
    constexpr std::size_t STEP = 40;  // things a frame: some 2 ms
    // `add` may clear or refill the list while it runs. This copy keeps its job alive until it
    // returns, and the comparison with filling_ then ends the loop.
    const auto filling = filling_;
    const std::size_t until = filling->done + STEP;
    // With 200 things of one row each and 60 seen, the first pass makes 61 rows and the following
    // frames 40 each: 101, 141, 181, 200.
    const auto is_due = [&] {
        return filling == filling_ && filling->done < filling->count &&
               (filling->done < until || rows.children().size() <= seen);
    };
    while (is_due()) filling->add(filling->done++);
    if (filling == filling_ && filling->done < filling->count)
        next_frame([this, filling] {
            if (filling == filling_) go_on(0);
        });
}

void make_divider(Node& parent) {
    parent.make<ColourRect>(GOLD.with_alpha(0.35f)).set_min_size({0, 1});
}

IconSlot::IconSlot(TexturePtr icon, float size) : picture(make<Picture>(std::move(icon))) {
    set_min_size(Vec2(size));
    set_sizing({Fill::start, Fill::centre});
    catches = Catch::ignore;
}

std::string group_digits(std::int64_t number) {
    std::string digits = std::to_string(number);
    const std::size_t first = number < 0 ? 1 : 0;
    // Works from the right, so insertions don't move the places still to come. "-1234567" becomes
    // "-1234 567", then "-1 234 567"; `first` keeps a space from following the sign.
    for (std::size_t at = digits.size(); at > first + 3;) digits.insert(at -= 3, 1, ' ');
    return digits;
}

}  // namespace kv
