#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace kv {

// A text that players may see.
struct ShownText {
    std::string text;
    std::string folder;  // of the feature
    std::string place;   // "login/form.cpp:31"
};

// Every string of the sources with a Cyrillic letter, but for
// - what goes to the log and to the device report: inside fmt::format(...), log::...(...),
//   note(...) and a few others,
// - lines that end with the comment "untranslated", and statements below such a comment,
// - sources that no player gets to see;
// and what the product's own messages say.
std::vector<ShownText> shown_texts(const std::filesystem::path& project);

std::vector<ShownText> shown_texts_in(std::string_view code, const std::string& path);

}  // namespace kv
