/*
 * Collects the Russian texts that the program shows, each with a folder and the place it comes
 * from. Scanner goes once through a C++ source, joins neighbouring strings and keeps those with
 * Cyrillic letters, unless they stand in a log call or are marked as untranslated. shown_texts
 * runs it over the sources under src and then adds the texts of two JSON files from the content
 * folder.
 */
#include "texts/shown_texts.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <fstream>
#include <iterator>
#include <set>

#include "engine/base/json.h"
#include "engine/base/regex.h"

namespace kv {
namespace {

namespace fs = std::filesystem;

// Matched against the start of paths relative to src.
constexpr auto NOT_FOR_PLAYERS = "selftest/";
// Compared with whole words as take_word reads them. Colons belong to a word, so a longer
// qualification such as kv::log::warn would not match.
constexpr std::array LOG_CALLS{"fmt::format", "log::print", "log::warn", "log::error",
                               "mark_event",  "note",       "note_cost"};

constexpr auto MESSAGES = "content/bundle/korvane_messages.txt";
constexpr auto PLACES = "content/bundle/zone_names.txt";

// A file that cannot be opened gives an empty string.
std::string contents(const fs::path& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator(file), {}};
}

// The cast matters for bytes of Cyrillic letters, which may be negative as char, and that is
// undefined for the functions of cctype.
bool is_digit(char c) { return std::isdigit(static_cast<unsigned char>(c)); }
bool is_word(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == ':'; }

// Reads just so much of C++ as it takes to tell strings from the rest.
class Scanner {
public:
    // Only a view of the code is kept, so the code has to outlive the scanner.
    Scanner(std::string_view code, std::string path) : rest_(code), path_(std::move(path)) {}

    // Hands over the collected texts, so it is good for one call.
    std::vector<ShownText> run() {
        while (!rest_.empty()) step();
        end_text();
        return std::move(found_);
    }

private:
    // Takes one token. Spaces and comments return early and leave a gathered text open, which lets
    // strings on successive lines join.
    void step() {
        const char sign = rest_.front();
        if (std::isspace(static_cast<unsigned char>(sign))) return skip(1);
        if (rest_.starts_with("//")) return take_comment(take_until("\n"));
        if (rest_.starts_with("/*")) return take_comment(take_until("*/"));
        if (rest_.starts_with("R\"")) return take_raw_string();
        if (sign == '"') return take_string();

        // Has to come before the brackets and the semicolon are counted: the last text in a log
        // call or an untranslated statement is still judged by the state it stood in.
        end_text();
        code_line_ = line_;
        if (is_word(sign)) return take_word();
        if (sign == '\'') return take_character();
        // Once inside a log call, each further bracket counts too, so in note(f(x), "...") the
        // depth goes 1, 2, 1 and the string is still left out.
        if (sign == '(' && (log_depth_ > 0 || std::ranges::count(LOG_CALLS, word_))) ++log_depth_;
        if (sign == ')' && log_depth_ > 0) --log_depth_;
        if (sign == ';') untranslated_ = false;
        word_ = {};
        skip(1);
    }

    // Everything is consumed through here, which keeps line_ right.
    std::string_view take(std::size_t count) {
        const auto taken = rest_.substr(0, count);
        line_ += std::ranges::count(taken, '\n');
        rest_.remove_prefix(taken.size());
        return taken;
    }
    // Takes the end mark as well, or all that is left if there is none.
    std::string_view take_until(std::string_view end) {
        const auto at = rest_.find(end);
        return take(at == rest_.npos ? at : at + end.size());
    }
    void skip(std::size_t count) { take(count); }

