/*
 * Plays both the player and the server for the bag window: lists and updates are said to the
 * client, places and buttons are pressed, and the requests that come out are read back with heard.
 * The Inventory fixture works on a small set of item data, while BagAboveBar adds the joystick and
 * the shortcut bar, so that a drag can also end on a cell. Reading with heard takes the messages
 * away, so a check sees what was sent since the one before it. Touches depend on time, so the
 * waits between the steps are part of what is tested.
 */
#include "items/inventory_window.h"

#include <gmock/gmock.h>

#include "faces/skills.h"
#include "hud/joystick.h"
#include "items/item_drag.h"
#include "items/worn_panel.h"
#include "kit/bag_messages.h"
#include "kit/item_info.h"
#include "kit/modal.h"
#include "net/actor_info.h"
#include "skills/shortcut_bar.h"
#include "skills/shortcut_cell.h"
#include "skills/shortcut_messages.h"
#include "support/test_world.h"
#include "support/window_test.h"
#include "support/world_files.h"
#include "world/own_character.h"

namespace kv {
namespace {

constexpr std::int32_t SWORD = 1, POTION = 1060;

// The body bits make this a thing to wear: dropped on the body it is used, while potions, which
// set none, are not.
ItemRecord sword(std::int32_t obj) { return {.obj = obj, .id = SWORD, .type2 = 0, .body = 0x80}; }
ItemRecord potions(std::int32_t obj, std::int32_t count) {
    return {.obj = obj, .id = POTION, .count = count, .type2 = 5};
}

// Searches level by level, so of two places that show one object the one nearer the top of the
// tree wins. Grey and invisible places are passed over. A miss throws, which ends the test with a
// reason instead of handing back something that can't be pressed.
ItemPlace& place_of(std::int32_t obj, Node& below) {
    std::vector<Node*> left{&below};
    // The list grows while it is walked, so it is read by index: push_back may move the elements,
    // which would leave iterators dangling.
    for (std::size_t i = 0; i < left.size(); ++i) {
        auto* found = dynamic_cast<ItemPlace*>(left[i]);
        if (found && found->obj() == obj && found->visible() && !found->shown_item().grey)
            return *found;
        for (const auto& child : left[i]->children()) left.push_back(child.get());
    }
    throw std::runtime_error("no such item is shown");
}

struct Inventory : WindowTest<InventoryWindow> {
    Inventory() {
        files.write("data/items.json", R"({"1": {"name": "Короткий меч", "type": "weapon",
            "wtype": 1, "slot": 7, "grade": "d", "icon": "weapon/1.png", "weight": 1600},
            "1060": {"name": "Зелье", "type": "etc", "desc": "Пахнет мятой."},
            "57": {"name": "Кеста", "type": "etc"}})");
        files.write("data/henna.json", R"({"1": {"dye": 57, "str": 2}, "2": {"dye": 57}})");
        // The tests count on this start: a sword, twenty potions and 12500 of money, in this
        // order.
        say(ItemList{
            {sword(10), potions(11, 20), {.obj = 12, .id = MONEY, .count = 12500, .type2 = 4}}});
        tree.service<UiRoot>().open_window("inventory");
        frame();
    }
    ItemPlace& place(std::int32_t obj) { return place_of(obj, tree.root()); }
    // The 400 ms of rest must come before the move, since it is a long press that lifts an item.
    // The place is looked up at each call, so the drag starts where the item lies now.
    void drag(std::int32_t obj, Vec2 to) {
        down(place(obj).screen_rect().centre());
        advance(400);
        move(to);
        frame();
        up();
        frame();
    }
    // Gives the objects used since the last call, in the order of the messages; with nothing new
    // it gives an empty list.
    std::vector<std::int32_t> used() {
        std::vector<std::int32_t> objs;
        for (const UseItem& use : heard<UseItem>()) objs.push_back(use.obj);
        return objs;
    }

    // As a member it is built before the constructor's body runs, so the body can already write
    // files through it.
    WorldFiles files{TestSession::files};
};

