/*
 * Plays the server for AugmentWindow: each step of the window sends a request, and the test
 * answers it by hand or leaves it unanswered. Adding options goes from the weapon to the life
 * stone, the gemstones and the final button, while removal needs only an item and a yes. prepare()
 * takes a weapon up to that button, and begin_auto() goes on to start the automatic run. heard()
 * hands over what was sent and forgets it, so each check sees only what came after the last one.
 */
#include "items/augment_window.h"

#include <gmock/gmock.h>

#include "faces/chat.h"
#include "items/augment_messages.h"
#include "items/inventory_window.h"
#include "items/item_choice.h"
#include "kit/augment_options.h"
#include "kit/augments.h"
#include "kit/bag_messages.h"
#include "net/world_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

// MINE and AUGMENTED are two objects of the same kind, so a mix-up of kinds and objects would
// show.
constexpr std::int32_t SWORD = 48, STONE = 8723, OTHER_STONE = 8724, GEM = 2131;          // kinds
constexpr std::int32_t MINE = 10, AUGMENTED = 11, STONES = 20, GEMS = 30, FEW_GEMS = 31;  // objects
constexpr std::int32_t DEFENCE = 1, STRENGTH = 16341;                                     // options

struct Augment : WindowTest<AugmentWindow, InventoryWindow> {
    Augment() {
        files.write("data/items.json", R"({
            "48": {"name": "Меч рассвета", "type": "weapon", "grade": "c", "icon": "sword_2.png"},
            "24": {"name": "Палка", "type": "weapon", "grade": "none"},
            "2131": {"name": "Самоцвет: C", "type": "etc", "icon": "gem.png"},
            "8723": {"name": "Камень жизни LS: 1", "type": "etc", "icon": "life_stone.png"},
            "8724": {"name": "Камень жизни LS: 2", "type": "etc", "icon": "life_stone.png"}})");
        files.write("data/skills_index.json", "{}");
        files.write("data/sysmsg.json", R"({"1960": {"text": "Этот предмет нельзя усилить."}})");
        // FEW_GEMS stands before GEMS on purpose. The price in these tests is 20, so a window that
        // took the first pile would pick the one of 5.
        say(ItemList{{{.obj = 9, .id = 24, .body = 0x80},
                      {.obj = MINE, .id = SWORD, .equipped = true, .body = 0x80, .enchant = 3},
                      {.obj = AUGMENTED, .id = SWORD, .body = 0x80, .aug1 = DEFENCE},
                      {.obj = STONES, .id = STONE, .count = 2, .type2 = 5},
                      {.obj = FEW_GEMS, .id = GEM, .count = 5, .type2 = 5},
                      {.obj = GEMS, .id = GEM, .count = 100, .type2 = 5}}});
    }
    // Searches the ItemChoice level by level. The list grows while it is walked, which is why it
    // goes by index: an iterator would not outlive a push_back. The frame comes first so that the
    // places show the latest answer.
    void choose(std::int32_t obj) {
        frame();
        std::vector<Node*> left{window().template find_below<ItemChoice>()};
        for (std::size_t i = 0; i < left.size(); ++i) {
            auto* place = dynamic_cast<ItemPlace*>(left[i]);
            if (place && place->visible() && place->obj() == obj) return tap(*place);
            for (const auto& child : left[i]->children()) left.push_back(child.get());
        }
        ADD_FAILURE() << obj << " is not offered";
    }
    // Up to the gemstones, which are chosen for the player.
    void prepare() {
        say(AugmentOpen{});
        choose(MINE);
        say(AugmentItemAnswer{MINE, 1});
        // With granted rights the window picks the only kind of stone by itself, and the place
        // would no longer be there to tap.
        if (!net.extra<GrantedRights>()) choose(STONES);
        frame();
        say(LifeStoneAnswer{STONES, STONE, GEM, 20, 1});
        frame();
        say(GemstonesAnswer{GEMS, 20, 1});
        frame();
    }
    void begin_auto() {
        net.set_extra(GrantedRights{.premium = true});
        prepare();
        // The switch may still be on from an earlier round of the same test, and a second press
        // would turn it off.
        if (!button("Авто (подписка)")->is_on()) press("Авто (подписка)");
        press("Аугментировать");
        frame();
    }
    template <class Message>
    std::size_t sent() {
        return heard<Message>().size();
    }

    WorldFiles files{TestSession::files};
};

