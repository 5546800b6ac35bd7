/*
 * Keeps one cache on the tree's root and hands out parsed files as shared values, so a holder
 * keeps his copy even after the entry is replaced.
 */
#include "sound/json_cache.h"

#include "engine/base/json.h"

namespace kv {

JsonCache& JsonCache::of(Tree& tree) {
    Node& root = tree.root();
    auto* known = root.extra<JsonCache>();
    return known ? *known : root.set_extra(JsonCache(tree.service<Files>()));
}

std::shared_ptr<const Value> JsonCache::load(const std::string& path) {
    constexpr std::size_t LARGEST = 64 << 20;
    const auto file = files_.open(path);
    if (!file) return nullptr;
    const auto known = entries_.find(path);
    // The file is opened on each call just to compare lengths; a match spares reading and parsing.
    if (known != entries_.end() && known->second.length == file->size()) return known->second.value;
    const auto text = file->read_all(LARGEST);
    if (!text || text->empty()) return nullptr;
    auto value = std::make_shared<const Value>(parse_json(text_of(*text), path));
    if (value->is_null()) return nullptr;
    // Other values than maps are returned but not kept, so they are parsed anew each time.
    if (value->is_map()) entries_[path] = {file->size(), value};
    return value;
}

}  // namespace kv
