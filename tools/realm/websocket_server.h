#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>

#include "engine/base/bytes.h"
#include "realm/certificate.h"

namespace kv::realm {

struct Request {
    std::string method, path;
    std::map<std::string, std::string> headers;  // names in lower case
    std::string body;
};

// The way back to one client of the server; copies name the same one. What is sent to a client that
// has left is lost. Any thread.
class Client {
public:
    Client() = default;  // nobody
    void send(Bytes message, bool text = false) const;
    void close(int code = 1000) const;  // after what was sent before
    void drop() const;                  // at once, without a word

private:
    friend class WebSocketServer;
    struct State;
    explicit Client(std::weak_ptr<State> state) : state_(std::move(state)) {}

    template <class Task>
    void post(Task task) const;

    std::weak_ptr<State> state_;
};

// Serves secure WebSockets, and plain requests, on the loopback interface from a thread of its own,
// which also calls the functions of its `Service`.
class WebSocketServer {
public:
    // Receives the messages of one client; destroyed when the client has left.
    using Receiver = std::function<void(Bytes message, bool text)>;

    struct Service {
        // Lets a client in; without a receiver it is refused.
        std::function<Receiver(const Request&, Client)> admit;
        // The whole answer to a plain request, head and body; an empty one never comes.
        std::function<std::string(const Request&)> answer;
        std::function<void()> tick = [] {};  // every 10 ms
    };

    // Every address from 127.0.0.1 on is another host to the clients. Port 0: any that is free.
    WebSocketServer(const Certificate& certificate, Service service, int hosts = 1, int port = 0);
    ~WebSocketServer();

    int port() const;

private:
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace kv::realm
