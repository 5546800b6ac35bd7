/*
 * Owns the line to one server and sends messages on it as written bytes, while derived classes
 * supply receive() for what arrives and may override tick().
 */
#pragma once

#include <utility>

#include "realm/line.h"

namespace kv::realm {

// A server as one client knows it.
class Session {
public:
    explicit Session(Line line) : line_(std::move(line)) {}
    virtual ~Session() = default;

    virtual void receive(ByteView packet) = 0;
    virtual void tick() {}

    Line& line() { return line_; }

protected:
    template <class Message>
    void say(const Message& message) {
        line_.send(write(message));
    }

    Line line_;
};

}  // namespace kv::realm
