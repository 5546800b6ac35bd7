/*
 * Encodes tones as Ogg files and checks what decode() makes of them: rate, channels, length and
 * samples, and then how it deals with files that are cut or damaged. Such files have to give an
 * empty result and not a crash or endless sound.
 */
#include "engine/audio/sound.h"

#include <gtest/gtest.h>

#include "sampleworld/ogg_writer.h"
#include "support/tones.h"

namespace kv {
namespace {

TEST(Sound, a_file_is_decoded_at_its_own_rate) {
    const Pcm written = stereo(tone(440, 0.5, 22'050), tone(220, 0.5, 22'050));
    const auto read = decode(encode_ogg(written, 0.9f));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->rate, 22'050);
    EXPECT_EQ(read->channels, 2);
    ASSERT_EQ(read->samples.size(), written.samples.size());
    // The encoding loses a little, so the mean error is checked and not each sample.
    double error = 0;
    for (std::size_t i = 0; i < written.samples.size(); ++i)
        error += std::abs(read->samples[i] - written.samples[i]);
    EXPECT_LT(error / static_cast<double>(written.samples.size()), 0.01);
}

TEST(Sound, two_equal_sides_become_one) {
    const Pcm side = tone(440, 0.1);
    const auto folded = decode(encode_ogg(stereo(side, side)));
    ASSERT_TRUE(folded);
    EXPECT_EQ(folded->channels, 1);
    // Length is counted in frames, which stay the same when two channels become one.
    EXPECT_EQ(folded->frames(), side.frames());
}

TEST(Sound, a_broken_file_is_an_error) {
    const Bytes whole = encode_ogg(tone(440, 0.2));
    const std::string_view text = "OggS is not enough";
    const struct {
        const char* what;
        Bytes file;
    } cases[] = {
        {"empty", {}},
        {"text", {text.begin(), text.end()}},
        {"headers only", {whole.begin(), whole.begin() + 3000}},
        {"no beginning", {whole.begin() + 100, whole.end()}},
    };
    for (const auto& [what, file] : cases) {
        EXPECT_FALSE(decode(file)) << what;
        EXPECT_FALSE(Sound::from_ogg(file)) << what;
    }
}

TEST(Sound, damage_anywhere_in_a_file_does_no_harm) {
    const Bytes whole = encode_ogg(tone(440, 0.2));
    int survivors = 0;
    for (std::size_t at = 0; at < whole.size(); at += 37) {
        Bytes damaged = whole;
        for (std::size_t i = at; i < std::min(at + 5, whole.size()); ++i) damaged[i] ^= 0x5a;
        if (const auto pcm = decode(damaged)) {
            ++survivors;
            EXPECT_LE(pcm->frames(), 48'000);
        }
    }
    // Some damage may go unnoticed, but not all of it: at least one try has to be refused.
    // Whatever does get through may not claim more than 48,000 frames.
    EXPECT_LT(survivors, static_cast<int>(whole.size() / 37));
}

}  // namespace
}  // namespace kv
