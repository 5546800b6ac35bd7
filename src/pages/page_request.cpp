/*
 * Reads the action of a link or button: request_of() takes its leading words off one by one, and
 * what is left is the value of the request. Without a known word in front, the whole action counts
 * as a bypass. Addresses of websites go through a check of their own in safe_url().
 */
#include "pages/page_request.h"

#include <algorithm>

#include "engine/base/text.h"

namespace kv {
namespace {

// Takes a word off the text, in any letter case, with the blanks around it.
bool take(std::string& text, std::string_view word) {
    // The word has to be given in lower case, as only the text is lowered.
    if (text::lower(text.substr(0, word.size())) != word) return false;
    text = text::trim(text.substr(word.size()));
    return true;
}

}  // namespace

PageRequest request_of(std::string_view action) {
    using Kind = PageRequest::Kind;
    std::string value = text::trim(action);
    if (take(value, "bypass")) {
        take(value, "-h");
        // The braces evaluate from left to right, so the value is copied after the word has been
        // taken off it.
        return {take(value, "user_url ") ? Kind::url : Kind::bypass, value};
    }
    if (take(value, "link")) return {Kind::link, value};
    if (take(value, "url")) return {Kind::url, value};
    return {Kind::bypass, value};
}

bool is_farm_action(std::string_view action) {
    auto [kind, value] = request_of(action);
    take(value, "-h");  // which may stand without "bypass", too
    // "user_mfarm?x=1" and "user_mfarm 5" count, but not "user_mfarms".
    const std::string word = value.substr(0, value.find_first_of(" \t?"));
    return kind == PageRequest::Kind::bypass && text::lower(word) == "user_mfarm";
}

std::string safe_url(std::string_view url) {
    constexpr std::size_t LONGEST = 2048;
    const std::string address = text::trim(url);
    const auto is_sound = [](char c) {
        return static_cast<unsigned char>(c) > ' ' && c != 127 &&
               std::string_view("\"<>\\").find(c) == std::string_view::npos;
    };
    const std::string start = text::lower(address.substr(0, 8));
    const bool secure = start == "https://";
    // Something has to follow the scheme, which takes 8 characters or, below, 7.
    const bool known = (secure && address.size() > 8) || (!secure && start.starts_with("http://"));
    const bool short_enough = text::length(address) <= LONGEST;
    return known && address.size() > 7 && short_enough && std::ranges::all_of(address, is_sound)
               ? address
               : "";
}

}  // namespace kv
