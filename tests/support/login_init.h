#pragma once

#include "net/crypto/login_cipher.h"

// The login server's first packet, made as it makes it.
namespace kv {

inline Modulus scrambled(Modulus m) {
    for (int i = 0; i < 4; ++i) std::swap(m[i], m[77 + i]);
    for (int i = 0; i < 64; ++i) m[i] ^= m[64 + i];
    for (int i = 0; i < 4; ++i) m[13 + i] ^= m[52 + i];
    for (int i = 0; i < 64; ++i) m[64 + i] ^= m[i];
    return m;
}

// As the login server makes it.
inline Bytes init_packet(const LoginInit& init, std::size_t size = 184) {
    Bytes packet = write(init).data;
    packet.resize(size);
    std::uint32_t key = 0x9ABCDEF0;
    for (std::size_t at = 4; at < size - 8; at += 4) {
        const auto word = load<std::uint32_t>(&packet[at]);
        key += word;
        store(&packet[at], word ^ key);
    }
    store(&packet[size - 8], key);
    const Bytes static_key{23, 211, 64, 150, 9, 77, 188, 31, 245, 120, 56, 199, 14, 92, 167, 3};
    Blowfish(static_key).encrypt(packet);
    return packet;
}

}  // namespace kv
