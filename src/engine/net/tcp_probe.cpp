/*
 * Starts a TCP connection without blocking and later asks the system how it went: the constructor
 * begins the attempt, `state` polls it and the destructor closes the socket.
 */
#include "engine/net/tcp_probe.h"

#include <netdb.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>

namespace kv {

TcpProbe::TcpProbe(const std::string& numeric_address, int port) {
    addrinfo wanted{};
    wanted.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV;
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* to = nullptr;
    // A host name fails here instead of starting a look-up, and the probe stays `failed`.
    if (getaddrinfo(numeric_address.c_str(), std::to_string(port).c_str(), &wanted, &to) != 0)
        return;
    socket_ = socket(to->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (connect(socket_, to->ai_addr, to->ai_addrlen) == 0)
        state_ = State::connected;
    else if (errno == EINPROGRESS)
        state_ = State::connecting;
    freeaddrinfo(to);
}

TcpProbe::~TcpProbe() {
    if (socket_ >= 0) close(socket_);
}

TcpProbe::State TcpProbe::state() {
    pollfd writable{socket_, POLLOUT, 0};
    if (state_ != State::connecting || poll(&writable, 1, 0) != 1) return state_;
    // POLLOUT also comes when the attempt failed, so SO_ERROR decides; the answer is kept for
    // later calls.
    int error = 0;
    socklen_t size = sizeof error;
    getsockopt(socket_, SOL_SOCKET, SO_ERROR, &error, &size);
    return state_ = error ? State::failed : State::connected;
}

}  // namespace kv
