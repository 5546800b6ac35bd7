/*
 * Writes small JSON tables and icons into the world's files and checks what GameData makes of
 * them. Lookups by id give a record or an empty one with id 0, and the name functions put a text
 * with the number in place of a missing name. Tables follow the language, with the Russian one
 * where no translation exists. Changes of language and icons are finished while frames run, so
 * those tests wait and call frame() until the result is there.
 */
#include "core/game_data.h"

#include <gtest/gtest.h>

#include "core/i18n.h"
#include "engine/files/config_file.h"
#include "engine/files/image_codec.h"
#include "support/test_client.h"
#include "support/wait_until.h"
#include "support/world_files.h"

namespace kv {
namespace {

class GameDataTest : public testing::Test {
protected:
    void write(const std::string& table, std::string_view json) {
        world.write("data/" + table + ".json", json);
    }

    TestClient engine;
    // Uses engine.files, so it has to be declared after engine.
    WorldFiles world{engine.files};
    GameData& data = engine.core.data;
};

TEST_F(GameDataTest, records_have_their_fields_or_are_empty) {
    write("items", R"({"57": {"name": "Серебро", "add_name": ""},
        "58": {"grade": "s80"},
        "8": {"name": "Лук", "add_name": "Ветра", "grade": "S80", "type": "weapon", "wtype": 6,
              "slot": 14, "weight": 1870, "description": "Поёт.", "st": {"patk": 12.5}}})");
    const ItemData bow = data.item(8);
    // The file says "S80": grades are put into small letters when read.
    EXPECT_EQ(bow.grade, "s80");
    EXPECT_EQ(bow.desc, "Поёт.");
    EXPECT_EQ(bow.weapon_type, 6);
    EXPECT_EQ(bow.stats, (Value::Map{{"patk", 12.5}}));
    EXPECT_EQ(data.item_name(8), "Лук Ветра");
    EXPECT_EQ(data.item_name(57), "Серебро");
    // A record without a name gives "#58", while an id without a record gives "предмет #9".
    EXPECT_EQ(data.item_name(58), "#58");
    EXPECT_EQ(data.item(9).id, 0);
    EXPECT_EQ(data.item_name(9), "предмет #9");
}

TEST_F(GameDataTest, a_skill_level_without_a_record_has_the_skills_name) {
    // The keys are skill and level, so 3_101 is level 101 of skill 3. skill(3) without a level
    // reads 3_1.
    write("skills", R"({"3_1": {"name": "Удар", "mp": 7, "range": 40, "operate": "passive"},
        "3_101": {"name": "Удар", "desc": "Сильный. Улучшено: урон . Ещё."},
        "3_141": {"name": "Удар", "desc": "Strong. Enchant  Cost x."}})");
    write("skills_index", R"({"3": {"name": "Удар", "icon": "a.png", "max_level": 37}})");
    EXPECT_EQ(data.skill(3).operate, "passive");
    const SkillData unknown = data.skill(3, 105);
    EXPECT_EQ(unknown.name, "Удар");
    // Nothing but the name is carried over to a level without a record: level 1 is passive with
    // range 40, yet level 105 has the defaults "active" and -1.
    EXPECT_EQ(unknown.operate, "active");
    EXPECT_EQ(unknown.range, -1);
    EXPECT_EQ(data.skill(4).id, 0);
    EXPECT_EQ(data.skill_name(4), "умение #4");
    EXPECT_EQ(data.skill_max_level(3), 37);
    EXPECT_EQ(data.skill_max_level(4), 1);
    // The route is taken from the description, after "Улучшено:" up to the full stop or after
    // "Enchant", and without the spaces around it. Level 105 has no record and therefore no route.
    const std::pair<int, const char*> ROUTES[]{{100, ""}, {101, "урон"}, {105, ""}, {141, "Cost"}};
    for (const auto& [level, route] : ROUTES) EXPECT_EQ(data.skill_enchant_route(3, level), route);
}

TEST_F(GameDataTest, system_messages_take_their_parameters) {
    write("sysmsg", R"({"1": {"text": "$s1 бьёт $c2, $D2 и $s3"}, "2": "Просто $s1"})");
    // The digit picks the parameter and the letter does not matter, so $c2 and $D2 both become 5.
    // A placeholder without a parameter stays as it is.
    EXPECT_EQ(data.sysmsg(1, {"Боб", 5}), "Боб бьёт 5, 5 и $s3");
    EXPECT_EQ(data.sysmsg(2), "Просто $s1");
    EXPECT_EQ(data.sysmsg(3), "SystemMessage 3 ");
    // For an unknown message the parameters are added as a JSON list, so that they are not lost.
    EXPECT_EQ(data.sysmsg(3, {"Боб", 5}), "SystemMessage 3 [\"Боб\", 5]");
}

