/*
 * Checks the window that lists a character's skills and actions, together with the shortcut bar
 * they are put on. Skills come from two sides: the server's list says which ones there are and at
 * what level, and the data files written by the fixture supply names, descriptions and icons.
 * Tests either open the window first and see it ask for the list, or say the list first and open
 * it afterwards.
 */
#include "skills/skills_window.h"

#include <gmock/gmock.h>

#include "net/world_messages.h"
#include "skills/shortcut_bar.h"
#include "skills/shortcut_messages.h"
#include "skills/skill_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

constexpr std::int32_t FLAME = 3, MEND = 6, MASTERY = 19;

struct Skills : WindowTest<SkillsWindow, ShortcutBar> {
    Skills() {
        files.write("data/skills.json", R"({
            "3_7": {"name": "Пламя севера", "desc": "Обжигает на 81. Греет остальных.", "mp": 22,
                    "range": 600, "icon": "skill_flame.png"},
            "3_40": {"name": "Пламя севера", "desc": "Обжигает на 240.", "mp": 88,
                     "icon": "skill_flame.png"},
            "3_102": {"name": "Пламя севера", "icon": "skill_flame.png"},
            "6_1": {"name": "Исцеление, которое помнят старейшины", "icon": "skill_mend.png"},
            "19_1": {"name": "Мастерство", "operate": "passive", "icon": "skill_mastery.png",
                     "desc": "Оружие в руке становится опаснее."}})");
        files.write("data/skills_index.json", R"({"3": {"max_level": 40}})");
        files.write("data/pet_actions.json", "{}");
        files.write("data/actions.json", R"({
            "2": {"name": "Атака", "desc": "Бить, пока не упадёт.", "icon": "action_attack.png"}})");
    }
    void say_skills(std::int32_t level_of_flame = 7) {
        // FLAME comes last and MEND, which is marked as disabled, before it; still, FLAME's
        // details are the ones shown before anything is chosen.
        say(SkillList{
            {{true, 1, MASTERY}, {false, 1, MEND, true}, {false, level_of_flame, FLAME}}});
        frame();
    }

    WorldFiles files{TestSession::files};
};

TEST_F(Skills, are_shown_with_what_they_do) {
    window().open();
    EXPECT_EQ(heard<SkillListRequest>().size(), 1);
    EXPECT_THAT(shown(), Contains("Список умений загружается..."));
    say_skills();
    EXPECT_THAT(shown(), AllOf(Contains("ур. 7"), Contains("600"),
                               Contains("Обжигает на 81. Греет остальных.")));
    picture("skills");

    // There is no description for level 102 in skills.json, so the one of level 40 is shown, which
    // is the `max_level` in the index.
    say_skills(102);
    EXPECT_THAT(shown(), AllOf(Contains("заточка +2"), Contains("Обжигает на 240.")))
        << "the same one stays chosen";
    press("Исцеление, которое помнят старейшины");
    frame();
    EXPECT_THAT(shown(), AllOf(Contains("Сейчас недоступно"), Not(Contains("На панель"))));
    picture("skills_disabled");

    press("Пассивные");
    frame();
    EXPECT_THAT(shown(), AllOf(Contains("Пассивное"), Not(Contains("На панель"))));
    picture("skills_passive");
    say(SkillList{});
    frame();
    EXPECT_THAT(shown(), Contains("Нет умений"));
}

TEST_F(Skills, are_used_also_when_the_server_lists_them_during_the_press) {
    say_skills();
    window().open();
    advance(600);
    down(button("Использовать")->screen_rect().centre());
    // The list arrives between `down` and `up`. The press has to outlive whatever this changes in
    // the window and send exactly one request.
    say_skills();
    up();
    EXPECT_EQ(heard<SkillRequest>().size(), 1);
}

TEST_F(Skills, are_used_and_put_on_the_bar) {
    say_skills();
    window().open();
    press("Использовать");
    EXPECT_EQ(heard<SkillRequest>().at(0).skill, FLAME);
    // The reuse time is rounded up when shown: 2100 ms give 3 seconds, not 2.
    say(MagicSkillUse{.caster = 1, .skill = FLAME, .reuse_ms = 2100});
    press("Активные");
    frame();
    EXPECT_THAT(shown(), Contains("3 с"));

    press("Действия");
    frame();
    picture("skills_actions");
    press("Использовать");
    EXPECT_THAT(shown(), Contains("Нет цели")) << "it is the attack";
    // This action is not in the actions.json written above, yet it can be used and put on the bar.
    // Its id is 0, as the last check shows.
    press("Сесть/Встать");
    press("На панель");
    // The window closes so that a cell can be picked; pressing cell 5 then stores the shortcut
    // instead of using the cell.
    EXPECT_FALSE(window().is_open());
    EXPECT_THAT(shown(), Contains("Нажмите ячейку для «Сесть/Встать»"));
    auto& bar = module<ShortcutBar>(window())->model();
    bar.press(5);
    EXPECT_EQ(*bar.shortcuts.at(5), (Shortcut{Shortcut::ACTION, 0}));
}

}  // namespace
}  // namespace kv
