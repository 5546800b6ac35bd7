/*
 * Keeps settings as named sections of keys and values, and turns them into text and back. A Reader
 * walks through the text once and take_next() puts each entry into the section whose header came
 * last. If the whole text does not parse, it is read again line by line to keep what is intact. A
 * later save does not simply overwrite the file: it compares two snapshots of the sections and
 * applies only the differences to what is stored by then.
 */
#include "engine/files/config_file.h"

#include <algorithm>
#include <charconv>

#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"

namespace kv {
namespace {

constexpr std::size_t LARGEST = 16 << 20;  // bytes of a file
// value() calls itself for what is nested, so without a limit a file of many brackets could use up
// the stack.
constexpr int DEEPEST = 100;               // lists and maps within each other

// Letters of any script, digits and a few signs stand without quotes.
bool is_plain(char c) {
    // The bit 0x20 turns capitals into small letters. Bytes with the top bit set belong to letters
    // beyond ASCII in UTF-8 and are let through below.
    const bool letter = (c | 0x20) >= 'a' && (c | 0x20) <= 'z';
    const bool digit = c >= '0' && c <= '9';
    return letter || digit || (c & 0x80) ||
           std::string_view("_-./#").find(c) != std::string_view::npos;
}

std::string written_name(const std::string& name) {
    const bool plain = !name.empty() && std::ranges::all_of(name, is_plain);
    return plain ? name : to_text(name, Notation::config);
}

// Turns bad at the first fault and then reads nothing more.
class Reader {
public:
    // Keeps only a view: the text must outlive the reader.
    explicit Reader(std::string_view text) : rest_(text) {}

    bool good() const { return good_; }
    // False at the end as well as after a fault, so loops end either way and the caller has to ask
    // good() which it was.
    bool more() {
        skip_blanks();
        return good_ && !rest_.empty();
    }

    bool take(char sign) {
        const bool found = more() && rest_.front() == sign;
        if (found) skip(1);
        return found;
    }
    // A fault cannot be undone here, since take() finds nothing once good_ is false.
    void expect(char sign) { good_ = take(sign); }

    std::string name() { return take('"') ? quoted() : std::string(word()); }

    Value value(int depth = 0) {
        // From here on take() fails, so no deeper list or map is entered and the ones around it
        // end their loops.
        if (depth > DEEPEST) good_ = false;
        if (take('"')) return quoted();
        if (take('[')) return list(depth + 1);
        if (take('{')) return map(depth + 1);
        const std::string_view plain = word();
        if (plain == "null") return {};
        if (plain == "true") return true;
        if (plain == "false") return false;
        if (plain == "point") return point();
        // Whole numbers are tried first, so that 5 stays an integer while 5.5 becomes a real. A
        // word that is neither is a fault.
        if (const auto whole = strict_int(plain)) return *whole;
        return real(plain);
    }

private:
    void skip(std::size_t count) { rest_.remove_prefix(count); }
    void skip_blanks() {
        while (!rest_.empty() && static_cast<unsigned char>(rest_.front()) <= ' ') skip(1);
    }

    std::string_view word() {
        skip_blanks();
        // The plus sign is allowed for numbers such as 1e+20, though is_plain() leaves it out and
        // names that contain it are written in quotes.
        const auto end =
            std::ranges::find_if_not(rest_, [](char c) { return is_plain(c) || c == '+'; });
        const std::string_view result(rest_.begin(), end);
        skip(result.size());
        if (result.empty()) good_ = false;
        return result;
    }

    double real(std::string_view plain) {
        const auto number = strict_real(plain);
        if (!number) good_ = false;
        return number.value_or(0);
    }

    Vec2 point() {
        expect('(');
        const double x = real(word());
        expect(',');
        const double y = real(word());
        expect(')');
        return {x, y};
    }

