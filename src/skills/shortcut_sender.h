#pragma once

#include <cstdint>
#include <deque>
#include <map>

#include "net/packet.h"

namespace kv {

class Clock;
class Net;

// Tells the server how the player arranges his shortcuts: in order, and no faster than it listens.
class ShortcutSender {
public:
    ShortcutSender(const Clock& clock, const Net& net) : clock_(clock), net_(net) {}

    void send(Packet packet);
    void go_on();  // every frame
    bool done() const { return waiting_.empty(); }
    bool has_yet_to(const Packet& packet) const;  // send it

private:
    const Clock& clock_;
    const Net& net_;
    std::deque<Packet> waiting_;
    std::map<std::uint8_t, std::deque<std::int64_t>> sent_ms_;  // lately, by opcode
};

}  // namespace kv
