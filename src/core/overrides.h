#pragma once

#include <string>

// What a phone's system applies before the program starts the next time: "override.cfg" in the
// player's folder.
namespace kv {

class Files;

// Ways of drawing. Phones may offer two.
struct Renderers {
    static constexpr const char *GL = "gl_compatibility", *VULKAN = "mobile";
    std::string now = GL, next = GL;
    bool switchable = false;
};

std::string next_renderer(Files& files);
void set_next_renderer(Files& files, const std::string& name);

// Has an iPhone play the game's sound beside that of others, muted or not; false when it does.
bool mix_ios_sound(Files& files);

}  // namespace kv
