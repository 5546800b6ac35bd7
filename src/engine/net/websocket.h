#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/base/clock.h"
#include "engine/net/resolver.h"

namespace kv {

// A secure WebSocket to a server whose certificate and name are checked. Connects from its creation
// on, and ends at once, without a closing handshake, when it is destroyed. The thread that owns it
// keeps it going by `poll`. No call waits, but creation may read the system's certificates for
// 0.1 s: not on the main thread.
class WebSocket {
public:
    struct Options {
        std::string host;
        std::string path;
        int port = 443;
        std::vector<std::pair<std::string, std::string>> headers;  // of the upgrade request
        std::string trust_anchor;  // PEM, accepted besides those of the system
    };
    struct Message {
        Bytes data;
        bool text;
    };
    enum class State { connecting, open, closing, closed };
    // What ended the connection; `closed`: either side, or a broken line.
    enum class End {
        none,
        not_started,
        not_opened,
        wrong_time,  // the certificate is not valid now, or this device doesn't know what time it
                     // is
        timed_out,
        send_failed,
        receive_failed,
        closed
    };
    enum class Sent { ok, busy, too_big, closed };

    WebSocket(const Clock& clock, Resolver& resolver, Options options);
    ~WebSocket();

    void poll();

    State state() const;
    End end() const;
    const std::string& error() const;  // the library's words for it; names no host
    int close_code() const;            // 1006 when the peer gave none

    // One message at a time: busy while the one before is leaving.
    Sent send(ByteView data, bool text = false);
    // The next message; what arrived before the end can still be taken after it.
    std::optional<Message> receive();

    void close(int code = 1000);  // with a closing handshake

    static constexpr int LIMIT_MS = 20'000;               // from the look-up to the open WebSocket
    static constexpr std::size_t MOST_SENT = 1 << 20;     // bytes of a message
    static constexpr std::size_t MOST_WAITING = 4 << 20;  // bytes received; reading pauses then

private:
    struct Link;
    std::unique_ptr<Link> link_;
};

}  // namespace kv
