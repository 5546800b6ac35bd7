#pragma once

#include <atomic>

#include "net/ping_meter.h"
#include "net/wire.h"

namespace kv {

// How the game client receives: answers the server's pings and measures its own on the network
// thread, and keeps a crowded session fluid. Until `started` it lets everything through.
class GamePolicy : public ReceivePolicy {
public:
    GamePolicy(const Clock& clock, Note note) : clock_(clock), note_(std::move(note)) {}

    // Written by the main thread; an old value only changes the way of a single packet.
    std::atomic<bool> started = false;  // the cipher is in use
    std::atomic<bool> in_world = false, in_background = false;
    std::atomic<std::uint32_t> player_obj_id = 0;

    // Written by the network thread.
    std::atomic<int> pings_in_background = 0;         // answered
    std::atomic<const char*> server_close = nullptr;  // why the server is about to close

    PingMeter pings;

    bool filter(ByteView packet, Wire& wire) override;
    bool drop(ByteView packet) override;
    Place place(ByteView packet) override;

private:
    void expect_close(const char* name, const char* reason);

    const Clock& clock_;
    const Note note_;
};

}  // namespace kv
