/*
 * Checks how a crest picture is prepared from a file and how the editor sends it or takes it away.
 * The first test calls prepare_crest directly on files written under user:/ and compares the error
 * texts. The other two open the editor, work it through its button captions and look at the
 * messages it sends; where a file is to be picked, choose() answers the file chooser in the
 * player's place.
 */
#include "social/crest_editor.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "engine/ui/file_chooser.h"
#include "social/clan_messages.h"
#include "social/clan_window.h"
#include "support/loopback_server.h"
#include "support/window_test.h"

namespace kv {
namespace {

using testing::Contains;

// The start of a picture that claims to be so large.
Bytes bmp_header(std::int32_t width, std::int32_t height) {
    Bytes file(54);
    file[0] = 'B', file[1] = 'M';
    store(&file[10], std::uint32_t{54});
    store(&file[14], std::uint32_t{40});
    store(&file[18], width);
    store(&file[22], height);
    store(&file[26], std::uint16_t{1});
    store(&file[28], std::uint16_t{24});
    return file;
}

struct CrestEditorTest : WindowTest<ClanWindow> {
    // An empty string means that the file was accepted. The path is the same each time, so the
    // last content stays there for whatever follows.
    std::string problem(ByteView file) {
        files.write_whole("user:/crest.png", file);
        const auto made = prepare_crest(files, "user:/crest.png", CrestOf::clan);
        return made ? "" : made.error();
    }
    // As if the player had found it among his files.
    void choose(const std::string& path) {
        press("Выбрать картинку");
        frame();
        auto* chooser = tree.root().find_below<FileChooser>();
        ASSERT_TRUE(chooser);
        chooser->free();
        chooser->chosen.emit(path);
        EXPECT_TRUE(eventually([&] {
            frame();
            return !button("Выбрать картинку")->disabled();
        }));
    }
};

TEST_F(CrestEditorTest, refuses_what_is_too_large_before_it_reads_it) {
    EXPECT_EQ(problem(bmp_header(5000, 5001)), "Файл слишком большой");
    const std::string no_picture =
        "Не картинка или формат не поддерживается (нужен PNG, JPEG, WebP, BMP)";
    // Not too large any more: it fails because no pixels follow the 54 bytes of header.
    EXPECT_EQ(problem(bmp_header(5000, 5000)), no_picture);
    EXPECT_EQ(problem(Bytes(100, 'x')), no_picture);
    constexpr std::uintmax_t MOST = 20 * 1024 * 1024;
    for (const auto& [size, expected] :
         {std::pair{MOST, no_picture}, {MOST + 1, std::string("Файл слишком большой")}}) {
        // Resizes the 100 bytes left by the last problem() call, padding them with zeros. 20971520
        // bytes still count as a bad picture, one more as too large.
        std::filesystem::resize_file(files.system_path("user:/crest.png"), size);
        const auto made = prepare_crest(files, "user:/crest.png", CrestOf::clan);
        EXPECT_EQ(made.error(), expected) << size;
    }
    const auto missing = prepare_crest(files, "user:/nothing.png", CrestOf::clan);
    EXPECT_EQ(missing.error(), "Не удалось открыть файл");
}

TEST_F(CrestEditorTest, sends_the_last_picture_that_was_one) {
    Image picture(64, 48, Colour::hex(0x204080));
    picture.copy(Image(32, 24, Colour::hex(0xe0b040)), {0, 0, 32, 24}, 16, 12);
    save_png(files, "user:/good.png", picture);
    files.write_whole("user:/bad.png", Bytes(100, 'x'));
    open_crest_editor(window(), CrestOf::alliance, Texture::make(picture));
    frame();
    EXPECT_TRUE(button("Установить")->disabled());
    choose("user:/good.png");
    frame();
    // The local picture hides the fixture's method of that name, hence this->.
    this->picture("crest");
    choose("user:/bad.png");
    EXPECT_THAT(shown(), Contains("Не картинка или формат не поддерживается (нужен PNG, JPEG, "
                                  "WebP, BMP)"));
    // The failed choice has not replaced the good one, so there is still something to send.
    press("Установить");
    const auto sent = heard<SetAllyCrest>();
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(sent[0].picture.size(), 192);
    frame();
    EXPECT_FALSE(button("Установить")) << "it closes";
}

TEST_F(CrestEditorTest, takes_a_crest_away) {
    open_crest_editor(window(), CrestOf::clan, Texture::make(Image(16, 12, WHITE)));
    frame();
    press("Удалить герб");
    frame();
    press("Да");
    // Removal is the same message as a new crest, with no bytes in it.
    EXPECT_TRUE(heard<SetClanCrest>().at(0).picture.empty());
    open_crest_editor(window(), CrestOf::clan, nullptr);
    frame();
    frame();
    EXPECT_FALSE(button("Удалить герб"));
}

}  // namespace
}  // namespace kv