TEST_F(Inventory, keeps_the_order_in_which_things_came) {
    // From 10, 11, 12 one message makes 10, 11, 13: the new sword goes to the end, the potions
    // keep their place though their count changes, and the money drops out.
    say(ItemUpdate{{{ItemUpdate::Entry::ADDED, sword(13)},
                    {ItemUpdate::Entry::CHANGED, potions(11, 19)},
                    {ItemUpdate::Entry::REMOVED, {.obj = 12}}}});
    std::vector<std::int32_t> objs;
    for (const auto& [obj, item] : bag.items()) objs.push_back(obj);
    EXPECT_EQ(objs, (std::vector<std::int32_t>{10, 11, 13}));
    EXPECT_EQ(bag.items().find(11)->count, 19);
    // The body ends right after the 500, with no entry behind it, so the bag must still hold its
    // three things.
    say(Packet(0x27).h(500));
    EXPECT_EQ(bag.items().size(), 3) << "nothing is made up where a message is cut off";
}

TEST_F(Inventory, a_burst_of_changes_costs_one_redraw) {
    // Lets the drawing that belongs to the opening settle before the recordings are counted.
    advance(1000);
    const int before = ui.work().recordings;
    // The counts run from 2 to 301, so no change repeats the one before it. No frame is asked for
    // between them, and all 300 together must cost fewer than 300 / 4 = 75 recordings.
    constexpr int CHANGES = 300;
    for (int i = 0; i < CHANGES; ++i)
        net.packet.emit(write(ItemUpdate{{{ItemUpdate::Entry::CHANGED, potions(11, i + 2)}}}).data);
    frame();
    frame();
    EXPECT_LT(ui.work().recordings - before, CHANGES / 4) << "pictures may still arrive";
}

TEST_F(Inventory, a_tap_opens_the_card_which_uses_the_item) {
    tap(place(10));
    frame();
    picture("item_card");
    press("Надеть");
    EXPECT_EQ(used(), std::vector<std::int32_t>{10});
    tap(place(12));
    frame();
    EXPECT_TRUE(button("Использовать")->disabled()) << "money";
}

TEST_F(Inventory, quick_taps_use_up_one_thing_and_not_those_below_its_card) {
    ItemList full;
    // A hundred piles of one fill the bag, so a tap that went through the card would have
    // something to hit.
    for (int obj = 100; obj < 200; ++obj) full.items.push_back(potions(obj, 1));
    say(full);
    advance(1000);
    tap(place(100));
    advance(1000);
    const Vec2 at = button("Использовать")->screen_rect().centre();
    hasty = true;
    for (int taps = 0; taps < 6; ++taps) {
        tap(at);
        // Stands for the server's answer to the first use: object 100 is gone, and its card with
        // it, while the finger goes on tapping the same spot.
        if (taps == 0) full.items.erase(full.items.begin()), say(full);
        advance(200);
    }
    EXPECT_EQ(used(), std::vector<std::int32_t>{100});
    EXPECT_FALSE(button("Использовать")->shown());
    // The six taps came 200 ms apart and only the first had an effect. This one comes 600 ms after
    // the sixth, so it counts as a new touch and opens the card of what now lies at that spot.
    advance(400);
    tap(at);
    frame();
    EXPECT_TRUE(button("Использовать")->shown()) << "another thing does lie there";
}

TEST_F(Inventory, a_touch_on_the_bag_leaves_its_card_on_top) {
    tap(place(10));
    frame();
    // Kept from before the touch, so the hit test below asks about the very spot where the button
    // was on top.
    const Vec2 card = button("Надеть")->screen_rect().centre();
    tap(window().find_below<TitleBar>()->screen_rect().at + Vec2(30, 10));
    frame();
    EXPECT_EQ(ui.hit(card), button("Надеть"));
    // One press of Escape closes one layer: the card goes and the bag behind it stays.
    press(Key::escape);
    EXPECT_FALSE(button("Надеть")->shown());
    EXPECT_TRUE(window().is_open());
}

TEST_F(Inventory, a_long_press_lifts_an_item_onto_the_body_or_to_the_ground) {
    const Vec2 body = window().find_below<WornPanel>()->screen_rect().centre();
    frame(300);
    // Dropping on the body sends the same UseItem as the button on the card.
    drag(10, body);
    EXPECT_EQ(used(), std::vector<std::int32_t>{10});
    drag(11, body);
    EXPECT_TRUE(used().empty()) << "nobody wears a potion";
    // x = -40 lies to the left of the game's own window, so letting go there must not even ask.
    // The next drop, at (640, 660), falls on the ground and brings the question.
    drag(10, {-40, 300});
    EXPECT_FALSE(open_question(window())) << "that is another program's window";
    drag(10, {640, 660});
    picture("drop");
    press("Выбросить");
    const auto dropped = heard<DropItemRequest>();
    ASSERT_EQ(dropped.size(), 1);
    EXPECT_EQ(dropped[0].obj, 10);
    // sword() sets no count, yet the request has to name one.
    EXPECT_EQ(dropped[0].count, 1);
}

