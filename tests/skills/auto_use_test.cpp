/*
 * Lets the client use potions, shots and buffs by itself and checks when it asks, waits or gives
 * up. The tests say what a server would say, let frames of 50 ms pass and collect the requests
 * sent since the last look. An answer matters as much as a request: a changed stack, a shot state
 * or a new effect tells the client that its attempt has worked, and silence makes it wait longer
 * or give up. A second fixture in a world of its own covers the states in which the player can do
 * nothing of the kind.
 */
#include <gmock/gmock.h>

#include "activities/fishing.h"
#include "activities/olympiad_messages.h"
#include "activities/olympiad_window.h"
#include "engine/ui/slider.h"
#include "hud/buffs.h"
#include "hud/hud.h"
#include "hud/target_panel.h"
#include "items/inventory_window.h"
#include "kit/bag_messages.h"
#include "kit/settings_ui.h"
#include "net/effect_messages.h"
#include "net/input_modifiers.h"
#include "net/world_messages.h"
#include "skills/auto_messages.h"
#include "skills/auto_use.h"
#include "skills/auto_window.h"
#include "skills/bar_world.h"
#include "skills/shortcut_bar.h"
#include "skills/shortcut_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

constexpr int LARGE_HP = 1539, SMALL_HP = 1060, CP = 5591, SHOT = 1835, SHOT_D = 1463;
constexpr int LARGE_OBJ = 10, SMALL_OBJ = 11, CP_OBJ = 12, SHOT_OBJ = 13;
constexpr int WARD = 109, FLAMES = 3;

struct Automatic : WindowTest<AutoWindow, Hud, TargetPanel, Buffs, ShortcutBar, InventoryWindow> {
    static constexpr int ME = 1;
    Automatic() {
        WorldFiles content(tree.service<Files>());
        content.write("data/debuffs.json", R"({"ids": [111]})");
        content.write("data/skills_index.json", "{}");
        content.write("data/skills.json", R"({"109_1": {"name": "Оберег"}})");
        // Two kinds of healing potion lie in the bag, so the tests can tell which one is taken
        // when the choice is left to the client.
        say(ItemList{{{.obj = LARGE_OBJ, .id = LARGE_HP, .count = 3},
                      {.obj = SMALL_OBJ, .id = SMALL_HP, .count = 25},
                      {.obj = CP_OBJ, .id = CP, .count = 2},
                      {.obj = SHOT_OBJ, .id = SHOT, .count = 400}}});
        gauges(100, 100);
        frame();
    }
    // Both maxima are 100, so the values can be read as percentages.
    void gauges(int hp, int cp) {
        UserInfo me;
        me.obj_id = ME;
        me.hp = hp, me.max_hp = 100;
        me.cp = cp, me.max_cp = 100;
        say(me);
    }
    // The server's answer to a use: the new count of a stack. With 0 the stack is used up.
    void left(int obj, int kind, int count) {
        say(ItemUpdate{{{ItemUpdate::Entry::CHANGED, {.obj = obj, .id = kind, .count = count}}}});
    }
    void pass(double seconds) {
        for (int i = 0; i < seconds * 20; ++i) frame(50);
    }
    // Returns what was asked since the last call, so requests sent before this time passes are in
    // the list, too. Whoever wants only the new ones must have emptied it before.
    std::vector<int> drunk(double seconds) {
        pass(seconds);
        std::vector<int> objects;
        for (const auto& use : heard<UseItem>()) objects.push_back(use.obj);
        return objects;
    }
    std::vector<int> cast(double seconds) {
        pass(seconds);
        std::vector<int> skills;
        for (const auto& request : heard<SkillRequest>()) skills.push_back(request.skill);
        return skills;
    }
    // These are set before the body of the constructor runs; the bar they look for comes with the
    // base class.
    AutoUse& use = tree.root().find_below<ShortcutBar>()->model().auto_use;
    const Supply &cp = SUPPLIES[0], &hp = SUPPLIES[1], &shots = SUPPLIES[3];
};

