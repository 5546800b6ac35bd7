#pragma once

namespace kv {

class Control;

// A flight over the sample world. The test hooks of quality, time and weather count here too.
void show_world(Control& page);

}  // namespace kv
