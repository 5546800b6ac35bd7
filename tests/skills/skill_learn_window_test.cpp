/*
 * Drives the window that teaches and enchants skills: a test says what the server would, lets a
 * frame pass, acts on the screen, then checks the shown texts and the requests that were sent. An
 * offer lists skills, choosing one asks for its details, and the matching answer has to come
 * before the order can be pressed. `heard` hands over requests and forgets them, so a later check
 * sees newer ones and the order of the checks matters.
 */
#include "skills/skill_learn_window.h"

#include <gmock/gmock.h>

#include "items/inventory_window.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "kit/widgets.h"
#include "skills/skill_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::Not;

constexpr std::int32_t FLAME = 3, FROST = 4, BOOK = 1835;

struct SkillLearn : WindowTest<SkillLearnWindow, InventoryWindow> {
    SkillLearn() {
        files.write("data/skills.json", R"({
            "3_2": {"name": "Пламя", "desc": "Обжигает на 57.", "icon": "skill_flame.png"},
            "3_102": {"name": "Пламя", "desc": "Улучшено: сила.", "icon": "skill_flame.png"},
            "4_1": {"name": "Стужа", "icon": "skill_frost.png"}})");
        files.write("data/skills_index.json", R"({"3": {"name": "Пламя"}})");
        files.write("data/items.json", R"({"1835": {"name": "Заряд души"}})");
        files.write("data/sysmsg.json", R"({
            "277": {"text": "Выучено умение: $s1."}, "607": {"text": "Больше нечему учить."}})");
        // The SP and the twelve pieces of BOOK are what the window later holds against a price: 12
        // 000 of 90 000, and 12 of the 20 that are needed.
        UserInfo me;
        me.obj_id = 1, me.name = "Anna", me.sp = 90'000;
        say(me);
        say(ItemList{{{.obj = 7, .id = BOOK, .count = 12}}});
    }
    void offer(std::int32_t level, std::int32_t kind = 0) {
        say(LearnableSkills{kind, {{FLAME, level, 40, 12'000}, {FROST, 1, 40, 250'000}}});
        frame();
    }
    void offer_enchanting(std::int32_t level) {
        say(EnchantableSkills{{{FLAME, level, 40'000, 1'200'000}}});
        frame();
    }

    // Rows are tapped by their place in the list: after `offer`, 0 is FLAME and 1 is FROST. The
    // list and the row must exist by then, as neither lookup is checked.
    void choose(int row) {
        const auto& list = *window().template find_below<List>();
        tap(static_cast<Control&>(*list.rows.children()[row]));
    }

    // Hides the member of the same name in the base, which is why the initializer has to name the
    // base. It is ready before the constructor's body runs and writes through it.
    WorldFiles files{TestSession::files};
};

TEST_F(SkillLearn, teaches_one_level_after_the_other) {
    offer(2);
    EXPECT_THAT(shown(), Contains("Выберите умение слева."));
    choose(0);
    EXPECT_EQ(heard<LearnableSkillRequest>().at(0).level, 2);
    EXPECT_TRUE(button("Изучить")->disabled());
    say(LearnableSkill{FROST, 1, 7});
    // Skill and level fit the choice here, but this is an answer about enchanting, so the kind has
    // to match as well.
    say(EnchantableSkill{.id = FLAME, .level = 2});
    frame();
    EXPECT_THAT(shown(), Contains("Загрузка...")) << "late answers, for other choices";
    say(LearnableSkill{FLAME, 2, 12'000, {{BOOK, 20}, {0, 3}}});
    frame();
    EXPECT_THAT(shown(), AllOf(Contains("SP: 12 000 (есть 90 000)"),
                               Contains("Заряд души - 12 из 20"), Contains("Обжигает на 57.")));
    picture("learn");
    press("Изучить");
    const auto request = heard<LearnRequest>().at(0);
    EXPECT_EQ(std::tie(request.id, request.level, request.kind), std::tuple(FLAME, 2, 0));
    EXPECT_TRUE(button("Изучить")->disabled());

    say(ServerMessage{277, {{.kind = ServerMessage::Argument::TEXT, .text = "Пламя"}}});
    // The choice holds on to the skill, not to its level: nobody taps again, and the details of
    // level 3 are asked for all the same.
    offer(3);
    EXPECT_THAT(shown(), Contains("Выучено умение: Пламя."));
    EXPECT_EQ(heard<LearnableSkillRequest>().at(0).level, 3) << "it stays chosen";
    say(ServerMessage{607});
    frame();
    EXPECT_THAT(shown(), AllOf(Contains("Больше нечему учить."),
                               Contains("Нет умений, доступных для изучения.")));
    picture("learn_nothing");
}

TEST_F(SkillLearn, clans_pay_with_their_reputation) {
    offer(2, LearnableSkills::CLAN);
    choose(1);
    say(LearnableSkill{FROST, 1, 250'000});
    frame();
    EXPECT_THAT(shown(), AllOf(Contains("Умения клана"), Contains("Репутация: 250 000"),
                               Contains("Репутация клана: 250 000"), Not(Contains("SP: 90 000"))));
    picture("learn_clan");
}

TEST_F(SkillLearn, enchants_after_a_question) {
    // Level 102 is shown as +2 on way 1. Further down 103 stays on that way, while 141 counts as
    // another one and has to be chosen anew.
    offer_enchanting(102);
    choose(0);
    say(EnchantableSkill{FLAME, 102, 40'000, 1'200'000, 82, {{BOOK, 1}}});
    frame();
    EXPECT_THAT(shown(),
                AllOf(Contains("Заточка +2 (путь 1): Сила"), Contains("Шанс успеха: 82%")));
    picture("enchant_skill");
    press("Улучшить");
    frame();
    picture("enchant_skill_question");
    EXPECT_TRUE(heard<SkillEnchantRequest>().empty());
    press("Да");
    EXPECT_EQ(heard<SkillEnchantRequest>().at(0).level, 102);

    offer_enchanting(103);
    EXPECT_EQ(heard<EnchantableSkillRequest>().size(), 1) << "goes on in the same way";
    offer_enchanting(141);
    EXPECT_TRUE(heard<EnchantableSkillRequest>().empty()) << "another way";
    // While learning, the same message emptied the list; here the enchantable skill has to stay in
    // it.
    say(ServerMessage{607});
    frame();
    EXPECT_THAT(shown(), Contains("Пламя")) << "is only about learning";

    choose(0);
    say(EnchantableSkill{FLAME, 141, 40'000, 1'200'000, 82});
    frame();
    press("Улучшить");
    offer(2);
    EXPECT_FALSE(button("Да")) << "it would ask for another thing now";
}

}  // namespace
}  // namespace kv
