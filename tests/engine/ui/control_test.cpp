#include "engine/ui/control.h"

#include "engine/ui/button.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "support/fixed_fonts.h"
#include "support/test_ui.h"

namespace kv {
namespace {

// A letter of the test font is half as wide as it is high, and a line takes 5/4 of that.
constexpr float SIZE = 20;

TEST(Layout, wrapped_text_decides_the_height_of_its_panel_in_the_same_call) {
    TestUi ui;
    auto& panel = ui.open<Panel>();
    auto& column = panel.make<Column>(10.0f);
    column.make<Label>("Заголовок", SIZE, WHITE);
    auto& text = column.make<Label>(std::string(60, 'a') + " " + std::string(20, 'b'), SIZE, WHITE);
    text.set_wrap(true);
    EXPECT_EQ(panel.measure(900), Vec2(900, 25 + 10 + 25));
    EXPECT_EQ(panel.measure(700), Vec2(700, 25 + 10 + 50));
}

TEST(Layout, is_done_before_a_deferred_call) {
    TestUi ui;
    auto& label = ui.open<Row>(0.0f).make<Label>("a", SIZE, WHITE);
    ui.frame();
    label.set_text(std::string(30, 'a'));
    Vec2 seen{0, 0};
    label.defer([&] { seen = label.rect().size; });
    ui.frame();
    EXPECT_EQ(seen.x, label.measure().x);
    EXPECT_EQ(seen.x, 30 * SIZE / 2);
}

TEST(Layout, rows_share_what_is_left_but_give_nobody_less_than_it_needs) {
    TestUi ui;
    auto& row = ui.open<Row>(10.0f);
    row.set_size({300, 40});
    auto& wide = expand(row.make<Control>());
    auto& narrow = expand(row.make<Control>());
    wide.set_min_size({200, 0});
    auto& hidden = row.make<Control>();
    hidden.set_min_size({50, 0});
    hidden.set_visible(false);
    ui.frame();
    EXPECT_EQ(wide.rect(), (Rect{{0, 0}, {200, 40}}));
    EXPECT_EQ(narrow.rect(), (Rect{{210, 0}, {90, 40}}));
    hidden.set_visible(true);
    ui.frame();
    EXPECT_EQ(narrow.rect(), (Rect{{210, 0}, {30, 40}}));
}

TEST(Layout, a_panel_docked_right_grows_to_the_left) {
    TestUi ui;
    auto& panel = ui.open<Panel>();
    panel.dock({1, 0}, {16, 8});
    auto& label = panel.make<Label>("1234567890", SIZE, WHITE);
    ui.frame();
    EXPECT_EQ(panel.rect(), (Rect{{1280 - 16 - 100, 8}, {100, 25}}));
    label.set_text("12345678901234567890");
    ui.frame();
    EXPECT_EQ(panel.position().x, 1280 - 16 - 200);
}

TEST(Layout, a_size_set_by_hand_counts_whatever_the_content_needed_before) {
    TestUi ui;
    auto& button = ui.open<Button>("1234");
    button.dock({1, 1}, {10, 10});
    ui.frame();
    button.set_size({100, 50});
    EXPECT_EQ(button.rect(), (Rect{{1280 - 110, 720 - 60}, {100, 50}}));
}

TEST(Layout, a_place_set_by_hand_counts_whatever_was_said_before) {
    TestUi ui;
    auto& control = ui.open<Control>();
    control.set_offsets({20, 20, 60, 60});
    control.set_position({100, 50});
    ui.frame();
    EXPECT_EQ(control.rect(), (Rect{{100, 50}, {40, 40}}));
}

TEST(Layout, controls_outside_any_tree_measure_themselves_and_have_the_screen_around_them) {
    TestUi ui;
    const auto theme = std::make_shared<Theme>();
    theme->set(Widget::panel, Box::panel, flat_box({.fill = WHITE}, 5));
    auto panel = std::make_unique<Panel>();
    auto& column = panel->make<Column>(10.0f);
    auto& label = column.make<Label>("12345", SIZE, WHITE);
    auto& second = column.make<Label>("1234567890", SIZE, WHITE);
    EXPECT_EQ(panel->measure(), Vec2(100, 60));
    label.set_text("123456789012345");
    EXPECT_EQ(panel->measure(), Vec2(150, 60));
    label.set_visible(false);
    EXPECT_EQ(panel->measure(), Vec2(100, 25));

    panel->fill_parent(10);
    panel->set_size({600, 50});
    auto& row = ui.open<Control>();
    row.fill_parent();
    row.set_theme(theme);
    ui.frame();
    const Control& placed = static_cast<Control&>(row.add(std::move(panel)));
    ui.frame();
    EXPECT_EQ(placed.rect(), (Rect{{10, 10}, {600, 50}}));
    EXPECT_EQ(second.screen_rect(), (Rect{{15, 15}, {590, 25}})) << "in its new look";
}

TEST(Layout, only_the_changed_branch_is_laid_out_and_an_equal_width_not_even_that) {
    TestUi ui;
    auto& column = ui.open<Column>();
    column.set_min_size({400, 0});
    auto& label = column.make<Label>("12345", SIZE, WHITE);
    for (int i = 0; i < 50; ++i) column.make<Row>().make<Label>("row", SIZE, WHITE);
    ui.frame();
    const int before = ui.ui.work().layouts;
    label.set_text("54321");
    ui.frame();
    EXPECT_EQ(ui.ui.work().layouts, before);
    label.set_text("123456");
    ui.frame();
    EXPECT_LE(ui.ui.work().layouts, before + 2);
}

TEST(Layout, the_players_arrangement_lies_on_top_and_can_be_taken_off) {
    TestUi ui;
    auto& parent = ui.open<Control>();
    parent.set_size({400, 400});
    auto& button = parent.make<Button>("OK");
    button.dock({1, 0});
    ui.frame();
    const Rect own = button.screen_rect();
    button.set_overlay({.shift = {-100, 50}, .scale = 2});
    EXPECT_EQ(button.screen_rect(), (Rect{own.at + Vec2(-100, 50), own.size * 2.0f}));
    parent.set_size({500, 400});
    EXPECT_EQ(button.screen_rect().at, own.at + Vec2(0, 50));
    button.set_overlay({});
    EXPECT_EQ(button.screen_rect(), own.moved({100, 0}));
}

TEST(Layout, that_never_ends_goes_on_in_the_next_frame_with_one_warning) {
    TestUi ui;
    auto& control = ui.open<Control>();
    int left = 12;
    control.resized.connect(control, [&] {
        if (--left > 0) control.set_size(control.size() + Vec2(1));
    });
    control.set_size({10, 10});
    ui.expected_warnings = 1;
    ui.advance(50);
    EXPECT_EQ(left, 0);
    EXPECT_EQ(control.size(), Vec2(21, 21));
}

TEST(Looks, an_edited_box_redraws_its_users_and_moves_their_content) {
    TestUi ui;
    const auto box = flat_box({.fill = WHITE}, 5);
    auto& row = ui.open<Row>();
    auto& panel = row.make<Panel>(box);
    row.make<Panel>();
    panel.make<Label>("1234567890", SIZE, WHITE);
    ui.frame();
    EXPECT_EQ(panel.size().x, 110);
    const int before = ui.ui.work().recordings;
    box->edit().margins = 10;
    ui.frame();
    EXPECT_EQ(panel.size().x, 120);
    EXPECT_LE(ui.ui.work().recordings, before + 4);
    ui.frame();
    const int still = ui.ui.work().recordings;
    ui.frame();
    EXPECT_EQ(ui.ui.work().recordings, still);
}

TEST(Looks, a_tint_above_one_brightens) {
    TestUi ui;
    auto& panel = ui.open<Panel>(flat_box({.fill = {0.5f, 0.5f, 0.5f, 1}}));
    panel.set_size({10, 10});
    panel.tint = {1.5f, 1.5f, 1.5f, 1};
    ui.frame();
    const auto shown = ui.graphics.canvas.shown();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_NEAR(shown[0].colour.r, 0.75f, 0.01f);
    panel.tint.r = 4;
    ui.frame();
    EXPECT_NEAR(ui.graphics.canvas.shown()[0].colour.r, 2, 0.01f);
}

TEST(Looks, a_still_frame_lays_out_measures_records_and_uploads_nothing) {
    TestUi ui;
    auto& column = ui.open<Panel>().make<Column>();
    for (int i = 0; i < 100; ++i) column.make<Button>("Text");
    ui.advance(100);
    const auto cost = [&] {
        const auto& work = ui.ui.work();
        return std::tuple(work.layouts, work.recordings,
                          static_cast<FixedFonts&>(*ui.fonts).measured);
    };
    const auto before = cost();
    ui.frame();
    EXPECT_EQ(cost(), before);
    EXPECT_EQ(ui.gpu->counts().uploads, 0);
    EXPECT_LE(ui.gpu->counts().draws, 2);
}

TEST(Looks, a_control_that_moves_takes_on_those_of_its_new_place) {
    TestUi ui;
    const auto themed = [&](float margins) {
        const auto theme = std::make_shared<Theme>();
        theme->set(Widget::panel, Box::panel, flat_box({.fill = WHITE}, margins));
        auto& row = ui.open<Row>();
        row.set_theme(theme);
        return Ref<Row>(row);
    };
    const auto first = themed(5), second = themed(20);
    auto& panel = first->make<Panel>();
    ui.frame();
    EXPECT_EQ(panel.size().x, 10);
    second->add(panel.take());
    ui.frame();
    EXPECT_EQ(panel.size().x, 40);
}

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

TEST(Pointer, several_fingers_press_several_buttons) {
    TestUi ui;
    auto& row = ui.open<Row>();
    auto& stick = row.make<Button>("stick");
    auto& skill = row.make<Button>("skill");
    ui.frame();
    Counts held(stick), tapped(skill);
    ui.down(stick.screen_rect().centre(), 0);
    ui.tap(skill, 1);
    EXPECT_EQ(tapped, Counts(1, 1, 1));
    EXPECT_TRUE(stick.held());
    ui.up(0);
    EXPECT_EQ(held, Counts(1, 1, 1));
}

TEST(Pointer, what_the_player_has_hidden_lets_taps_through_unless_the_program_holds_it) {
    TestUi ui;
    auto& button = ui.open<Button>("menu");
    Counts counts(button);
    int reached_world = 0;
    ui.ui.input.listen_unhandled(ui.tree.root(), [&](Event&) { ++reached_world; });
    button.set_overlay({.hidden = true});
    ui.tap(Vec2{5, 5});
    EXPECT_EQ(counts, Counts(0, 0, 0));
    EXPECT_EQ(reached_world, 2);
    button.hold_overlay(true);
    ui.tap(Vec2{5, 5});
    EXPECT_EQ(counts, Counts(1, 1, 1));
}

TEST(Pointer, events_fed_by_code_press_like_real_ones_but_the_right_mouse_button_does_not) {
    for (const auto& [pointer, pressed] :
         {std::pair{PointerEvent::FIRST, 1}, {3, 1}, {PointerEvent::RIGHT, 0}}) {
        TestUi ui;
        auto& button = ui.open<Button>("menu");
        Counts counts(button);
        for (const auto kind : {PointerEvent::Kind::down, PointerEvent::Kind::up}) {
            PointerEvent event{.kind = kind, .pointer = pointer, .local = {5, 5}};
            button.feed(event);
        }
        EXPECT_EQ(counts, Counts(pressed, pressed, pressed)) << pointer;
    }
}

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

TEST(Pointer, a_resting_mouse_hovers_over_whatever_comes_to_lie_below_it) {
    TestUi ui;
    ui.touch = false;
    auto& below = ui.open<Hovered>();
    below.fill_parent();
    ui.frame();
    ui.ui.input.push(PointerEvent{.screen = {50, 50}});
    EXPECT_TRUE(below.hovered);

    auto& above = ui.tree.root().make<Hovered>();
    above.set_size({100, 100});
    ui.advance(32);
    EXPECT_TRUE(above.hovered && !below.hovered) << "came";
    above.shift = {200, 0};
    ui.advance(32);
    EXPECT_TRUE(!above.hovered && below.hovered) << "went aside";
    above.shift = {0, 0};
    ui.advance(32);
    above.set_size({40, 100});
    ui.advance(32);
    EXPECT_TRUE(!above.hovered && below.hovered) << "shrank";

    const int looks = below.looks;
    ui.advance(160);
    EXPECT_EQ(below.looks, looks);

    // A held button keeps its look until the release.
    ui.ui.input.push(PointerEvent{.screen = {20, 50}});
    ui.down({20, 50});
    above.set_visible(false);
    ui.advance(32);
    ui.move({300, 300});
    EXPECT_FALSE(below.hovered);
    ui.up();
    EXPECT_TRUE(below.hovered);
}

TEST(Pointer, a_button_keeps_its_hover_look_below_a_sign_that_lies_on_it) {
    TestUi ui;
    auto& button = ui.open<Hovered>();
    button.set_size({100, 50});
    auto& sign = button.make<Hovered>();
    sign.set_size({20, 20});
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

TEST(Pointer, who_passes_a_press_on_hears_of_its_end_too) {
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
    EXPECT_EQ(seen, 3);
    EXPECT_EQ(reached_world, 3);
}

TEST(Texts, end_in_an_ellipsis_where_the_last_line_is_not_the_end) {
    for (const auto& [text, letters] : {std::pair{"aaaa bb cccc", 7u}, {"aaaa bb", 6u}}) {
        TestUi ui;
        auto& label = ui.open<Label>(text, SIZE, WHITE);
        label.set_wrap(true, 2);
        label.set_ellipsis(true);
        label.set_size({4 * SIZE / 2, 100});
        ui.frame();
        EXPECT_EQ(ui.graphics.canvas.shown().size(), letters) << text;
    }
}

TEST(Texts, follow_the_language_where_they_are_translated) {
    TestUi ui;
    std::string language = "en";
    ui.ui.translate = [&](const std::string& text) { return text + " in " + language; };
    auto& column = ui.open<Column>();
    auto& button = column.make<Button>("Close");
    auto& label = column.make<Label>("Bag");
    auto& names = column.make<Column>();
    names.set_translates(false);
    auto& name = names.make<Label>("Bag");
    for (const char* now : {"en", "ru", "en"}) {
        language = now;
        ui.ui.language_changed();
        ui.frame();
        EXPECT_EQ(button.shown_text(), "Close in " + language);
        EXPECT_EQ(label.shown_text(), "Bag in " + language);
        EXPECT_EQ(label.text(), "Bag");
        EXPECT_EQ(name.shown_text(), "Bag");
    }
}

TEST(Pointer, a_held_control_that_vanishes_is_let_go_once) {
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
        EXPECT_EQ(ui.ui.input.is_down(0), std::string_view(name) != "window without focus") << name;
        ui.up();
        EXPECT_FALSE(ui.ui.input.is_down(0)) << name;
        EXPECT_EQ(cancelled, 1) << name;
        EXPECT_EQ(counts, Counts(1, 0, std::string_view(name) == "freed" ? 0 : 1)) << name;
    }
}

TEST(Pointer, a_layer_that_appears_during_a_press_gets_neither_move_nor_release) {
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
    EXPECT_EQ(seen, 2);
}

TEST(Pointer, reaches_children_outside_their_parent_unless_it_clips) {
    TestUi ui;
    auto& parent = ui.open<Control>();
    parent.set_size({50, 50});
    auto& button = parent.make<Button>("tab");
    button.set_position({0, 100});
    ui.frame();
    const Vec2 centre = button.screen_rect().centre();
    EXPECT_EQ(ui.ui.hit(centre), &button);
    button.hit_pad = 10;
    EXPECT_EQ(ui.ui.hit(Vec2{5, 95}), &button);
    parent.clips = true;
    EXPECT_EQ(ui.ui.hit(centre), nullptr);
}

TEST(Pointer, what_nobody_takes_goes_to_the_frontmost_listener_which_may_change_it) {
    TestUi ui;
    auto& camera = ui.tree.root().make<Node>();
    auto& menu = ui.tree.root().make<Node>();
    Vec2 turned{0, 0};
    ui.ui.input.listen_unhandled(camera,
                                 [&](Event& e) { turned += std::get<PointerEvent>(e).relative; });
    ui.ui.input.listen_unhandled(menu, [](Event& e) { std::get<PointerEvent>(e).relative *= 2; });
    ui.down({10, 10});
    ui.move({15, 10});
    EXPECT_EQ(turned, Vec2(10, 0));
}

TEST(Button, a_listener_may_free_it_and_groups_keep_one_on) {
    TestUi ui;
    auto& row = ui.open<Row>();
    auto group = std::make_shared<ButtonGroup>();
    auto& first = row.make<Button>("1");
    auto& second = row.make<Button>("2");
    first.set_group(group);
    second.set_group(group);
    ui.frame();
    ui.tap(first);
    ui.tap(second);
    ui.tap(second);
    EXPECT_EQ(group->on.get(), &second);
    EXPECT_FALSE(first.is_on());

    const Ref<Button> gone = second;
    second.pressed.connect(second, [gone] { gone->free_now(); });
    ui.tap(second);
    EXPECT_FALSE(gone);
}

}  // namespace
}  // namespace kv
