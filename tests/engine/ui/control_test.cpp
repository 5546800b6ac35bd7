/*
 * Checks how controls measure, lay out and draw themselves. Tests open controls in a simulated
 * screen, change them, mostly run a frame, and compare rectangles worked out by hand from a font
 * of fixed letter widths. Others read counters of layouts, recordings, measurements and uploads
 * before and after a change, to prove that only the necessary work is done. Where a rectangle is
 * read with no frame between, the layout must be brought up to date by the question itself.
 */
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

// The long text has 60 + 1 + 20 letters, 810 wide at 10 each: one line of 25 within 900, but two
// within 700, broken at the space. The 10 is the column's gap.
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
    // The deferred call runs in the next frame and must already see the new width of 30 * 10 =
    // 300, not the old 10.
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
    // The gap leaves 290, or 145 each, but the first needs 200 and so the second gets 90. The
    // hidden control takes neither width nor gap; once shown it costs 50 + 10 and leaves 30.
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
    // The right edge stays at 1264, and twice the letters move the left one from 1164 to 1064.
    EXPECT_EQ(panel.position().x, 1280 - 16 - 200);
}

TEST(Layout, a_size_set_by_hand_counts_whatever_the_content_needed_before) {
    TestUi ui;
    auto& button = ui.open<Button>("1234");
    button.dock({1, 1}, {10, 10});
    ui.frame();
    button.set_size({100, 50});
    // Read without a frame: the new size counts at once, and the corner stays 10 from the right
    // and the bottom edge.
    EXPECT_EQ(button.rect(), (Rect{{1280 - 110, 720 - 60}, {100, 50}}));
}

TEST(Layout, a_place_set_by_hand_counts_whatever_was_said_before) {
    TestUi ui;
    auto& control = ui.open<Control>();
    // The four edges give a size of 40 x 40, which the later move has to keep.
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
    // Two lines of 25 and a gap of 10 make 60, and the longer label sets the width. Hiding a label
    // later takes away its line and the gap with it.
    EXPECT_EQ(panel->measure(), Vec2(100, 60));
    label.set_text("123456789012345");
    EXPECT_EQ(panel->measure(), Vec2(150, 60));
    label.set_visible(false);
    EXPECT_EQ(panel->measure(), Vec2(100, 25));

    // With no parent yet, the panel is placed as if the screen were around it. The control it then
    // joins fills the screen, so the same rectangle must come out.
    panel->fill_parent(10);
    panel->set_size({600, 50});
    auto& row = ui.open<Control>();
    row.fill_parent();
    row.set_theme(theme);
    ui.frame();
    const Control& placed = static_cast<Control&>(row.add(std::move(panel)));
    ui.frame();
    EXPECT_EQ(placed.rect(), (Rect{{10, 10}, {600, 50}}));
    // The theme's margin of 5 applies only since the panel joined: 10 + 5 = 15 for the place and
    // 600 - 2 * 5 = 590 for the width.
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
    // Five letters are as wide as before, so nothing above the label needs a new layout. Six
    // letters do change its width, but the 50 rows must stay untouched.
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
    // The wider parent carries the docked button 100 to the right, which cancels the overlay's
    // shift of -100 and leaves only the 50 down.
    EXPECT_EQ(button.screen_rect().at, own.at + Vec2(0, 50));
    button.set_overlay({});
    EXPECT_EQ(button.screen_rect(), own.moved({100, 0}));
}

TEST(Layout, that_never_ends_goes_on_in_the_next_frame_with_one_warning) {
    TestUi ui;
    auto& control = ui.open<Control>();
    int left = 12;
    control.resized.connect(control, [&] {
        // Each resize asks for another, so the layout can't settle until the counter runs out.
        // Twelve signals make eleven steps of 1, from 10 to 21.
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
    // Ten letters take 100, and the margin of 5 on both sides makes 110; edited to 10 it makes
    // 120. The box is shared, so the edit reaches the panel without setting it again.
    EXPECT_EQ(panel.size().x, 110);
    const int before = ui.ui.work().recordings;
    box->edit().margins = 10;
    ui.frame();
    EXPECT_EQ(panel.size().x, 120);
    EXPECT_LE(ui.ui.work().recordings, before + 4);
    // One more frame lets the change settle before the counter is expected to stand still.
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
    // 0.5 * 4 gives 2: the product must not be cut off at one.
    EXPECT_NEAR(ui.graphics.canvas.shown()[0].colour.r, 2, 0.01f);
}

TEST(Looks, a_still_frame_lays_out_measures_records_and_uploads_nothing) {
    TestUi ui;
    auto& column = ui.open<Panel>().make<Column>();
    for (int i = 0; i < 100; ++i) column.make<Button>("Text");
    // Lets the first layouts, recordings and uploads finish, so that the frame measured below has
    // nothing new to do.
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
    // The same panel changes its owner, so the reference stays good. Being empty, it is as wide as
    // its two margins: 2 * 5 in the first row, 2 * 20 in the second.
    second->add(panel.take());
    ui.frame();
    EXPECT_EQ(panel.size().x, 40);
}

}  // namespace
}  // namespace kv
