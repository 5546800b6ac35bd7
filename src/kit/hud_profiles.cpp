/*
 * Stores arrangements of the HUD in one configuration file, with a section for each hand and slot
 * such as "left_2", next to the editor's snap setting.
 */
#include "kit/hud_profiles.h"

namespace kv {
namespace {

constexpr auto SAVED = "saved";  // also in a profile that changes nothing

std::string section_of(Hand hand, int slot) {
    return (hand == Hand::left ? "left_" : "right_") + std::to_string(slot);
}

}  // namespace

std::optional<HudPlaces> HudProfiles::profile(Hand hand, int slot) const {
    const std::string section = section_of(hand, slot);
    // Tells a free slot from a saved arrangement without entries, which gives an empty map.
    if (!file_.get(section, SAVED).as_bool()) return {};
    HudPlaces places;
    // The SAVED entry is met here too, but it is no list of four and is left out.
    for (const auto& [id, value] : file_.section(section))
        if (const auto place = HudPlace::of(value)) places.set(id, *place);
    return places;
}

void HudProfiles::set_profile(Hand hand, int slot, const HudPlaces& places) {
    const std::string section = section_of(hand, slot);
    // Otherwise ids that the new arrangement lacks would remain from the old one.
    file_.erase(section);
    file_.set(section, SAVED, true);
    for (const auto& [id, place] : places) file_.set(section, id, place.value());
    file_.save_soon(files_, PATH);
}

void HudProfiles::set_snap(bool on) {
    file_.set("edit", "snap", on);
    file_.save_soon(files_, PATH);
}

}  // namespace kv
