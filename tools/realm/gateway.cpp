/*
 * Decides from the headers of a request whether it may come in. The path, the token, the time, a
 * nonce and a signature over them must fit, and each accepted nonce is remembered, so that the
 * same request doesn't pass twice.
 */
#include "realm/gateway.h"

#include <fmt/format.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "engine/base/crypto.h"
#include "engine/base/numbers.h"

namespace kv::realm {
namespace {

// A header that is missing reads as empty.
std::string header(const Request& request, const char* name) {
    const auto found = request.headers.find(name);
    return found == request.headers.end() ? "" : found->second;
}

// Two digits come from each byte, so the number should be even: 26 digits take 13 bytes.
std::string random_hex(std::size_t digits) {
    std::string text = crypto::hex(crypto::random_bytes(digits / 2));
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::toupper(c); });
    return text;
}

// Made by the system's library alone: the client has its own way to the same result.
std::string signature(const std::string& key, const std::string& message) {
    // 32 bytes make 44 characters of base64, and the 45th place is for the closing zero.
    unsigned char digest[32], base64[45];
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()),
         reinterpret_cast<const unsigned char*>(message.data()), message.size(), digest, nullptr);
    std::string text(reinterpret_cast<char*>(base64),
                     EVP_EncodeBlock(base64, digest, sizeof digest));
    // For 32 bytes the padding is a single sign, so one is enough to take off.
    text.pop_back();  // its padding
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    return text;
}

}  // namespace

std::string host_of(const Request& request) {
    const std::string host = header(request, "host");
    return host.substr(0, host.find(':'));
}

Gateway::Gateway(std::string token, std::string key)
    : access_token(token.empty() ? random_hex(26) : std::move(token)),
      hmac_key(key.empty() ? random_hex(64) : std::move(key)) {}

bool Gateway::admits(const Request& request, std::int64_t unix_seconds) {
    constexpr int MAX_AGE = 300;  // seconds
    const std::string time = header(request, "x-kv-time"), nonce = header(request, "x-kv-nonce");
    const std::string signed_text =
        fmt::format("GET|{}|{}|{}|{}", host_of(request), request.path, nonce, time);
    // The nonce goes in last, so a request that fails an earlier check doesn't use it up. The time
    // may be off by 300 seconds either way.
    return (request.path == "/login" || request.path == "/game") &&
           header(request, "x-kv-token") == access_token && header(request, "x-kv-hmac") == "1" &&
           std::abs(leading_int(time) - unix_seconds) <= MAX_AGE && nonce.size() == 32 &&
           header(request, "x-kv-sign") == signature(hmac_key, signed_text) &&
           nonces_.insert(nonce).second;
}

}  // namespace kv::realm
