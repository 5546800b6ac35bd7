/*
 * Selects targets by packets in a small world and reads what TargetPanel then shows: the name, the
 * life, lines added by other modules and the cross that closes it. The fixture holds one beast and
 * one player, and shown() draws a frame before it reads, so that the panel has caught up. The
 * tests below the fixture build worlds of their own, one with a party module and one to tap
 * through the panel.
 */
#include "hud/target_panel.h"

#include <gmock/gmock.h>

#include "engine/scene/camera.h"
#include "engine/ui/label.h"
#include "faces/party.h"
#include "kit/hud_element.h"
#include "support/shown_texts.h"
#include "support/test_world.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

class TargetPanelTest : public testing::Test, protected TestWorld {
protected:
    static constexpr std::int32_t WOLF = 7, RORIK = 8;

    TargetPanelTest() : TestWorld(modules_of<TargetPanel>()) {
        say_npc(WOLF, {300, 0, 0});
        say_player(RORIK, {0, 300, 0});
    }

    void select(std::int32_t obj, int code = 0) {
        say(TargetSelected{obj, static_cast<std::int16_t>(code)});
    }
    // Two pairs of key and value follow the object: 9 goes with the life and 10 with its maximum.
    void say_life(std::int32_t obj, int hp, int max_hp) {
        say(Packet(0x0E).d(obj).d(2).d(9).d(hp).d(10).d(max_hp));
    }
    std::vector<std::string> shown() {
        frame();
        return shown_texts(panel);
    }

    TargetPanel& panel = *module<TargetPanel>(world);
};

// No percentage stands there until the beast's life is told. A player's life is told too but not
// shown, and an object that the world does not know goes by its number.
TEST_F(TargetPanelTest, shows_the_life_of_beasts_and_not_of_players) {
    EXPECT_THAT(shown(), ElementsAre());
    select(WOLF);
    EXPECT_THAT(shown(), ElementsAre("Wolf", "i", "×"));
    // 1 of 3 is 33.3 and shows 33%. 1 of 200 is only 0.5 and must show 1%, since 0% is how a dead
    // beast looks.
    struct {
        int hp, max_hp;
        const char* text;
    } const cases[]{{1, 3, "33%"}, {1, 200, "1%"}, {200, 200, "100%"}};
    for (const auto& [hp, max_hp, text] : cases) {
        say_life(WOLF, hp, max_hp);
        EXPECT_THAT(shown(), Contains(text));
    }
    say(Die{WOLF});
    EXPECT_THAT(shown(), Contains("0%"));

    select(RORIK);
    say_life(RORIK, 50, 100);
    EXPECT_THAT(shown(), ElementsAre("Rorik", "×"));
    select(12345);
    EXPECT_THAT(shown(), ElementsAre("#12345", "×"));
    select(ME);
    EXPECT_THAT(shown(), ElementsAre("Anna", "×"));
}

// Another module adds its own row through the face. The row has to lie within the area of the hud
// control, and hiding it must leave the panel's size as it was.
TEST_F(TargetPanelTest, shows_what_others_know_of_the_target_below_its_name) {
    Row& clan = module<TargetPanelFace>(world)->add_line();
    clan.make<Label>("Northmen");
    select(RORIK);
    EXPECT_THAT(shown(), ElementsAre("Rorik", "Northmen", "×"));
    const Rect inside = hud_control(world, "target")->screen_rect();
    EXPECT_TRUE(inside.contains(clan.screen_rect().at));
    picture("target");
    clan.set_visible(false);
    frame();
    EXPECT_EQ(panel.panel().size(), inside.size) << "what stands below would jump";
}

