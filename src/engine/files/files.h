#pragma once

#include <array>
#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <shared_mutex>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/base/workers.h"
#include "engine/files/file_reader.h"
#include "engine/files/pack.h"

namespace kv {

// Every file the program touches, by a path from one of these roots:
//
//     user:/    the player's own folder, the only root that is written to
//     app:/     the application package
//     world:/   the mounted content
//     /         the system's files, for what the player chose
//
// A path from the first three that holds "..", "." or an empty part names nothing. Any thread.
class Files {
public:
    struct Folders {
        std::filesystem::path user, app;
    };
    explicit Files(const Folders& folders);
    ~Files();

    // False: there is no folder to write to, so the player's files end with the program.
    bool lasting() const { return passing_.path.empty(); }

    // Puts the files of a folder or a pack into `world:/`: beside those that are there, or in place
    // of those with the same path.
    enum class Mounting { add, replace };
    bool mount(std::string_view source, Mounting mounting = Mounting::add);

    // --- reading ---

    bool exists(std::string_view path) const { return open(path).has_value(); }
    std::optional<FileReader> open(std::string_view path) const;
    std::optional<Bytes> read(std::string_view path, std::size_t limit) const;
    std::string read_text(std::string_view path, std::size_t limit) const;  // "" when there is none

    struct Entry {
        std::string name;
        bool is_folder;
        friend bool operator==(const Entry&, const Entry&) = default;
    };
    std::vector<Entry> list(std::string_view folder) const;  // by name

    // --- writing: each answers whether it is done ---

    // The whole file or nothing of it: once this answers true, the new contents survive whatever
    // happens; until then the old ones do. Flushing takes its time, so large files belong to
    // workers.
    enum class Access { everyone, owner };
    bool write_whole(std::string_view path, ByteView contents, Access readers = Access::everyone);
    bool append(std::string_view path, ByteView contents);

    // The same for small files that are saved while the game runs: a thread of its own waits for
    // the disk. Whoever opens the file finds the new one without waiting. What fails, as on a full
    // disk, is tried again with the next change of that file and at the end.
    void write_soon(const std::string& path, std::string text, Access readers = Access::everyone);
    // For a file that other programs of this player change as well: they wait while it goes from
    // what it holds now to what the edit makes of that. Any thread calls it, perhaps twice.
    using Edit = std::function<std::string(std::string_view now)>;  // "" when there is no file
    void edit_soon(const std::string& path, Edit edit, Access readers = Access::everyone);
    // Told of those that could not be written, by that thread. Set before the first of them.
    std::function<void(const std::string& path)> failed;
    void finish_writing();  // waits until all of them are written, or have failed again

    bool make_folders(std::string_view path);
    bool move(std::string_view from, std::string_view to);
    void remove_leftovers();  // unfinished files of games that died while they saved
    bool remove(std::string_view file);
    bool clear(std::string_view folder);  // keeps the folder, and never goes through a link

    // --- the device ---

    enum class Depth { flat, whole };
    std::uint64_t folder_size(std::string_view folder, Depth depth) const;  // with hidden files
    std::optional<std::uint64_t> free_space() const;                        // for `user:/`

    // Where the system has a file or folder; empty for the mounted ones.
    std::filesystem::path system_path(std::string_view path) const;

private:
    using Source = std::variant<std::filesystem::path, Pack>;
    enum Root { USER, APP, WORLD, SYSTEM, ROOTS };
    struct Place {
        Root root;
        std::string_view rest;
    };
    static std::optional<Place> locate(std::string_view path);
    std::filesystem::path writable_path(std::string_view path) const;  // else empty
    bool replace(std::string_view path, ByteView contents, Access readers);
    std::optional<FileReader> find(const Place& place) const;

    using Edits = std::vector<std::shared_ptr<const Edit>>;  // the oldest first
    struct Late {
        Edits edits;
        Access readers;
        bool waiting;  // for its turn; else it has failed
    };
    using LateFiles = std::map<std::string, Late, std::less<>>;  // by path, until they are written
    LateFiles::iterator next_late();
    void wake_writer();
    void write_late_ones();
    Edits write(const std::string& path, const Late& late);  // answers what is left to write
    std::string edited(const Place& place, const Late& late) const;
    void settle(std::string_view path);  // before the file is replaced: nothing comes after that

    // In place of the player's, when that cannot be written to.
    struct PassingFolder {
        std::filesystem::path path;
        ~PassingFolder();
    } passing_;

    mutable std::shared_mutex mutex_;
    std::array<std::vector<Source>, ROOTS> sources_;  // the first that has a file counts
    std::atomic<int> temporary_files_ = 0;

    mutable std::mutex late_mutex_;  // guards what follows
    mutable std::condition_variable late_changed_;
    LateFiles late_;
    bool ending_ = false;
    std::optional<Thread> writer_;  // since the first of them
};

}  // namespace kv
