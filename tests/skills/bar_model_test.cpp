/*
 * Tests the model behind the shortcut bar: its slots and pages, the orders it gives, cooldowns,
 * large buttons and names. The tests speak for the server, press cells and read the requests that
 * go out. Several rules lie in the timing. Choices count before the server confirms them, answers
 * can come late or twice, and changes to shortcuts are sent slowly, so the model has to tell an
 * echo of its own request from news. Asking for what was heard uses it up, which is why some
 * results are dropped before the step that counts.
 */
#include "skills/bar_model.h"

#include <gmock/gmock.h>

#include "core/i18n.h"
#include "net/game_messages.h"
#include "skills/bar_world.h"
#include "skills/shortcut_messages.h"
#include "world/targeting.h"

namespace kv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Slots and cells count from 0 here, for the player from 1.
class BarModelTest : public BarWorld {
protected:
    // Cells from this number on are the large buttons; those below it show slots of the pages.
    static constexpr int BIG = BarModel::FIRST_BIG;
    static constexpr Shortcut BOLT_CUT{Shortcut::SKILL, BOLT, 1},
        HEAL_CUT{Shortcut::SKILL, HEAL, 1}, POTION_CUT{Shortcut::ITEM, POTION};

    void say_shortcuts(std::vector<ShortcutSlot> slots) { say(ShortcutList{slots}); }
    void say_class(std::int32_t class_id) {
        UserInfo info;
        info.obj_id = ME;
        info.class_id = class_id;
        say(info);
    }

    // Opcodes of what has been sent since the last call.
    std::vector<int> sent() {
        // A frame without any time lets waiting packets go out and leaves every cooldown as it is.
        frame(0);
        std::vector<int> ops;
        for (const Bytes& packet : lines.back().heard()) ops.push_back(packet[0]);
        return ops;
    }

    Shortcuts& shortcuts = bar.shortcuts;
};

TEST_F(BarModelTest, holds_what_the_server_keeps) {
    say_shortcuts({{.slot = 3, .shortcut = BOLT_CUT}, {.slot = 143, .shortcut = HEAL_CUT}});
    EXPECT_EQ(*shortcuts.at(3), BOLT_CUT);
    EXPECT_EQ(shortcuts.find(Shortcut::SKILL, HEAL), 143);
    say(ShortcutRegistered{{{.slot = 3, .shortcut = POTION_CUT}}});
    EXPECT_EQ(*shortcuts.at(3), POTION_CUT);

    // A large button without a shortcut asks for slot -1.
    say(ShortcutRegistered{{{.slot = -1, .shortcut = BOLT_CUT}}});
    EXPECT_FALSE(shortcuts.at(-1));
    EXPECT_EQ(shortcuts.find(Shortcut::SKILL, BOLT), -1);

    // Damaged packets change no slot that they do not name.
    say_shortcuts({{.slot = 0, .shortcut = BOLT_CUT}});
    // The packet ends before its slot. Read as zeros, the rest would overwrite slot 0.
    say(Packet(ShortcutRegistered::op.code).d(Shortcut::SKILL));
    EXPECT_EQ(*shortcuts.at(0), BOLT_CUT);
    // Nine entries are announced, one is whole and the second breaks off after its type. The whole
    // one is taken, and slot 0 is empty because a list replaces everything.
    say(Packet(ShortcutList::op.code).d(9).d(Shortcut::ACTION).d(5).d(2).d(0).d(Shortcut::ACTION));
    EXPECT_FALSE(shortcuts.at(0));
    EXPECT_EQ(shortcuts.at(5)->id, 2);
}

TEST_F(BarModelTest, cells_show_a_page_of_each_row) {
    // Pages go round: 12 is page 0 again and -1 is page 11.
    bar.show_page(0, 12);
    bar.show_page(1, -1);
    EXPECT_THAT(bar.pages(), ElementsAre(0, 11));
    EXPECT_EQ(bar.slot_of(5), 5);
    // Cell 12 is the first of the second row, which shows page 11, so its slot is 11 * 12 + 0 =
    // 132.
    EXPECT_EQ(bar.slot_of(12), 132);
    EXPECT_THAT(world.make<BarModel>(world).pages(), ElementsAre(0, 11));  // for good
}

