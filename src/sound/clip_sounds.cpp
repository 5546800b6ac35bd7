/*
 * Reads the file into tables of marks, one for each model and its clips. NPC ids and player kinds
 * then point to these tables, so those with the same model share one.
 */
#include "sound/clip_sounds.h"

#include <algorithm>

#include "engine/base/numbers.h"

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
        // A missing or negative number means a step, whose ref stays empty.
        const auto sound = entry[SOUND].as_int(-1);
        // A radius of 10 reaches 15 units; one of 4 would reach 6 and is raised to 8.
        ClipSound mark{.at = number(AT),
                       .volume = number(VOLUME),
                       .reach = std::max(number(RADIUS) * REACH_OF_RADIUS, LEAST_REACH),
                       .chance = number(CHANCE)};
        if (sound >= 0) mark.sound = sounds[static_cast<std::size_t>(sound)].text();
        // A numbered sound without a ref is dropped, or its empty name would pass for a step.
        if (sound < 0 || !mark.sound.empty()) marks.push_back(std::move(mark));
    }
    return marks;
}

}  // namespace

ClipSounds::ClipSounds(const Value& file)
    : models(static_cast<int>(file["models"].map().size())),
      sounds(static_cast<int>(file["sounds"].list().size())) {
    std::map<std::string, std::shared_ptr<const Model>> by_name;
    for (const auto& [name, clips] : file["models"].map()) {
        Model model;
        for (const auto& [clip, entries] : clips.map())
            model[clip] = read_marks(entries, file["sounds"]);
        by_name[name] = std::make_shared<const Model>(std::move(model));
    }
    for (const auto& [npc, model] : file["npcs"].map())
        npcs_[saturated<std::int32_t>(leading_int(npc))] = by_name[model.as_text()];
    for (const auto& [kind, model] : file["pc"].map()) players_[kind] = by_name[model.as_text()];
}

}  // namespace kv
