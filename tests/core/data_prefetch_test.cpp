/*
 * Checks when DataPrefetch reads the game's tables in the background: all at once on a strong
 * device, and mostly after the loading screen on a weak one. A test picks the tier, calls start()
 * and then runs frames until a table counts as read. Workers take real time while the game's clock
 * is moved by hand, so the waiting times can be tested exactly.
 */
#include "core/data_prefetch.h"

#include <gtest/gtest.h>

#include <optional>

#include "core/core.h"
#include "support/test_ui.h"
#include "support/wait_until.h"
#include "support/world_files.h"

namespace kv {
namespace {

constexpr auto ITEMS = "world:/data/items.json", QUESTS = "world:/data/quests.json",
               ENGLISH_QUESTS = "world:/data/en/quests.json";

// All tables are there, if empty.
void write_tables(WorldFiles& world) {
    for (const char* name : {"skills", "items", "sysmsg", "sysstring", "npcs", "skill_anims",
                             "npc_skills", "npc_skill_fx", "npc_skill_anims", "debuffs", "actions",
                             "pet_actions", "henna", "recipes", "skills_index", "quests"})
        world.write(fill("data/%s.json", name), "{}");
    world.write("data/en/quests.json", "{}");
    world.write("characters/players_index.json", "{}");
}

class DataPrefetchTest : public testing::Test {
protected:
    // Members are destroyed in reverse order, so the core would go before the engine whose tree
    // holds the prefetch node. Leaving first lets that happen while the core still exists.
    ~DataPrefetchTest() override { engine.leave(); }

    void start() {
        // Set before the core is made, so that the device tier is known from its beginning.
        engine.environment.variables["TYV_DEVICE_TIER"] = tier;
        core.emplace(engine);
        // Stands for a loading screen over the world. It is set before the node exists, so the
        // node finds it from its first frame.
        core->power.world.covered = true;
        write_tables(world);
        engine.tree.root().make<DataPrefetch>();
    }
    void wait_for(const char* table) {
        wait_until([&] {
            engine.frame(1);  // however long the workers take, the game's time hardly moves
            return core->tables.is_read(table);
        });
    }

    TestUi engine;
    WorldFiles world{engine.files};
    std::optional<Core> core;
    const char* tier = "2";
};

TEST_F(DataPrefetchTest, reads_all_tables_and_again_in_another_language) {
    start();
    wait_for(QUESTS);
    EXPECT_TRUE(core->tables.is_read(ITEMS));
    core->i18n.set_language("en");
    wait_for(ENGLISH_QUESTS);
}

TEST_F(DataPrefetchTest, on_a_weak_device_most_waits_until_the_world_has_loaded) {
    tier = "0";
    start();
    wait_for(ITEMS);
    // Fifty seconds are still under the limit of a minute, so the quests must wait for the screen
    // to go.
    engine.advance(50'000);
    EXPECT_FALSE(core->tables.is_read(QUESTS));
    core->power.world.covered = false;
    wait_for(QUESTS);
}

TEST_F(DataPrefetchTest, on_a_weak_device_no_loading_screen_holds_it_up_for_more_than_a_minute) {
    tier = "0";
    start();
    wait_for(ITEMS);
    // The screen still covers the world; just over a minute has passed, and that alone must let
    // the rest be read.
    engine.advance(60'100);
    wait_for(QUESTS);
}

}  // namespace
}  // namespace kv
