/*
 * Turns rooted paths into places in folders and packs, reads from the first source that has the
 * file, and replaces whole files by way of a temporary one. Late writes wait in `late_` as edits
 * by path: `edit_soon` queues them, `write_late_ones` carries them out, and `open` applies those
 * that are still queued to what the disk holds. `settle` empties the queue of a file before it is
 * replaced, moved or removed directly. `mutex_` guards the sources and `late_mutex_` the queue,
 * which stays unlocked while the disk is busy.
 */
#include "engine/files/files.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <map>
#include <mutex>

#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/files/file_lock.h"

namespace kv {
namespace {

namespace fs = std::filesystem;

// Whether a path leads nowhere but into the folder that it starts from.
bool stays_inside(std::string_view path) {
    // The added slashes let one search find a bad part at either end too: "../x" becomes "/../x/".
    // An absolute "/x" becomes "//x/" and is refused, as joining it to a folder would drop that
    // folder. The empty path, the root itself, has to be let through on its own.
    const std::string framed = fmt::format("/{}/", path);
    const auto holds = [&](std::string_view what) { return framed.find(what) != framed.npos; };
    return path.empty() || !(holds("//") || holds("/./") || holds("/../") || holds({"\0", 1}));
}

using Names = std::map<std::string, bool, std::less<>>;  // to whether it is a folder

void add_names(const fs::path& folder, Names& names) {
    std::error_code error;
    // `emplace` keeps an entry that is there already, so for a name in several sources the first
    // one decides whether it is a folder.
    for (fs::directory_iterator at(folder, error), end; at != end; at.increment(error))
        names.emplace(at->path().filename(), at->is_directory(error));
}

// A pack knows only full paths in order, so folders are derived from them. With "a/b/x", "a/b/y"
// and "a/c", the folder "a" gives "b" as a folder, skips the rest of it by one search, and then
// gives "c" as a file.
void add_names(const Pack& pack, std::string folder, Names& names) {
    if (!folder.empty()) folder += '/';
    const auto& files = pack.files();
    for (auto at = files.lower_bound(folder); at != files.end() && at->first.starts_with(folder);) {
        std::string name = at->first.substr(folder.size());
        const std::size_t slash = name.find('/');
        const bool is_folder = slash != name.npos;
        name.resize(std::min(slash, name.size()));
        // The character after "/" leads past everything in that folder.
        at = is_folder ? files.lower_bound(folder + name + static_cast<char>('/' + 1))
                       : std::next(at);
        names.emplace(std::move(name), is_folder);
    }
}

bool write_all(int file, ByteView data) {
    while (!data.empty()) {
        // The system may take fewer bytes than it is offered, so the rest is offered again.
        const auto written = ::write(file, data.data(), data.size());
        if (written <= 0) return false;
        data = data.subspan(static_cast<std::size_t>(written));
    }
    return true;
}

bool write_to(const fs::path& path, int flags, mode_t mode, ByteView data, bool flush) {
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC | flags, mode);
    if (file < 0) return false;
    const bool written = write_all(file, data) && (!flush || ::fsync(file) == 0);
    // `close` stands first so that it also runs after a failed write. Its own failure counts,
    // since some file systems report a write error only then.
    return ::close(file) == 0 && written;
}

// So that a new name outlives a power cut.
void flush_folder(const fs::path& folder) {
    const int handle = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (handle < 0) return;
    ::fsync(handle);
    ::close(handle);
}

bool can_write_to(const fs::path& folder) {
    std::error_code error;
    fs::create_directories(folder, error);
    // Creating a name in a folder takes the right to search it (X) as well as the right to write
    // to it (W).
    return fs::is_directory(folder, error) && ::access(folder.c_str(), W_OK | X_OK) == 0;
}

constexpr auto NOWHERE = "/dev/null";  // nothing can be written below it

fs::path make_passing_folder() {
    std::error_code error;
    std::string pattern = fs::temp_directory_path(error) / "korvane-XXXXXX";
    // `mkdtemp` puts the real name into `pattern`. When that fails, every later write fails too,
    // instead of landing in some other place.
    return error || !::mkdtemp(pattern.data()) ? NOWHERE : pattern;
}

// What the player has set while he could still save it.
void copy_settings(const fs::path& from, const fs::path& to) {
    std::error_code error, ignored;
    // A file that cannot be copied is passed over, and the others still come along.
    for (fs::directory_iterator at(from, error), end; at != end; at.increment(error))
        if (at->path().extension() == ".cfg")
            fs::copy_file(at->path(), to / at->path().filename(), ignored);
}

}  // namespace

