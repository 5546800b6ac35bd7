/*
 * Drags, flings, wheel turns and calls from code move a scroll area, and the tests compare its
 * offset with the one worked out from row heights. List gives most of them a hundred rows of 40 in
 * an area that shows five, with one counter for the presses of its rows. A press that turns into
 * scrolling must be taken away from the control below the finger, so many tests check offset and
 * presses together. Calls that scroll or change rows are followed by a frame where the result
 * depends on a new layout.
 */
#include "engine/ui/scroll_area.h"

#include "engine/ui/button.h"
#include "engine/ui/label.h"
#include "engine/ui/slider.h"
#include "support/test_ui.h"

namespace kv {
namespace {

constexpr float ROW = 40;

// A hundred rows, of which five show.
struct List {
    TestUi ui;
    ScrollArea& area = ui.open<ScrollArea>();
    Column& column = area.make<Column>(0.0f);
    int pressed = 0;

    List() {
        area.set_size({300, 5 * ROW});
        add_rows(100);
        ui.frame();
    }
    void add_rows(int count) {
        for (int i = 0; i < count; ++i) {
            auto& row = column.make<Button>();
            row.set_min_size({0, ROW});
            // The counter lives in this object, so a List must not be moved once it has rows.
            row.pressed.connect(row, [this] { ++pressed; });
        }
    }
    float offset() const { return area.offset().y; }
};

TEST(ScrollArea, a_quick_drag_scrolls_and_presses_nothing) {
    const Vec2 start{100, 100};
    struct Case {
        const char* name;
        double ms;  // from the press to the motion
        Vec2 way;
        float offset;
        int pressed;
    };
    // A drag of 20 soon after the press scrolls and takes the press away. One of 11 is too short,
    // one of 15 after 400 ms too late, and one mostly sideways goes across the axis, so these
    // three still press. Dragging down at offset 0 has nowhere to go but costs the press all the
    // same.
    for (const Case& c : {Case{"quick", 100, {0, -20}, 20, 0},
                          {"short", 100, {0, -11}, 0, 1},
                          {"late", 400, {0, -15}, 0, 1},
                          {"sideways", 100, {-30, 10}, 0, 1},
                          {"against the end", 100, {0, 20}, 0, 0}}) {
        List list;
        list.ui.down(start);
        list.ui.frame(c.ms);
        list.ui.move(start + c.way);
        list.ui.up();
        list.ui.advance(500);
        EXPECT_EQ(list.offset(), c.offset) << c.name;
        EXPECT_EQ(list.pressed, c.pressed) << c.name;
    }
}

TEST(ScrollArea, runs_on_after_a_swing_until_the_next_press) {
    List list;
    list.ui.drag({100, 150}, {100, 50}, 80);
    const float let_go = list.offset();
    list.ui.advance(160);
    const float later = list.offset();
    EXPECT_GT(later, let_go + 50);
    // This point lies outside the list, which is 300 by 200, so a press elsewhere stops the motion
    // too.
    list.ui.down({800, 600});
    list.ui.advance(160);
    EXPECT_EQ(list.offset(), later);
    list.ui.up();

    // A pause before the release lets the content rest.
    list.ui.down({100, 150});
    list.ui.frame(16);
    list.ui.move({100, 50});
    list.ui.frame(100);
    list.ui.up();
    list.ui.advance(160);
    // The drag itself moves the content by 100, and after resting for 100 ms the release adds
    // nothing.
    EXPECT_EQ(list.offset(), later + 100);
}

TEST(ScrollArea, slow_drags_move_whole_units_and_lose_no_fraction) {
    List list;
    list.ui.down({100, 150});
    list.ui.move({100, 130});
    for (int i = 1; i <= 10; ++i) {
        // Ten steps of 0.25 make 2.5, so the finger has moved 22.5 in all and the offset is 22.
        // Rounding each step by itself would lose them and leave 20.
        list.ui.move({100, 130 - 0.25f * static_cast<float>(i)});
        EXPECT_EQ(list.offset(), std::trunc(list.offset()));
    }
    EXPECT_EQ(list.offset(), 22);
}

TEST(ScrollArea, controls_inside_keep_drags_along_their_own_axis) {
    TestUi ui;
    auto& area = ui.open<ScrollArea>(ScrollArea::Axes::both);
    area.set_size({300, 200});
    auto& slider = area.make<Column>().make<Slider>();
    slider.set_min_size({1000, 1000});
    ui.frame();
    int ended = 0;
    slider.drag_ended.connect(slider, [&] { ++ended; });
    // Along the slider's axis the drag is the slider's, although the area could scroll that way as
    // well.
    ui.drag({50, 50}, {90, 50});
    EXPECT_EQ(area.offset(), Vec2(0, 0));
    EXPECT_EQ(ended, 1);
    const double value = slider.value();
    ui.drag({150, 150}, {150, 50}, 300);
    EXPECT_GT(area.offset().y, 0);
    // The slider also hears the end of the drag that the area took over, and its value is as it
    // was before that press.
    EXPECT_EQ(ended, 2);
    EXPECT_EQ(slider.value(), value) << "who scrolls changes no setting";
    ui.tap({150, 50});
    EXPECT_GT(slider.value(), value);
}

TEST(ScrollArea, keeps_its_offset_when_the_rows_are_made_anew) {
    List list;
    list.area.scroll_to({0, 900});
    // The rows go and come between two frames. The offset must not be cut to the empty column in
    // the meantime.
    list.column.free_children();
    list.add_rows(100);
    list.ui.frame();
    EXPECT_EQ(list.offset(), 900);
    list.column.free_children();
    list.add_rows(10);
    list.ui.frame();
    // Ten rows are 400 high and 200 show, so 900 is brought back to 200.
    EXPECT_EQ(list.offset(), 10 * ROW - 5 * ROW);
}

TEST(ScrollArea, shows_rows_that_were_only_just_made) {
    List list;
    list.add_rows(1);
    // The new row has no place yet when this is called, so the end has to be found after the next
    // layout: 4040 - 200 = 3840.
    list.area.to_end();
    list.ui.frame();
    EXPECT_EQ(list.offset(), 101 * ROW - 5 * ROW);
    list.area.show_child(static_cast<Control&>(*list.column.children()[2]));
    list.ui.frame();
    EXPECT_EQ(list.offset(), 2 * ROW);
    list.area.show_child(static_cast<Control&>(*list.column.children()[7]));
    list.ui.frame();
    // Row 7 ends at 320 and the area shows 200, so it scrolls to 120, just far enough. Row 2 above
    // was reached from below and so lies at the top edge.
    EXPECT_EQ(list.offset(), 3 * ROW);
}

TEST(ScrollArea, that_scrolls_across_is_as_high_as_its_content_at_full_width) {
    TestUi ui;
    auto& area = ui.open<ScrollArea>(ScrollArea::Axes::horizontal);
    auto& column = area.make<Column>(0.0f);
    column.make<Label>(std::string(30, 'a'), 20, WHITE);
    column.make<Paragraph>(std::string(14, 'b') + " " + std::string(15, 'c'), 20, WHITE);
    // Both texts are 30 letters, or 300 wide, and take one line each. Measured at the 200 of the
    // area, the paragraph would wrap and make three lines.
    EXPECT_EQ(area.measure(200).y, 2 * 25);
}

TEST(ScrollArea, the_wheel_moves_the_innermost_area_that_can_still_move) {
    TestUi ui;
    auto& outer = ui.open<ScrollArea>();
    outer.set_size({300, 200});
    auto& column = outer.make<Column>(0.0f);
    auto& inner = column.make<ScrollArea>();
    inner.set_min_size({0, 150});
    inner.make<Control>().set_min_size({0, 200});
    column.make<Control>().set_min_size({0, 1000});
    ui.frame();
    const auto turn = [&] {
        ui.ui.input.push(
            PointerEvent{.kind = PointerEvent::Kind::wheel, .screen = {50, 50}, .amount = -1});
    };
    turn();
    // The inner area has 200 of content in 150 and stops at 50. The rest of that turn is not
    // handed on; the next turn moves the outer area by the full step of 60.
    EXPECT_EQ(inner.offset().y, 50);
    EXPECT_EQ(outer.offset().y, 0);
    turn();
    EXPECT_EQ(outer.offset().y, 60);
}

TEST(ScrollArea, a_finger_on_an_area_with_nothing_to_scroll_moves_the_one_around_it) {
    TestUi ui;
    auto& outer = ui.open<ScrollArea>();
    outer.set_size({300, 200});
    auto& column = outer.make<Column>(0.0f);
    column.make<ScrollArea>().set_min_size({0, 150});
    column.make<Control>().set_min_size({0, 1000});
    ui.frame();
    // The finger starts at y = 140, still within the empty inner area of 150.
    ui.drag({50, 140}, {50, 40});
    EXPECT_GT(outer.offset().y, 50);
}

TEST(ScrollArea, its_bar_takes_room_only_where_it_scrolls_and_scrolling_lays_nothing_out) {
    List list;
    list.ui.ui.theme->set(Widget::any, Measure::bar_width, 6);
    list.ui.ui.theme->changed();
    list.ui.frame();
    EXPECT_LT(list.column.size().x, 300);
    const int layouts = list.ui.ui.work().layouts;
    list.area.scroll_to({0, 500});
    list.ui.frame();
    // Scrolling shifts what is already laid out, so the count of layouts must not grow.
    EXPECT_EQ(list.ui.ui.work().layouts, layouts);

    // The bar is dragged by its grabber, and a press beside it jumps there.
    list.ui.drag({297, 1}, {297, 199}, 500);
    EXPECT_EQ(list.offset(), list.area.greatest_offset().y);
    EXPECT_EQ(list.pressed, 0);

    list.column.free_children();
    list.add_rows(1);
    list.ui.frame();
    // One row fits, so the bar gives its room back and the column is 300 wide again.
    EXPECT_EQ(list.column.size().x, 300);
}

TEST(ScrollArea, a_tap_that_stops_it_presses_nothing) {
    TestUi ui;
    auto& area = ui.open<ScrollArea>();
    area.set_size({600, 400});
    auto& rows = area.make<Column>(0.0f);
    int pressed = 0;
    for (int i = 0; i < 200; ++i)
        rows.make<Button>("Ждать", [&] { ++pressed; }).set_min_size({600, 50});
    ui.advance(1000);
    ui.drag({300, 350}, {300, 150}, 60);
    ui.advance(100);
    const float before = area.offset().y;
    ui.frame();
    // The list must still be running when the tap comes, or the test would say nothing about
    // stopping it.
    EXPECT_GT(area.offset().y, before);
    ui.hasty = true;
    ui.tap(Vec2{300, 200});
    EXPECT_EQ(pressed, 0);
}

TEST(ScrollArea, runs_on_as_far_however_slow_the_frames_are) {
    std::vector<float> ways;
    for (const double frame_ms : {16, 50, 100}) {
        TestUi ui;
        auto& area = ui.open<ScrollArea>();
        area.set_size({600, 400});
        area.make<Control>().set_min_size({600, 60'000});
        ui.advance(1000);
        ui.down({300, 380});
        // The finger moves 1.5 per ms at each frame rate. At 16 ms this gives seven moves up to
        // 168, at 50 ms two up to 150, and at 100 ms a single one of 150, from which the speed
        // must still come out alike.
        for (double ms = 0; ms < 100; ms += frame_ms) {
            // What came during one frame is read at the start of the next.
            const auto moved = static_cast<float>(1.5 * (ms + frame_ms));
            ui.move({300, 380 - moved});
            ui.frame(frame_ms);
        }
        ui.up();
        ui.advance(5000);
        ways.push_back(area.offset().y);
    }
    // The first way, with frames of 16 ms, is the measure; the others must stay below three times
    // as far.
    for (const float way : ways) EXPECT_LT(way, 3 * ways.front());
}

}  // namespace
}  // namespace kv
