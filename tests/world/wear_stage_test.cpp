/*
 * Tries items on a figure and checks what it wears in the end. The fixture mounts the figure
 * files, dresses the own character in sword, shield and legs, and finds the stage's figure. worn()
 * tries items on, runs frames until the figure no longer waits and returns its key, to be compared
 * with the one key_of() builds from paperdoll places.
 */
#include "world/wear_stage.h"

#include "engine/ui/label.h"
#include "figures/player_look.h"
#include "support/figure_client.h"
#include "support/loopback_server.h"
#include "support/test_session.h"
#include "world/own_character.h"
#include "world/stage_figure.h"

namespace kv {
namespace {

constexpr std::int32_t RING = 889, SPEAR = 151, SHIELD = 110, COSTUME = 6408, LEGS = 1147;
// Bits for places of the body; FINGERS holds two of them.
constexpr std::uint32_t FINGERS = 0x30, HAND = 0x80, BOTH_HANDS = 0x4000, WHOLE_BODY = 0x20000;

struct TryingOn : testing::Test, TestSession {
    TryingOn() {
        own_character.info.paperdoll[7] = SWORD;
        own_character.info.paperdoll[8] = SHIELD;
        own_character.info.paperdoll[11] = LEGS;
        stage.set_size({300, 480});
        frame();
    }
    // Waits for it, too.
    std::string worn(const std::vector<OfferedItem>& items) {
        stage.try_on(items);
        EXPECT_TRUE(eventually([&] {
            frame();
            return !figure.waits();
        }));
        return figure.key();
    }
    std::string key_of(const std::map<int, std::int32_t>& places) const {
        std::array<std::int32_t, 17> paperdoll{};
        for (const auto& [place, item] : places) paperdoll[place] = item;
        return PlayerLook{.model = figures.look.player_model(0, 0, 0),
                          .items = paperdoll_slots(paperdoll)}
            .key();
    }

    // Mounting comes first, so that Figures finds its files when it is made.
    Figures figures = [this] {
        files.mount(figure_content());
        return Figures(core, *this);
    }();
    OwnCharacter& own_character = tree.root().make<OwnCharacter>();
    WearStage& stage = tree.root().make<WearStage>(tree.root());
    StageFigure& figure = *stage.find_below<StageFigure>();
};

TEST_F(TryingOn, covers_what_is_in_the_way) {
    // The spear takes places 7 and 14 and drives out the shield at 8.
    EXPECT_EQ(worn({{SPEAR, BOTH_HANDS}}), key_of({{7, SPEAR}, {14, SPEAR}, {11, LEGS}}));
    EXPECT_EQ(worn({{COSTUME, WHOLE_BODY}}), key_of({{7, SWORD}, {8, SHIELD}, {10, COSTUME}}));
    // The sword ends the spear's hold on 14, but the shield does not come back.
    EXPECT_EQ(worn({{SPEAR, BOTH_HANDS}, {SWORD, HAND}}), key_of({{7, SWORD}, {11, LEGS}}))
        << "the last one counts";
}

TEST_F(TryingOn, is_offered_only_for_what_can_be_seen) {
    const auto can = [&](OfferedItem item) { return can_try_on(stage, {&item, 1}); };
    EXPECT_TRUE(can({SWORD, HAND}));
    EXPECT_FALSE(can({RING, FINGERS}));
    // Both the item and its place count, so a sword meant for the fingers is turned down.
    EXPECT_FALSE(can({SWORD, FINGERS}));
    EXPECT_FALSE(can({999'999, HAND}));
}

TEST_F(TryingOn, keeps_the_figure_for_the_same_things) {
    worn({{SWORD, HAND}});
    const Node3D* body = figure.body();
    worn({{SWORD, HAND}});
    // The same pointer means that the body was not built again.
    EXPECT_EQ(figure.body(), body);
    picture("try_on");
    stage.clear();
    frame();
    EXPECT_EQ(figure.body(), nullptr);
}

}  // namespace
}  // namespace kv
