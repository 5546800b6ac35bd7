#pragma once

#include <optional>

#include "engine/base/bytes.h"
#include "engine/base/node.h"

namespace kv {

class Net;

// Asks the server for a short answer every few seconds, and finds out how long the client itself
// needs before it hears it. Notes for the report when the way back and forth takes long.
class PingProbe : public Node {
public:
    std::optional<float> delay_ms;  // of the client, without the network

    void ready() override;

private:
    void beat();
    void take(ByteView packet);
    void report(int ms, int network_ms);

    Net* net_ = nullptr;
    std::int64_t sent_ms_ = 0;  // 0: nothing is awaited
    std::int64_t silent_until_ms_ = 0;
};

}  // namespace kv
