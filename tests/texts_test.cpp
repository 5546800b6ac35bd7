/*
 * Checks how texts for the player are found in the source code, and that the catalogues of
 * translations keep up with them. The first tests feed the search small pieces of code and look
 * through the headers for functions whose names it would mistake for those of the log. The others
 * read the catalogues from the source folder and compare them with what the search finds there:
 * English must be complete, each language must have the same entries as the code, and the values
 * in a translation must match those of its original.
 */
#include "texts/shown_texts.h"

#include <fmt/ranges.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>

#include "engine/base/regex.h"
#include "engine/files/config_file.h"
#include "support/test_folder.h"

namespace kv {
namespace {

std::string contents(const std::filesystem::path& path) {
    std::ifstream file(path);
    // A file that cannot be opened gives an empty string, not an error.
    return {std::istreambuf_iterator(file), {}};
}

std::vector<std::string> texts_in(std::string_view code) {
    std::vector<std::string> texts;
    for (const auto& found : shown_texts_in(code, "hud/bar.cpp")) texts.push_back(found.text);
    return texts;
}

TEST(ShownTexts, are_the_russian_strings_outside_of_the_log) {
    // In order: a quote as a character and a digit separator open no string; neighbouring literals
    // are joined and their escapes resolved; arguments of log calls are left out, nested ones too,
    // but a bare `error` is shown; a comment behind a line exempts that line, and one above a
    // statement exempts the whole statement; a raw string ends at its own delimiter, not at the
    // first `)"`.
    const std::pair<const char*, std::vector<std::string>> CASES[]{
        {R"(make<Label>("Закрыть"), "ok", '"', 10'000, "Да"; // "нет")", {"Закрыть", "Да"}},
        {"fill(\"Осталось %d\\n\"\n    \"из \\\"%d\\\"\", a, b)", {"Осталось %d\nиз \"%d\""}},
        {R"(device.note(name("а")), x("б"))", {"б"}},
        {R"(log::warn("а {}", error("б")); error("в"))", {"в"}},
        {"a(\"а\",\n  \"б\");  // untranslated\n/* \"в\" */ \"г\"", {"а", "г"}},
        {"f();\n// Untranslated: for the log.\nX a[]{\"а\",\n\"б\"};\nX b{\"в\"};", {"в"}},
        {"R\"x(<a href=\"b\">Вход</a>)\" )x\"", {"<a href=\"b\">Вход</a>)\" "}},
    };
    for (const auto& [code, texts] : CASES) EXPECT_EQ(texts_in(code), texts) << code;
    // Lines are counted from 1, and the leading line break puts the text on the second.
    EXPECT_EQ(shown_texts_in("\n\"а\"", "hud/bar.cpp").front().place, "hud/bar.cpp:2");
}

// The texts of a window would be taken for those of the log, and never be translated.
TEST(ShownTexts, are_not_shown_by_functions_that_are_called_like_those_of_the_log) {
    // Matches where `Phrase` is the type of the first parameter. The `\b` in front lets longer
    // names that merely end in `note` pass.
    static const Regex SHOWS("\\b(note|note_cost|mark_event)\\((const )?Phrase\\b");
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(source_folder() / "src")) {
        // Other files count as empty, which the pattern never matches.
        const std::string code = entry.path().extension() == ".h" ? contents(entry.path()) : "";
        EXPECT_FALSE(SHOWS.matches(code)) << entry.path();
    }
}

// Where values go, as "%d".
std::vector<std::string> verbs(std::string text) {
    // "%d of %.1f%%" gives "%d", "%.1f" and "%%"; a percent sign before a space is no value.
    static const Regex VERB("%[-+0-9.]*[a-zA-Z%]");
    std::vector<std::string> found;
    for (auto hit = VERB.find(text); !hit.empty(); hit = VERB.find(text)) {
        found.push_back(hit[0]);
        // Cuts the text behind the hit; otherwise the same one would be found for ever.
        text = text.substr(text.find(hit[0]) + hit[0].size());
    }
    return found;
}

ConfigFile catalogue(std::string_view language) {
    Files files({.user = source_folder() / "content", .app = source_folder() / "content"});
    ConfigFile texts;
    const auto loaded = texts.load(files, fmt::format("app:/texts/{}.cfg", language));
    // An ASSERT would not compile here, as it returns without a value.
    EXPECT_EQ(loaded, ConfigFile::Loaded::ok) << language;
    return texts;
}

// What a player can see is in English, too. To add the missing texts: `build/dev/texts`.
TEST(Catalogues, know_every_text_that_the_code_shows) {
    const ConfigFile file = catalogue("en");
    OrderedMap<std::string, std::string> english;
    for (const auto& [folder, texts] : file.sections())
        for (const auto& [text, translation] : texts) {
            // The sections are poured into one map, so a text may stand in one of them only, once.
            EXPECT_FALSE(english.contains(text)) << "Stands there twice: " << text;
            english.set(text, translation.text());
        }
    static const Regex CYRILLIC("\\p{Cyrillic}");
    for (const auto& [text, folder, place] : shown_texts(source_folder())) {
        const std::string translation = english[text];
        EXPECT_NE(translation, "") << place << ": no English for " << text;
        // Cyrillic letters in the English show that the original was copied and not translated.
        EXPECT_FALSE(CYRILLIC.matches(translation)) << translation;
    }
}

// Else run `build/dev/texts`.
TEST(Catalogues, are_as_the_tool_leaves_them) {
    // Sets, because `set_difference` needs both sides sorted. With a and b shown, and b and c
    // entered, a is missing and c is idle.
    std::set<std::string> shown;
    for (const ShownText& text : shown_texts(source_folder())) shown.insert(text.text);
    for (const char* language : {"en", "es", "pt", "uk"}) {
        const ConfigFile file = catalogue(language);
        std::set<std::string> entered;
        for (const auto& [folder, texts] : file.sections())
            for (const auto& [text, translation] : texts) entered.insert(text);
        std::vector<std::string> missing, idle;
        std::ranges::set_difference(shown, entered, std::back_inserter(missing));
        std::ranges::set_difference(entered, shown, std::back_inserter(idle));
        EXPECT_TRUE(missing.empty())
            << language << " lacks " << fmt::format("{}", fmt::join(missing, "; "));
        EXPECT_TRUE(idle.empty()) << language << " has, but nobody shows "
                                  << fmt::format("{}", fmt::join(idle, "; "));
        const auto path = source_folder() / "content/texts" / (std::string(language) + ".cfg");
        // Compared inside EXPECT_TRUE, so that a failure does not print two whole catalogues.
        EXPECT_TRUE(contents(path) == file.text()) << path << " is written differently";
    }
}

TEST(Catalogues, have_room_for_the_same_values_in_each_language) {
    for (const char* language : {"en", "es", "pt", "uk"}) {
        const ConfigFile file = catalogue(language);
        for (const auto& [folder, texts] : file.sections())
            for (const auto& [text, translation] : texts) {
                const std::string shown = translation.text();
                // The order counts as well: "%s: %d" does not fit "%d: %s". A translation that is
                // still empty passes here.
                EXPECT_TRUE(shown.empty() || verbs(shown) == verbs(text)) << text;
            }
    }
}

}  // namespace
}  // namespace kv
