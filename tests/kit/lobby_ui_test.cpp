/*
 * Checks what the lobby helper adds to a screen: two nodes for a plain background, three more when
 * a number is passed along, and a logo that has a label when a font size is given.
 */
#include "kit/lobby_ui.h"

#include <gtest/gtest.h>

#include "engine/ui/label.h"
#include "engine/ui/picture.h"
#include "support/test_client.h"

namespace kv {
namespace {

TEST(Lobby, shows_the_logo_and_the_name_where_it_is_asked_for) {
    TestClient client;
    LobbyUi& lobby = client.kit.lobby;
    auto& screen = client.open<Control>();
    lobby.add_background(screen);
    EXPECT_EQ(screen.children().size(), 2);
    lobby.add_background(screen, 0.2f);
    EXPECT_EQ(screen.children().size(), 5);

    const auto& plain = lobby.logo(screen, 96);
    EXPECT_TRUE(plain.child<Picture>());
    EXPECT_FALSE(plain.child<Label>());
    auto* name = lobby.logo(screen, 150, 56).child<Label>();
    ASSERT_TRUE(name);
    EXPECT_EQ(name->style(Measure::font_size), 56);

    // Both requests for the missing file fail, but one warning is expected for the two.
    client.expected_warnings = 1;
    EXPECT_FALSE(lobby.texture("missing.png"));
    EXPECT_FALSE(lobby.texture("missing.png"));
}

}  // namespace
}  // namespace kv
