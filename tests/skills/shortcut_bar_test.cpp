/*
 * Plays a person at the shortcut bar, with fingers, keys and window events, and checks what
 * reaches the server and what the bar then holds. The fixture fills the slots with skills whose
 * numbers follow from the slot, so a cast tells which cell was used: slot 3 gives 104, slot 12
 * gives 113. Input goes through the simulated window, frames let time pass, and casts() reads and
 * removes the skill requests sent so far. Many checks therefore depend on what was read before
 * them. Time given to frame() is in milliseconds, to run() in seconds.
 */
#include "skills/shortcut_bar.h"

#include <gmock/gmock.h>

#include "hud/controls.h"
#include "hud/joystick.h"
#include "hud/stick.h"
#include "kit/bag_messages.h"
#include "kit/hud_element.h"
#include "kit/ui_root.h"
#include "net/game_messages.h"
#include "net/input_modifiers.h"
#include "net/world_messages.h"
#include "skills/macro_messages.h"
#include "skills/page_menu.h"
#include "skills/shortcut_messages.h"
#include "social/chat.h"
#include "social/chat_messages.h"
#include "social/chat_panel.h"
#include "social/question_messages.h"
#include "social/server_dialogs.h"
#include "support/shown_texts.h"
#include "support/test_world.h"
#include "support/text_list.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// What a player does with his fingers and keys, in his own time.
class ShortcutBarTest : public testing::Test, protected TestWorld {
protected:
    static constexpr int WOLF = 7, SECOND_FINGER = 1;

    ShortcutBarTest()
        : TestWorld(modules_of<Controls, Joystick, Chat, ShortcutBar, ServerDialogs>()) {
        // Skill 101 in the first cell and so on; the last two cells of each row are free.
        std::vector<ShortcutSlot> slots;
        for (int slot = 0; slot < Shortcuts::SLOTS; ++slot)
            if (slot % Shortcuts::CELLS < 10)
                slots.push_back({.slot = slot, .shortcut = {Shortcut::SKILL, 101 + slot, 1}});
        say(ShortcutList{slots});
        say(TargetSelected{WOLF});
        frame();
    }

    // The frame lets the bar follow the setting before a test asks where its cells are.
    void set(const char* key, Value value) {
        kit.settings.set_value(key, std::move(value));
        frame();
    }

    // Counted from 0.
    const Control& control(int index) const {
        for (const auto& child : bar.children())
            if (auto* cell = dynamic_cast<ShortcutCell*>(child.get()); cell && cell->index == index)
                return *cell;
        // With no such cell the bar itself is returned, so the reference stays valid. A wrong
        // index therefore shows up as a wrong place and not as a crash.
        return bar;
    }
    Vec2 cell(int index) const { return control(index).screen_rect().centre(); }
    std::vector<int> casts() {
        std::vector<int> skills;
        for (const auto& cast : heard<SkillRequest>()) skills.push_back(cast.skill);
        return skills;
    }
    std::vector<int> tap_for(int index, double ms, int finger = 0) {
        // Drops earlier casts, so the result belongs to this tap alone.
        heard<SkillRequest>();
        down(cell(index), finger);
        frame(ms);
        up(finger);
        return casts();
    }
    bool shows(const std::string& text) {
        const auto texts = shown_texts(bar);
        return std::ranges::count(texts, text) > 0;
    }

    ShortcutBar& bar = *module<ShortcutBar>(world);
    BarModel& model = bar.model();
};

TEST_F(ShortcutBarTest, a_tap_uses_the_cell_once_and_at_once) {
    EXPECT_THAT(tap_for(3, 80), ElementsAre(104));
    // Half a second is still a tap; the menu of a long press comes only after 540 ms.
    EXPECT_THAT(tap_for(15, 500), ElementsAre(116));
    EXPECT_THAT(tap_for(11, 80), IsEmpty());
    // A second on, no late or repeated cast may have followed.
    run(1);
    EXPECT_THAT(casts(), IsEmpty());

    // A trembling finger, and one that has slid away.
    down(cell(3));
    frame(50);
    move(cell(3) + Vec2(30, 0));
    frame(50);
    up();
    EXPECT_THAT(casts(), ElementsAre(104));
}

