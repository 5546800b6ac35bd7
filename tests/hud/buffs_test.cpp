/*
 * Sends effect messages to a small world of hud modules and reads back which skills the rows show,
 * where they stand and what a tap on them does. Row 0 holds passing buffs, row 1 the lasting and
 * harmful effects, and row 2 what harms the target. The helpers look the rows up anew at each call
 * and name them by these numbers. Expiry, shrinking and the closing of the card depend on the
 * seconds that a test lets run.
 */
#include "hud/buffs.h"

#include <gmock/gmock.h>

#include "hud/effect_card.h"
#include "hud/hud.h"
#include "hud/target_panel.h"
#include "kit/effect_row.h"
#include "kit/hud_element.h"
#include "net/effect_messages.h"
#include "support/shown_texts.h"
#include "support/test_world.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;

// Where the minimap stands.
struct Map : Module {
    static constexpr std::string_view MODULE = "17_minimap";

    // A bare box takes the minimap's place, marked with the id by which the tests look it up and
    // the rows must keep clear of it.
    void ready() override {
        auto& box = make<Control>();
        box.set_min_size(Vec2(164));
        box.dock({1, 0}, {106, 30});
        mark_hud(box, {.id = "minimap"});
    }
};

class BuffsTest : public testing::Test, protected TestWorld {
protected:
    // STAYS is a time left that does not run out, shown as "бессрочно".
    static constexpr int KEPT = 1323, ALSO_KEPT = 438, STAYS = -1;

    BuffsTest() : TestWorld(modules_of<Hud, TargetPanel, Buffs, Map>()) {}

    // Skills from 20 on, for ten minutes each.
    void say_buffs(int count, std::vector<EffectInfo> others = {}) {
        // The others come first in the message, so a test can put effects ahead of skill 20. A
        // count of 0 without others sends an empty list, which clears the rows.
        for (int i = 0; i < count; ++i) others.push_back({20 + i, 1, 600});
        say(AbnormalStatusUpdate{others});
        frame();
    }
    // Skill ids of one row from left to right. The row must exist, as the index is not checked.
    std::vector<int> skills(int row) {
        std::vector<int> found;
        for (int i = 0; i < rows()[row]->count(); ++i)
            found.push_back(rows()[row]->cell(i).effect().skill);
        return found;
    }
    std::vector<EffectRow*> rows() {
        std::vector<EffectRow*> found;
        for (const auto& child : buffs.children())
            if (auto* row = dynamic_cast<EffectRow*>(child.get())) found.push_back(row);
        return found;
    }
    void tap_cell(int row, int index) {
        run(0.32);  // quicker taps count as one
        tap(rows()[row]->cell(index));
        frame();
    }
    bool has_card() { return buffs.child<EffectCard>()->visible(); }

    Buffs& buffs = *module<Buffs>(world);
};

TEST_F(BuffsTest, stand_in_two_rows_the_lasting_ones_first) {
    // The message carries DEBUFF, 1323, 438, 20, 21 in this order, yet the second row must show
    // 438, 1323, DEBUFF.
    say_buffs(2, {{DEBUFF, 1, 30}, {KEPT, 1, 600}, {ALSO_KEPT, 1, STAYS}});
    say(ShortBuffStatusUpdate{99, 1, 15});
    frame();
    EXPECT_THAT(skills(0), ElementsAre(99, 20, 21));
    EXPECT_THAT(skills(1), ElementsAre(ALSO_KEPT, KEPT, DEBUFF));
    EXPECT_TRUE(buffs.has_effect(99));
    EXPECT_TRUE(buffs.has_effect(DEBUFF));
    // 31 seconds outlast the 15 of skill 99 and the 30 of DEBUFF, but not the endless one.
    run(31);
    EXPECT_FALSE(buffs.has_effect(99));
    EXPECT_FALSE(buffs.has_effect(DEBUFF));
    EXPECT_TRUE(buffs.has_effect(ALSO_KEPT));
    say(ShortBuffStatusUpdate{});
    frame();
    EXPECT_THAT(skills(0), ElementsAre(20, 21));
}

TEST_F(BuffsTest, wrap_and_push_the_target_aside) {
    // Cells are 28 wide with gaps of 2, so 12 columns take 12 * 30 - 2 = 358. Thirteen buffs need
    // two lines both at 12 columns and at 9.
    const auto size_of = [](int columns, int lines) {
        return Vec2(columns * 30 - 2, lines * 30 - 2);
    };
    say_buffs(13);
    run(1);
    EXPECT_EQ(rows()[0]->screen_rect().size, size_of(12, 2));

    say_npc(7, {300, 0, 0});
    say(TargetSelected{7});
    run(1);
    const auto& panel = module<TargetPanel>(world)->panel();
    const Rect row = rows()[0]->screen_rect();
    EXPECT_EQ(row.size, size_of(9, 2));  // so that the target does not hide the map
    EXPECT_FALSE(row.overlaps(panel.screen_rect()));
    EXPECT_FALSE(row.overlaps(module<Hud>(world)->panel().screen_rect()));
    EXPECT_FALSE(panel.screen_rect().overlaps(hud_control(world, "minimap")->screen_rect()));
    say_buffs(0);
    run(1);
    EXPECT_EQ(panel.screen_rect().centre().x, 640);
    say_buffs(50);
    EXPECT_THAT(shown_texts(buffs), Contains("+2"));
}

