#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/value.h"

namespace kv {

// What a control says. The program's own texts are said anew when the language changes, with the
// same values; names, and whatever players and servers have written, stay as they are:
//
//     total.set_text("Итого: %s", group_digits(sum));
//     name.set_text(as_is(target.name));
class Phrase {
public:
    Phrase() = default;
    Phrase(std::string text) : text_(std::move(text)) {}
    Phrase(std::string_view text) : text_(text) {}
    Phrase(const char* text) : text_(text) {}
    template <class... A>
    requires(sizeof...(A) > 0) Phrase(std::string pattern, const A&... values)
        : text_(std::move(pattern)), values_{Value(values)...} {}

    const std::string& text() const { return text_; }  // the pattern, where it has values
    bool empty() const { return text_.empty(); }
    std::string say(const std::function<std::string(const std::string&)>& translate) const;

    friend Phrase as_is(std::string text);
    friend bool operator==(const Phrase&, const Phrase&) = default;

private:
    std::string text_;
    std::vector<Value> values_;
    bool as_is_ = false;
};

Phrase as_is(std::string text);

}  // namespace kv
