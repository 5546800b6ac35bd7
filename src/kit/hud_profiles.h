#pragma once

#include <optional>

#include "engine/files/config_file.h"
#include "kit/hud_place.h"

namespace kv {

// What the editor of the HUD remembers: arrangements to return to, in slots from 1 on for each
// hand, and whether it snaps to edges.
class HudProfiles {
public:
    explicit HudProfiles(Files& files) : files_(files) { file_.load(files, PATH); }

    static constexpr auto PATH = "user:/hud_profiles.cfg";

    std::optional<HudPlaces> profile(Hand hand, int slot) const;  // none: the slot is free
    void set_profile(Hand hand, int slot, const HudPlaces& places);

    bool snap_on() const { return file_.get("edit", "snap").as_bool(true); }
    void set_snap(bool on);

private:
    Files& files_;
    ConfigFile file_;
};

}  // namespace kv
