#pragma once

#include <array>

#include "engine/base/bytes.h"

namespace kv {

// The block cipher of the login server: Blowfish with the halves of a block in little-endian order.
class Blowfish {
public:
    explicit Blowfish(ByteView key);  // not empty

    // In place, block by block; the size is a multiple of 8.
    void encrypt(std::span<std::uint8_t> data) const;
    void decrypt(std::span<std::uint8_t> data) const;

private:
    struct Block {
        std::uint32_t left, right;
    };
    enum Direction { FORWARD, BACKWARD };
    template <Direction>
    Block turn(Block block) const;
    template <Direction>
    void turn(std::span<std::uint8_t> data) const;

    std::array<std::uint32_t, 18 + 4 * 256> words_;  // the round keys, then four boxes
};

}  // namespace kv
