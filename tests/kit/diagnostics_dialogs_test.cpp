/*
 * Opens the report and device dialogs on a bare control, taps their buttons by caption and
 * compares the text that reaches the clipboard of the faked process. The last test builds its own
 * engine instead and checks the rows that device_info derives from faked memory figures and exit
 * records.
 */
#include "kit/diagnostics_dialogs.h"

#include <gmock/gmock.h>

#include "kit/device_info.h"
#include "support/test_session.h"

namespace kv {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::StartsWith;

class DiagnosticsTest : public testing::Test, protected TestSession {
protected:
    Control& screen_ = open<Control>();
};

TEST_F(DiagnosticsTest, shows_the_report_to_be_copied) {
    core.report.note("вход не удался");
    show_report_dialog(screen_);
    frame();
    tap(*button("Скопировать отчёт"));
    EXPECT_THAT(process.copied, HasSubstr(" вход не удался\n"));
    tap(*button("Закрыть"));
    frame();
    EXPECT_TRUE(screen_.children().empty());
}

TEST_F(DiagnosticsTest, copies_the_summary_with_the_report) {
    process.answers.machine = {.model = "Pad 5", .system = "Android", .system_version = "14"};
    show_device_dialog(screen_);
    frame();
    tap(*button("Скопировать отчёт"));
    // The summary has to come first and the report after an empty line.
    EXPECT_THAT(process.copied, AllOf(StartsWith("Korvane: диагностика устройства\n[Устройство]\n"
                                                 "Модель: Pad 5\nСистема: Android 14\n"),
                                      HasSubstr("\n\nKorvane diagnostic report\n")));
    tap(*button("✕"));
    frame();
    EXPECT_TRUE(screen_.children().empty());
}

TEST(DeviceInfo, points_at_what_is_short) {
    TestEngine engine;
    // The figures are in KiB: 3 << 20 is 3 GiB, and 400 << 10 is 400 MiB, which rounds to 0.4.
    engine.process.answers.memory = {.total = 3 << 20, .available = 400 << 10, .swap = 2 << 20};
    engine.process.answers.exit_records = {{.reason = 13, .proportional_kb = 1536 << 10}};
    Core core(engine);
    Kit kit(core, engine);
    engine.tree.root().make<Net>(engine.tree);

    const auto info = device_info(engine.tree);
    // Sections and rows are picked by position, so inserting one before them shifts these indices.
    const InfoSection &memory = info[2], &game = info[4];
    EXPECT_EQ(memory.rows[0].value, "3.0 ГБ (+2 ГБ виртуальной)");
    EXPECT_EQ(memory.rows[1].value, "0.4 ГБ");
    EXPECT_TRUE(memory.rows[1].worrying);
    // The gauge shows the share in use: 1 - 400 / 3072 = 0.87.
    EXPECT_NEAR(memory.gauge.value(), 0.87, 0.01);
    EXPECT_EQ(game.rows[1].key + game.rows[1].value, "Приложение (APK)dev");
    EXPECT_EQ(game.rows[2].value, "OTHER (PSS 1.5 ГБ)");
    EXPECT_EQ(game.rows[4].value, "нет данных");
    engine.leave();
}

}  // namespace
}  // namespace kv
