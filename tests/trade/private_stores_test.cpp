/*
 * Lets a server tell a test world about sellers and checks the banners over their heads, the words
 * on them and the player's own store. Whether somebody trades, and in what way, comes with the
 * description of the player; the words come with a separate sign, and the two may arrive in either
 * order. Later tests cover the question whether to close the own store and the messages that
 * follow.
 */
#include "trade/private_stores.h"

#include <gmock/gmock.h>

#include "engine/scene/camera.h"
#include "kit/speech_bubble.h"
#include "kit/ui_root.h"
#include "support/test_world.h"
#include "trade/store_banner.h"

namespace kv {
namespace {

constexpr std::int32_t RORIK = 7;

struct Market : testing::Test, TestWorld {
    Market() : TestWorld(modules_of<PrivateStores>()) {}
    void say_seller(int private_store) {
        PlayerInfo info;
        info.obj_id = RORIK;
        info.name = "Rorik";
        info.private_store = static_cast<std::uint8_t>(private_store);
        say(info);
    }
    std::string banner(const Actor& actor) {
        // Time has to pass before the banner follows the news. No banner and an empty one both
        // give an empty text.
        run(0.6);
        const auto* banner = actor.body->child<StoreBanner>();
        return banner ? banner->child<Label3D>()->text() : "";
    }
    const Actor& rorik() { return *world.entities.actor(RORIK); }

