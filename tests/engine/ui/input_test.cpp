/*
 * Feeds pointer events, key focus and window notices to a small tree of controls and checks who
 * hears of them. Most events enter through the helpers of TestUi or the input's push, pass to the
 * control that lies under the point, and end at the unhandled listeners if nobody takes them.
 * Counts records the three signals of a button and Hovered records the hover state, so a test
 * compares what arrived with what should have. Time is moved by hand, since hover and layout are
 * brought up to date by frames.
 */
#include "engine/ui/input.h"

#include "engine/ui/button.h"
#include "support/test_ui.h"

namespace kv {
namespace {

// Holds either the expected numbers or those of a live button. The connected functions keep a
// pointer to this object, so it has to stay in place, uncopied, for as long as the button may
// still send.
struct Counts {
    int down = 0, pressed = 0, up = 0;

    Counts(int d, int p, int u) : down(d), pressed(p), up(u) {}
    explicit Counts(Button& button) {
        button.down.connect(button, [this] { ++down; });
        button.pressed.connect(button, [this] { ++pressed; });
        button.up.connect(button, [this] { ++up; });
    }
    friend bool operator==(const Counts&, const Counts&) = default;
    friend void PrintTo(const Counts& c, std::ostream* out) {
        *out << c.down << " down, " << c.pressed << " pressed, " << c.up << " up";
    }
};

TEST(Input, several_fingers_press_several_buttons) {
    TestUi ui;
    auto& row = ui.open<Row>();
    auto& stick = row.make<Button>("stick");
    auto& skill = row.make<Button>("skill");
    ui.frame();
    Counts held(stick), tapped(skill);
    ui.down(stick.screen_rect().centre(), 0);
    // Finger 1 makes a whole tap while finger 0 still holds the stick, so the state of a press
    // must be kept by finger and not once for the whole input.
    ui.tap(skill, 1);
    EXPECT_EQ(tapped, Counts(1, 1, 1));
    EXPECT_TRUE(stick.held());
    ui.up(0);
    EXPECT_EQ(held, Counts(1, 1, 1));
}

TEST(Input, what_the_player_has_hidden_lets_taps_through_unless_the_program_holds_it) {
    TestUi ui;
    auto& button = ui.open<Button>("menu");
    Counts counts(button);
    int reached_world = 0;
    ui.ui.input.listen_unhandled(ui.tree.root(), [&](Event&) { ++reached_world; });
    // Hidden this way, the button takes nothing, and both the press and the release of the next
    // tap come to the unhandled listener, which makes 2.
    button.set_overlay({.hidden = true});
    ui.advance(400);
    ui.tap(Vec2{5, 5});
    EXPECT_EQ(counts, Counts(0, 0, 0));
    EXPECT_EQ(reached_world, 2);
    // The hidden flag stays set, yet the button takes presses again while the program holds the
    // overlay.
    button.hold_overlay(true);
    ui.tap(Vec2{5, 5});
    EXPECT_EQ(counts, Counts(1, 1, 1));
}

TEST(Input, events_fed_by_code_press_like_real_ones_but_the_right_mouse_button_does_not) {
    // Pointer 3 has to press as FIRST does, and RIGHT has to leave all three counts at 0.
    for (const auto& [pointer, pressed] :
         {std::pair{PointerEvent::FIRST, 1}, {3, 1}, {PointerEvent::RIGHT, 0}}) {
        TestUi ui;
        auto& button = ui.open<Button>("menu");
        Counts counts(button);
        for (const auto kind : {PointerEvent::Kind::down, PointerEvent::Kind::up}) {
            PointerEvent event{.kind = kind, .pointer = pointer, .local = {5, 5}};
            // The event goes straight to the button with no search by screen position, which is
            // why its local point is filled in by hand.
            button.feed(event);
        }
        EXPECT_EQ(counts, Counts(pressed, pressed, pressed)) << pointer;
    }
}

// Notes its hover state and counts how often it is asked whether a point lies in it. The counter
// is mutable because contains is const.
struct Hovered : Control {
    Hovered() { catches = Catch::stop; }
    void draw(Canvas& canvas) override { canvas.rect(area(), WHITE); }
    void on_hover(bool inside) override { hovered = inside; }
    bool contains(Vec2 local) const override {
        ++looks;
        return Control::contains(local);
    }
    bool hovered = false;
    mutable int looks = 0;
};

TEST(Input, a_resting_mouse_hovers_over_whatever_comes_to_lie_below_it) {
    TestUi ui;
    ui.touch = false;
    auto& below = ui.open<Hovered>();
    below.fill_parent();
    ui.frame();
    ui.ui.input.push(PointerEvent{.screen = {50, 50}});
    EXPECT_TRUE(below.hovered);

    auto& above = ui.tree.root().make<Hovered>();
    above.set_size({100, 100});
    // The mouse does not move from here to the resting check; the frames alone must find out that
    // another control now lies at (50, 50).
    ui.advance(32);
    EXPECT_TRUE(above.hovered && !below.hovered) << "came";
    above.shift = {200, 0};
    ui.advance(32);
    EXPECT_TRUE(!above.hovered && below.hovered) << "went aside";
    above.shift = {0, 0};
    ui.advance(32);
    // With a width of 40 the control ends left of the mouse at x = 50, so the one below is hovered
    // again.
    above.set_size({40, 100});
    ui.advance(32);
    EXPECT_TRUE(!above.hovered && below.hovered) << "shrank";

    // Where nothing has changed, frames must not search again, so the counter stands still for 160
    // ms.
    const int looks = below.looks;
    ui.advance(160);
    EXPECT_EQ(below.looks, looks);

    // A held button keeps its look until the release.
    ui.ui.input.push(PointerEvent{.screen = {20, 50}});
    ui.down({20, 50});
    above.set_visible(false);
    ui.advance(32);
    // Nothing but the lower control lies at (300, 300), but it may not take the hover before the
    // button is released.
    ui.move({300, 300});
    EXPECT_FALSE(below.hovered);
    ui.up();
    EXPECT_TRUE(below.hovered);
}

TEST(Input, a_button_keeps_its_hover_look_below_a_sign_that_lies_on_it) {
    TestUi ui;
    auto& button = ui.open<Hovered>();
    button.set_size({100, 50});
    auto& sign = button.make<Hovered>();
    sign.set_size({20, 20});
    // Passing events on lets the button below count as hovered together with the sign. At (10, 10)
    // both are, at (50, 10) the button alone.
    sign.catches = Catch::pass;
    ui.frame();
    const std::tuple<Vec2, bool, bool> MOVES[]{{{50, 10}, true, false},
                                               {{10, 10}, true, true},
                                               {{50, 10}, true, false},
                                               {{500, 10}, false, false}};
    for (const auto& [to, over_button, over_sign] : MOVES) {
        ui.ui.input.push(PointerEvent{.screen = to});
        EXPECT_EQ(button.hovered, over_button) << to.x;
        EXPECT_EQ(sign.hovered, over_sign) << to.x;
    }
}

TEST(Input, who_passes_a_press_on_hears_of_its_end_too) {
    TestUi ui;
    auto& glass = ui.open<Control>();
    glass.fill_parent();
    glass.catches = Catch::pass;
    int seen = 0, reached_world = 0;
    glass.input.connect(glass, [&](PointerEvent&) { ++seen; });
    ui.ui.input.listen_unhandled(ui.tree.root(), [&](Event&) { ++reached_world; });
    ui.frame();
    ui.down({10, 10});
    ui.move({20, 10});
    ui.up();
    // Press, move and release make three events. The glass sees them and the unhandled listener
    // gets the same three, so passing on the press does not cut either of them off from the rest.
    EXPECT_EQ(seen, 3);
    EXPECT_EQ(reached_world, 3);
}

TEST(Input, a_click_beside_all_controls_takes_the_keys_back) {
    TestUi ui;
    auto& button = ui.open<Button>("type");
    ui.frame();
    // A touch beside the controls leaves the focus where it is, and a mouse click there takes it
    // away. The focus is set anew in each round.
    for (const bool touch : {true, false}) {
        ui.ui.input.focus(&button);
        PointerEvent click{.kind = PointerEvent::Kind::down, .pointer = PointerEvent::FIRST};
        click.screen = {500, 500};
        click.touch = touch;
        ui.ui.input.push(click);
        EXPECT_EQ(ui.ui.input.focused() == &button, touch);
    }
}

// In each of these ways a held button gets exactly one cancelled event and no pressed signal, and
// the later release of the finger must not add a second end to the press.
TEST(Input, a_held_control_that_vanishes_is_let_go_once) {
    const std::pair<const char*, std::function<void(Button&, TestUi&)>> WAYS[]{
        {"hidden", [](Button& b, TestUi&) { b.set_visible(false); }},
        {"hidden by the player", [](Button& b, TestUi&) { b.set_overlay({.hidden = true}); }},
        {"disabled", [](Button& b, TestUi&) { b.set_disabled(true); }},
        {"parent hidden", [](Button& b, TestUi&) { b.parent_control()->set_visible(false); }},
        {"window without focus", [](Button&, TestUi& ui) { ui.ui.input.push(Notice::focus_lost); }},
        {"freed", [](Button& b, TestUi&) { b.free(); }},
    };
    for (const auto& [name, happen] : WAYS) {
        TestUi ui;
        auto& button = ui.open<Row>().make<Button>("run");
        ui.frame();
        Counts counts(button);
        int cancelled = 0;
        button.input.connect(button, [&](PointerEvent& e) { cancelled += e.cancelled; });
        ui.down(button.screen_rect().centre());
        EXPECT_TRUE(ui.ui.input.is_down(0)) << name;
        happen(button, ui);
        ui.frame();
        // The finger is still on the glass after the button has gone, so the input goes on
        // counting it as down. Losing the window's focus is the exception, as it ends the press
        // itself.
        EXPECT_EQ(ui.ui.input.is_down(0), std::string_view(name) != "window without focus") << name;
        ui.up();
        EXPECT_FALSE(ui.ui.input.is_down(0)) << name;
        EXPECT_EQ(cancelled, 1) << name;
        // A freed button sends no up signal any more, although its input signal still told of the
        // cancelling.
        EXPECT_EQ(counts, Counts(1, 0, std::string_view(name) == "freed" ? 0 : 1)) << name;
    }
}

TEST(Input, a_layer_that_appears_during_a_press_gets_neither_move_nor_release) {
    TestUi ui;
    auto& button = ui.open<Button>("menu");
    button.set_size({100, 50});
    ui.down({50, 25});
    auto& layer = ui.open<Panel>();
    layer.fill_parent();
    int seen = 0;
    layer.input.connect(layer, [&](PointerEvent&) { ++seen; });
    ui.frame();
    ui.move({60, 30});
    ui.up();
    EXPECT_EQ(seen, 0);
    ui.tap(Vec2{60, 30});
    // The earlier press belonged to the button to its end; a new tap is the layer's, with one
    // press and one release.
    EXPECT_EQ(seen, 2);
}

TEST(Input, reaches_children_outside_their_parent_unless_it_clips) {
    TestUi ui;
    auto& parent = ui.open<Control>();
    parent.set_size({50, 50});
    auto& button = parent.make<Button>("tab");
    button.set_position({0, 100});
    ui.frame();
    const Vec2 centre = button.screen_rect().centre();
    EXPECT_EQ(ui.ui.hit(centre), &button);
    button.hit_pad = 10;
    // The button begins at y = 100, so (5, 95) lies 5 above it and is reached through the padding
    // of 10.
    EXPECT_EQ(ui.ui.hit(Vec2{5, 95}), &button);
    parent.clips = true;
    // The parent is 50 high and the button lies wholly below it, so clipping leaves nothing to hit
    // there.
    EXPECT_EQ(ui.ui.hit(centre), nullptr);
}

TEST(Input, what_nobody_takes_goes_to_the_frontmost_listener_which_may_change_it) {
    TestUi ui;
    auto& camera = ui.tree.root().make<Node>();
    auto& menu = ui.tree.root().make<Node>();
    Vec2 turned{0, 0};
    ui.ui.input.listen_unhandled(camera,
                                 [&](Event& e) { turned += std::get<PointerEvent>(e).relative; });
    // The menu comes later in the tree and is asked first. It doubles the motion of 5, and the
    // camera then adds 10; the other way round the camera would have got 5.
    ui.ui.input.listen_unhandled(menu, [](Event& e) { std::get<PointerEvent>(e).relative *= 2; });
    ui.down({10, 10});
    ui.move({15, 10});
    EXPECT_EQ(turned, Vec2(10, 0));
}

}  // namespace
}  // namespace kv
