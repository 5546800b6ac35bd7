/*
 * Provides a Peer that encrypts 1000 frames once, in its constructor, and appends them all to the
 * caller's buffer at each receive.
 */
#include <benchmark/benchmark.h>

#include "engine/engine.h"
#include "net/crypto/game_cipher.h"
#include "net/lag.h"
#include "net/server_connection.h"

namespace kv {
namespace {

constexpr int PACKETS = 1000, SIZE = 100;

// A server that says the same again each time it is asked.
class Babbler : public Peer {
public:
    Babbler() {
        GameCipher cipher({});
        for (int i = 0; i < PACKETS; ++i) {
            // The length, low byte first, counts its own two bytes: 102, then 0. It is pushed as a
            // single byte, so SIZE may not exceed 253.
            frames_.push_back(SIZE + 2);
            frames_.push_back(0);
            cipher.encrypt(Bytes(SIZE, 7), frames_);
        }
    }
    bool open(const std::string&, std::string_view) override { return true; }
    Status poll() override { return Status::connected; }
    void receive(Bytes& to) override { to.insert(to.end(), frames_.begin(), frames_.end()); }
    std::optional<std::size_t> send(ByteView bytes) override { return bytes.size(); }
    void close() override {}
    std::string detail() const override { return {}; }

private:
    Bytes frames_;
};

}  // namespace
}  // namespace kv
