/*
 * Runs the real Boot scene against packs written into the test's user folder, with a bare Control
 * standing for the login. The fixture enters the boot scene at once; each test then lays out files
 * and runs frames until a text appears or the scene changes. Pressing the retry button makes Boot
 * look at the packs again, so files must be in place before the press.
 */
#include "boot/boot.h"

#include <gmock/gmock.h>

#include "faces/scene_names.h"
#include "support/loopback_server.h"
#include "support/pack_writer.h"
#include "support/test_client.h"

namespace kv {
namespace {

using testing::HasSubstr;

struct BootTest : testing::Test {
    TestClient client;
    Label* status = nullptr;

    BootTest() {
        client.scenes.add(scene::BOOT, [] { return std::make_unique<Boot>(); });
        client.scenes.add(scene::LOGIN, [] { return std::make_unique<Control>(); });
        client.scenes.change(scene::BOOT);
    }
    // Runs one frame before each check, since the scene makes progress within frames.
    bool comes_to(const std::function<bool()>& test) {
        return eventually([&] {
            client.frame();
            return test();
        });
    }
    bool says(const char* text) {
        return comes_to([&] {
            // Looked up anew each time, because the paragraph may not be there yet in the first
            // frames.
            auto* label = client.tree.root().find_below<Paragraph>();
            return label && label->shown_text().find(text) != std::string::npos;
        });
    }
    // The folder says where items.json goes, but the pack is made from user:/made in any case.
    // With "made/deeper/" the table thus ends up one level too deep inside the pack.
    void install(const std::string& pack, const std::string& folder = "made/") {
        client.files.make_folders("user:/packs");
        client.files.make_folders("user:/" + folder + "data");
        client.files.write_whole("user:/" + folder + "data/items.json", bytes_of("{}"));
        write_pack(client.files.system_path("user:/made"),
                   client.files.system_path("user:/packs/" + pack));
    }
};

TEST_F(BootTest, mounts_the_packs_and_opens_the_login) {
    install("base.pack");
    ASSERT_TRUE(comes_to([&] { return client.scenes.current_name() == scene::LOGIN; }));
    // The file was written under user:/, so finding it under world:/ shows that the pack was
    // mounted.
    EXPECT_TRUE(client.files.exists("world:/data/items.json"));
}

TEST_F(BootTest, tells_of_missing_and_broken_packs_and_tries_again) {
    ASSERT_TRUE(says("Нет файлов игры."));
    client.expected_warnings = 1;
    // Nothing has been installed yet in this test, so the packs folder must be made by hand before
    // the broken file can be written.
    client.files.make_folders("user:/packs");
    client.files.write_whole("user:/packs/base.pack", bytes_of("half a pack"));
    client.button("Попробовать снова")->press();
    ASSERT_TRUE(says("Пакет «base.pack» не читается."));
    // This replaces the broken pack with a readable one whose table is in the wrong place, which
    // counts as having no game files.
    install("base.pack", "made/deeper/");
    client.button("Попробовать снова")->press();
    ASSERT_TRUE(says("Нет файлов игры."));
    install("base.pack");
    client.button("Попробовать снова")->press();
    EXPECT_TRUE(comes_to([&] { return client.scenes.current_name() == scene::LOGIN; }));
}

}  // namespace
}  // namespace kv
