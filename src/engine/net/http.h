#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/base/crypto.h"
#include "engine/base/schedule.h"

namespace kv {

struct HttpRequest {
    std::string url;
    std::vector<std::string> headers;  // "Name: value"
    std::optional<std::string> post;   // the body; without one this is a GET
    std::string range;  // "first-last" byte; a server that heeds it answers with status 206

    // Takes the body in pieces, on the thread of `Http`; false gives up. Without it the body is
    // kept in memory.
    std::function<bool(ByteView piece)> receive;

    std::int64_t most_bytes = 64 << 20;  // of the body
    int connect_limit = 10;              // seconds
    int stall_limit = 30;                // seconds without a byte
    int limit = 0;                       // seconds in all; 0: none
};

struct HttpAnswer {
    std::string error;  // "" when all went well; a status from 400 up is an error without a body
    int status = 0;     // 0: the server did not answer
    Bytes body;
    crypto::Digest sha256{};  // of the body, wherever it went
};

// A request under way; copies name the same one. Letting go of it does not cancel it. Any thread.
class HttpTransfer {
public:
    void cancel() const;  // nobody will hear of it any more
    std::int64_t received() const;
    std::int64_t expected() const;  // 0 while unknown

private:
    friend class Http;
    struct State;
    explicit HttpTransfer(std::shared_ptr<State> state) : state_(std::move(state)) {}
    std::shared_ptr<State> state_;
};

// Fetches and posts on a thread of its own, any number at a time. Only https.
class Http {
public:
    // Development builds may trust one certificate of their own, given as PEM, instead of the
    // system's.
    explicit Http(Schedule& schedule, std::string trust_anchor = {});
    ~Http();  // cancels what is under way

    // `done` is called at the end of a frame while the owner lives.
    HttpTransfer start(const Object& owner, HttpRequest request,
                       std::function<void(const HttpAnswer&)> done);

private:
    struct Loop;
    std::unique_ptr<Loop> loop_;
};

}  // namespace kv
