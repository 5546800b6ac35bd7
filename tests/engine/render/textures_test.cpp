/*
 * Checks how pictures reach the graphics card. Images are handed over with deliver, on a worker's
 * thread or the test's own, and wait in a queue until serve_queue uploads them; find then tells
 * which page holds a texture and where. Small pictures made with their image at hand share pages
 * of the atlas. The last test uses the card alone, without the fixture.
 */
#include "engine/render/textures.h"

#include <gtest/gtest.h>

#include "engine/render/counting_gpu.h"

namespace kv {
namespace {

struct TexturesTest : testing::Test {
    CountingGpu gpu;
    Clock clock;
    // Refers to the two members above, so it must stay declared after them.
    Textures textures{gpu, clock};
};

TEST_F(TexturesTest, an_awaited_texture_has_no_size_until_its_image_has_arrived) {
    const auto texture = Texture::awaited(), broken = Texture::awaited();
    // The second pair is a size, not a corner: a corner would make the part 10 x 10 and not 20 x
    // 20.
    const auto part = Texture::part(texture, {{10, 10}, {20, 20}});
    Workers workers(1);
    workers
        .run("deliver", Priority::normal,
             [&](StopFlag) {
                 textures.deliver(texture, Image(100, 50));
                 textures.deliver(broken, Image());
             })
        .join();
    // The job has been joined, so a size of 0 here means that deliver queues and does not upload.
    EXPECT_EQ(texture->size(), Vec2(0));
    EXPECT_EQ(part->size(), Vec2(0));
    EXPECT_FALSE(textures.find(*part));

    textures.serve_queue(1000);
    EXPECT_EQ(texture->size(), Vec2(100, 50));
    EXPECT_EQ(part->size(), Vec2(20, 20));
    EXPECT_TRUE(textures.find(*part));
    EXPECT_EQ(broken->size(), Vec2(4, 4));  // nobody waits for ever
}

TEST_F(TexturesTest, a_large_image_goes_up_in_pieces_and_keeps_its_size) {
    const auto texture = Texture::awaited(Sampling::mipmaps);
    textures.deliver(texture, Image(4096, 1024));  // the card holds 2048
    int pieces = 0;
    // Even with nothing to spend, a call must get some work done, or this loop would not end.
    for (; texture->size() == Vec2(0); ++pieces) textures.serve_queue(0);
    EXPECT_GE(pieces, 4);
    EXPECT_EQ(texture->size(), Vec2(4096, 1024));
    // Halved once to fit: 4096 / 2 = 2048 and 1024 / 2 = 512, while size() still tells the
    // original.
    EXPECT_EQ(textures.find(*texture)->pixels, Vec2(2048, 512));
}

TEST_F(TexturesTest, blocks_are_unpacked_for_a_card_that_cannot_read_them) {
    const auto texture = Texture::awaited(Sampling::mipmaps);
    textures.deliver(texture, decode_block_file(encode_block_file(Image(64, 64, WHITE))));
    textures.serve_queue(1000);
    EXPECT_EQ(textures.find(*texture)->page->form.format, PixelFormat::rgba8);
    // Sides of 64, 32, 16, 8, 4, 2 and 1 make seven levels, with one upload each.
    EXPECT_EQ(gpu.counts().uploads, 7);  // with its mipmaps
}

TEST_F(TexturesTest, a_worker_waits_until_the_main_thread_has_taken_enough) {
    Workers workers(1);
    std::vector<std::shared_ptr<Texture>> made;
    for (int i = 0; i < 10; ++i) made.push_back(Texture::awaited());
    Job job = workers.run("deliver", Priority::normal, [&](StopFlag) {
        for (const auto& texture : made) textures.deliver(texture, Image(2048, 2048));
    });
    while (textures.queued() < 4) std::this_thread::yield();
    EXPECT_FALSE(job.done());
    // The worker is stuck in deliver, so the queue has to be served while waiting for it.
    workers.finish([&] { textures.serve_queue(); });
    EXPECT_TRUE(job.done());
}

TEST_F(TexturesTest, small_pictures_share_pages_and_leave_their_place_to_others) {
    std::vector<TexturePtr> kept;
    for (int round = 0; round < 50; ++round) {
        // Dropping the pictures frees their places. Fifty rounds cover about 16.6 million pixels,
        // four times what 2048 x 2048 holds, so one page is enough only if places are used again.
        kept.clear();
        for (int i = 0; i < 100; ++i) {
            kept.push_back(Texture::make(Image(20 + i % 5 * 16, 64)));
            const auto place = textures.find(*kept.back());
            EXPECT_EQ(place->page, textures.find(*kept.front())->page);
            EXPECT_EQ(place->pixels, kept.back()->size());
        }
    }
    EXPECT_EQ(textures.atlas().pages(), 1u);
}

TEST(Gpu, forgets_what_was_dropped_on_another_thread) {
    CountingGpu gpu;
    auto texture = gpu.make_texture({.size = {64, 64}});
    EXPECT_EQ(gpu.memory(), 64u * 64 * 4);
    // The handle moves into the new thread and dies there; its memory is given back in
    // begin_frame.
    std::thread([dropped = std::move(texture)] {}).join();
    gpu.begin_frame();
    EXPECT_EQ(gpu.memory(), 0u);
}

}  // namespace
}  // namespace kv
