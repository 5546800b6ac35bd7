/*
 * Remembers what was on the screen lately and judges by it whether a press was meant. Each frame
 * goes through `begin_frame`, `show` from back to front and `end_frame`, which merges it with the
 * one before if nothing changed. `means` compares what can be read at the point now with what was
 * there 300 ms ago, by hashes of words and not by control, and excuses changes that the player
 * caused. Only presses that count are remembered; `released`, `stirred` and `scrolled` supply the
 * other times it measures from.
 */
#include "engine/ui/sight.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <ranges>

#include "engine/ui/control.h"

namespace kv {
namespace {

constexpr std::int64_t UNTIL_SEEN_MS = 300;
constexpr std::int64_t CALLED_MS = 40;      // until what a press has opened is there
constexpr std::int64_t EXPECTED_MS = 1000;  // he knows what comes in the window that he uses
constexpr float SAME_PLACE = 40;            // units: a finger never taps twice at one point
constexpr float HIGHEST_ROW = 140;          // units; what is higher is no line of a list

std::size_t joined(std::size_t before, std::size_t next) { return (before ^ next) * 0x100000001b3; }

}  // namespace

std::size_t Sight::words(std::string_view text) {
    std::size_t hash = 0;
    bool counts = false;  // "+3" is another sword than "+16"
    for (const char c : text) {
        const bool digit = c >= '0' && c <= '9';
        // Digits are skipped, so a countdown from "5 s" to "4 s" keeps its hash, but those right
        // after a plus are kept until another character follows.
        counts = c == '+' || (digit && counts);
        if (!digit || counts) hash = joined(hash, static_cast<unsigned char>(c));
    }
    return hash;
}

// --- what there is to see ---

void Sight::begin_frame() {
    // The oldest frame goes only once its successor also began 300 ms ago or earlier. With frames
    // from 0, 100 and 380 at time 420 the limit is 120: the first goes, and the second still
    // answers for that moment.
    while (frames_.size() > 1 && frames_[1].first_ms <= clock_.ms() - UNTIL_SEEN_MS)
        frames_.pop_front();
    frames_.push_back({clock_.ms(), clock_.ms(), {}});
}

void Sight::show(const Control& control, const Rect& whole, const Rect& seen) {
    const bool touched = control.catches != Catch::ignore;
    const std::size_t reads = control.reads();
    // What can neither be pressed nor read is not recorded, so its changes do not count as
    // changes.
    if (!touched && reads == 0) return;
    const Control* holder = control.parent_control();
    while (holder && holder->catches == Catch::ignore) holder = holder->parent_control();
    frames_.back().shown.push_back(
        {control.id(), holder ? holder->id() : 0, window_of(control), reads, touched, whole, seen});
}

Id Sight::window_of(const Control& control) {
    Id window = 0;
    for (const Control* at = &control; at; at = at->parent_control())
        if (at->catches == Catch::stop && at->second_tap == SecondTap::same) window = at->id();
    return window;
}

void Sight::end_frame() {
    // A frame like the last one is dropped and only extends its time, so one entry covers a whole
    // still period.
    if (frames_.size() < 2 || frames_.back().shown != frames_.rbegin()[1].shown) return;
    frames_.pop_back();
    frames_.back().last_ms = clock_.ms();
}

const Sight::Frame& Sight::seen_at(std::int64_t ms) const {
    static const Frame NOTHING{};
    const auto frame = std::ranges::find_if(frames_ | std::views::reverse,
                                            [&](const Frame& f) { return f.first_ms <= ms; });
    // Before the history begins there is an empty frame, in which every point reads as 0.
    return frame == frames_.rend() ? NOTHING : *frame;
}

const Sight::Frame& Sight::seen_since(std::int64_t ms) const {
    // Frames are added in the order of time, so their last times are sorted. Needs at least one
    // frame, which `means` makes sure of.
    const auto frame = std::ranges::lower_bound(frames_, ms, {}, &Frame::last_ms);
    return frame == frames_.end() ? frames_.back() : *frame;
}

// The front-most. What is still there knows its own shape.
const Sight::Shown* Sight::touched(const Frame& frame, Vec2 at) {
    for (const Shown& shown : frame.shown | std::views::reverse) {
        if (!shown.touched || !shown.seen.contains(at)) continue;
        const auto* control = static_cast<const Control*>(Object::find(shown.control));
        // The point as a share of the drawn rectangle, carried over to the control's own size,
        // since the two may differ in scale. A control that no longer exists counts with its full
        // rectangle.
        const Vec2 share = (at - shown.whole.at) / shown.whole.size;
        if (!control || control->contains(share * control->size())) return &shown;
    }
    return nullptr;
}

// Its own words, and in a list those of its line: the buttons of all lines look the same.
std::size_t Sight::reading(const Frame& frame, const Shown* touched) {
    if (!touched) return 0;
    // The window is part of the hash, so equal words in another window are something else.
    std::size_t all = joined(touched->window, touched->reads);
    const Rect& place = touched->whole;
    if (place.size.y > HIGHEST_ROW) return all;
    for (const Shown& shown : frame.shown) {
        const float middle = shown.whole.centre().y;
        const bool beside = touched->window != 0 && touched->window == shown.window &&
                            middle >= place.at.y && middle < place.end().y;
        if (!shown.touched && (beside || shown.holder == touched->control))
            all = joined(all, shown.reads);
    }
    return all;
}

// --- what a press means ---

bool Sight::means(Vec2 at, const Control* hit) {
    if (frames_.empty()) return false;
    const std::int64_t now = clock_.ms();
    const Frame& present = frames_.back();
    const Shown* here = touched(present, at);
    if ((here ? here->control : 0) != (hit ? hit->id() : 0)) return false;  // not drawn yet

    const Press press{now, at, hit ? hit->id() : 0, here ? here->window : 0};
    const bool again = glm::distance(last_.at, at) < SAME_PLACE;
    // A quick second tap at one place: `never` refuses it, `same` allows it only on the control
    // pressed before. A refused press leaves `last_` alone and so does not prolong the wait.
    if (again && now - last_.ms < UNTIL_SEEN_MS) {
        const SecondTap tap = hit ? hit->second_tap : SecondTap::same;
        const bool same = press.control == last_.control;
        if (tap == SecondTap::never || (tap == SecondTap::same && !same)) return false;
    }
    const auto knows = [&](const Press& before) {
        return press.window != 0 && press.window == before.window && now - before.ms < EXPECTED_MS;
    };
    // No look at the past is needed for a press elsewhere in the window last pressed, or in one
    // just scrolled, within a second. Window 0 never qualifies.
    if (!(!again && knows(last_)) && !knows(scrolled_)) {
        const auto same = [&](const Frame& then) {
            return reading(then, touched(then, at)) == reading(present, here);
        };
        // What he has called up was not there before.
        const std::int64_t called = std::max(stirred_ms_, (again ? other_ : last_).ms);
        // A menu called by a key at 1000 and drawn at 1030 may be pressed at 1200: the place read
        // differently at 999, and has read as now since 1040.
        const bool came = called > now - UNTIL_SEEN_MS && !same(seen_at(called - 1)) &&
                          same(seen_since(called + CALLED_MS));
        if (!came && !same(seen_at(now - UNTIL_SEEN_MS))) return false;
    }
    if (!again) other_ = last_;
    last_ = press;
    return true;
}

std::size_t Sight::reads(Vec2 at) const {
    return frames_.empty() ? 0 : reading(frames_.back(), touched(frames_.back(), at));
}

void Sight::released(Vec2 at) {
    // The wait for a second tap then runs from the release, so a long press does not use it up.
    if (glm::distance(last_.at, at) < SAME_PLACE) last_.ms = clock_.ms();
}

}  // namespace kv
