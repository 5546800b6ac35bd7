/*
 * Finds interface pictures by name and makes textures of the part of them that is used. A name is
 * first brought to its key, then split at the first dot into a package and the rest. The list of a
 * package is read when a name first asks for it and kept, as are the textures, and failures are
 * remembered too. Reading the pixels is left to load, which the texture's callback calls.
 */
#include "kit/ui_tex.h"

#include "core/drawn_texture.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/files/image_codec.h"

namespace kv {
namespace {

constexpr std::size_t MOST_BYTES = 64 << 20;  // of a list
constexpr std::int64_t LONGEST_EDGE = 1 << 14;

// What is used of an edge; all of it when the row has no length there.
float used(const Value& edge, const Value& part) {
    // A part of 0 with an edge of 256 gives 256; when both are 0 the result is 1, so no cut is
    // ever empty.
    const auto length = part.as_int() > 0 ? part.as_int() : edge.as_int();
    return static_cast<float>(std::clamp<std::int64_t>(length, 1, LONGEST_EDGE));
}

}  // namespace

// At most one quote goes from each end, and a quote on one side only is dropped as well.
std::string UiTex::key_of(std::string_view name) {
    std::string key = text::trim(name);
    if (key.starts_with('"')) key.erase(0, 1);
    if (key.ends_with('"')) key.pop_back();
    return text::lower(key);
}

UiTex::UiTex(Engine& engine) : engine_(engine) { engine.tree.provide(*this); }

const UiTex::Package& UiTex::package(const std::string& name) {
    if (const Package* known = packages_.find(name)) return *known;
    // Entered before the file is looked for, so a missing or broken list leaves an empty package
    // and is not tried or reported again.
    Package& entries = packages_[name];
    const std::string folder = "world:/ui/" + name + "/", path = folder + "_list.json";
    if (!engine_.files.exists(path)) {
        // With no interface data at all, a warning for each package would say nothing new.
        const bool has_any = !engine_.files.list("world:/ui").empty();
        if (has_any) log::warn("ui_tex: нет {}", path);
        return entries;
    }
    const Value rows = parse_json(engine_.files.read_text(path, MOST_BYTES), path);
    if (!rows.is_list()) log::warn("ui_tex: не разобран {}", path);
    for (const Value& row : rows.list()) {
        const auto& cells = row.list();  // name, file, its width and height, what is used of them
        if (cells.size() < 6) continue;
        entries.set(
            text::lower(cells[0].as_text()),
            {folder + cells[1].as_text(), {used(cells[2], cells[4]), used(cells[3], cells[5])}});
    }
    // Short names, which never take the place of a full one; the first row counts.
    Package shorts;
    // "button.slider_back" is also entered as "slider_back". The short names are gathered apart
    // because adding to entries here would change the map under the loop. A name without a dot
    // finds itself and is skipped.
    for (const auto& [full, entry] : entries) {
        const std::string last = full.substr(full.rfind('.') + 1);
        if (!entries.find(last) && !shorts.find(last)) shorts.set(last, entry);
    }
    for (const auto& [last, entry] : shorts) entries.set(last, entry);
    return entries;
}

const UiTex::Entry* UiTex::find(std::string_view name) {
    const std::string key = key_of(name);
    const std::size_t dot = key.find('.');
    // A name without a package, such as "name" or ".name", is never found.
    if (dot == 0 || dot == std::string::npos) return nullptr;
    return package(key.substr(0, dot)).find(std::string_view(key).substr(dot + 1));
}

TexturePtr UiTex::named_texture(std::string_view name) {
    const std::string key = key_of(name);
    // A remembered null counts as known, so a missing picture costs one search.
    if (const TexturePtr* known = by_name_.find(key)) return *known;
    const Entry* entry = find(key);
    if (!entry || image_size(engine_.files, entry->path) == PixelSize{})
        return by_name_[key] = nullptr;
    // A full and a short name of one picture meet here and share a texture. The used size is in
    // the key because rows may cut the same file differently.
    TexturePtr& texture =
        by_part_[fmt::format("{} {} {}", entry->path, entry->used.x, entry->used.y)];
    if (!texture)
        texture = drawn_texture(
            engine_, [&files = engine_.files, entry = *entry] { return load(files, entry); });
    return by_name_[key] = texture;
}

Image UiTex::load(const Files& files, const Entry& entry) {
    return read_image(files, entry.path)
        .cut({0, 0, static_cast<int>(entry.used.x), static_cast<int>(entry.used.y)});
}

}  // namespace kv
