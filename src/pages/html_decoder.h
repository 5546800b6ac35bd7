#pragma once

#include <map>
#include <string>
#include <string_view>

#include "pages/html_parser.h"

namespace kv {

// Puts what references stand for in their place. One for each page: what all of them bring in has a
// limit.
class HtmlDecoder {
public:
    explicit HtmlDecoder(const HtmlNames& names) : names_(names) {}

    std::string text(std::string_view run);   // between tags
    std::string value(std::string_view raw);  // of an attribute

private:
    enum class Kind : char { system_string = '$', item = '#', person = '@' };

    std::string decoded(std::string text, std::string_view blank);
    std::string name(Kind kind, std::string_view number);
    std::string look_up(Kind kind, int id) const;

    const HtmlNames& names_;
    std::map<std::pair<Kind, int>, std::string> known_;
    std::size_t room_ = MAX_HTML;  // bytes that names may still bring in
};

}  // namespace kv
