/*
 * Plays the login and game servers against the real network code of the client. The client dials
 * through `TestDialler`, which adds a `ServerLine` to `lines` and hands out its wire; the session
 * speaks on the last one. All lines take a turn at the start of each frame, and `heard` takes one
 * more. The order of the steps matters: Init, login, key and character list build on each other,
 * and a line gets its cipher only after the packet that carries the key has gone out in the clear.
 */
#include "support/test_session.h"

#include "net/crypto/game_cipher.h"
#include "support/login_init.h"
#include "support/loopback_server.h"
#include "support/quiet_log.h"

namespace kv {

// The tag is copied before `settings` is moved into the wire, which holds because `route` is
// declared before `wire`.
ServerLine::ServerLine(Wire::Settings settings, std::string to, const Clock& clock)
    : route(settings.tag),
      host(std::move(to)),
      wire(std::make_shared<Wire>(std::move(settings), server.peer(), clock)) {
    wire->open(host);
}

void ServerLine::say(const Packet& packet) {
    Bytes body = packet.data;
    if (link) {
        body.clear();
        link->encrypt(packet.data, body);
    }
    // The length in front counts its own two bytes: a body of 5 bytes is announced as 7.
    server.say(Packet().h(body.size() + 2).b(body).data);
}

std::vector<Bytes> ServerLine::heard() {
    turn();
    std::vector<Bytes> packets;
    Bytes frames = server.heard();
    for (std::size_t at = 0; at < frames.size();) {
        const std::size_t size = load<std::uint16_t>(&frames[at]);
        std::span<std::uint8_t> body = std::span(frames).subspan(at + 2, size - 2);
        // Deciphering may give a span of another length, so the step to the next frame uses the
        // size from the wire.
        if (link) body = link->decrypt(body);
        packets.emplace_back(body.begin(), body.end());
        at += size;
    }
    return packets;
}

void ServerLine::turn() {
    // The first pass without a value ends the line: `fail` is called once and later turns do
    // nothing.
    if (going_on_ && !(going_on_ = wire->pass().has_value())) wire->fail("закрыто клиентом");
}

namespace {

struct TestDialler : Dialler {
    TestDialler(std::deque<ServerLine>& to, const Clock& c) : lines(to), clock(c) {}
    std::shared_ptr<Wire> dial(Wire::Settings settings, const std::string& host) override {
        // A deque keeps references to its elements valid when it grows at the end, so lines opened
        // earlier stay where they are.
        return lines.emplace_back(std::move(settings), host, clock).wire;
    }
    std::deque<ServerLine>& lines;
    const Clock& clock;
};

}  // namespace

Net& TestSession::make_net() {
    // Runs while `net` is being initialised, so it may use only members declared above it, such as
    // `lines`.
    core.config.deployment.gateway = {.primary = "127.0.0.1",
                                      .backups = {"127.0.0.2", "127.0.0.3"}};
    return tree.root().make<Net>(tree, std::make_unique<TestDialler>(lines, clock));
}

TestSession::TestSession() {
    tree.frame_start.connect(net, [this] {
        for (ServerLine& line : lines) line.turn();
    });
}

void TestSession::say(const Packet& packet) {
    lines.back().say(packet);
    frame();
}

void TestSession::say_init() {
    LoginInit init{.session_id = 5, .blowfish_key = {1, 2, 3}};
    init.modulus.fill(0xFF);
    init.modulus = scrambled(init.modulus);
    // Goes straight to the server's end, past `say`, because the link would encipher it with a key
    // that the client has yet to learn.
    lines.back().server.say(Packet().h(186).b(init_packet(init)).data);
    lines.back().link = std::make_unique<LoginCipher>(init.blowfish_key);
    frame();
}

void TestSession::grant_play() {
    say_init();
    say(GuardAuth{});
    // A frame of no length lets the client work without moving the clock. Asking `heard` also
    // takes the packet away.
    EXPECT_TRUE(eventually([&] {
        frame(0);
        return !lines.back().heard().empty();
    }));
    say(LoginOk{1, 2});
    say(ServerList{1, {{.id = 1, .state = 1}}});
    say(PlayOk{3, 4});
}

void TestSession::say_key() {
    // Takes what came in the clear before the cipher is set; afterwards it would be deciphered
    // into nonsense.
    lines.back().heard();
    say(KeyPacket{1, Bytes(8, 7)});
    lines.back().link = std::make_unique<GameCipher>(
        *GameCipher::key_from(Bytes(8, 7), Deployment().game_key_tail));
}

void TestSession::reach_characters(const std::vector<CharacterSummary>& characters) {
    net.connect_to("127.0.0.1", 443, "anna", "secret");
    grant_play();
    frame();
    say_key();
    say(CharSelectionInfo{characters});
}

void TestSession::enter_world(const Me& me) {
    reach_characters();
    net.game()->select_character(0);
    say(CharSelected{me.name, me.obj_id});
    say(me);
    net.drain();
    lines.back().heard();
    if (net.game()->in_world()) QuietLog::forget();
}

}  // namespace kv
