#pragma once

#include "engine/ui/label.h"
#include "engine/ui/text_field.h"
#include "kit/palette.h"
#include "kit/widgets.h"

namespace kv {

// A price with thousands: "1.5кк". Below it stands what was understood.
class PriceField : public Column {
public:
    explicit PriceField(std::int64_t most);

    std::int64_t value() const;  // 0: nothing typed; -1: no price, or too high
    void set_value(std::int64_t price);
    const std::string& text() const { return field_.text(); }
    void set_text(const std::string& text);
    Signal<> changed;

    void ready() override;

private:
    void multiply(std::int64_t by);
    void read();

    const std::int64_t most_;
    Row& row_;
    TextField& field_;
    Label& echo_;
};

}  // namespace kv
