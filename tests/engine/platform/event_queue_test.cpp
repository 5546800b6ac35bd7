/*
 * Checks how raw presses, motions and releases become the events of a frame. Input goes in under
 * the system's own finger or button numbers, and take() hands out the gathered events with small
 * pointer numbers and empties the queue. Each take() marks the end of a frame, on which the reuse
 * of numbers and the merging of motions depend.
 */
#include "engine/platform/event_queue.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

// The pointer events of a frame, as "down 0, up 0 cancelled".
std::string told(EventQueue& queue) {
    // Indexed by the value of the kind, so the order has to match PointerEvent::Kind.
    constexpr const char* KINDS[]{"down", "move", "up", "hover", "wheel", "magnify", "pan"};
    std::string text;
    for (const Event& event : queue.take()) {
        if (!text.empty()) text += ", ";
        if (const auto* pointer = std::get_if<PointerEvent>(&event))
            text += KINDS[static_cast<int>(pointer->kind)] +
                    (" " + std::to_string(pointer->pointer)) +
                    (pointer->cancelled ? " cancelled" : "");
        else
            text += "notice";
    }
    return text;
}

TEST(EventQueue, a_press_takes_the_lowest_number_that_is_free_since_the_last_frame) {
    EventQueue queue;
    queue.press(7, {});
    queue.press(8, {});
    queue.press(EventQueue::LEFT, {});
    EXPECT_EQ(told(queue), "down 0, down 1, down 2");

    queue.release(7, {});
    queue.press(9, {});
    // Number 0 was released in this very frame and stays reserved until take(), so that one frame
    // does not show two fingers under one number. The next free one is 3.
    EXPECT_EQ(told(queue), "up 0, down 3");
    queue.press(10, {});
    EXPECT_EQ(told(queue), "down 0");
}

TEST(EventQueue, a_double_click_within_one_slow_frame_stays_the_same_pointer) {
    EventQueue queue;
    for (int click = 0; click < 2; ++click) {
        queue.press(EventQueue::LEFT, {});
        queue.release(EventQueue::LEFT, {});
    }
    // The same button gets its number back at once, unlike another finger, so both clicks belong
    // to one pointer.
    EXPECT_EQ(told(queue), "down 0, up 0, down 0, up 0");
}

TEST(EventQueue, a_shortcut_types_nothing) {
    // Ctrl or Meta alone suppress the text. Alt lets it through, even together with Ctrl, because
    // AltGr may be reported that way and types ordinary characters.
    const std::pair<Mods, bool> CASES[]{{{}, true},
                                        {{.shift = true}, true},
                                        {{.ctrl = true}, false},
                                        {{.meta = true}, false},
                                        {{.alt = true}, true},  // AltGr, as the next one
                                        {{.ctrl = true, .alt = true}, true}};
    for (const auto& [mods, types] : CASES) {
        EventQueue queue;
        queue.mods = mods;
        queue.push(TextEvent{"ф"});
        EXPECT_EQ(queue.take().size(), types ? 1u : 0u);
    }
}

TEST(EventQueue, the_mouse_hovers_until_a_button_is_held) {
    EventQueue queue;
    queue.move_mouse({5, 5});
    queue.press(EventQueue::RIGHT, {5, 5});
    queue.press(EventQueue::MIDDLE, {5, 5});
    queue.move_mouse({8, 9});
    queue.release(EventQueue::RIGHT, {8, 9});
    queue.release(EventQueue::MIDDLE, {8, 9});
    queue.move_mouse({9, 9});
    const auto events = queue.take();
    // One hover, two presses, one motion for each held button, two releases and a last hover.
    ASSERT_EQ(events.size(), 8u);
    const auto& motion = std::get<PointerEvent>(events[3]);
    EXPECT_EQ(motion.pointer, PointerEvent::RIGHT);
    // From (5, 5) to (8, 9), the distance since the pointer's previous position.
    EXPECT_EQ(motion.relative, Vec2(3, 4));
    EXPECT_FALSE(motion.touch);
    const auto& hover = std::get<PointerEvent>(events[7]);
    EXPECT_EQ(hover.kind, PointerEvent::Kind::hover);
    EXPECT_EQ(hover.relative, Vec2(1, 0));
}

TEST(EventQueue, many_motions_between_two_frames_are_one_for_each_pointer) {
    EventQueue queue;
    queue.press(7, {0, 0});
    queue.press(8, {0, 0});
    for (float x : {1, 2, 5}) {
        // The motions of the two fingers alternate, so merging has to find the last motion of the
        // same pointer and not just the last event.
        queue.move_finger(7, {x, 0});
        queue.move_finger(8, {0, x});
    }
    queue.release(7, {5, 0});
    queue.move_finger(8, {0, 6});
    const auto events = queue.take();
    ASSERT_EQ(events.size(), 6u);
    // The steps 1, 1 and 3 add up to 5.
    EXPECT_EQ(std::get<PointerEvent>(events[2]).relative, Vec2(5, 0));
    EXPECT_EQ(std::get<PointerEvent>(events[3]).screen, Vec2(0, 5));
    // Finger 8 moved again after the release of finger 7. That motion stays an event of its own,
    // with only the way from 5 to 6, so the order around the release is kept.
    EXPECT_EQ(std::get<PointerEvent>(events[5]).relative, Vec2(0, 1));
}

TEST(EventQueue, losing_the_focus_cancels_every_pointer_once_and_for_good) {
    EventQueue queue;
    queue.press(7, {});
    queue.press(EventQueue::LEFT, {});
    queue.push(Notice::focus_lost);
    queue.push(Notice::paused);
    // The cancelled releases come before the notice that caused them, and the second notice finds
    // no pointer left to cancel.
    EXPECT_EQ(told(queue), "down 0, down 1, up 0 cancelled, up 1 cancelled, notice, notice");

    queue.move_finger(7, {1, 1});
    queue.release(7, {1, 1});
    queue.release(EventQueue::LEFT, {});
    // Late motions and releases of cancelled pointers are swallowed, or a pointer would end twice.
    EXPECT_EQ(told(queue), "");
    queue.press(8, {});
    EXPECT_EQ(told(queue), "down 0");
}

}  // namespace
}  // namespace kv