TEST_F(ShortcutBarTest, quick_fingers_go_from_cell_to_cell) {
    run(0.5);
    hasty = true;
    const Vec2 way = cell(4) - cell(3);
    // Each tap lies 15 hundredths of the way towards the other cell, so two in a row are only 0.7
    // of a cell's distance apart. They must still count as taps on two cells and not as a double
    // tap on one.
    for (const auto& [index, off] : {std::pair{3, 0.15f}, {4, -0.15f}, {3, 0.15f}}) {
        heard<SkillRequest>();
        tap(cell(index) + way * off);
        EXPECT_THAT(casts(), ElementsAre(101 + index));
        frame(100);
    }
}

TEST_F(ShortcutBarTest, a_cell_that_has_just_come_under_the_finger_is_not_meant) {
    run(1);
    hasty = true;
    const Vec2 at = cell(4);
    auto& first = const_cast<Control&>(control(4));
    auto& other = const_cast<Control&>(control(5));
    const Vec2 place = first.position();
    // The two cells change places just before the tap. The finger was aimed at cell 4 but would
    // meet cell 5, so neither may be used.
    first.set_position(other.position());
    other.set_position(place);
    frame();
    heard<SkillRequest>();
    tap(at);
    EXPECT_THAT(casts(), IsEmpty());
}

TEST_F(ShortcutBarTest, two_quick_taps_put_a_thing_there_and_use_nothing) {
    run(0.5);
    hasty = true;
    // Gives the player a shortcut to place. The first tap puts it into the cell; the second, 100
    // ms later, must not use it at once.
    bar.assign({Shortcut::SKILL, 200, 1}, "Bolt");
    heard<SkillRequest>();
    for (int i = 0; i < 2; ++i) tap(cell(3)), frame(100);
    EXPECT_EQ(model.shortcut_of(3)->id, 200);
    EXPECT_THAT(casts(), IsEmpty());
    // After half a second a tap on the same cell is meant as a use again.
    run(0.5);
    tap(cell(3));
    EXPECT_THAT(casts(), ElementsAre(200));
}

TEST_F(ShortcutBarTest, nothing_happens_when_the_cell_has_changed_meanwhile) {
    down(cell(3));
    frame(50);
    // The row turns to another page under the finger, so letting go would use a shortcut that was
    // not the one pressed.
    model.show_page(0, 5);
    frame(50);
    up();
    EXPECT_THAT(casts(), IsEmpty());
    down(cell(3));
    // Losing the window's focus ends the press, and the release that comes afterwards must find
    // nothing to use.
    window.input.push(Notice::focus_lost);
    frame();
    up();
    EXPECT_THAT(casts(), IsEmpty());
}

TEST_F(ShortcutBarTest, further_fingers_press_while_the_first_one_steers) {
    // The first finger stays on the stick for the whole test, so whatever the bar receives comes
    // from the second one.
    down(module<Joystick>(world)->stick().screen_rect().centre());
    frame(300);
    EXPECT_THAT(tap_for(2, 60, SECOND_FINGER), ElementsAre(103));
    EXPECT_THAT(tap_for(4, 60, SECOND_FINGER), ElementsAre(105));
    down(cell(2), SECOND_FINGER);
    // 450 ms would be rest enough for the first finger to pick a shortcut up. Here the slide to
    // the next cell neither moves anything nor changes the aim: skill 103, where the press began,
    // is used.
    frame(450);
    move(cell(3), SECOND_FINGER);  // carries nothing
    frame(50);
    up(SECOND_FINGER);
    EXPECT_THAT(casts(), ElementsAre(103));
    EXPECT_EQ(model.shortcuts.at(2)->id, 103);
}

TEST_F(ShortcutBarTest, a_long_press_opens_a_menu) {
    down(cell(3));
    // The two frames enclose the moment at which the menu opens: not yet at 540 ms, but there at
    // 560.
    frame(540);
    EXPECT_FALSE(shows("Удалить"));
    frame(20);
    EXPECT_TRUE(shows("Удалить"));
    up();
    frame();
    // Letting go leaves the menu open, and the press that opened it does not use the skill.
    EXPECT_TRUE(shows("Удалить"));
    EXPECT_THAT(casts(), IsEmpty());

    tap(*button("Переместить"));
    frame();
    EXPECT_TRUE(model.picking());
    // Moving goes on as picking: the next tap names the new place, here the free cell 11, and uses
    // nothing.
    tap(cell(11));
    EXPECT_EQ(model.shortcuts.at(11)->id, 104);
    EXPECT_THAT(casts(), IsEmpty());

    EXPECT_THAT(tap_for(10, 700), IsEmpty());  // is free
    EXPECT_FALSE(shows("Удалить"));
    tap_for(0, 700);
    frame();
    tap(*button("Удалить"));
    EXPECT_FALSE(model.shortcuts.at(0));
}

