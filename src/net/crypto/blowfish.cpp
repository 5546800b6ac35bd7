/*
 * Enciphers blocks of 8 bytes in 16 rounds, from a table of 18 round keys and four boxes. The
 * constructor mixes the key into the table by running the cipher over it; afterwards the object no
 * longer changes. Both directions share one turn and differ only in the order of the round keys.
 */
#include "net/crypto/blowfish.h"

#include <cassert>
#include <utility>

#include "net/crypto/pi.h"

namespace kv {

Blowfish::Blowfish(ByteView key) : words_(PI_WORDS) {
    assert(!key.empty());
    std::size_t next = 0;
    for (int round = 0; round < 18; ++round) {
        std::uint32_t word = 0;
        // The key repeats until 72 bytes are used: one of 16 bytes goes round four and a half
        // times.
        for (int i = 0; i < 4; ++i) word = word << 8 | key[next++ % key.size()];
        words_[round] ^= word;
    }
    Block block{};
    for (std::size_t i = 0; i < words_.size(); i += 2) {
        // Each result is the next input and changes the table at once, so the order is fixed.
        block = turn<FORWARD>(block);
        words_[i] = block.left;
        words_[i + 1] = block.right;
    }
}

template <Blowfish::Direction D>
Blowfish::Block Blowfish::turn(Block block) const {
    const auto round_key = [this](int round) { return words_[D == FORWARD ? round : 17 - round]; };
    auto [left, right] = block;
    for (int round = 0; round < 16; ++round) {
        left ^= round_key(round);
        const std::uint32_t* box = &words_[18];
        right ^=
            ((box[left >> 24] + box[256 + (left >> 16 & 255)]) ^ box[512 + (left >> 8 & 255)]) +
            box[768 + (left & 255)];
        std::swap(left, right);
    }
    // Crossing the halves undoes the swap of the last round.
    return {right ^ round_key(17), left ^ round_key(16)};
}

template <Blowfish::Direction D>
void Blowfish::turn(std::span<std::uint8_t> data) const {
    assert(data.size() % 8 == 0);
    for (std::size_t at = 0; at + 8 <= data.size(); at += 8)
        store(&data[at], turn<D>(load<Block>(&data[at])));
}

void Blowfish::encrypt(std::span<std::uint8_t> data) const { turn<FORWARD>(data); }
void Blowfish::decrypt(std::span<std::uint8_t> data) const { turn<BACKWARD>(data); }

}  // namespace kv
