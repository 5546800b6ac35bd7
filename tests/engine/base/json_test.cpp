/*
 * Checks two ways of reading JSON: one builds a whole value, the other finds the objects inside a
 * large outer object and hands out their text. Both skip a byte order mark at the start. Faulty
 * text gives null or an empty result and one warning, which the test engine is told to expect.
 */
#include "engine/base/json.h"

#include "support/test_engine.h"

namespace kv {
namespace {

TEST(Json, every_type_and_the_order_of_keys_survive) {
    const std::string text =
        R"({"б": [1, 1.0, -9223372036854775808, 18446744073709551615, "a\n\"Ж💧", true, null], "a": {}, "б2": []})";
    // The last integer, 2 to the 64th less one, doesn't fit a signed 64-bit number and arrives as
    // a real one.
    const Value value = parse_json("\uFEFF" + text, "test");
    EXPECT_EQ(value,
              Value(Value::Map{{"б", Value::List{1, 1.0, std::numeric_limits<std::int64_t>::min(),
                                                 18446744073709551615.0, "a\n\"Ж💧", true, nullptr}},
                               {"a", Value::Map{}},
                               {"б2", Value::List{}}}));
    EXPECT_EQ(parse_json(to_text(value, Notation::json), "test"), value);
    // Of two equal keys the later value wins, so "a" is 3.
    EXPECT_EQ(parse_json(R"({"a": 1, "b": 2, "a": 3})", "test"), (Value::Map{{"a", 3}, {"b", 2}}));
}

TEST(Json, half_a_character_spoils_no_more_than_itself) {
    // In a raw string the escapes reach the parser unread. A lone half of a pair becomes U+FFFD,
    // an escaped backslash followed by ud83d stays plain text, and two matching halves make one
    // character.
    const Value names =
        parse_json(R"({"1": "Рог\ud83d", "2": "\uDCA7-\\ud83d-\ud83d\udca7"})", "test");
    EXPECT_EQ(names, (Value::Map{{"1", "Рог\uFFFD"}, {"2", "\uFFFD-\\ud83d-💧"}}));
}

TEST(Json, a_faulty_text_gives_null_and_one_warning) {
    // Brackets nested 300 deep are refused, though they are balanced.
    const std::string deep = std::string(300, '[') + std::string(300, ']');
    const std::string_view cases[] = {
        "", "{", "[1,]", "{a: 1}", "[1] 2", "\"\xD0\"", "[99999999999999999999]", deep};
    TestEngine engine;
    engine.expected_warnings = std::size(cases);
    for (const std::string_view text : cases)
        EXPECT_TRUE(parse_json(text, "test").is_null()) << text;
}

TEST(Json, the_objects_of_a_large_one_are_found_without_reading_them) {
    // Holds what could mislead a search for brackets: a brace and an escaped quote within a
    // string, nested objects, and a number to be passed over. Keys are decoded, and the repeated
    // key "7" is reported twice.
    const std::string text =
        "\uFEFF"
        R"({"7": {"a": "}\"{", "b": [{}]}, "n": 5, "Ж\u0416\n":{}, "7":{"c":[1]}})";
    std::vector<std::pair<std::string, std::string>> found;
    for (const auto& [key, object] : json_objects(text, "test")) found.emplace_back(key, object);
    EXPECT_EQ(found,
              (decltype(found){
                  {"7", R"({"a": "}\"{", "b": [{}]})"}, {"ЖЖ\n", "{}"}, {"7", R"({"c":[1]})"}}));

    // One fault discards the whole result: in the fourth text the good object under "a" is not
    // returned either.
    const std::string_view faulty[] = {"", "[{}]", R"({"a":{)", R"({"a":{}, 5:{}})",
                                       R"({"a":{"b":1})"};
    TestEngine engine;
    engine.expected_warnings = std::size(faulty);
    for (const auto broken : faulty) EXPECT_TRUE(json_objects(broken, "test").empty()) << broken;
}

}  // namespace
}  // namespace kv
