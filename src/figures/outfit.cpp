/*
 * Works out from the worn items which model files make up a player, and which hair and face
 * pictures go with a look. Armour is laid on slot by slot in a fixed order, where a later piece
 * may push out parts of an earlier one; weapons follow. A hair mode, such as dress settles,
 * decides in Head whether hair is shown and which.
 */
#include "figures/outfit.h"

#include <algorithm>
#include <array>
#include <set>

namespace kv {
namespace {

// Values of an item's `body_part`.
constexpr int COVERS_NOTHING_NEW = 0, COVERS_LEGS = 15, COVERS_ALL = 16;

constexpr std::array ARMOUR_SLOTS{SLOT_CHEST, SLOT_LEGS, SLOT_GLOVES, SLOT_FEET, SLOT_BACK,
                                  SLOT_HEAD,  SLOT_HAIR, SLOT_HAIR2,  SLOT_UNDER};
constexpr std::array BODY_SLOTS{"upper", "lower", "gloves", "boots"};

template <class List>
bool holds(const List& list, const auto& value) {
    return std::ranges::find(list, value) != std::end(list);
}

bool is_hidden(VisualSlot slot, std::int64_t chest, std::int64_t cloak) {
    // A piece that covers all hides legs, gloves, feet, head and under; worn in the cloak's slot,
    // it hides the chest too.
    const bool full_body = chest == COVERS_ALL || cloak == COVERS_ALL;
    constexpr std::array BELOW{SLOT_LEGS, SLOT_GLOVES, SLOT_FEET, SLOT_HEAD, SLOT_UNDER};
    return (full_body && holds(BELOW, slot)) || (cloak == COVERS_ALL && slot == SLOT_CHEST) ||
           (chest == COVERS_LEGS && slot == SLOT_LEGS);
}

}  // namespace

void Outfit::dress(const std::string& model, const VisualItems& items, const Index& index) {
    const auto body_part = [&](VisualSlot slot) {
        // An empty slot gives -1, which equals none of the body part values above.
        return items[slot] > 0 ? (*index(items[slot]))["body_part"].as_int(-1) : -1;
    };
    const std::int64_t chest = body_part(SLOT_CHEST), cloak = body_part(SLOT_BACK);

    std::set<std::string> covered;
    for (const VisualSlot slot : ARMOUR_SLOTS) {
        if (items[slot] <= 0 || is_hidden(slot, chest, cloak)) continue;
        const auto entry = index(items[slot]);
        const Value& item = *entry;
        if (item["type"].text() != "armor") continue;
        // Gathered apart and merged after the loop, so that two parts of one item on the same
        // place don't push each other out.
        std::set<std::string> covered_now;
        for (const Value& part : item["parts"][model].list()) {
            const std::string& place = part["slot"].text();
            if (covered.contains(place)) {
                // A piece that covers nothing new yields to what is there. Any other replaces it:
                // gloves worn with a chest piece that brought its own "gloves" part throw that
                // part out.
                if (item["body_part"].as_int(-1) == COVERS_NOTHING_NEW) continue;
                std::erase_if(parts, [&](const Part& under) { return under.slot == place; });
                covered.erase(place);
            }
            const bool covers = holds(BODY_SLOTS, place);
            if (covers) covered_now.insert(place);
            parts.push_back({part["glb"].text(), place, covers});
        }
        covered.merge(covered_now);
        // Once it is "none", the mode stays so; until then the last item that names one wins.
        if (const std::string& hair = item["hair"].text(); !hair.empty() && hair_mode != "none")
            hair_mode = hair;
    }

    // The same id in SLOT_RHAND and SLOT_LRHAND is one weapon and is armed once.
    for (const VisualSlot slot : {SLOT_RHAND, SLOT_LHAND, SLOT_LRHAND})
        if (slot != SLOT_LRHAND || items[slot] != items[SLOT_RHAND])
            arm(items[slot], index, slot == SLOT_LHAND);
}

void Outfit::arm(std::int32_t id, const Index& index, bool left) {
    if (id <= 0) return;
    const auto entry = index(id);
    const Value& item = *entry;
    if (item["type"].text() != "weapon") return;
    int number = 0;
    for (const Value& model : item["models"].list())
        weapons.push_back(
            {model["glb"].text(), id, number++, left || model["hand"].text() == "left"});
    if (!left) anim_suffix = item["anim_suffix"].as_text("Hand");
}

Head::Head(const Value& manifest, const PlayerLook& look, const std::string& hair_mode) {
    const auto picture = [&](const std::string& part, const char* files, int number) {
        return number < 0 ? std::string()
                          : manifest["parts"][part][files][static_cast<std::size_t>(number)].text();
    };
    const Value& styles = manifest["hair_styles"];
    // An unknown style falls back to the first.
    const bool known = look.hair_style >= 0 && look.hair_style < std::ssize(styles.list());
    const Value& style = styles[known ? static_cast<std::size_t>(look.hair_style) : 0];
    if (hair_mode != "none") hair = style[hair_mode].as_text(manifest["slots"]["hair"].text());
    if (!hair.empty()) {
        // The first colour is the one that the part has by itself.
        hair_colour = picture(hair, "color_files", look.hair_color);
        // A hair part without a picture for this colour borrows that of the style's bh part, even
        // for colour 0.
        if (hair_colour.empty())
            hair_colour = picture(style["bh"].text(), "color_files", look.hair_color);
        else if (look.hair_color == 0)
            hair_colour.clear();
    }
    // Face 0 or less gives -1 and so no picture; face 2 gives the picture at index 1.
    face = picture(manifest["slots"]["face"].text(), "texture_variant_files",
                   std::max(look.face, 0) - 1);
}

}  // namespace kv