Files::Files(const Folders& folders) {
    if (!can_write_to(folders.user)) {
        passing_.path = make_passing_folder();
        copy_settings(folders.user, passing_.path);
        log::error("[files] no folder to write to: settings last until the game ends");
    }
    // User, app and system have exactly one source each, and it is a folder. `system_path` relies
    // on this when it takes the first one as a path; only `world:/` grows and may hold packs.
    sources_[USER].emplace_back(lasting() ? folders.user : passing_.path);
    sources_[APP].emplace_back(folders.app);
    sources_[SYSTEM].emplace_back(fs::path("/"));
    remove_leftovers();
}

void Files::remove_leftovers() {
    std::error_code error, ignored;
    for (fs::directory_iterator at(writable_path("user:/"), error), end; at != end;
         at.increment(error)) {
        const std::string name = at->path().filename();  // FILE.PROCESS-NUMBER.tmp
        // In "a.cfg.1234-7.tmp" the last dash and the last dot before it enclose 1234, the number
        // of the process that wrote it.
        const std::size_t dash = name.rfind('-'), dot = name.rfind('.', dash);
        if (!name.ends_with(".tmp") || dash == name.npos || dot == name.npos) continue;
        // Signal 0 sends nothing and only asks whether the process exists. EPERM means that it
        // does, but belongs to somebody else.
        const auto writer = static_cast<pid_t>(leading_int(name.substr(dot + 1)));
        // In a sandbox every game may have the same number, also one that has written nothing yet.
        const bool runs = writer == ::getpid()
                              ? temporary_files_ > 0
                              : writer > 0 && (::kill(writer, 0) == 0 || errno == EPERM);
        if (!runs) fs::remove(at->path(), ignored);
    }
}

Files::PassingFolder::~PassingFolder() {
    std::error_code ignored;
    // `NOWHERE` is a device of the system and not a folder made here, so it must stay.
    if (!path.empty() && path != NOWHERE) fs::remove_all(path, ignored);
}

Files::~Files() {
    {
        std::lock_guard lock(late_mutex_);
        // Set under the lock, so that the writer cannot miss it between its check and its wait.
        // The writer still writes all that is waiting before it returns. `writer_` is the last
        // member and so is destroyed first, while the queue and the mutex that it uses still
        // exist.
        ending_ = true;
    }
    late_changed_.notify_all();
}

std::optional<Files::Place> Files::locate(std::string_view path) {
    // In the order of `Root`, because the index becomes the root.
    constexpr std::string_view STARTS[ROOTS] = {"user:/", "app:/", "world:/", "/"};
    const auto start = std::ranges::find_if(STARTS, [&](auto s) { return path.starts_with(s); });
    if (start == std::end(STARTS)) return {};
    // "user:/maps/" means the same as "user:/maps", but "user:/" and "/" keep their slash, which
    // belongs to the root. The place only views the caller's text and must not outlive it.
    if (path.size() > start->size() && path.ends_with('/')) path.remove_suffix(1);
    const Place place{static_cast<Root>(start - STARTS), path.substr(start->size())};
    if (place.root != SYSTEM && !stays_inside(place.rest)) return {};
    return place;
}

