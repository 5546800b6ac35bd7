#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/bytes.h"
#include "engine/base/schedule.h"

namespace kv {

struct HttpRequest {
    std::string url;
    std::vector<std::string> headers;   // "Name: value"
    std::optional<std::string> post;    // the body; without one this is a GET
    std::size_t most_bytes = 64 << 20;  // of the answer's body
    int limit = 0;                      // seconds in all; 0: none
};

struct HttpAnswer {
    std::string error;  // "" when all went well; a status from 400 up is an error without a body
    int status = 0;     // 0: the server did not answer
    Bytes body;
};

// Fetches and posts on a thread of its own, any number at a time. Only https.
class Http {
public:
    // Development builds may trust one certificate of their own, given as PEM, instead of the
    // system's.
    explicit Http(Schedule& schedule, std::string trust_anchor = {});
    ~Http();  // cancels what is under way

    // `done` is called at the end of a frame while the owner lives.
    void start(const Object& owner, HttpRequest request,
               std::function<void(const HttpAnswer&)> done);

private:
    struct Transfer;
    struct Loop;
    std::unique_ptr<Loop> loop_;
};

}  // namespace kv
