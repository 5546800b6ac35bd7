#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/base/bytes.h"
#include "net/end_reason.h"

namespace kv {

// A stream of bytes to and from a server. No call waits; one thread at a time.
class Peer {
public:
    enum class Status { none, connecting, connected, error };

    virtual ~Peer() = default;

    // Starts connecting; the route is "login" or "game". False: refused, `detail` says why.
    virtual bool open(const std::string& host, std::string_view route) = 0;

    // Keeps the stream going and says how it stands. A stream that the server has closed stays
    // connected until everything received has been taken.
    virtual Status poll() = 0;

    // Appends all that has arrived.
    virtual void receive(Bytes& to) = 0;

    // How many bytes were taken from the front: the caller offers the rest again. None: broken.
    virtual std::optional<std::size_t> send(ByteView bytes) = 0;

    // At once, whatever waits in either direction.
    virtual void close() = 0;

    // Why the last call failed or the stream ended; may be empty.
    virtual EndReason detail() const = 0;
};

}  // namespace kv
