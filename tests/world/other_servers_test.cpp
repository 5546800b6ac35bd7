/*
 * Plays one visit to a server, from the list of characters to a teleport, and repeats it for the
 * habits that all_habits gives. The steps build on each other: the pick-up after the fight brings
 * money, the shop takes some of it, and the party member becomes the target that the teleport then
 * drops. The server answers in its own time, so soon and sees play frames of 20 ms until a result
 * is there.
 */
#include "engine/base/scenes.h"
#include "faces/ground_items.h"
#include "figures/figures.h"
#include "hud/controls.h"
#include "hud/ground_items.h"
#include "hud/target_panel.h"
#include "kit/bag.h"
#include "kit/items.h"
#include "net/party_messages.h"
#include "skills/shortcut_bar.h"
#include "social/party.h"
#include "support/habits.h"
#include "support/realm_session.h"
#include "support/world_files.h"
#include "trade/shop_window.h"
#include "world/entities.h"
#include "world/own_character.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {
namespace {

// Right where players arrive.
void add_company(realm::Scene& scene) {
    const Vec3i pier{200, 3900, 300};
    // Two foes, 60 units to either side, for the two rounds of the fight. With Ysolde, who has a
    // name and no npc_id, they make up the three objects the test waits for.
    for (const int aside : {-60, 60})
        scene.people.push_back({.who = {.pos = pier + Vec3i(aside, 0, 0), .max_hp = 100},
                                .npc_id = 20003,
                                .attackable = true});
    scene.people.push_back(
        {.who = {.name = "Ysolde", .pos = pier + Vec3i(0, 60, 0), .max_hp = 600}});
}

struct OtherServers : testing::TestWithParam<std::string_view>, RealmSession {
    OtherServers()
        : RealmSession(with_habit(GetParam(), realm::with("bag", "ground_items", "party", "shop",
                                                          "towns", add_company))) {
        WorldFiles(files).write_tables();
        tree.root().make<OwnCharacter>();
        tree.root().make<Bag>();
        scenes.add("world", [this] { return make_world_scene(modules); });
    }
    // Runs before the members are destroyed, so the session is left while modules, from which the
    // world is made, still exists.
    ~OtherServers() override { leave(); }

    bool soon(const std::function<bool()>& test) {
        constexpr double FRAME_MS = 20;
        return until(test, FRAME_MS);
    }
    bool sees(const std::string& text) {
        // The whole text has to be equal; a label that merely contains it does not count.
        return soon([&] { return std::ranges::count(shown(), text) > 0; });
    }
    std::int64_t owned(std::int32_t kind) { return count_owned(inventory(tree.root()), kind); }

    const Modules modules =
        modules_of<Controls, GroundItems, Party, ShopWindow, ShortcutBar, TargetPanel>();
    Figures figures{core, *this};
};

TEST_P(OtherServers, tell_a_player_the_same) {
    ASSERT_TRUE(reach_characters());
    net.game()->select_character(0);
    ASSERT_TRUE(soon([&] { return net.game()->in_world(); }));
    scenes.change("world");
    frame();
    auto& entities = tree.root().service<World>().entities;
    const auto chosen = [&] { return entities.targeting.target_id(); };
    // The steps below need somebody to fight and compare sums of money, so both must have arrived
    // first.
    ASSERT_TRUE(soon([&] { return entities.objects().size() >= 3 && owned(MONEY) > 0; }));

    // One press finds a foe and strikes him, as often as there are some.
    for (int i = 0; i < 2; ++i) {
        press("Атака");
        EXPECT_TRUE(sees("100%"));
        EXPECT_TRUE(soon([&] { return !chosen(); })) << "he has fallen";
    }
    // Taken after both fights and before the pick-up, so that the difference is what lay on the
    // ground.
    const std::int64_t poor = owned(MONEY);
    EXPECT_TRUE(module<GroundItemsFace>(tree.root())->pick_nearest());
    EXPECT_TRUE(soon([&] { return owned(MONEY) > poor; }));

    const std::int64_t rich = owned(MONEY);
    net.send(BypassRequest{"shop buy"});
    EXPECT_TRUE(sees("Купить"));
    press("+");
    press("Купить");
    EXPECT_TRUE(soon([&] { return owned(MONEY) < rich; }));

    net.send(InviteToParty{"Ysolde", 0});
    EXPECT_TRUE(sees("▾ Группа (2)"));
    tap(*find_label(*module<Party>(tree.root()), "Ysolde"));
    EXPECT_TRUE(soon(chosen));
    net.send(BypassRequest{"goto 2"});
    EXPECT_TRUE(soon([&] { return !chosen(); }));
    // The old target has to be gone by now. With none chosen and no foe near the new place, the
    // button can only answer that there is no target.
    press("Атака");
    EXPECT_TRUE(sees("Нет цели"));
}

// The habit becomes a part of the test's name, so it may hold only letters, digits and underscores
// and must not occur twice. The parameters are views, so the texts behind them have to outlive the
// tests.
INSTANTIATE_TEST_SUITE_P(Habits, OtherServers, testing::ValuesIn(all_habits()),
                         [](const auto& habit) { return std::string(habit.param); });

}  // namespace
}  // namespace kv
