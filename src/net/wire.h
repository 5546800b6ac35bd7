#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "engine/base/clock.h"
#include "net/crypto/link.h"
#include "net/packet_queue.h"
#include "net/peer.h"

namespace kv {

class Wire;
using Note = std::function<void(const std::string&)>;  // a line for the device report; any thread

// What the owner of a connection wants done with packets before the main thread sees them. Called
// on the network thread, also for a moment after the connection has been closed.
class ReceivePolicy {
public:
    virtual ~ReceivePolicy() = default;

    virtual bool filter(ByteView packet, Wire& wire) { return false; }  // true: that was all
    // Whether nobody misses the packet; asked while the game is behind or in the background.
    virtual bool drop(ByteView packet) { return false; }
    virtual Place place(ByteView packet) { return {}; }
};

// The network thread's half of a connection: it alone talks to the peer. Packets are framed by
// their length, a 16-bit number that counts itself.
class Wire {
public:
    struct Settings {
        std::string tag = "net";  // names the connection in notes, and is the route of its stream
        int connect_timeout_ms = 22000;
        std::shared_ptr<ReceivePolicy> policy = std::make_shared<ReceivePolicy>();
        Note note = [](const std::string&) {};
    };
    Wire(Settings settings, std::unique_ptr<Peer> peer, const Clock& clock);

    // --- any thread ---

    const std::string& tag() const { return settings_.tag; }
    void send(ByteView packet);
    void set_link(std::unique_ptr<Link> link);  // once, while nothing is on its way from the server
    void expect_reply(int ms);                  // the first deadline stays until something comes
    void cancel_reply();
    void set_background(bool on);
    void stop(int flush_ms, const EndReason& reason = {});  // sends what waits, then ends
    std::nullopt_t fail(const EndReason& reason);           // over at once

    struct State {
        bool up = false, over = false;
        EndReason reason;            // the first that there was
        std::int64_t passed_ms = 0;  // when its thread last looked after it
    };
    static constexpr int BACKLOG_LIMIT_MB = 96;  // of packets that nobody takes
    static constexpr const char* BACKLOG_REASON =
        "игра слишком долго была свёрнута (накоплено %d МБ)";
    State state() const;

    PacketQueue queue;
    std::atomic<int> dropped_late = 0;

    // --- network thread ---

    void run(const std::string& host);
    bool open(const std::string& host);
    std::optional<int> pass();  // one turn; the pause before the next in ms, none: it is over

private:
    struct Orders {  // what other threads want, as one pass sees it
        bool stop, background;
        int flush_ms;
        std::int64_t reply_until_ms;
        Link* link;
    };
    Orders take_orders(bool connected);
    bool cut_frames(const Orders& orders);
    bool take_packet(std::span<std::uint8_t> packet, const Orders& orders);

    std::nullopt_t fail_in_peer(const EndReason& reason);  // used when the peer gives none
    void note(const std::string& event) const;

    const Settings settings_;
    const std::unique_ptr<Peer> peer_;
    const Clock& clock_;

    mutable std::mutex mutex_;  // guards these
    std::unique_ptr<Link> link_;
    Bytes output_;
    State state_;
    bool stop_ = false, background_ = false;
    int flush_ms_ = 0;
    std::int64_t reply_until_ms_ = 0;

    // Network thread only.
    std::int64_t started_ms_ = 0, now_ms_ = 0;
    Bytes sending_, received_;
    std::size_t sent_ = 0;  // of `sending_`
    int flushed_ms_ = 0;    // since it was stopped
    std::int64_t received_bytes_ = 0;
};

}  // namespace kv
