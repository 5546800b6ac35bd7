#pragma once

namespace kv {

class Control;

// Windows and controls as the game dresses them, and the screens before it.
void show_skin(Control& page);
void show_lobby(Control& page);

}  // namespace kv