    // Bases are built before members, so the tree is already there to be searched.
    PrivateStores& stores = *tree.root().find_below<PrivateStores>();
};

TEST_F(Market, players_show_what_they_trade) {
    say_seller(8);
    EXPECT_EQ(banner(rorik()), "Продажа");
    // Comes while the state still says selling; the words are kept when the state turns to buying.
    say(BuyingSign{{RORIK, "Меха"}});
    say_seller(3);
    EXPECT_EQ(banner(rorik()), "Покупка: Меха") << "the sign stays";
    say_seller(2);
    EXPECT_TRUE(stores.has_store(RORIK));
    say_seller(0);
    EXPECT_EQ(banner(rorik()), "");

    say(WorkshopSign{{RORIK, "Мечи"}});
    EXPECT_TRUE(world.entities.opens_on_second_action(RORIK));
    say(WaitTypeChange{RORIK, WaitTypeChange::STAND, {}});
    EXPECT_FALSE(stores.has_store(RORIK));
    say(WorkshopSign{{ME, "Мечи"}});
    EXPECT_FALSE(world.entities.opens_on_second_action(ME)) << "it is his own";
}

TEST_F(Market, a_description_without_the_store_changes_nothing) {
    say_seller(1);
    say(SellingSign{{RORIK, "Зелья"}});
    PlayerInfo open{.obj_id = RORIK, .name = "Rorik"}, closed = open;
    open.private_store = 1;
    Packet cut = write(closed);
    // The two packets first differ at the byte for the store. Cutting there leaves a description
    // that ends just before it, and the absent field must not be read as 0.
    cut.data.erase(std::ranges::mismatch(cut.data, write(open).data).in1, cut.data.end());
    say(cut);
    EXPECT_EQ(banner(rorik()), "Продажа: Зелья");
    EXPECT_EQ(rorik().store, 1);
}

TEST_F(Market, signs_speak_the_language_that_the_player_has_chosen) {
    say(SellingSign{{RORIK, "Зелья"}});
    say_seller(1);
    ASSERT_EQ(banner(rorik()), "Продажа: Зелья");
    core.i18n.set_language("en");
    EXPECT_EQ(banner(rorik()), "Selling: Зелья");
}

TEST_F(Market, a_seller_who_comes_back_has_one_banner) {
    say_seller(1);
    banner(rorik());
    say(DeleteObject{RORIK});
    EXPECT_FALSE(stores.has_store(RORIK));
    say_seller(0);
    EXPECT_EQ(banner(rorik()), "");

    // Deleting has to drop the words for an id even if no actor ever stood for it.
    say(SellingSign{{99, "Зелья"}});  // of somebody whom one has never seen
    say(DeleteObject{99});
    EXPECT_FALSE(stores.has_store(99));
}

TEST_F(Market, a_sign_is_still_there_when_the_player_comes_back) {
    say_seller(1);
    say(SellingSign{{RORIK, "Зелья"}});
    banner(rorik());
    say(TeleportNotice{ME, {5000, 0, 0}});
    frame();
    say_seller(1);
    EXPECT_EQ(banner(rorik()), "Продажа: Зелья");

    say(TeleportNotice{ME, {0, 0, 0}});
    frame();
    // The words belong to a player; an NPC with the same id must not get them.
    say(NpcInfo{.obj_id = RORIK});
    EXPECT_EQ(banner(rorik()), "") << "somebody else has his number";
}

TEST_F(Market, signs_can_be_read_from_afar_and_give_way_to_nearer_ones) {
    say(SellingSign{{ME, "Зелья"}});
    say_seller(1);
    banner(rorik());
    const auto& own = *world.avatar()->find_below<StoreBanner>();
    const auto& sign = *rorik().body->child<StoreBanner>();
    const Eye eye = world.camera().eye();
    const Vec3 way = own.world_position() - eye.at();
    for (const float farther : {2.0f, 4.0f}) {  // in the same direction
        // The banner's own position may change as it gives way, so the body is placed anew in each
        // of 60 frames. Subtracting sign.position() puts the banner, not the body, at the wanted
        // point.
        for (int i = 0; i < 60; ++i) {
            rorik().body->set_position(eye.at() + way * farther - sign.position());
            frame();
        }
        const float away = glm::dot(sign.world_position() - eye.at(), eye.ahead());
        // The scale grows with the depth, 5 at a depth of 10, so the sign looks equally large from
        // near and far.
        EXPECT_NEAR(sign.place().basis[0].x, away / 2, 0.1f);
        // Divided by its depth, the lift is what the eye sees; the farther sign has to be raised
        // more than twice as much as the own one.
        EXPECT_GT(sign.offset().y / away, own.offset().y / glm::dot(way, eye.ahead()) * 2);
    }
}

TEST_F(Market, what_a_seller_says_can_be_read_below_his_sign) {
    say_seller(1);
    SpeechBubble::say(*rorik().body, "Three for the price of two, only today and only here!");
    banner(rorik());
    const auto& said = *rorik().body->child<SpeechBubble>();
    const auto& sign = *rorik().body->child<StoreBanner>();
    EXPECT_GE(sign.position().y, said.position().y + said.room().end().y);
}

TEST_F(Market, the_own_store_closes_when_it_is_in_the_way) {
    say(SellingSign{{ME, "Зелья"}});
    say(MessageNumber{1065});
    say(MessageNumber{1065});
    press("Закрыть лавку");
    EXPECT_FALSE(stores.has_store(ME));
    // Answered a moment ago, so the same message does not ask again until some seconds have
    // passed; run(8) is long enough.
    say(MessageNumber{1065});
    frame();
    EXPECT_EQ(button("Закрыть лавку"), nullptr) << "he has just been asked";
    run(8);
    say(MessageNumber{1065});
    // Reading the messages takes them out, so what the first press sent is not counted further
    // down.
    heard<CloseSelling>();
    press("Закрыть лавку");
    EXPECT_EQ(heard<CloseWorkshop>().size(), 1) << "nobody knows what it was";

    UserInfo info;
    info.obj_id = ME;
    info.private_store = 1;  // no sign has come
    say(info);
    run(8);
    say(MessageNumber{1065});
    press("Закрыть лавку");
    EXPECT_EQ(heard<CloseSelling>().size(), 1);
}

TEST_F(Market, nobody_is_asked_to_close_what_is_sold_out) {
    say(SellingSign{{ME, "Зелья"}});
    say(MessageNumber{1065});
    frame();
    EXPECT_TRUE(button("Закрыть лавку"));
    // A description whose store is 0 takes the question away together with the store.
    say(UserInfo{.obj_id = ME});
    frame();
    EXPECT_FALSE(button("Закрыть лавку"));
}

TEST_F(Market, the_own_store_is_closed_once_it_is_sold_out) {
    UserInfo info{.obj_id = ME};
    info.private_store = 1;
    say(info);
    say(SellingSign{{ME, "Зелья"}});
    // Repeating the description with the store still at 1 must leave the words alone.
    say(info);
    EXPECT_EQ(stores.store_text(ME), "Зелья");
    info.private_store = 0;
    say(info);
    EXPECT_FALSE(stores.has_store(ME));
}

TEST_F(Market, the_menu_asks_for_what_was_chosen) {
    stores.service<UiRoot>().open_window("store");
    frame();
    EXPECT_EQ(button("Закрыть лавку"), nullptr);
    press("Покупка");
    EXPECT_EQ(heard<ActionUse>().at(0).action, 28);
}

}  // namespace
}  // namespace kv
