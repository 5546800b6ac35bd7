/*
 * Checks that FontSet measures, places and fits text consistently, using the fonts in the source
 * folder. letters() places a text at the origin and drawn() joins the areas of its letters, so the
 * ends of that area can be compared with the measured width. Random words supply many pairs of
 * letters, and the tests of placing run at several pixel scales.
 */
#include "engine/render/font_set.h"

#include <gtest/gtest.h>

#include <glm/geometric.hpp>
#include <random>

#include "engine/base/text.h"
#include "support/test_folder.h"

namespace kv {
namespace {

constexpr Face FACES[]{Face::regular, Face::bold, Face::title};
constexpr float SCALES[]{0.9f, 1, 1.25f};

struct FontSetTest : testing::Test {
    FontSet fonts{source_folder() / "content/fonts"};
    // Not seeded, so it starts from the same state in each test and a failure can be repeated.
    std::mt19937 random;

    // One to 20 letters. Cyrillic ones take more than one byte, so lengths in bytes and in letters
    // differ.
    std::string word() {
        constexpr std::u32string_view LETTERS = U"абвгдежзийклмнопрстуфхцчшщъыьэюяАВТУЛfiloVWT,.1";
        std::string word;
        for (auto length = 1 + random() % 20; length > 0; --length)
            text::append(word, LETTERS[random() % LETTERS.size()]);
        return word;
    }
    std::vector<Glyph> letters(std::string_view text, float size, Face face, float outline = 0) {
        std::vector<Glyph> placed;
        fonts.place({0, 0}, text, size, face, outline, placed);
        return placed;
    }
    // The text must place at least one letter, since front() needs it. Starting from the first
    // area keeps the origin itself out of the union.
    Rect drawn(std::string_view text, float size, Face face, float outline = 0) {
        const auto placed = letters(text, size, face, outline);
        Rect area = placed.front().area;
        for (const Glyph& letter : placed) area = area.united(letter.area);
        return area;
    }
};

TEST_F(FontSetTest, has_every_sign_that_the_interface_and_players_use) {
    std::u32string signs =
        U"✕×✓−–—·•…«»“”„‹›÷●○◐◎◆◇◈▣▦▲▼◀▶▸▾"
        U"←↑→↓⇅↦↯☰⋯⚔✦✸★☆☠♪✉ёЁ№€₽ßœ";
    // This range is the 64 letters from А to я; Ё and ё lie outside it and are therefore in the
    // list above.
    for (char32_t c = U'А'; c <= U'я'; ++c) signs += c;
    Shaper shaper(source_folder() / "content/fonts");
    for (const Face face : FACES)
        for (const char32_t sign : signs) {
            std::string text;
            text::append(text, sign);
            // Glyph 0 is what a font gives for a sign that it lacks. The count is asserted first
            // because letters[0] is read next.
            const ShapedWord& word = shaper.shape(text, face);
            ASSERT_EQ(word.letters.size(), 1u) << text;
            EXPECT_NE(word.letters[0].glyph, 0) << text;
        }
}

TEST_F(FontSetTest, drawn_words_are_as_wide_as_measured_ones) {
    for (const float scale : SCALES) {
        fonts.set_pixel_scale(scale);
        for (int i = 0; i < 200; ++i) {
            const std::string text = word() + " " + word();
            const float size = 12 + random() % 15;
            const Face face = FACES[i % 3];
            const float side = size * 0.1f;  // what a letter leaves free or hangs over
            // Besides the side, one pixel of the screen is allowed for rounding: at scale 1.25
            // that is 0.8 units, at 0.9 about 1.11.
            EXPECT_NEAR(drawn(text, size, face).end().x, fonts.width(text, size, face),
                        side + 1 / scale)
                << text << " " << size;
        }
    }
}

TEST_F(FontSetTest, letters_lie_on_whole_pixels_in_their_real_size) {
    for (const float scale : SCALES) {
        fonts.set_pixel_scale(scale);
        for (const Glyph& letter : letters("Съешь ещё этих булок", 16, Face::regular)) {
            // Areas are in units of the layout, pictures in pixels: at scale 1.25 a letter at 8
            // units starts on pixel 10. Equal sizes mean that the picture is shown without
            // stretching.
            const Vec2 start = letter.area.at * scale, size = letter.area.size * scale;
            EXPECT_LT(glm::distance(start, glm::round(start)), 0.001f);
            EXPECT_LT(glm::distance(size, letter.picture->size()), 0.001f);
        }
    }
}

TEST_F(FontSetTest, half_of_an_outline_lies_outside) {
    // An outline of 8 moves each edge out by 4; the left and the lower edge are checked.
    const Rect plain = drawn("Щит", 30, Face::bold), outlined = drawn("Щит", 30, Face::bold, 8);
    EXPECT_NEAR(outlined.at.x, plain.at.x - 4, 1);
    EXPECT_NEAR(outlined.end().y, plain.end().y + 4, 1);
}

TEST_F(FontSetTest, as_many_letters_fit_as_have_room) {
    for (int i = 0; i < 300; ++i) {
        const std::string text = word() + word() + word() + word() + " " + word();
        const float room = random() % 300;
        const std::size_t fits = fonts.fit(text, 16, room);
        // fit() counts bytes, so its result must not fall inside a letter of several bytes. At the
        // end of the text there is no next byte to look at.
        ASSERT_FALSE(fits < text.size() && text::continues(text[fits])) << text;
        EXPECT_LE(fonts.width(text.substr(0, fits), 16), room + 0.01f) << text;
        if (fits < text.size()) {
            // With a little more of the text it must be too wide, so fit() cannot pass by stopping
            // early.
            const std::string more = text.substr(0, fits) + text::part(text.substr(fits), 0, 2);
            EXPECT_GT(fonts.width(more, 16), room) << text;
        }
        // Room that is exactly the measured width is enough.
        EXPECT_EQ(fonts.fit(text, 16, fonts.width(text, 16)), text.size()) << text;
    }
}

}  // namespace
}  // namespace kv
