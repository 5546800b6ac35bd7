/*
 * Runs the map window, the minimap and the quest journal together in a small test world with a
 * world map and one valley. Positions are checked by turning world points into pixels with
 * on_map(), and texts by reading what is shown. The window starts on the world map and changes to
 * the zone once its picture is loaded, so tests about the zone go through open_zone(), which waits
 * for that. Marks, party points and the player's own position are shared through MapModel, which
 * the tests also read directly.
 */
#include "hud/map_window.h"

#include <gmock/gmock.h>

#include "engine/files/image_codec.h"
#include "faces/coordinates.h"
#include "faces/party.h"
#include "hud/map_model.h"
#include "hud/map_view.h"
#include "hud/minimap.h"
#include "hud/minimap_view.h"
#include "hud/quests_window.h"
#include "net/quest_messages.h"
#include "support/shown_texts.h"
#include "support/test_world.h"
#include "support/wait_until.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::Not;

// Gives a white square as the contents of a PNG file, since the map needs pictures that can really
// be decoded.
std::string picture(int edge) {
    return std::string(text_of(encode_png(Image(edge, edge, WHITE), 1)));
}

// The world is 20 000 units wide on 1000 pixels, the valley in its middle 4000 on 100.
struct Content : Module {
    static constexpr std::string_view MODULE = "01_content";

    // Writes the files from a module because the base class receives the modules in its
    // constructor; the body of the fixture's own constructor would run after the world is set up.
    void ready() override {
        WorldFiles content(service<Files>());
        content.write(
            "ui/map/worldmap.json",
            R"({"w": 1000, "h": 1000, "x0": -10000, "x1": 10000, "y0": -10000, "y1": 10000})");
        content.write("ui/map/worldmap.png", picture(1000));
        content.write("ui/map/loc/index.json", R"({"zones": [{"id": 3, "name": "Долина",
            "image": "valley.png", "w": 100, "h": 100,
            "x0": -2000, "x1": 2000, "y0": -2000, "y1": 2000}]})");
        content.write("valley.png", picture(100));
        content.write("data/quests.json", R"({"1": {"name": "Bell", "steps": {
            "1": {"target": "Crab", "loc": [30, 40, 0]}}}})");
    }
};

struct Party : Module, PartyFace {
    bool in_party() const override { return true; }
    // Three kinds of members: 7 has no position here and gets one from a player message, 8 brings
    // its own, and 9 has none and so does not appear among the points.
    std::vector<PartyMember> members() const override {
        return {{7, "Rorik"}, {8, "Ysolde", Vec3i(900, 800, 0)}, {9, "Osric"}};
    }
    std::int32_t leader() const override { return 7; }
    void invite(const std::string&) override {}
    void leave() override {}
    int loot() const override { return 0; }
    int invite_loot() const override { return 0; }
    void set_invite_loot(int) override {}
    std::string loot_name(int) const override { return ""; }
};

class MapWindowTest : public testing::Test, protected TestWorld {
protected:
    MapWindowTest() : TestWorld(modules_of<Content, Minimap, Party, QuestsWindow, MapWindow>()) {}

    void open() {
        window.open();
        run(0.2);
    }
    // The title "Карта мира" is the sign of the world map; with the zone open it is missing.
    bool shows_world() {  // else a zone
        return testing::Matches(Contains("Карта мира"))(shown_texts(window));
    }
    void open_zone() {
        open();
        wait_until([this] {
            frame();
            return !shows_world();
        });
        frame();
    }
    // The first number chooses the action: 0 adds a mark, 1 removes marks near the place, 2
    // removes all of them.
    void say_radar(int show, int x, int y) { say(Packet(0xEB).d(show).d(0).d(x).d(y).d(0)); }
    Vec2 middle() const { return map.screen_rect().centre(); }
    // Measures from the middle of the map in pixels, so {0, 0} means that the point lies exactly
    // in the middle.
    Vec2 on_map(Vec2 point) const { return map.place().at(point) - map.size() / 2.0f; }
    static void expect_near(Vec2 a, Vec2 b) {
        EXPECT_NEAR(a.x, b.x, 0.1f);
        EXPECT_NEAR(a.y, b.y, 0.1f);
    }

    // The order of these members matters: the map reference is taken from the window, so the
    // window has to be bound first.
    MapModel& maps = tree.root().service<MapModel>();
    MapWindow& window = *module<MapWindow>(world);
    const MapView& map = window.map();
};

