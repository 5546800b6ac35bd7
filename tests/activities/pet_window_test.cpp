/*
 * Checks how the pet's panel, window and bag follow the server's messages and which orders the
 * buttons send. PetInfo brings the pet in, StatusUpdate, PartySpelled and the item messages change
 * it, and SummonRemoved takes it away. The fixture joins the pet window with the hud, the shortcut
 * bar and the inventory, because skills can be put on the bar and items pass between the two bags.
 */
#include "activities/pet_window.h"

#include <gmock/gmock.h>

#include "activities/pet_panel.h"
#include "hud/hud.h"
#include "items/inventory_window.h"
#include "kit/bag_messages.h"
#include "net/effect_messages.h"
#include "net/world_messages.h"
#include "skills/shortcut_bar.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// FOOD is a kind of item, the rest are ids of single objects. MEAT and OWN_MEAT are the same kind
// in two bags, one of the pet and one of the player.
constexpr int WOLF = 70, MEAT = 90, SWORD = 91, OWN_MEAT = 95, FOOD = 2515;

struct PetTest : WindowTest<PetWindow, Hud, ShortcutBar, InventoryWindow> {
    PetTest() {
        WorldFiles content(tree.service<Files>());
        // Each row holds an action, its skill and the least level. The wolf is of level 24, so
        // 1002 is offered and 1003, which needs 40, is not.
        content.write("data/pet_actions.json", R"({"20001": [[1002, 26, 1], [1003, 34, 40]]})");
        content.write("data/debuffs.json", R"({"ids": [11]})");
        content.write("data/skills.json", R"({"26_1": {"name": "Укус"}, "34_1": {"name": "Вой"}})");
        content.write("data/skills_index.json", "{}");
        content.write("data/npcs.json", R"({"20001": {"name": "Волк"}})");
        content.write("data/actions.json", "{}");
        say(ItemList{{{.obj = OWN_MEAT, .id = FOOD, .count = 1}}});
    }
    static PetInfo wolf(int obj = WOLF) {
        // The id in the message is 1'000'000 above the key 20001 under which the tables know the
        // wolf.
        PetInfo info{.type = PetInfo::PET, .obj_id = obj, .npc_id = 1'020'001};
        info.gauges = {150, 300, 640, 700, 80, 120};
        // Experience is 4200 on the way from 0 to 10'000, shown as 42.00%.
        info.level = {24, 4200, 0, 10'000};
        info.load = 1200, info.max_load = 20'000;
        info.patk = 180, info.speed = 170;
        return info;
    }
    // Takes the orders out of what was heard, so each call gives those sent since the call before.
    std::vector<int> orders() {
        std::vector<int> actions;
        for (const auto& use : heard<ActionUse>()) actions.push_back(use.action);
        return actions;
    }
    const PetInfo* pet() { return window().template find_below<Pet>()->info(); }
};

TEST_F(PetTest, is_shown_and_obeys) {
    EXPECT_THAT(window().pet_actions(), IsEmpty());
    say(wolf());
    say(PartySpelled{1, WOLF, {{9, 1, 300}, {10, 1, 40}, {11, 1, 9}}});
    frame();
    picture("pet_panel");
    press("⋯");
    EXPECT_THAT(shown(), Contains("Питомец: Волк"));
    EXPECT_THAT(shown(), Contains("42.00%"));
    picture("pet");
    press("Атака");
    press("Отозвать");
    EXPECT_THAT(orders(), ElementsAre(16, 19));

    press("Умения");
    picture("pet_skills");
    EXPECT_THAT(shown(), Not(Contains("Вой")));  // it is too young
    press("Укус");
    EXPECT_THAT(orders(), ElementsAre(1002));
    // This arms a single choice: the next skill goes to the bar instead of being used, and the
    // window closes so that the bar can be reached. After it is reopened the same button is an
    // ordinary one again.
    press("На панель");
    press("Укус");
    EXPECT_FALSE(window().is_open());
    EXPECT_TRUE(module<ShortcutsFace>(window())->is_assigning());
    window().open();
    press("Укус");
    EXPECT_TRUE(window().is_open()) << "each is put on the bar by a wish of its own";
    window().close();

    // No health left marks the pet as dead but keeps the panel. It takes SummonRemoved to hide it.
    say(StatusUpdate{WOLF, {{StatusUpdate::HP, 0}}});
    EXPECT_THAT(shown(), Contains("Волк (мёртв)"));
    say(SummonRemoved{WOLF});
    frame();
    EXPECT_FALSE(tree.root().find_below<PetPanel>()->visible());
}

TEST_F(PetTest, carries_things) {
    say(wolf());
    say(PetItems{
        {{{.obj = MEAT, .id = FOOD, .count = 4}}, {{.obj = SWORD, .id = 1, .equipped = true}}}});
    window().open();
    press("Инвентарь");
    picture("pet_bag");
    // Looks the rows up anew at each call, since an update of the items may replace the controls.
    // Don't keep these pointers across a frame.
    auto rows = [this] {
        std::vector<Control*> found;
        for (Node* list : {window().template find_below<List>()})
            for (const auto& row : static_cast<List*>(list)->rows.children())
                found.push_back(static_cast<Control*>(row.get()));
        return found;
    };
    ASSERT_EQ(rows().size(), 2);
    tap(*rows()[1]);
    frame();
    press("Снять");
    EXPECT_EQ(heard<PetUseItem>().at(0).obj, SWORD);

    say(PetItemUpdate{{{PetItemUpdate::Entry::REMOVED, {{.obj = SWORD}}}}});
    frame();
    EXPECT_EQ(rows().size(), 1);
    tap(*rows()[0]);
    frame();
    press("Забрать себе");
    // The update comes while the question of how many is open. OK must send the 3 that are left
    // and not the 4 there were when it was asked.
    say(PetItemUpdate{{{PetItemUpdate::Entry::CHANGED, {{.obj = MEAT, .id = FOOD, .count = 3}}}}});
    press("OK");
    EXPECT_EQ(heard<PetTake>().at(0).count, 3) << "it has eaten";
    tap(*rows()[0]);
    frame();
    say(SummonRemoved{WOLF});
    frame();
    EXPECT_EQ(button("Забрать себе"), nullptr) << "it has gone with all that it had";
}

TEST_F(PetTest, that_has_gone_is_not_brought_back_by_a_belated_word) {
    say(wolf());
    say(SummonRemoved{WOLF});
    // A PetInfo for the pet that has just been removed is dropped, as are its effects. After 31
    // frames of 100 ms, 3.1 s in all, the same id is accepted as a pet called again.
    say(wolf());
    EXPECT_FALSE(pet());
    say(PartySpelled{1, WOLF, {{9, 1, 300}}});
    EXPECT_THAT(window().find_below<Pet>()->effects(), IsEmpty());
    for (int i = 0; i < 31; ++i) frame(100);
    say(wolf());
    EXPECT_TRUE(pet());
    // The removal of another id leaves this pet alone, while id 0 removes it whatever its own id
    // is.
    say(SummonRemoved{WOLF + 1});
    EXPECT_TRUE(pet());
    say(SummonRemoved{0});
    EXPECT_FALSE(pet());
}

TEST_F(PetTest, a_servitor_carries_nothing_and_has_its_time) {
    PetInfo servitor = wolf();
    // Type 1 is a servitor: its bag button is disabled, and it is dismissed with action 52 where a
    // pet is sent back with 19.
    servitor.type = 1;
    say(servitor);
    window().open();
    EXPECT_THAT(shown(), Contains("Время"));
    EXPECT_TRUE(button("Инвентарь")->disabled());
    press("Распустить");
    EXPECT_THAT(orders(), ElementsAre(52));
    picture("servitor");
}

}  // namespace
}  // namespace kv