bool Files::mount(std::string_view source, Mounting mounting) {
    // Empty for a `world:/` path, which is then no folder and is tried as a pack. So a pack can
    // lie within mounted content.
    Source mounted = system_path(source);
    if (!fs::is_directory(std::get<fs::path>(mounted))) {
        const auto file = open(source);
        auto pack = file ? Pack::open(*file) : Failure{"it cannot be read"};
        if (!pack) {
            log::warn("[files] {} is not mounted: {}", source, pack.error());
            return false;
        }
        mounted = std::move(*pack);
    }
    // Locked only now, because `open` above takes the same mutex to search the sources.
    std::unique_lock lock(mutex_);
    auto& world = sources_[WORLD];
    // `find` stops at the first source that has the file. So what is put in front hides files of
    // the same path, and what is put at the end is hidden by them.
    world.insert(mounting == Mounting::replace ? world.begin() : world.end(), std::move(mounted));
    return true;
}

std::optional<FileReader> Files::open(std::string_view path) const {
    const auto place = locate(path);
    if (!place) return {};
    std::unique_lock lock(late_mutex_);
    const auto found = late_.find(path);
    if (found == late_.end()) {
        lock.unlock();
        return find(*place);
    }
    // The copy shares the edits themselves, so it is cheap, and it stays valid when the writer
    // drops the entry after the unlock. Reading the disk and running the edits then hold up nobody
    // who needs the queue.
    const Late late = found->second;
    lock.unlock();
    return FileReader(std::make_shared<const std::string>(edited(*place, late)));
}

std::optional<FileReader> Files::find(const Place& place) const {
    std::shared_lock lock(mutex_);
    // The shared lock lets many threads search at once and keeps `mount` from moving the sources
    // meanwhile.
    for (const Source& source : sources_[place.root]) {
        const auto* pack = std::get_if<Pack>(&source);
        auto found = pack ? pack->find(place.rest)
                          : FileReader::open(std::get<fs::path>(source) / place.rest);
        if (found) return found;
    }
    return {};
}

std::optional<Bytes> Files::read(std::string_view path, std::size_t limit) const {
    const auto file = open(path);
    return file ? file->read_all(limit) : std::nullopt;
}

std::string Files::read_text(std::string_view path, std::size_t limit) const {
    // A file above the limit counts as empty, like a missing one.
    return text::repaired(text_of(read(path, limit).value_or(Bytes{})));
}

std::vector<Files::Entry> Files::list(std::string_view folder) const {
    const auto place = locate(folder);
    if (!place) return {};
    Names names;
    {
        std::shared_lock lock(mutex_);
        for (const Source& source : sources_[place->root]) {
            if (const auto* pack = std::get_if<Pack>(&source))
                add_names(*pack, std::string(place->rest), names);
            else
                add_names(std::get<fs::path>(source) / place->rest, names);
        }
    }
    std::vector<Entry> entries;
    for (const auto& [name, is_folder] : names) entries.push_back({name, is_folder});
    return entries;
}

fs::path Files::system_path(std::string_view path) const {
    const auto place = locate(path);
    if (!place || place->root == WORLD) return {};
    return std::get<fs::path>(sources_[place->root].front()) / place->rest;
}

fs::path Files::writable_path(std::string_view path) const {
    const auto place = locate(path);
    // Refuses `app:/` here and `world:/` through `system_path`. A path from `/` does pass.
    return place && place->root != APP ? system_path(path) : fs::path();
}

bool Files::write_whole(std::string_view path, ByteView contents, Access readers) {
    // Otherwise an older late edit could be carried out afterwards and change the new contents.
    settle(path);
    return replace(path, contents, readers);
}

