#pragma once

namespace kv {

class Control;

// For what appears by itself, perhaps under a tapping finger: whatever the player taps within 0.3 s
// was meant for what lay there before. Questions and windows that no press has opened call it
// themselves.
void ignore_first_taps(Control& appeared);

// The same for what a question has covered that closes now: two taps on "Да" answer only one.
void ignore_first_taps_below(Control& question);

}  // namespace kv
