#include "world/name_room.h"

#include <gmock/gmock.h>

namespace kv {
namespace {

TEST(Names, give_way_to_nearer_ones) {
    const Rect near{{0, 0}, {4, 1}}, beside{{5, 0}, {4, 1}}, behind{{2, 0.5f}, {4, 1}};
    EXPECT_THAT(lifts(std::vector{near, beside}), testing::ElementsAre(0, 0));
    EXPECT_THAT(lifts(std::vector{near, beside, behind}), testing::ElementsAre(0, 0, 0.5f));
    EXPECT_THAT(lifts(std::vector{near, near, near, near}), testing::ElementsAre(0, 1, 2, 0))
        << "a tower of names would tell nobody whose they are";
}

}  // namespace
}  // namespace kv
