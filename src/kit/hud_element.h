#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/geometry.h"

namespace kv {

class Control;
class I18n;
class Node;

// What a control is to the player who arranges the HUD. Controls with one id are one element:
//
//     mark_hud(panel, {.id = "chat", .part = "_panel"});
struct HudElement {
    std::string id;
    // Names what the player may also arrange by itself: one of several controls of the element, or
    // something inside of one, such as a button.
    std::string part;
    std::string title;             // of the part, or of an element that `hud_kinds` lacks
    bool mirror = false;           // for the left hand, if `hud_kinds` lacks it
    std::optional<Vec2> empty_at;  // where the control shows that it has no children yet
};

inline constexpr std::string_view HUD_GROUP = "tyv_hud_el";

// Call it in the frame in which the control comes, and again when it becomes something else.
void mark_hud(Control& control, HudElement element);

// What the player can't arrange, but others keep clear of, too.
void mark_taken(Control& control);

// For what stands beside an element: its panel, or null when there is none, and where all that it
// shows lies on the screen, together or each by itself.
Control* hud_control(const Node& from, std::string_view id);
std::optional<Rect> hud_rect(const Node& from, std::string_view id);
std::vector<Rect> hud_rects(const Node& from, std::string_view id);

// Modules plan for the right hand and the safe part of the screen; for the left hand the HUD
// mirrors that. Where they would have to put what lies at this place, and the reverse.
Rect as_planned(const Node& from, Rect screen);

// The place itself, or one below all of these elements that it would lie on.
Rect clear_of(const Node& from, std::initializer_list<std::string_view> ids, Rect place);

// All others that show, but for those of one element, and where they are.
std::vector<const Control*> other_parts(const Control& part, std::string_view but = {});
std::vector<Rect> places_of(const std::vector<const Control*>& parts);
// The place that is nearest to the wanted one and free of these others, rather towards the middle
// of the room or above than elsewhere. `reach`: how far away it may be.
std::optional<Vec2> free_place(const Rect& room, const Rect& wanted, bool on_left,
                               const std::vector<Rect>& others, float reach = 480);

// Where a panel can stay open while one plays: below the small map and left of the buttons for
// fights. How far that is from the right and the top of `screen`.
Vec2 free_corner(const Control& screen);

// An element of the game's own HUD.
struct HudKind {
    std::string id, title;
    bool ghost = false;        // can be arranged while nothing of it shows
    bool mirror = false;       // for the left hand
    std::string mirror_about;  // the element that it stands beside, for the left hand
    std::string follow;        // the element that it moves and grows with
};

const std::vector<HudKind>& hud_kinds();  // who follows comes later

std::string hud_part_title(std::string_view part, const I18n& i18n);

}  // namespace kv
