#pragma once

#include <functional>
#include <optional>

#include "engine/base/signal.h"
#include "net/channel/channel_keys.h"
#include "net/channel/identity.h"
#include "net/packet.h"

namespace kv {

// The client's side of an encrypted channel that the server may open inside the game connection.
// After the hellos, and on phones the device's identity, the client grants nothing: whatever the
// server asks for ends the channel.
class SecurityChannel {
public:
    using Send = std::function<void(ByteView packet)>;

    SecurityChannel(const ChannelSecrets& secrets, KeyStore* store, Send send)
        : secrets_(secrets), store_(store), send_(std::move(send)) {}

    bool handle(ByteView packet);  // whether it belonged to the channel
    void reset();                  // for a new connection

    Signal<const std::string&> status;
    Signal<const std::string&> failed;  // once; until the reset nothing is answered any more

private:
    void greet(ByteView message);
    void introduce_device(const Identity& identity);
    void open_envelope(std::uint16_t kind, ByteView message);
    void send(const Packet& message) const;
    void fail(const std::string& reason);

    const ChannelSecrets& secrets_;
    KeyStore* const store_;
    const Send send_;
    Result<Identity> identity_ = Failure{};  // each hello looks for it until it is there
    ChannelHello hello_;
    std::optional<ChannelKeys> keys_;  // while the channel stands
    bool has_failed_ = false;
};

}  // namespace kv
