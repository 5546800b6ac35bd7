#include <gtest/gtest.h>

#include "app/modules.h"
#include "hud/menu_tiles.h"
#include "kit/ui_features.h"

namespace kv {
namespace {

// A wrong name would switch off what the table means, and nobody would hear of it.
TEST(Modules, have_the_names_that_tables_know_them_by) {
    for (const MenuGroup& group : menu_groups())
        for (const MenuTile& tile : group.tiles)
            EXPECT_TRUE(tile.module.empty() || MODULES.contains(tile.module)) << tile.module;
    for (const auto& feature : UiFeatures::all())
        EXPECT_TRUE(feature.module.empty() || MODULES.contains(feature.module)) << feature.module;
}

}  // namespace
}  // namespace kv
