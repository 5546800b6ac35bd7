#include "app/app.h"

#include <SDL_filesystem.h>
#include <SDL_stdinc.h>

#include <string>

namespace kv {
namespace {

namespace fs = std::filesystem;

fs::path take(char* path) {
    const std::string text = path ? path : "";
    SDL_free(path);
    return text;
}

// Beside the program, or above it where it was built.
fs::path package_folder() {
    fs::path folder = take(SDL_GetBasePath());
    while (!fs::exists(folder / "content") && folder.has_relative_path())
        folder = folder.parent_path();
    return folder / "content";
}

}  // namespace

App::App() : engine_({.user = take(SDL_GetPrefPath("", "korvane")), .app = package_folder()}) {}

}  // namespace kv
