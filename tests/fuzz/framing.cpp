// A server that sends anything, in pieces of any size, to a game connection.

#include "net/crypto/game_cipher.h"
#include "net/game_policy.h"
#include "net/packet.h"
#include "net/receive_rules.h"

namespace {

using namespace kv;

// Each piece is preceded by its length, as one byte.
class AnyServer : public Peer {
public:
    // Reading starts at the very first byte, as the script has no opcode in front.
    explicit AnyServer(ByteView script) : script_(script, 0) {}

    bool open(const std::string&, std::string_view) override { return true; }
    // Once the script is used up the connection counts as gone, which ends the loop over pass
    // below.
    Status poll() override { return script_.remaining() > 0 ? Status::connected : Status::none; }
    void receive(Bytes& to) override {
        const ByteView piece = script_.rb(script_.rc());
        to.insert(to.end(), piece.begin(), piece.end());
    }
    std::optional<std::size_t> send(ByteView bytes) override { return bytes.size(); }
    void close() override {}
    std::string detail() const override { return {}; }

private:
    PacketReader script_;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0) return 0;
    static Clock clock;
    const auto policy = std::make_shared<GamePolicy>(clock, [](const std::string&) {});
    // The lowest three bits of the first byte choose the setting: 1 is a game under way, 2 a
    // cipher on the link, 4 the background. A value of 5 means in the world and in the background,
    // without a cipher.
    policy->started = policy->in_world = data[0] & 1;
    policy->player_obj_id = 1;
    Wire wire({.policy = policy}, std::make_unique<AnyServer>(ByteView(data + 1, size - 1)), clock);
    if (data[0] & 2) wire.set_link(std::make_unique<GameCipher>(GameCipher::Key{}));
    wire.set_background(data[0] & 4);
    wire.open("host");
    // Takes at most one message per pass, so a backlog can build up; the rest is drained
    // afterwards.
    while (wire.pass())
        if (const auto* entry = wire.queue.next()) is_too_late(entry->body, {1, 2}, {800, 400});
    while (wire.queue.next()) continue;
    // With the queue empty, the count of waiting bytes must be back at zero.
    if (wire.queue.backlog().bytes != 0) std::abort();
    return 0;
}
