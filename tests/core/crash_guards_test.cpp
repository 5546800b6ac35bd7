/*
 * Plays series of game starts against CrashGuards, which judges from marks left in DeviceState how
 * the last run ended and lowers settings if it died. A mark still set at a start means that the
 * run never left that phase; an exit record of the system, if newer than the mark, says why.
 * State, quality and renderers live on in the same object from one start to the next, so the order
 * of the calls in a test is its story. The last test checks the reading of exit records alone.
 */
#include "core/crash_guards.h"

#include <gtest/gtest.h>

#include "core/exit_reasons.h"

namespace kv {
namespace {

constexpr std::int64_t THEN = 1'800'000'000;  // when the marks were set
constexpr int SIGNALED = 2, CRASH_NATIVE = 5, USER_REQUESTED = 10;

// Times are in seconds here and in milliseconds in the record. By default the exit comes a minute
// after the marks, so it belongs to the run that set them.
ExitRecord exit_record(int reason, int status = 0, int mb = 0, std::int64_t at = THEN + 60) {
    return {.reason = reason, .status = status, .unix_ms = at * 1000, .proportional_kb = mb * 1024};
}
const ExitRecord KILLED = exit_record(SIGNALED, 9), CLOSED = exit_record(USER_REQUESTED);
// Older than the marks, so it tells nothing about the run that left them.
const ExitRecord OLD_CRASH = exit_record(CRASH_NATIVE, 11, 0, THEN - 60);

class CrashGuardsTest : public testing::Test {
protected:
    CrashGuardsTest() {
        // Counts as having the first settings behind it, so the choice for weak phones does not
        // mix into the other tests.
        next.state.first_settings = 2;
        next.quality = 2;
    }
    // One start after a run that left these marks; the next start finds what this one decided.
    void start(void (*mark)(DeviceState&), std::optional<ExitRecord> exit = {}) {
        mark(next.state);
        next.last_exit = exit;
        next.run();
        state = next.state;
        // Notes and the wish to restart are taken out, so each start shows what it alone has
        // produced.
        notes = std::exchange(next.notes, {});
        restarts = std::exchange(next.restart, false);
    }
    static void loading(DeviceState& s) { s.loading = true, s.loading_since = THEN; }
    static void in_world(DeviceState& s) { s.in_world = true, s.in_world_since = THEN; }
    static void in_lobby(DeviceState& s) { s.lobby_since = THEN; }

