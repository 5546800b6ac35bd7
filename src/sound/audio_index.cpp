/*
 * Finds sounds in two steps: an id gives a position, and the position gives an entry of a shared
 * list, so many ids can use one set.
 */
#include "sound/audio_index.h"

namespace kv {

const Value& AudioIndex::operator[](std::string_view table) const {
    // Static, for callers get a reference to it.
    static const Value NOTHING;
    return data_ ? (*data_)[table] : NOTHING;
}

const Value& AudioIndex::npc_set(std::int64_t npc_id) const {
    return item("npc_sets", (*this)["npcs"][std::to_string(npc_id)]);
}

const Value& AudioIndex::weapon_set(std::int64_t item_id) const {
    return item("weapon_sets", (*this)["weapons"][std::to_string(item_id)]);
}

const Value& AudioIndex::skill_voice(const Value& position, std::string_view character) const {
    return item("skill_voices", position)[character];
}

const Value& AudioIndex::item(std::string_view table, const Value& position) const {
    // A missing position becomes -1 and, unsigned, the largest index, which no list reaches: null.
    return (*this)[table][static_cast<std::size_t>(position.as_int(-1))];
}

std::string pick(const Value& refs, Chance& chance) {
    if (refs.list().empty()) return refs.text();
    const auto last = std::ssize(refs.list()) - 1;
    return refs[static_cast<std::size_t>(chance.whole(0, last))].text();
}

}  // namespace kv
