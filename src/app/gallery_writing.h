#pragma once

namespace kv {

class Control;

// What the player writes and reads, and what opens above everything.
void show_writing(Control& page);

}  // namespace kv
