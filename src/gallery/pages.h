#pragma once

namespace kv {

class Control;

// Pages of the gallery that fill a file of their own.
void show_writing(Control& page);  // what the player writes and reads, and what opens above it
void show_skin(Control& page);     // windows and controls as the game dresses them
void show_lobby(Control& page);    // and as the screens before it do
void show_people(Control& page);   // as their names and words appear in the world
void show_talk(Control& page);     // pages of the server: people who talk
void show_board(Control& page);    // and its board
void show_peoples(Control& page);  // their men and women, near and whole
void show_figures(Control& page);  // people of the sample world, armed, enchanted, on horseback
void show_world(Control& page);    // a flight over it; its test hooks count here, too

}  // namespace kv
