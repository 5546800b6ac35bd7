#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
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
    const Model* of_npc(std::int32_t npc) const { return find(npcs_, npc); }
    const Model* of_player(const std::string& kind) const { return find(players_, kind); }

    int models = 0, sounds = 0;  // that the file has

private:
    template <class Who>
    using Models = std::unordered_map<Who, std::shared_ptr<const Model>>;

    template <class Who>
    static const Model* find(const Models<Who>& models, const Who& who) {
        const auto found = models.find(who);
        return found == models.end() ? nullptr : found->second.get();
    }

    Models<std::int32_t> npcs_;
    Models<std::string> players_;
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