TEST_F(BarModelTest, a_press_uses_what_the_cell_shows) {
    own({{.obj = POTION, .id = POTION_KIND}});
    say_shortcuts({{.slot = 0, .shortcut = BOLT_CUT},
                   {.slot = 12, .shortcut = POTION_CUT},
                   {.slot = 24, .shortcut = {Shortcut::ACTION, 42}}});
    say(TargetSelected{WOLF});
    bar.press(0);
    EXPECT_EQ(heard<SkillRequest>().at(0).skill, BOLT);
    bar.press(12);
    EXPECT_THAT(used(), ElementsAre(POTION));
    // On page 2 the first cell shows slot 24, and the next one an empty slot, which sends nothing.
    bar.show_page(0, 2);
    bar.press(0);
    EXPECT_EQ(heard<ActionUse>().at(0).action, 42);
    bar.press(1);
    EXPECT_THAT(sent(), IsEmpty());

    // One second left is counted as two, so the press fails after 1.9 s and works after 2.1.
    say(ItemCooldown{POTION_KIND, 0, 1, 10});
    run(1.9);
    bar.press(12);
    EXPECT_THAT(used(), IsEmpty());
    run(0.2);
    bar.press(12);
    EXPECT_THAT(used(), ElementsAre(POTION));
}

TEST_F(BarModelTest, attacks_the_target_also_out_of_sight) {
    // Action 2 is the attack and has the same rules as the order itself.
    bar.orders.act(2);
    EXPECT_EQ(hint(), "Нет цели");
    run(2.6);
    EXPECT_EQ(hint(), "");
    // The wolf has not been announced to the world; the target alone is enough for an attack.
    say(TargetSelected{WOLF});
    say(TargetCleared{99});  // of somebody else
    bar.orders.attack();
    EXPECT_EQ(heard<AttackRequest>().at(0).obj_id, WOLF);
    say(TargetCleared{ME});
    bar.orders.attack();
    EXPECT_THAT(heard<AttackRequest>(), IsEmpty());
}

TEST_F(BarModelTest, a_skill_without_a_target_goes_to_the_nearest_one) {
    constexpr int WRONG_TARGET = 109, OTHER = 1;
    // The skill is cast again only if its refusal comes in time (1.4 s, not 1.6) and the new
    // target is confirmed in time (1.9 s, not 2.1). Another message before or after the refusal
    // changes nothing, and the player's setting can forbid it all.
    struct {
        double refused_after, chosen_after;  // seconds
        std::vector<int> messages;
        bool wanted;
        std::size_t casts;
    } const cases[]{
        {1.4, 1.9, {WRONG_TARGET}, true, 1},        {1.6, 0.1, {WRONG_TARGET}, true, 0},
        {0.1, 2.1, {WRONG_TARGET}, true, 0},        {0.1, 0.1, {OTHER, WRONG_TARGET}, true, 1},
        {0.1, 0.1, {WRONG_TARGET, OTHER}, true, 1}, {0.1, 0.1, {WRONG_TARGET}, false, 0}};
    say_npc(WOLF, {300, 0, 0});
    run(0.5);
    for (const auto& [refused_after, chosen_after, messages, wanted, casts] : cases) {
        kit.settings.set_value("auto_target", wanted);
        say(TargetCleared{ME});
        bar.orders.cast(BOLT);
        run(refused_after);
        for (const int id : messages) say(MessageNumber{id});
        // Drops the first cast, so that only the repeated one is counted.
        heard<SkillRequest>();
        run(chosen_after);
        say(TargetSelected{WOLF});
        const auto cast = heard<SkillRequest>();
        EXPECT_EQ(cast.size(), casts) << refused_after << ", " << chosen_after;
        for (const auto& request : cast) EXPECT_EQ(request.skill, BOLT);
    }
}

TEST_F(BarModelTest, a_skill_that_was_tapped_twice_chooses_its_target_once) {
    constexpr int WRONG_TARGET = 109;
    say_npc(WOLF, {300, 0, 0});
    run(0.5);
    for (int i = 0; i < 2; ++i) bar.orders.cast(BOLT);
    // Both casts are refused, but only the first refusal may choose a target.
    for (int i = 0; i < 2; ++i) say(MessageNumber{WRONG_TARGET}), say(ActionRefused{});
    EXPECT_EQ(heard<ActionRequest>().size(), 1) << "another one would attack";
    say(TargetSelected{WOLF});
    EXPECT_EQ(heard<SkillRequest>().size(), 1);
}

