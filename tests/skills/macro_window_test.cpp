/*
 * Drives the macro window as a player would, with the shortcut bar and the skills window beside
 * it, and plays the server by hand. The fixture writes the game data and says which skills are
 * known; a test then says the list of macros, clicks through the window and its editor, and checks
 * both the text shown and the messages sent. Saving sends just a request, so a test that needs the
 * server's answer has to say it itself.
 */
#include "skills/macro_window.h"

#include <gmock/gmock.h>

#include "kit/modal.h"
#include "kit/widgets.h"
#include "net/world_messages.h"
#include "skills/macro_editor.h"
#include "skills/macro_messages.h"
#include "skills/shortcut_bar.h"
#include "skills/shortcut_messages.h"
#include "skills/skills_window.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::Not;

// Fields of the editor.
enum Field { NAME, ACRONYM, DESCRIPTION };

struct MacroBook : WindowTest<MacroWindow, ShortcutBar, SkillsWindow> {
    MacroBook() {
        files.write("data/skills.json", R"({
            "3_1": {"name": "Пламя", "icon": "skill_flame.png"},
            "6_1": {"name": "Исцеление", "icon": "skill_mend.png"}})");
        // Action 20 has no command to run, and a later test expects that the editor does not offer
        // it.
        files.write("data/actions.json", R"({
            "0": {"name": "Сесть/Встать", "cmd": "sit", "category": 1, "icon": "action_sit.png"},
            "20": {"name": "Тайное", "category": 1},
            "26": {"name": "Поклон", "cmd": "socialbow", "category": 3,
                   "icon": "action_socialbow.png"}})");
        files.write("data/pet_actions.json", "{}");
        say(SkillList{{{false, 1, 3}, {false, 1, 6}}});
    }
    // Sends one message for each macro, all with the same new revision and the full count, so the
    // receiver can tell when the list is complete. An empty list still needs one message, or
    // nobody would hear of it.
    void say_macros(const std::vector<Macro>& macros) {
        ++revision;
        const auto count = static_cast<std::uint8_t>(macros.size());
        for (const Macro& macro : macros) say(MacroNews{revision, count, macro});
        if (macros.empty()) say(MacroNews{revision});
    }
    std::vector<std::string> read() {
        frame();
        frame();
        return shown();
    }
    // A bare press runs no frame, so tests use it where they check the effect at once; this one
    // lets the window catch up first.
    void click(const char* text) {
        press(text);
        frame();
        frame();
    }

    // One command of each kind the list has to word differently. Three of them are plain text to
    // the server, yet show as an action, a command and speech, depending on what the text says.
    // Page 1 and cell 4 count from zero and show as 2 and 5.
    const Macro hunt{.id = 7,
                     .name = "Охота",
                     .desc = "Две стрелы и бегом",
                     .acronym = "ОХОТ",
                     .icon = 9,
                     .commands = {{.type = MacroCommand::SKILL, .value = 3, .text = "/useskill x"},
                                  {.type = MacroCommand::TEXT, .text = "/socialbow"},
                                  {.type = MacroCommand::TEXT, .text = "/target Лось"},
                                  {.type = MacroCommand::TEXT, .text = "Есть кто?"},
                                  {.type = MacroCommand::SHORTCUT, .value = 1, .cell = 4},
                                  {.type = MacroCommand::DELAY, .value = 3}}};
    int revision = 0;
    // The member hides the one of the same name in the base, so the base has to be named here. It
    // is set up before the constructor's body, which already writes through it.
    WorldFiles files{TestSession::files};
    BarModel& bar = module<ShortcutBar>(tree.root())->model();
};

TEST_F(MacroBook, lists_what_the_server_keeps) {
    window().open();
    say_macros({});
    EXPECT_THAT(read(), Contains("Макросы (0/24)"));
    EXPECT_TRUE(button("Выполнить")->disabled());
    picture("empty");

    say_macros({{.id = 3, .name = "Сбор", .acronym = "СБОР"}, hunt});
    click("Охота");
    picture("list");
    EXPECT_THAT(read(),
                AllOf(Contains("Макросы (2/24)"), Contains("Две стрелы и бегом  ·  команд: 6"),
                      Contains("1. Умение: Пламя"), Contains("2. Действие: Поклон"),
                      Contains("3. Команда: /target Лось"), Contains("4. Текст: Есть кто?"),
                      Contains("5. Ярлык: стр. 2, ячейка 5"), Contains("6. Задержка: 3 с")));

    press("Выполнить");
    EXPECT_FALSE(window().is_open());
    // The skill comes from the command's value, 3, and not from its text, which names no known
    // skill.
    EXPECT_EQ(heard<SkillRequest>().at(0).skill, 3);
    window().open();
    EXPECT_THAT(read(), AllOf(Contains("выполняется"), Contains("Остановить")));
    press("На панель");
    // After the button above, pressing a cell puts the macro there.
    bar.press(4);
    EXPECT_EQ(bar.shortcuts.at(4)->id, 7);
    picture("running");

    // The count outweighs the macro that comes with it: 0 empties the book, and hunt is not kept.
    say(MacroNews{revision, 0, hunt});
    EXPECT_FALSE(bar.shortcuts.macros.find(hunt.id)) << "the server has none at all";
}

