/*
 * Frames the packets of the login connection. Outgoing ones are filled up with zeros, given an XOR
 * checksum and enciphered where they lie in the buffer; incoming ones are deciphered and checked.
 * The first packet goes through read_init instead, which also takes off a mask and restores the
 * modulus.
 */
#include "net/crypto/login_cipher.h"

#include "engine/base/log.h"

namespace kv {
namespace {

constexpr std::size_t MIN_INIT = 184;

std::uint32_t checksum(ByteView words) {
    std::uint32_t sum = 0;
    for (std::size_t at = 0; at < words.size(); at += 4) sum ^= load<std::uint32_t>(&words[at]);
    return sum;
}

// Init is masked by a key that changes with every word. The first word and the last two are not.
void unmask(Bytes& init) {
    const std::size_t end = init.size() - 8;
    // The last key lies unmasked right behind the last masked word, so the work goes backwards;
    // taking off each plain word gives the key of the word before.
    auto key = load<std::uint32_t>(&init[end]);
    for (std::size_t at = end - 4; at >= 4; at -= 4) {
        const std::uint32_t word = load<std::uint32_t>(&init[at]) ^ key;
        store(&init[at], word);
        key -= word;
    }
}

}  // namespace

void LoginCipher::encrypt(ByteView plain, Bytes& out) {
    const std::size_t start = out.size();
    out.insert(out.end(), plain.begin(), plain.end());
    out.resize(start + encrypted_size(plain.size()));
    const std::span packet = std::span(out).subspan(start);
    // The field is still zero while the sum is taken, so the finished packet sums to 0, as decrypt
    // expects. A plain packet of 10 bytes grows to 32, with the sum at 16.
    store(&packet[packet.size() - 16], checksum(packet));
    blowfish_.encrypt(packet);
}

std::span<std::uint8_t> LoginCipher::decrypt(std::span<std::uint8_t> packet) {
    const bool whole = packet.size() % 8 == 0;
    if (whole) blowfish_.decrypt(packet);
    if (!whole || checksum(packet) != 0) log::warn("login: bad checksum");
    return packet;
}

std::optional<LoginInit> read_init(Bytes packet, ByteView key) {
    if (packet.size() < MIN_INIT || packet.size() % 8 != 0) return {};
    Blowfish(key).decrypt(packet);
    unmask(packet);
    auto init = read<LoginInit>(packet);
    init.modulus = unscrambled(init.modulus);
    // An RSA modulus is a product of odd primes, so an even one means that the packet was not
    // unmasked properly.
    const bool odd = init.modulus.back() & 1;
    if (packet[0] != LoginInit::op.code || !odd) return {};
    return init;
}

}  // namespace kv