    Value::List list(int depth) {
        Value::List items;
        while (good_ && !take(']')) {
            // A comma must be followed by another item: in "[1,]" value() meets the bracket, finds
            // no word and turns the reader bad.
            if (!items.empty()) expect(',');
            items.push_back(value(depth));
        }
        return items;
    }

    Value::Map map(int depth) {
        Value::Map entries;
        while (good_ && !take('}')) {
            if (!entries.empty()) expect(',');
            const std::string key = name();
            expect(':');
            entries.set(key, value(depth));
        }
        return entries;
    }

    std::string quoted() {
        std::string result;
        // The opening quote is already taken. Each turn copies the text up to the next quote or
        // backslash; leaving the loop without a closing quote is a fault.
        for (std::size_t end; (end = rest_.find_first_of("\"\\")) != std::string_view::npos;) {
            result += rest_.substr(0, end);
            const bool done = rest_[end] == '"';
            skip(end + 1);
            if (done) return result;
            take_escaped(result);
        }
        good_ = false;
        return {};
    }

    void take_escaped(std::string& result) {
        // Nothing follows the backslash; the loop in quoted() then finds no closing quote and
        // reports the fault.
        if (rest_.empty()) return;
        const char sign = rest_.front();
        skip(1);
        if (sign == 'u') {
            // Stays the replacement character when no hexadecimal digit follows, as from_chars
            // leaves it untouched then.
            unsigned code = 0xFFFD;
            const std::string_view digits = rest_.substr(0, 4);
            std::from_chars(digits.data(), digits.data() + digits.size(), code, 16);
            skip(digits.size());
            text::append(result, code);
        } else {
            // Any other sign stands for itself, which covers the escaped quote and backslash.
            result += sign == 'n' ? '\n' : sign == 'r' ? '\r' : sign == 't' ? '\t' : sign;
        }
    }

