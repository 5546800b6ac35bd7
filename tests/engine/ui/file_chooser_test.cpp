/*
 * Walks a file chooser through a temporary folder tree with synthetic taps and checks which path
 * its signal reports. The tests do not count on a folder being listed at once: they draw frames
 * until the content of the scroll area needs the height of the expected number of rows, and then
 * aim at a row by its height of 44. The chosen path is kept in a string that stays empty as long
 * as nothing was chosen.
 */
#include "engine/ui/file_chooser.h"

#include <fstream>

#include "engine/ui/scroll_area.h"
#include "support/test_ui.h"
#include "support/wait_until.h"

namespace kv {
namespace {

TEST(FileChooser, walks_through_folders_to_a_file_that_fits) {
    constexpr float ROW = 44;
    const TestFolder folder;
    std::filesystem::create_directories(folder.path / "другое");
    std::filesystem::create_directories(folder.path / "картинки");
    for (const char* name : {".скрытая.png", "герб.PNG", "письмо.txt"})
        std::ofstream(folder.path / "картинки" / name) << "x";

    TestUi ui;
    auto& chooser =
        ui.tree.root().make<FileChooser>("Картинка герба", std::vector<std::string>{".png"});
    std::string chosen;
    chooser.chosen.connect(ui.tree.root(), [&](const std::string& path) { chosen = path; });
    const auto& list = *chooser.find_below<ScrollArea>();
    const auto tap = [&](int row, int of_rows) {
        // The content height stands for the number of rows: three rows need 3 * 44 = 132. A tap
        // before that would meet the rows of the folder just left.
        wait_until([&] {
            ui.frame();
            return list.child<Control>()->needed_height(0) == ROW * static_cast<float>(of_rows);
        });
        ui.advance(400);
        ui.tap(list.screen_rect().at + Vec2(50, ROW * (static_cast<float>(row) + 0.5f)));
    };
    chooser.open(folder.path);
    tap(2, 3);  // "..", "другое", "картинки"
    // The hidden file and the .txt are missing here, while .PNG passes the filter .png despite its
    // capitals. Row 0 leads back up, so the way down is taken twice.
    tap(0, 2);  // "..", "герб.PNG"
    tap(2, 3);
    tap(1, 2);
    EXPECT_EQ(chosen, folder.path / "картинки" / "герб.PNG");
}

// The second click comes before the folder's list or, as here, just after it.
TEST(FileChooser, a_double_click_on_a_folder_opens_it_and_chooses_nothing_in_it) {
    constexpr int ROW = 44;
    for (const bool listed : {false, true}) {
        const TestFolder folder;
        std::filesystem::create_directories(folder.path / "a");
        for (const char* name : {"1.png", "2.png"}) std::ofstream(folder.path / "a" / name) << "x";

        TestUi ui;
        auto& chooser = ui.tree.root().make<FileChooser>("Картинка", std::vector<std::string>());
        std::string chosen;
        chooser.chosen.connect(ui.tree.root(), [&](const std::string& path) { chosen = path; });
        const auto& list = *chooser.find_below<ScrollArea>();
        const auto wait_for = [&](int rows) {
            wait_until([&] {
                ui.frame();
                return list.child<Control>()->needed_height(0) == static_cast<float>(ROW * rows);
            });
        };
        chooser.open(folder.path);
        wait_for(2);
        ui.advance(500);
        ui.hasty = true;
        // 1.5 * 44 = 66 is the middle of the second row, which is the folder "a" at first and
        // "1.png" once "a" is listed.
        const Vec2 second_row = list.screen_rect().at + Vec2(50, 1.5f * ROW);
        ui.tap(second_row);
        if (listed) wait_for(3);
        ui.tap(second_row);
        ASSERT_EQ(chosen, "");
        wait_for(3);
    }
}

}  // namespace
}  // namespace kv
