/*
 * Opens the windows of a village one after another, switches the language while each is open, and
 * compares its texts with those after opening it again.
 */
#include <gmock/gmock.h>

#include "core/i18n.h"
#include "engine/base/text.h"
#include "support/village.h"

namespace kv {
namespace {

bool is_russian(const std::string& text) {
    std::string_view rest = text;
    while (!rest.empty())
        if (const char32_t letter = text::next(rest); letter >= U'А' && letter <= U'я') return true;
    return false;
}

// Names are as they are, in each of them.
TEST(Language, of_open_windows_changes_as_a_whole) {
    auto village = std::make_unique<Village>();
    for (const std::string& id : village->windows()) {
        // Needed when the window before has taken the village out of the world.
        if (!village->net.in_world()) village = std::make_unique<Village>();
        village->open(id);
        village->core.i18n.set_language("en");
        village->live(700);
        std::vector<std::string> changed = village->shown();
        village->open(id);
        const std::vector<std::string> anew = village->shown();
        // Russian text that the window opened anew shows as well is a name; the rest was left
        // behind by the switch.
        std::erase_if(changed, [&](const std::string& text) {
            return !is_russian(text) || std::ranges::count(anew, text) > 0;
        });
        EXPECT_THAT(changed, testing::IsEmpty()) << id;
        village->core.i18n.set_language("ru");
        village->live(700);
    }
}

}  // namespace
}  // namespace kv