    std::string_view rest_;
    bool good_ = true;
};

// The header of a section or one of its entries.
void take_next(Reader& reader, std::string& section, ConfigFile& file) {
    if (reader.take('[')) {
        section = reader.name();
        reader.expect(']');
    } else {
        const std::string key = reader.name();
        reader.expect('=');
        Value value = reader.value();
        // After a fault the value may be half read, so it is not stored. The section is the
        // caller's and holds for the entries that follow.
        if (reader.good()) file.set(section, key, std::move(value));
    }
}

// Some editors put a mark before what people write.
std::string_view without_mark(std::string_view text) {
    constexpr std::string_view MARK = "\uFEFF";
    return text.substr(text.starts_with(MARK) ? MARK.size() : 0);
}

// What can still be read. `ConfigFile::text` writes each entry in a line of its own.
ConfigFile good_lines(std::string_view damaged) {
    ConfigFile file;
    std::string section;
    bool known = true;  // which section it is
    for (const std::string& line : text::split(without_mark(damaged), "\n", text::Empty::drop)) {
        const bool header = text::trim(line).starts_with('[');
        // After an unreadable header the entries are skipped up to the next good one; they would
        // otherwise land in the section before it.
        if (!header && !known) continue;
        // A reader for each line, so that a fault costs no more than the rest of that line.
        Reader reader(line);
        if (header) {
            take_next(reader, section, file);
            known = reader.good();
        }
        while (reader.more()) take_next(reader, section, file);
    }
    return file;
}

}  // namespace

ConfigFile::Loaded ConfigFile::read(const Files& files, std::string_view path) {
    *this = {};
    if (!files.exists(path)) return Loaded::missing;
    const auto contents = files.read(path, LARGEST);
    // Contents that cannot be had count as damaged too, with nothing to keep.
    const std::string text = contents ? text::repaired(text_of(*contents)) : "";
    if (contents && parse(text)) {
        // Only a file read in full becomes the state that save_soon() compares with. What was
        // rescued from a damaged one thus still counts as a change to be written.
        known_ = std::make_shared<const Sections>(sections_);
        return Loaded::ok;
    }
    *this = good_lines(text);
    return Loaded::damaged;
}

ConfigFile::Loaded ConfigFile::load(Files& files, std::string_view path) {
    // Unlike read(), this also moves a damaged file aside. The rescued entries are written only if
    // the move worked, so the damaged text is not overwritten.
    const Loaded found = read(files, path);
    if (found != Loaded::damaged) return found;
    const std::string aside = std::string(path) + ".bad";
    log::warn("[files] {} is damaged and moves to {}", path, aside);
    // The next start finds what was saved from it.
    if (files.move(path, aside) && !sections_.empty())
        save_soon(files, std::string(path), Files::Access::owner);
    return Loaded::damaged;
}

bool ConfigFile::save(Files& files, std::string_view path) const {
    return files.write_whole(path, bytes_of(text()));
}

void ConfigFile::save_soon(Files& files, const std::string& path, Files::Access readers) {
    const auto now = std::make_shared<const Sections>(sections_);
    // Each call compares with the snapshot of the call before. The edit holds both snapshots
    // itself, so later changes to this object do not alter it. If a went from 1 to 5 here while b
    // became 3 in the file, the result has a = 5 and b = 3. A file that is empty or unreadable
    // gets all of `now`.
    const auto edit = [before = std::exchange(known_, now), now](std::string_view stored) {
        ConfigFile file;
        if (file.parse(stored) && !file.sections_.empty())
            file.take_changes(*before, *now);
        else
            file.sections_ = *now;
        return file.text();
    };
    files.edit_soon(path, edit, readers);
}

void ConfigFile::take_changes(const Sections& before, const Sections& now) {
    const auto value_in = [](const Sections& sections, const auto& section, const auto& key) {
        const Value::Map* entries = sections.find(section);
        return entries ? entries->find(key) : nullptr;
    };
    // Keys that are gone are set to null, which erases them; the second loop sets only those that
    // are new or differ.
    for (const auto& [section, entries] : before)
        for (const auto& [key, _] : entries)
            if (!value_in(now, section, key)) set(section, key, {});
    for (const auto& [section, entries] : now)
        for (const auto& [key, value] : entries)
            if (const Value* old = value_in(before, section, key); !old || *old != value)
                set(section, key, value);
}

bool ConfigFile::parse(std::string_view text) {
    sections_.clear();
    Reader reader(without_mark(text));
    std::string section;
    while (reader.more()) take_next(reader, section, *this);
    // All or nothing: entries read before the fault go as well.
    if (!reader.good()) sections_.clear();
    return reader.good();
}

std::string ConfigFile::text() const {
    std::string result;
    for (const auto& [name, entries] : sections_) {
        if (!result.empty()) result += '\n';
        result += '[' + written_name(name) + "]\n";
        // One entry to a line is what good_lines() relies on to rescue a damaged file.
        for (const auto& [key, value] : entries)
            result += written_name(key) + '=' + to_text(value, Notation::config) + '\n';
    }
    return result;
}

bool ConfigFile::has(std::string_view section, std::string_view key) const {
    return !get(section, key).is_null();
}

const Value& ConfigFile::get(std::string_view section, std::string_view key) const {
    // Static, because a reference to it is returned. A reference to a found value points into
    // sections_ and may not survive a change there.
    static const Value MISSING;
    const Value* value = this->section(section).find(key);
    return value ? *value : MISSING;
}

void ConfigFile::set(std::string_view section, std::string_view key, Value value) {
    if (!value.is_null()) {
        sections_[section].set(key, std::move(value));
    } else if (Value::Map* entries = sections_.find(section)) {
        entries->erase(key);
        // A section goes with its last entry, so no bare header is written and a file without
        // entries has no sections.
        if (entries->empty()) sections_.erase(section);
    }
}

void ConfigFile::erase(std::string_view section) { sections_.erase(section); }

const Value::Map& ConfigFile::section(std::string_view name) const {
    static const Value::Map NONE;
    const Value::Map* entries = sections_.find(name);
    return entries ? *entries : NONE;
}

}  // namespace kv