TEST_F(Automatic, potions_are_drunk_below_the_limit_one_at_a_time) {
    use.toggle(hp);
    use.toggle(cp);
    // Exactly 70 is not yet low enough for a healing potion, 69 is.
    gauges(70, 100);
    EXPECT_THAT(drunk(1), IsEmpty());
    gauges(69, 94);
    EXPECT_THAT(drunk(0.2), ElementsAre(CP_OBJ, LARGE_OBJ));
    EXPECT_FALSE(tree.service<InputModifiers>().acted_recently()) << "a refused step is one";
    left(LARGE_OBJ, LARGE_HP, 2);
    left(CP_OBJ, CP, 1);
    // The two kinds have pauses of their own: 0.8 s after the first look began, the second CP
    // potion has been asked for, but the healing potion only by 1.2 s.
    EXPECT_THAT(drunk(0.6), ElementsAre(CP_OBJ));
    EXPECT_THAT(drunk(0.4), ElementsAre(LARGE_OBJ));
}

TEST_F(Automatic, a_potion_that_does_not_work_is_tried_later_and_later) {
    use.toggle(hp);
    gauges(10, 100);
    std::vector<int> after;  // seconds
    for (int second = 0; second < 50; ++second)
        if (!drunk(1).empty()) after.push_back(second);
    // No changed stack ever answers, so the gaps grow: 3, 6, 9 and 17 seconds.
    EXPECT_THAT(after, ElementsAre(0, 3, 9, 18, 35));
    say(Die{ME});
    EXPECT_THAT(drunk(30), IsEmpty());
    say(Revived{ME});
    // A fresh start would make four attempts in this time, at 0, 3, 9 and 18. Two show that the
    // pauses are still the long ones after a revival.
    EXPECT_THAT(drunk(30), testing::SizeIs(2));
}

TEST_F(Automatic, a_potion_is_drunk_also_when_others_join_the_stack) {
    use.toggle(hp);
    gauges(10, 100);
    // From 3 to 7 the stack grows although one was drunk. If only a smaller count were taken for
    // an answer, the second potion would not come within a second but after a pause of 3.
    for (const int count : {7, 11}) {
        EXPECT_THAT(drunk(1), ElementsAre(LARGE_OBJ));
        left(LARGE_OBJ, LARGE_HP, count);
    }
}

TEST_F(Automatic, a_potion_that_rests_is_waited_for) {
    use.toggle(hp);
    say(ItemCooldown{.item = LARGE_HP, .left = 5, .total = 5});
    gauges(10, 100);
    EXPECT_THAT(drunk(4.9), IsEmpty());
    EXPECT_THAT(drunk(0.3), ElementsAre(LARGE_OBJ));
}

TEST_F(Automatic, the_server_alone_says_which_shots_are_on) {
    // A toggle only sends a request. Whether the shots are on changes with the server's word, or
    // when none are left in the bag.
    use.toggle(shots);
    EXPECT_FALSE(use.is_on(shots));
    const auto asked = heard<AutoShotRequest>();
    ASSERT_EQ(asked.size(), 1);
    EXPECT_EQ(asked[0].item, SHOT);
    EXPECT_TRUE(asked[0].on);
    say(AutoShotState{SHOT, AutoShotState::ON});
    EXPECT_TRUE(use.is_on(shots));
    pass(4);
    EXPECT_THAT(shown(), testing::Not(testing::Contains(testing::HasSubstr("не включил"))));

    use.toggle(shots);
    EXPECT_TRUE(use.is_on(shots));
    // The request to switch on was taken out above, so the first one here is the request to switch
    // off.
    EXPECT_FALSE(heard<AutoShotRequest>().at(0).on);
    left(SHOT_OBJ, SHOT, 0);
    pass(0.2);
    EXPECT_FALSE(use.is_on(shots));

    left(SHOT_OBJ, SHOT, 5);
    say(AutoShotState{SHOT, AutoShotState::ON});
    // A list without the shots has to end them as well, not only an update that counts them down
    // to 0.
    say(ItemList{});
    EXPECT_FALSE(use.is_on(shots)) << "they were the last thing in the bag";

    left(SHOT_OBJ, SHOT, 5);
    use.toggle(shots);
    // Nobody answers this time, and after about three seconds the player is told so. The 4 seconds
    // further up brought no such words, because the answer had come.
    pass(3.2);
    EXPECT_THAT(shown(), testing::Contains(testing::HasSubstr("не включил")));
}

