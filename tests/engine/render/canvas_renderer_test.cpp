/*
 * Records drawings into canvas items, places them in a frame and checks the result in two ways: by
 * counting draws and uploads on a CountingGpu, and by reading pixels back from a software screen.
 * Stage keeps the items with a placement for each; record() sets what an item draws, and frame()
 * places the items again in the order they were added. A placement can therefore change between
 * frames without a new recording, and the Hud tests measure what that costs.
 */
#include "engine/render/canvas_renderer.h"

#include <gtest/gtest.h>

#include <deque>
#include <vector>

#include "engine/render/counting_gpu.h"
#include "engine/render/gradients.h"
#include "support/fixed_fonts.h"
#include "support/software_screen.h"
#include "support/test_folder.h"

namespace kv {
namespace {

const Rect SCREEN{{0, 0}, {1280, 720}};

// The renderer with items that stand where the test puts them.
struct Stage {
    explicit Stage(Gpu& card) : gpu(card) { gpu.begin_frame(); }

    template <class Draw>
    void add(Draw draw, const Placement& placement = {.clip = SCREEN}) {
        // Items and placements are matched by index, so both lists grow together. The drawing runs
        // at once inside record(), so it may capture the caller's locals by reference.
        items.emplace_back();
        placements.push_back(placement);
        record(items.size() - 1, draw);
    }
    template <class Draw>
    void record(std::size_t item, Draw draw) {
        draw(renderer.record(items[item]));
    }
    GpuCounts frame() {
        // The counts returned must belong to this frame alone, so begin_frame() comes before
        // anything is placed.
        gpu.begin_frame();
        renderer.begin(SCREEN.size, SCREEN.size);
        for (std::size_t i = 0; i < items.size(); ++i) renderer.place(items[i], placements[i]);
        renderer.end();
        return gpu.counts();
    }

    // The order of these members matters: textures, programs and renderer are built from members
    // declared above them, and are destroyed before those.
    Gpu& gpu;
    Clock clock;
    TestFolder folder;
    Files files{{folder.path, folder.path}};
    Workers workers{1};
    Textures textures{gpu, clock};
    Programs programs{gpu, files, workers};
    FixedFonts fonts;
    CanvasRenderer renderer{gpu, textures, programs, fonts};
    // A deque does not move its elements when it grows at the end, so the item pointers that
    // shown() gives can be compared with &items[i].
    std::deque<CanvasItem> items;
    std::vector<Placement> placements;
};

TexturePtr picture(int edge, Colour colour = WHITE) {
    return Texture::make(Image(edge, edge, colour));
}

struct Hud : testing::Test {
    Hud() {
        // Twenty items to a row and thirty rows fill the screen: item 45 stands at 45 % 20 * 64 =
        // 320, 45 / 20 * 24 = 48. A quarter of them have text, another quarter a picture in one of
        // three sizes.
        for (int i = 0; i < 600; ++i)
            stage.add(
                [&](Canvas& canvas) {
                    canvas.box({{0, 0}, {60, 20}},
                               {.fill = BLACK, .border = WHITE, .border_width = 1});
                    if (i % 4 == 0) canvas.text({2, 16}, "a text of 20 letters", {.outline = 1});
                    if (i % 4 == 1) canvas.texture(icons[i % icons.size()], {{0, 0}, {20, 20}});
                },
                {Transform2::moved({i % 20 * 64, i / 20 * 24}), WHITE, SCREEN});
        // The first frame pays for the uploads of the whole screen, so the tests see just what
        // their own change costs.
        stage.frame();
    }