// Every request must carry the object chosen and not its kind. The second option of the result is
// 0, which means none, so the text names only the defence.
TEST_F(Augment, a_weapon_a_stone_and_gemstones_make_two_options) {
    say(AugmentOpen{});
    frame();
    picture("augment_weapon");
    choose(MINE);
    EXPECT_EQ(heard<ConfirmAugmentItem>().at(0).item, MINE);
    say(AugmentItemAnswer{MINE, 1});
    frame();
    picture("augment_stone");
    choose(STONES);
    EXPECT_EQ(heard<ConfirmLifeStone>().at(0).stone, STONES);
    say(LifeStoneAnswer{STONES, STONE, GEM, 20, 1});
    frame();
    EXPECT_EQ(heard<ConfirmGemstones>().at(0).pile, GEMS) << "the pile that is large enough";
    say(GemstonesAnswer{GEMS, 20, 1});
    frame();
    picture("augment_ready");
    press("Аугментировать");
    const auto request = heard<AugmentRequest>().at(0);
    EXPECT_EQ(std::tie(request.item, request.stone, request.pile, request.gems),
              std::tuple(MINE, STONES, GEMS, 20));
    say(AugmentResult{{DEFENCE, 0}, 1});
    frame();
    EXPECT_THAT(shown(), Contains("Успех! Опции: Физ. Защ. +15.45"));
    picture("augment_done");
}

// The weapon is named by its object in both requests, and the second goes out only after the
// question is answered with "Да".
TEST_F(Augment, is_removed_for_money_once_the_player_agrees) {
    say(AugmentRemovalOpen{});
    frame();
    picture("removal_item");
    choose(AUGMENTED);
    EXPECT_EQ(heard<ConfirmAugmentRemoval>().at(0).item, AUGMENTED);
    say(AugmentRemovalAnswer{AUGMENTED, {DEFENCE, 0}, 95000, 1});
    frame();
    picture("removal_ready");
    press("Снять аугментацию");
    frame();
    picture("removal_question");
    press("Да");
    EXPECT_EQ(heard<AugmentRemoval>().at(0).item, AUGMENTED);
    say(AugmentRemovalResult{1});
    frame();
    EXPECT_THAT(shown(), Contains("Аугментация снята."));
}

// The server refuses without a reason and sends the reason as a separate numbered message. The
// window takes the number for the reason only if it follows closely: 1500 ms later it belongs to
// something else.
TEST_F(Augment, a_refusal_is_told_in_the_servers_words) {
    constexpr const char* WHY = "Этот предмет нельзя усилить.";
    say(AugmentOpen{});
    choose(MINE);
    say(ActionRefused{});
    frame();
    EXPECT_THAT(shown(), Contains(HasSubstr("Сервер отказал")));
    advance(1500);
    say(MessageNumber{1960});
    EXPECT_THAT(shown(), Not(Contains(WHY))) << "of something else";
    choose(MINE);
    say(ActionRefused{});
    say(MessageNumber{1960});
    frame();
    EXPECT_THAT(shown(), Contains(WHY));
    picture("augment_refused");
    choose(MINE);
    advance(5100);
    choose(MINE);
    // One request for each choose() above: two that were refused, one left without an answer for
    // 5.1 seconds, and the one after that wait.
    EXPECT_EQ(sent<ConfirmAugmentItem>(), 4) << "he may try again when there is no answer";
}

// Answers count only while the window waits for them. After a reset, or in the other of the two
// modes, the same packets must change nothing.
TEST_F(Augment, an_answer_that_comes_too_late_chooses_nothing) {
    say(AugmentOpen{});
    choose(MINE);
    say(AugmentItemAnswer{MINE, 1});
    choose(STONES);
    advance(5100);
    press("Сброс");
    // Empties the whole record, whatever the kind of message. The stone asked for above is dropped
    // as well, so the later count of stones is 1.
    heard<ConfirmAugmentItem>();
    say(LifeStoneAnswer{STONES, STONE, GEM, 20, 1});
    say(GemstonesAnswer{GEMS, 20, 1});
    frame();
    EXPECT_EQ(sent<ConfirmAugmentItem>(), 0) << "gemstones are no weapon";
    choose(MINE);
    say(AugmentItemAnswer{MINE, 1});
    choose(STONES);
    EXPECT_EQ(sent<ConfirmLifeStone>(), 1);

    say(AugmentRemovalOpen{});
    // This answer belongs to the adding of options, while the window now stands at removal, so the
    // button must stay disabled.
    say(AugmentItemAnswer{MINE, 1});
    frame();
    EXPECT_TRUE(button("Снять аугментацию")->disabled());
    choose(AUGMENTED);
    say(AugmentRemovalAnswer{AUGMENTED, {DEFENCE, 0}, 95000, 1});
    say(AugmentOpen{});
    say(AugmentRemovalAnswer{AUGMENTED, {DEFENCE, 0}, 95000, 1});
    frame();
    EXPECT_THAT(shown(), Contains("Выберите оружие:"));
}

