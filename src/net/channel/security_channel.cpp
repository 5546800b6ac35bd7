/*
 * Picks the channel's packets out of the game's traffic and answers them. A server hello starts a
 * session: greet fills hello_, derives keys_, sends the client's hello and, where there is an
 * identity, its signed proof. Any other kind has to be an envelope under those keys, which
 * open_envelope checks, deciphers and answers with a refusal. keys_ and has_failed_ hold the state
 * between packets; errors go through fail, which drops the keys and keeps the channel silent until
 * reset.
 */
#include "net/channel/security_channel.h"

#include <algorithm>

#include "engine/base/fill.h"
#include "net/fields.h"

namespace kv {
namespace {

constexpr std::uint8_t S2C_OPCODE = 0x8D, C2S_OPCODE = 0x05;
constexpr std::uint32_t CHANNEL_ID = 0x3153564B;    // "KVS1"
constexpr std::uint32_t PACKET_MAGIC = 0x4353564B;  // "KVSC"
constexpr std::uint16_t VERSION = 1;
constexpr std::uint32_t CLIENT_BUILD = 20261123;
constexpr std::uint32_t CAP_DEVICE_IDENTITY = 8, SERVER_REQUIRE_DEVICE_IDENTITY = 4;

// Bytes of a message.
constexpr std::size_t PLAIN_HEAD = 12, SERVER_HELLO_BODY = 28, CLIENT_HELLO_BODY = 60;
// The envelope's head is 4 bytes of magic, 2 of version, 2 of kind, 4 each of session, sequence
// and length, and 16 of IV.
constexpr std::size_t ENVELOPE_HEAD = 36, BLOCK = 16, MAC = 32;
constexpr std::size_t MAX_CIPHER_SIZE = 2048, MAX_WIRE_SIZE = 4096;

// Of an envelope. Neither side comes to a second one.
constexpr std::uint32_t SEQUENCE = 1;

enum Kind : std::uint16_t {
    SERVER_HELLO = 1,
    CLIENT_HELLO = 2,
    CHALLENGE = 4,
    DEVICE_IDENTITY = 11,
    RUNTIME_ARM = 12,
    CLIENT_UPDATER = 14,
};

// What the server may ask for, and why it does not get it.
struct Request {
    std::uint16_t kind;
    std::size_t size;  // 0: any
    // The first is shown when size or content is wrong, the second when the request is well
    // formed.
    const char *malformed, *refusal;
};
constexpr Request REQUESTS[]{
    {RUNTIME_ARM, 24, "KVSecurity: RUNTIME_ARM inválido.",
     "El servidor solicitó los sensores KVSecurity de Windows (RUNTIME_ARM). El APK Android no "
     "anuncia ni simula esos sensores. KV-EXT debe tener una política de seguridad compatible con "
     "el cliente Android."},
    {CHALLENGE, 28, "KVSecurity: CHALLENGE inválido.",
     "El servidor solicitó una prueba de los detectores KVSecurity de PC. Este APK no puede "
     "certificar controles de Windows; se necesita una política Android en KV-EXT."},
    {CLIENT_UPDATER, 0, "",
     "El servidor solicitó el actualizador de archivos del cliente Windows. El APK usa contenido "
     "Android y no anunció esa capacidad."},
};

std::string refusal_of(std::uint16_t kind, ByteView content) {
    // A kind that is not in the table still gets a message, with its number.
    const auto request = std::ranges::find(REQUESTS, kind, &Request::kind);
    if (request == std::end(REQUESTS))
        return fill("KVSecurity: mensaje autenticado no soportado (tipo %d).", kind);
    const bool whole = request->size == 0 || content.size() == request->size;
    // A RUNTIME_ARM of the right size whose first word is 0 counts as malformed too.
    const bool armed = kind != RUNTIME_ARM || PacketReader(content, 0).rd() != 0;
    return whole && armed ? request->refusal : request->malformed;
}

Packet head(Kind kind) { return Packet().d(PACKET_MAGIC).h(VERSION).h(kind); }

}  // namespace

bool SecurityChannel::handle(ByteView packet) {
    PacketReader in(packet, 0);
    if (in.rc() != S2C_OPCODE || in.get<std::uint32_t>() != CHANNEL_ID) return false;
    // The packet still belongs to the channel, so it is swallowed here and not offered to others.
    if (has_failed_) return true;
    // Starts at the magic, behind the opcode and the channel's id. All offsets in greet and
    // open_envelope count from here.
    const ByteView message = packet.subspan(in.pos());
    const auto magic = in.get<std::uint32_t>();
    const auto version = in.rh(), kind = in.rh();
    if (message.size() < PLAIN_HEAD || message.size() > MAX_WIRE_SIZE)
        fail("KVSecurity recibió un paquete de tamaño inválido.");
    else if (magic != PACKET_MAGIC || version != VERSION)
        fail("KVSecurity recibió una cabecera no compatible.");
    else if (kind == SERVER_HELLO)
        greet(message);
    else
        open_envelope(kind, message);
    return true;
}

void SecurityChannel::reset() {
    keys_.reset();
    has_failed_ = false;
}

void SecurityChannel::greet(ByteView message) {
    // handle lets no hello through after a failure, so what matters here is that the keys of an
    // earlier session go before anything can fail.
    reset();
    PacketReader in(message, 8);
    const auto length = in.get<std::uint32_t>();
    // Sets all other fields to zero, so no capabilities of an earlier hello stay behind.
    hello_ = {.client_build = CLIENT_BUILD};
    FieldReader io(in);
    io(hello_.session_id, hello_.account_id, hello_.server_nonce, hello_.server_flags);
    // The real size and the stated one are both checked: 12 + 28 = 40 bytes in all, of which the
    // length field names 28.
    if (message.size() != PLAIN_HEAD + SERVER_HELLO_BODY || length != SERVER_HELLO_BODY ||
        hello_.session_id == 0)
        return fail("KVSecurity: SERVER_HELLO inválido.");

    const Bytes nonce = crypto::random_bytes(hello_.client_nonce.size());
    if (nonce.empty()) return fail("KVSecurity: no se pudo obtener aleatoriedad criptográfica.");
    hello_.client_nonce = load<ChannelHello::Nonce>(nonce.data());

    if (!identity_) identity_ = Identity::open(store_);
    // Without an identity the channel still opens, with capabilities 0, unless the server's flag
    // insists on one.
    if (!identity_ && hello_.server_flags & SERVER_REQUIRE_DEVICE_IDENTITY)
        return fail("KVSecurity requiere identidad firmada. " + identity_.error());
    // Has to be set before the keys are derived, since they and the hello's MAC both cover the
    // capabilities.
    if (identity_) hello_.capabilities = CAP_DEVICE_IDENTITY;

    keys_ = derive_keys(secrets_, hello_);
    const auto mac = hello_mac(secrets_, hello_);
    if (!keys_ || !mac) return fail("KVSecurity: no se pudieron derivar las claves de sesión.");
    send(head(CLIENT_HELLO)
             .d(CLIENT_HELLO_BODY)
             .d(hello_.session_id)
             .d(hello_.client_build)
             .d(hello_.capabilities)
             .b(hello_.client_nonce)
             .b(*mac));
    if (identity_) introduce_device(*identity_);
    // introduce_device may have failed and dropped the keys; then there is no good news to tell.
    if (keys_)
        status.emit("KVSecurity: saludo autenticado enviado; esperando validación del servidor.");
}

void SecurityChannel::introduce_device(const Identity& identity) {
    constexpr std::size_t SIGNATURE_AT = 344;
    Bytes payload = identity.unsigned_payload();
    Packet proof;
    // The session's ids and both nonces are signed along with the payload, so the signature fits
    // this session only.
    proof.b(bytes_of(secrets_.labels.identity)).d(hello_.session_id).d(hello_.account_id);
    proof.b(hello_.server_nonce).b(hello_.client_nonce);
    // Left out are bytes 12 to 15 and the end from 344 on, where the signature itself goes.
    proof.b(ByteView(payload).first(12)).b(ByteView(payload).subspan(16, SIGNATURE_AT - 16));
    const auto signature = identity.sign(crypto::sha256(proof.data));
    if (!signature) return fail("KVSecurity: la firma de identidad falló. " + signature.error());
    std::ranges::copy(*signature, payload.begin() + SIGNATURE_AT);

    const Bytes iv = crypto::random_bytes(BLOCK);
    const Bytes cipher = encrypt_padded(keys_->encryption, iv, payload);
    if (cipher.empty()) return fail("KVSecurity: no se pudo cifrar el mensaje.");
    Packet envelope = head(DEVICE_IDENTITY);
    envelope.d(hello_.session_id).d(SEQUENCE).d(cipher.size()).b(iv).b(cipher);
    // The MAC is computed before it is appended, so it covers everything from the magic to the
    // last cipher byte. The 408 bytes of payload have become 416 by then.
    send(envelope.b(crypto::hmac_sha256(keys_->authentication, envelope.data)));
}

void SecurityChannel::open_envelope(std::uint16_t kind, ByteView message) {
    if (!keys_ || message.size() < ENVELOPE_HEAD + MAC)
        return fail("KVSecurity recibió datos antes de establecer el canal.");
    PacketReader in(message, 8);
    const auto session_id = in.get<std::uint32_t>(), sequence = in.get<std::uint32_t>();
    const auto length = in.get<std::uint32_t>();
    const ByteView iv = in.rb(BLOCK);
    if (session_id != hello_.session_id || sequence != SEQUENCE)
        return fail("KVSecurity rechazó un identificador o una secuencia de sesión inválida.");
    // Whole blocks only, from 1 to 128 of them, and nothing before or after: a cipher of 16 bytes
    // needs a message of exactly 36 + 16 + 32 = 84.
    if (length == 0 || length > MAX_CIPHER_SIZE || length % BLOCK != 0 ||
        message.size() != ENVELOPE_HEAD + length + MAC)
        return fail("KVSecurity recibió un sobre cifrado de tamaño inválido.");
    const ByteView sealed = message.first(ENVELOPE_HEAD + length);
    // Checked before deciphering, so that the padding is looked at only in messages made with the
    // session's key.
    if (!crypto::equal(crypto::hmac_sha256(keys_->authentication, sealed), message.last(MAC)))
        return fail("KVSecurity rechazó un paquete por autenticación HMAC inválida.");
    const auto content = decrypt_padded(keys_->encryption, iv, sealed.subspan(ENVELOPE_HEAD));
    if (!content) return fail("KVSecurity rechazó un cifrado o padding inválido.");
    if (content->empty()) return fail("KVSecurity recibió un contenido cifrado inválido.");
    // Even a well-formed request ends the channel; only the reason differs.
    fail(refusal_of(kind, *content));
}

void SecurityChannel::send(const Packet& message) const {
    send_(Packet(C2S_OPCODE).d(CHANNEL_ID).b(message.data).data);
}

void SecurityChannel::fail(const std::string& reason) {
    keys_.reset();
    // Set before the signal goes out, so a listener that calls reset does not have its work
    // undone.
    has_failed_ = true;
    failed.emit(reason);
}

}  // namespace kv
