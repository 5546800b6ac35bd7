#pragma once

#include <string>

namespace kv {

// Finds out whether anybody listens at an address, without waiting for it.
class TcpProbe {
public:
    TcpProbe(const std::string& numeric_address, int port);
    ~TcpProbe();
    TcpProbe(const TcpProbe&) = delete;
    TcpProbe& operator=(const TcpProbe&) = delete;

    enum class State { connecting, connected, failed };
    State state();

private:
    int socket_ = -1;
    State state_ = State::failed;
};

}  // namespace kv