// A stone is picked without a tap if the bag holds one kind, or if the server has accepted one
// before. After a refused stone and a reset the choice is left to the player again.
TEST_F(Augment, subscribers_get_their_last_stone_chosen) {
    net.set_extra(GrantedRights{.premium = true});
    const auto picked = [&] {
        choose(MINE);
        say(AugmentItemAnswer{MINE, 1});
        frame();
        frame();
        return sent<ConfirmLifeStone>() > 0;
    };
    say(AugmentOpen{});
    EXPECT_TRUE(picked()) << "the only kind";
    say(ItemUpdate{{{ItemUpdate::Entry::ADDED, {.obj = 21, .id = OTHER_STONE}}}});
    say(AugmentOpen{});
    EXPECT_FALSE(picked()) << "two kinds";
    say(LifeStoneAnswer{STONES, STONE, GEM, 20, 1});
    say(AugmentOpen{});
    EXPECT_TRUE(picked()) << "the last one";
    say(LifeStoneAnswer{STONES, STONE, GEM, 20, 0});
    press("Сброс");
    EXPECT_FALSE(picked()) << "he wants to choose";
}

// The run repeats removal, stone, gemstones and request, with pauses that 1600 ms are enough to
// cover. STRENGTH is an option but no skill, so the first result is removed; the second brings a
// skill and ends the run. The weapon is kept from round to round and not asked for again.
TEST_F(Augment, goes_on_by_itself_until_there_is_a_skill) {
    constexpr std::int32_t UNKNOWN_SKILL = 16000;
    begin_auto();
    EXPECT_EQ(sent<AugmentRequest>(), 1);
    picture("augment_auto");
    // The refusal follows right after the result and must not be taken for a reason to stop.
    lines.back().say(write(AugmentResult{{DEFENCE, STRENGTH}, 1}));
    say(ActionRefused{});  // as some servers end each answer
    advance(1600);
    EXPECT_EQ(heard<AugmentRemoval>().at(0).item, MINE) << "no skill";
    say(AugmentRemovalResult{1});
    frame();
    EXPECT_EQ(heard<ConfirmLifeStone>().at(0).stone, STONES);
    say(LifeStoneAnswer{STONES, STONE, GEM, 20, 1});
    frame();
    say(GemstonesAnswer{GEMS, 20, 1});
    advance(1600);
    EXPECT_EQ(sent<AugmentRequest>(), 1);
    // The index of skills is empty here, so this one has no name to show. It must be kept all the
    // same.
    say(AugmentResult{{0, UNKNOWN_SKILL}, 1});
    advance(1600);
    EXPECT_EQ(sent<AugmentRemoval>(), 0);
    picture("augment_skill");
    press("Оставить");
    frame();
    EXPECT_THAT(shown(), Contains("Авто-аугментация остановлена: умение оставлено."));
}

// Each round starts a run, lets one thing go wrong and then sends a result without a skill. A run
// still going would answer that with a removal, so none may be sent.
TEST_F(Augment, stops_by_itself_when_anything_is_unexpected) {
    const std::function<void()> REASONS[]{
        [&] { press("Стоп"); },
        [&] {
            say(AugmentResult{{}, 0});
        },
        [&] { say(ActionRefused{}); },
        [&] { advance(5100); },
        [&] { say(AugmentOpen{}); },
        [&] { window().close(); },
        [&] { net.set_extra(GrantedRights{}); },
        [&] {
            // This reason has to be the last: it takes the stones out of the bag, and a further
            // round would have none to begin with.
            say(AugmentResult{{DEFENCE, 0}, 1});
            advance(1600);
            say(ItemUpdate{{{ItemUpdate::Entry::REMOVED, {.obj = STONES}}}});
            say(AugmentRemovalResult{1});
            frame();
            EXPECT_THAT(shown(), Contains("Камни жизни «Камень жизни LS: 1» закончились."));
        }};
    for (std::size_t i = 0; i < std::size(REASONS); ++i) {
        begin_auto();
        REASONS[i]();
        // Drops what the reason itself has caused, such as the rightful removal in the last one.
        lines.back().heard();
        say(AugmentResult{{DEFENCE, 0}, 1});
        advance(1600);
        EXPECT_EQ(sent<AugmentRemoval>(), 0) << i;
    }
}

}  // namespace
}  // namespace kv
