/*
 * Adds entries to the report and compares the file on disk with them: the form of a line, the
 * trimming of a long file and the recovery after a failed write.
 */
#include "core/report_file.h"

#include <gmock/gmock.h>

#include "engine/base/text.h"
#include "support/test_client.h"

namespace kv {
namespace {

using testing::EndsWith;

class ReportFileTest : public testing::Test, protected TestClient {
protected:
    std::vector<std::string> on_disk() {
        return text::split(files.read_text(ReportFile::PATH, 1 << 20), "\n", text::Empty::drop);
    }
    ReportFile& report_ = core.report_file;
};

TEST_F(ReportFileTest, holds_one_line_for_each_entry_without_addresses) {
    report_.add("первая\nстрока");
    // The cut would leave a part of the address.
    report_.add(std::string(ReportFile::LINE_MAX_LENGTH - 8, 'x') + " 192.168.100.200");
    ASSERT_EQ(on_disk().size(), 2u);
    EXPECT_THAT(on_disk()[0], EndsWith(" первая строка"));
    // The address turns into " IP скрыт", nine characters with its space, and only eight still
    // fit, so the last letter is cut.
    EXPECT_THAT(on_disk()[1], EndsWith("x IP скры"));
    EXPECT_EQ(text::length(on_disk()[1]), text::length("00:00:00 ") + ReportFile::LINE_MAX_LENGTH);
}

TEST_F(ReportFileTest, keeps_the_last_lines_of_all_runs) {
    // One loaded line and the numbers 1 to most - 1 fill the file to exactly twice REPORT_LINES;
    // one more entry then cuts it to REPORT_LINES.
    const auto most = 2 * ReportFile::REPORT_LINES;
    files.write_whole(ReportFile::PATH, bytes_of("from 10.0.0.1\n\n"));
    report_.load();
    for (std::size_t i = 1; i < most; ++i) report_.add(std::to_string(i));
    EXPECT_EQ(on_disk().size(), most);
    EXPECT_EQ(on_disk().front(), "from IP скрыт");

    report_.add("last");
    EXPECT_EQ(on_disk().size(), ReportFile::REPORT_LINES);
    EXPECT_THAT(on_disk().back(), EndsWith(" last"));
    EXPECT_EQ(on_disk(), report_.lines());
}

TEST_F(ReportFileTest, catches_up_after_a_failure_to_write) {
    // A folder under the file's own name makes the write fail, yet "one" stays in memory and
    // reaches the disk together with "two".
    files.make_folders(ReportFile::PATH);
    report_.add("one");
    files.clear(ReportFile::PATH);
    std::filesystem::remove(files.system_path(ReportFile::PATH));
    report_.add("two");
    EXPECT_EQ(on_disk().size(), 2u);
    files.remove(ReportFile::PATH);  // the player has tidied up
    report_.add("three");
    EXPECT_EQ(on_disk().size(), 3u);
}

}  // namespace
}  // namespace kv
