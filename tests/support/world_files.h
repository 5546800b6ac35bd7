#pragma once

#include "engine/files/files.h"

namespace kv {

// Puts small files of a test's own into `world:/`, in place of those of the sample world.
class WorldFiles {
public:
    explicit WorldFiles(Files& files) : files_(files) {
        files.make_folders("user:/world");
        files.mount("user:/world", Files::Mounting::replace);
    }
    void write(const std::string& path, std::string_view text) {
        const std::string whole = "user:/world/" + path;
        files_.make_folders(whole.substr(0, whole.rfind('/')));
        files_.write_whole(whole, bytes_of(text));
    }

private:
    Files& files_;
};

}  // namespace kv
