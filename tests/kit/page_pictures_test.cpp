/*
 * Checks how pictures named by server pages are found among the files, measured, loaded and
 * dropped again. The fixture writes packages with and without a _list.json, among them rows that
 * are damaged or point to missing files. size() answers at once, while find() returns a texture
 * whose size is zero until later frames have loaded it. The two must agree, since a page may be
 * laid out before its picture is there.
 */
#include "kit/page_pictures.h"

#include <gtest/gtest.h>

#include "engine/files/image_codec.h"
#include "support/test_client.h"
#include "support/wait_until.h"
#include "support/world_files.h"

namespace kv {
namespace {

class PicturesOfPages : public testing::Test {
protected:
    PicturesOfPages() {
        save("ui/shop/sheet.png", {32, 32});
        save("ui/shop/large.png", {1200, 1200});
        save("ui/bare/Sign.png", {20, 10});
        save("icons/icon/sword.png", {48, 40});
        // A row has a name, a file and sometimes four numbers, the file's size and the part in
        // use. Open uses 20 of 32 across, so it is cut to 20; 30 of 32 down counts as the whole.
        // "Plain" comes twice, and the file of its first row is missing, so the second is taken.
        // Negative or absurd numbers give way to the size of the file, and rows of another shape
        // are skipped.
        world.write("ui/shop/_list.json", R"([["Group.Open", "sheet.png", 32, 32, 20, 30],
            ["Group.Door", "sheet2.png"], ["Door", "door.png", 5, 5, 5, 5],
            ["Plain", "gone.png"], ["Plain", "sheet2.png"],
            ["Gone", "gone.png", 8, 8, 8, 8],
            ["Odd", "odd.png", 16, 12, -8, 1e30], ["Wrong", "wrong.png", -16, 12, 0, 0], 7, ["Short"]])");
        save("ui/shop/sheet2.png", {32, 32});
        save("ui/shop/odd.png", {16, 12});
        save("ui/shop/wrong.png", {16, 12});
    }
    void save(const std::string& path, PixelSize size) {
        world.write(path, text_of(encode_png(Image(size.width, size.height, WHITE), 1)));
    }

    // Runs frames until the picture has a size. The name must be one that can be found, since the
    // texture is used without a check.
    TexturePtr loaded(const std::string& name) {
        const TexturePtr texture = pictures.find(name);
        wait_until([&] {
            client.frame();
            return texture->size() != Vec2(0);
        });
        return texture;
    }

    TestClient client;
    WorldFiles world{client.files};
    PagePictures& pictures = client.kit.page_pictures;
};

TEST_F(PicturesOfPages, are_found_by_the_names_that_servers_use) {
    // Case, quotes, blanks around the name and a group in its middle do not matter. A name needs a
    // package in front, and one that climbs out of the folder finds nothing.
    const std::pair<const char*, Vec2> CASES[]{
        {"Shop.Group.Open", {20, 32}},  // its width is used for two thirds, its height nearly whole
        {" \"shop.open\" ", {20, 32}},
        {"shop.plain", {32, 32}},
        {"shop.sheet", {20, 32}},  // by its file
        {"shop.door", {5, 5}},     // though another one's name ends like that
        {"bare.sign", {20, 10}},   // a package without a list
        {"icon.SWORD", {48, 40}},
        {"icon.weapon.sword", {48, 40}},
        {"shop.odd", {16, 12}},
        {"shop.wrong", {16, 12}},
        {"shop.none", {0, 0}},
        {"none.sign", {0, 0}},
        {"sign", {0, 0}},
        {".sign", {0, 0}},
        {"../bare.sign", {0, 0}},
        {"", {0, 0}},
    };
    for (const auto& [name, size] : CASES) EXPECT_EQ(pictures.size(name), size) << name;
    // The row gives a size, but without the file there is no texture.
    EXPECT_EQ(pictures.find("shop.gone"), nullptr);
    for (const char* name : {"shop.open", "shop.odd", "shop.wrong"})
        EXPECT_EQ(loaded(name)->size(), pictures.size(name)) << name;
}

TEST_F(PicturesOfPages, have_a_size_behind_whatever_a_photograph_begins_with) {
    Bytes photograph = encode_jpeg(Image(24, 16, WHITE), 0.9f);
    Bytes profile(5000);
    profile[0] = 0xff, profile[1] = 0xe2;  // with its length
    // The length of a JPEG segment comes high byte first and leaves out the two marker bytes: 5000
    // - 2 = 4998, stored as 0x13 0x86.
    profile[2] = (profile.size() - 2) >> 8, profile[3] = (profile.size() - 2) & 255;
    // Behind the two bytes that open every JPEG. The picture's size now comes some 5000 bytes
    // later, so reading a short head of the file would miss it.
    photograph.insert(photograph.begin() + 2, profile.begin(), profile.end());
    world.write("ui/bare/photo.png", text_of(photograph));
    world.write("ui/bare/page.png", "<html>404</html>");
    EXPECT_EQ(pictures.size("bare.photo"), Vec2(24, 16));
    // A file that is no picture is reported once, however often a page asks for it.
    client.expected_warnings = 1;
    for (int i = 0; i < 3; ++i) EXPECT_EQ(pictures.find("bare.page"), nullptr);
}

TEST_F(PicturesOfPages, stay_within_their_budget) {
    for (int i = 0; i < 5; ++i) save("icons/big/" + std::to_string(i) + ".png", {1200, 1200});
    // Weak pointers watch the textures without keeping them alive.
    const std::weak_ptr<const Texture> first = loaded("big.0"), second = loaded("big.1");
    // Used again, big.0 is now more recent than big.1. When the three others exceed the budget,
    // the one unused for longest has to go first.
    pictures.find("big.0");
    for (int i = 2; i < 5; ++i) loaded("big." + std::to_string(i));
    client.advance(200);
    EXPECT_FALSE(first.expired());
    EXPECT_TRUE(second.expired());
}

}  // namespace
}  // namespace kv
