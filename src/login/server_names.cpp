/*
 * Gives worlds their display names. One function makes a plain numbered label, while the class
 * looks the id up in a fixed table and falls back to a translated text with the number for ids
 * outside it.
 */
#include "login/server_names.h"

#include <array>

#include "core/i18n.h"

namespace kv {
namespace {

// By id, from 1: worlds and routes with their rates first.
constexpr std::array NAMES{
    // clang-format off
    "Amberfall x50 [NEW]", "Brackwater x50 [NEW]", "Cinderholt x50 [NEW]", "Dunmere x50 [NEW]",
    "Eastmarch x50 [NEW]", "Fernhollow x50 [NEW]", "Greywick x50 [OLD]", "Harrowgate x50 [OLD]",
    "Ironbough x50 [OLD]", "Juniper Vale x50 [OLD]", "Kestrel Rock x50 [OLD]", "Larkspur x50 [OLD]",
    "Mistral Bay x50 [OLD]", "Northlight x50 [OLD]", "Oakenshore x50 [OLD]", "Pilgrim Sands x50 [OLD]",
    "Quarrystone x50 [OLD]", "Ravensford x50 [OLD]", "Amberfall x1200 [NEW]", "Brackwater x1200 [NEW]",
    "Cinderholt x1200 [NEW]", "Dunmere x1200 [NEW]", "Eastmarch x1200 [NEW]", "Fernhollow x1200 [OLD]",
    "Greywick x1200 [OLD]", "Harrowgate x1200 [OLD]", "Ironbough x1200 [OLD]", "Juniper Vale x1200 [OLD]",
    "Kestrel Rock x1200 [OLD]", "Larkspur x1200 [OLD]", "Mistral Bay x1200 [OLD]", "Northlight x1200 [OLD]",
    "Oakenshore x1200 [OLD]", "Pilgrim Sands x1200 [OLD]", "Quarrystone x1200 [OLD]",
    "Saltmarsh", "Thornwick", "Umbermoor", "Velden", "Westering", "Yarrowdale", "Zephyr Point",
    "Ashgrove", "Birchwater", "Copperhill", "Driftwood", "Elderbridge", "Foxglove", "Goldenrood",
    "Hazelmount", "Inkwell", "Jasper Cove", "Kingsfisher", "Lanternrest", "Millpond", "Nettlefield",
    "Otterbrook", "Pebblegate", "Quillhaven", "Rosemarket", "Silverfen", "Tallowmere", "Underhill",
    "Violet Reach", "Willowbank", "Yewcrossing", "Brightwater", "Candlewood", "Dovecote", "Emberlea",
    "Frostgarden",
    // clang-format on
};
// An id is a position in the table, so a line lost or added in the middle would rename every world
// after it; this stops the build when the count changes.
static_assert(NAMES.size() == 71);

}  // namespace

std::string world_label(int id) { return fill("Korvane · %d", id); }

std::string ServerNames::full(int id) const {
    // Ids start at 1, so id 1 reads place 0 and id 71 the last one. Zero and negative ids wrap to
    // huge unsigned values, so the single comparison below turns them away together with 72 and
    // above.
    const auto place = static_cast<std::size_t>(id) - 1;
    return place < NAMES.size() ? NAMES[place] : i18n_.t("Сервер %d", id);
}

}  // namespace kv