TEST_F(BarModelTest, the_next_target_is_the_nearest_that_was_not_met) {
    constexpr int NEAR = 11, FARTHER = 12, FARTHEST = 13;
    bar.orders.next_target();
    EXPECT_EQ(hint(), "Нет целей рядом");
    // Announced in no order of distance, so the order of arrival cannot pass for the right one.
    say_npc(FARTHEST, {0, -300, 0});
    say_npc(NEAR, {0, -100, 0});
    say_npc(FARTHER, {0, -200, 0});
    run(0.5);
    // Waits, presses once and returns whom the client has asked for, or 0 if nobody. Without a
    // confirmation the target stays as it was, but the one asked for counts as met all the same.
    const auto next = [&](double pause = 0.5, bool confirmed = true) {
        run(pause);
        heard<ActionRequest>();
        bar.orders.next_target();
        const auto asked = heard<ActionRequest>();
        if (asked.empty()) return 0;
        if (confirmed) say(TargetSelected{asked[0].obj_id});
        return asked[0].obj_id;
    };
    // After the farthest all three have been met and the round begins again with the nearest.
    EXPECT_THAT((std::array{next(), next(0.1, false), next(0.1), next()}),
                ElementsAre(NEAR, FARTHER, FARTHEST, NEAR));
    EXPECT_EQ(next(), FARTHER);
    EXPECT_EQ(next(5), NEAR);      // begins anew
    say(TargetSelected{FARTHER});  // he has chosen somebody himself
    // His own choice starts a new round. The farther one is the target already and is passed over,
    // and the nearest comes before the farthest.
    EXPECT_EQ(next(), NEAR) << "a second action would attack the other one";
}

TEST_F(BarModelTest, a_late_answer_has_nobody_attacked) {
    constexpr int NEAR = 11, FARTHER = 12, FARTHEST = 13;
    say_npc(NEAR, {0, -100, 0});
    say_npc(FARTHER, {0, -200, 0});
    say_npc(FARTHEST, {0, -300, 0});
    run(0.5);
    std::vector<int> asked;
    const auto next = [&] {
        heard<ActionRequest>();
        bar.orders.next_target();
        for (const auto& action : heard<ActionRequest>()) asked.push_back(action.obj_id);
        run(0.2);
    };
    next(), next();
    // Confirms the first choice after the second was made. If it counted as the latest, the next
    // press would ask for the second one again, and an action on a chosen target attacks.
    say(TargetSelected{NEAR});
    next();
    EXPECT_THAT(asked, ElementsAre(NEAR, FARTHER, FARTHEST));
}

TEST_F(BarModelTest, an_attack_is_meant_for_whom_the_player_has_just_chosen) {
    constexpr int OTHER = 11;
    say_npc(WOLF, {0, -100, 0});
    say_npc(OTHER, {0, -200, 0});
    run(0.5);
    say(TargetSelected{OTHER});
    for (const bool late : {false, true}) {
        world.entities.targeting.action(WOLF);
        run(late ? 0.3 : 0.1);
        bar.orders.attack();
        // The current target is still the other one. The attack waits for the confirmation instead
        // of hitting him, and goes out by itself when it comes.
        EXPECT_THAT(heard<AttackRequest>(), IsEmpty());
        say(TargetSelected{WOLF});
        EXPECT_EQ(heard<AttackRequest>().at(0).obj_id, WOLF);
        say(TargetSelected{OTHER});
    }
}

TEST_F(BarModelTest, what_the_server_tells_twice_changes_no_attack) {
    constexpr int OTHER = 11;
    say_npc(WOLF, {0, -100, 0});
    say_npc(OTHER, {0, -200, 0});
    run(0.5);
    const auto attack = [&] {
        heard<AttackRequest>();
        bar.orders.attack();
        const auto blows = heard<AttackRequest>();
        // 0 stands for no attack at all, as no actor here has that number.
        return blows.empty() ? 0 : blows[0].obj_id;
    };
    auto& targeting = world.entities.targeting;
    targeting.action(OTHER);
    targeting.action(WOLF);
    // The first could be the answer to the first choice, the second answers nothing. Neither may
    // release an attack that is meant for the wolf.
    for (int i = 0; i < 2; ++i) say(TargetSelected{OTHER});
    EXPECT_EQ(attack(), 0);
    say(TargetSelected{WOLF});
    EXPECT_EQ(heard<AttackRequest>().at(0).obj_id, WOLF);
}

TEST_F(BarModelTest, the_last_choice_counts_whatever_comes_late) {
    constexpr int BOSS = 11, GUARD = 12;
    say_npc(WOLF, {100, 0, 0});
    say_npc(GUARD, {200, 0, 0});
    say_npc(BOSS, {300, 0, 0});
    run(0.5);
    auto& targeting = world.entities.targeting;
    const auto struck = [&] {
        std::vector<int> all;
        for (const auto& blow : heard<AttackRequest>()) all.push_back(blow.obj_id);
        return all;
    };

    bar.orders.cast(BOLT);
    targeting.tap(BOSS);
    bar.orders.attack();
    // A refused skill without a target would choose the nearest, which is the wolf. The boss was
    // tapped meanwhile, so he keeps the choice and gets the attack that was waiting.
    say(MessageNumber{50});  // to the skill, which had no target yet
    say(TargetSelected{BOSS});
    EXPECT_THAT(struck(), ElementsAre(BOSS));

    targeting.tap(WOLF);
    run(1.6);  // a slow line
    targeting.tap(GUARD);
    // The late answer to the tap before the last one. The attack must wait for the guard.
    say(TargetSelected{WOLF});
    bar.orders.attack();
    EXPECT_THAT(struck(), IsEmpty());
    say(TargetSelected{GUARD});
    EXPECT_THAT(struck(), ElementsAre(GUARD));

    targeting.tap(WOLF);
    say(DeleteObject{WOLF});
    bar.orders.attack();
    // With the wolf deleted no confirmation can come, so the attack falls back on the target the
    // server last named.
    EXPECT_THAT(struck(), ElementsAre(GUARD)) << "the one he has chosen is gone";

    bar.orders.cast(HEAL);
    say(TargetCleared{ME});
    // The skill has begun, so a refusal after this cannot be meant for it and must not choose a
    // target.
    say(MagicSkillUse{.caster = ME, .target = ME, .skill = HEAL});
    heard<ActionRequest>();
    say(MessageNumber{50});  // to something else
    EXPECT_THAT(heard<ActionRequest>(), IsEmpty());
}

