/*
 * Checks items lying on the ground: how they are labelled, at what height they lie, which of them
 * a tap or the nearest-item command picks, and which are shown when there are too many. Items come
 * and go through packets as a server would send them, and a pick is judged by the ActionRequest
 * that leaves. Because heard() empties what it returns, each check sees only the requests since
 * the one before.
 */
#include "hud/ground_items.h"

#include <gmock/gmock.h>

#include "engine/files/image_codec.h"
#include "engine/scene/camera.h"
#include "engine/scene/label3d.h"
#include "engine/scene/sprite3d.h"
#include "faces/coordinates.h"
#include "net/game_messages.h"
#include "support/test_world.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Supplies the item data from inside the world. Item 1 has an icon, item 2 only a name, and any
// other number is unknown, which gives the three ways of labelling tested below.
struct Content : Module {
    static constexpr std::string_view MODULE = "01_content";

    void ready() override {
        WorldFiles content(service<Files>());
        content.write(
            "data/items.json",
            R"({"1": {"name": "Янтарь", "icon": "amber.png"}, "2": {"name": "Ракушка"}})");
        const Bytes icon = encode_png(Image(32, 32, WHITE), 1);
        content.write("icons/amber.png", text_of(icon));
    }
};

class GroundItemsTest : public testing::Test, protected TestWorld {
protected:
    static constexpr int AMBER = 1, SHELL = 2;

    GroundItemsTest() : TestWorld(modules_of<Content, GroundItems>()) {}

    // Heights are sent with Z_OFFSET added, so callers give them relative to the floor of the test
    // world. The third coordinate is the height.
    void spawn(int obj, Vec3i at, int item = SHELL, int count = 1) {
        say(Packet(0x0B).d(obj).d(item).d(at.x).d(at.y).d(at.z + Z_OFFSET).d(0).d(count));
    }
    void take(int obj) { say(DeleteObject{obj}); }

    const Node3D* item(int obj) const {
        return dynamic_cast<Node3D*>(world.find_below("item_" + std::to_string(obj)));
    }
    std::string text(int obj) const {
        const auto* label = item(obj)->find_below<Label3D>();
        return label ? label->text() : "";
    }
    // Earlier requests are thrown away first, so that the result belongs to this pick alone. It
    // also checks that pick() returns true exactly when a request went out. The item must be on
    // the screen, since its projection is dereferenced.
    std::vector<std::int32_t> picked_at(int obj, Vec2 beside = {0, 0}) {
        heard<ActionRequest>();
        const bool taken = items.pick(*world.camera().to_screen(item(obj)->position()) + beside);
        frame();
        std::vector<std::int32_t> picked;
        for (const auto& request : heard<ActionRequest>()) picked.push_back(request.obj_id);
        EXPECT_EQ(taken, !picked.empty());
        return picked;
    }

    GroundItems& items = *module<GroundItems>(world);
};

