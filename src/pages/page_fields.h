#pragma once

#include <string>
#include <string_view>

#include "engine/base/object.h"
#include "engine/base/ordered_map.h"
#include "engine/ui/control.h"

namespace kv {

// What a player fills in on a page, by the names that its author gave: text fields, text areas and
// lists of options.
class PageFields {
public:
    void add(const std::string& name, Control& field);  // takes the place of one with this name
    void clear() { fields_.clear(); }

    bool has(std::string_view name) const { return fields_.contains(name); }
    std::string value(std::string_view name) const;  // "" without such a field
    void set(std::string_view name, std::string_view text);
    void copy(const PageFields& other);  // values of fields that both have
    void join(const PageFields& other);  // fields that it lacks

    // With their values in the place of "$name"; of several names the longest counts.
    struct Filled {
        std::string text;
        bool any;  // such places
    };
    Filled fill(std::string_view text) const;

private:
    OrderedMap<std::string, Ref<Control>> fields_;
};

}  // namespace kv
