#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/clock.h"
#include "net/packet.h"
#include "realm/ciphers.h"
#include "realm/websocket_server.h"

namespace kv::realm {

// What goes wrong on the way to the clients, on request.
struct Fault {
    enum Kind {
        NONE,
        SILENCE,       // packets are lost
        DROP,          // the line breaks
        TRUNCATED,     // only the first half of each packet comes
        WRONG_LENGTH,  // frames say that they have `amount` bytes
        PIECES,        // messages of `amount` bytes, wherever packets end
        TOGETHER,      // many packets in one message
        DELAY,         // of `amount` milliseconds
        SLOW           // `amount` bytes a second
    };
    Kind kind = NONE;
    int amount = 0;
    int after = 0;      // so many packets still come through unharmed
    std::string where;  // a part of "127.0.0.1/login", for example; empty: everywhere

    int harmed = 0;  // packets so far
};

// The way to one client: frames and enciphers packets. `place` is the gateway and its path.
class Line {
public:
    Line(Client client, std::string place, const Clock& clock, Fault& fault)
        : client_(std::move(client)), place_(std::move(place)), clock_(clock), fault_(fault) {}
    Line(Line&&) = default;
    virtual ~Line() = default;

    std::unique_ptr<Cipher> cipher;  // none: packets travel as they are

    virtual void send(const Packet& packet);       // a test may listen without a client
    std::vector<Bytes> receive(ByteView message);  // the packets that are complete now
    void close();                                  // after what was sent before
    void drop() const { client_.drop(); }          // nobody is there any more
    void tick();                                   // sends what a fault has held back

private:
    Fault::Kind trouble() const;
    Fault::Kind next_trouble();
    void transmit(std::size_t bytes);

    const Client client_;
    const std::string place_;
    const Clock& clock_;
    Fault& fault_;
    Bytes out_, in_;
    std::int64_t held_since_ms_ = 0;
};

}  // namespace kv::realm