TEST_F(BuffsTest, find_room_on_small_screens_and_beside_a_panel_that_was_moved) {
    struct {
        float scale;
        Vec2 moved;  // the own panel
        bool large;
    } const cases[]{{1.25f, {0, 0}, false},  {1.25f, {0, 0}, true},  {0.9f, {500, 0}, false},
                    {0.9f, {800, 0}, false}, {1, {900, 400}, false}, {1, {0, 560}, true}};
    say_npc(7, {300, 0, 0});
    say(TargetSelected{7});
    for (const auto& [scale, moved, large] : cases) {
        SCOPED_TRACE(fmt::format("{} {} {} {}", scale, moved.x, moved.y, large));
        ui.set_content_scale(scale);
        kit.hud.put_element("hud", {.shift = moved});
        kit.hud.save();
        // Both rows are filled, 24 buffs above and 8 debuffs below, to make the search for room
        // hard.
        say_buffs(24, std::vector<EffectInfo>(8, {DEBUFF, 1, 30}));
        run(1.1);
        if (large) tap_cell(0, 0);
        run(1.1);
        std::vector<Rect> all{hud_control(world, "hud")->screen_rect(),
                              hud_control(world, "target")->screen_rect(),
                              hud_control(world, "minimap")->screen_rect()};
        // The rows come after the three panels, so all[3] is the first row and all[4] the second.
        for (const int row : {0, 1}) all.push_back(rows()[row]->screen_rect());
        for (std::size_t i = 0; i < all.size(); ++i) {
            // A rectangle that clamping leaves unchanged lies wholly on the screen.
            EXPECT_EQ(all[i].clamped_into({{0, 0}, ui.size()}), all[i]) << i;
            for (std::size_t j = 0; j < i; ++j)
                EXPECT_FALSE(all[i].overlaps(all[j])) << i << " over " << j;
        }
        EXPECT_GE(all[3].size.x, 6 * 30 - 2);
        // A row enlarged by the tap needs this time to shrink before the next case.
        run(8);
    }
}

TEST_F(BuffsTest, grow_at_a_tap_and_tell_more_at_the_next) {
    say_buffs(3);
    // The first tap enlarges the cells from 28 to 48, the second opens the card, the third closes
    // it and the fourth opens it again. After 5.6 seconds the card is gone but the row still
    // large, and 4 seconds later it is small.
    tap_cell(0, 1);
    EXPECT_EQ(rows()[0]->count(), 3);
    EXPECT_EQ(rows()[0]->screen_rect().size.y, 48);
    EXPECT_FALSE(has_card());
    tap_cell(0, 1);
    EXPECT_TRUE(has_card());
    picture("effects");
    tap_cell(0, 1);
    EXPECT_FALSE(has_card());
    tap_cell(0, 1);
    run(5.6);
    EXPECT_FALSE(has_card());
    EXPECT_EQ(rows()[0]->screen_rect().size.y, 48);
    run(4);
    EXPECT_EQ(rows()[0]->screen_rect().size.y, 28);
}

TEST_F(BuffsTest, are_dispelled_by_their_skill_whatever_has_come_before_them) {
    say_buffs(3);
    tap_cell(0, 0);
    // The card now tells of skill 22. The next message puts skill 50 in front and moves 22 from
    // cell 2 to cell 3, so a card that remembered the cell would dispel 21.
    tap_cell(0, 2);
    say_buffs(3, {{50, 1, 60}});
    ASSERT_TRUE(has_card());
    // Empties what was heard so far, so that the count below is of this tap alone.
    heard<BypassRequest>();
    tap(*button("Снять бафф"));
    frame();
    const auto asked = heard<BypassRequest>();
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_EQ(asked[0].command, "_dispel:22,1");
    tap_cell(0, 1);
    say_buffs(0);
    EXPECT_FALSE(has_card());
}

TEST_F(BuffsTest, show_what_harms_the_target) {
    say_npc(7, {300, 0, 0});
    say(TargetSelected{7});
    const std::vector<EffectInfo> effects{{DEBUFF, 1, 30}, {10, 1, 30}};
    // Actor 8 is not the target, so its effects must not appear. For actor 7 the row shows DEBUFF
    // and leaves out skill 10.
    say(PartySpelled{0, 8, effects});
    EXPECT_THAT(skills(2), ElementsAre());
    say(PartySpelled{0, 7, effects});
    EXPECT_THAT(skills(2), ElementsAre(DEBUFF));
    run(1);
    tap_cell(2, 0);
    EXPECT_TRUE(has_card());
    EXPECT_FALSE(button("Снять бафф")->visible());
    say(TargetCleared{ME});
    EXPECT_THAT(skills(2), ElementsAre());
    EXPECT_FALSE(has_card());
}

TEST_F(BuffsTest, tell_their_time_and_level_in_words) {
    struct {
        int seconds;
        const char *brief, *exact;
    } const times[]{{3600, "1ч", "1:00:00"},
                    {59, "59с", "0:59"},
                    {61, "1м", "1:01"},
                    {0, "0с", "0:00"},
                    {-1, "", "бессрочно"}};
    for (const auto& [seconds, brief, exact] : times) {
        const LastingEffect effect(buffs, {1, 1, seconds});
        EXPECT_EQ(effect.time_left(buffs), brief);
        EXPECT_EQ(effect.exact_time_left(buffs), exact);
    }
    // Above 100 the level carries the enchantment in runs of forty: 140 is (140 - 101) % 40 + 1 =
    // 40, and 141 begins again at 1.
    struct {
        std::uint16_t level;
        const char* text;
    } const levels[]{{100, "ур. 100"},
                     {101, "заточка +1"},
                     {140, "заточка +40"},
                     {141, "заточка +1"},
                     {181, "заточка +1"}};
    for (const auto& [level, text] : levels)
        EXPECT_EQ(LastingEffect(buffs, {1, level, 1}).level_text(buffs), text);
}

}  // namespace
}  // namespace kv
