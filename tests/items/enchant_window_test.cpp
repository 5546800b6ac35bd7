/*
 * Takes EnchantWindow through its cycle: the server names a scroll, the player taps a fitting item
 * and presses the button, and the result is told. The fixture fills the bag, places() lists the
 * items on offer, and try_it() goes as far as the request. Several tests then disturb the cycle
 * with items that vanish, late answers or a lost connection.
 */
#include "items/enchant_window.h"

#include <gmock/gmock.h>

#include "items/enchant_messages.h"
#include "items/inventory_window.h"
#include "items/item_choice.h"
#include "kit/bag_messages.h"
#include "kit/forms.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::Not;

constexpr std::int32_t SCROLL = 951, OTHER_SCROLL = 952, SWORD = 48, COAT = 62;
constexpr std::int32_t SCROLLS = 5, IN_HAND = 10, IN_BAG = 7;  // objects

struct Enchant : WindowTest<EnchantWindow, InventoryWindow> {
    Enchant() {
        files.write("data/items.json", R"({
            "48": {"name": "Меч рассвета", "type": "weapon", "grade": "c", "icon": "sword_2.png"},
            "62": {"name": "Кольчуга", "type": "armor", "grade": "c", "icon": "chest_2.png"},
            "951": {"name": "Свиток заточки оружия: C", "type": "etc", "icon": "scroll.png"},
            "1459": {"name": "Кристалл: C", "type": "etc"}})");
        // The sword in the bag comes before the one in the hand, so the order on offer must be the
        // window's own and not that of the list.
        say(ItemList{{{.obj = SCROLLS, .id = SCROLL, .count = 3, .type2 = 5},
                      {.obj = IN_BAG, .id = SWORD, .body = 0x80},
                      {.obj = IN_HAND, .id = SWORD, .equipped = true, .body = 0x80, .enchant = 3},
                      {.obj = 11, .id = COAT, .type2 = 1, .body = 0x400}}});
    }
    // Goes level by level through the ItemChoice and keeps the visible places in the order met, so
    // places().at(0) is the first one on offer.
    std::vector<ItemPlace*> places() {
        std::vector<ItemPlace*> places;
        std::vector<Node*> left{window().template find_below<ItemChoice>()};
        for (std::size_t i = 0; i < left.size(); ++i) {
            auto* place = dynamic_cast<ItemPlace*>(left[i]);
            if (place && place->visible()) places.push_back(place);
            for (const auto& child : left[i]->children()) left.push_back(child.get());
        }
        return places;
    }
    void try_it() {
        say(EnchantChoice{SCROLL});
        frame();
        tap(*places().at(0));
        press("Заточить");
    }

    WorldFiles files{TestSession::files};
};

// The scroll is used while the bag still asks its question. Once that is answered, the window must
// have the higher index of the two, which puts it in front of the bag.
TEST_F(Enchant, is_in_sight_once_a_question_of_the_bag_is_answered) {
    auto& bag = *tree.root().find_below<InventoryWindow>();
    bag.open();
    frame();
    ask_yes_no(bag, {.text = "Выбросить?"}, [](bool) {});
    say(EnchantChoice{SCROLL});
    advance(400);
    press("Нет");
    frame();
    EXPECT_GT(window().index(), bag.index());
}

TEST_F(Enchant, one_scroll_after_the_other_goes_into_the_same_item) {
    say(EnchantChoice{SCROLL});
    frame();
    EXPECT_TRUE(window().has_news());
    const auto offered = places();
    ASSERT_EQ(offered.size(), 2) << "no coat";
    EXPECT_EQ(offered[0]->obj(), IN_HAND) << "what is worn comes first";
    EXPECT_TRUE(button("Заточить")->disabled());
    picture("enchant_choice");
    tap(*offered[0]);
    frame();
    EXPECT_THAT(shown(), Contains("+3 Меч рассвета"));
    picture("enchant_chosen");
    press("Заточить");
    EXPECT_EQ(heard<EnchantRequest>().at(0).obj, IN_HAND);
    // The news stood for the scroll waiting to be used, and the request settles it.
    EXPECT_FALSE(window().has_news());
    frame();
    picture("enchant_waits");

    say(EnchantResult{.code = EnchantResult::DONE});
    frame();
    EXPECT_THAT(shown(), Contains("Успех! Предмет заточен."));
    picture("enchant_done");
    press("Ещё свиток");
    EXPECT_EQ(heard<UseItem>().at(0).obj, SCROLLS);
    say(EnchantChoice{SCROLL});
    // No item is tapped this time: the choice from the first scroll must have lasted.
    press("Заточить");
    EXPECT_EQ(heard<EnchantRequest>().at(0).obj, IN_HAND);
}

