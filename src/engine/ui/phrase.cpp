/*
 * Makes the text to show: the pattern is translated unless it is marked as is, then filled with
 * the values. Without values it is returned unfilled, placeholders included.
 */
#include "engine/ui/phrase.h"

#include "engine/base/fill.h"

namespace kv {

Phrase as_is(std::string text) {
    Phrase phrase(std::move(text));
    phrase.as_is_ = true;
    return phrase;
}

std::string Phrase::say(const std::function<std::string(const std::string&)>& translate) const {
    const std::string pattern = as_is_ ? text_ : translate(text_);
    if (values_.empty()) return pattern;
    return fill_from(pattern, std::vector<FillArgument>(values_.begin(), values_.end()));
}

}  // namespace kv