TEST_F(Automatic, shots_stay_chosen_until_the_player_wants_them_no_more) {
    constexpr int SPELL_SHOT = 2509;
    // Enters the world again with both kinds in the bag and returns what the client asks for by
    // itself. These requests come from the stored choice, so one without an answer must not lead
    // to a complaint.
    const auto asked_at_entry = [&] {
        restart();
        say(ItemList{{{.obj = SHOT_OBJ, .id = SHOT, .count = 400},
                      {.obj = 14, .id = SPELL_SHOT, .count = 400}}});
        pass(7);
        EXPECT_THAT(shown(), testing::Not(testing::Contains(testing::HasSubstr("не включил"))))
            << "he has pressed nothing";
        std::vector<int> items;
        for (const auto& request : heard<AutoShotRequest>()) items.push_back(request.item);
        return items;
    };
    for (const int item : {SHOT, SPELL_SHOT}) say(AutoShotState{item, AutoShotState::ON});
    EXPECT_THAT(asked_at_entry(), ElementsAre(SHOT, SPELL_SHOT));
    say(AutoShotState{SHOT, AutoShotState::ON});
    // The server switches them off here, not the player, so the choice has to survive.
    say(AutoShotState{SHOT, 0});  // his bow is put away
    EXPECT_THAT(asked_at_entry(), ElementsAre(SHOT, SPELL_SHOT));
}

TEST_F(Automatic, buffs_are_renewed_when_they_run_out) {
    const Shortcut ward{Shortcut::SKILL, WARD, 1};
    EXPECT_FALSE(use.can_use({Shortcut::SKILL, FLAMES, 1}));
    ASSERT_TRUE(use.can_use(ward));
    use.toggle(ward);
    EXPECT_THAT(cast(0.2), ElementsAre(WARD));
    say(MagicSkillUse{.caster = ME, .target = ME, .skill = WARD, .hit_ms = 1000});
    pass(1);
    say(AbnormalStatusUpdate{{{WARD, 1, 20}}});
    EXPECT_THAT(cast(19), IsEmpty());
    // A blow of his own puts the renewal off: nothing is asked in the first second after it, and
    // the cast comes in the next one.
    say(AttackHits{.attacker = ME});
    say(AbnormalStatusUpdate{});
    EXPECT_THAT(cast(1), IsEmpty());
    EXPECT_THAT(cast(1), ElementsAre(WARD));

    // This time nothing comes of it.
    say(MagicSkillUse{.caster = ME, .target = ME, .skill = WARD, .hit_ms = 1000});
    // One second for the cast and about three more for the effect; then the buff is switched off
    // and the player told why.
    pass(4.2);
    EXPECT_FALSE(use.is_on(ward));
    EXPECT_THAT(shown(), testing::Contains(testing::HasSubstr("нет эффекта")));
}

TEST_F(Automatic, a_buff_is_not_given_up_because_a_fight_has_ended_it) {
    const Shortcut ward{Shortcut::SKILL, WARD, 1};
    const MagicSkillUse begun{.caster = ME, .target = ME, .skill = WARD, .hit_ms = 1000};
    use.toggle(ward);
    // Seven broken casts would be too many in a row, as six are enough to give a buff up. Here a
    // cast that works follows each of them and the count begins again.
    for (int i = 0; i < 7; ++i) {
        EXPECT_THAT(cast(0.2), ElementsAre(WARD));
        say(begun);
        // In the even rounds the news comes 1.1 s after the start, when a cast of 1 s should be
        // over already. It still has to count as broken off and not as a cast without effect.
        pass(i % 2 ? 0.5 : 1.1);  // also at the last moment, and told late
        say(SkillCastCancelled{ME});
        EXPECT_THAT(cast(6), ElementsAre(WARD));
        say(begun);
        pass(1);
        say(AbnormalStatusUpdate{{{WARD, 1, 20}}});
        pass(4);
        say(AbnormalStatusUpdate{});
    }
    EXPECT_THAT(cast(0.2), ElementsAre(WARD));
    say(begun);
    // Death ends the cast, too. Nothing is asked until he is revived, and then the buff is still
    // wanted.
    say(Die{ME});
    EXPECT_THAT(cast(10), IsEmpty());
    say(Revived{ME});
    EXPECT_THAT(cast(1), ElementsAre(WARD));
}

