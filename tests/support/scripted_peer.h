/*
 * Lets a test play the server of a connection without a network. The test's calls and the `Peer`
 * handed to the client share two buffers, a status and a limit under one mutex: what is said waits
 * for `receive`, and what is sent waits for `heard`. A peer only refers to the server, which must
 * outlive it.
 */
#pragma once

#include <mutex>
#include <utility>

#include "net/peer.h"

namespace kv {

// The server's end of a stream, as the test plays it. Any thread.
class ScriptedServer {
public:
    void say(ByteView bytes) {
        const std::lock_guard lock(mutex_);
        to_client_.insert(to_client_.end(), bytes.begin(), bytes.end());
    }
    Bytes heard() {
        const std::lock_guard lock(mutex_);
        return std::exchange(from_client_, {});
    }
    void become(Peer::Status status, std::string detail = {}) {
        const std::lock_guard lock(mutex_);
        status_ = status;
        detail_ = std::move(detail);
    }
    void take_at_most(std::size_t bytes) {
        const std::lock_guard lock(mutex_);
        appetite_ = bytes;
    }

    std::unique_ptr<Peer> peer() { return std::make_unique<End>(*this); }

private:
    class End : public Peer {
    public:
        explicit End(ScriptedServer& server) : s_(server) {}

        bool open(const std::string&, std::string_view) override { return poll() != Status::error; }
        Status poll() override {
            const std::lock_guard lock(s_.mutex_);
            const bool ended = s_.status_ == Status::none || s_.status_ == Status::error;
            // An ended stream counts as connected while bytes still wait, so the client can fetch
            // what was said before the end.
            return ended && !s_.to_client_.empty() ? Status::connected : s_.status_;
        }
        void receive(Bytes& to) override {
            const std::lock_guard lock(s_.mutex_);
            to.insert(to.end(), s_.to_client_.begin(), s_.to_client_.end());
            s_.to_client_.clear();
        }
        std::optional<std::size_t> send(ByteView bytes) override {
            const std::lock_guard lock(s_.mutex_);
            // The limit holds for each call and is not used up: with 4, a packet of 10 bytes is
            // taken in three calls, as 4, 4 and 2.
            const ByteView taken = bytes.first(std::min(bytes.size(), s_.appetite_));
            s_.from_client_.insert(s_.from_client_.end(), taken.begin(), taken.end());
            return taken.size();
        }
        // `become` locks the mutex itself, so it must not be held here. The detail is emptied,
        // too.
        void close() override { s_.become(Status::none); }
        EndReason detail() const override {
            const std::lock_guard lock(s_.mutex_);
            return s_.detail_;
        }

    private:
        ScriptedServer& s_;
    };

    std::mutex mutex_;
    Peer::Status status_ = Peer::Status::connected;
    std::string detail_;
    Bytes to_client_, from_client_;
    std::size_t appetite_ = SIZE_MAX;
};

}  // namespace kv