TEST_F(BarModelTest, the_only_one_nearby_can_be_chosen_again) {
    say_npc(WOLF, {0, -100, 0});
    run(0.5);
    bar.orders.next_target();
    say(TargetSelected{WOLF});
    say(TargetCleared{ME});
    heard<ActionRequest>();
    // The wolf is asked for at the first press only; the later ones do not repeat an action that
    // could attack him.
    for (int press = 0; press < 3; ++press) {
        run(1);
        bar.orders.next_target();
    }
    EXPECT_EQ(heard<ActionRequest>().size(), 1);
}

TEST_F(BarModelTest, assists_against_the_targets_target) {
    constexpr int FRIEND = 11;
    say_player(FRIEND, {0, -100, 0});
    say_npc(WOLF, {0, -200, 0});
    bar.orders.assist();
    EXPECT_EQ(hint(), "Нет цели");
    say(TargetSelected{FRIEND});
    say(ActorTargetSelected{FRIEND, ME});
    bar.orders.assist();
    // The friend's target is the player himself, which counts as none.
    EXPECT_EQ(hint(), "У цели нет цели");
    say(ActorTargetSelected{FRIEND, WOLF});
    heard<ActionRequest>();
    bar.orders.assist_party();  // there is none
    EXPECT_EQ(heard<ActionRequest>().at(0).obj_id, WOLF);

    // All at once, as after a slow frame.
    constexpr int NEXT_WOLF = 12;
    const Packet news[]{write(ActorTargetSelected{FRIEND, WOLF}), write(TargetCleared{FRIEND}),
                        write(ActorTargetSelected{FRIEND, NEXT_WOLF})};
    // All three are read in one frame and must be taken in their order, or the target cleared in
    // the middle would be the one that remains.
    for (const Packet& packet : news) lines.back().say(packet);
    frame();
    bar.orders.assist();
    EXPECT_EQ(heard<ActionRequest>().at(0).obj_id, NEXT_WOLF);

    say(TeleportNotice{ME, {10, 0, 0}});  // who is left behind may choose another target
    say_player(FRIEND, {0, -100, 0});
    say(TargetSelected{FRIEND});
    bar.orders.assist();
    // What was known of the friend's target before the teleport is forgotten, so there is nobody
    // to assist against.
    EXPECT_THAT(heard<ActionRequest>(), IsEmpty());
}

TEST_F(BarModelTest, changes_reach_the_server_in_order_and_slowly) {
    constexpr int REGISTER = ShortcutRegister::op.code, DELETE = ShortcutDelete::op.code;
    for (int slot = 0; slot < 3; ++slot) shortcuts.put(slot, BOLT_CUT);
    shortcuts.remove(0);
    shortcuts.remove(1);
    // The slot is empty for the player at once, although its registration and deletion have yet to
    // be sent.
    EXPECT_FALSE(shortcuts.at(0));
    EXPECT_THAT(sent(), ElementsAre(REGISTER, REGISTER));
    run(0.34);
    EXPECT_THAT(sent(), IsEmpty());
    run(0.04);
    // Two changes go at once, two more within 0.38 s and the fifth later still. Each slot is
    // registered before it is deleted, or it would come back on the server.
    EXPECT_THAT(sent(), ElementsAre(REGISTER, DELETE));
    EXPECT_FALSE(shortcuts.known_to_server());
    run(0.66);
    EXPECT_THAT(sent(), ElementsAre(DELETE));
    EXPECT_TRUE(shortcuts.known_to_server());
}

// --- cooldowns ---

