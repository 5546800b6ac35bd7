#pragma once

namespace kv {

class Scenes;
class Tree;

// Every screen of the program, by its name in `scene::`.
void add_scenes(Scenes& scenes, Tree& tree);

}  // namespace kv
