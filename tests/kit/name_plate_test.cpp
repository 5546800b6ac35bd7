/*
 * Checks the plate above a character: the colour of the name, crests, war mark, title and
 * visibility, and then the speech bubble that hangs on the same body. The fixture builds a world
 * with one body and one plate inside a test session. Crests and marks are Sprite3D children of the
 * plate, so the tests read them back from its children after they changed the clan, the relation
 * or the crest store. The bubble tests reuse the fixture and move the clock to see a bubble go.
 */
#include "kit/name_plate.h"

#include <gtest/gtest.h>

#include "engine/base/text.h"
#include "engine/files/image_codec.h"
#include "engine/scene/sprite3d.h"
#include "kit/speech_bubble.h"
#include "net/actor_info.h"
#include "net/crest_messages.h"
#include "support/test_session.h"
#include "support/world_files.h"

namespace kv {
namespace {

class NamePlateTest : public testing::Test {
protected:
    // Collects the sprites in the order of the children. The pointers do not own anything, so the
    // tests ask again after each change to the plate.
    std::vector<Sprite3D*> signs() {
        std::vector<Sprite3D*> found;
        for (const auto& child : plate.children())
            if (auto* sign = dynamic_cast<Sprite3D*>(child.get())) found.push_back(sign);
        return found;
    }
    // Stands in for the server's answer: a white crest of the right size goes into the store in
    // its encoded form, and the plate has to notice by itself.
    void arrive(std::int32_t crest, CrestOf whose) {
        const auto [width, height] = crest_size(whose);
        client.kit.crests.store(crest, encode_crest_dds(Image(width, height, WHITE), whose), whose);
    }

