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
        wait_until([&] {
            ui.frame();
            return list.child<Control>()->needed_height(0) == ROW * static_cast<float>(of_rows);
        });
        ui.tap(list.screen_rect().at + Vec2(50, ROW * (static_cast<float>(row) + 0.5f)));
    };
    chooser.open(folder.path);
    tap(2, 3);  // "..", "другое", "картинки"
    tap(0, 2);  // "..", "герб.PNG"
    tap(2, 3);
    tap(1, 2);
    EXPECT_EQ(chosen, folder.path / "картинки" / "герб.PNG");
}

}  // namespace
}  // namespace kv
