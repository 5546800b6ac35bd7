/*
 * Finds pictures by dotted names, tells their sizes and loads their textures on demand. The part
 * before the first dot names a package; packages are discovered at the first request, and each is
 * read when a name first asks for it. Names point to shared Picture entries, one per path, which
 * hold the size and the texture. Textures are kept up to a budget, and those unused for longest
 * are dropped first, while names and sizes stay known.
 */
#include "kit/page_pictures.h"

#include <algorithm>

#include "core/drawn_texture.h"
#include "engine/base/json.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/files/image_codec.h"
#include "kit/ui_tex.h"

namespace kv {
namespace {

constexpr std::size_t MOST_BYTES = 64 << 20;  // of a list
constexpr auto UI = "world:/ui/", ICONS = "world:/icons/", OWN = "app:/ui_static/visuals/";

// Without a dot `rfind` gives npos, and npos + 1 is 0, so the whole name comes back.
std::string last_part(const std::string& name) { return name.substr(name.rfind('.') + 1); }

std::int64_t bytes_of(Vec2 size) { return static_cast<std::int64_t>(size.x) * size.y * 4; }

// A narrow margin belongs to the picture; more than that is the empty rest of its file.
float shown(const Value& whole, const Value& used) {
    constexpr std::int64_t LONGEST = 1 << 14;
    // Of an edge of 128, a used part of 100 is taken as the size, but 120 is above nine tenths and
    // gives 128. A used part of 0 also gives the whole edge.
    const auto edge = static_cast<float>(std::clamp<std::int64_t>(whole.as_int(), 0, LONGEST));
    const auto part = static_cast<float>(used.as_int());
    return part > 0 && part < 0.9f * edge ? part : edge;
}

}  // namespace

PagePictures::PagePictures(Engine& engine) : engine_(engine) { engine.tree.provide(*this); }

// --- which there are ---

void PagePictures::find_packages() {
    // Set before the search, so that it runs once even if it finds nothing.
    found_packages_ = true;
    for (const char* root : {UI, ICONS})
        for (const auto& [name, is_folder] : engine_.files.list(root))
            if (is_folder) packages_[name];
    // Here a package is what stands before the first dot of a file's name.
    for (const auto& file : engine_.files.list(OWN))
        packages_[text::lower(file.name.substr(0, file.name.find('.')))];
}

void PagePictures::read(const std::string& name, Package& package) {
    package.read = true;
    // The order is a ranking, since `add()` keeps the first picture of a name: the list, the
    // icons, then the app's own files. The folder itself is searched only when its list gave
    // nothing.
    add_listed(UI + name + "/", package);
    if (package.pictures.empty()) add_files(UI + name + "/", "", package);
    add_files(ICONS + name + "/", "", package);
    add_files(OWN, name + ".", package);
}

void PagePictures::add_listed(const std::string& folder, Package& package) {
    const std::string path = folder + "_list.json";
    if (!engine_.files.exists(path)) return;
    const Value rows = parse_json(engine_.files.read_text(path, MOST_BYTES), path);
    // Added after all rows, so that a short name never takes the place of a full name from a later
    // row.
    std::vector<std::pair<std::string, std::string>> others;  // shorter names, and their paths
    for (const Value& row : rows.list()) {
        const auto& cells = row.list();  // name and file; some tell its edges and what is used
        if (cells.size() < 2) continue;
        const std::string name = text::lower(cells[0].as_text()), file = cells[1].as_text();
        Picture picture{.path = folder + file};
        if (cells.size() >= 6) {
            const Vec2 told(shown(cells[2], cells[4]), shown(cells[3], cells[5]));
            // Without usable edges the size stays open, and `size()` reads it from the file.
            if (std::min(told.x, told.y) > 0) picture.size = told;
        }
        const std::string stem = text::lower(file.substr(0, file.rfind('.')));
        for (const std::string& other : {last_part(name), stem, last_part(stem)})
            others.emplace_back(other, picture.path);
        package.pictures.erase(name);  // of rows with one name the last counts
        add(package, name, std::move(picture));
    }
    // Their paths are already known from the rows, so `add()` finds the same entries, sizes
    // included.
    for (const auto& [name, picture] : others) add(package, name, {.path = picture});
}

void PagePictures::add_files(const std::string& folder, std::string_view start, Package& package) {
    constexpr std::string_view ENDING = ".png";
    for (const auto& [file, is_folder] : engine_.files.list(folder)) {
        const std::string name = text::lower(file);
        if (!name.starts_with(start) || !name.ends_with(ENDING)) continue;
        // With the start "chat.", the file "chat.frame.top.png" is known as "frame.top" and as
        // "top". Names are in lower case, but the path keeps the file's spelling.
        const std::string own =
            name.substr(start.size(), name.size() - start.size() - ENDING.size());
        for (const std::string& key : {own, last_part(own)})
            add(package, key, {.path = folder + file});
    }
}

// The first picture of a name counts.
void PagePictures::add(Package& package, const std::string& name, Picture picture) {
    // Copied first, because `picture` is moved from below. All names of one path share one entry,
    // and packages hold pointers to it, so entries of `pictures_` must not move or go away.
    const std::string path = picture.path;
    Picture* known = pictures_.find(path);
    if (!known) known = &pictures_.set(path, std::move(picture));
    if (!package.pictures.contains(name)) package.pictures.set(name, known);
}

PagePictures::Picture* PagePictures::picture(std::string_view name) {
    if (!found_packages_) find_packages();
    const std::string key = UiTex::key_of(name);
    const std::size_t dot = key.find('.');
    if (dot == key.npos) return nullptr;
    const std::string folder = key.substr(0, dot);
    Package* package = packages_.find(folder);
    if (!package) return nullptr;
    if (!package->read) read(folder, *package);
    // For "pack.group.icon" it looks in "pack" for "group.icon" first, then for "icon".
    for (const std::string& part : {key.substr(dot + 1), last_part(key)})
        if (Picture** found = package->pictures.find(part)) return *found;
    return nullptr;
}

// --- what they look like ---

Vec2 PagePictures::size(std::string_view name) {
    Picture* found = picture(name);
    if (!found) return {0, 0};
    // Measured once; a size of zero is remembered too and makes `find()` return null from then on.
    if (!found->size) {
        const auto [width, height] = image_size(engine_.files, found->path);
        found->size = {width, height};
    }
    return *found->size;
}

TexturePtr PagePictures::find(std::string_view name) {
    // `size()` has to come first: it fills in `found->size`, which is read below without a check.
    Picture* found = size(name) == Vec2(0) ? nullptr : picture(name);
    if (!found) return nullptr;
    if (!found->texture) {
        if (!engine_.files.exists(found->path)) return nullptr;
        // The reader holds copies of path and size, so it does not depend on the entry. The cut
        // removes the empty rest of the file when the list told a smaller size.
        found->texture = drawn_texture(
            engine_, [&files = engine_.files, path = found->path, size = *found->size] {
                return read_image(files, path)
                    .cut({0, 0, static_cast<int>(size.x), static_cast<int>(size.y)});
            });
        bytes_ += bytes_of(*found->size);
    }
    // Also for a texture that was already there, as this marks it as the latest used.
    keep(*found);
    return found->texture;
}

// Whoever still shows one that is dropped keeps it.
void PagePictures::keep(Picture& picture) {
    // Erasing and setting again moves the picture to the end, so the first one is the longest
    // unused.
    loaded_.erase(picture.path);
    loaded_.set(picture.path, &picture);
    // The last one stays even if it alone exceeds the budget, because `find()` is about to return
    // its texture. What is subtracted equals what was added, as long as a size does not change
    // once its texture is made.
    while (bytes_ > BUDGET && loaded_.size() > 1) {
        Picture& oldest = *loaded_.first()->value;
        bytes_ -= bytes_of(*oldest.size);
        oldest.texture = nullptr;
        loaded_.erase(oldest.path);
    }
}

}  // namespace kv
