#pragma once

namespace kv {

class Scenes;

// Every screen of the program, by its name in `scene::`.
void add_scenes(Scenes& scenes);

}  // namespace kv
