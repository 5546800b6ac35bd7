/*
 * Plays the server against a SecurityChannel and looks at what the channel sends and how it ends.
 * A hello makes the channel answer with its own hello, from which keys() rebuilds the session
 * keys. With these envelope() seals messages the channel will accept, or nearly accept. So a hello
 * must have been answered, and its answer must stand first in sent_, before an envelope can be
 * made. The last test checks that packets of other kinds are left to others.
 */
#include "net/channel/security_channel.h"

#include <gmock/gmock.h>

#include "support/test_key_store.h"

namespace kv {
namespace {

using testing::HasSubstr;

constexpr std::uint32_t TAG = 0x3153564B, MAGIC = 0x4353564B;  // "KVS1", "KVSC"

// The server's side, made of the same keys.
class SecurityChannelTest : public testing::Test {
protected:
    SecurityChannelTest() {
        channel_.status.connect(owner_, [this](const std::string& text) { status_ = text; });
        channel_.failed.connect(owner_, [this](const std::string& reason) {
            // A second failure before failed_ is cleared fails the test, so a channel has to
            // report its end once.
            EXPECT_EQ(failed_, "");
            failed_ = reason;
        });
    }

    // Puts the message into a game packet, opcode 0x8D and then the tag, and returns whether the
    // channel took it. True does not mean that it was answered or found sound.
    bool say(const Packet& message) {
        return channel_.handle(Packet(0x8D).d(TAG).b(message.data).data);
    }
    // The 28 in the header is the length of what follows it: 4 + 4 + 16 + 4 bytes.
    static Packet hello(std::uint32_t session_id = 7, std::uint32_t flags = 0) {
        return Packet().d(MAGIC).h(1).h(1).d(28).d(session_id).d(8).b(Bytes(16, 9)).d(flags);
    }
    // From the client's hello.
    ChannelKeys keys() {
        // Skips the opcode and tag (5 bytes) and the header (12). Of the remaining 60 bytes, the
        // client's nonce stands at 12 to 27 and the MAC at 28 to 59.
        const ByteView sent = ByteView(sent_.at(0)).subspan(5 + 12);
        // 7, 8 and 0 repeat what hello() sends by default. After a hello with another session or
        // other flags the MAC below would not match.
        ChannelHello hello{
            7, 8, 0, {}, load<std::uint32_t>(&sent[4]), load<std::uint32_t>(&sent[8])};
        hello.server_nonce.fill(9);
        hello.client_nonce = load<ChannelHello::Nonce>(&sent[12]);
        EXPECT_TRUE(crypto::equal(sent.subspan(28), hello_mac(secrets_, hello).value()));
        return derive_keys(secrets_, hello).value();
    }
    Packet envelope(int kind, const Bytes& content, int sequence = 1) {
        const Bytes iv(16, 4), cipher = encrypt_padded(keys().encryption, iv, content);
        Packet packet;
        // The offsets that other tests use come from here: session at 8, sequence at 12, cipher
        // size at 16, IV at 20 and cipher from 36 on.
        packet.d(MAGIC).h(1).h(kind).d(7).d(sequence).d(cipher.size()).b(iv).b(cipher);
        // The HMAC covers the header, the IV and the cipher, and is worked out before its own 32
        // bytes are added.
        return packet.b(crypto::hmac_sha256(keys().authentication, packet.data));
    }

