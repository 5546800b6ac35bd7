#pragma once

#include <string>
#include <string_view>

namespace kv {

class Net;

// The program may have to start again in the middle of a game: what the next run needs to go on
// there. It holds the password, so it is for nobody else to read. "" when nobody plays.
std::string session_of(const Net& net);
void take_over(Net& net, std::string_view session);

// Reconnects as after a lost connection. False: no session was taken over, or it has gone on.
bool go_on(Net& net);

}  // namespace kv