bool Files::replace(std::string_view path, ByteView contents, Access readers) {
    const fs::path target = writable_path(path);
    if (target.empty()) return false;
    // A name of its own for each writer, in this process and others.
    const fs::path temporary =
        fmt::format("{}.{}-{}.tmp", target.string(), ::getpid(), ++temporary_files_);
    ::unlink(temporary.c_str());
    // The process's umask still takes rights away from either mode.
    const mode_t mode = readers == Access::owner ? 0600 : 0666;
    // The temporary file lies beside its target, so that the rename stays within one file system
    // and swaps the files in one step. The contents are flushed before it; else a power cut could
    // leave the new name with unfinished contents. O_EXCL makes sure that the file is new, as the
    // mode applies only to a file that is created here.
    if (!write_to(temporary, O_EXCL, mode, contents, true) ||
        ::rename(temporary.c_str(), target.c_str()) != 0) {
        ::unlink(temporary.c_str());
        return false;
    }
    flush_folder(target.parent_path());
    return true;
}

// --- without waiting for the disk ---

void Files::write_soon(const std::string& path, std::string text, Access readers) {
    // An edit that ignores what the file holds. It answers a copy and keeps its text, because it
    // may run more than once: for readers, and again after a failure.
    edit_soon(
        path, [text = std::move(text)](std::string_view) { return text; }, readers);
}

void Files::edit_soon(const std::string& path, Edit edit, Access readers) {
    {
        std::lock_guard lock(late_mutex_);
        Late& late = late_[path];
        // The pointer gives each edit an identity, by which `write_late_ones` finds those it has
        // tried; functions cannot be compared.
        late.edits.push_back(std::make_shared<const Edit>(std::move(edit)));
        late.readers = readers;
        // Also gives the edits that failed earlier another try, ahead of this one.
        late.waiting = true;
    }
    wake_writer();
}

void Files::wake_writer() {
    {
        std::lock_guard lock(late_mutex_);
        // The thread starts under the lock and must take it before it looks at `writer_`. Without
        // that it could find none, take itself for the fallback below, and return at once.
        if (!writer_)
            if (auto thread = Thread::start("saving", [this] { write_late_ones(); }))
                writer_.emplace(std::move(*thread));
        if (writer_) return late_changed_.notify_all();
    }
    write_late_ones();  // the system refuses another thread
}

Files::LateFiles::iterator Files::next_late() {
    return std::ranges::find_if(late_, [](const auto& file) { return file.second.waiting; });
}

void Files::write_late_ones() {
    std::unique_lock lock(late_mutex_);
    while (true) {
        const auto next = next_late();
        if (next == late_.end()) {
            // Without a thread of its own, this runs in the caller, who must not wait here for
            // further work.
            if (ending_ || !writer_) return;
            late_changed_.wait(lock);
            continue;
        }
        // Copied, since other threads may add edits to the entry while it is unlocked. The entry
        // itself stays in `late_` and waiting, so that `open` still applies it and `settle` holds
        // back until the disk is done.
        const auto [path, late] = *next;
        lock.unlock();
        const Edits unwritten = write(path, late);
        // Called without the lock, but while the file still counts as waiting. Whoever replaces,
        // moves or removes that same file from here would wait for this very thread.
        if (!unwritten.empty() && failed) failed(path);
        lock.lock();
        auto& [edits, readers, waiting] = late_[path];
        // Only what was tried goes; edits that came meanwhile stay. If A fails while B arrives,
        // the queue becomes A, B and is tried again at once. If A fails alone, it stays without
        // waiting, so a full disk does not keep this loop busy.
        for (const auto& tried : late.edits) std::erase(edits, tried);
        waiting = !edits.empty();  // others have come
        edits.insert(edits.begin(), unwritten.begin(), unwritten.end());
        if (edits.empty()) late_.erase(path);
        late_changed_.notify_all();
    }
}

Files::Edits Files::write(const std::string& path, const Late& late) {
    constexpr std::chrono::seconds PATIENCE(2);  // with a program that hangs while it writes
    constexpr std::size_t MOST_KEPT = 50;
    const auto place = locate(path);
    if (!place) return late.edits;
    // Held from reading the file until it is replaced, so that no other program's change in
    // between is lost. The folder is locked and not the file, because the rename puts a different
    // file in its place. When the patience runs out, the writing goes ahead without the lock.
    const FileLock others(system_path(path).parent_path(), PATIENCE);
    const std::string text = edited(*place, late);
    if (replace(path, bytes_of(text), late.readers)) return {};
    if (late.edits.size() < MOST_KEPT) return late.edits;
    // After many failures a single edit with the finished text takes the place of all of them, so
    // that the queue does not grow without end.
    return {std::make_shared<const Edit>([text](std::string_view) { return text; })};
}