// The name is the first label below the panel, and one label serves all the selections. Neighbours
// such as 2 and 3, or 8 and 9, lie on either side of a change of colour.
TEST_F(TargetPanelTest, tells_strong_foes_by_their_colour) {
    Label& name = *panel.find_below<Label>();
    struct {
        int code;
        std::uint32_t colour;
    } const cases[]{{-9, 0xff4040}, {-6, 0xff8a80}, {-3, 0xffd060}, {2, 0xffffff},
                    {3, 0x70a8ff},  {8, 0x70e070},  {9, 0xa0a0a0}};
    for (const auto& [code, colour] : cases) {
        select(WOLF, code);
        EXPECT_EQ(name.style(Tone::text), Colour::hex(colour)) << code;
    }
    // Code -9 turned the wolf's name red. This npc and the player keep colours of their own
    // whatever the code says.
    say_npc(9, {200, 200, 0}, false);
    select(9, -9);
    EXPECT_EQ(name.style(Tone::text), Colour::hex(0xa8d8ff));
    select(RORIK, -9);
    EXPECT_EQ(name.style(Tone::text), Colour::hex(0xe0e0e0));
}

TEST_F(TargetPanelTest, closes_when_the_target_is_gone) {
    select(WOLF);
    // The deletion of some other object must leave the target alone.
    say(DeleteObject{55});
    EXPECT_EQ(panel.target(), WOLF);
    say(DeleteObject{WOLF});
    EXPECT_THAT(shown(), ElementsAre());

    // This packet sets the player's own target as well: an object selects it, and 0 clears it.
    say(Packet(0x29).d(ME).d(RORIK));
    EXPECT_THAT(shown(), Contains("Rorik"));
    say(Packet(0x29).d(ME).d(0));
    EXPECT_THAT(shown(), ElementsAre());

    select(RORIK);
    frame();
    // Takes away what was sent so far, so that the count below is that of the tap alone.
    heard<TargetCancelRequest>();
    tap(*button("×"));
    EXPECT_THAT(shown(), ElementsAre());  // without an answer
    EXPECT_EQ(heard<TargetCancelRequest>().size(), 1u);
}

// Only the list of members matters here. The world is never told of 12345, so without a party the
// panel would show "#12345", as it does above.
struct Party : Module, PartyFace {
    bool in_party() const override { return true; }
    std::vector<PartyMember> members() const override { return {{12345, "Ждана"}}; }
    std::int32_t leader() const override { return 12345; }
    void invite(const std::string&) override {}
    void leave() override {}
    int loot() const override { return 0; }
    int invite_loot() const override { return 0; }
    void set_invite_loot(int) override {}
    std::string loot_name(int) const override { return {}; }
};

TEST(TargetPanels, name_a_party_member_who_is_far_away) {
    TestWorld test(modules_of<TargetPanel, Party>());
    test.say(TargetSelected{12345, 0});
    test.frame();
    EXPECT_THAT(shown_texts(*module<TargetPanel>(test.world)), ElementsAre("Ждана", "×"));
}

// The same point on the panel is tapped twice. With nobody behind it the tap asks for nothing;
// once the body stands there, the tap must reach it and send one request.
TEST(TargetPanels, let_who_stands_behind_them_be_tapped_again) {
    constexpr std::int32_t MIRTA = 7;
    TestWorld test(modules_of<TargetPanel>());
    test.say_npc(MIRTA, {0, -300, 0}, false);
    test.say(TargetSelected{MIRTA, 0});
    test.frame();
    const Vec2 name = module<TargetPanel>(test.world)->panel().screen_rect().at + Vec2(60, 30);
    test.tap(name);
    EXPECT_TRUE(test.heard<ActionRequest>().empty());
    Node3D& body = *test.world.entities.actor(MIRTA)->body;
    // Four units along the ray through the tapped point, and lowered by 0.3 so that the ray meets
    // the body above its origin and not at its feet.
    body.set_position(test.world.camera().ray_through(name).at(4) - Vec3(0, 0.3f, 0));
    test.tap(name);
    EXPECT_EQ(test.heard<ActionRequest>().size(), 1u);
}

}  // namespace
}  // namespace kv