TEST_F(GroundItemsTest, show_what_they_are_and_how_many) {
    // Amber has an icon, so its label is only the count, and a single piece has none. Counts are
    // written out below 10'000 and then cut, not rounded: 25'999 becomes 25к. Without an icon the
    // name stands instead of the count.
    struct {
        int item, count;
        const char* text;
    } const cases[]{{AMBER, 1, ""},
                    {AMBER, 9'999, "9999"},
                    {AMBER, 25'999, "25к"},
                    {AMBER, 10'000, "10к"},
                    {AMBER, 1'500'000, "1.5кк"},
                    {SHELL, 7, "Ракушка"},
                    {99, 7, "?"}};
    int obj = 100;
    for (const auto& [kind, count, expected] : cases) {
        spawn(++obj, {200, 0, 0}, kind, count);
        EXPECT_EQ(text(obj), expected);
        EXPECT_EQ(item(obj)->find_below<Sprite3D>() != nullptr, kind == AMBER);
    }
}

TEST_F(GroundItemsTest, lie_on_the_floor_unless_it_is_another_one) {
    // One metre is 100 units, and an item floats 0.1 above its ground. A height of 40 is taken for
    // the same floor and gives 0.1; 350 is another floor and gives 3.5 + 0.1 = 3.6.
    spawn(1, {200, 0, 40});
    EXPECT_NEAR(item(1)->position().y, 0.1f, 0.01f);
    spawn(2, {200, 0, 350});
    EXPECT_NEAR(item(2)->position().y, 3.6f, 0.01f);

    // A dropped item comes down over time: after 0.1 s it is still above 0.2, and after 0.3 s it
    // rests where a spawned one would lie.
    say(Packet(0x0C).d(9).d(3).d(SHELL).d(200).d(0).d(Z_OFFSET).d(0).d(1));
    run(0.1);
    EXPECT_GT(item(3)->position().y, 0.2f);
    run(0.2);
    EXPECT_NEAR(item(3)->position().y, 0.1f, 0.01f);
}

TEST_F(GroundItemsTest, are_picked_by_a_tap_close_to_them) {
    spawn(1, {0, -300, 0});
    spawn(2, {150, -300, 0});
    EXPECT_THAT(picked_at(1, {-50, 0}), ElementsAre(1));
    EXPECT_THAT(picked_at(2), ElementsAre(2));
    // The reach around an item ends between 50 and 57 beside its centre.
    EXPECT_THAT(picked_at(1, {-57, 0}), IsEmpty());
    spawn(3, {-400, -3100, 0});
    EXPECT_THAT(picked_at(3), IsEmpty());  // too far

    tap(*world.camera().to_screen(item(1)->position()));
    frame();
    EXPECT_EQ(heard<ActionRequest>().size(), 1u);
    // The tap is used up by the item and must not also send the player walking.
    EXPECT_THAT(heard<MoveRequest>(), IsEmpty());
}

TEST_F(GroundItemsTest, come_before_the_corpse_that_they_lie_on) {
    constexpr int WOLF = 7, COINS = 1;
    say_npc(WOLF, {0, -200, 0});
    spawn(COINS, {0, -200, 0});
    frame();
    const auto tapped = [&] {
        heard<ActionRequest>();
        tap(*world.camera().to_screen(item(COINS)->position()));
        frame();
        const auto requests = heard<ActionRequest>();
        return requests.empty() ? 0 : requests[0].obj_id;
    };
    // Both stand on the same spot. A living creature takes the tap; once dead it yields to what
    // lies on it.
    EXPECT_EQ(tapped(), WOLF);
    say(Die{WOLF});
    EXPECT_EQ(tapped(), COINS);
    take(COINS);
}

TEST_F(GroundItemsTest, the_nearest_within_reach_is_picked) {
    const auto nearest = [&] {
        items.pick_nearest();
        const auto picked = heard<ActionRequest>();
        return picked.empty() ? 0 : picked[0].obj_id;
    };
    spawn(1, {600, 0, 0});
    // Item 1 is at 600, just out of reach, and item 2 is near but 201 up, just too high. Items 3
    // at 599 and 4 at 200 down are both accepted.
    spawn(2, {100, 0, 201});
    EXPECT_EQ(nearest(), 0);
    EXPECT_EQ(items.nearest({0, 0, 0}, 500), 2) << "for his animal no height is too much";
    spawn(3, {0, -599, 0});
    EXPECT_EQ(nearest(), 3);
    spawn(4, {300, 0, -200});
    spawn(5, {-300, 0, 0});
    // Items 4 and 5 are both 300 away on the ground. Counting height, item 4 would be about 360
    // away and lose, so height limits the choice but does not enter the distance.
    EXPECT_EQ(nearest(), 4);
    take(4);
    EXPECT_EQ(nearest(), 5);
    say(TeleportNotice{ME, {10, 0, 0}});
    frame();
    EXPECT_EQ(nearest(), 0) << "nothing is left of the other place";
    EXPECT_FALSE(item(5));
}

TEST_F(GroundItemsTest, beyond_a_number_wait_for_room_the_nearest_first) {
    const int most = GroundItems::MAX_SHOWN, waiting = GroundItems::MAX_PENDING;
    for (int i = 1; i <= most; ++i) spawn(i, {100, 0, 0});
    // The later the item, the nearer it is: 1000 + waiting is the nearest of those that wait. This
    // fills the queue exactly.
    for (int i = 1; i <= waiting; ++i) spawn(1000 + i, {9000 - i, 0, 0});
    EXPECT_FALSE(item(1001));
    spawn(5000, {50, 0, 0});  // one too many
    // Already waiting, so this only changes its place to 60, which makes it the first to get room.
    // Item 5000 was nearer still but found the queue full and is forgotten.
    spawn(1007, {60, 0, 0});  // has been moved
    take(1000 + waiting);
    take(1);
    frame();
    EXPECT_TRUE(item(1007));
    EXPECT_FALSE(item(1));
    take(2);
    take(3);
    frame();
    EXPECT_TRUE(item(1000 + waiting - 1));
    EXPECT_TRUE(item(1000 + waiting - 2));
    EXPECT_FALSE(item(1000 + waiting - 3));
    EXPECT_FALSE(item(5000));
}

}  // namespace
}  // namespace kv
