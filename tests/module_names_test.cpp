#include <gtest/gtest.h>

#include "app/modules.h"
#include "kit/ui_features.h"

namespace kv {
namespace {

// A wrong name would switch off what the table means, and nobody would hear of it.
TEST(Modules, have_the_names_that_tables_know_them_by) {
    for (const auto& feature : UiFeatures::all())
        EXPECT_TRUE(feature.module.empty() || MODULES.contains(feature.module)) << feature.module;
}

}  // namespace
}  // namespace kv
