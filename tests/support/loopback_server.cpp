/*
 * Runs a local server for tests and records what reaches it. The server's callbacks write
 * requests, messages and the newest client under one mutex, and the accessors return copies, so a
 * test can read them while connections go on.
 */
#include "support/loopback_server.h"

#include <chrono>
#include <thread>

namespace kv {

// Runs the test on the calling thread, with a sleep of a millisecond after each failure.
bool eventually(const std::function<bool()>& test) {
    for (int tries = 0; tries < 10'000; ++tries) {
        if (test()) return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
}

// The certificate is made for the host's name and must exist before the server. The server is
// declared last, so it goes before the lists and the mutex its callbacks use.
LoopbackServer::LoopbackServer(const std::string& host, Answer answer)
    : certificate_(realm::make_certificate("DNS:" + host)),
      server_(certificate_, {[this](const auto& request, realm::Client client) {
                                 return admit(request, std::move(client));
                             },
                             [this, answer](const auto& request) {
                                 // Held while the answer is made, so an answer must not call
                                 // requests() or received().
                                 std::lock_guard lock(mutex_);
                                 requests_.push_back(request);
                                 return answer(request);
                             }}) {}

realm::WebSocketServer::Receiver LoopbackServer::admit(const realm::Request& request,
                                                       realm::Client client) {
    std::lock_guard lock(mutex_);
    // Recorded before the decision, so refused attempts show up in requests() too. An empty
    // receiver refuses the client.
    requests_.push_back(request);
    if (refusing) return {};
    client_ = std::move(client);
    return [this](const Bytes& message, bool text) {
        std::lock_guard guard(mutex_);
        received_.push_back((text ? "text:" : "") + std::string(text_of(message)));
    };
}

std::vector<realm::Request> LoopbackServer::requests() const {
    std::lock_guard lock(mutex_);
    return requests_;
}

std::vector<std::string> LoopbackServer::received() const {
    std::lock_guard lock(mutex_);
    return received_;
}

realm::Client LoopbackServer::last_client() const {
    std::lock_guard lock(mutex_);
    // Throws if no client has been let in yet.
    return client_.value();
}

void LoopbackServer::send(const std::string& message, bool text) const {
    last_client().send(Bytes(message.begin(), message.end()), text);
}
void LoopbackServer::close(int code) const { last_client().close(code); }
void LoopbackServer::drop() const { last_client().drop(); }

}  // namespace kv
