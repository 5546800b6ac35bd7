#pragma once

namespace kv {

class Control;

// Windows and controls as the game dresses them, and the screens before it.
void show_skin(Control& page);
void show_lobby(Control& page);
void show_people(Control& page);  // as their names and words appear in the world

}  // namespace kv
