/*
 * Each enciphered byte is the plain byte XORed with a key byte and the enciphered byte before it;
 * every packet starts afresh. Afterwards count adds the packet's size to that direction's key, so
 * packets have to pass in the same order on both sides.
 */
#include "net/crypto/game_cipher.h"

#include <algorithm>

namespace kv {
namespace {

void count(GameCipher::Key& key, std::size_t bytes) {
    store(&key[8], load<std::uint32_t>(&key[8]) + static_cast<std::uint32_t>(bytes));
}

}  // namespace

std::optional<GameCipher::Key> GameCipher::key_from(ByteView sent, ByteView tail) {
    if (sent.size() != 8 && sent.size() < 16) return {};
    Key key;
    // The tail goes in first, and 16 sent bytes then overwrite it.
    std::copy_n(tail.begin(), 8, key.begin() + 8);
    std::copy_n(sent.begin(), std::min<std::size_t>(sent.size(), 16), key.begin());
    return key;
}

void GameCipher::encrypt(ByteView plain, Bytes& out) {
    std::uint8_t carry = 0;
    for (std::size_t i = 0; i < plain.size(); ++i)
        out.push_back(carry ^= plain[i] ^ out_key_[i & 15]);
    count(out_key_, plain.size());
}

// Every plain byte depends on enciphered ones only, so the work goes from the end to the start,
// eight bytes at a time.
std::span<std::uint8_t> GameCipher::decrypt(std::span<std::uint8_t> packet) {
    std::uint8_t* data = packet.data();
    std::size_t left = packet.size();
    const auto single = [&] {
        --left;
        data[left] ^= in_key_[left & 15] ^ (left > 0 ? data[left - 1] : 0);
    };
    while (left % 8 != 0) single();
    // Stops before the first word, which has no byte in front of it. Of 20 bytes, 19 to 16 go
    // singly, 15 to 8 as a word, and 7 to 0 singly again.
    for (; left > 8; left -= 8) {
        std::uint8_t* word = data + left - 8;
        store(word, load<std::uint64_t>(word) ^ load<std::uint64_t>(word - 1) ^
                        load<std::uint64_t>(&in_key_[(left - 8) & 8]));
    }
    while (left > 0) single();
    count(in_key_, packet.size());
    return packet;
}

}  // namespace kv
