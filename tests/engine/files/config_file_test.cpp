/*
 * Checks the text form of settings and their way to disk and back. The first tests use parse() and
 * text() alone: whatever is set must survive the round trip, and a damaged text leaves no
 * sections. The later ones go through Files, where load() rescues the good lines of a damaged
 * file, and save_soon() merges the changes of one program into what another has written. Setting
 * null erases.
 */
#include "engine/files/config_file.h"

#include <gmock/gmock.h>

#include <random>

#include "support/test_engine.h"

namespace kv {
namespace {

TEST(ConfigFile, every_type_and_any_name_survives_a_restart) {
    ConfigFile file;
    file.set("char_Имя", "sc_pages", Value::List{0, 2});
    file.set("char_Имя", "renderer/method.mobile", "basic");
    file.set("char_Имя", "ключ = \"x\"\n", 1.0);
    file.set("a]b\\", "",
             Value::Map{{"spots", Value::List{Vec2{12.5f, 40}, true, nullptr, 1e300}}});
    // The smallest 64-bit number has no positive counterpart, so reading its digits first and
    // negating them afterwards would overflow.
    file.set("", "limit", std::numeric_limits<std::int64_t>::min());
    // Names of letters, digits and the signs _ / . stand bare, while others are quoted, the empty
    // one too. Sections keep the order in which they were first set; sorted, the empty name would
    // come first.
    EXPECT_EQ(file.text(), R"([char_Имя]
sc_pages=[0, 2]
renderer/method.mobile="basic"
"ключ = \"x\"\n"=1.0

["a]b\\"]
""={"spots": [point(12.5, 40.0), true, null, 1e+300]}

[""]
limit=-9223372036854775808
)");
    ConfigFile again;
    ASSERT_TRUE(again.parse(file.text()));
    EXPECT_EQ(again.sections(), file.sections());
}

TEST(ConfigFile, random_texts_survive_as_names_and_values) {
    // Signs with a meaning in the format, besides some plain ones. The letters u and n are here
    // because they form an escape after a backslash.
    constexpr std::string_view SIGNS[] = {"\"",   "\\", "]", "[", "=", "\n", "\r", "\x01",
                                          "\x7F", " ",  "u", "n", "Ж", "💧",  "+"};
    // The fixed seed makes a failure repeat in the next run.
    std::mt19937 random(1);
    const auto any_text = [&] {
        std::string result;
        // Lengths run from 0 to 5, so empty names and values occur too.
        for (auto length = random() % 6; length > 0; --length)
            result += SIGNS[random() % std::size(SIGNS)];
        return result;
    };
    for (int round = 0; round < 300; ++round) {
        ConfigFile file, again;
        for (int i = 0; i < 5; ++i) file.set(any_text(), any_text(), any_text());
        ASSERT_TRUE(again.parse(file.text())) << file.text();
        ASSERT_EQ(again.sections(), file.sections()) << file.text();
    }
}

TEST(ConfigFile, a_file_written_by_hand_may_be_untidy) {
    ConfigFile file;
    ASSERT_TRUE(
        file.parse("top = 1\r\n\r\n[ ui ]\r\n fps = 60\r\nfps=30\r\nnames={ \"a\" :[ ] }\r\n"));
    // A line above the first header belongs to the section with the empty name.
    EXPECT_EQ(file.get("", "top"), 1);
    // Of two lines with the same name the later one wins.
    EXPECT_EQ(file.get("ui", "fps"), 30);
    EXPECT_EQ(file.get("ui", "names"), Value::Map({{"a", Value::List{}}}));
}

TEST(ConfigFile, a_damaged_text_gives_nothing) {
    // 100,000 open brackets must end in a refusal and not in a stack used up by recursion.
    const std::string deep(100'000, '[');
    const std::string_view cases[] = {
        "a",       "a=",         "=1",      "a=1\n[b\nc=2", "a=[1 2]",       "a=[1",
        "a=\"x",   "a=\"x\\",    "a=\"\\u", "a=nan",        "a=point(1)",    "a=truth",
        "a={1:2]", "a=1\n\"b\"", "a=1 ?",   "a=1.2.3",      "a=point(1,b,2)"};
    ConfigFile file;
    for (const std::string_view damaged : cases) {
        EXPECT_FALSE(file.parse(damaged)) << damaged;
        // Nothing is kept from a damaged text, not even the good first line in "a=1\n[b\nc=2".
        EXPECT_TRUE(file.sections().empty()) << damaged;
    }
    EXPECT_FALSE(file.parse("a=" + deep));
}

TEST(ConfigFile, a_damaged_file_keeps_its_good_lines_and_is_put_aside) {
    using Loaded = ConfigFile::Loaded;
    constexpr const char* PATH = "user:/settings.cfg";
    constexpr const char* KEPT_ASIDE = "user:/settings.cfg.bad";
    TestEngine engine;
    ConfigFile file;
    // Set beforehand to show that loading a missing file empties what was there.
    file.set("ui", "fps", 30);
    EXPECT_EQ(file.load(engine.files, PATH), Loaded::missing);
    EXPECT_TRUE(file.sections().empty());

    file.set("ui", "fps", 60);
    EXPECT_TRUE(file.save(engine.files, PATH));
    ConfigFile again;
    EXPECT_EQ(again.load(engine.files, PATH), Loaded::ok);
    EXPECT_EQ(again.sections(), file.sections());

    engine.expected_warnings = 1;
    // Damage at the start, in the middle and at the end. The fps=1 below the broken header is
    // dropped, since its section is unknown; names=false still counts for [ui], although the line
    // above it is broken.
    const std::string damaged = "[lost\nfps=1\n" + file.text() + "au_hp=\"7\nnames=false\n[hud";
    engine.files.write_whole(PATH, bytes_of(damaged));
    EXPECT_EQ(again.load(engine.files, PATH), Loaded::damaged);
    EXPECT_EQ(again.sections(),
              (ConfigFile::Sections{{"ui", Value::Map{{"fps", 60}, {"names", false}}}}));
    const auto rescued = again.sections();
    // The second load finds nothing wrong, so the first one has already put the rescued lines in
    // the file's place.
    EXPECT_EQ(again.load(engine.files, PATH), Loaded::ok);
    EXPECT_EQ(again.sections(), rescued);
    EXPECT_EQ(engine.files.read_text(KEPT_ASIDE, 1000), damaged);
}

TEST(ConfigFile, what_people_write_is_read) {
    constexpr const char* PATH = "user:/deployment.cfg";
    TestEngine engine;
    // The text starts with a byte order mark, as some editors write it; it must not become part of
    // the first header.
    engine.files.write_whole(PATH, bytes_of("\uFEFF[gateway]\nprimary=\"a\"\n"));
    ConfigFile file;
    EXPECT_EQ(file.read(engine.files, PATH), ConfigFile::Loaded::ok);
    EXPECT_EQ(file.get("gateway", "primary"), "a");
    engine.files.write_whole(PATH, bytes_of("[gateway] # main\nprimary=\"b\"\n"));
    // Text after the closing bracket counts as damage, but the section name is complete, so the
    // lines below it keep their place.
    EXPECT_EQ(file.read(engine.files, PATH), ConfigFile::Loaded::damaged);
    EXPECT_EQ(file.get("gateway", "primary"), "b");
}

TEST(ConfigFile, two_programs_leave_each_others_changes_alone) {
    constexpr const char* PATH = "user:/settings.cfg";
    const TestFolder folder;
    // Two Files on one folder play the two programs; they share nothing but the disk.
    Files one({.user = folder.path}), other({.user = folder.path});
    ConfigFile first, second;
    first.set("ui", "fps", 60);
    first.set("ui", "glow", true);
    first.set("win", "bag", Vec2(1, 2));
    first.save_soon(one, PATH);
    one.finish_writing();
    second.load(other, PATH);

    first.set("ui", "fps", 30);
    first.save_soon(one, PATH);
    // Read before finish_writing(), so the new text is there even while its write may still be
    // under way.
    EXPECT_EQ(one.read_text(PATH, 1000), first.text()) << "at once";
    one.finish_writing();
    second.set("ui", "glow", false);
    second.erase("win");
    second.save_soon(other, PATH);
    other.finish_writing();
    first.set("hud", "chat", 7);
    first.save_soon(one, PATH);
    one.finish_writing();
    // A save carries only the program's own changes. The second still remembered fps=60 but leaves
    // the 30 alone, and the first does not bring back glow=true or [win], though it never loaded
    // the file again.
    EXPECT_EQ(other.read_text(PATH, 1000), "[ui]\nfps=30\nglow=false\n\n[hud]\nchat=7\n");

    // Both at the same time.
    for (int i = 0; i < 100; ++i) {
        first.set("one", std::to_string(i), i);
        first.save_soon(one, PATH);
        second.set("other", std::to_string(i), i);
        second.save_soon(other, PATH);
    }
    one.finish_writing();
    other.finish_writing();
    first.load(one, PATH);
    // A save that wrote its whole memory over the file would lose keys of the other program here.
    EXPECT_EQ(first.section("one").size(), 100u);
    EXPECT_EQ(first.section("other").size(), 100u);
}

TEST(ConfigFile, null_erases_and_an_empty_section_disappears) {
    ConfigFile file;
    file.set("win", "bag", Vec2{4, 5});
    file.set("win", "map", Vec2{6, 7});
    EXPECT_TRUE(file.has("win", "bag"));
    file.set("win", "bag", {});
    EXPECT_FALSE(file.has("win", "bag"));
    file.set("win", "map", {});
    // Erasing in a section that does not exist must not create it.
    file.set("none", "map", {});
    EXPECT_TRUE(file.sections().empty());
    EXPECT_EQ(file.get("win", "map").as_point({1, 1}), Vec2(1, 1));
}

}  // namespace
}  // namespace kv
