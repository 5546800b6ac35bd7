/*
 * Drives the editor of the HUD layout by fingers and buttons, and reads the result from two
 * places: element_values() gives the shift and scale that are stored, placed() the rectangle that
 * comes of them on the screen. The fixture opens the editor at once with snapping off, so each
 * test begins in the middle of editing. Changes act on the layout straight away; saving,
 * cancelling or leaving decides what remains. The last test takes the snapping arithmetic by
 * itself, without a world.
 */
#include "hud/hud_editor.h"

#include <gmock/gmock.h>

#include "hud/controls.h"
#include "hud/hud.h"
#include "hud/hud_editor_bar.h"
#include "hud/joystick.h"
#include "hud/stick.h"
#include "kit/forms.h"
#include "kit/hud_element.h"
#include "kit/modal.h"
#include "kit/ui_root.h"
#include "kit/window_module.h"
#include "social/party.h"
#include "support/test_world.h"

namespace kv {
namespace {

// A window with nothing of its own, enough to see how windows and the editor make way for each
// other.
struct BagWindow : WindowModule {
    static constexpr std::string_view MODULE = "40_inventory";

    BagWindow() : WindowModule("Bag") {}
};

class HudEditorTest : public testing::Test, protected TestWorld {
protected:
    HudEditorTest() : TestWorld(modules_of<Hud, Joystick, Controls, BagWindow, Party>()) {
        open();
        // The button names the present state, so pressing the one that says "on" turns snapping
        // off. Otherwise a pull could end beside the point that a test expects.
        press("Привязка: вкл");
    }

    void open() {
        controls.enter_edit();
        run(0.1);
        // Keeps the editor's bar away from the joystick, which the tests are about to touch.
        bar().leave_free(&placed("joystick"));
    }
    HudEditorBar& bar() { return *controls.find_below<HudEditorBar>(); }
    void press(const char* text) {
        Button* found = button(text);
        ASSERT_TRUE(found) << text;
        tap(*found);
        run(0.1);
    }
    // Only for elements that the layout knows: the result of find() is dereferenced unchecked.
    const HudPlaced& placed(const char* id) { return *hud.placed.find(id); }
    Vec2 stick() { return placed("joystick").rect.centre(); }
    void pull(Vec2 from, Vec2 way) {
        down(from);
        move(from + way);
        frame();
        up();
        run(0.1);
    }

