/*
 * Walks through the sources and fails for each quoted include that leads to a higher folder or to
 * another feature of the same level. place_of() turns a path into its position in ORDER, and the
 * test compares the position of each file with those of its includes.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <string>
#include <vector>

#include "support/test_folder.h"

namespace {

namespace fs = std::filesystem;

// Lowest first: a file may include its own folder and those above it in this list. Folders on one
// line are features, which never include each other.
const std::vector<std::vector<std::string>> ORDER{
    {"engine/base"},
    {"engine/files"},
    {"engine/platform"},
    {"engine/net"},
    {"engine/audio"},
    {"engine/render"},
    {"engine/scene"},
    {"engine/ui"},
    {"engine"},
    {"core"},
    {"faces"},
    {"net"},
    {"kit"},
    {"boot"},
    {"scenery"},
    {"figures"},
    {"world"},
    {"login", "lobby", "effects", "sound", "hud", "pages", "skills", "items", "social", "trade",
     "auction", "activities"},
    {"selftest"},
    {"app"},
};

// Level -1 with an empty folder means that no entry of ORDER fits.
struct Place {
    int level = -1;
    std::string folder;
};

// The longest folder wins: "engine/ui/label.h" fits both "engine" and "engine/ui" and belongs to
// the latter. The slash keeps "net" from fitting "network/x.h".
Place place_of(const std::string& path) {
    Place found;
    for (int level = 0; level < static_cast<int>(ORDER.size()); ++level)
        for (const auto& folder : ORDER[level])
            if (path.starts_with(folder + "/") && folder.size() > found.folder.size())
                found = {level, folder};
    return found;
}

TEST(Folders, include_only_themselves_and_those_below) {
    const fs::path source = kv::source_folder() / "src";
    const std::regex include("^#include \"([^\"]+)\"");
    int files = 0;
    for (const auto& entry : fs::recursive_directory_iterator(source)) {
        if (!entry.is_regular_file()) continue;
        const auto path = fs::relative(entry.path(), source).string();
        const Place own = place_of(path);
        EXPECT_GE(own.level, 0) << path << " lies in a folder that the order does not know";
        ++files;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) {
            std::smatch match;
            if (!std::regex_search(line, match, include)) continue;
            const Place other = place_of(match[1]);
            // "hud" and "items" share a level, so neither may include the other. An unknown folder
            // has level -1 and is refused too, although -1 is the lower number.
            EXPECT_TRUE(other.folder == own.folder || (other.level >= 0 && other.level < own.level))
                << path << " may not include " << match[1];
        }
    }
    // A walk that found no files would otherwise pass.
    EXPECT_GT(files, 0);
}

}  // namespace