// When the first item goes, the next moves into its place below the finger. Letting go there must
// not choose an item that was not pressed, while a fresh tap must.
TEST_F(Enchant, takes_nothing_that_has_moved_under_the_finger) {
    say(EnchantChoice{SCROLL});
    frame();
    down(places().at(0)->screen_rect().centre());
    say(ItemUpdate{{{ItemUpdate::Entry::REMOVED, {.obj = IN_HAND}}}});
    frame();
    up();
    frame();
    EXPECT_EQ(places().at(0)->obj(), IN_BAG);
    EXPECT_THAT(shown(), Contains("Предмет не выбран"));
    tap(*places().at(0));
    frame();
    EXPECT_THAT(shown(), Not(Contains("Предмет не выбран")));
}

// The crystals are named only with code 1; code 4 is told as a plain loss even when the packet
// lists some. A code without a text is shown as its number.
TEST_F(Enchant, says_how_it_went) {
    const struct {
        EnchantResult result;
        const char* text;
    } CASES[]{{{.code = 1, .crystals = {{1459, 1250}}},
               "Неудача - предмет разбит. Получено: Кристалл: C x1 250."},
              {{.code = 1}, "Неудача - предмет разбит."},
              {{.code = 4, .crystals = {{1459, 1250}}}, "Неудача - предмет разбит."},
              {{.code = 7}, "Результат 7"},
              {{.code = -1}, "Результат -1"}};
    for (const auto& [result, text] : CASES) {
        try_it();
        say(result);
        frame();
        EXPECT_THAT(shown(), Contains(text));
        picture("enchant_result");
    }
}

TEST_F(Enchant, a_late_answer_still_counts) {
    try_it();
    say(EnchantResult{});
    frame();
    EXPECT_THAT(shown(), Contains("…")) << "cut off";
    // After 8 seconds without a usable result the window stops waiting and frees the button for
    // another scroll. The result that comes later still replaces the warning.
    advance(8100);
    const char* const none = "Нет ответа сервера. Проверьте инвентарь перед новой попыткой.";
    EXPECT_THAT(shown(), Contains(none));
    EXPECT_FALSE(button("Ещё свиток")->disabled());
    picture("enchant_no_answer");
    say(EnchantResult{.code = EnchantResult::UNCHANGED});
    frame();
    EXPECT_THAT(shown(), Not(Contains(none)));
}

// A choice lasts only while the item is in the bag and fits the scroll. Both swords drop out with
// the second scroll, which leaves the coat alone on offer.
TEST_F(Enchant, forgets_a_choice_that_no_longer_fits) {
    say(EnchantChoice{SCROLL});
    frame();
    tap(*places().at(1));
    say(EnchantChoice{SCROLL});
    frame();
    EXPECT_FALSE(button("Заточить")->disabled()) << "the same scroll keeps it";
    say(ItemUpdate{{{ItemUpdate::Entry::REMOVED, {.obj = IN_BAG}}}});
    frame();
    EXPECT_TRUE(button("Заточить")->disabled());
    tap(*places().at(0));
    say(EnchantChoice{OTHER_SCROLL});
    frame();
    EXPECT_TRUE(button("Заточить")->disabled());
    EXPECT_EQ(places().size(), 1) << "the coat";
    // A lost connection closes the window and clears its news, and it must still open afterwards
    // with no scroll at hand.
    net.connection_lost.emit("");
    EXPECT_FALSE(window().is_open());
    EXPECT_FALSE(window().has_news());
    window().open();
    frame();
    picture("enchant_without_scroll");
}

}  // namespace
}  // namespace kv