TEST_F(Automatic, a_buff_outlives_what_is_cast_besides) {
    constexpr int FRIEND = 50, POTION = 2037;
    const Shortcut ward{Shortcut::SKILL, WARD, 1};
    use.toggle(ward);
    EXPECT_THAT(cast(0.2), ElementsAre(WARD));
    say(MagicSkillUse{.caster = ME, .target = ME, .skill = WARD, .hit_ms = 1500});
    pass(0.5);
    // The potion is told as a skill of the same caster in the middle of the cast. It must not take
    // the place of the ward, or the cancellation that follows would be counted for the wrong one.
    say(MagicSkillUse{.caster = ME, .target = ME, .skill = POTION});
    pass(0.5);
    say(SkillCastCancelled{ME});  // a blow breaks the cast off
    EXPECT_THAT(cast(6), ElementsAre(WARD));
    // This one goes to a friend. That no effect appears on the player himself says nothing against
    // the buff.
    say(MagicSkillUse{.caster = ME, .target = FRIEND, .skill = WARD, .hit_ms = 1000});
    pass(6);
    EXPECT_TRUE(use.is_on(ward));
}

TEST_F(Automatic, a_buff_waits_for_the_latest_cast_alone) {
    constexpr int RECALL = 2013;
    for (const int hit_ms : {20'000, 1000})  // nobody tells that the first one has ended early
        say(MagicSkillUse{.caster = ME, .target = ME, .skill = RECALL, .hit_ms = hit_ms});
    use.toggle({Shortcut::SKILL, WARD, 1});
    // Counted from the second cast the wait is over after a second; counted from the first it
    // would last 20.
    EXPECT_THAT(cast(1), IsEmpty());
    EXPECT_THAT(cast(0.5), ElementsAre(WARD));
}

TEST_F(Automatic, a_buff_that_the_server_never_casts_is_given_up) {
    const Shortcut ward{Shortcut::SKILL, WARD, 1};
    use.toggle(ward);
    // With no cast begun after a request, six attempts are spread over 146 seconds before it is
    // given up.
    EXPECT_THAT(cast(146), testing::SizeIs(6));
    pass(2.5);
    EXPECT_FALSE(use.is_on(ward));
}

TEST_F(Automatic, a_buff_is_not_given_up_because_nobody_casts_in_the_saddle) {
    const Shortcut ward{Shortcut::SKILL, WARD, 1};
    UserInfo me{.obj_id = ME};
    me.hp = me.max_hp = 100;
    me.mount_type = 1;
    say(me);
    use.toggle(ward);
    // Far longer than a silent server is given on foot, where about 150 seconds are enough.
    pass(600);
    me.mount_type = 0;
    say(me);
    // Drops whatever was asked in the saddle, so that the next check sees only the time after it.
    heard<SkillRequest>();
    EXPECT_THAT(cast(30), Not(IsEmpty()));
    EXPECT_TRUE(use.is_on(ward));
}

TEST_F(Automatic, a_buff_is_not_given_up_while_the_line_is_lost) {
    const Shortcut ward{Shortcut::SKILL, WARD, 1};
    use.toggle(ward);
    EXPECT_THAT(cast(0.2), ElementsAre(WARD));
    say(MagicSkillUse{.caster = ME, .target = ME, .skill = WARD, .hit_ms = 1000});
    lines.back().server.become(Peer::Status::none);
    // Without a connection silence means nothing, so these 240 seconds must not count as failed
    // attempts.
    pass(240);
    EXPECT_TRUE(use.is_on(ward));
    reach_characters();
    say(Me{.obj_id = ME, .name = "Anna"});  // while the old world still stands
    pass(0.2);
    EXPECT_TRUE(use.is_on(ward));
}

TEST_F(Automatic, a_buff_whose_every_cast_is_broken_off_is_given_up) {
    const Shortcut ward{Shortcut::SKILL, WARD, 1};
    use.toggle(ward);
    int begun = 0;
    // The limit of 300 ends the loop even if the buff is not given up; the count after it then
    // tells what went wrong.
    for (int second = 0; second < 300 && use.is_on(ward); ++second) {
        if (cast(1).empty()) continue;
        ++begun;
        say(MagicSkillUse{.caster = ME, .target = ME, .skill = WARD, .hit_ms = 1000});
        pass(0.5);
        say(SkillCastCancelled{ME});
    }
    EXPECT_EQ(begun, 6);
    EXPECT_THAT(shown(), testing::Contains(testing::HasSubstr("не применяется")));
}

// --- in the world ---

struct Busy : BarWorld {
    Busy() : BarWorld(modules_of<Fishing, OlympiadWindow>()) {}
    // The health is 10 of 100 in either case, so a potion is wanted all the time and only the
    // store can hold it back.
    void keep_store(int kind) {
        UserInfo info{.obj_id = ME};
        info.private_store = static_cast<std::uint8_t>(kind);
        info.hp = 10, info.max_hp = 100;
        say(info);
    }
    // A state that keeps the player busy: begin brings it about, end takes it back, and what names
    // it in a failed check.
    struct Case {
        const char* what;
        std::function<void()> begin, end;
    };
    const Case store{"keeps a store", [this] { keep_store(1); }, [this] { keep_store(0); }};
    const Case fishing{"fishes",
                       [this] {
                           say(FishingStart{ME, 1, {200, 0, 0}, false});
                       },
                       [this] {
                           say(FishingEnd{ME, 1});
                       }};
    const Case watching{"looks on", [this] { say(OlympiadMode{OlympiadMode::SPECTATOR}); },
                        [this] { say(OlympiadMode{OlympiadMode::NONE}); }};
};

TEST_F(Busy, players_drink_nothing_before_they_are_done) {
    // Tells the low health before the first case, without a store.
    keep_store(0);
    int count = 9;
    for (const auto& [what, begin, end] : {store, fishing, watching}) {
        // One less in each round, as if the last potion had been drunk. The use of the round
        // before is thereby answered and causes no longer pause.
        own({{.obj = POTION, .id = POTION_KIND, .count = count--}});
        begin();
        bar.auto_use.toggle(SUPPLIES[1]);
        run(5);
        EXPECT_THAT(used(), IsEmpty()) << what;
        end();
        run(0.2);
        EXPECT_THAT(used(), ElementsAre(POTION)) << what;
        bar.auto_use.toggle(SUPPLIES[1]);
    }
}

TEST_F(Busy, players_get_no_buff_before_they_are_done) {
    constexpr int FRIEND = 50, MACRO = 4;
    const Shortcut ward{Shortcut::SKILL, WARD, 1};
    const Case cases[]{store,
                       fishing,
                       watching,
                       {"sits",
                        [&] {
                            say(WaitTypeChange{ME, WaitTypeChange::SIT, {}});
                        },
                        [&] {
                            say(WaitTypeChange{ME, WaitTypeChange::STAND, {}});
                        }},
                       {"feigns death",
                        [&] {
                            say(WaitTypeChange{ME, WaitTypeChange::FEIGN_DEATH, {}});
                        },
                        [&] {
                            say(WaitTypeChange{ME, WaitTypeChange::STOP_FEIGNING, {}});
                        }},
                       {"has chosen a friend, who would get it",
                        [&] { say(TargetSelected{FRIEND}); }, [&] { say(TargetCleared{ME}); }},
                       {"runs a macro", [&] { bar.macros.start_or_stop(MACRO); },
                        [&] { bar.macros.start_or_stop(MACRO); }}};
    // The friend must be known before he can be a target, and the macro before it can be started.
    // Its one command is a delay, so it runs without sending a skill that would be counted here.
    say_player(FRIEND, {0, -200, 0});
    say(MacroNews{1, 1,
                  Macro{.id = MACRO, .commands = {{.type = MacroCommand::DELAY, .value = 60}}}});
    for (const auto& [what, begin, end] : cases) {
        begin();
        bar.auto_use.toggle(ward);
        run(3);
        EXPECT_THAT(heard<SkillRequest>(), IsEmpty()) << what;
        end();
        run(0.5);
        EXPECT_EQ(heard<SkillRequest>().size(), 1) << what;
        // Switched off again, so that each case begins with a fresh toggle and has no attempts of
        // the one before.
        bar.auto_use.toggle(ward);
    }
}

// --- how the player tells what he wants ---

TEST_F(Automatic, a_held_shortcut_offers_it) {
    say(ShortcutList{{{.slot = 0, .shortcut = {Shortcut::ITEM, SMALL_OBJ}},
                      {.slot = 1, .shortcut = {Shortcut::ITEM, SHOT_OBJ}},
                      {.slot = 2, .shortcut = {Shortcut::SKILL, FLAMES, 1}}}});
    frame();
    CellHolder& bar = *tree.root().find_below<ShortcutBar>();
    // An attack skill is no buff to be renewed, so its menu has no such button.
    bar.open_menu(2);
    frame();
    EXPECT_FALSE(button("Авто вкл"));
    picture("slot_menu");
    bar.open_menu(0);
    press("Авто вкл");
    // The choice is for this very kind. The larger potion, which is otherwise taken first, stays
    // untouched even when the health is low.
    EXPECT_TRUE(use.is_on({Shortcut::ITEM, SMALL_OBJ}));
    EXPECT_FALSE(use.is_on({Shortcut::ITEM, LARGE_OBJ}));
    gauges(10, 100);
    EXPECT_THAT(drunk(0.2), ElementsAre(SMALL_OBJ));
    say(AutoShotState{SHOT, AutoShotState::ON});
    picture("auto_glow");
    bar.open_menu(0);
    press("Авто выкл");
    EXPECT_FALSE(use.is_on(hp));
}

TEST_F(Automatic, is_arranged_in_a_window) {
    tree.service<UiRoot>().open_window("autouse");
    say(AutoShotState{SHOT, AutoShotState::ON});
    // Finds the rows by what they hold: from the first slider two levels up, then each child with
    // an item cell. They stand in the order of SUPPLIES, so 0 is CP, 1 the healing potions and 3
    // the shots.
    std::vector<Node*> lines;
    for (const auto& line : window().find_below<Slider>()->parent()->parent()->children())
        if (line->child<ItemCell>()) lines.push_back(line.get());
    ASSERT_EQ(lines.size(), SUPPLIES.size());
    frame();
    tap(*lines[0]->child<PushButton>());
    frame();
    EXPECT_TRUE(use.is_on(cp));
    picture("auto_use");
    const auto& shots_button = *lines[3]->child<PushButton>();
    EXPECT_TRUE(shots_button.is_on());
    say(AutoShotState{SHOT, 0});
    frame();
    // The button shows what the server has said and not the press, so it stays off until the
    // answer comes.
    tap(shots_button);
    frame();
    EXPECT_FALSE(shots_button.is_on()) << "before the server agrees";

    tap(*lines[1]->child<ItemCell>());
    frame();
    picture("auto_choice");
    ASSERT_TRUE(button("Лучший автоматически"));
    press("Лучший автоматически");
}

// Phones put games away. What the server said meanwhile is read before the time for it is over.
TEST_F(Automatic, stays_on_while_the_game_is_put_away) {
    const Shortcut ward{Shortcut::SKILL, WARD, 1};
    // The message is put on the line without a frame to read it, so the answer and the end of the
    // waiting time meet in the same moment after the absence.
    const auto said_while_away = [this](const auto& message) {
        lines.back().say(write(message));
        away(10'000);
        advance(1000);
    };
    use.toggle(shots);
    said_while_away(AutoShotState{SHOT, AutoShotState::ON});
    EXPECT_THAT(shown(), Each(Not(HasSubstr("не включил"))));

    use.toggle(ward);
    pass(0.5);
    say(MagicSkillUse{.caster = ME, .target = ME, .skill = WARD, .level = 1, .hit_ms = 1000});
    said_while_away(AbnormalStatusUpdate{{{WARD, 1, 1200}}});
    EXPECT_TRUE(use.is_on(ward));
}

}  // namespace
}  // namespace kv