    TestSession client;
    World3D& world = client.tree.root().make<World3D>();
    Node3D& body = world.make<Node3D>();
    NamePlate& plate = body.make<NamePlate>("Anna");
};

TEST(NameColour, tells_the_repute_of_a_player) {
    // Lets the expected colours be written in red, green, blue order, whereas name_color has red
    // in its lowest byte: 0x0000FF is red.
    const auto eight_bits = [](int r, int g, int b) {
        return Colour::hex(static_cast<std::uint32_t>(r << 16 | g << 8 | b));
    };
    // Recommendations take their number from red and half of it from green, so 10 gives 245, 250,
    // 255; 300 counts as 255 and gives 0, 128, 255. A name_color goes before recommendations,
    // karma before the PvP flag, and the flag before recommendations.
    const std::pair<Repute, Colour> CASES[]{
        {{}, WHITE},
        {{.recommendations = 10}, eight_bits(245, 250, 255)},
        {{.recommendations = 300}, eight_bits(0, 128, 255)},
        {{.name_color = 0x00FF00, .recommendations = 5}, eight_bits(0, 255, 0)},
        {{.name_color = 0x0000FF}, eight_bits(255, 0, 0)},
        {{.karma = 1, .pvp_flag = 1}, {1, 0.28f, 0.25f}},
        {{.pvp_flag = 2, .recommendations = 9}, {0.78f, 0.45f, 1}}};
    for (const auto& [repute, colour] : CASES)
        EXPECT_EQ(name_colour(repute), colour) << repute.name_color << repute.recommendations;
}

TEST_F(NamePlateTest, crests_take_their_places_as_they_arrive) {
    ClanPlate clan;
    clan.clan_id = 1, clan.crest = 5, clan.ally_id = 2, clan.ally_crest = 6;
    plate.set_clan(clan);
    EXPECT_TRUE(signs().empty());
    arrive(6, CrestOf::alliance);
    ASSERT_EQ(signs().size(), 1);
    // Remembered to show that the alliance's crest comes back to exactly this place when the
    // clan's has gone.
    const float alone = signs()[0]->offset().x;
    arrive(5, CrestOf::clan);
    ASSERT_EQ(signs().size(), 2);
    EXPECT_LT(signs()[0]->offset().x, alone) << "the clan's stands between it and the name";
    EXPECT_GT(signs()[1]->offset().x, signs()[0]->offset().x);
    // The crest number stays at 5; without a clan it must not be shown.
    clan.clan_id = 0;
    plate.set_clan(clan);
    ASSERT_EQ(signs().size(), 1);
    EXPECT_EQ(signs()[0]->offset().x, alone);
}

TEST_F(NamePlateTest, a_crest_that_the_server_has_not_sent_is_asked_for_again) {
    client.enter_world();
    // Takes out what was requested on entering, so that the loop counts its own requests.
    client.heard<ClanCrestRequest>();
    ClanPlate clan;
    clan.clan_id = 1, clan.crest = 5;
    for (int i = 0; i < 2; ++i) {
        plate.set_clan(clan);
        client.frame();
        EXPECT_EQ(client.heard<ClanCrestRequest>().size(), 1u);
        // One millisecond past the retry time. The second round sets the very same clan, so the
        // request must depend on the crest still lacking and not on a change.
        client.clock.advance(Crests::REQUEST_RETRY_MS + 1);
    }
}

TEST_F(NamePlateTest, a_war_is_marked_beside_the_title) {
    WorldFiles(client.files).write("ui/zrui_ch3/_list.json", R"([
        ["pledge.war_double", "double.png", 16, 16, 16, 16],
        ["pledge.war_single", "single.png", 16, 16, 16, 16]])");
    const Bytes picture = encode_png(Image(16, 16, WHITE), 1);
    for (const char* file : {"double", "single"})
        WorldFiles(client.files).write(fmt::format("ui/zrui_ch3/{}.png", file), text_of(picture));
    // Two bits, 0x10000 and 0x8000. With 0x10000 alone the mark must have another texture, though
    // the two files hold the same white square.
    plate.set_relation(0x18000);
    ASSERT_EQ(signs().size(), 1);
    const auto both = signs()[0]->texture();
    EXPECT_EQ(signs()[0]->offset().x, 0);
    plate.set_relation(0x10000);
    EXPECT_NE(signs()[0]->texture(), both);
    ClanPlate clan;
    clan.title = "Baron";
    plate.set_clan(clan);
    // Without a title the mark is in the middle; a title pushes it to the left.
    EXPECT_LT(signs()[0]->offset().x, 0);
    plate.set_relation(0);
    EXPECT_TRUE(signs().empty());
}

TEST_F(NamePlateTest, titles_stand_above_the_names_of_players_and_below_those_of_others) {
    for (const bool npc : {false, true}) {
        auto& other = body.make<NamePlate>("Marla");
        const float bare = other.top();
        ClanPlate clan;
        clan.npc = npc;
        clan.title = "Innkeeper";
        other.set_clan(clan);
        EXPECT_EQ(other.child<Label3D>()->offset().y < 0, npc);
        // A title above the name raises the top of the plate, one below leaves it as it was.
        EXPECT_EQ(other.top() == bare, npc);
    }
}

TEST_F(NamePlateTest, names_are_shown_as_the_player_wants) {
    auto& own = body.make<OwnNamePlate>();
    own.set_player({.name = "Anna", .col_height = 50}, -0.5f);
    EXPECT_EQ(own.text(), "Anna");
    // The second argument is the height of the feet, a col_height of 50 adds 1, and 0.1 is the
    // gap: 0.6 in all.
    EXPECT_FLOAT_EQ(own.position().y, -0.5f + 1 + 0.1f);
    auto& settings = client.kit.settings;
    settings.set_value("self_name", false);
    EXPECT_FALSE(own.visible());
    EXPECT_TRUE(plate.visible());
    settings.set_value("self_name", true);
    settings.set_value("names", false);
    // self_name is on again here, so "names" overrules it for the own plate.
    EXPECT_FALSE(own.visible());
    EXPECT_FALSE(plate.visible());
}

// --- what they say ---

class SpeechBubbleTest : public NamePlateTest {
protected:
    // Looked up anew each time, since a bubble frees itself when its time is over.
    SpeechBubble* bubble() { return body.child<SpeechBubble>(); }
    std::string said() { return bubble() ? bubble()->text().text() : ""; }
};

TEST_F(SpeechBubbleTest, lasts_for_a_while_after_the_last_message) {
    // Nothing but white space makes no bubble at all.
    SpeechBubble::say(body, " \r\n\t ");
    EXPECT_EQ(bubble(), nullptr);
    SpeechBubble::say(body, "One\ntwo");
    EXPECT_EQ(said(), "One two");
    client.advance(5000);
    SpeechBubble::say(body, "Three");
    client.advance(5000);
    // Ten seconds after the first message and five after the second. The bubble is gone 8.1
    // seconds after the last one, so it could not have lived this long without its time starting
    // again.
    EXPECT_EQ(said(), "Three");
    client.advance(3100);
    EXPECT_EQ(bubble(), nullptr);
}

TEST_F(SpeechBubbleTest, has_three_lines_at_most) {
    // One word without blanks, so the lines have to be broken inside it. Two line breaks make
    // three lines, and the dots show that the rest was cut off.
    SpeechBubble::say(body, std::string(400, 'w'));
    EXPECT_EQ(std::ranges::count(said(), '\n'), 2);
    EXPECT_TRUE(said().ends_with("..."));
    auto& fonts = *client.fonts;
    for (const auto& line : text::split(said(), "\n")) EXPECT_LE(fonts.width(line, 22), 230);
    SpeechBubble::say(body, "short");
    EXPECT_EQ(said(), "short");
}

}  // namespace
}  // namespace kv
