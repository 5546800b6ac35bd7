/*
 * Tables of inputs and expected results for three functions that read the text of a page's action.
 * One splits the text into a kind and a value, one recognises a command by its first word, and one
 * gives back a web address or an empty string. The failing input is streamed into the message, so
 * a broken row can be found.
 */
#include "pages/page_request.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

using Kind = PageRequest::Kind;

TEST(PageRequest, is_told_by_the_start_of_an_action) {
    // The keyword may be in any case and is stripped with an optional -h, but "write" stays in the
    // value because the receiver needs it.
    const std::pair<const char*, PageRequest> CASES[]{
        {"bypass -h npc_1_buy 5 ", {Kind::bypass, "npc_1_buy 5"}},
        {"BYPASS _bbshome", {Kind::bypass, "_bbshome"}},
        {"bypass -h user_url https://a.b", {Kind::url, "https://a.b"}},
        {"Link keeper-2.htm", {Kind::link, "keeper-2.htm"}},
        {"url http://a.b", {Kind::url, "http://a.b"}},
        {"write Notice Set", {Kind::bypass, "write Notice Set"}},
        {"", {Kind::bypass, ""}},
    };
    for (const auto& [action, request] : CASES) {
        EXPECT_EQ(request_of(action).kind, request.kind) << action;
        EXPECT_EQ(request_of(action).value, request.value) << action;
    }
}

TEST(PageRequest, knows_the_command_that_is_never_sent) {
    for (const char* action : {"user_mfarm", "bypass  USER_MFARM", "bypass -h user_mfarm?start=1",
                               "bypass\t-h user_mfarm 5", "-h user_mfarm"})
        EXPECT_TRUE(is_farm_action(action)) << action;
    // The name must be the whole first word: "?" or a space ends it, another letter does not.
    for (const char* action : {"user_mfarmer", "link user_mfarm", "bypass x user_mfarm", ""})
        EXPECT_FALSE(is_farm_action(action)) << action;
}

TEST(PageRequest, lets_only_websites_be_opened) {
    // The prefix has 8 characters, so this makes 2048, the longest accepted; one more x is
    // refused.
    const std::string longest = "https://" + std::string(2040, 'x');
    const std::pair<std::string, std::string> CASES[]{
        {"http://a", "http://a"}, {" HTTPS://a.b/?c#d ", "HTTPS://a.b/?c#d"},
        {longest, longest},       {longest + "x", ""},
        {"http://", ""},          {"https://", ""},
        {"ftp://a", ""},          {"javascript:a", ""},
        {"http://a b", ""},       {"http://a\"b", ""},
        {"http://a\\b", ""},      {"", ""},
    };
    for (const auto& [url, address] : CASES) EXPECT_EQ(safe_url(url), address) << url;
}

}  // namespace
}  // namespace kv
