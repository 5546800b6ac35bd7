/*
 * Checks the parts of the map that need no window: reading zones and finding the one around a
 * position, merging height levels of squares, and loading pictures in the background with a small
 * store of recent ones. Zones come from short JSON texts through zones(), so a case shows its
 * whole input. The picture tests write real PNG files and run frames until loading has ended, as
 * find() returns nothing at first and merely starts the work.
 */
#include "hud/map_model.h"

#include <gmock/gmock.h>

#include "core/i18n.h"
#include "engine/base/json.h"
#include "engine/files/image_codec.h"
#include "hud/map_pictures.h"
#include "hud/map_points.h"
#include "support/test_client.h"
#include "support/wait_until.h"
#include "support/world_files.h"

namespace kv {
namespace {

std::vector<MapZone> zones(std::string_view records) {
    return read_zones(parse_json(records, "test").list());
}

TEST(Zones, the_lowest_one_around_a_place_counts) {
    // Zone 1 has no height limits and catches what the others leave, such as height -1. Zone 4
    // covers height 0 too, but its "sq" entry keeps it from being chosen at (10, 10).
    const auto all = zones(R"([
        {"id": 1, "image": "a", "x0": 0, "x1": 1000, "y0": 0, "y1": 1000},
        {"id": 2, "image": "b", "x0": 0, "x1": 1000, "y0": 0, "y1": 1000, "bottom": 0, "top": 900},
        {"id": 3, "image": "c", "x0": 0, "x1": 500, "y0": 0, "y1": 500, "bottom": 100, "top": 200},
        {"id": 4, "image": "d", "x0": 0, "x1": 500, "y0": 0, "y1": 500, "bottom": 0, "top": 1,
         "sq": [1, 1]}])");
    // Heights include both ends: 200 still gives zone 3, and 201 gives zone 2. In the plane the
    // lower edge belongs to the zone and the upper one does not, so x = 500 leaves zone 3 and x =
    // 1000 leaves them all.
    struct {
        Vec3 pos;
        int id;  // 0: none
    } const cases[]{{{10, 10, 0}, 2},  {{10, 10, 100}, 3},  {{10, 10, 200}, 3}, {{10, 10, 201}, 2},
                    {{10, 10, -1}, 1}, {{500, 10, 150}, 2}, {{1000, 10, 0}, 0}, {{0, 0, 150}, 3}};
    for (const auto& [pos, id] : cases) {
        const MapZone* zone = find_zone(all, pos);
        EXPECT_EQ(zone ? zone->id : 0, id) << pos.x << " " << pos.z;
    }
}

TEST(Zones, without_an_english_name_keep_their_own) {
    const auto all = zones(R"([
        {"name": "Гавань", "name_en": "Harbour", "x0": 0, "x1": 9, "y0": 0, "y1": 9},
        {"name": "Холмы", "x0": 0, "x1": 9, "y0": 0, "y1": 9}])");
    TestClient client;
    I18n& i18n = client.core.i18n;
    i18n.set_language("en");
    EXPECT_EQ(all[0].name_in(i18n), "Harbour");
    EXPECT_EQ(all[1].name_in(i18n), "Холмы");
}

TEST(Zones, without_a_height_are_left_out_where_others_show_the_same_picture) {
    // Zone 1 goes because zone 2 shows picture "a" with a height. Zone 3 has no height either, but
    // nobody shares its picture.
    const auto all = zones(R"([
        {"id": 1, "image": "a", "w": 8, "h": 8, "x0": 0, "x1": 9, "y0": 0, "y1": 9},
        {"id": 2, "image": "a", "w": 8, "h": 8, "x0": 0, "x1": 9, "y0": 0, "y1": 9, "top": 5},
        {"id": 3, "image": "b", "w": 8, "h": 8, "x0": 0, "x1": 9, "y0": 0, "y1": 9}])");
    std::vector<int> ids;
    for (const MapZone& zone : all) ids.push_back(zone.id);
    EXPECT_THAT(ids, testing::ElementsAre(2, 3));
}

