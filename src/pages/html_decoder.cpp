/*
 * Puts names and signs in the place of references, and drops placeholders that were left unfilled.
 * text() first joins blanks into one space, value() leaves them, and both go on to decoded().
 * Names once looked up are kept in known_, while room_ shrinks as they are put in, so a result
 * also depends on what the same decoder has handled before.
 */
#include "pages/html_decoder.h"

#include "engine/base/fill.h"
#include "engine/base/numbers.h"
#include "engine/base/regex.h"
#include "engine/base/text.h"

namespace kv {
namespace {

constexpr std::size_t MOST_NAMES = 1000;  // of a page; reading a record takes its time
constexpr std::string_view NO_BREAK_SPACE = "\u00A0";
constexpr int APOSTROPHE = 39;  // no item: it waits for the other signs

std::string sign(int code) {
    // Zero, surrogates and codes above 0x10FFFF become U+FFFD.
    const bool valid = code > 0 && code <= 0x10FFFF && (code < 0xD800 || code >= 0xE000);
    std::string sign;
    text::append(sign, valid ? static_cast<char32_t>(code) : 0xFFFD);
    return sign;
}

}  // namespace

std::string HtmlDecoder::text(std::string_view run) {
    std::string text;
    for (const char c : run) {
        const bool blank = c == ' ' || c == '\r' || c == '\n' || c == '\t';
        if (!blank || !text.ends_with(' ')) text += blank ? ' ' : c;
    }
    return decoded(std::move(text), NO_BREAK_SPACE);
}

std::string HtmlDecoder::value(std::string_view raw) { return decoded(std::string(raw), " "); }

// Each step works on what the one before it has made.
std::string HtmlDecoder::decoded(std::string text, std::string_view blank) {
    static const struct {
        Kind kind;
        Regex reference;
    } REFERENCES[]{{Kind::system_string, Regex("&\\$([0-9]+);")},
                   {Kind::item, Regex("&#([0-9]+);")},
                   {Kind::person, Regex("&@([0-9]+);")}};
    static const Regex UNFILLED("%[A-Za-z][A-Za-z0-9_]*%");  // the server's own placeholders
    const std::pair<std::string_view, std::string_view> SIGNS[]{{"&lt;", "<"},    {"&gt;", ">"},
                                                                {"&quot;", "\""}, {"&nbsp;", blank},
                                                                {"&#39;", "'"},   {"&amp;", "&"}};

    const bool refers = text.find('&') != text.npos;
    if (refers) {
        // So "&amp;$57;" counts as the reference "&$57;".
        text = text::replace(text, "&amp;$", "&$");
        // System strings come first: an item or person reference inside one is still resolved, but
        // not the reverse.
        for (const auto& [kind, reference] : REFERENCES)
            text = reference.replace(
                text, [&](const Regex::Groups& found) { return name(kind, found[1]); });
    }
    if (text.find('%') != text.npos) text = UNFILLED.replace(text, "");
    // "&amp;" is the last of them, so "&amp;lt;" ends as the text "&lt;" and not as "<".
    if (refers)
        for (const auto& [reference, sign] : SIGNS) text = text::replace(text, reference, sign);
    return text;
}

std::string HtmlDecoder::name(Kind kind, std::string_view number) {
    const int id = saturated<int>(leading_int(number));
    if (kind == Kind::item && id == APOSTROPHE) return "&#39;";
    auto known = known_.find({kind, id});
    if (known == known_.end()) {
        // A full table still serves the names it has; only new ones give nothing.
        if (known_.size() == MOST_NAMES) return "";
        known = known_.emplace(std::pair(kind, id), look_up(kind, id)).first;
    }
    // Repeats cost room too, as each puts its bytes in anew. A name too long for the rest is
    // dropped whole, and a shorter one after it may still fit.
    if (known->second.size() > room_) return "";
    room_ -= known->second.size();
    return known->second;
}

std::string HtmlDecoder::look_up(Kind kind, int id) const {
    const auto& source = kind == Kind::system_string ? names_.system_string
                         : kind == Kind::item        ? names_.item
                                                     : names_.person;
    std::string name = source ? source(id) : "";
    if (!name.empty() || kind == Kind::system_string) return name;
    // Where no item 65 is known, "&#65;" gives the sign "A"; an unknown person 57 gives "NPC #57".
    return kind == Kind::item ? sign(id) : fill("NPC #%d", id);
}

}  // namespace kv
