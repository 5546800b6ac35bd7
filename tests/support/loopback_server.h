#pragma once

#include <atomic>
#include <functional>
#include <future>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/net/resolver.h"
#include "realm/websocket_server.h"

namespace kv {

// Asks again and again until it is so, for ten seconds at most.
bool eventually(const std::function<bool()>& test);

// The other side of connections in tests. Lets every WebSocket in unless told otherwise, and keeps
// what it receives.
class LoopbackServer {
public:
    using Answer = std::function<std::string(const realm::Request&)>;

    explicit LoopbackServer(const std::string& host = "gate.test", Answer answer = {});

    int port() const { return server_.port(); }
    const std::string& trust_anchor() const { return certificate_.certificate; }

    std::atomic<bool> refusing = false;

    std::vector<realm::Request> requests() const;
    std::vector<std::string> received() const;  // text messages begin with "text:"

    // To the client that came last.
    void send(const std::string& message, bool text = false) const;
    void close(int code) const;
    void drop() const;

private:
    realm::WebSocketServer::Receiver admit(const realm::Request& request, realm::Client client);
    realm::Client last_client() const;

    mutable std::mutex mutex_;
    std::vector<realm::Request> requests_;
    std::vector<std::string> received_;
    std::optional<realm::Client> client_;
    const realm::Certificate certificate_;
    realm::WebSocketServer server_;
};

// For a resolver that finds every host on this machine.
inline std::vector<std::string> loopback_address(const std::string&) { return {"127.0.0.1"}; }

// Finds nothing as long as it lives.
class HangingResolver {
    std::promise<void> end_;

public:
    explicit HangingResolver(const Clock& clock)
        : resolver(clock, [end = end_.get_future().share()](const std::string&) {
              end.wait();
              return std::vector<std::string>();
          }) {}
    ~HangingResolver() { end_.set_value(); }

    Resolver resolver;
};

}  // namespace kv