    Object owner_;
    ChannelSecrets secrets_{Bytes(32, 3), {"hello", "derive", "encrypt", "sign", "identity"}};
    TestKeyStore store_;
    std::vector<Bytes> sent_;
    // Without a key store the channel sends its hello and no identity, so the tests can count on
    // one packet. The bytes are copied because keys() reads them later.
    SecurityChannel channel_{secrets_, nullptr, [this](ByteView packet) {
                                 sent_.emplace_back(packet.begin(), packet.end());
                             }};
    std::string status_, failed_;
};

TEST_F(SecurityChannelTest, greets_with_proof_of_its_key) {
    EXPECT_TRUE(say(hello()));
    ASSERT_EQ(sent_.size(), 1u);
    EXPECT_EQ(sent_[0].size(), 5u + 72u);
    keys();
    EXPECT_THAT(status_, HasSubstr("saludo autenticado enviado"));
    EXPECT_EQ(failed_, "");
}

TEST_F(SecurityChannelTest, introduces_the_device_where_it_can) {
    SecurityChannel channel(secrets_, &store_, [this](ByteView packet) {
        sent_.emplace_back(packet.begin(), packet.end());
    });
    const Bytes greeting = Packet(0x8D).d(TAG).b(hello(7, 0).data).data;
    // A key store in trouble does not stop the greeting. It goes out alone, without the identity
    // behind it.
    store_.trouble = "busy";
    channel.handle(greeting);
    EXPECT_EQ(sent_.size(), 1u);
    store_.trouble.clear();
    // keys() reads the first packet sent. Left in place, the earlier hello would be read in place
    // of the one that goes with this identity.
    sent_.clear();
    channel.handle(greeting);
    ASSERT_EQ(sent_.size(), 2u);
    const ByteView message = ByteView(sent_[1]).subspan(5);
    const ByteView sealed = message.first(message.size() - 32);
    EXPECT_TRUE(
        crypto::equal(crypto::hmac_sha256(keys().authentication, sealed), message.last(32)));
    // The IV lies at 20 to 35 and the cipher behind it. The HMAC was cut off above, as it is not
    // part of the cipher.
    const auto payload =
        decrypt_padded(keys().encryption, sealed.subspan(20, 16), sealed.subspan(36));
    ASSERT_TRUE(payload);
    EXPECT_EQ(payload->size(), Identity::PAYLOAD_SIZE);
    // The signature fills the last 64 of the 408 bytes, right behind the key blob, which ends at
    // 272 + 72 = 344.
    EXPECT_NE(Bytes(payload->begin() + 344, payload->end()), Bytes(64)) << "no signature";
}

TEST_F(SecurityChannelTest, ends_at_whatever_the_server_asks_for) {
    const struct {
        int kind;
        Bytes content;
        const char* reason;
    } cases[]{
        {12, Bytes(24, 1), "El servidor solicitó los sensores KVSecurity de Windows"},
        {12, Bytes(24, 0), "KVSecurity: RUNTIME_ARM inválido."},
        {4, Bytes(28), "El servidor solicitó una prueba de los detectores"},
        {4, Bytes(27), "KVSecurity: CHALLENGE inválido."},
        {14, Bytes(1), "El servidor solicitó el actualizador de archivos"},
        {9, Bytes(1), "KVSecurity: mensaje autenticado no soportado (tipo 9)."},
        {4, Bytes(), "KVSecurity recibió un contenido cifrado inválido."},
    };
    for (const auto& [kind, content, reason] : cases) {
        // The channel stays ended until it is reset. sent_ must be emptied too, so that the
        // envelope is sealed with the keys of the new hello, and failed_ because its handler
        // expects it empty.
        channel_.reset();
        sent_.clear();
        failed_.clear();
        say(hello());
        say(envelope(kind, content));
        EXPECT_THAT(failed_, testing::StartsWith(reason));
        EXPECT_TRUE(say(hello())) << "taken, but not answered";
        // The one packet is the answer to the first hello. The hello after the failure has added
        // none.
        EXPECT_EQ(sent_.size(), 1u);
    }
}

TEST_F(SecurityChannelTest, refuses_what_is_not_sound) {
    const auto changed = [&](std::size_t at, std::uint8_t by) {
        Packet packet = envelope(4, Bytes(28));
        // A place past the end means the last byte. With 28 bytes of content the packet has 36 +
        // 32 + 32 = 100, so 999 changes byte 99, inside the HMAC.
        packet.data[at < packet.data.size() ? at : packet.data.size() - 1] ^= by;
        return packet;
    };
    const struct {
        // A function and not a packet, because an envelope can be sealed only after the hello of
        // its own round. The changes at 8 and 16 spoil the HMAC as well, yet the session and the
        // size are named, so those are checked first.
        std::function<Packet()> message;
        const char* reason;
    } cases[]{
        {[] { return Packet().d(MAGIC); }, "tamaño inválido"},
        {[] { return Packet().b(Bytes(4097)); }, "tamaño inválido"},
        {[&] { return changed(0, 1); }, "cabecera no compatible"},
        {[] { return hello(0); }, "SERVER_HELLO inválido"},
        {[] { return hello().c(0); }, "SERVER_HELLO inválido"},
        {[] { return hello(7, 4); }, "requiere identidad firmada. La identidad KV requiere"},
        {[] { return Packet().d(MAGIC).h(1).h(4).d(7); }, "antes de establecer el canal"},
        {[&] { return envelope(4, Bytes(28), 2); }, "una secuencia de sesión inválida"},
        {[&] { return changed(8, 1); }, "una secuencia de sesión inválida"},
        {[&] { return changed(16, 16); }, "sobre cifrado de tamaño inválido"},
        {[&] { return changed(40, 1); }, "HMAC inválida"},
        {[&] { return changed(999, 1); }, "HMAC inválida"},
    };
    for (const auto& [message, reason] : cases) {
        channel_.reset();
        sent_.clear();
        failed_.clear();
        say(hello());
        say(message());
        EXPECT_THAT(failed_, HasSubstr(reason));
    }
    channel_.reset();
    failed_.clear();
    // The hello itself is sound here. Without a master key there is nothing to derive the session
    // keys from, and the channel has to say so.
    secrets_.master.clear();
    say(hello());
    EXPECT_EQ(failed_, "KVSecurity: no se pudieron derivar las claves de sesión.");
}

TEST_F(SecurityChannelTest, leaves_other_packets_alone) {
    // The first has another tag, the second ends after two bytes of one, and the third has the
    // right tag under another opcode. False leaves the packet to other handlers.
    EXPECT_FALSE(channel_.handle(Packet(0x8D).d(0x4955564B).data));
    EXPECT_FALSE(channel_.handle(Packet(0x8D).h(0x564B).data));
    EXPECT_FALSE(channel_.handle(Packet(0x05).d(TAG).data));
}

}  // namespace
}  // namespace kv
