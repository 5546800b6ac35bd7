#include "sound/clip_sounds.h"

#include <algorithm>

namespace kv {
namespace {

ClipSounds::Marks read_marks(const Value& entries, const Value& sounds) {
    enum { AT, SOUND, VOLUME, RADIUS, CHANCE };
    constexpr float LEAST_REACH = 8, REACH_OF_RADIUS = 1.5f;
    ClipSounds::Marks marks;
    for (const Value& entry : entries.list()) {
        const auto number = [&](std::size_t field) {
            return static_cast<float>(entry[field].as_real());
        };
        const auto sound = entry[SOUND].as_int(-1);
        ClipSound mark{.at = number(AT),
                       .volume = number(VOLUME),
                       .reach = std::max(number(RADIUS) * REACH_OF_RADIUS, LEAST_REACH),
                       .chance = number(CHANCE)};
        if (sound >= 0) mark.sound = sounds[static_cast<std::size_t>(sound)].text();
        if (sound < 0 || !mark.sound.empty()) marks.push_back(std::move(mark));
    }
    return marks;
}

}  // namespace

ClipSounds::ClipSounds(const Value& file) {
    for (const auto& [name, clips] : file["models"].map())
        for (const auto& [clip, entries] : clips.map())
            models_[name][clip] = read_marks(entries, file["sounds"]);
    for (const auto& [npc, model] : file["npcs"].map()) npcs_[npc] = model.as_text();
    for (const auto& [kind, model] : file["pc"].map()) players_[kind] = model.as_text();
}

const ClipSounds::Model* ClipSounds::find(const Names& names, std::string_view who) const {
    const auto name = names.find(who);
    if (name == names.end()) return nullptr;
    const auto model = models_.find(name->second);
    return model == models_.end() ? nullptr : &model->second;
}

}  // namespace kv