TEST_F(MapWindowTest, opens_on_the_zone_as_soon_as_its_picture_is_there) {
    open();
    EXPECT_THAT(shown_texts(window), Contains("0, 0"));
    wait_until([this] {
        frame();
        return !shows_world();
    });
    EXPECT_THAT(shown_texts(window), Contains("Долина"));
    // The valley is fitted to the height of the view, at most at zoom 5. With a picture of 100
    // pixels, a view 400 high would give 4.
    EXPECT_NEAR(map.place().zoom, std::min(5.0f, map.size().y / 100), 0.01f);

    tap(*button("Мир"));
    run(0.2);
    EXPECT_TRUE(shows_world());
    EXPECT_THAT(shown_texts(window), Contains("Карта мира"));
    expect_near(on_map({0, 0}), {0, 0});
    window.toggle();
    open();
    EXPECT_FALSE(shows_world());
}

TEST_F(MapWindowTest, stays_at_a_mark_when_the_picture_of_the_zone_comes_late) {
    // The place lies outside the valley, which ends at 2000, so the world map has to be shown.
    window.show_mark({5000, -4000}, "Tower");
    // Waits until the valley's picture is there, the moment at which an untouched window would
    // change to the zone. The view must stay at the mark.
    wait_until([this] {
        frame();
        return maps.picture(*maps.find_zone(*maps.own_position())) != nullptr;
    });
    run(0.2);
    EXPECT_TRUE(shows_world());
    expect_near(on_map({5000, -4000}), {0, 0});
}

TEST_F(MapWindowTest, zones_with_one_picture_have_their_own_land) {
    open_zone();
    const Vec2 middle = on_map({0, 0});
    MapZone east = *maps.find_zone(maps.own_position());
    // Same picture, land moved 4000 to the east. Point (4000, 0) must then appear where (0, 0)
    // was; a view that judged by the picture alone would keep the old land.
    east.land.at.x += 4000;
    window.find_below<MapView>()->show_zone(east);
    expect_near(on_map({4000, 0}), middle);
}

TEST_F(MapWindowTest, goes_to_marks_wherever_they_are) {
    open_zone();
    window.show_mark({500, 0}, "Bell");
    // A second mark at the same place replaces the first or is dropped; either way one remains.
    window.show_mark({500, 0}, "again");
    frame();
    EXPECT_EQ(maps.marks().size(), 1u);
    EXPECT_FALSE(shows_world());
    window.show_mark({5000, -4000}, "Tower");
    run(0.3);
    EXPECT_TRUE(shows_world());
    expect_near(on_map({5000, -4000}), {0, 0});

    ASSERT_TRUE(button("Снять метки"));
    tap(*button("Снять метки"));
    frame();
    EXPECT_TRUE(maps.marks().empty());
    EXPECT_THAT(shown_texts(window), Not(Contains("Снять метки")));
}

TEST_F(MapWindowTest, marks_what_the_server_tells) {
    say_radar(0, 1000, 0);
    // Unlike show_mark(), the server may mark one place twice, and both marks count.
    say_radar(0, 1000, 0);
    say_radar(0, 3000, 0);
    EXPECT_EQ(maps.marks().size(), 3u);
    // Removal reaches just under 50 units: 3050 is 50 away from the mark at 3000 and removes
    // nothing, while 49 beside the two marks at 1000 removes both.
    say_radar(1, 3050, 0);
    // A complete message with 2 would clear everything, so the unchanged count shows that the
    // short one was ignored.
    say(Packet(0xEB).d(2).d(0));  // too short
    EXPECT_EQ(maps.marks().size(), 3u);
    say_radar(1, 1000, 49);
    EXPECT_EQ(maps.marks().size(), 1u);
    say_radar(2, 0, 0);
    EXPECT_TRUE(maps.marks().empty());
}

TEST_F(MapWindowTest, follows_fingers_and_the_wheel) {
    open_zone();
    tap(*button("Мир"));
    wait_until([this] {
        frame();
        return maps.picture(maps.world()) != nullptr;
    });
    run(0.1);
    const Vec2 there = middle();
    down(there);
    move(there + Vec2(100, 40));
    expect_near(on_map({0, 0}), {100, 40});
    // The drag goes far beyond the limit, and the picture's left edge stops in the middle of the
    // view.
    move(there + Vec2(5000, 0));  // the world never leaves the middle
    EXPECT_NEAR(map.place().offset.x, map.size().x / 2, 0.1f);
    up();
    frame();

    tap(*button("Я"));
    down(there - Vec2(100, 0), 0);
    down(there + Vec2(100, 0), 1);
    // The fingers go from 200 apart to 300, which multiplies the zoom of 1 by 1.5.
    move(there + Vec2(200, 0), 1);
    EXPECT_NEAR(map.place().zoom, 1.5f, 0.001f);
    up(0);
    up(1);
    const auto turn_wheel = [&](float steps) {
        ui.input.push(
            PointerEvent{.kind = PointerEvent::Kind::wheel, .screen = there, .amount = steps});
    };
    turn_wheel(1);
    EXPECT_NEAR(map.place().zoom, 1.5f * 1.15f, 0.001f);
    // One step is a factor of 1.15. Twenty steps would lead to about 28 and forty back to about
    // 0.02, so both limits, 5 and 0.2, are reached.
    turn_wheel(20);
    EXPECT_EQ(map.place().zoom, 5);
    turn_wheel(-40);
    EXPECT_EQ(map.place().zoom, 0.2f);
}