    void take_character() {
        // Skips an escaped character together with its backslash, so that the quote in '\'' is not
        // taken for the closing one.
        skip(rest_.starts_with("'\\") ? 3 : 1);
        take_until("'");
    }
    void take_word() {
        const bool number = is_digit(rest_.front());  // its digits may be grouped, as in 10'000
        const auto end = std::ranges::find_if_not(
            rest_, [&](char c) { return is_word(c) || (number && c == '\''); });
        word_ = take(static_cast<std::size_t>(end - rest_.begin()));
    }
    void take_comment(std::string_view comment) {
        // The first letter is left out to match it in either case.
        if (comment.find("ntranslated") == comment.npos) return;
        end_text();
        // The comment has been consumed by now, so its line breaks are taken off again to get the
        // line it began on.
        const auto line = line_ - std::ranges::count(comment, '\n');
        // On a line of its own the mark holds up to the next semicolon. Behind code it only drops
        // the texts of that line, which is why the open text was finished first.
        if (line != code_line_) untranslated_ = true;
        std::erase_if(found_, [&](const auto& text) { return text.place == place(line); });
    }

    // Neighbouring strings are one text. It is kept with its escapes, which are those of JSON.
    void take_string() {
        // An escape is stepped over as a pair: in "a\"b" end goes 1, 2, 4, 5, and the four
        // characters between the outer quotes are kept.
        std::size_t end = 1;
        while (end < rest_.size() && rest_[end] != '"') end += rest_[end] == '\\' ? 2 : 1;
        text_ += take(end + 1).substr(1, end - 1);
        text_line_ = line_;
    }
    void take_raw_string() {
        skip(2);
        const auto start = take_until("(");
        // An opening of R"svg( has to be closed by )svg".
        const auto end = ")" + std::string(start.substr(0, start.size() - 1)) + "\"";
        auto text = take_until(end);
        text.remove_suffix(end.size());
        // Escaped like an ordinary string, with the added quotes cut off, so that both kinds can
        // be joined and parsed alike.
        const auto escaped = to_text(text, Notation::json);
        text_ += escaped.substr(1, escaped.size() - 2);
        text_line_ = line_;
    }
    void end_text() {
        static const Regex CYRILLIC("\\p{Cyrillic}");
        if (log_depth_ == 0 && !untranslated_ && CYRILLIC.matches(text_)) {
            const auto where = place(text_line_);
            // Parsing turns the escapes into the characters they stand for. The folder is the
            // first part of the path: ui for ui/menu.cpp.
            found_.push_back({parse_json('"' + text_ + '"', where).text(),
                              path_.substr(0, path_.find('/')), where});
        }
        text_.clear();
    }
    std::string place(std::ptrdiff_t line) const { return path_ + ":" + std::to_string(line); }

    std::string_view rest_;
    std::string path_;
    std::ptrdiff_t line_ = 1;
    std::string_view word_;         // just before
    int log_depth_ = 0;             // of brackets since the name of a log call
    std::ptrdiff_t code_line_ = 0;  // with anything but comments
    bool untranslated_ = false;     // up to the end of the statement
    std::string text_;
    std::ptrdiff_t text_line_ = 0;
    std::vector<ShownText> found_;
};

}  // namespace

std::vector<ShownText> shown_texts_in(std::string_view code, const std::string& path) {
    return Scanner(code, path).run();
}

std::vector<ShownText> shown_texts(const fs::path& project) {
    const fs::path sources = project / "src";
    // Sorted, because a directory is walked in no specified order and the result should not depend
    // on it.
    std::set<std::string> paths;
    for (const auto& entry : fs::recursive_directory_iterator(sources))
        if (entry.path().extension() == ".cpp" || entry.path().extension() == ".h")
            paths.insert(fs::relative(entry.path(), sources));
    std::vector<ShownText> all;
    for (const std::string& path : paths) {
        if (path.starts_with(NOT_FOR_PLAYERS)) continue;
        std::ranges::move(shown_texts_in(contents(sources / path), path), std::back_inserter(all));
    }
    const Value messages = parse_json(contents(project / MESSAGES), MESSAGES);
    // The text is the first element of each message, and its id takes the place of a line number.
    for (const auto& [id, message] : messages.map())
        all.push_back({message[0].text(), "messages", MESSAGES + (":" + id)});
    const Value places = parse_json(contents(project / PLACES), PLACES);
    for (const char* table : {"names", "map_bounds"})
        for (const auto& [square, areas] : places[table].map())
            for (const Value& area : areas.list())  // its name comes last
                all.push_back({area.list().back().text(), "messages", PLACES + (":" + square)});
    return all;
}

}  // namespace kv
