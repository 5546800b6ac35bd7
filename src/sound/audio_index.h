#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/chance.h"
#include "engine/base/value.h"

namespace kv {

// Which sound belongs to what, from the content's index file. Sounds are named by refs: a path
// below the audio folder when it ends in ".ogg", else the name of an effect. What the index does
// not have reads as null.
class AudioIndex {
public:
    explicit AudioIndex(std::shared_ptr<const Value> data = nullptr) : data_(std::move(data)) {}

    bool loaded() const { return data_ && data_->is_map(); }

    const Value& operator[](std::string_view table) const;
    const Value& npc_set(std::int64_t npc_id) const;
    const Value& weapon_set(std::int64_t item_id) const;
    // What a kind of character shouts; `position` is what a skill's entry gives.
    const Value& skill_voice(const Value& position, std::string_view character) const;

private:
    const Value& item(std::string_view table, const Value& position) const;

    std::shared_ptr<const Value> data_;
};

// One of a list of refs, or the single one; "" when there is none.
std::string pick(const Value& refs, Chance& chance);

}  // namespace kv
