/*
 * Runs the game cipher against a plain model of the server, packet after packet, and checks which
 * key lengths are taken. Both sides change their key by the size of each packet, so one packet
 * counted wrongly would spoil those behind it. The model therefore has to see the same packets in
 * the same order.
 */
#include "net/crypto/game_cipher.h"

#include <gtest/gtest.h>

#include <numeric>

#include "core/deployment.h"

namespace kv {
namespace {

const Bytes SENT{250, 250, 3, 4, 5, 6, 7, 8};

Bytes packet(std::size_t size) {
    Bytes bytes(size);
    std::iota(bytes.begin(), bytes.end(), std::uint8_t{1});
    return bytes;
}

// The cipher byte by byte, as the server may have it.
class Server {
public:
    Bytes encrypt(Bytes data) {
        std::uint8_t previous = 0;
        // Each byte is mixed with the key and with the enciphered byte before it, so a packet must
        // be worked through from front to back.
        for (std::size_t i = 0; i < data.size(); ++i) previous = data[i] ^= key_[i % 16] ^ previous;
        return count(data);
    }
    Bytes decrypt(const Bytes& data) {
        Bytes plain = data;
        for (std::size_t i = 0; i < data.size(); ++i)
            plain[i] ^= key_[i % 16] ^ (i > 0 ? data[i - 1] : 0);
        return count(plain);
    }

private:
    Bytes count(Bytes data) {
        std::uint64_t sum = data.size();
        // Adds the size to the little-endian number in key bytes 8 to 11, with carry. After 38
        // bytes byte 8 is 17 + 38 = 55; a packet of 250 makes 305, so 49 stays and byte 9 goes
        // from 240 to 241.
        for (int i = 8; i < 12; ++i, sum >>= 8) key_[i] = (sum += key_[i]) & 255;
        return data;
    }
    std::uint8_t key_[16]{250, 250, 3, 4, 5, 6, 7, 8, 17, 240, 96, 3, 188, 71, 205, 42};
};

TEST(GameCipher, speaks_with_the_server_packet_after_packet) {
    GameCipher cipher(*GameCipher::key_from(SENT, Deployment().game_key_tail));
    // One model for each direction, as each direction counts its own bytes.
    Server to_server, from_server;
    for (const std::size_t size : {3, 0, 8, 9, 1, 17, 250, 65533, 16}) {
        // The 99 stands for bytes already waiting: encrypt adds behind them and must leave them
        // out of the chain.
        Bytes sent{99};
        cipher.encrypt(packet(size), sent);
        sent.erase(sent.begin());
        EXPECT_EQ(to_server.decrypt(sent), packet(size)) << size;

        Bytes received = from_server.encrypt(packet(size));
        EXPECT_EQ(cipher.decrypt(received).size(), size);
        EXPECT_EQ(received, packet(size)) << size;
    }
}

TEST(GameCipher, takes_keys_of_8_bytes_or_at_least_16) {
    EXPECT_EQ(GameCipher::key_from(packet(20), Deployment().game_key_tail),
              GameCipher::key_from(packet(16), Deployment().game_key_tail));
    for (const int size : {0, 7, 9, 15})
        EXPECT_FALSE(GameCipher::key_from(packet(size), Deployment().game_key_tail)) << size;
}

}  // namespace
}  // namespace kv
