#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/value.h"

namespace kv {

class Platform;

// What the player may choose: what counts until he does, and what there is instead. Pages of the
// settings window, presets and readers take it from here.
struct Setting {
    struct Option {
        std::string text;
        Value value;
    };
    struct Range {  // of a slider
        int least = 0, most = 0, step = 1;
    };

    std::string_view key;
    Value usual;                    // on this device
    std::vector<Option> options{};  // ON_OFF by default where it is a flag
    Range range{};

    // Whether it can stand in place of the usual value; not so, perhaps, after an edit by hand.
    bool allows(const Value& value) const;
};

inline const std::vector<Setting::Option> ON_OFF{{"Вкл", true}, {"Выкл", false}};

std::vector<Setting> settings_of(const Platform& platform);

}  // namespace kv
