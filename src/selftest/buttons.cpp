/*
 * Finds a button by its words: find_button lowers the word once, and find_lower walks the tree
 * depth first, asking is_meant about each button.
 */
#include "selftest/buttons.h"

#include "engine/base/text.h"
#include "engine/ui/button.h"
#include "engine/ui/label.h"

namespace kv {

std::string caption_of(Button& button) {
    // Its own text goes first, then the first label below it, even an empty one, and the tooltip
    // only if there is no label.
    if (!button.shown_text().empty()) return button.shown_text();
    auto* label = button.find_below<Label>();
    return label ? label->shown_text() : button.tooltip();
}

namespace {

bool is_meant(Button& button, const std::string& word) {
    // Hidden and disabled buttons do not count towards the number.
    if (!button.shown() || button.disabled()) return false;
    const std::string text = text::lower(caption_of(button));
    return word.starts_with('=') ? text == word.substr(1) : text.find(word) != std::string::npos;
}

Button* find_lower(const Node& below, const std::string& word, int& number) {
    for (const auto& child : below.children()) {
        auto* button = dynamic_cast<Button*>(child.get());
        // Counts down only on a match, and the count is shared by the whole walk: 2 becomes 1 at
        // the first match and 0 at the second, which is returned. Below 1 it finds nothing.
        if (button && is_meant(*button, word) && --number == 0) return button;
        if (auto* found = find_lower(*child, word, number)) return found;
    }
    return nullptr;
}

}  // namespace

Button* find_button(const Node& below, const std::string& word, int number) {
    return find_lower(below, text::lower(word), number);
}

}  // namespace kv
