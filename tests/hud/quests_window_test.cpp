/*
 * Tests the quest journal: the text of the current step, the counts of gathered items, places on
 * the map, giving up a quest, news dots and the switch for the pointer. Server messages fill it,
 * data files supply names and steps, and fakes for the map and the pointer record what it asks of
 * them. The journal is built before the data files are written, as members are initialised ahead
 * of the constructor's body. Results are read through shown(), which runs a frame first so that
 * the texts are up to date.
 */
#include "hud/quests_window.h"

#include <gmock/gmock.h>

#include "faces/map.h"
#include "faces/quest_pointer.h"
#include "kit/bag_messages.h"
#include "kit/ui_root.h"
#include "kit/widgets.h"
#include "support/shown_texts.h"
#include "support/test_session.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

struct Arrow : Module, QuestPointer {
    bool has_quest_arrow() const override { return points; }
    // Emits the signal like a real change, so the journal can disable its button again.
    void clear_quest_arrow() override {
        points = false;
        quest_changed.emit();
    }
    bool points = false;
};
// Keeps the last request as one line of text, place and label together, for a single comparison.
struct Map : Module, MapFace {
    void show_mark(Vec2 place, const std::string& text) override {
        shown = fmt::format("{} {} {}", place.x, place.y, text);
    }
    std::string shown;
};

const Modules MODULES = modules_of<Arrow, QuestsWindow, Map>();

class QuestsWindowTest : public testing::Test, protected TestSession {
protected:
    static constexpr int BELL = 1, LANTERNS = 2, UNKNOWN = 77, SHELL = 5, OIL = 6;

    QuestsWindowTest() {
        WorldFiles content(files);
        // The steps 1, 3 and 10 leave gaps, and step 3 has no place of its own; the tests rely on
        // both.
        content.write("data/quests.json", R"({
            "1": {"name": "Bell", "lvl_min": 5, "npc": 3, "npc_loc": [10, 20], "intro": "Silence.",
                  "items": [5, 6],
                  "steps": {"1": {"title": "Ask", "target": "Crab", "loc": [30, 40, 0]},
                            "3": {"title": "Gather", "goals": [[5, 10], [5, 3]]},
                            "10": {"title": "Ring"}}},
            "2": {"name": "Lanterns", "steps": {}}})");
        content.write("data/npcs.json", R"({"3": {"name": "Mirta"}})");
        content.write("data/items.json", R"({"5": {"name": "Shell"}, "6": {"name": "Oil"}})");
        enter_world();
        net.drain();
        frame();
        own(1, SHELL, 4);
        own(2, OIL, 1);
    }

    // The object number tells stacks apart, so a second stack of the same item adds to the first
    // instead of replacing it.
    void own(int obj, int id, int count, bool worn = false) {
        const ItemRecord item{.obj = obj, .id = id, .count = count, .equipped = worn};
        say(ItemUpdate{{{ItemUpdate::Entry::ADDED, item}}});
    }
    void say_quests(std::vector<QuestList::Quest> quests, Bytes done = {}) {
        say(QuestList{std::move(quests), std::move(done)});
        frame();
    }
    std::vector<std::string> shown() {
        frame();
        return shown_texts(journal);
    }

    UiRoot& root = open<UiRoot>(MODULES);
    QuestsWindow& journal = *module<QuestsWindow>(root);
    Map& map = *module<Map>(root);
    Arrow& arrow = *module<Arrow>(root);
};

TEST_F(QuestsWindowTest, tells_the_step_that_began_last) {
    journal.toggle();
    frame();
    EXPECT_EQ(heard<QuestListRequest>().size(), 1u);
    struct {
        int step;
        const char* text;
    } const cases[]{{0, "Silence."}, {1, "Ask"}, {2, "Ask"}, {9, "Gather"}, {12, "Ring"}};
    // The text comes from the last described step not beyond the current one: 2 gives step 1, 9
    // gives step 3, 12 gives step 10. Before the first step the intro is shown.
    for (const auto& [step, text] : cases) {
        say_quests({{BELL, step}}, {0x07, 0x80});
        EXPECT_THAT(shown(), Contains(text)) << step;
    }
    // Finished quests are set bits: three in 0x07 and one in 0x80 make 4.
    EXPECT_THAT(shown(), Contains("активных 1 · выполнено 4"));
    // The data gives only the lower level, 5; the upper one falls back to 80.
    EXPECT_THAT(shown(), Contains("ур. 5-80 · выдаёт: Mirta · этап 12"));
    say_quests({{UNKNOWN, 3}});
    EXPECT_THAT(shown(), Contains("Квест #77"));
    EXPECT_THAT(shown(), Contains("Этап 3"));
    EXPECT_THAT(shown(), Contains("Описание этапа отсутствует в данных клиента."));
}