TEST_F(BarModelTest, a_late_answer_brings_nothing_back) {
    say_shortcuts({{.slot = 0, .shortcut = BOLT_CUT}});
    shortcuts.move(0, 1);
    shortcuts.move(1, 2);
    shortcuts.put(5, BOLT_CUT);
    shortcuts.put(5, HEAL_CUT);
    // These are echoes of the client's own requests. Slot 1 has been moved on since and slot 5
    // overwritten, so both keep their newer state.
    for (const int slot : {1, 2, 5})
        say(ShortcutRegistered{{{.slot = slot, .shortcut = BOLT_CUT}}});
    EXPECT_FALSE(shortcuts.at(1));
    EXPECT_EQ(*shortcuts.at(2), BOLT_CUT);
    EXPECT_EQ(*shortcuts.at(5), HEAL_CUT);
    say(ShortcutRegistered{{{.slot = 5, .shortcut = HEAL_CUT}}});
    // The client has not asked for a potion here, so this cannot be an echo.
    say(ShortcutRegistered{{{.slot = 1, .shortcut = POTION_CUT}}});
    EXPECT_EQ(*shortcuts.at(1), POTION_CUT) << "that is news";

    shortcuts.put(7, BOLT_CUT);
    shortcuts.remove(7);
    // After this long no echo is expected any more and the slot takes what it is told.
    run(11);
    say(ShortcutRegistered{{{.slot = 7, .shortcut = HEAL_CUT}}});
    EXPECT_TRUE(shortcuts.at(7)) << "a server that confirms nothing has news, too";
}

TEST_F(BarModelTest, a_list_brings_nothing_back_that_the_server_has_yet_to_delete) {
    const std::vector<ShortcutSlot> slots{{.slot = 1, .shortcut = BOLT_CUT},
                                          {.slot = 2, .shortcut = HEAL_CUT}};
    say_shortcuts(slots);
    for (const int slot : {1, 2}) shortcuts.remove(slot);
    // This list comes from between the two deletions: slot 1 is gone on the server, slot 2 not
    // yet.
    say_shortcuts({slots[1]});
    EXPECT_FALSE(shortcuts.at(2));
    run(1);
    say_shortcuts({slots[1]});
    EXPECT_TRUE(shortcuts.at(2)) << "that is news";
}

