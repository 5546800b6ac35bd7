#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/value.h"
#include "engine/files/files.h"

namespace kv {

// Typed values under named keys in named sections, as a file that people can read and mend:
//     [char_Имя]
//     sc_pages=[0, 2]
// Both kinds of names may hold any text. The order is kept. Not locked.
class ConfigFile {
public:
    using Sections = OrderedMap<std::string, Value::Map>;

    // Replaces the contents. Of a damaged file all lines count that can still be read.
    enum class Loaded { ok, missing, damaged };
    Loaded read(const Files& files, std::string_view path);
    // For a file that is saved later, too: a damaged one moves aside, to PATH.bad, so that this
    // does not destroy what can be mended by hand.
    Loaded load(Files& files, std::string_view path);
    bool save(Files& files, std::string_view path) const;
    // Writes only what has changed since it was loaded or saved so: another game of this player may
    // have changed the rest. See `Files::edit_soon`.
    void save_soon(Files& files, const std::string& path,
                   Files::Access readers = Files::Access::everyone);

    bool parse(std::string_view text);  // false, and then empty, when damaged
    std::string text() const;

    bool has(std::string_view section, std::string_view key) const;
    // Null when absent, so that the default follows: `get("audio", "music").as_real(0.8)`.
    const Value& get(std::string_view section, std::string_view key) const;
    void set(std::string_view section, std::string_view key, Value value);  // null erases the key
    void erase(std::string_view section);

    const Sections& sections() const { return sections_; }   // none of them is empty
    const Value::Map& section(std::string_view name) const;  // empty when absent

private:
    void take_changes(const Sections& before, const Sections& now);

    Sections sections_;
    std::shared_ptr<const Sections> known_ = std::make_shared<Sections>();  // to be in the file
};

}  // namespace kv