TEST_F(MapWindowTest, knows_where_the_party_is) {
    say_player(7, {300, 100, 0});
    const auto points = maps.party_points();
    ASSERT_EQ(points.size(), 2u);
    expect_near(points[0].pos, {300, 100});
    expect_near(points[1].pos, {900, 800});
    EXPECT_EQ(points[1].text, "Ysolde");
}

TEST_F(MapWindowTest, quests_that_lie_close_together_can_be_read) {
    open_zone();
    window.find_below<MapView>()->quest_marks = [] {
        // The valley has 40 units to a pixel, so these marks lie about a pixel apart at zoom 1 and
        // their names would cover each other if they were not moved.
        return std::vector<QuestMark>{{{0, 0}, "Bell"}, {{40, 10}, "Tower"}, {{20, -30}, "Gate"}};
    };
    window.show_mark({1900, 1900}, "");  // the map is drawn anew
    run(0.2);
    std::vector<Rect> letters;
    // Picks the letters out of the drawn canvas by their colour. Bell, Tower and Gate have 4 + 5 +
    // 4 = 13.
    for (const auto& shown : graphics.canvas.shown())
        if (shown.picture && shown.colour.pixel() == Colour::hex(0xffd24a).pixel())
            letters.push_back(shown.area);
    EXPECT_EQ(letters.size(), 13u);
    // Compares each pair once. Shrinking by 2 allows for glyph areas that touch at their edges.
    for (std::size_t i = 0; i < letters.size(); ++i)
        for (std::size_t k = 0; k < i; ++k)
            EXPECT_FALSE(letters[i].shrunk(2).overlaps(letters[k].shrunk(2)));
}

TEST_F(MapWindowTest, its_list_loses_a_quest_that_ends) {
    const auto has_bell = testing::Matches(Contains("Bell  —  Crab"));
    say(QuestList{{{.id = 1, .step = 1}}, {}});
    open();
    press("Список");
    frame();
    EXPECT_TRUE(has_bell(shown()));
    say(QuestList{});
    frame();
    EXPECT_FALSE(has_bell(shown()));
    EXPECT_THAT(shown(), Contains("Нет взятых квестов с точкой на карте"));
}

TEST_F(MapWindowTest, opens_from_the_minimap_which_keeps_its_zoom) {
    run(0.6);
    auto& minimap = *module<Minimap>(world);
    const auto& view = *minimap.find_below<MinimapView>();
    ASSERT_TRUE(view.shown());
    // The second press changes nothing: 1500 is the closest view, stored as zoom 0.
    for (const float radius : {1500.0f, 1500.0f}) {
        tap(*button("+"));
        EXPECT_EQ(view.radius, radius);
    }
    EXPECT_FALSE(window.is_open());
    tap(view.screen_rect().centre());
    EXPECT_TRUE(window.is_open());
    ConfigFile file;
    file.load(files, "user:/minimap.cfg");
    // The default of -1 tells a stored 0 from a missing entry.
    EXPECT_EQ(file.get("minimap", "zoom").as_int(-1), 0);

    const auto say_zone = [this](int kind) { say(Packet(0xFE).h(0x32).d(kind)); };
    say_zone(12);
    EXPECT_THAT(shown_texts(minimap), Contains("Мирная зона"));
    // Kind 10 would end the peaceful zone, but it is sent in the shorter field here, so the text
    // must stay.
    say(Packet(0xFE).h(0x32).h(10));  // too short
    EXPECT_THAT(shown_texts(minimap), Contains("Мирная зона"));
    say_zone(10);
    EXPECT_THAT(shown_texts(minimap), Not(Contains("Мирная зона")));

    kit.settings.set_value("minimap", false);
    run(0.6);
    EXPECT_FALSE(view.shown());
}

}  // namespace
}  // namespace kv