TEST_F(Inventory, what_is_destroyed_is_asked_for_with_its_number) {
    tap(place(11));
    // Two steps lie between the card and the request: a number with its OK, then a second press
    // that confirms. Only then does one message go out, for 12 of the 20.
    press("Удалить");
    fill_in(0, "12");
    press("OK");
    press("Удалить");
    const auto gone = heard<DestroyItem>();
    ASSERT_EQ(gone.size(), 1);
    EXPECT_EQ(gone[0].count, 12);
}

TEST_F(Inventory, nothing_is_destroyed_that_has_changed_since_the_question) {
    ItemRecord worn = sword(10);
    worn.equipped = true;
    // Two ways in which a question can grow stale: the sword has been put on, or the pile is gone.
    const ItemUpdate::Entry CHANGES[]{{ItemUpdate::Entry::CHANGED, worn},
                                      {ItemUpdate::Entry::REMOVED, {.obj = 11}}};
    for (const ItemUpdate::Entry& entry : CHANGES) {
        // Puts back both things, as the first round has left the sword worn.
        say(ItemList{{sword(10), potions(11, 20)}});
        advance(400);
        tap(place(entry.item.obj));
        press("Удалить");
        frame();
        // Only the pile asks how many; the single sword goes straight to the confirmation.
        if (entry.item.obj == 11) {
            fill_in(0, "12");
            press("OK");
        }
        // The change must come between the question and its confirmation, so that the last press
        // answers for something that is no longer so.
        say(ItemUpdate{{entry}});
        press("Удалить");
        EXPECT_TRUE(heard<DestroyItem>().empty());
    }
}

TEST_F(Inventory, all_of_a_pile_goes_though_some_was_used_up_since_the_question) {
    say(ItemList{{potions(11, 20)}});
    advance(400);
    tap(place(11));
    press("Удалить");
    fill_in(0, "20");
    press("OK");
    // 20 were asked for and 19 are left. Unlike a pile that is gone, this one is still destroyed,
    // with the number cut down to 19.
    say(ItemUpdate{{{ItemUpdate::Entry::CHANGED, potions(11, 19)}}});
    press("Удалить");
    const auto gone = heard<DestroyItem>();
    ASSERT_EQ(gone.size(), 1);
    EXPECT_EQ(gone[0].count, 19);
}

TEST_F(Inventory, a_second_finger_leaves_alone_what_the_first_one_drags) {
    ItemRecord shield{.obj = 13, .id = SWORD, .equipped = true, .body = 0x100};
    say(ItemList{{sword(10), shield}});
    advance(400);
    const Vec2 worn = place(13).screen_rect().centre();
    down(place(10).screen_rect().centre());
    advance(400);
    // The 1 is the second finger; the first still holds the sword. Without the rule this tap would
    // act on the worn shield, and used() would not be empty.
    tap(worn, 1);
    frame();
    EXPECT_TRUE(used().empty());
    // The first finger's drag has outlived the other tap: let go over the worn shield, it puts on
    // the sword, object 10, and leaves 13 unnamed.
    move(worn);
    frame();
    up();
    EXPECT_EQ(used(), std::vector<std::int32_t>{10});
}

TEST_F(Inventory, is_crystallized_by_who_has_learned_it) {
    struct Craft : Module, SkillsFace {
        const std::vector<SkillEntry>& skills() const override { return learned; }
        std::vector<SkillEntry> learned{{.id = 248, .level = 1}};
    };
    tap(place(10));
    frame();
    EXPECT_FALSE(button("Кристаллизовать")->shown());
    tree.service<UiRoot>().make<Craft>().set_name("31_skills");
    // The card is opened again, since the first one was filled before anyone could tell of the
    // skill.
    tap(place(10));
    frame();
    picture("item_card_crystallize");
    press("Кристаллизовать");
    frame();
    picture("crystallize");
    // The first press was on the card, this one confirms; at(0) below throws if no request went
    // out.
    press("Кристаллизовать");
    EXPECT_EQ(heard<CrystallizeItem>().at(0).obj, 10);
}

TEST_F(Inventory, tells_what_an_item_can_do) {
    show_item_info(window(), SWORD, 3);
    frame();
    EXPECT_THAT(shown(), testing::Contains("+3 Короткий меч"));
    picture("item_info");
    frame(300);
    tap({30, 30});
    frame();
    EXPECT_EQ(tree.root().find_below<ModalWindow>(), nullptr) << "a press beside it closes it";
}

