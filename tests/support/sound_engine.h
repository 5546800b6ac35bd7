/*
 * Puts tones, bytes or texts below one folder of the user's files; all of them end in the same
 * `write`, which fails the test when a file cannot be stored.
 */
#pragma once

#include "sampleworld/ogg_writer.h"
#include "support/test_engine.h"
#include "support/tones.h"
#include "support/wait_until.h"

namespace kv {

// An engine with an audio folder that the test fills.
struct SoundEngine : TestEngine {
    const std::string folder = "user:/audio/";

    void write(const std::string& path, double hertz = 440, double seconds = 0.1) {
        write(path, encode_ogg(tone(hertz, seconds, 8000)));
    }
    void write(const std::string& path, ByteView contents) {
        const std::string full = folder + path;
        // For "a/b.ogg" this makes "user:/audio/a".
        files.make_folders(full.substr(0, full.rfind('/')));
        EXPECT_TRUE(files.write_whole(full, contents));
    }
    void write_text(const std::string& path, std::string_view text) {
        write(path, Bytes(text.begin(), text.end()));
    }
};

}  // namespace kv
