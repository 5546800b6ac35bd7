/*
 * Takes whole frames through Graphics on a software screen and reads them back with shot(). A test
 * records into the one item, and show() then runs the frame in its fixed order: begin the frame
 * and the screen, place the item, end the frame, show the window. The item keeps its recording, so
 * show() alone is enough to draw it again.
 */
#include "engine/render/graphics.h"

#include <gtest/gtest.h>

#include "engine/files/image_codec.h"
#include "support/fixed_fonts.h"
#include "support/software_screen.h"
#include "support/test_folder.h"

namespace kv {
namespace {

struct GraphicsTest : testing::Test {
    // A red band over the top 4 of 32 rows, so that a picture turned upside down is noticed.
    void frame() {
        graphics.canvas.record(item).rect({{0, 0}, {64, 4}}, {1, 0, 0, 1});
        show();
    }
    void show() {
        graphics.begin_frame({64, 32});
        graphics.begin_screen();
        graphics.canvas.begin({64, 32}, {64, 32});
        graphics.canvas.place(item, {.clip = {{0, 0}, {64, 32}}});
        graphics.canvas.end();
        graphics.end_frame();
        screen.window->show();
    }

    TestFolder folder;
    Files files{{folder.path, folder.path}};
    Clock clock;
    SoftwareScreen screen;
    FixedFonts fonts;
    Workers workers;
    Graphics graphics{screen.gpu, fonts, clock, workers, files};
    CanvasItem item;
};

TEST_F(GraphicsTest, a_shot_after_showing_is_the_last_frame_with_the_top_row_first) {
    EXPECT_TRUE(graphics.shot().empty());
    frame();
    const Image shot = graphics.shot();
    ASSERT_EQ(shot.area(), (PixelArea{0, 0, 64, 32}));
    EXPECT_EQ(shot.at(10, 3), (Colour{1, 0, 0, 1}));
    EXPECT_EQ(shot.at(10, 5), BLACK);
}

TEST_F(GraphicsTest, notices_that_the_card_has_lost_its_pictures) {
    const auto picture = Texture::make(Image(8, 8, WHITE));
    // The texture lives on a page of the card. Blackening the whole page stands for a card that
    // lost its memory.
    const GpuTexture& page = *graphics.textures.find(*picture)->page;
    EXPECT_TRUE(graphics.remembers());
    const glm::ivec2 size = page.form.size;
    screen.gpu.write(page, {0, 0}, size, Image(size.x, size.y, BLACK).pixels().data());
    EXPECT_FALSE(graphics.remembers());
}

TEST_F(GraphicsTest, a_picture_in_blocks_shows_as_its_pixels) {
    Image image(512, 512, {0, 0, 1, 1});
    image.fill({256, 0, 256, 512}, {1, 0, 0, 1});
    const auto texture = Texture::awaited(Sampling::mipmaps);
    // The size is zero until the picture has arrived, and one call may not finish the work, hence
    // the loop.
    graphics.textures.deliver(texture, decode_block_file(encode_block_file(image)));
    while (texture->size() == Vec2(0)) graphics.textures.serve_queue(0);
    graphics.canvas.record(item).texture(texture, {{0, 0}, {64, 32}});
    show();
    // 512 pixels are squeezed into 64, so blue turns to red at x = 32.
    EXPECT_EQ(graphics.shot().at(10, 30), (Colour{0, 0, 1, 1}));
    EXPECT_EQ(graphics.shot().at(50, 2), (Colour{1, 0, 0, 1}));
}

TEST_F(GraphicsTest, a_saved_picture_holds_the_frame) {
    frame();
    // join() waits until the file is written; reading earlier could miss it.
    graphics.save_picture("user:/shot").join();
    const auto file = files.read("user:/shot", 1 << 20);
    ASSERT_TRUE(file);
    EXPECT_EQ(*decode_image(*file), graphics.shot());
}

}  // namespace
}  // namespace kv