TEST_F(Inventory, an_open_card_follows_the_language) {
    tap(place(11));
    frame();
    EXPECT_THAT(shown(), testing::Contains(testing::HasSubstr("Количество: 20")));
    // The card stays open over the change, so its text has to be made anew in place: "Количество:
    // 20" turns into "Number: 20", and the bag behind it follows too.
    core.i18n.set_language("en");
    advance(500);
    EXPECT_THAT(shown(), testing::IsSupersetOf({"Number: 20", "⇅ Unsorted"}));
}

TEST_F(Inventory, looks_like_this) {
    std::vector<ItemRecord> items{
        {.obj = 1, .id = 2381, .equipped = true, .body = 0x8000},
        {.obj = 2, .id = 177, .equipped = true, .body = 0x4000, .enchant = 7},
        {.obj = 3, .id = 7836, .equipped = true, .body = 0x40}};
    // Counts grow as 1 + i³, from 1 to 205380 at i = 59, so the picture shows both short and long
    // numbers in the places.
    for (int i = 0; i < 60; ++i)
        items.push_back(
            {.obj = 100 + i, .id = i % 3 ? 1060 + i : 1 + i, .count = 1 + i * i * i, .type2 = 5});
    say(ItemList{items});
    say(HennaInfo{.str = 2, .con = -1, .slots = 3, .symbols = {{1, true}, {2, false}}});
    advance(400);
    picture("inventory");
    press("?");
    frame();
    picture("inventory_help");
}

TEST(WornByPlace, finds_each_place_and_what_it_covers) {
    const auto worn = [](std::int32_t obj, std::uint32_t body) {
        return std::pair{obj, ItemRecord{.obj = obj, .equipped = true, .body = body}};
    };
    // Packs both answers into one number: the object itself, its negative where it merely covers
    // the place, or 0 where nothing is. So -1 at legs means that object 1, worn elsewhere, covers
    // them.
    const auto at = [](const WornItemsByPlace& all, BodyPlace place) {
        const auto& [item, covered] = all.at(place);
        return item ? covered ? -item->obj : item->obj : 0;
    };
    // Object 1 takes the chest and covers the legs, 3 takes the right hand and covers the left,
    // and 4 goes into deco, which has no single place.
    const Items costume{worn(1, 0x20000), worn(2, 0x40), worn(3, 0x4000), worn(4, 0x80000000)};
    const auto dressed = worn_by_place(costume, {});
    using enum BodyPlace;
    EXPECT_EQ(at(dressed, chest), 1);
    EXPECT_EQ(at(dressed, head), 2) << "what is really worn there counts";
    EXPECT_EQ(at(dressed, legs), -1);
    EXPECT_EQ(at(dressed, rhand), 3);
    EXPECT_EQ(at(dressed, lhand), -3);
    EXPECT_EQ(dressed.deco.size(), 1);

    // Three rings for two fingers: with no places known they are given out in order, 1 to the
    // right and 2 to the left, and nothing is left for 3.
    const Items rings{worn(1, 0x30), worn(2, 0x10), worn(3, 0x30)};
    EXPECT_EQ(at(worn_by_place(rings, {}), rfinger), 1);
    EXPECT_EQ(at(worn_by_place(rings, {}), lfinger), 2);
    // The sixth number says that object 1 is on the left finger. That goes before the order of the
    // list, so 2 moves to the right one.
    const auto known = worn_by_place(rings, {0, 0, 0, 0, 0, 1});
    EXPECT_EQ(at(known, lfinger), 1);
    EXPECT_EQ(at(known, rfinger), 2);
}

// The bar reaches below the bag, and its cells can be seen through it while something is dragged.
struct BagAboveBar : testing::Test, TestWorld {
    BagAboveBar() : TestWorld(modules_of<Joystick, ShortcutBar, InventoryWindow>()) {
        say(ItemList{{potions(11, 20), sword(10)}});
    }
    // Looks for the item below the bag alone, and holds it for half a second so that the move
    // drags it.
    void drag(std::int32_t obj, Vec2 to) {
        down(place_of(obj, bag_window).screen_rect().centre());
        run(0.5);
        move(to);
        frame();
        up();
        run(0.5);
    }
    // Bound after the base class has built the world, so the module already exists.
    InventoryWindow& bag_window = *module<InventoryWindow>(world);
};

