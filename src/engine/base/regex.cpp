/*
 * Runs searches through RE2. find and replace share one helper that returns views into the text;
 * find copies them into strings, and replace goes from hit to hit while it builds a new text.
 */
#include "engine/base/regex.h"

#include <re2/re2.h>

#include <cassert>

namespace kv {
namespace {

// The first hit from `start` on, as views of the text; empty when there is none.
std::vector<re2::StringPiece> hit(const re2::RE2& pattern, std::string_view text,
                                  std::size_t start) {
    // A group that took no part in the hit stays in the list as an empty view, so the group
    // numbers hold.
    std::vector<re2::StringPiece> groups(1 + pattern.NumberOfCapturingGroups());
    // Gets the whole text and a start, not a shortened text, so \b still sees the character before
    // the start and ^ does not match anew there.
    const bool found = pattern.Match({text.data(), text.size()}, start, text.size(),
                                     re2::RE2::UNANCHORED, groups.data(), groups.size());
    if (!found) groups.clear();
    return groups;
}

}  // namespace

Regex::Regex(std::string_view pattern)
    : compiled_(std::make_unique<re2::RE2>(re2::StringPiece(pattern.data(), pattern.size()))) {
    assert(compiled_->ok());
}

// Defined here because the header only declares RE2, and deleting it needs the full type.
Regex::~Regex() = default;

bool Regex::matches(std::string_view text) const {
    return re2::RE2::PartialMatch({text.data(), text.size()}, *compiled_);
}

Regex::Groups Regex::find(std::string_view text) const {
    const auto groups = hit(*compiled_, text, 0);
    return {groups.begin(), groups.end()};
}

std::string Regex::replace(std::string_view text, std::string_view by) const {
    return replace(text, [&](const Groups&) { return std::string(by); });
}

std::string Regex::replace(std::string_view text,
                           const std::function<std::string(const Groups&)>& by) const {
    std::string result;
    std::size_t done = 0;
    for (;;) {
        const auto groups = hit(*compiled_, text, done);
        if (groups.empty() || groups[0].empty()) break;  // an empty hit would repeat for ever
        // With \d+ and "#", "a1b22" gives "a" and "#", goes on at 2, then gives "b" and "#".
        // Replacements are not searched again.
        const std::size_t start = groups[0].data() - text.data();
        result += text.substr(done, start - done);
        result += by({groups.begin(), groups.end()});
        done = start + groups[0].size();
    }
    result += text.substr(done);
    return result;
}

}  // namespace kv