TEST_F(GameDataTest, chat_messages_have_a_colour) {
    write("sysmsg", R"({"1": {"text": "а", "color": "#FF00aaBB"}, "2": {"color": " A0b0c0 "},
        "3": {"text": "в", "color": "red"}, "4": "г"})");
    constexpr Colour USUAL = Colour::hex(0xc9c2a8);
    // Of eight digits the first two are dropped, spaces and a missing # do no harm, and what is no
    // hex number gives the usual colour. Message 3008 has a text although the table lacks it.
    const std::tuple<int, const char*, Colour> CASES[]{{1, "а", Colour::hex(0x00aabb)},
                                                       {2, "msg #2", Colour::hex(0xa0b0c0)},
                                                       {3, "в", USUAL},
                                                       {4, "г", USUAL},
                                                       {5, "msg #5", USUAL},
                                                       {3008, "Пришло письмо", USUAL}};
    for (const auto& [id, text, colour] : CASES) {
        EXPECT_EQ(data.chat_message(id).text, text);
        EXPECT_EQ(data.chat_message(id).colour, colour) << id;
    }
}

TEST_F(GameDataTest, texts_follow_the_language_where_they_are_translated) {
    write("npcs", R"({"1": {"name": "Кузнец"}})");
    write("en/npcs", R"({"1": {"name": "Smith"}})");
    write("actions", R"({"1": {"name": "Сесть"}})");
    write("debuffs", R"({"ids": [1]})");
    write("en/debuffs", R"({"ids": []})");
    EXPECT_EQ(data.npc_name(1), "Кузнец");
    engine.core.i18n.set_language("es");
    EXPECT_EQ(data.npc_name(1), "Smith");
    EXPECT_EQ(data.action(1).name, "Сесть");
    // An English table exists, but debuffs is not among the translated ones, so its list must not
    // become empty.
    EXPECT_EQ(data.table("debuffs"), (Value::Map{{"ids", Value::List{1}}}));
    engine.core.i18n.set_language("uk");
    EXPECT_EQ(data.npc_name(1), "Кузнец");
}

TEST_F(GameDataTest, the_language_changes_once_its_tables_have_been_read) {
    write("npcs", R"({"1": {"name": "Кузнец"}})");
    write("en/npcs", R"({"1": {"name": "Smith"}})");
    EXPECT_EQ(data.npc_name(1), "Кузнец");
    std::vector<std::string> chosen;
    engine.core.i18n.changed.connect(data, [&] {
        // Listeners ask for texts as soon as they are told, so the tables must have been read by
        // then.
        EXPECT_TRUE(engine.core.tables.is_read("world:/data/en/npcs.json"));
        chosen.emplace_back(engine.core.i18n.current());
    });
    // Three choices without a frame between them: the last one is saved at once, and it alone is
    // announced.
    for (const char* hasty : {"es", "uk", "en"}) data.change_language(hasty);
    ConfigFile kept;
    kept.load(engine.files, "user:/lang.cfg");
    EXPECT_EQ(kept.get("lang", "lang").as_text(), "en") << "also if the program ends now";
    wait_until([&] {
        engine.frame();
        return !chosen.empty();
    });
    EXPECT_EQ(data.npc_name(1), "Smith");
    EXPECT_EQ(chosen, std::vector<std::string>{"en"});
}

TEST_F(GameDataTest, an_icon_that_cannot_be_read_is_missing) {
    const Bytes whole = encode_png(Image(40, 40, WHITE), 1);
    // The signature and header of a PNG take 33 bytes, so the cut leaves the image size readable
    // and breaks off in what follows.
    world.write("icons/half.png", text_of(whole).substr(0, 60));
    engine.expected_warnings = 1;
    // The first call returns a texture before the file has been decoded. The failure shows later,
    // as a change of its size, and from then on the answer is null.
    const TexturePtr shown = data.icon_texture("half.png");
    wait_until([&] {
        engine.frame();
        return shown->size() != Vec2(0);  // whoever shows it draws again
    });
    EXPECT_EQ(data.icon_texture("half.png"), nullptr);
}

TEST_F(GameDataTest, icons_are_made_once) {
    world.write("icons/a/sword.png", text_of(encode_png(Image(4, 4, WHITE), 1)));
    write("items", R"({"1": {"icon": "a/sword.png"}})");
    const TexturePtr icon = data.item_icon(1);
    wait_until([&] {
        engine.frame();
        return icon->size() == Vec2(4);
    });
    // Asked for by item or by path, it is the same texture object.
    EXPECT_EQ(data.item_icon(1), data.icon_texture("a/sword.png"));
    for (const char* none : {"", "none.png", "../../x"})
        EXPECT_EQ(data.icon_texture(none), nullptr) << none;
}

}  // namespace
}  // namespace kv