TEST_F(ShortcutBarTest, shortcuts_are_carried_by_a_finger_that_has_rested) {
    const auto carry = [&](int from, Vec2 to, double rest) {
        down(cell(from));
        frame(rest);
        // A short first step sets the carrying off; the target follows in a later frame, as it
        // would with a real finger.
        move(cell(from) + Vec2(19, 0));
        frame(30);
        move(to);
        frame(30);
        up();
        frame();
    };
    // 410 ms is enough to carry but too short for the menu. Dropping on a filled cell exchanges
    // the two, so 114 comes to slot 0 and 101 goes to slot 13.
    carry(0, cell(13), 410);
    EXPECT_EQ(model.shortcuts.at(0)->id, 114);
    EXPECT_EQ(model.shortcuts.at(13)->id, 101);
    carry(0, cell(11), 600);  // out of the menu
    EXPECT_FALSE(model.shortcuts.at(0));
    EXPECT_FALSE(shows("Удалить"));
    EXPECT_THAT(casts(), IsEmpty());
    // A drop outside the bar leaves the shortcut where it was instead of deleting it.
    carry(11, {640, 300}, 410);  // nothing is there
    EXPECT_EQ(model.shortcuts.at(11)->id, 114);
    down(cell(11));
    frame(410);
    move(cell(0));
    frame(30);
    // The server fills slot 11 anew while its old shortcut is on the way. The drop must then do
    // nothing, or it would move a shortcut that the player never picked up.
    say(ShortcutRegistered{{{.slot = 11, .shortcut = {Shortcut::SKILL, 150, 1}}}});
    up();
    frame();
    EXPECT_FALSE(model.shortcuts.at(0)) << "another one has come there";
    say(ShortcutRegistered{{{.slot = 11, .shortcut = {Shortcut::SKILL, 114, 1}}}});

    set("sc_lock", true);
    // With the lock on, the same movement only shows the hint and counts as a tap, so 114 is used
    // where it stands.
    carry(11, cell(0), 410);
    EXPECT_EQ(model.hint().text(), "Панель закреплена - снимите замок, чтобы перетаскивать ярлыки");
    EXPECT_THAT(casts(), ElementsAre(114));
}

TEST_F(ShortcutBarTest, a_swipe_over_the_stripes_turns_the_page) {
    const auto swipe = [&](int index, float way) {
        drag(cell(index), cell(index) + Vec2(way, 0), 150);
        frame();
        return model.pages()[0];
    };
    // In the layout the test begins with, the movement is an ordinary tap and the page stays.
    EXPECT_EQ(swipe(3, -60), 0);
    EXPECT_THAT(casts(), ElementsAre(104));
    set("sc_layout", "B");
    // Layout B turns the page when the finger goes 60 to the left, but not at 45. To the right it
    // goes back, and from page 0 round to 11, the last one.
    EXPECT_EQ(swipe(3, -60), 1);
    EXPECT_EQ(swipe(3, -45), 1);
    EXPECT_EQ(swipe(3, 60), 0);
    EXPECT_EQ(swipe(3, 60), 11);
    EXPECT_THAT(casts(), IsEmpty());
    // The belt does not turn: sliding over it is a tap on its first cell, slot 12, hence skill
    // 113.
    EXPECT_EQ(swipe(12, -60), 11);  // the belt
    EXPECT_THAT(casts(), ElementsAre(113));
}

