#pragma once

#include <openssl/types.h>

#include <memory>
#include <string>

#include "engine/base/bytes.h"

// The servers' side of the protocol's ciphers. It is built on the system's library and shares
// nothing with the client's, so that no mistake hides in both.
namespace kv::realm {

class Cipher {
public:
    virtual ~Cipher() = default;
    virtual Bytes encrypt(Bytes packet) = 0;  // to the client
    virtual Bytes decrypt(Bytes packet) = 0;  // empty: damaged
};

// Its first packet, which tells the client the key, goes out under one that every client knows.
std::unique_ptr<Cipher> login_cipher(const Bytes& key);

// Clients that know of no extensions read the first half of the key and add the other, which is
// always the same.
Bytes new_game_key();
std::unique_ptr<Cipher> game_cipher(const Bytes& key);

// Opens what clients close with the public half.
class CredentialsKey {
public:
    CredentialsKey();

    Bytes scrambled_modulus() const;

    struct Credentials {
        std::string login, password;
    };
    Credentials open(ByteView blocks) const;  // one block of 128 bytes, or two

private:
    Bytes open_block(ByteView block) const;

    const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key_;
};

}  // namespace kv::realm
