/*
 * Pins down how gateway requests are signed and which inputs are refused: sign_request then
 * answers with an empty string and build_headers with no headers at all.
 */
#include "net/tunnel/auth.h"

#include <gtest/gtest.h>

namespace kv::auth {
namespace {

const std::string HOST = "play.example", NONCE = "00112233445566778899aabbccddeeff",
                  KEY = "0123456789ABCDEF0123456789ABCDEF0123456789ABCDEF0123456789ABCDEF";
constexpr std::int64_t NOW = 1'700'000'000;

TEST(Auth, signs_as_the_gateway_does) {
    EXPECT_EQ(sign_request(HOST, "/game", NOW, NONCE, KEY),
              "vt5OK-hnFxClLikA687iZtOIVkvbtyOrHUabdgRJ6Zc");
}

TEST(Auth, signs_nothing_unsound) {
    // Each row spoils one field and keeps the rest valid. The two times lie just outside ten
    // digits, and the last key keeps its 64 characters but has an x among the hex digits.
    const struct {
        std::string host, path;
        std::int64_t now;
        std::string nonce, key;
    } CASES[] = {
        {"", "/game", NOW, NONCE, KEY},
        {"a|b", "/game", NOW, NONCE, KEY},
        {std::string(256, 'a'), "/game", NOW, NONCE, KEY},
        {HOST, "game", NOW, NONCE, KEY},
        {HOST, "/game", 999'999'999, NONCE, KEY},
        {HOST, "/game", 10'000'000'000, NONCE, KEY},
        {HOST, "/game", NOW, "0011", KEY},
        {HOST, "/game", NOW, NONCE, ""},
        {HOST, "/game", NOW, NONCE, "x" + KEY.substr(1)},
    };
    for (const auto& c : CASES)
        EXPECT_EQ(sign_request(c.host, c.path, c.now, c.nonce, c.key), "") << &c - CASES;
}

TEST(Auth, builds_no_headers_from_a_token_that_could_fake_some) {
    GatewaySettings settings{.hmac_key = KEY, .access_token = "0123456789abcdef"};
    EXPECT_EQ(build_headers(settings, HOST, "/login", NOW).size(), 5u);
    // The 16 characters above pass; 15 are too few, and a line break inside the token would begin
    // a header of its own.
    for (const char* token : {"", "0123456789abcde", "0123456789abcdef\r\nX-More: 1"}) {
        settings.access_token = token;
        EXPECT_TRUE(build_headers(settings, HOST, "/login", NOW).empty()) << token;
    }
}

}  // namespace
}  // namespace kv::auth
