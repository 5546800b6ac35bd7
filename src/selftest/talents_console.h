/*
 * Declares commands that work a talents window from text; all take the same two parameters, which
 * is why tell_talents has a string it ignores.
 */
#pragma once

#include <string>

namespace kv {

class TalentsWindow;

// The talents by their block and place: "2:7".
void raise_talent(TalentsWindow& window, const std::string& cell);
void lower_talent(TalentsWindow& window, const std::string& cell);
void choose_talent(TalentsWindow& window, const std::string& cell);
void touch_talent(TalentsWindow& window, const std::string& cell);
void hold_talent(TalentsWindow& window, const std::string& cell);

void tell_talents(TalentsWindow& window, const std::string&);

}  // namespace kv
