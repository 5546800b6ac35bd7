#include "sampleworld/land.h"

#include <gtest/gtest.h>

#include <set>

#include "net/game_messages.h"
#include "net/ground_item_messages.h"
#include "net/world_messages.h"
#include "sampleworld/scenery.h"
#include "sampleworld/village.h"
#include "support/realm_session.h"

namespace kv::sample {
namespace {

TEST(SampleLand, everything_that_stands_in_it_has_a_mesh_and_stands_on_the_ground) {
    std::set<std::string> meshes;
    for (const auto& [name, model] : scenery()) EXPECT_TRUE(meshes.insert(name).second);
    for (const Prop& prop : props()) {
        ASSERT_TRUE(meshes.contains(prop.mesh)) << prop.mesh;
        EXPECT_LT(height({prop.at.x, prop.at.z}), prop.at.y + 0.5f) << prop.mesh;
    }
}

TEST(SampleLand, the_realm_takes_players_to_free_and_dry_ground_in_both_towns) {
    RealmSession session(realm::with("towns"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    for (const char* command : {"goto 1", "goto 2"}) {
        session.net.send(BypassRequest{command});
        const auto notice = session.hears<TeleportNotice>([](const auto&) { return true; });
        ASSERT_TRUE(notice) << command;
        const Vec3 arrival = standing(notice->pos) - START;
        const Vec2 place(arrival.x, arrival.z);
        EXPECT_NEAR(height(place), arrival.y, 0.2f) << command;
        EXPECT_LT(slope(place), 0.1f) << command;
        const Water* water = water_at(place);
        EXPECT_TRUE(!water || water->top < height(place)) << command;
        for (const Prop& prop : props())
            EXPECT_GT(level_distance(prop.at, arrival), 1.5f) << command << " " << prop.mesh;
    }
}

TEST(SampleLand, what_lies_in_the_village_is_not_within_anything) {
    RealmSession session(realm::with("ground_items"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    for (int thing = 0; thing < 3; ++thing) {
        const auto found = session.hears<SpawnItem>([](const auto&) { return true; });
        ASSERT_TRUE(found);
        for (const Prop& prop : props())
            EXPECT_GT(level_distance(prop.at, standing(found->pos) - START), 1.5f)
                << found->item_id << " " << prop.mesh;
    }
}

}  // namespace
}  // namespace kv::sample
