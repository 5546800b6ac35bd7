/*
 * Finds items by words of their names or by their number, and tidies typed text for a search on
 * the server. A worker turns the item table into a list of lower-case names. prepare() takes over
 * a finished list and starts a new one when the table's path has changed, so it has to return true
 * before find() can be trusted to know the current language. find() itself reads only the list it
 * holds and the game data.
 */
#include "auction/item_search.h"

#include <algorithm>

#include "core/assets.h"
#include "core/game_data.h"
#include "engine/base/json.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/engine.h"

namespace kv {

void ItemSearch::ready() {
    collecting_ = std::make_unique<Errand<Names>>(service<Engine>().workers);
}

bool ItemSearch::prepare() {
    const std::string path = service<GameData>().table_path("items");
    // A finished list is taken before the paths are compared, and filed under the path it was
    // started for. If the path changed meanwhile, the comparison below fails and another run
    // starts.
    if (auto names = collecting_->take()) {
        names_ = std::move(*names);
        path_ = collected_path_;
    }
    if (path_ == path) return true;
    if (!collecting_->running()) {
        collected_path_ = path;
        // The worker gets its own copy of the path and returns a new list, so names_ changes only
        // inside prepare().
        collecting_->start("item names", [path, &assets = service<Assets>()](StopFlag) {
            return collect(assets.text(path), path);
        });
    }
    return false;
}

ItemSearch::Names ItemSearch::collect(const std::string& table, const std::string& path) {
    Names names;
    for (const auto& [key, object] : json_objects(table, path)) {
        const auto id = saturated<std::int32_t>(strict_int(key).value_or(0));
        const Value record = parse_json(object, path);
        std::string name = text::trim(record["name"].as_text());
        // A key that is no number became 0 above and is dropped here, as are nameless records.
        if (id <= 0 || name.empty()) continue;
        const std::string variant = text::trim(record["add_name"].as_text());
        if (!variant.empty()) name += " " + variant;
        names.push_back({id, text::lower(name)});
    }
    return names;
}

std::vector<std::int32_t> ItemSearch::find(const std::string& query, std::size_t most) const {
    const std::string wanted = text::lower(text::trim(query));
    std::vector<std::int32_t> found;
    if (wanted.empty()) return found;
    const auto number = strict_int(wanted.substr(wanted.starts_with('#') ? 1 : 0));
    const auto numbered = saturated<std::int32_t>(number.value_or(0));
    const bool is_named = std::ranges::find(names_, numbered, &Name::id) != names_.end();
    if (numbered > 0 && (is_named || service<GameData>().item(numbered).id > 0))
        found.push_back(numbered);

    // The default comparison goes by the order of the members: names that begin with the query
    // come first, then shorter names, then smaller ids. Reordering the members changes the
    // ranking.
    struct Hit {
        bool inside;  // not at the beginning
        std::size_t length;
        std::int32_t id;
        auto operator<=>(const Hit&) const = default;
    };
    std::vector<Hit> hits;
    const auto words = text::split(wanted, " ", text::Empty::drop);
    for (const auto& [id, name] : names_)
        if (std::ranges::all_of(words, [&name](const std::string& word) {
                return name.find(word) != std::string::npos;
            }))
            hits.push_back({!name.starts_with(wanted), text::length(name), id});
    std::ranges::sort(hits);
    for (const Hit& hit : hits) {
        // An item found by its number already takes up one of the places.
        if (found.size() >= most) break;
        if (std::ranges::find(found, hit.id) == found.end()) found.push_back(hit.id);
    }
    return found;
}

std::string search_text(const std::string& typed) {
    constexpr std::size_t LONGEST = 40;
    std::string kept;
    // Bytes of letters outside ASCII are negative where char is signed; without the cast they
    // would count as control characters and be lost.
    for (const char letter : text::trim(typed))
        if (static_cast<unsigned char>(letter) >= ' ' &&
            std::string_view("|;\\").find(letter) == std::string_view::npos)
            kept += letter;
    // Trimmed again because dropping a character can bare a space: "| bow" leaves " bow".
    kept = text::cut(text::trim(kept), LONGEST);
    return kept.empty() ? "-" : kept;
}

}  // namespace kv
