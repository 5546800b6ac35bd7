#pragma once

#include <functional>
#include <initializer_list>

#include "engine/ui/button.h"
#include "kit/number_field.h"

namespace kv {

// [-] [number] [+] [All]. Pickers stand exactly below each other, with a last button or without.
class AmountPicker : public Row {
public:
    static constexpr std::int64_t NO_END = INT64_MAX;  // but of what messages can tell
    // `steps`: of the buttons on each side, from the field outwards.
    explicit AmountPicker(std::int64_t value = 0, std::int64_t max = NO_END,
                          std::initializer_list<int> steps = {1});

    Signal<> changed;  // by the player
    // How far the buttons go, where that is less than what may be typed.
    std::int64_t least = 0;
    std::function<std::int64_t()> limit;
    std::int64_t batch = 1;  // that they keep whole, except at the limit

    std::int64_t value() const { return field_->value(); }
    void set_value(std::int64_t value) { field_->set_value(value); }
    void pick(std::int64_t value);  // as a button does
    NumberField& field() const { return *field_; }
    void call_all(Phrase text);  // the last button, if there is one

private:
    NumberField* field_;
    Button* all_ = nullptr;  // null: there is no end, or only one
};

}  // namespace kv
