#pragma once

#include <string>
#include <vector>

#include "kit/hud_layout.h"
#include "kit/hud_profiles.h"

namespace kv {

// The arrangement of the HUD while the player works on it. What he does not save ends with it.
class HudDraft {
public:
    HudDraft(HudLayout& layout, Files& files);
    ~HudDraft();

    const HudLayout& layout() const { return layout_; }
    bool is_changed() const { return layout_.data != at_first_; }
    void save();

    // --- the element that he works on; its id is "" when there is none ---

    const std::string& selected() const { return selected_; }
    void select(std::string id) { selected_ = std::move(id); }
    void select_next(int step);
    const HudPlaced* placed() const;  // null: not on the screen
    bool moves_along(const HudPlaced& other) const;

    HudPlace place() const;  // with the shift that the screen has room for
    void put(const HudPlace& place) { layout_.put_element(selected_, place); }
    void settle();  // no farther than it is shown

    // --- steps, each of which can be taken back ---

    void remember();  // how it is now, before a change by `put`
    void undo();
    void toggle_hidden();
    void reset_element();
    void reset_all();
    void show_all();
    void load_profile(int slot);

    void save_profile(int slot);
    bool has_profile(int slot) const;
    void set_edits_parts(bool on);  // single buttons instead of their groups

    HudProfiles profiles;

private:
    HudLayout& layout_;
    HudPlaces at_first_;
    bool saved_ = false;
    std::string selected_;
    std::vector<HudPlaces> steps_;
};

}  // namespace kv
