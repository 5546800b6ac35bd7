/*
 * Keeps the controls of a page by name and reads or changes what they hold through a cast to the
 * kind that they are. Text entries give and take text; lists of options give the text of their
 * choice, but are changed only by copy(). fill() puts such values into a command, and relies on
 * the limit that add() sets to names.
 */
#include "pages/page_fields.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/ui/option_list.h"
#include "engine/ui/text_entry.h"

namespace kv {
namespace {

constexpr std::size_t LONGEST = 65536;  // bytes; no packet holds more
constexpr std::size_t LONGEST_NAME = 64;

template <class T>
T* as(const Ref<Control>& field) {
    return dynamic_cast<T*>(field.get());
}

std::string value_of(const Ref<Control>& field) {
    if (const auto* entry = as<TextEntry>(field)) return entry->text();
    const auto* options = as<OptionList>(field);
    return options ? options->selected_text() : "";
}

}  // namespace

void PageFields::add(const std::string& name, Control& field) {
    // fill() tries no name longer than this, so a longer one could never be found there.
    if (!name.empty() && name.size() <= LONGEST_NAME) fields_.set(name, field);
}

std::string PageFields::value(std::string_view name) const {
    const auto* field = fields_.find(name);
    return field ? value_of(*field) : "";
}

void PageFields::set(std::string_view name, std::string_view text) {
    const auto* field = fields_.find(name);
    if (auto* entry = field ? as<TextEntry>(*field) : nullptr) entry->set_text(text);
}

void PageFields::copy(const PageFields& other) {
    for (const auto& [name, field] : other.fields_) {
        set(name, value_of(field));
        const auto* own = fields_.find(name);
        auto* options = own ? as<OptionList>(*own) : nullptr;
        if (const auto* chosen = as<OptionList>(field); chosen && options)
            options->select(chosen->selected());
    }
}

void PageFields::join(const PageFields& other) {
    for (const auto& [name, field] : other.fields_)
        if (!has(name)) fields_.set(name, field);
}

PageFields::Filled PageFields::fill(std::string_view text) const {
    Filled filled{.text = "", .any = false};
    while (!text.empty() && filled.text.size() < LONGEST) {
        const std::size_t place = text.find('$');
        filled.text += text.substr(0, place);
        if (place == text.npos) break;
        text.remove_prefix(place + 1);
        // Tries the longest name first and shortens it byte by byte: with fields "a" and "ab",
        // "$abc" becomes the value of "ab" and then "c". Where no name fits, the "$" stays and the
        // text goes on right behind it. Values go straight to the result, so a "$" within them
        // isn't replaced.
        std::size_t length = std::min(LONGEST_NAME, text.size());
        while (length > 0 && !has(text.substr(0, length))) --length;
        filled.text += length > 0 ? text::trim(value(text.substr(0, length))) : "$";
        filled.any |= length > 0;
        text.remove_prefix(length);
    }
    return filled;
}

}  // namespace kv