    CountingGpu gpu;
    Stage stage{gpu};
    std::vector<TexturePtr> icons{picture(32), picture(48), picture(64)};
};

TEST_F(Hud, an_unchanged_frame_uploads_nothing_and_is_one_draw) {
    // Boxes, letters and pictures of three sizes have to share one draw here.
    const GpuCounts counts = stage.frame();
    EXPECT_EQ(counts.draws, 1);
    EXPECT_EQ(counts.uploads, 0);
}

TEST_F(Hud, moving_fading_and_clipping_upload_a_few_bytes_and_end_no_batch) {
    // A hundred items get their own place, tint and clip while the other 500 keep theirs. One draw
    // is still expected, so a clip must not end the batch. The changes go up together, and 8192
    // bytes leave about 81 for each changed item.
    for (int i = 0; i < 100; ++i) {
        stage.placements[i].transform.origin += Vec2(1, 2);
        stage.placements[i].tint = {1.35f, 1, 1, 0.5f};
        stage.placements[i].clip = {{0, 0}, {1280, 700}};
    }
    const GpuCounts counts = stage.frame();
    EXPECT_EQ(counts.draws, 1);
    EXPECT_EQ(counts.uploads, 1);
    EXPECT_LE(counts.uploaded_bytes, 8192);
}

TEST_F(Hud, a_new_text_is_one_small_upload) {
    // Item 200 had a box and a text before (200 % 4 == 0). The new text has the same 20 signs in
    // another order, so no letter is needed that the first frame did not have.
    stage.record(200, [](Canvas& canvas) {
        canvas.box({{0, 0}, {60, 20}}, {.fill = BLACK, .border = WHITE, .border_width = 1});
        canvas.text({2, 16}, "20 letters of a text", {.outline = 1});
    });
    const GpuCounts counts = stage.frame();
    EXPECT_EQ(counts.uploads, 1);
    EXPECT_LE(counts.uploaded_bytes, 16384);
}

TEST_F(Hud, what_is_shown_keeps_colours_above_one) {
    stage.placements[1].tint = {1.35f, 1, 1, 1};
    stage.frame();
    // Item 1 stands at x = 1 * 64 and has a box besides its picture, so an entry must match the
    // item and have a picture too.
    for (const auto& shown : stage.renderer.shown())
        if (shown.item == &stage.items[1] && shown.picture) {
            EXPECT_EQ(shown.area, (Rect{{64, 0}, {20, 20}}));
            EXPECT_NEAR(shown.colour.r, 1.35f, 0.001f);
            return;
        }
    FAIL() << "the picture is not shown";
}

TEST(CanvasItem, is_outdated_once_its_picture_arrives) {
    CountingGpu gpu;
    Stage stage(gpu);
    // Nothing has arrived for this texture yet. An item drawn with it is not outdated, it merely
    // shows nothing.
    const auto awaited = Texture::awaited();
    const auto draw = [&](Canvas& canvas) { canvas.texture(awaited, {{0, 0}, {20, 20}}); };
    stage.add(draw);
    stage.frame();
    EXPECT_FALSE(stage.items[0].outdated());
    EXPECT_TRUE(stage.renderer.shown().empty());

    // deliver() hands the image over and serve_queue() works it off. The item was recorded without
    // the picture, so it must be recorded again before a frame can show it.
    stage.textures.deliver(awaited, Image(8, 8));
    stage.textures.serve_queue();
    EXPECT_TRUE(stage.items[0].outdated());
    stage.record(0, draw);
    stage.frame();
    EXPECT_FALSE(stage.items[0].outdated());
    EXPECT_EQ(stage.renderer.shown().size(), 1u);
}

TEST(CanvasItem, lets_go_of_pictures_that_it_shows_no_more) {
    CountingGpu gpu;
    Stage stage(gpu);
    const auto shown = picture(300);
    stage.add([&](Canvas& canvas) { canvas.texture(shown, {{0, 0}, {20, 20}}); });
    stage.frame();
    // The drawing captured the pointer by reference and holds no share, so a count above 1 comes
    // from what was recorded.
    EXPECT_GT(shown.use_count(), 1);
    // The item is recorded twice with no frame between, then shown once; after that the test's own
    // pointer must be the last one.
    stage.record(0, [](Canvas& canvas) { canvas.rect({{0, 0}, {20, 20}}, WHITE); });
    stage.record(0, [](Canvas& canvas) { canvas.rect({{0, 0}, {20, 20}}, WHITE); });
    stage.frame();
    EXPECT_EQ(shown.use_count(), 1);
}

// --- pixels ---

struct CanvasPixels : testing::Test {
    // What a canvas over black shows at a place.
    template <class Draw>
    void draw(Draw draw, const Placement& placement = {.clip = SCREEN}) {
        // Each call adds one more item and draws the whole stage over fresh black, so a second
        // call in a test would show both drawings.
        stage.add(draw, placement);
        gpu.begin_pass(target, BLACK);
        stage.frame();
        pixels = gpu.read(target);
    }
    Colour at(int x, int y) const {
        // The rows read back start at the bottom, while y counts from the top: y = 0 is row 719,
        // which starts at byte 4 * 719 * 1280. Valid after draw(), for x below 1280 and y below
        // 720.
        const std::uint8_t* p = &pixels[4 * ((719 - y) * 1280 + x)];
        return Colour::of(Pixel{p[0], p[1], p[2], p[3]});
    }

