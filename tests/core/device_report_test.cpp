/*
 * Checks the diagnostic report from its first lines to the text that reaches support. Device facts
 * and earlier exits are written when the report starts; notes and logged errors join them later,
 * and support gets a shortened form with addresses hidden. The fixture is itself a TestClient, so
 * tests reach the core, the process answers and the tree directly.
 */
#include "core/device_report.h"

#include <gmock/gmock.h>

#include "engine/base/text.h"
#include "support/shown_texts.h"
#include "support/test_client.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

class DeviceReportTest : public testing::Test, protected TestClient {
protected:
    std::vector<std::string> lines() { return core.report_file.lines(); }
};

TEST_F(DeviceReportTest, begins_with_the_device_and_how_earlier_runs_ended) {
    // The answers have to be in place before start(), which writes them down.
    process.answers.machine = {.model = "Pad 5", .system_version = "14", .architecture = "arm64"};
    process.answers.exit_records = {{.reason = 5, .status = 1, .unix_ms = 7}};
    core.report.start();
    EXPECT_THAT(
        lines(),
        ElementsAre(HasSubstr("--- session 20"),
                    HasSubstr(" device=Pad 5 os=14 arch=arm64 apk=dev"), HasSubstr(" gpu="),
                    HasSubstr(" memory ram_mb="), HasSubstr(" exit_records=1"),
                    HasSubstr("timestamp_ms=7 reason=native_crash(5) status=1 pss_kb=0 rss_kb=0")));
}

TEST_F(DeviceReportTest, takes_in_notes_and_each_new_error) {
    core.report.start();
    core.device.note("готово");
    EXPECT_THAT(lines().back(), HasSubstr(" device: готово"));
    log::error("broken");
    expected_warnings = 1;
    // Errors are not written at once like notes; a good second of game time must pass before the
    // report picks them up.
    advance(1100);
    EXPECT_THAT(lines().back(), HasSubstr(" error: ERROR: broken (device_report_test.cpp:"));
    EXPECT_THAT(core.report.report(), HasSubstr("Korvane diagnostic report\n"));
}

TEST_F(DeviceReportTest, gives_support_the_newest_whole_lines_that_fit) {
    // Twenty lines of over 400 characters are more than the support text may hold, so old ones
    // have to be left out. The "-end" shows later whether a line was cut.
    for (int i = 0; i < 20; ++i)
        core.report.note(fmt::format("{}-{}-end", i, std::string(400, 'x')));
    const std::string text = core.report.support_text("нет\nсвязи с 10.0.0.1", "проверка");
    EXPECT_LE(text::length(text), DeviceReport::SUPPORT_TEXT_MAX);
    // The line break in the error became a space and the address is hidden.
    EXPECT_THAT(text, HasSubstr("Korvane: проверка\nОшибка: нет связи с IP скрыт\nВремя: "));
    EXPECT_THAT(text, HasSubstr("Журнал:\n"));
    EXPECT_THAT(text, HasSubstr(" 19-x"));
    EXPECT_THAT(text, Not(HasSubstr(" 2-x")));
    const auto log = text::split(text.substr(text.find("Журнал:\n")), "\n");
    EXPECT_GT(log.size(), 5u);
    // Starts after the heading and leaves out the last piece, which need not be a log line.
    for (std::size_t i = 1; i + 1 < log.size(); ++i) EXPECT_THAT(log[i], testing::EndsWith("-end"));

    // An error that is too long by itself must be cut as well, to exactly the limit.
    const std::string long_text = core.report.support_text(std::string(5000, 'x'), "");
    EXPECT_EQ(text::length(long_text), DeviceReport::SUPPORT_TEXT_MAX);
}

TEST_F(DeviceReportTest, reaches_support_with_the_report_in_the_clipboard) {
    core.support.copy_report_and_open();
    EXPECT_THAT(process.copied, HasSubstr("Korvane: не удалось подключиться\n"));
    // Without a support address the report is copied all the same but no link is opened; open()
    // then shows a hint to turn to the administrator.
    EXPECT_TRUE(process.links.empty());
    core.support.open(tree.root());
    EXPECT_THAT(shown_texts(tree.root()), Contains(HasSubstr("Обратитесь к администратору")));
    core.config.build.support_url = "https://help.example.net/";
    core.support.open(tree.root());
    EXPECT_THAT(process.links, ElementsAre(core.config.build.support_url));
}

}  // namespace
}  // namespace kv
