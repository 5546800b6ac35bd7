/*
 * Opens the character window in a test session and checks the texts it shows and the room it
 * leaves. The fixture writes the data tables first, then enters the world as Anna and opens the
 * window, so a test starts with what is known on entering. Later messages such as UserInfo and
 * HennaInfo fill in the rest. Most texts are checked through shown, which steps a frame before it
 * reads.
 */
#include "hud/character_window.h"

#include <gmock/gmock.h>

#include "core/game_data.h"
#include "engine/files/image_codec.h"
#include "kit/ui_root.h"
#include "net/world_messages.h"
#include "sampleworld/icons.h"
#include "sampleworld/tables.h"
#include "support/shown_texts.h"
#include "support/test_session.h"
#include "support/world_files.h"
#include "world/own_character.h"

namespace kv {
namespace {

using testing::Contains;

// Reports a right edge of 314 while open and none while closed, which is what the character window
// must make room for.
struct BagWindow : WindowModule, InventoryFace {
    BagWindow() : WindowModule("Bag") {}
    std::optional<float> worn_end() const override {
        return is_open() ? std::optional(314.0f) : std::nullopt;
    }
};

const Modules MODULES = modules_of<BagWindow, CharacterWindow>();

class CharacterWindowTest : public testing::Test, protected TestSession {
protected:
    // The tables must be on disk before the window is opened. By default they are empty, while a
    // derived fixture can pass real skills.
    explicit CharacterWindowTest(const Value& skills = Value::Map()) {
        for (const char* table : {"sysstring", "skills_index"})
            WorldFiles(files).write("data/" + std::string(table) + ".json", "{}");
        WorldFiles(files).write("data/skills.json", to_text(skills, Notation::json));
        tree.root().make<OwnCharacter>();
        enter_world({.obj_id = 1,
                     .name = "Anna",
                     .level = 24,
                     .max_hp = 300,
                     .hp = 120,
                     .max_mp = 80,
                     .mp = 80});
        net.entered.emit(net.me);  // as before the first packets are heard
        root = &open<UiRoot>(MODULES);
        character().open();
        frame();
    }
    CharacterWindow& character() { return *module<CharacterWindow>(*root); }
    std::vector<std::string> shown() {
        frame();
        return shown_texts(character());
    }
    // What stands behind a name.
    std::string value(const char* name) {
        // Takes the text right after the first one equal to the name, or an empty one if the name
        // is not shown. The name must not be the last text.
        const auto texts = shown();
        const auto found = std::ranges::find(texts, name);
        return found == texts.end() ? "" : *(found + 1);
    }
    static UserInfo info() {
        UserInfo info;
        info.obj_id = 1;
        info.name = "Anna";
        info.level = 24;
        info.str = 40;
        info.run_spd = 120;
        // Speed is shown with the multiplier applied: 120 * 1.5 = 180.
        info.move_mult = 1.5;
        info.sp = 1'234'567;
        info.cur_load = 500;
        info.max_load = 1000;
        return info;
    }

    UiRoot* root;
};

TEST_F(CharacterWindowTest, fills_as_more_is_known) {
    EXPECT_THAT(shown(), Contains("Anna"));
    EXPECT_EQ(value("HP"), "120 / 300");
    EXPECT_EQ(value("STR"), "—");
    EXPECT_THAT(shown(), Contains("(ждём UserInfo)"));
    say(info());
    EXPECT_EQ(value("STR"), "40");
    EXPECT_EQ(value("Скорость"), "180");
    EXPECT_THAT(shown(), Contains("1 234 567"));
    EXPECT_THAT(shown(), Contains("Без клана"));
}

struct SampleWorldsCharacter : CharacterWindowTest {
    SampleWorldsCharacter() : CharacterWindowTest(sample::skills(sample::Tongue::russian)) {}
};

TEST_F(SampleWorldsCharacter, has_a_picture_for_every_fighting_value) {
    WorldFiles content(files);
    for (const auto& [id, skill] : sample::skills(sample::Tongue::russian)) {
        const std::string& icon = skill["icon"].text();
        // An icon that several skills share is written once.
        if (!files.exists("world:/icons/" + icon))
            content.write("icons/" + icon, text_of(encode_png(sample::icon(icon), 1)));
    }
    tree.root().service<GameData>().skill(1);  // as the worker has read it
    say(info());
    // These signs must not appear where a skill has its picture.
    EXPECT_THAT(
        shown(),
        testing::Not(Contains(testing::AnyOfArray({"✦", "»", "◎", "✸", "▣", "◈", "↯", "↦"}))));
}

TEST_F(CharacterWindowTest, tells_what_symbols_on_the_skin_add) {
    say(info());
    HennaInfo henna;
    // Two symbols in three slots give "2/3", and values left at zero are not listed.
    henna.str = 2, henna.con = -1, henna.slots = 3;
    henna.symbols.resize(2);
    say(henna);
    EXPECT_THAT(shown(), Contains("Тату 2/3: STR+2, CON-1"));
    EXPECT_THAT(shown(), Contains("тату +2"));
    EXPECT_THAT(shown(), Contains("тату -1"));
}

TEST_F(CharacterWindowTest, leaves_room_for_the_inventory) {
    const auto& window = *character().find_below<GameWindow>();
    EXPECT_EQ(window.rect().size.x, 1000);
    module<BagWindow>(*root)->open();
    frame();
    // The window starts 16 to the right of the bag's edge at 314 and ends at 1180, so it narrows
    // from 1000 to 850.
    EXPECT_EQ(window.rect().at.x, 330);
    EXPECT_EQ(window.rect().end().x, 1180);
    module<BagWindow>(*root)->close();
    frame();
    EXPECT_EQ(window.rect().size.x, 1000);
}

TEST_F(CharacterWindowTest, stands_beside_notch_and_menu) {
    environment.variables["TYV_SAFE"] = "60,0,60,14";
    advance(1200);
    module<BagWindow>(*root)->open();
    frame();
    // The inset of 60 moves the right end from 1180 to 1120.
    EXPECT_EQ(character().find_below<GameWindow>()->rect().end().x, 1280 - 60 - 100);
}

}  // namespace
}  // namespace kv
