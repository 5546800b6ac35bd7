#pragma once

#include <memory>
#include <string>

#include "net/packet.h"
#include "net/server_connection.h"

namespace kv {

class I18n;

// Starts the network halves of connections.
class Dialler {
public:
    virtual ~Dialler() = default;
    virtual std::shared_ptr<Wire> dial(Wire::Settings settings, const std::string& host) = 0;
};

// What the clients of the login server and of the game server have in common: a connection, which
// may be replaced, and words for the player and for the device report.
class ServerClient : public Node {
public:
    // In the player's language. After `failed` nothing more is told.
    Signal<const std::string&> status;
    Signal<const std::string&> failed;

    ServerConnection& connection() const { return *connection_; }
    const std::string& host() const { return host_; }

    virtual void stop() = 0;  // at once; nothing more is told

    void update(double) override;
    void exit() override { stop(); }

protected:
    // The title stands before every note.
    ServerClient(Tree& tree, Dialler& dialler, std::string title);

    void connect(const std::string& route, const std::string& host,
                 std::shared_ptr<ReceivePolicy> policy = std::make_shared<ReceivePolicy>());
    virtual void connected() = 0;
    virtual void received(ByteView packet) = 0;
    virtual void disconnected(const EndReason& reason) = 0;
    virtual void check_time() = 0;  // every frame until the session ends

    void transmit(const Packet& packet) const { connection_->wire().send(packet.data); }

    void tell(const std::string& progress) const;  // translates
    void note(const std::string& step) const;

    // The session is over. The first reason is the player's, translated; the other the log's.
    void fail(const std::string& reason);
    void end(const std::string& reason, const std::string& close_reason);

    std::string translated(const EndReason& reason) const;  // for the player

    const Clock& clock_;
    const I18n& i18n_;
    const Note device_note_;
    bool finished_ = false;

private:
    Dialler& dialler_;
    const std::string title_;
    const std::int64_t started_ms_;
    std::string host_;
    ServerConnection* connection_ = nullptr;
};

}  // namespace kv