TEST_F(ShortcutBarTest, a_ring_of_pages_comes_at_a_press) {
    set("sc_layout", "C");
    const Vec2 dial = bar.find_below<PageDial>()->screen_rect().centre();
    auto& menu = *bar.find_below<PageMenu>();
    down(dial);
    frame(50);
    EXPECT_TRUE(menu.visible());
    // A short press leaves the ring open, so a page can also be chosen without holding the finger
    // down.
    up();
    frame();
    EXPECT_TRUE(menu.visible());
    EXPECT_TRUE(world.ui.on_go_back());
    EXPECT_FALSE(menu.visible());

    // Page 4 stands at the right of the ring, which stays on the screen.
    const Vec2 ring = glm::min(dial, Vec2(1280 - 144, 720 - 144));
    down(dial);
    frame(50);
    move(ring + Vec2(112, 0));
    frame(50);
    up();
    frame();
    // Pages count from 0, so the fourth is 3.
    EXPECT_EQ(model.pages()[0], 3);
    EXPECT_FALSE(menu.visible());
}

TEST_F(ShortcutBarTest, keys_press_cells) {
    const auto press_key = [&](Key key, Mods mods = {}) {
        press(key, mods);
        return casts();
    };
    EXPECT_THAT(press_key(Key::f1), ElementsAre(101));
    // Digits press the second row: '3' is its third cell, slot 12 + 2 = 14, skill 115.
    EXPECT_THAT(press_key(Key{'3'}), ElementsAre(115));
    EXPECT_THAT(press_key(Key::f1, {.alt = true}), IsEmpty());
    ui.input.push(KeyEvent{.key = Key::f1, .physical = Key::f1, .repeat = true});
    EXPECT_THAT(casts(), IsEmpty());

    core.power.world.covered = true;
    EXPECT_THAT(press_key(Key::f1), IsEmpty()) << "nobody sees what it would do";
    core.power.world.covered = false;

    // While a thing is dragged from the bag to the bar.
    bar.assign({Shortcut::ITEM, 7}, "Potion");
    down({640, 300});
    // While a finger is dragging, the key uses the cell as before and leaves the thing in hand
    // alone. Only after the finger is up does the same key put the item into slot 0.
    EXPECT_THAT(press_key(Key::f1), ElementsAre(101));
    up();
    press(Key::f1);
    EXPECT_EQ(model.shortcut_of(0)->type, Shortcut::ITEM);
    // Puts the skill back into slot 0 for the checks that follow.
    say(ShortcutRegistered{ShortcutSlot{.slot = 0, .shortcut = {Shortcut::SKILL, 101, 1}}});

    // The modifier chooses the row and nothing else.
    press(Key::f1, {.ctrl = true});
    auto cast = heard<SkillRequest>();
    ASSERT_EQ(cast.size(), 1u);
    EXPECT_EQ(cast[0].skill, 113);
    // Ctrl was spent on choosing the row. Sent along, it would also change how the skill is used.
    EXPECT_FALSE(cast[0].ctrl);
    press(Key::left_ctrl, {.ctrl = true});
    tap(cell(0));
    EXPECT_TRUE(heard<SkillRequest>().at(0).ctrl);
    // The release of a key may never arrive once the focus is gone, so a held Ctrl has to be
    // forgotten here.
    window.input.push(Notice::focus_lost);
    frame();
    tap(cell(0));
    EXPECT_FALSE(heard<SkillRequest>().at(0).ctrl);
}

TEST_F(ShortcutBarTest, modifiers_that_choose_a_row_change_nothing_that_follows) {
    constexpr int WRONG_TARGET = 109, MACRO = 4;
    const auto press_key_of = [&](const Shortcut& shortcut) {
        // Slot 12 is the first cell of the row that Ctrl leads to. Both modifiers are held, so
        // either one leaking into a request would be seen.
        model.shortcuts.put(12, shortcut);
        press(Key::f1, {.ctrl = true, .shift = true});
    };
    say_npc(WOLF, {300, 0, 0});
    say(MacroNews{1, 1,
                  Macro{.id = MACRO,
                        .commands = {{.type = MacroCommand::SKILL, .value = 56},
                                     {.type = MacroCommand::SKILL, .value = 57}}}});
    run(0.5);

    say(TargetCleared{ME});
    press_key_of({Shortcut::SKILL, 56, 1});
    // The server's refusal makes the bar look for a target by itself, and that request comes after
    // the key press. It must not take up Shift either.
    say(MessageNumber{WRONG_TARGET});
    EXPECT_FALSE(heard<ActionRequest>().at(0).shift);
    say(TargetSelected{WOLF});
    press_key_of({Shortcut::MACRO, MACRO});
    // With no cast reported the macro's second skill goes out after about 0.8 s, so this run is
    // just long enough to catch it.
    run(0.9);
    const auto skills = heard<SkillRequest>();
    EXPECT_EQ(skills.size(), 3);
    for (const auto& cast : skills) EXPECT_FALSE(cast.ctrl || cast.shift) << cast.skill;

    say(TargetCleared{ME});
    // Without a target the action first asks for one, and the attack follows once the server has
    // selected it. Both requests have to be free of Shift.
    press_key_of({Shortcut::ACTION, 2});
    EXPECT_FALSE(heard<ActionRequest>().at(0).shift);
    say(TargetSelected{WOLF});
    EXPECT_FALSE(heard<AttackRequest>().at(0).shift);
    tap(cell(0));
    EXPECT_TRUE(heard<SkillRequest>().at(0).ctrl) << "they are still held";
}

