#pragma once

namespace kv {

class Control;

// People of the sample world: dressed, armed, enchanted, on horseback, and what has hold of them.
void show_figures(Control& page);

}  // namespace kv