TEST_F(BagAboveBar, cells_take_what_is_dropped_unless_the_body_can_wear_it) {
    const Control& body = *bag_window.find_below<WornPanel>();
    // Counts the cells that lie under the body in some layout. If there were none, the case of a
    // sword dropped on the body would never be tried, which the last check rules out.
    int on_body = 0;
    for (const char* form : {"classic", "A", "B", "C", "D"})
        for (const bool lefty : {false, true}) {
            kit.settings.set_value("sc_layout", form);
            kit.settings.set_value("lefty", lefty);
            run(0.5);
            bag_window.open();
            run(0.5);
            for (const auto& child : module<ShortcutBar>(world)->children()) {
                const auto* cell = dynamic_cast<ShortcutCell*>(child.get());
                if (!cell || !cell->shown()) continue;
                SCOPED_TRACE(fmt::format("{}, {}, cell {}", form, lefty, cell->index));
                const Vec2 at = cell->screen_rect().centre();
                drag(11, at);
                // Potions can't be worn, so the cell gets them even under the body. Reading the
                // message here also clears it, so the count after the sword's drag is the sword's
                // alone.
                EXPECT_EQ(heard<ShortcutRegister>().size(), 1);
                const bool worn = body.screen_rect().contains(at);
                on_body += worn;
                drag(10, at);
                EXPECT_EQ(worn ? heard<UseItem>().size() : heard<ShortcutRegister>().size(), 1);
            }
            bag_window.close();
        }
    EXPECT_GT(on_body, 0);
}

TEST_F(BagAboveBar, it_comes_back_below_what_has_opened_meanwhile) {
    bag_window.open();
    run(0.5);
    tap(place_of(11, bag_window));
    run(0.5);
    press("На панель");
    run(0.5);
    // While a cell is being chosen the bag is hidden but not closed, so this reference stays good
    // until it comes back.
    const Control& hidden = *bag_window.find_below<GameWindow>();
    ASSERT_FALSE(hidden.visible());
    auto& joystick = *module<Joystick>(world);
    // Made below the joystick, so that is_below(joystick) can tell this window from the bag when
    // the hit test looks at its centre.
    auto& trade = joystick.make<GameWindow>("Обмен");
    trade.open();
    run(0.5);
    module<ShortcutBar>(world)->cancel_assignment();
    run(1);
    EXPECT_TRUE(hidden.visible());
    EXPECT_TRUE(ui.hit(trade.screen_rect().centre())->is_below(joystick));
}

TEST_F(BagAboveBar, what_is_used_up_while_it_is_dragged_becomes_no_shortcut) {
    bag_window.open();
    run(0.5);
    down(place_of(11, bag_window).screen_rect().centre());
    run(0.5);
    move(module<ShortcutBar>(world)->find_below<ShortcutCell>()->screen_rect().centre());
    // The potions vanish while the finger is already over the cell; letting go afterwards must not
    // register object 11.
    say(ItemUpdate{{{ItemUpdate::Entry::REMOVED, {.obj = 11}}}});
    frame();
    up();
    run(0.5);
    EXPECT_TRUE(heard<ShortcutRegister>().empty());
}

TEST_F(BagAboveBar, a_lost_finger_drops_nothing) {
    bag_window.open();
    run(0.5);
    // The cell gets a skill, so a release that was wrongly taken for a tap would show itself as a
    // SkillRequest.
    say(ShortcutList{{{.slot = 0, .shortcut = {Shortcut::SKILL, 7, 1}}}});
    const Control& cell = *module<ShortcutBar>(world)->find_below<ShortcutCell>();
    // Two ways to lose a drag before the finger is lifted: the window loses the focus, or Escape
    // is pressed.
    const std::function<void()> losses[]{[&] { window.input.push(Notice::focus_lost); },
                                         [&] { press(Key::escape); }};
    for (const auto& lose : losses) {
        down(place_of(11, bag_window).screen_rect().centre());
        run(0.5);
        move(cell.screen_rect().centre());
        frame();
        lose();
        run(0.5);
        up();
        run(0.5);
        // Both kinds of request are sought in one batch, because reading takes the packets away.
        const std::vector<Bytes> packets = lines.back().heard();
        EXPECT_TRUE(std::ranges::none_of(packets, [](const Bytes& packet) {
            return is<ShortcutRegister>(packet) || is<SkillRequest>(packet);
        }));
        EXPECT_FALSE(module<ShortcutBar>(world)->is_assigning());
    }
}

}  // namespace
}  // namespace kv