TEST_F(BarModelTest, skills_rest_as_the_server_says) {
    const auto left = [&](int skill) {
        const auto rest = shortcuts.cooldowns.of_skill(skill);
        return rest ? std::lround(rest->seconds) : 0;
    };
    say(MagicSkillUse{.caster = WOLF, .skill = BOLT, .reuse_ms = 15'000});
    EXPECT_EQ(left(BOLT), 0);
    say(MagicSkillUse{.caster = ME, .skill = BOLT, .reuse_ms = 15'000});
    EXPECT_EQ(left(BOLT), 15);
    run(5);
    // 10 of 15 seconds are left.
    EXPECT_NEAR(shortcuts.cooldown(BOLT_CUT)->share, 2 / 3.0f, 0.01f);

    // The list holds all that rest; two of these contradict themselves.
    say(SkillCooldowns{5,
                       {{1, 1, 10, 12},
                        {2, 1, 10, 11},
                        {3, 1, 90, 60},
                        {4, 1, -1, 1},
                        {5, 1, 3'000'000, 2'500'000}}});
    EXPECT_EQ(left(BOLT), 0);
    EXPECT_THAT((std::vector{left(1), left(2), left(3), left(4), left(5)}),
                ElementsAre(0, 11, 60, 0, 0));
    // Two entries are announced and the second breaks off, so the whole list is ignored. Taken as
    // it is, it would end the rest of skill 3.
    say(Packet(SkillCooldowns::op.code).d(2).d(7).d(1).d(9).d(9).d(0));  // cut off
    EXPECT_EQ(left(3), 60);
    run(61);
    EXPECT_EQ(left(3), 0);
}

TEST_F(BarModelTest, a_list_ends_no_cast_that_came_after_it) {
    for (const Packet& news :
         {write(SkillCooldowns{0, {}}),
          write(MagicSkillUse{.caster = ME, .skill = BOLT, .reuse_ms = 15'000})})
        lines.back().say(news);
    frame();  // both wait, and the player's cast is told first
    // The list does not know the cast yet and must not end it. A second later a list without the
    // skill does.
    EXPECT_TRUE(shortcuts.cooldown(BOLT_CUT));
    frame(1000);
    say(SkillCooldowns{0, {}});
    EXPECT_FALSE(shortcuts.cooldown(BOLT_CUT));
}

TEST_F(BarModelTest, long_rests_are_left_to_the_list) {
    constexpr int HOUR_MS = 3'600'000, ASK = PingRequest::op.code;
    // A rest of an hour is not counted here. The client asks the server instead, and not twice
    // within a second: the question for the second cast goes out between 0.9 and 1.1 s.
    for (int i = 0; i < 2; ++i)
        say(MagicSkillUse{.caster = ME, .skill = BOLT, .reuse_ms = HOUR_MS});
    EXPECT_FALSE(shortcuts.cooldown(BOLT_CUT));
    EXPECT_THAT(sent(), ElementsAre(ASK));
    run(0.9);
    EXPECT_THAT(sent(), IsEmpty());
    run(0.2);
    EXPECT_THAT(sent(), ElementsAre(ASK));
}

TEST_F(BarModelTest, items_rest_with_their_kind_and_their_group) {
    constexpr int GROUP = 4, OTHER = 501, OTHER_KIND = 1061;
    own({{.obj = POTION, .id = POTION_KIND}, {.obj = OTHER, .id = OTHER_KIND}});
    const auto left = [&](int obj) {
        const auto rest = shortcuts.cooldown({Shortcut::ITEM, obj});
        return rest ? std::lround(rest->seconds) : 0;
    };
    // Both items are in the same group, but the times in a list belong to the entry alone, so the
    // second one does not rest.
    say_shortcuts({{.slot = 0, .shortcut = POTION_CUT, .group = GROUP, .left = 10, .total = 20},
                   {.slot = 1, .shortcut = {Shortcut::ITEM, OTHER}, .group = GROUP}});
    EXPECT_THAT((std::array{left(POTION), left(OTHER)}), ElementsAre(10, 0));
    say(ItemCooldown{OTHER_KIND, GROUP, 30, 60});
    // Told for the other kind, the rest holds for the whole group, and one second is added to the
    // 30.
    EXPECT_THAT((std::array{left(POTION), left(OTHER)}), ElementsAre(31, 31));
    // The largest 32-bit number: the added second must not turn it negative.
    say(ItemCooldown{POTION_KIND, 0, 2'147'483'647, 0});
    EXPECT_GT(left(POTION), 2'000'000'000);
}

// --- what the next press is for ---

TEST_F(BarModelTest, a_cell_takes_what_is_offered) {
    say_shortcuts({{.slot = 2, .shortcut = BOLT_CUT}});
    bar.assign(HEAL_CUT, "Лечение");
    EXPECT_EQ(hint(), "Нажмите ячейку для «Лечение»");
    bar.press(2);
    // The offer is used up by the first press, so the second one casts the skill.
    EXPECT_EQ(hint(), "«Лечение» -> ячейка 3, стр. 1");
    EXPECT_EQ(*shortcuts.at(2), HEAL_CUT);
    const auto told = heard<ShortcutRegister>();
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].slot, 2);
    EXPECT_EQ(told[0].id, HEAL);
    bar.press(2);
    EXPECT_EQ(heard<SkillRequest>().size(), 1u);

    bar.assign(BOLT_CUT, "Молния");
    // Another hint covers the question only for a while. It returns as long as a cell is still
    // being waited for, which ends within 31 s.
    bar.hint("Нет цели");
    run(3);
    EXPECT_EQ(hint(), "Нажмите ячейку для «Молния»");
    run(28);  // nobody waits for ever
    EXPECT_FALSE(bar.picking());
    EXPECT_EQ(hint(), "");
}

TEST_F(BarModelTest, shortcuts_move_or_change_places) {
    say_shortcuts({{.slot = 2, .shortcut = BOLT_CUT}, {.slot = 14, .shortcut = HEAL_CUT}});
    bar.choose_new_place(2);
    EXPECT_TRUE(bar.moves(2));
    bar.press(14);
    // Page and cell as the player counts them: slot 14 is 12 + 2, so the third cell of the second
    // page.
    EXPECT_EQ(hint(), "Ярлыки поменялись местами: 1-3 и 2-3");
    EXPECT_EQ(*shortcuts.at(14), BOLT_CUT);
    EXPECT_EQ(*shortcuts.at(2), HEAL_CUT);
    bar.move(2, 3);
    EXPECT_EQ(hint(), "Ярлык перенесён: стр. 1, ячейка 4");
    EXPECT_FALSE(shortcuts.at(2));
    bar.move(2, 14);  // nothing is there
    EXPECT_EQ(*shortcuts.at(14), BOLT_CUT);
    bar.choose_new_place(14);
    // The shortcut to be moved is replaced before the player names the new place. Moving whatever
    // lies there now would carry off the wrong one.
    say(ShortcutRegistered{{{.slot = 14, .shortcut = HEAL_CUT}}});
    bar.press(2);
    EXPECT_FALSE(shortcuts.at(2)) << "he has meant the one before it";
    // The search goes back from the last slot and leaves out the pages on view. With pages 11 and
    // 10 shown the last slot of page 9 is found, 9 * 12 + 11 = 119.
    EXPECT_EQ(shortcuts.free_slot(bar.pages()), 143);
    EXPECT_EQ(shortcuts.free_slot({11, 10}), 119);
}

TEST_F(BarModelTest, large_buttons_use_a_shortcut_of_any_page) {
    // The large buttons belong to a class, so the class is told first.
    say_class(0);
    say_shortcuts({{.slot = 50, .shortcut = BOLT_CUT}});
    ASSERT_TRUE(bar.big_buttons.add());
    bar.press(BIG);
    EXPECT_TRUE(bar.picking());
    bar.press(BIG);  // thinks better of it
    EXPECT_FALSE(bar.picking());

    bar.press(BIG);
    // Page 4 and cell 2 make slot 50. While a large button waits, the press binds that slot
    // instead of using it.
    bar.show_page(0, 4);
    bar.press(2);
    EXPECT_EQ(hint(), "Большая кнопка 1: Молния");
    bar.press(BIG);
    EXPECT_EQ(heard<SkillRequest>().size(), 1u);

    // The button follows its shortcut to the new slot.
    bar.move(50, 0);
    bar.press(BIG);
    EXPECT_EQ(heard<SkillRequest>().at(0).skill, BOLT);

    bar.assign(HEAL_CUT, "Лечение");
    // A large button only points to a slot, so the offered skill is first put into a free one, the
    // last of all.
    bar.press(BIG);  // lies nowhere yet
    EXPECT_EQ(shortcuts.find(Shortcut::SKILL, HEAL), 143);
    EXPECT_EQ(bar.slot_of(BIG), 143);
}

TEST_F(BarModelTest, large_buttons_find_their_shortcut_again) {
    say_class(0);
    say_shortcuts({{.slot = 5, .shortcut = BOLT_CUT}});
    bar.big_buttons.add();
    bar.bind_big(0, 5);
    // Tells a new list and returns the slot of the button shortly before and after the search,
    // which comes about 1.5 s later. Until then the button keeps its old slot, so a list that is
    // soon followed by another does not unbind it.
    const auto slot_after = [&](std::vector<ShortcutSlot> slots) {
        say_shortcuts(std::move(slots));
        run(1.4);
        const int before = bar.slot_of(BIG);
        run(0.2);
        return std::pair(before, bar.slot_of(BIG));
    };
    EXPECT_EQ(slot_after({{.slot = 40, .shortcut = BOLT_CUT}}), std::pair(5, 40));
    EXPECT_EQ(slot_after({}), std::pair(40, -1));
    // The button remembers the shortcut even while it lies nowhere, and finds it when it returns.
    EXPECT_EQ(slot_after({{.slot = 7, .shortcut = BOLT_CUT}}), std::pair(-1, 7));
}

TEST_F(BarModelTest, each_class_has_its_large_buttons) {
    constexpr int MASTER = 88, FIRST = 1, OTHER = 10;
    const auto stored = [&](const char* key) { return kit.settings.char_value("Anna", key); };
    const auto set = [&](const char* key, Value value) {
        kit.settings.set_char_value("Anna", key, std::move(value));
    };
    // From before there were classes.
    set("big_btns", Value::List{12, 30});
    say_shortcuts({{.slot = 30, .shortcut = HEAL_CUT}});
    say_class(FIRST);
    EXPECT_EQ(bar.slot_of(BIG + 1), 30);
    run(2);
    EXPECT_EQ(stored("big_btns_c1")[1], Value(Value::List{30, +Shortcut::SKILL, HEAL}));

    say_class(MASTER);
    EXPECT_EQ(bar.slot_of(BIG + 1), 30);
    // Class 88 takes the buttons over from class 1, whose own entry goes away. Class 10 further
    // down gets a copy, and what is removed there leaves those of 88 alone.
    EXPECT_TRUE(stored("big_btns_c1").is_null());
    EXPECT_EQ(stored("big_btns_cls"), Value(MASTER));

    say_class(OTHER);  // begins with the same
    EXPECT_EQ(bar.slot_of(BIG + 1), -1);
    run(2);
    EXPECT_EQ(bar.slot_of(BIG + 1), 30);
    bar.remove_big_button(0);
    say_class(MASTER);
    EXPECT_EQ(bar.big_buttons.count(), 2);
    while (bar.big_buttons.add()) {
    }
    EXPECT_EQ(bar.big_buttons.count(), BigButtons::MOST);
}

TEST_F(BarModelTest, a_large_button_of_a_damaged_file_has_no_slot_beyond_the_last) {
    // One slot just beyond the last and one below zero. Both buttons stay, but without a slot, and
    // moving a shortcut onto them must not lose it.
    kit.settings.set_char_value("Anna", "big_btns_c7",
                                Value::List{Value::List{Shortcuts::SLOTS, 0, 0}, -5});
    say_class(7);
    ASSERT_EQ(bar.big_buttons.count(), 2);
    say_shortcuts({{.slot = 2, .shortcut = BOLT_CUT}});
    for (const int button : {0, 1}) {
        EXPECT_EQ(bar.slot_of(BIG + button), -1);
        bar.choose_new_place(2);
        bar.press(BIG + button);
        EXPECT_EQ(*shortcuts.at(2), BOLT_CUT);
    }
}

TEST_F(BarModelTest, what_was_used_up_comes_back_with_the_next_of_its_kind) {
    constexpr int SLOT = 3, NEXT = POTION + 1, OTHER_KIND = POTION_KIND + 1;
    shortcuts.put(SLOT, {Shortcut::ITEM, POTION});  // on a page that isn't shown
    own({{.obj = POTION, .id = POTION_KIND}});
    // The new object has the id that will be used next, but another kind, so the shortcut keeps
    // the old one.
    own({{.obj = NEXT, .id = OTHER_KIND}});
    EXPECT_EQ(shortcuts.at(SLOT)->id, POTION);
    // A shortcut names an object, not a kind. The kind of the used-up potion is remembered, and
    // the next object of that kind takes its place in the slot.
    own({{.obj = NEXT, .id = POTION_KIND}});
    EXPECT_EQ(shortcuts.at(SLOT)->id, NEXT);
}

TEST_F(BarModelTest, what_comes_back_has_its_large_button_again) {
    constexpr int SLOT = 3, NEXT = POTION + 1;
    say_class(0);
    own({{.obj = POTION, .id = POTION_KIND}});
    say_shortcuts({{.slot = SLOT, .shortcut = POTION_CUT}});
    ASSERT_TRUE(bar.big_buttons.add());
    bar.big_buttons.bind(0, SLOT);
    own({{.obj = POTION, .id = POTION_KIND}});
    own({});
    own({{.obj = NEXT, .id = POTION_KIND}});
    say(ShortcutRegistered{{{.slot = SLOT, .shortcut = {Shortcut::ITEM, NEXT}}}});
    run(2);
    // The button remembers type and id. If its id did not change together with the slot's, the
    // search would find nothing and leave the button without a slot.
    EXPECT_EQ(bar.big_buttons.slot(0), SLOT);
}

TEST_F(BarModelTest, what_is_put_away_leaves_its_place_to_no_other_of_its_kind) {
    constexpr int SLOT = 3, BEST = 901, SPARE = 902;
    const ItemRecord sword{.id = 2, .body = 0x80}, animal{.id = 2375};
    // A weapon and an animal's item are single things and not a supply. One that is missing may
    // have been put away, so its spare must not take over the slot as the next potion does.
    for (ItemRecord best : {sword, animal}) {
        ItemRecord spare = best;
        best.obj = BEST, spare.obj = SPARE;
        own({best, spare});
        shortcuts.put(SLOT, {Shortcut::ITEM, BEST});
        shortcuts.look(*shortcuts.at(SLOT));
        own({spare});
        own({best, spare});
        EXPECT_EQ(shortcuts.at(SLOT)->id, BEST);
    }
}

// --- names ---

TEST_F(BarModelTest, everything_has_a_name) {
    const auto name = [&](std::int32_t type, int id, int level = 0) {
        return shortcuts.look({type, id, level}).name;
    };
    // Without having seen the item the model knows only its type. Once seen, its name stays even
    // after the last one is gone, and used_up tells the difference.
    EXPECT_EQ(name(Shortcut::ITEM, POTION), "предмет");
    own({{.obj = POTION, .id = POTION_KIND}});
    EXPECT_EQ(name(Shortcut::ITEM, POTION), "Зелье");
    EXPECT_FALSE(shortcuts.look({Shortcut::ITEM, POTION}).used_up);
    own({});
    EXPECT_EQ(name(Shortcut::ITEM, POTION), "Зелье") << "the last one is gone";
    EXPECT_TRUE(shortcuts.look({Shortcut::ITEM, POTION}).used_up);
    EXPECT_EQ(name(Shortcut::SKILL, BOLT, 1), "Молния");
    EXPECT_EQ(name(Shortcut::SKILL, 9, 1), "#9");
    EXPECT_EQ(name(Shortcut::ACTION, 2), "Атака");
    EXPECT_EQ(name(Shortcut::ACTION, 999), "Действие 999");
    EXPECT_EQ(name(Shortcut::RECIPE, 3), "рецепт #3");
    // A type that the model does not know still gets its number for a name.
    EXPECT_EQ(name(8, 3), "#3");
    // The language is changed on the same model, so names must not be kept from an earlier look.
    core.i18n.set_language("en");
    EXPECT_EQ(name(Shortcut::ACTION, 2), "Attack");
}

}  // namespace
}  // namespace kv
