/*
 * Edits the layout's data in place and keeps a copy from the start, which the destructor puts back
 * unless `save` ran. Each step first stores the whole data with `remember`, then writes, and
 * `undo` takes the last copy back. The selection is kept as an id and looked up at each use, so it
 * may be empty or name something that is not placed.
 */
#include "hud/hud_draft.h"

#include <algorithm>

namespace kv {

HudDraft::HudDraft(HudLayout& layout, Files& files) : profiles(files), layout_(layout) {
    layout_.sync();
    layout_.editing = true;
    at_first_ = layout_.data;
}

HudDraft::~HudDraft() {
    if (!saved_) layout_.data = at_first_;
    layout_.editing = layout_.edit_parts = false;
}

void HudDraft::save() {
    layout_.save();
    saved_ = true;
}

// --- the selected element ---

void HudDraft::select_next(int step) {
    std::vector<std::pair<float, std::string>> order;  // from top to bottom
    for (const auto& [id, placed] : layout_.placed)
        if (placed.edit) order.emplace_back(placed.rect.at.y, id);
    if (order.empty()) return;
    std::ranges::sort(order);
    const int count = static_cast<int>(order.size());
    const auto now = std::ranges::find(order, selected_, &decltype(order)::value_type::second);
    int next = step > 0 ? 0 : count - 1;
    // Adding `count` keeps the remainder from going negative: of 5 elements, a step of -1 from
    // index 0 gives (0 - 1 + 5) % 5 = 4, the last one.
    if (now != order.end()) next = (static_cast<int>(now - order.begin()) + step + count) % count;
    selected_ = order[static_cast<std::size_t>(next)].second;
}

const HudPlaced* HudDraft::placed() const { return layout_.placed.find(selected_); }

bool HudDraft::moves_along(const HudPlaced& other) const {
    // Climbs from one `follow` id to the next until it meets the selected element, or an id that
    // is not placed, which gives null and so false.
    const HudPlaced* lead = &other;
    while (lead && lead->follow != selected_) lead = layout_.placed.find(lead->follow);
    return lead;
}

void HudDraft::settle() {
    layout_.apply();  // the finger may have moved it in this very frame
    put(place());
}

HudPlace HudDraft::place() const {
    HudPlace place = layout_.element_values(selected_);
    if (const HudPlaced* shown = placed()) place.shift = shown->move.shift;
    return place;
}

// --- steps ---

void HudDraft::remember() {
    constexpr std::size_t MOST = 40;
    steps_.push_back(layout_.data);
    if (steps_.size() > MOST) steps_.erase(steps_.begin());
}

void HudDraft::undo() {
    if (steps_.empty()) return;
    layout_.data = std::move(steps_.back());
    steps_.pop_back();
}

void HudDraft::toggle_hidden() {
    // Checked before `remember`, so that a refused press leaves no step for `undo` to spend.
    if (selected_.empty() || !HudLayout::can_hide(selected_)) return;
    remember();
    HudPlace place = layout_.element_values(selected_);
    place.hidden = !place.hidden;
    put(place);
}

void HudDraft::reset_element() {
    if (selected_.empty()) return;
    remember();
    put({});
}

void HudDraft::reset_all() {
    remember();
    layout_.data.clear();
    selected_.clear();
}

void HudDraft::show_all() {
    remember();
    // Goes over a copy, as `put_element` may change the data during the loop.
    for (auto [id, place] : HudPlaces(layout_.data)) {
        place.hidden = false;
        layout_.put_element(id, place);
    }
}

void HudDraft::load_profile(int slot) {
    const auto profile = profiles.profile(layout_.hand, slot);
    if (!profile) return;
    remember();
    layout_.data.clear();
    for (const auto& [id, place] : *profile) layout_.put_element(id, place);
    selected_.clear();
}

void HudDraft::save_profile(int slot) { profiles.set_profile(layout_.hand, slot, layout_.data); }

bool HudDraft::has_profile(int slot) const {
    return profiles.profile(layout_.hand, slot).has_value();
}

void HudDraft::set_edits_parts(bool on) {
    layout_.edit_parts = on;
    const HudPlaced* shown = placed();
    if (!shown) return;
    // A whole gives up the selection when its parts become editable; the other way round, a part
    // hands it to its whole.
    if (on && shown->has_parts) selected_.clear();
    if (!on && !shown->whole.empty()) selected_ = std::string(shown->whole);
}

}  // namespace kv
