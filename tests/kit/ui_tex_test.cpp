/*
 * Looks up pictures of a small package by name and loads them. An index file maps names to files,
 * with the size of the picture and of the part in use. The lookup gives null for what isn't there,
 * and a texture that is still empty for what has yet to load. Failures are remembered, so repeated
 * questions don't repeat the warnings.
 */
#include "kit/ui_tex.h"

#include <gtest/gtest.h>

#include "engine/files/image_codec.h"
#include "support/test_client.h"
#include "support/wait_until.h"

namespace kv {
namespace {

class TexturesOfTheWorld : public testing::Test {
protected:
    TexturesOfTheWorld() {
        client.files.make_folders("user:/world/ui/zr");
        // Makes the folder readable as world:/, the prefix of the paths the lookup returns.
        client.files.mount(client.files.system_path("user:/world").string());
        save_png(client.files, "user:/world/ui/zr/one.png", Image(8, 8, WHITE));
        save_png(client.files, "user:/world/ui/zr/two.png", Image(8, 8, WHITE));
        // Some rows are bad on purpose: Odd has an impossible used size, Short lacks a number, and
        // the 7 is no row at all. Page and Gone name files that the constructor doesn't write.
        constexpr std::string_view LIST = R"([
            ["First.Slot", "one.png", 8, 8, 6, 5], ["Second.Slot", "two.png", 8, 8, 8, 8],
            ["Button", "two.png", 8, 8, 8, 8], ["Other.Button", "one.png", 8, 8, 8, 8],
            ["Odd", "one.png", 8, 8, -6, 0], ["Page", "page.png", 8, 8, 8, 8],
            ["Gone", "gone.png", 8, 8, 8, 8], ["Short", "one.png", 8, 8, 8], 7])";
        client.files.write_whole("user:/world/ui/zr/_list.json", bytes_of(LIST));
    }

    TestClient client;
    // Built before the constructor's body writes the files, so the index has to be read at the
    // first lookup, not here.
    UiTex textures{client};
};

TEST_F(TexturesOfTheWorld, are_found_by_long_and_short_names) {
    // Case, outer spaces and quotes don't matter. A short name finds a row by its last part:
    // zr.slot gives First.Slot, the earlier of two. A package without a name, or a name without a
    // package, finds nothing.
    std::pair<const char*, const char*> const CASES[]{
        {"Zr.First.Slot", "one.png"},
        {" \"zr.first.SLOT\" ", "one.png"},
        {"zr.slot", "one.png"},
        {"zr.button", "two.png"},
        {"zr.other.button", "one.png"},
        {"zr.short", nullptr},
        {"zr", nullptr},
        {".slot", nullptr},
        {"", nullptr},
    };
    for (const auto& [name, file] : CASES) {
        const auto* entry = textures.find(name);
        const std::string path = entry ? entry->path : "";
        EXPECT_EQ(path, file ? std::string("world:/ui/zr/") + file : "") << name;
    }
}

TEST_F(TexturesOfTheWorld, show_the_used_part_once_it_is_loaded) {
    const TexturePtr slot = textures.named_texture("zr.slot");
    EXPECT_EQ(slot, textures.named_texture("\"Zr.First.Slot\""));
    // Two names with the same file and the same used size share one texture.
    EXPECT_EQ(textures.named_texture("zr.button"), textures.named_texture("zr.second.slot"));
    EXPECT_EQ(textures.named_texture("zr.gone"), nullptr);
    const TexturePtr whole = textures.named_texture("zr.other.button"),  // of the same file
        odd = textures.named_texture("zr.odd");
    wait_until([&] {
        client.frame();
        // The slot shows only its 6 by 5, although the file is the same as that of whole. The
        // impossible size of odd falls back to all 8 by 8.
        return slot->size() == Vec2(6, 5) && whole->size() == Vec2(8) && odd->size() == Vec2(8);
    });
}

TEST_F(TexturesOfTheWorld, that_cannot_be_read_are_missing) {
    client.files.write_whole("user:/world/ui/zr/page.png", bytes_of("<html>404</html>"));
    client.expected_warnings = 1;
    // The file exists but holds a web page. Null comes back from the first call on, and three
    // calls may warn only once.
    for (int i = 0; i < 3; ++i) EXPECT_EQ(textures.named_texture("zr.page"), nullptr);
}

TEST_F(TexturesOfTheWorld, warn_once_of_a_package_without_an_index) {
    client.expected_warnings = 1;
    EXPECT_EQ(textures.find("none.slot"), nullptr);
    // Another name in the same package, so it is the missing index that has to be remembered, not
    // the single name.
    EXPECT_EQ(textures.find("none.button"), nullptr);
}

}  // namespace
}  // namespace kv
