/*
 * Builds the signed headers that a client presents to the gateway. build_headers() checks the
 * secrets, draws a fresh nonce and has sign_request() compute an HMAC over the request's parts; if
 * either step refuses, the list is empty.
 */
#include "net/tunnel/auth.h"

#include <fmt/format.h>

#include "engine/base/crypto.h"

namespace kv::auth {
namespace {

constexpr std::string_view HEX_DIGITS = "0123456789abcdefABCDEF";
constexpr std::string_view HOST_CHARACTERS =
    "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789-.";

bool consists_of(std::string_view text, std::string_view characters) {
    return text.find_first_not_of(characters) == std::string_view::npos;
}

bool is_key(std::string_view text) { return text.size() == 64 && consists_of(text, HEX_DIGITS); }

}  // namespace

const char* unusable_key(const GatewaySettings& settings) {
    const auto& token = settings.access_token;
    // The key is checked first, so its name is returned when both secrets are unusable.
    if (!is_key(settings.hmac_key)) return "request_hmac";
    // The token becomes a header value, where a line break would end the header early.
    const bool sound = token.size() >= 16 && token.size() <= 512 &&
                       token.find_first_of("\r\n") == std::string::npos;
    return sound ? nullptr : "access_token";
}

std::vector<std::pair<std::string, std::string>> build_headers(const GatewaySettings& settings,
                                                               const std::string& host,
                                                               const std::string& path,
                                                               std::int64_t unix_seconds) {
    if (unusable_key(settings)) return {};
    // 16 bytes make 32 hex digits, the length sign_request() demands.
    const auto nonce = crypto::hex(crypto::random_bytes(16));
    const auto signature = sign_request(host, path, unix_seconds, nonce, settings.hmac_key);
    if (signature.empty()) return {};
    return {{"X-KV-Token", settings.access_token},
            {"X-KV-HMAC", "1"},
            {"X-KV-Time", std::to_string(unix_seconds)},
            {"X-KV-Nonce", nonce},
            {"X-KV-Sign", signature}};
}

std::string sign_request(std::string_view host, std::string_view path, std::int64_t unix_seconds,
                         std::string_view nonce_hex, std::string_view key) {
    // The bounds admit ten-digit seconds: 1700000000 passes, while the same time in milliseconds,
    // 1700000000000, is refused.
    const bool sound = !host.empty() && host.size() <= 255 && consists_of(host, HOST_CHARACTERS) &&
                       (path == "/login" || path == "/game") && unix_seconds >= 1'000'000'000 &&
                       unix_seconds <= 9'999'999'999 && nonce_hex.size() == 32 &&
                       consists_of(nonce_hex, HEX_DIGITS) && is_key(key);
    if (!sound) return "";
    // Order and separators are part of what is signed, as in "GET|host|/login|nonce|1700000000".
    // The key goes in as its 64 characters of text, not decoded.
    const auto message = fmt::format("GET|{}|{}|{}|{}", host, path, nonce_hex, unix_seconds);
    return crypto::base64_url(crypto::hmac_sha256(bytes_of(key), bytes_of(message)));
}

}  // namespace kv::auth