TEST_F(MacroBook, a_new_macro_is_put_together_and_saved) {
    window().open();
    say_macros({hunt});
    click("Новый");
    // Nothing is filled in yet, and the editor asks for the name; once it has one, it asks for a
    // command.
    click("Сохранить");
    EXPECT_THAT(read(), Contains("Введите имя макроса"));
    picture("nameless");
    fill_in(NAME, "heal party");
    click("Сохранить");
    EXPECT_THAT(read(), Contains("Добавьте хотя бы одну команду"));

    click("+ Умение");
    click("Исцеление");
    click("+ Действие");
    EXPECT_THAT(read(), Not(Contains("Тайное")));
    click("Поклон");
    click("+ Текст");
    // The saved text is "ab c": the semicolon is dropped and the comma becomes a space.
    fill_in(3, "a;b,c");
    click("OK");
    click("+ Задержка");
    click("OK");
    click("+ Ярлык");
    click("OK");
    click("▼");  // of the last one: nothing
    // The command added last is still the chosen one, so the shortcut moves above the delay, as
    // the saved order shows.
    click("▲");
    click("Сохранить");

    const auto saved = heard<MacroSave>();
    // Stops the test here if nothing was sent, since the next line reads the first element.
    ASSERT_EQ(saved.size(), 1u);
    const Macro& macro = saved[0].macro;
    EXPECT_EQ(macro.acronym, "HEAL");
    std::vector<std::string> lines;
    for (const MacroCommand& command : macro.commands) lines.push_back(command.text);
    EXPECT_THAT(lines, testing::ElementsAre("/useskill Исцеление", "/socialbow", "ab c",
                                            "/useshortcut 1 1", "/delay 1"));

    // The server's answer gives the new macro its id, 9. Its third command on the screen shows
    // that the window went over to it from hunt.
    say_macros({hunt, {.id = 9, .name = "heal party", .commands = macro.commands}});
    EXPECT_THAT(read(), Contains("3. Текст: ab c")) << "the new one is selected";
}

TEST_F(MacroBook, a_macro_is_changed_or_removed) {
    window().open();
    say_macros({hunt});
    click("Изменить");
    EXPECT_THAT(read(), Contains("Макрос: Охота"));
    picture("editor");
    for (const char* kind : {"+ Умение", "+ Действие", "+ Текст", "+ Ярлык"}) {
        click(kind);
        // Skips the two bytes of "+ " so that the picture is named by the word alone.
        picture(kind + std::string_view("+ ").size());
        tree.root().find_below<ModalFrame>()->dismiss();
        frame();
    }
    window().find_below<MacroEditor>()->find_below<SlotButton>()->press();
    for (int i = 0; i < 10; ++i) frame();  // tiles come bit by bit
    picture("icons");
    // The first row of icons stands for 0, which replaces hunt's 9.
    tap(*tree.root().find_below<ModalWindow>()->find_below<ListRow>());
    fill_in(NAME, "Отход");
    click("✕");
    click("Сохранить");
    const Macro changed = heard<MacroSave>().at(0).macro;
    EXPECT_EQ(changed.id, 7);
    EXPECT_EQ(changed.icon, 0);
    EXPECT_EQ(changed.acronym, "ОХОТ") << "only that of a new one follows its name";
    EXPECT_EQ(changed.commands.size(), 5u);
    EXPECT_EQ(bar.shortcuts.macros.find(7)->name, "Охота") << "until the server says so";

    click("Удалить");
    click("Да");
    EXPECT_EQ(heard<MacroRemoval>().at(0).id, 7);
    // No news from the server was said in between, so a removal shows at once, unlike the new name
    // above.
    EXPECT_THAT(read(), Contains("Макросы (0/24)"));
}

TEST_F(MacroBook, a_changed_macro_stays_chosen_while_the_server_lists_them_all_again) {
    // Shares its name with hunt but has another id and no skill, so the test can tell which of the
    // two is chosen and run.
    const Macro other{.id = 3, .name = hunt.name, .commands = {{.type = MacroCommand::DELAY}}};
    window().open();
    say_macros({other, {.id = 7, .name = "Сбор", .commands = hunt.commands}});
    click("Сбор");
    click("Изменить");
    fill_in(NAME, hunt.name);
    click("Сохранить");
    say(MacroNews{9, 2, other});
    read();
    // Only the namesake has arrived so far. The choice must not jump to it, so there is nothing to
    // run yet.
    EXPECT_TRUE(button("Выполнить")->disabled());
    say(MacroNews{9, 2, hunt});
    click("Выполнить");
    // A request for a skill proves that macro 7 ran, as the other one only waits.
    EXPECT_EQ(heard<SkillRequest>().size(), 1);
}

TEST_F(MacroBook, holds_no_more_than_the_server) {
    std::vector<Macro> macros;
    for (int id = 1; id <= 24; ++id) macros.push_back({.id = id, .name = "М"});
    // Fills the first macro up to the limit of 12. It is the one edited below, without any click
    // to choose it.
    macros[0].commands.resize(12, {.type = MacroCommand::DELAY, .value = 1});
    window().open();
    say_macros(macros);
    click("Новый");
    EXPECT_THAT(read(), Contains("Можно создать не более 24 макросов"));
    picture("full");
    // Changing adds no macro, so it works with a full book, and the complaint about the limit goes
    // away.
    click("Изменить");
    EXPECT_THAT(read(), Not(Contains("Можно создать не более 24 макросов")));
    click("+ Задержка");
    EXPECT_THAT(read(), Contains("Не более 12 команд"));
}

}  // namespace
}  // namespace kv
