#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/deployment.h"
#include "engine/base/clock.h"
#include "engine/net/resolver.h"
#include "engine/net/websocket.h"
#include "net/peer.h"

namespace kv {

// The way to the login and game servers: a secure WebSocket to a gateway that forwards the binary
// messages. Belongs to a connection's network thread.
class KvTunnel : public Peer {
public:
    KvTunnel(const Clock& clock, Resolver& resolver, const GatewaySettings& settings)
        : clock_(clock), resolver_(resolver), settings_(settings) {}

    // Any host but the backup gateways leads to the primary one.
    bool open(const std::string& host, std::string_view route) override;
    Status poll() override;
    void receive(Bytes& to) override;
    std::optional<std::size_t> send(ByteView bytes) override;
    void close() override;
    EndReason detail() const override { return detail_; }

    static const EndReason WRONG_TIME;  // of this device

    static constexpr int HEARTBEAT_MS = 20'000;            // without sending anything
    static constexpr std::size_t FRAME_CHUNK = 32 << 10;   // most bytes of a message sent
    static constexpr std::size_t MAX_RX_BYTES = 16 << 20;  // received and not taken
    static constexpr int MESSAGES_A_POLL = 256;

private:
    Status fail(EndReason reason);
    EndReason reason_of_end() const;
    void keep_alive();

    const Clock& clock_;
    Resolver& resolver_;
    const GatewaySettings& settings_;
    std::optional<WebSocket> socket_;
    Status status_ = Status::none;
    std::int64_t sent_at_ = 0;  // ms
    Bytes received_;
    EndReason detail_;
};

}  // namespace kv
