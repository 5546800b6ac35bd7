#pragma once

#include "engine/ui/text_field.h"

namespace kv {

// A field for an amount, from 0 on. Holds no other text, shows all digits of it, and opens the
// keypad on phones.
class NumberField : public TextField {
public:
    static constexpr std::int64_t MAX = 2'147'483'647;  // what most messages can tell
    explicit NumberField(std::int64_t value = 0, std::int64_t max = MAX);

    std::int64_t value() const;  // of an empty field: 0
    void set_value(std::int64_t value);
    void set_max(std::int64_t max);

    void ready() override;

protected:
    void type(std::string_view text) override;  // "12 500" is one number
    void text_changed() override;

private:
    void fit();

    std::int64_t max_;
    float usual_size_ = 0;  // of its letters; 0: it shows nowhere yet
};

}  // namespace kv