TEST_F(ShortcutBarTest, enter_begins_a_line_of_the_chat) {
    for (int i = 0; i < 2; ++i) {  // the second time it is open already
        press(Key::enter);
        EXPECT_TRUE(ui.input.focused());
        press(Key::f1);
        EXPECT_THAT(casts(), IsEmpty());
        // Taking the focus away leaves the chat open, which is the state the second round begins
        // with.
        ui.input.focus(nullptr);
    }
    press(Key::f1);
    EXPECT_THAT(casts(), ElementsAre(101));
}

// He looks at the chat, not at what comes above it.
TEST_F(ShortcutBarTest, what_a_player_writes_uses_no_skill_when_a_question_comes) {
    WorldFiles(files).write("data/sysmsg.json", "{}");
    // A keyboard gives both a key press and a character. The digits are keys of the bar too, so
    // both must be sent to show that neither uses a skill.
    const auto write = [&](char digit) {
        press(Key{static_cast<std::uint32_t>(digit)});
        type({digit});
    };
    press(Key::enter);
    write('1');
    say(ConfirmRequest{{1510}, 0});
    advance(600);
    // From here the question has the keyboard: 2 and 3 get into neither the chat nor the bar. Once
    // it is answered, 4 goes on with the old line, which is why "14" is sent in the end.
    write('2');
    press(Key::enter);
    write('3');
    EXPECT_THAT(casts(), IsEmpty());
    press("Нет");
    write('4');
    EXPECT_THAT(casts(), IsEmpty());
    press(Key::enter);
    EXPECT_EQ(heard<Say2>().at(0).text, "14");
}

TEST_F(ShortcutBarTest, a_chat_that_the_player_has_hidden_shows_while_he_writes) {
    // The chat is hidden by the player's saved choice, which writing may override only for a
    // while.
    kit.hud.set_hidden_saved("chat", true);
    frame();
    press(Key::enter);
    frame(), frame();
    press(Key::f1);
    EXPECT_THAT(casts(), IsEmpty());
    const Control& panel = *ui.input.focused()->ancestor<ChatPanel>();
    EXPECT_FALSE(panel.overlay().hides());
    // Closes the chat by its button, after which the saved choice holds again.
    press("v");
    frame();
    EXPECT_TRUE(panel.overlay().hides());
}

TEST_F(ShortcutBarTest, buttons_hold_modifiers_and_attack) {
    tap(*button("CTRL"));
    frame();
    EXPECT_TRUE(button("CTRL")->is_on());
    tap(cell(0));
    EXPECT_TRUE(heard<SkillRequest>().at(0).ctrl);
    tap(*button("SHIFT"));
    // From here the real Ctrl key and the buttons on the screen are mixed. Turning the CTRL and
    // SHIFT buttons off must release Shift although a key event came in between.
    ui.input.push(KeyEvent{.key = Key::left_ctrl, .pressed = true});
    tap(*button("CTRL"));
    tap(*button("SHIFT"));
    EXPECT_FALSE(world.service<InputModifiers>().shift_pressed());
    ui.input.push(KeyEvent{.key = Key::left_ctrl, .pressed = true});
    // Switching SHIFT on and off must not let go of Ctrl, whose key is still down. A button may
    // undo only what it did itself.
    tap(*button("SHIFT"));
    tap(*button("SHIFT"));
    EXPECT_TRUE(world.service<InputModifiers>().ctrl_pressed()) << "that key is still held";
    ui.input.push(KeyEvent{.key = Key::left_ctrl});
    tap(*button("Атака"));
    EXPECT_EQ(heard<AttackRequest>().at(0).obj_id, WOLF);
}