TEST(Zones, with_damaged_numbers_are_absent_or_have_no_picture) {
    // None of the three survives: no width between 5 and 5, a bare number instead of a record, and
    // an edge far beyond the usable range.
    EXPECT_TRUE(zones(R"([{"id": 1, "image": "a", "x0": 5, "x1": 5, "y0": 0, "y1": 9}, 7,
                          {"id": 2, "image": "a", "x0": 0, "x1": 1e300, "y0": 0, "y1": 9}])")
                    .empty());
    const auto bare =
        zones(R"([{"id": 1, "image": "a", "w": 0, "h": 8, "x0": 0, "x1": 9, "y0": 0, "y1": 9}])");
    ASSERT_EQ(bare.size(), 1u);
    // A picture of width 0 costs the zone its image, not its existence; the scale is then 0
    // instead of a division by zero.
    EXPECT_EQ(bare[0].image, "");
    EXPECT_EQ(bare[0].scale(), 0);
}

TEST(MapPoints, merge_the_levels_of_neighbouring_squares) {
    MapPoints points;
    // Pairs of columns and rows become one square. (0, 0) and (1, 1) join, with the lowest of 5
    // and 3 and the highest of 9 and 4. Column -1 rounds down to -1; cutting towards zero would
    // mix it into square 0.
    points.levels = {{0, 0, 5, 9}, {1, 1, 3, 4}, {2, 0, 20, 30}, {-1, 0, 1, 1}};
    std::map<std::pair<int, int>, std::pair<int, int>> merged;
    for (const auto& [column, row, lowest, highest] : points.merged_levels(2))
        merged[{column, row}] = {lowest, highest};
    EXPECT_EQ(merged, (decltype(merged){{{-1, 0}, {1, 1}}, {{0, 0}, {3, 9}}, {{1, 0}, {20, 30}}}));
}

class MapPicturesTest : public testing::Test, protected TestClient {
protected:
    MapPicturesTest() {
        WorldFiles content(files);
        const Bytes file = encode_png(Image(8, 8, WHITE), 1);
        for (const char* name : {"a", "b", "c", "d", "e"}) content.write(name, text_of(file));
        content.write("bad", "no picture");
    }
    TexturePtr load(const std::string& path) {
        // The first find() starts the load, the frames let it finish, and the second find()
        // fetches the result, null if reading failed.
        pictures.find(path);
        wait_until([&] {
            frame();
            return !pictures.is_loading(path);
        });
        return pictures.find(path);
    }
    // Asking is not free of effects: find() on a dropped picture starts loading it again, so a
    // test asks for the dropped one last.
    bool is_kept(const std::string& path) { return pictures.find(path) != nullptr; }

    MapPictures& pictures = tree.root().make<MapPictures>();
};

TEST_F(MapPicturesTest, come_later_and_only_the_last_ones_stay) {
    EXPECT_FALSE(pictures.find("a"));
    EXPECT_TRUE(pictures.is_loading("a"));
    for (const char* name : {"a", "b", "c", "d"}) EXPECT_TRUE(load(name)) << name;
    for (const char* name : {"b", "c", "d"}) EXPECT_TRUE(is_kept(name)) << name;
    EXPECT_FALSE(is_kept("a"));  // is read again now
}

TEST_F(MapPicturesTest, stay_while_somebody_shows_them) {
    // The held pointer keeps "a" in the store although it is the oldest, so "b" has to go when "d"
    // arrives.
    const TexturePtr shown = load("a");
    for (const char* name : {"b", "c", "d"}) load(name);
    EXPECT_EQ(pictures.find("a"), shown);
    EXPECT_FALSE(is_kept("b"));
}

TEST_F(MapPicturesTest, that_cannot_be_read_are_told_once) {
    // Four attempts on two paths: a path that failed warns the first time only.
    expected_warnings = 2;
    for (const char* name : {"missing", "bad"})
        for (int i = 0; i < 2; ++i) EXPECT_FALSE(load(name));
}

}  // namespace
}  // namespace kv