    SoftwareScreen screen;
    Gpu& gpu = screen.gpu;
    Stage stage{gpu};
    // The target is made from this picture, so the picture is declared first. Its name hides the
    // function picture() inside the fixture, hence kv::picture in the tests.
    GpuTexture picture = gpu.make_texture({.size = {1280, 720}});
    GpuTarget target = gpu.make_target(&picture, nullptr);
    Bytes pixels;
};

constexpr Colour RED{1, 0, 0, 1}, GREEN{0, 1, 0, 1}, BLUE{0, 0, 1, 1};

TEST_F(CanvasPixels, shapes_are_where_they_belong) {
    draw([](Canvas& canvas) {
        canvas.rect({{10, 10}, {20, 20}}, RED);
        // The box covers x 50 to 89 and y 10 to 49. Its border is 4 wide on the left and 8 at the
        // bottom, so (52, 30) and (70, 45) are blue while (70, 11) at the top is green. The one
        // round corner is the upper right.
        canvas.box({{50, 10}, {40, 40}}, {.fill = GREEN,
                                          .border = BLUE,
                                          .border_width = {4, 0, 0, 8},
                                          .radius = {0, 20, 0, 0},
                                          .shadow = RED,
                                          .shadow_size = 6});
        canvas.disc({130, 30}, 20, GREEN);
        canvas.ring({180, 30}, 18, GREEN, 4);
        // The outline turns inwards at (230, 30), so (215, 45) in the notch must stay black.
        const Vec2 hook[]{{210, 10}, {250, 10}, {250, 50}, {230, 50}, {230, 30}, {210, 30}};
        canvas.polygon(hook, RED);
        canvas.line({300, 30}, {340, 30}, BLUE, 6);
    });
    // Edges are probed on both sides: a rectangle from 10 with size 20 has its last pixel at 29.
    // The line of width 6 around y = 30 covers 27 to 33, so 28 and 32 are blue and 36 is not.
    const struct {
        int x, y;
        Colour colour;
    } cases[]{
        {10, 10, RED},    {29, 29, RED},    {9, 10, BLACK},   {30, 29, BLACK},  {52, 30, BLUE},
        {70, 45, BLUE},   {70, 11, GREEN},  {60, 30, GREEN},  {130, 30, GREEN}, {130, 11, GREEN},
        {112, 12, BLACK}, {180, 30, BLACK}, {180, 12, GREEN}, {215, 20, RED},   {245, 45, RED},
        {215, 45, BLACK}, {320, 28, BLUE},  {320, 32, BLUE},  {320, 36, BLACK},
    };
    for (const auto& c : cases) EXPECT_EQ(at(c.x, c.y), c.colour) << c.x << ", " << c.y;
    EXPECT_GT(at(48, 30).r, 0.3f);  // shadow around the box
    EXPECT_GT(at(85, 14).r, 0.3f);  // and behind its round corner
}

TEST_F(CanvasPixels, items_are_moved_faded_and_clipped) {
    draw(
        [](Canvas& canvas) {
            canvas.rect({{0, 0}, {100, 100}}, WHITE);
        },
        {Transform2::around({0, 0}, {0.5f, 0.5f}, 0, {200, 100}),
         {1, 0, 0, 0.5f},
         {{210, 0}, {500, 120}}});
    // Half size at {200, 100} makes the square cover x 200 to 249 and y 100 to 149; the clip
    // leaves x from 210 and y up to 119. Red at half opacity over black gives 0.5.
    EXPECT_NEAR(at(220, 110).r, 0.5f, 0.01f);
    EXPECT_EQ(at(220, 110).g, 0);
    // The first point is cut off by the clip's left side, the second lies beyond the square, the
    // third below the clip.
    for (const auto& [x, y] : {std::pair{205, 110}, {255, 110}, {220, 125}})
        EXPECT_EQ(at(x, y), BLACK) << x << ", " << y;
}

TEST_F(CanvasPixels, more_pictures_than_a_draw_can_hold_keep_their_own_colours) {
    constexpr int COUNT = 20;
    std::vector<TexturePtr> pictures;
    for (int i = 0; i < COUNT; ++i) pictures.push_back(kv::picture(300, {i / 20.0f, 0, 1, 1}));
    draw([&](Canvas& canvas) {
        // The second row returns to the pictures of the first after all 20 were used, so a picture
        // that lost its slot on the way would show a wrong colour. Picture 5 has red 5 / 20 = 0.25
        // and is probed at x = 110.
        for (int i = 0; i < COUNT; ++i) canvas.texture(pictures[i], {{i * 20, 0}, {20, 20}});
        for (int i = 0; i < COUNT; ++i) canvas.texture(pictures[i], {{i * 20, 20}, {20, 20}});
    });
    for (int i = 0; i < COUNT; ++i) {
        EXPECT_NEAR(at(i * 20 + 10, 10).r, i / 20.0f, 0.01f);
        EXPECT_NEAR(at(i * 20 + 10, 30).r, i / 20.0f, 0.01f);
    }
}

TEST_F(CanvasPixels, a_premultiplied_picture_has_no_dark_edge) {
    auto half = gpu.make_texture({.size = {1, 1}});
    // The colour is already multiplied by alpha: 128 + 255 * (1 - 128 / 255) = 255, pure white.
    // Multiplied by alpha once more it would come to about 191, a grey edge.
    const Pixel half_white{128, 128, 128, 128};
    gpu.write(half, {0, 0}, {1, 1}, &half_white);
    const auto view = Texture::drawn(std::move(half), true);
    draw([&](Canvas& canvas) {
        canvas.rect({{0, 0}, {20, 20}}, WHITE);
        canvas.texture(view, {{0, 0}, {20, 20}});
    });
    EXPECT_EQ(at(10, 10), WHITE);
}

TEST_F(CanvasPixels, a_picture_drawn_on_the_card_stands_upright) {
    auto drawn = gpu.make_texture({.size = {1, 2}});
    // Rows are written from the lowest up, so red is the upper one. The points at 2 and 18 of 20
    // lie beyond the middles of the two rows, where filtering does not mix them.
    const Pixel lowest_first[]{GREEN.pixel(), RED.pixel()};
    gpu.write(drawn, {0, 0}, {1, 2}, lowest_first);
    const auto view = Texture::drawn(std::move(drawn), true);
    draw([&](Canvas& canvas) { canvas.texture(view, {{0, 0}, {20, 20}}); });
    EXPECT_EQ(at(10, 2), RED);
    EXPECT_EQ(at(10, 18), GREEN);
}

TEST_F(CanvasPixels, gradients_run_from_stop_to_stop) {
    const ColourStop stops[]{{0, RED}, {0.5f, GREEN}, {1, BLUE}};
    const auto across = linear_gradient({0, 0}, {1, 0}, stops);
    // Centre and radius are fractions of the picture. In the area from x = 100, the point (150,
    // 25) is 25 of 50 away from the middle, which is the green stop at 0.5; (101, 1) is outside
    // the circle and keeps the last colour.
    const auto round = radial_gradient({0.5f, 0.5f}, 0.5f, stops);
    draw([&](Canvas& canvas) {
        canvas.texture(across, {{0, 0}, {100, 100}});
        canvas.texture(round, {{100, 0}, {100, 100}});
    });
    const struct {
        int x, y;
        Colour colour;
    } cases[]{{0, 50, RED},   {50, 10, GREEN},  {99, 90, BLUE},
              {150, 50, RED}, {150, 25, GREEN}, {101, 1, BLUE}};
    // Red and green are compared; blue shows as the lack of both. The margin is for pixel centres
    // that lie a little beside a stop.
    for (const auto& c : cases)
        EXPECT_NEAR(std::abs(at(c.x, c.y).r - c.colour.r) + std::abs(at(c.x, c.y).g - c.colour.g),
                    0, 0.1f)
            << c.x << ", " << c.y;
}

TEST_F(CanvasPixels, light_is_added) {
    const auto spark = kv::picture(8, {0, 1, 0, 1});
    draw([&](Canvas& canvas) {
        canvas.rect({{0, 0}, {20, 20}}, RED);
        // Red plus green gives yellow; drawn as an ordinary opaque picture, the spark would leave
        // just green.
        canvas.light(spark, {{0, 0}, {20, 20}});
    });
    EXPECT_EQ(at(10, 10), (Colour{1, 1, 0, 1}));
}

}  // namespace
}  // namespace kv