TEST_F(QuestsWindowTest, counts_what_is_to_be_gathered) {
    journal.open();
    say_quests({{BELL, 3}});
    EXPECT_THAT(shown(), Contains("4 / 10"));
    // A count is not capped at its goal, so both goals for shells show the 4 that are owned.
    EXPECT_THAT(shown(), Contains("4 / 3"));
    EXPECT_THAT(shown(), Contains("x1"));
    // The worn stack of 100 does not count: 4 + 6 = 10.
    own(3, SHELL, 100, true);
    own(4, SHELL, 6);
    EXPECT_THAT(shown(), Contains("10 / 10"));
}

TEST_F(QuestsWindowTest, shows_places_on_the_map) {
    say_quests({{BELL, 1}, {LANTERNS, 1}, {UNKNOWN, 1}});
    // Lanterns has no steps and quest 77 no data, so only Bell yields a mark.
    ASSERT_EQ(journal.map_marks().size(), 1u);
    EXPECT_EQ(journal.map_marks()[0].target, "Crab");
    journal.open();
    frame();
    tap(*button("На карте"));
    EXPECT_EQ(map.shown, "30 40 Crab");
    EXPECT_FALSE(journal.is_open());
    // Step 3 has no place, so the button leads to the giver of the quest at (10, 20), under the
    // quest's name.
    say_quests({{BELL, 3}});
    journal.open();
    frame();
    tap(*button("На карте"));
    EXPECT_EQ(map.shown, "10 20 Bell");
}

TEST_F(QuestsWindowTest, gives_a_quest_up_at_the_second_press) {
    journal.open();
    say_quests({{BELL, 1}, {LANTERNS, 1}});
    const auto rows = [this] { return journal.find_below<ListRow>()->parent(); };
    tap(*button("Отказаться"));
    // Choosing another quest takes back the first press. The next press therefore asks again, and
    // only the confirmation sends the message, for the quest chosen now.
    tap(static_cast<ListRow&>(*rows()->children()[1]));
    frame();
    tap(*button("Отказаться"));
    frame();
    EXPECT_THAT(heard<QuestAbort>(), IsEmpty());
    tap(*button("Точно отказаться?"));
    frame();
    const auto given_up = heard<QuestAbort>();
    ASSERT_EQ(given_up.size(), 1u);
    EXPECT_EQ(given_up[0].id, LANTERNS);
}

TEST_F(QuestsWindowTest, tells_of_news_until_they_are_read) {
    // The mark arrives before the list that contains the quest, and it must not be lost.
    say(QuestMarked{LANTERNS});
    say_quests({{BELL, 1}, {LANTERNS, 1}});
    say(QuestInfoShown{});
    EXPECT_TRUE(journal.is_open());
    EXPECT_THAT(shown(), Contains("● Lanterns"));
    const auto& rows = journal.find_below<ListRow>()->parent()->children();
    tap(static_cast<ListRow&>(*rows[1]));
    EXPECT_THAT(shown(), Not(Contains("● Lanterns")));
}

TEST_F(QuestsWindowTest, switches_the_pointer) {
    journal.open();
    EXPECT_THAT(shown(), Contains("Указатель квеста: вкл"));
    tap(*button("Указатель квеста: вкл"));
    EXPECT_THAT(shown(), Contains("Указатель квеста: выкл"));
    // The default is true, so false can only come from a stored value.
    EXPECT_FALSE(kit.settings.value("quest_arrow").as_bool(true));
    EXPECT_TRUE(button("Убрать указатель")->disabled());
    arrow.points = true;
    // Setting the field alone tells nobody; the signal makes the journal look again and enable the
    // button.
    arrow.quest_changed.emit();
    frame();
    tap(*button("Убрать указатель"));
    EXPECT_FALSE(arrow.points);
    EXPECT_TRUE(button("Убрать указатель")->disabled());
}

}  // namespace
}  // namespace kv
