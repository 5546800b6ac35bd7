#pragma once

#include <list>
#include <memory>
#include <string>

#include "engine/base/node.h"
#include "engine/base/workers.h"
#include "net/wire.h"

namespace kv {

// The main thread's half of a connection: hands out what the wire has received, a little each
// frame. Used once; whoever wants another try makes a new one.
class ServerConnection : public Node {
public:
    explicit ServerConnection(std::shared_ptr<Wire> wire) : wire_(std::move(wire)) {}
    ~ServerConnection() override;

    Wire& wire() { return *wire_; }
    bool is_open() const { return !finished_; }

    // Every frame. Whatever came before a failure is still delivered before the failure is told.
    void poll();

    // At once: nothing more is delivered, but what was sent still goes out.
    void close(const EndReason& reason);

    Signal<> connected;
    Signal<const EndReason&> disconnected;  // once
    Signal<ByteView> body_received;         // a packet with its opcode, gone after the call

private:
    void finish(const EndReason& reason);

    const std::shared_ptr<Wire> wire_;
    bool announced_ = false, finished_ = false;
};

// How long a frame may go on delivering after a packet of this age, by the length of the last
// frame.
std::int64_t delivery_budget_us(std::int64_t age_ms, std::int64_t frame_us);

// The threads of connections. Each ends on its own, soon after its connection was closed.
class NetworkThreads {
public:
    ~NetworkThreads();

    void run(const std::shared_ptr<Wire>& wire, const std::string& host);

private:
    struct Running {
        Thread thread;
        std::weak_ptr<Wire> wire;  // held by the thread as long as it runs
    };
    std::list<Running> running_;
};

}  // namespace kv
