/*
 * Writes small JSON files into a test world and reads them back, either whole or as packed tables
 * that hand out single records. Pointers are compared as well as values, to tell a kept record or
 * table from one that was read anew. Missing and damaged files must come out as empty data.
 */
#include "core/tables.h"

#include <gtest/gtest.h>

#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {
namespace {

class TablesTest : public testing::Test {
protected:
    // Has to stay the first member, as the two below are set up from it.
    TestClient engine;
    WorldFiles world{engine.files};
    Tables& tables = engine.core.tables;
};

TEST_F(TablesTest, records_of_a_large_table_are_read_one_by_one) {
    world.write("a.json",
                R"({"2": {"name": "old"}, "n": 5, "1": {"name": "Меч"}, "2": {"x": [1]}})");
    EXPECT_FALSE(tables.is_read("world:/a.json"));
    const auto table = tables.packed("world:/a.json");
    EXPECT_TRUE(tables.is_read("world:/a.json"));
    EXPECT_EQ((*table->entry("1"))["name"].text(), "Меч");
    EXPECT_EQ(*table->entry("2"), (Value::Map{{"x", Value::List{1}}})) << "the last of equal keys";
    EXPECT_EQ(table->entry("1"), table->entry("1")) << "read once";
    // "n" is in the file but holds 5 and not an object, so it counts as missing just like "3".
    for (const char* missing : {"n", "3", ""}) EXPECT_TRUE(table->entry(missing)->is_null());
    EXPECT_EQ(tables.packed("world:/none.json")->size(), 0);
}

TEST_F(TablesTest, a_bounded_number_of_records_stays_at_hand) {
    std::string text = "{";
    for (std::size_t i = 0; i <= PackedTable::HOT_MAX; ++i)
        text += fill("%s\"%d\": {\"i\": %d}", i > 0 ? "," : "", i, i);
    const PackedTable table(text + "}", "test");
    const auto first = table.entry("0");
    for (std::size_t i = 1; i < PackedTable::HOT_MAX; ++i) table.entry(std::to_string(i));
    EXPECT_EQ(table.entry("0"), first);
    // Asking for "0" again just before does not save it: the first record beyond the limit still
    // pushes it out.
    table.entry(std::to_string(PackedTable::HOT_MAX));
    EXPECT_NE(table.entry("0"), first);
    EXPECT_EQ(*table.entry("0"), *first);
}

TEST_F(TablesTest, threads_that_ask_at_once_get_the_same_table) {
    world.write("a.json", R"({"1": {}})");
    std::vector<std::shared_ptr<const PackedTable>> packed(8);
    std::vector<std::shared_ptr<const Value>> whole(8);
    std::vector<Job> jobs;
    // Each job writes to its own slot, so the vectors need no lock; all jobs are joined before the
    // slots are read.
    for (std::size_t i = 0; i < packed.size(); ++i)
        jobs.push_back(engine.workers.run("test", Priority::high, [&, i](StopFlag) {
            packed[i] = tables.packed("world:/a.json");
            whole[i] = tables.whole("world:/a.json");
        }));
    for (Job& job : jobs) job.join();
    for (const auto& table : packed) EXPECT_EQ(table, packed[0]);
    for (const auto& table : whole) EXPECT_EQ(table, whole[0]);
    tables.forget("world:/a.json");
    // packed[0] still holds the old table, so the new one cannot get the same address by chance.
    EXPECT_NE(tables.packed("world:/a.json"), packed[0]);
}

TEST_F(TablesTest, what_is_missing_or_damaged_is_empty_with_a_warning) {
    world.write("list.json", "[1]");
    world.write("cut.json", R"({"1": {)");
    // Three paths read twice make six reads but four warnings, so not every repeated read warns
    // again.
    engine.expected_warnings = 4;
    for (const char* path : {"world:/none.json", "world:/list.json", "world:/cut.json"})
        for (int twice = 0; twice < 2; ++twice) EXPECT_TRUE(tables.whole(path)->is_null()) << path;
}

}  // namespace
}  // namespace kv
