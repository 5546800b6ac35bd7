/*
 * Signs and verifies with a P-256 key pair that OpenSSL generates for each object, so that callers
 * meet real signatures. One pair feeds both contexts, and the name of the key that a caller passes
 * makes no difference. A test fills `trouble` to make `public_key` fail, or sets `refuses` to make
 * `verify` say no.
 */
#pragma once

#include <gtest/gtest.h>
#include <openssl/core_names.h>
#include <openssl/ec.h>
#include <openssl/evp.h>

#include "engine/platform/process.h"

namespace kv {

// A key store with a real key pair.
class TestKeyStore : public KeyStore {
public:
    TestKeyStore() {
        EVP_PKEY_sign_init(signer_);
        EVP_PKEY_verify_init(verifier_);
    }
    ~TestKeyStore() override {
        EVP_PKEY_CTX_free(signer_);
        EVP_PKEY_CTX_free(verifier_);
        EVP_PKEY_free(pair_);
    }

    Result<Point> public_key(const std::string&) override {
        if (!trouble.empty()) return Failure{trouble};
        return Point{number(OSSL_PKEY_PARAM_EC_PUB_X), number(OSSL_PKEY_PARAM_EC_PUB_Y)};
    }
    Result<Bytes> sign(const std::string&, ByteView digest) override {
        // The longest DER signature for P-256: 2 bytes of header and two numbers of 2 + 33 bytes.
        // The true length comes back in `size`.
        Bytes signature(72);
        std::size_t size = signature.size();
        EXPECT_EQ(EVP_PKEY_sign(signer_, signature.data(), &size, digest.data(), 32), 1);
        signature.resize(size);
        return signature;
    }
    bool verify(const std::string&, ByteView digest, ByteView signature) override {
        return !refuses && EVP_PKEY_verify(verifier_, signature.data(), signature.size(),
                                           digest.data(), 32) == 1;
    }

    std::string trouble;
    bool refuses = false;

private:
    // As a signed number without needless bytes.
    Bytes number(const char* name) const {
        BIGNUM* value = nullptr;
        EVP_PKEY_get_bn_param(pair_, name, &value);
        // Leaves the top bit clear, so the number stays positive: 256 bits give 33 bytes, 255 bits
        // give 32.
        Bytes bytes(BN_num_bits(value) / 8 + 1);
        BN_bn2binpad(value, bytes.data(), static_cast<int>(bytes.size()));
        BN_free(value);
        return bytes;
    }

    // Must stay above the two contexts, which are built from it in the order of declaration.
    EVP_PKEY* pair_ = EVP_EC_gen("P-256");
    EVP_PKEY_CTX* signer_ = EVP_PKEY_CTX_new(pair_, nullptr);
    EVP_PKEY_CTX* verifier_ = EVP_PKEY_CTX_new(pair_, nullptr);
};

}  // namespace kv