TEST_F(ShortcutBarTest, stands_where_the_settings_say) {
    EXPECT_TRUE(control(12).shown());
    set("sc_rows", 1);
    EXPECT_TRUE(control(0).shown());
    EXPECT_FALSE(control(12).shown());
    set("sc_layout", "D");
    EXPECT_FALSE(button("Атака")->shown());
    // Layout D shows cell 12 although the setting still asks for one row. Cell 17 waits until "+"
    // unfolds the rest.
    EXPECT_TRUE(control(12).shown());
    EXPECT_FALSE(control(17).shown());
    tap(*button("+"));
    frame();
    EXPECT_TRUE(control(17).shown());
    set("sc_layout", "something");
    // An unknown layout name falls back to one that has the attack button, so a bad setting does
    // not leave the player without a bar.
    EXPECT_TRUE(button("Атака")->shown());
}

TEST_F(ShortcutBarTest, a_cell_that_the_player_has_hidden_takes_nothing) {
    const Vec2 place = cell(3);
    EXPECT_TRUE(bar.press_at(place));
    kit.hud.set_hidden_saved("combat/c3", true);
    frame();
    // It is not enough that a hidden cell is not drawn: it must also refuse the press, so that its
    // old place catches no finger.
    EXPECT_FALSE(bar.press_at(place));
}

TEST_F(ShortcutBarTest, speaks_the_language_that_the_player_has_chosen) {
    set("sc_layout", "A");
    bar.add_big();
    frame();
    // The reference is kept across the change of language, so the cell has to be relabelled in
    // place; a rebuilt one would leave it dangling.
    const auto& on_belt = static_cast<const ShortcutCell&>(control(12));
    EXPECT_EQ(on_belt.caption, "Б1");
    core.i18n.set_language("en");
    frame();
    EXPECT_EQ(on_belt.caption, "B1");
    EXPECT_EQ(control(BarModel::FIRST_BIG).extra<HudElement>()->title, "Large button 1");
}

// Who pulls at the window's edge makes a hundred sizes that nobody comes back to.
TEST_F(ShortcutBarTest, remembers_places_for_the_sizes_that_a_window_keeps) {
    auto& menu = world.make<Control>();
    menu.set_size({60, 60});
    mark_hud(menu, {.id = "menu"});
    set("sc_layout", "A");
    bar.add_big();
    run(2);
    const auto known = [this](const char* key) { return kit.settings.kept(key).map().size(); };
    // Two seconds at one size are enough to have it remembered, which gives the first entry.
    const std::size_t before = known("big_spots");
    EXPECT_EQ(before, 1);
    for (int i = 1; i <= 100; ++i) {
        // Each size lasts a single frame, from 1284 up to 1680 wide. Only the last one is kept for
        // two seconds, so just one entry may be added.
        resize({1280 + 4 * i, 720});
        frame();
    }
    run(2);
    for (const char* key : {"big_spots", "sc_fit"}) EXPECT_EQ(known(key), 2) << key;
}

// His own panel and his party's list stand at the left for both hands.
TEST_F(ShortcutBarTest, large_buttons_keep_clear_of_the_party_for_both_hands) {
    for (int i = 0; i < 8; ++i) bar.add_big();
    for (const bool lefty : {false, true})
        for (const char* form : {"classic", "A", "C"}) {
            set("lefty", lefty);
            set("sc_layout", form);
            run(1);
            for (int i = 0; i < 8; ++i) {
                // The rectangle below covers the upper left of the screen, 340 wide and 390 high,
                // and is the same for both hands: it is not mirrored when lefty changes.
                const Rect button = control(BarModel::FIRST_BIG + i).screen_rect();
                EXPECT_FALSE(button.overlaps({{0, 0}, {340, 390}})) << form << lefty << i;
            }
        }
}

