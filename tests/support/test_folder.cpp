/*
 * Makes a folder with a unique name, in shared memory if `/dev/shm` exists and else where the
 * system keeps temporary files, and deletes it with its owner.
 */
#include "support/test_folder.h"

#include <stdlib.h>

#include <string>

namespace kv {
namespace {

namespace fs = std::filesystem;

fs::path make_unique_folder() {
    const fs::path memory = "/dev/shm";
    std::string name = (fs::exists(memory) ? memory : fs::temp_directory_path()) / "korvane-XXXXXX";
    return ::mkdtemp(name.data());
}

}  // namespace

fs::path source_folder() { return SOURCE_DIR; }

TestFolder::TestFolder() : path(make_unique_folder()) {}

TestFolder::~TestFolder() { fs::remove_all(path); }

}  // namespace kv