    HudLayout& hud = kit.hud;
    Controls& controls = *module<Controls>(world);
};

TEST_F(HudEditorTest, moves_what_the_finger_holds) {
    const Vec2 before = stick();
    // Five units are too little to count as a drag, so nothing is stored and no step is added to
    // the undo list.
    pull(before, {5, 0});  // only selects it
    EXPECT_TRUE(hud.data.empty());
    pull(before, {100, -60});
    EXPECT_EQ(stick(), before + Vec2(100, -60));
    EXPECT_EQ(hud.data.size(), 1u);
    // The pull stops at the edge of the screen. What is stored is the shift reached, -18 from the
    // usual place, and not the -400 that the finger asked for.
    pull(stick(), {-500, 0});
    EXPECT_EQ(placed("joystick").rect.at.x, 0);  // no farther
    EXPECT_EQ(hud.element_values("joystick").shift.x, -18);
    // Two pulls changed something, so two steps lead back to an empty layout.
    press("Шаг назад");
    press("Шаг назад");
    EXPECT_TRUE(hud.data.empty());
    EXPECT_EQ(stick(), before);
}

TEST_F(HudEditorTest, keeps_what_a_quick_finger_does_within_a_frame) {
    const Vec2 before = stick();
    // Both moves and the release come before any frame, so the last position must count without a
    // frame between them.
    down(before);
    move(before + Vec2(60, -40));
    move(before + Vec2(100, -60));
    up();
    run(0.1);
    EXPECT_EQ(stick(), before + Vec2(100, -60));
}

TEST_F(HudEditorTest, nothing_sticks_to_what_moves_along_with_it) {
    // Snapping was turned off by the fixture and is turned on again here.
    press("Привязка: выкл");
    auto& module = *kv::module<Joystick>(world);
    const auto add = [&](const char* id, Rect place) {
        auto& part = module.make<Panel>();
        part.set_position(place.at);
        part.set_min_size(place.size);
        mark_hud(part, {.id = id});
    };
    add("combat", {{700, 300}, {200, 100}});
    add("attack", {{760, 430}, {60, 30}});
    add("mods", {{715, 480}, {90, 40}});  // follows that one
    run(0.1);
    bar().leave_free(&placed("combat"));
    // The left edge of "combat" goes from 700 to 712, three short of the 715 where "mods" began.
    // If the lines of an element that moves along counted, the shift would be drawn to 15.
    pull({800, 320}, {12, 0});
    EXPECT_EQ(hud.element_values("combat").shift.x, 12);
}

TEST_F(HudEditorTest, questions_come_before_it_and_windows_wait_behind_it) {
    auto& party = *module<Party>(world);
    bool agreed = false;
    confirm(party, "Принять?", [&] { agreed = true; });
    run(0.5);
    press("Да");
    EXPECT_TRUE(agreed);

    auto& root = world.service<UiRoot>();
    auto& bag = *module<BagWindow>(world);
    ModalFrame& question = confirm(party, "Принять?", [] {});
    // Opened while the editor is up, so it waits behind. Going back closes the question first and
    // then the editor, and leaves the window alone.
    bag.open();
    run(0.5);
    root.on_go_back();
    EXPECT_FALSE(question.visible());
    EXPECT_TRUE(controls.is_open());
    root.on_go_back();
    EXPECT_FALSE(controls.is_open());
    EXPECT_TRUE(bag.is_open()) << "the player has not seen it yet";
}

TEST_F(HudEditorTest, a_party_has_its_place_before_there_is_one) {
    // Not shown, yet open to editing: the place can be arranged before a party exists, and must
    // not cover the player's own panel.
    EXPECT_FALSE(placed("party").shown);
    EXPECT_TRUE(placed("party").edit);
    EXPECT_FALSE(placed("party").rect.overlaps(placed("hud").rect));
}

TEST_F(HudEditorTest, scales_by_a_corner_and_with_two_fingers) {
    tap(stick());
    frame();
    const Rect before = placed("joystick").rect;
    const Vec2 corner{before.end().x, before.at.y}, pivot{before.at.x, before.end().y};
    // The upper right corner is pulled away from the lower left by half the diagonal, which gives
    // a scale of 1.5. The lower edge stays where it was.
    pull(corner, (corner - pivot) * 0.5f);
    EXPECT_NEAR(hud.element_values("joystick").scale, 1.5f, 0.01f);
    EXPECT_NEAR(placed("joystick").rect.end().y, before.end().y, 0.1f);

    down(stick(), 0);
    down(stick() + Vec2(100, 0), 1);
    // The fingers come from 100 apart to 80, a factor of 0.8 on the scale already reached: 1.5 *
    // 0.8 = 1.2.
    move(stick() + Vec2(80, 0), 1);
    frame();
    EXPECT_NEAR(hud.element_values("joystick").scale, 1.2f, 0.01f);
    up(0);
    up(1);
}

TEST_F(HudEditorTest, keeps_or_drops_the_changes) {
    const auto change = [this] { pull(stick(), {100, 0}); };
    change();
    // With changes the first press only asks for confirmation and the editor stays open. Without
    // any, as further below, it closes at once.
    press("Отмена");
    ASSERT_TRUE(controls.is_open());
    press("Точно?");
    EXPECT_FALSE(controls.is_open());
    EXPECT_TRUE(hud.data.empty());

    open();
    change();
    press("Сохранить");
    EXPECT_FALSE(controls.is_open());
    EXPECT_EQ(kit.settings.hud_data(Hand::right).size(), 1u);

    open();
    press("Отмена");  // nothing has changed
    EXPECT_FALSE(controls.is_open());
    open();
    // The saved shift is already 100, so this pull leads beyond it. Leaving the world drops the
    // pull, which is why 100 is expected at the end.
    change();
    leave();
    EXPECT_EQ(hud.element_values("joystick").shift, Vec2(100, 0));
    EXPECT_FALSE(hud.editing);
}

TEST_F(HudEditorTest, has_no_windows_before_it_and_reopens_none) {
    press("Отмена");
    auto& bag = *module<BagWindow>(world);
    // Asks what a finger would hit at the centre of the window, since is_open() stays true while
    // the editor keeps the window out of reach.
    const auto touches_bag = [&] {
        frame();
        const Control* hit = ui.hit(bag.find_below<GameWindow>()->screen_rect().centre());
        return hit && hit->is_below(bag);
    };
    for (const bool stays_open : {true, false}) {
        SCOPED_TRACE(stays_open);
        bag.open();
        ASSERT_TRUE(touches_bag());
        open();
        EXPECT_FALSE(touches_bag());
        // Closed during editing, the window must not come back with the end of the editor; left
        // open, it must.
        if (!stays_open) bag.close();
        world.service<UiRoot>().on_go_back();
        EXPECT_FALSE(controls.is_open());
        EXPECT_EQ(bag.is_open(), stays_open);
        EXPECT_EQ(touches_bag(), stays_open);
    }
}

TEST_F(HudEditorTest, hides_elements_and_shows_them_again) {
    tap(stick());
    frame();
    press("Скрыть");
    EXPECT_TRUE(placed("joystick").hidden);
    press("Элементы");
    press("Показать все");
    EXPECT_FALSE(placed("joystick").hidden);
    // An entry in the list toggles its element, and a cross marks one that is hidden.
    press("Джойстик");
    EXPECT_TRUE(placed("joystick").hidden);
    EXPECT_TRUE(button("✕ Джойстик"));
}

TEST_F(HudEditorTest, goes_on_while_a_button_is_held) {
    tap(stick());
    frame();
    down(button("→")->screen_rect().centre());
    run(1);  // at once, after 350 ms, and then every 60
    up();
    // One step at once, one at 350 ms and ten more in the remaining 650 ms make 12. Holding the
    // button is still a single step to undo.
    EXPECT_NEAR(hud.element_values("joystick").shift.x, 12, 1);
    press("Шаг назад");
    EXPECT_TRUE(hud.data.empty());
}

TEST_F(HudEditorTest, another_size_leaves_the_place_that_was_wanted) {
    tap(stick());
    hud.put_element("joystick", {.shift = {-500, 0}});
    run(0.1);
    press("+");
    EXPECT_GT(hud.element_values("joystick").scale, 1);
    // The shift of -500 lies beyond the edge, so the element is shown elsewhere. A change of size
    // must not replace the wish by the place where it is shown.
    EXPECT_EQ(hud.element_values("joystick").shift.x, -500);
}

TEST_F(HudEditorTest, keeps_arrangements_to_return_to) {
    pull(stick(), {100, 0});
    press("Профили");
    // Nothing can be loaded from a profile that has not been saved yet.
    EXPECT_TRUE(button("Загрузить")->disabled());
    press("Сохранить сюда");
    press("Назад");
    press("По умолчанию");
    EXPECT_TRUE(hud.data.empty());
    press("Профили");
    press("Загрузить");
    EXPECT_EQ(hud.element_values("joystick").shift, Vec2(100, 0));
}

TEST(Snapping, takes_the_nearest_line_of_each_axis) {
    const SnapLines lines{{{0, 100, 104}, {50}}};
    const Rect rect{{10, 10}, {20, 20}};
    // Moved by 67, the rectangle spans 77 to 97. Its right edge is 3 from the line at 100 and 7
    // from that at 104, so 3 is added: 70. Vertically it spans 110 to 130, too far from 50 to be
    // drawn.
    const Snapped found = snap(rect, {67, 100}, lines);  // its right edge comes to 97
    EXPECT_EQ(found.way, Vec2(70, 100));
    EXPECT_EQ(found.lines[0], std::vector<float>{100});
    EXPECT_TRUE(found.lines[1].empty());
    // Moved by 29 it spans 39 to 59 with its middle at 49, one short of the line at 50, hence 30.
    EXPECT_EQ(snap(rect, {60, 29}, lines).way, Vec2(60, 30));  // its middle
}

}  // namespace
}  // namespace kv
