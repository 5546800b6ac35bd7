/*
 * Builds a row of step buttons around a number field. The buttons go through `pick`, which applies
 * `limit`, `batch` and `least` at the moment of the press, so these may be set after construction;
 * typed numbers bypass it and meet only the field's own maximum.
 */
#include "kit/amount_picker.h"

#include <algorithm>
#include <ranges>

#include "engine/base/fill.h"
#include "engine/base/numbers.h"
#include "kit/widgets.h"

namespace kv {

AmountPicker::AmountPicker(std::int64_t value, std::int64_t max, std::initializer_list<int> steps)
    : Row(6) {
    const bool several = steps.size() > 1;
    // Captures by reference for use within the constructor, while the button's handler copies
    // `step`, since it runs long afterwards.
    const auto add_step = [&](int step) {
        make<PushButton>(
            several    ? fill("%+d", step)
            : step < 0 ? "−"
                       : "+",
            [this, step] { pick(saturated_sum(std::max(least, this->value()), step)); },
            Vec2(several ? 58 : 48, 56), 18);
    };
    // Mirrored, so that the smallest step is next to the field: steps {1, 10} give -10, -1, field,
    // +1, +10.
    for (const int step : steps | std::views::reverse) add_step(-step);
    field_ = &make<NumberField>(value, max == NO_END ? NumberField::MAX : max);
    field_->set_min_size({several ? 150 : 100, 56});
    field_->set_style(Measure::font_size, 22);
    field_->changed.connect(*this, [this] { changed.emit(); });
    for (const int step : steps) add_step(step);
    if (max == NO_END) return;
    // The room is kept even when `max` is 1 or less and no button goes into it.
    auto& place = make<Padding>();
    place.set_min_size({72, 56});
    if (max > 1)
        all_ = &place.make<PushButton>(
            "Все", [this, max] { pick(limit ? limit() : max); }, Vec2(72, 56), 18);
}

void AmountPicker::call_all(Phrase text) {
    if (all_) all_->set_text(std::move(text));
}

void AmountPicker::pick(std::int64_t value) {
    if (limit) value = std::min(value, limit());
    // Rounds down to whole batches below the limit: with a batch of 10 and a limit of 25, 17
    // becomes 10, but 30 becomes 25 and stays so. `least` is applied last and wins over both.
    if (!limit || value < limit()) value -= value % batch;
    field_->set_value(std::max(least, value));
    changed.emit();
}

}  // namespace kv