std::string Files::edited(const Place& place, const Late& late) const {
    constexpr std::size_t LARGEST = 16 << 20;
    const auto file = find(place);
    std::string text(text_of(file ? file->read_all(LARGEST).value_or(Bytes{}) : Bytes{}));
    // Each edit gets what the one before it made, and the first gets the file, so the order of the
    // queue counts.
    for (const auto& edit : late.edits) text = (*edit)(text);
    return text;
}

void Files::settle(std::string_view path) {
    std::unique_lock lock(late_mutex_);
    // An entry that is no longer waiting has failed. It is dropped below, since its edits belong
    // to contents that are about to go.
    late_changed_.wait(lock, [&] {
        const auto found = late_.find(path);
        return found == late_.end() || !found->second.waiting;
    });
    if (const auto found = late_.find(path); found != late_.end()) late_.erase(found);
}

void Files::finish_writing() {
    {
        std::lock_guard lock(late_mutex_);
        if (late_.empty()) return;
        // Failed ones get another turn. The wait below ends when none has its turn ahead, whether
        // it was written or failed again.
        for (auto& [_, late] : late_) late.waiting = true;
    }
    wake_writer();
    std::unique_lock lock(late_mutex_);
    late_changed_.wait(lock, [&] { return next_late() == late_.end(); });
}

bool Files::append(std::string_view path, ByteView contents) {
    const fs::path target = writable_path(path);
    // Neither flushed nor swapped in whole: after a failure, part of the contents may stand at the
    // end of the file.
    return !target.empty() && write_to(target, O_APPEND, 0666, contents, false);
}

bool Files::make_folders(std::string_view path) {
    std::error_code error;
    const fs::path folder = writable_path(path);
    fs::create_directories(folder, error);
    // Asked of the folder itself, since `create_directories` also answers false for one that
    // already exists.
    return fs::is_directory(folder, error);
}

bool Files::move(std::string_view from, std::string_view to) {
    // A late edit that came after the move would create the file again under its old name.
    settle(from);
    const fs::path source = writable_path(from), target = writable_path(to);
    return ::rename(source.c_str(), target.c_str()) == 0;
}

bool Files::remove(std::string_view file) {
    settle(file);
    return ::unlink(writable_path(file).c_str()) == 0;
}

bool Files::clear(std::string_view folder) {
    const fs::path path = writable_path(folder);
    std::error_code error;
    // Looks at the link itself, so a link to a folder is refused and what it leads to stays.
    if (!fs::is_directory(fs::symlink_status(path, error))) return false;
    bool cleared = true;
    for (fs::directory_iterator at(path, error), end; at != end; at.increment(error)) {
        std::error_code failure;
        fs::remove_all(at->path(), failure);
        // One entry that cannot be removed does not save the others; it only makes the answer
        // false.
        cleared &= !failure;
    }
    return cleared && !error;
}

std::uint64_t Files::folder_size(std::string_view folder, Depth depth) const {
    std::uint64_t total = 0;
    std::error_code error;
    for (fs::recursive_directory_iterator at(system_path(folder), error), end; at != end;
         at.increment(error)) {
        // Needed at every entry, because each step forward turns the descent on again.
        if (depth == Depth::flat) at.disable_recursion_pending();
        if (at->symlink_status(error).type() == fs::file_type::regular)
            total += at->file_size(error);
    }
    return total;
}

std::optional<std::uint64_t> Files::free_space() const {
    std::error_code error;
    const auto space = fs::space(system_path("user:/"), error);
    if (error) return {};
    // What this user may still fill, which can be less than all that is free.
    return space.available;
}

}  // namespace kv
