/*
 * Holds a list of goods and the amount chosen of each, and hands the choice to `send`. `lines_`
 * and `counts_` run in parallel by index, and rows are built from both, so a change sets the lines
 * first, then the counts, then renews the rows and reports through `count_changed`. Pickers write
 * the player's changes back into `counts_`.
 */
#include "kit/goods_window.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "engine/base/tree.h"
#include "kit/bag.h"
#include "kit/item_info.h"
#include "kit/old_questions.h"

namespace kv {

// The comma makes both buttons in this order and binds `action` to the second.
GoodsWindow::GoodsWindow(Phrase title)
    : WindowModule(std::move(title)),
      action((foot.make<PushButton>("Сброс", [this] { clear(); }),
              foot.make<DeedButton>(
                  "", [this] { finish(); }, Vec2(180, 56)))) {
    window.set_min_size({780, 620});
    sum.set_ellipsis(true);
}

void GoodsWindow::show(std::vector<Line> lines, Phrase when_empty) {
    dismiss_questions(*this);
    // A line whose `obj` is cleared here is no longer held to what the bag has in `chosen`.
    for (Line& line : lines)
        if (!service<Bag>().spare(line.obj)) line.obj = 0;  // the server knows it otherwise
    set_lines(std::move(lines));
    reset_counts();
    list_.when_empty = std::move(when_empty);
    list_.scroll_to({0, 0});
    renew();
    count_changed();
    action.rest();
    open();
}

void GoodsWindow::change(std::vector<Line> lines) {
    // The index alone ties new lines to old ones, so they must come in the same order and be no
    // more than before. `obj` is taken from the old line, whatever the caller has set.
    for (std::size_t i = 0; i < lines.size(); ++i) lines[i].obj = lines_[i].obj;
    set_lines(std::move(lines));
    // With 8 chosen and a new `most` of 5, 5 remain. A fixed line takes its new `most` in full,
    // even after `choose_nothing`.
    for (std::size_t i = 0; i < lines_.size(); ++i)
        counts_[i] = lines_[i].fixed ? lines_[i].most : std::min(counts_[i], lines_[i].most);
    renew();
    count_changed();
}

void GoodsWindow::set_lines(std::vector<Line> lines) {
    lines_ = std::move(lines);
    for (Line& line : lines_) line.most = std::max<std::int64_t>(line.most, 0);
}

void GoodsWindow::renew() {
    list_.renew(lines_, [this](const Line& shown, std::size_t line) { add_row(shown, line); });
}

// The list is renewed whenever `lines_` changes, so this number holds as long as the row.
void GoodsWindow::add_row(const Line& shown, std::size_t line) {
    auto& row = list_.rows.make<ItemRow>(shown.item, [this, line] { press(line); });
    if (!shown.fixed)
        add_picker(row.content, line);
    else if (counts_[line] > 0)
        row.content.make<Label>(as_is("x" + group_digits(counts_[line])), 18, GOLD);
    complete(row.content, line);
}

void GoodsWindow::add_picker(Row& row, std::size_t line) {
    auto& picker = row.make<AmountPicker>(counts_[line], lines_[line].most);
    picker.set_sizing({.y = Fill::centre});
    // Asked through the virtual method when needed, so a subclass can let the limit depend on the
    // other lines.
    picker.limit = [this, line] { return limit(line); };
    picker.changed.connect(*this, [this, line, &picker] {
        counts_[line] = picker.value();
        count_changed();
    });
}

void GoodsWindow::press(std::size_t line) {
    const ItemRow::Line& item = lines_[line].item;
    show_item_info(*this, item.id, item.enchant);
}

std::int64_t GoodsWindow::limit(std::size_t) const { return NumberField::MAX; }

void GoodsWindow::choose(std::size_t line, std::int64_t count) {
    // Goes through the picker so that the row and `counts_` agree: the signal runs the handler
    // from `add_picker`. The line must not be fixed, as such a row has no picker of its own.
    auto& picker = *list_.rows.children()[line]->find_below<AmountPicker>();
    picker.set_value(count);
    picker.changed.emit();
}

void GoodsWindow::choose_nothing() {
    std::ranges::fill(counts_, 0);
    renew();
    count_changed();
}

void GoodsWindow::reset_counts() {
    counts_.clear();
    // Fixed lines start in full, the others at 0.
    for (const Line& line : lines_) counts_.push_back(line.fixed ? line.most : 0);
}

void GoodsWindow::clear() {
    reset_counts();
    renew();
    count_changed();
}

// With nothing chosen the button resets instead, which brings fixed lines back to their full
// amount; the next press can then send them.
void GoodsWindow::finish() { chosen().empty() ? clear() : send(); }

std::vector<GoodsWindow::Chosen> GoodsWindow::chosen() const {
    std::vector<Chosen> chosen;
    for (std::size_t i = 0; i < counts_.size(); ++i) {
        std::int64_t count = counts_[i];
        if (const std::int32_t obj = lines_[i].obj) {
            // The bag is asked anew on each call: of 10 chosen with 7 left, 7 are given, and a
            // line whose item is gone drops out. `counts_` keeps its 10.
            const ItemRecord* item = service<Bag>().spare(obj);
            count = item ? std::min<std::int64_t>(count, item->count) : 0;
        }
        if (count > 0) chosen.push_back({i, static_cast<std::int32_t>(count)});
    }
    return chosen;
}

std::string GoodsWindow::chosen_items() const {
    std::string text;
    for (const auto& [line, count] : chosen())
        text += fmt::format("{}{} x{}", text.empty() ? "" : ", ", lines_[line].item.id, count);
    return text;
}

}  // namespace kv
