#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace re2 {
class RE2;
}

namespace kv {

// A compiled regular expression, kept as a static constant; any thread. No look-around. \b \w \d
// know ASCII only: for words in any script write [\pL\pN_].
class Regex {
public:
    using Groups = std::vector<std::string>;  // 0 is the whole hit

    explicit Regex(std::string_view pattern);
    ~Regex();

    bool matches(std::string_view text) const;  // anywhere, unless the pattern says ^ and $
    Groups find(std::string_view text) const;   // the first hit; empty when there is none
    std::string replace(std::string_view text, std::string_view by) const;  // every hit, literally
    std::string replace(std::string_view text,
                        const std::function<std::string(const Groups&)>& by) const;

private:
    const std::unique_ptr<const re2::RE2> compiled_;
};

}  // namespace kv