// As long as the player arranges the HUD, the bar keeps its size under his finger.
TEST_F(ShortcutBarTest, makes_room_for_what_was_moved_once_the_hud_is_arranged) {
    auto& menu = world.make<Control>();
    menu.set_size({60, 60});
    mark_hud(menu, {.id = "menu"});
    set("sc_layout", "A");
    const float before = control(0).size().x;
    kit.hud.editing = true;
    // The menu grows from 60 to 420 in height, enough to force the bar to shrink, but only after
    // editing has ended.
    menu.set_size({60, 420});
    frame();
    EXPECT_EQ(control(0).size().x, before);
    kit.hud.editing = false;
    frame();
    EXPECT_LT(control(0).size().x, before);
}

// Without its last digits a number is another one.
TEST_F(ShortcutBarTest, a_cell_cuts_no_number) {
    constexpr int SHOTS = 50, SKILL = 9, WEEK = 604'800;
    say(ShortcutList{{{.slot = 0, .shortcut = {Shortcut::ITEM, SHOTS}},
                      {.slot = 1, .shortcut = {Shortcut::SKILL, SKILL, 1}}}});
    // Draws the cell into a list that collects texts instead of pixels, so the check sees what was
    // really written after any shortening.
    const auto drawn_in = [&](int cell) {
        TextList drawn(ui.fonts());
        const_cast<Control&>(control(cell)).draw(drawn);
        std::vector<std::string> seen;
        for (const auto& [text, at] : drawn.texts) seen.push_back(text);
        return seen;
    };
    const auto texts = [&](std::int32_t count) {
        say(ItemList{{{.obj = SHOTS, .id = 1835, .count = count}}});
        return drawn_in(0);
    };
    for (const char* form : {"classic", "A"}) {
        SCOPED_TRACE(form);
        set("sc_layout", form);
        ui.set_content_scale(1.25f);  // it leaves little room
        run(0.1);
        EXPECT_THAT(texts(12'345), Contains("12345"));
        // Large counts are shortened by whole millions, written kk, with the rest dropped:
        // 12'345'678 becomes 12kk. The largest int, 2'147'483'647, becomes 2147kk.
        EXPECT_THAT(texts(12'345'678), Contains("12kk"));
        EXPECT_THAT(texts(INT32_MAX), Contains("2147kk"));
        say(SkillCooldowns{1, {{SKILL, 1, WEEK, WEEK}}});
        // A week's cooldown is drawn as plain seconds, and all six digits have to be there.
        EXPECT_THAT(drawn_in(1), Contains("604800"));
    }
}

TEST_F(ShortcutBarTest, choices_and_menus_end_with_their_large_button) {
    constexpr int BIG = BarModel::FIRST_BIG, ONE_CLASS = 0, OTHER_CLASS = 10;
    const auto say_class = [&](std::int32_t id) {
        say(UserInfo{.obj_id = ME, .class_id = id});
        frame();
    };
    // Two ways for a large button to vanish: the player removes it, or his class changes. Either
    // must also end what was begun from that button.
    const std::function<void()> ends[]{[&] { bar.remove_big_button(0); },
                                       [&] { say_class(OTHER_CLASS); }};
    for (const auto& end : ends) {
        say_class(ONE_CLASS);
        bar.add_big();
        frame();
        tap(cell(BIG));
        EXPECT_TRUE(model.picking());
        end();
        EXPECT_FALSE(model.picking());
        // Were the choice still open, this tap would pick cell 3 instead of using its skill.
        tap(cell(3));
        EXPECT_THAT(casts(), ElementsAre(104));

        say_class(ONE_CLASS);
        while (model.big_buttons.count() == 0) bar.add_big();
        frame();
        tap_for(BIG, 600);
        EXPECT_TRUE(shows("Умение из списка"));
        end();
        frame();
        EXPECT_FALSE(shows("Умение из списка"));
    }

    // Nor does a menu speak of another shortcut than the one it was opened for.
    tap_for(5, 600);
    EXPECT_TRUE(shows("Удалить"));
    // Cell 5 gets skill 7 in place of 106 while its menu is open. The menu has to close, or
    // "Удалить" would delete a shortcut it was not opened for.
    say(ShortcutList{{{.slot = 5, .shortcut = {Shortcut::SKILL, 7, 1}}}});
    frame();
    EXPECT_FALSE(shows("Удалить"));
}

}  // namespace
}  // namespace kv
