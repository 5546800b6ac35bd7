#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/value.h"

namespace kv {

// A sound at a moment of a clip.
struct ClipSound {
    float at = 0;       // seconds into the clip
    std::string sound;  // a ref; "" for a step on whatever the feet stand on
    float volume = 1;
    float reach = 8;   // scene units
    float chance = 0;  // percent; 0: always

    bool is_step() const { return sound.empty(); }
};

// The sounds of all models' clips, from the content's file.
class ClipSounds {
public:
    using Marks = std::vector<ClipSound>;
    using Model = std::map<std::string, Marks, std::less<>>;  // by clip

    ClipSounds() = default;
    explicit ClipSounds(const Value& file);

    // Null when there is nothing to be heard.
    const Model* of_npc(std::int32_t npc) const { return find(npcs_, std::to_string(npc)); }
    const Model* of_player(std::string_view kind) const { return find(players_, kind); }

    std::size_t models() const { return models_.size(); }

private:
    using Names = std::map<std::string, std::string, std::less<>>;

    const Model* find(const Names& names, std::string_view who) const;

    std::map<std::string, Model, std::less<>> models_;
    Names npcs_, players_;  // to models
};

// Whether a clip has come past a moment between two looks at it. One that has begun since was
// before its start then.
struct ClipWay {
    float from = -1, to = 0;  // seconds
    bool wrapped = false;     // has begun anew in between

    bool passes(float moment) const {
        return wrapped ? moment > from || moment <= to : moment > from && moment <= to;
    }
};

}  // namespace kv