    CrashGuards next;
    DeviceState state;
    std::vector<std::string> notes;
    bool restarts = false;
};

TEST_F(CrashGuardsTest, the_second_load_in_a_row_that_never_ended_lowers_the_quality) {
    // Without a record the cause is unknown, so one failed load is merely counted. The second
    // lowers the quality and sets the count back to 0.
    start(loading);
    EXPECT_EQ(next.quality, 2);
    EXPECT_EQ(state.failed_loads, 1);
    EXPECT_EQ(state.message, "");
    start(loading, OLD_CRASH);
    EXPECT_EQ(next.quality, 0);
    EXPECT_EQ(state.failed_loads, 0);
    // The text is stored with its %s still open.
    EXPECT_EQ(state.message,
              "Прошлая загрузка мира не завершилась: %s. Вернуть: Меню > Настройки > Графика.\n"
              "качество графики понижено до «Низкое»");
}

TEST_F(CrashGuardsTest, a_load_that_the_player_ended_is_no_failure) {
    start(loading);
    start(loading, CLOSED);
    EXPECT_EQ(state.failed_loads, 0);
    EXPECT_EQ(notes, std::vector<std::string>{"загрузка мира прервана: USER_REQUESTED"});
    // The count went 1, then 0 because the player closed the game, and is 1 again now: too few to
    // lower the quality.
    start(loading);
    EXPECT_EQ(next.quality, 2);
}

TEST_F(CrashGuardsTest, each_crash_lowers_the_next_thing_until_none_is_left) {
    next.renderers = {.now = Renderers::VULKAN, .next = Renderers::VULKAN, .switchable = true};
    const std::string SAFE = "страховка: ";
    // A record of a kill is proof enough, so here a single start already lowers something, without
    // waiting for a second failure.
    start(loading, KILLED);
    EXPECT_EQ(notes.back(), SAFE + "качество графики понижено до «Низкое»");
    start(loading, KILLED);
    EXPECT_EQ(notes.back(), SAFE + "разрешение 3D понижено до 75%");
    EXPECT_EQ(next.res3d, 75);
    start(loading, KILLED);
    EXPECT_EQ(notes.back(), SAFE + "со следующего запуска - отрисовка OpenGL ES");
    EXPECT_FALSE(restarts);
    // Cleared so that the empty message below shows that this start wrote none.
    next.state.message.clear();
    start(loading, KILLED);
    EXPECT_EQ(notes.back(), SAFE + "понижать уже нечего");
    EXPECT_EQ(state.message, "");
}

TEST_F(CrashGuardsTest, a_game_killed_for_its_memory_first_keeps_less_of_the_world) {
    start(in_world);
    start(in_world, OLD_CRASH);
    // No record, an old one and one of a player who closed the game: none of the three proves a
    // lack of memory.
    start(in_world, CLOSED);
    EXPECT_FALSE(state.lean);
    start(in_world, KILLED);
    EXPECT_TRUE(state.lean);
    EXPECT_EQ(next.quality, 2);
    // Lean is already on, so the same kill now costs the quality.
    start(in_world, KILLED);
    EXPECT_EQ(next.quality, 0);
}

TEST_F(CrashGuardsTest, a_crash_in_the_lobby_restarts_with_the_other_renderer) {
    start(in_lobby, KILLED);
    EXPECT_FALSE(restarts) << "there is no other one";
    next.renderers = {.now = Renderers::VULKAN, .next = Renderers::VULKAN, .switchable = true};
    // Without a record it takes two starts in a row, and the kill before, when there was nothing
    // to switch to, does not count as the first.
    start(in_lobby);
    EXPECT_FALSE(restarts);
    start(in_lobby);
    EXPECT_TRUE(restarts);
    EXPECT_EQ(next.renderers.next, Renderers::GL);
    // The mark is taken away, else the restarted game would find it and take the restart for
    // another crash.
    EXPECT_EQ(state.lobby_since, 0);
}

TEST_F(CrashGuardsTest, a_chip_that_crashes_with_vulkan_is_switched_once) {
    const auto nothing = [](DeviceState&) {};
    next.gpu = "PowerVR B-Series";
    next.renderers = {.now = Renderers::VULKAN, .next = Renderers::VULKAN, .switchable = true};
    start(nothing);
    EXPECT_TRUE(restarts);
    // The state remembers that the switch was made, so the player's choice holds although the chip
    // is the same.
    next.renderers.next = Renderers::VULKAN;  // the player wants it back
    start(nothing);
    EXPECT_FALSE(restarts);

    // The renderer now running is still Vulkan, so the expected change has visibly not happened.
    next.state.expected_renderer = Renderers::GL;
    start(nothing);
    EXPECT_EQ(notes.front(), "смена отрисовки после перезапуска: НЕ подействовала, сейчас mobile");
}

TEST_F(CrashGuardsTest, an_iphone_tells_by_its_memory_warning) {
    next.ios = true;
    // No exit records are given here, so a stay in the world that did not end is counted until a
    // start without marks clears it.
    start(in_world);
    EXPECT_EQ(state.failed_stays, 1);
    start([](DeviceState&) {});
    EXPECT_EQ(state.failed_stays, 0);
    // A warning 5 seconds after entering the world belongs to that stay and counts as lack of
    // memory at once. The one 5 seconds before it does not, so that stay is merely the first of
    // two failed ones.
    start([](DeviceState& s) { in_world(s), s.memory_warning = THEN + 5; });
    EXPECT_TRUE(state.lean);
    start([](DeviceState& s) { in_world(s), s.memory_warning = THEN - 5; });
    start(in_world);
    EXPECT_EQ(next.quality, 0);
}

TEST_F(CrashGuardsTest, a_weak_phone_starts_with_low_settings_that_the_player_may_raise) {
    const auto nothing = [](DeviceState&) {};
    // Back to 0, so the first choice of settings is still to be made.
    next.state.first_settings = 0;
    next.weak = true;
    start(nothing);
    EXPECT_EQ(next.quality, 0);
    EXPECT_EQ(next.res3d, 75);
    EXPECT_EQ(state.message,
              "Настройки для слабого телефона: %s. Изменить: Меню > Настройки > Графика.\n"
              "качество графики «Низкое»\n"
              "разрешение 3D 75%");
    // Still weak, but the choice is made once, so the raised quality stays.
    next.quality = 1;
    start(nothing);
    EXPECT_EQ(next.quality, 1);
}

TEST(ExitReasons, an_abort_of_a_large_process_means_that_memory_ran_out) {
    // Signal 9 counts as lack of memory and 15 as no crash. An abort, signal 6, depends on size:
    // of 3000 MB of memory, 500 in use is an ordinary crash and 800 means memory ran out. Signal
    // 11 stays an ordinary crash even at 2000.
    struct {
        ExitRecord exit;
        bool crash, out_of_memory;
    } const CASES[] = {
        {exit_record(SIGNALED, 9), true, true},
        {exit_record(SIGNALED, 15), false, false},
        {exit_record(CRASH_NATIVE, 6, 500), true, false},
        {exit_record(CRASH_NATIVE, 6, 800), true, true},
        {exit_record(CRASH_NATIVE, 11, 2000), true, false},
        {exit_record(USER_REQUESTED), false, false},
        {exit_record(99), false, false},
    };
    for (const auto& [exit, crash, out_of_memory] : CASES) {
        EXPECT_EQ(kind_of(exit) == ExitKind::crash, crash) << exit_name(exit);
        EXPECT_EQ(ran_out_of_memory(exit, 3000), out_of_memory) << exit_name(exit);
    }
}

}  // namespace
}  // namespace kv
