/*
 * Drives the talents window from text commands, naming a talent by block and place. cell_of reads
 * the name; raising, lowering and choosing go straight to the window's step(), while touching and
 * holding play a finger on the button through press(), which runs on after the command returns.
 */
#include "selftest/talents_console.h"

#include "activities/talents_window.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "selftest/finger.h"

namespace kv {
namespace {

// "2:7" gives block 2, place 7; without exactly two parts the result is a default cell, which the
// touch commands test with exists().
TalentTree::Cell cell_of(const std::string& key) {
    const auto numbers = text::split(key, ":");
    if (numbers.size() != 2) return {};
    return {saturated<int>(leading_int(numbers[0])), saturated<int>(leading_int(numbers[1]))};
}

Flow press(TalentsWindow& window, TalentTree::Cell cell, double length) {
    Finger finger(window);
    const Control& button = window.button(cell);
    co_await finger.down(button.screen_rect().centre());
    co_await seconds(length);
    finger.up();
}

}  // namespace

void raise_talent(TalentsWindow& window, const std::string& cell) { window.step(cell_of(cell), 1); }
void lower_talent(TalentsWindow& window, const std::string& cell) {
    window.step(cell_of(cell), -1);
}
void choose_talent(TalentsWindow& window, const std::string& cell) {
    window.step(cell_of(cell), 0);
}

void touch_talent(TalentsWindow& window, const std::string& cell) {
    // The short press; hold_talent differs only in its 0.75 seconds.
    if (cell_of(cell).exists()) press(window, cell_of(cell), 0.1);
}
void hold_talent(TalentsWindow& window, const std::string& cell) {
    if (cell_of(cell).exists()) press(window, cell_of(cell), 0.75);
}

void tell_talents(TalentsWindow& window, const std::string&) {
    const TalentTree& tree = window.tree();
    log::print("[talents] profile={} points={} free={}", window.profile(), tree.points,
               tree.free_points());
    for (int block = 1; block <= TalentTree::BLOCKS; ++block) {
        std::string state = " ";
        for (int slot = 1; slot <= TalentTree::CELLS; ++slot) {
            const auto* talent = tree.at({block, slot});
            // Learned, then draft; a place without a talent prints 0/0, which keeps the columns
            // aligned.
            state +=
                fmt::format(" {}/{}", talent ? talent->learned : 0, talent ? talent->draft : 0);
        }
        log::print("{}", state);
    }
}

}  // namespace kv
