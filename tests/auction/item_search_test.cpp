/*
 * Checks how typed words find items, and how search text is made fit for a command.
 */
#include "auction/item_search.h"

#include <gmock/gmock.h>

#include "support/test_client.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::ElementsAre;

// The index is built over several frames, so find waits for prepare. An exact name comes first,
// the order of words doesn't matter, and a blank search finds nothing, even with a blank name in
// the table.
TEST(ItemSearch, finds_the_likeliest_first) {
    TestClient client;
    WorldFiles(client.tree.service<Files>()).write("data/items.json", R"({
        "5": {"name": "Длинный лук ветра"}, "3": {"name": "Лук ветра"}, "9": {"name": "Лук"},
        "7": {"name": "Стрела", "add_name": "для лука"}, "8": {"name": " "}})");
    auto& search = client.tree.root().make<ItemSearch>();
    while (!search.prepare()) client.frame();
    EXPECT_THAT(search.find("лук"), ElementsAre(9, 3, 7, 5));
    EXPECT_THAT(search.find("ветра ЛУК"), ElementsAre(3, 5));
    EXPECT_THAT(search.find("#7"), ElementsAre(7));
    EXPECT_THAT(search.find("лук", 2), ElementsAre(9, 3));
    EXPECT_THAT(search.find(" "), ElementsAre());
}

// Blank text becomes "-", so its place in the command isn't empty.
TEST(ItemSearch, texts_for_the_server_hold_no_separators) {
    const std::pair<std::string, std::string> cases[]{
        {"  ", "-"}, {" ме|ч;\\\n ", "меч"}, {std::string(60, 'a'), std::string(40, 'a')}};
    for (const auto& [typed, sent] : cases) EXPECT_EQ(search_text(typed), sent);
}

}  // namespace
}  // namespace kv
