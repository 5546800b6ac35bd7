/*
 * Puts two clients into one realm and checks what each learns of the other: talk, friendship, a
 * party and its loot, a duel, a chase and a death. Anna's session brings the realm and Otto's
 * joins it. What one player does goes through the realm, and the test waits for the message or the
 * text that reaches the other. Both clients have to be kept running while a test waits for
 * something on the screen, which is the work of until.
 */
#include <gmock/gmock.h>

#include <glm/geometric.hpp>

#include "activities/duel_messages.h"
#include "engine/ui/rich_text.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "net/actor_info.h"
#include "net/friend_messages.h"
#include "net/ground_item_messages.h"
#include "net/world_messages.h"
#include "social/chat.h"
#include "social/friends_window.h"
#include "social/party.h"
#include "social/question_messages.h"
#include "social/server_dialogs.h"
#include "support/realm_session.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::HasSubstr;

constexpr std::int32_t POTION = 1060;

// Somebody with the windows in which players meet.
struct Player : RealmSession {
    explicit Player(auto&& place) : RealmSession(place) {
        world.write("data/sysmsg.json", R"({"300": "$c1 получает: $s2."})");
        world.write("data/items.json", R"({"1060": {"name": "Зелье", "type": "etc"}})");
    }
    ~Player() { leave(); }

    // The chat is opened at the end because talk reads its text. The order is fixed: characters
    // first, then the world, and a failure of either stops here.
    bool arrive(const std::string& login) {
        if (!reach_characters(login) ||
            !enter_world(modules_of<Chat, Party, ServerDialogs, FriendsWindow>()))
            return false;
        module<Chat>("20_chat").toggle();
        return true;
    }
    template <class Module>
    Module& module(const char* name) {
        // The namespace is needed, as the member hides the free function of the same name. The
        // result is used unchecked, so a player has to have arrived.
        return *kv::module<Module>(tree.root(), name);
    }
    void say(const std::string& line) { module<Chat>("20_chat").send_text(line); }

    // What stands in the chat, all tabs but that of the system.
    std::string talk() {
        std::string all;
        const auto& text = *module<Chat>("20_chat").find_below<RichText>();
        for (std::size_t i = 0; i < text.count(); ++i) all += text.text(i) + "\n";
        return all;
    }

    WorldFiles world{files};
};

struct TwoPlayers : testing::Test {
    TwoPlayers()
        : anna(realm::with("bag", "duels", "friends", "ground_items", "party")), otto(anna.realm) {
        // ASSERT returns from its function and cannot stand in a constructor, so a failed arrival
        // is noted and the test still runs.
        EXPECT_TRUE(anna.arrive("anna") && otto.arrive("otto"));
    }

    // Both live on until it is so.
    bool until(const std::function<bool()>& test) {
        // Anna's session does the waiting, and Otto gets his frame inside the test. Without it his
        // windows would stand still and nothing could show there.
        return anna.until(
            [&] {
                otto.frame(1);
                return test();
            },
            20);
    }
    // A part of the chat is enough here, whereas sees wants a whole text exactly as shown.
    bool reads(Player& player, const std::string& text) {
        return until([&] { return player.talk().find(text) != std::string::npos; });
    }
    bool sees(Player& player, const std::string& text) {
        return until([&] { return std::ranges::count(player.shown(), text) > 0; });
    }

    // The order matters: Otto is built from anna.realm, so Anna has to come first, and she is
    // destroyed last.
    Player anna, otto;
};

TEST_F(TwoPlayers, hear_each_other_where_they_should) {
    anna.say("Тут есть кто?");
    EXPECT_TRUE(reads(otto, "Anna: Тут есть кто?"));
    otto.say("!Продаю ветер");
    EXPECT_TRUE(reads(anna, "Otto: Продаю ветер"));
    otto.say("\"Anna тише");
    EXPECT_TRUE(reads(anna, "Otto: тише"));
    EXPECT_TRUE(reads(otto, "->Anna: тише"));
    // Nothing is to arrive, which proves little by itself. So Otto says something afterwards, and
    // once Anna has read it, her earlier lines have had their time.
    anna.say("#никто не услышит");
    anna.say("@никто не услышит");
    otto.say("+лук");
    EXPECT_TRUE(reads(anna, "Otto: лук"));
    EXPECT_THAT(otto.talk(), Not(HasSubstr("никто не услышит")))
        << "they have neither party nor clan";

    otto.module<FriendsWindow>("66_friends").block("Anna");
    // The server's word that the block holds has to come first, or Anna's next line might still
    // get through.
    ASSERT_TRUE(otto.hears<ServerMessage>([](const auto& news) { return news.id == 617; }));
    anna.say("А теперь?");
    anna.say("\"Otto ау");
    // The block works in one direction: Anna still hears Otto.
    otto.say("Слышу только море");
    EXPECT_TRUE(reads(anna, "Otto: Слышу только море"));
    EXPECT_THAT(otto.talk(), Not(HasSubstr("А теперь?")));
    EXPECT_THAT(otto.talk(), Not(HasSubstr("ау")));
}

TEST_F(TwoPlayers, friends_hear_who_leaves) {
    anna.net.send(FriendInviteRequest{"Otto"});
    ASSERT_TRUE(sees(otto, "Anna хочет добавить вас в друзья. Согласиться?"));
    otto.module<ServerDialogs>("64_dialogs").answer_question(true);
    ASSERT_TRUE(anna.hears<FriendUpdate>([](const auto& news) { return news.who.online == 1; }));
    // The connection just ends, without a farewell, and Anna must still be told.
    otto.net.close();
    EXPECT_TRUE(anna.hears<FriendStatus>(
        [](const auto& news) { return news.name == "Otto" && !news.online; }));
}

TEST_F(TwoPlayers, become_friends_and_share_what_they_find) {
    anna.net.send(FriendInviteRequest{"Otto"});
    ASSERT_TRUE(sees(otto, "Anna хочет добавить вас в друзья. Согласиться?"));
    otto.module<ServerDialogs>("64_dialogs").answer_question(true);
    anna.module<FriendsWindow>("66_friends").open();
    EXPECT_TRUE(sees(anna, "Otto"));
    anna.module<FriendsWindow>("66_friends").close();

    anna.module<Party>("60_party").set_invite_loot(3);  // by turn
    anna.module<Party>("60_party").invite("Otto");
    ASSERT_TRUE(sees(otto, "Anna приглашает вас в группу.\nДобыча: По очереди"));
    otto.module<ServerDialogs>("64_dialogs").answer_question(true);
    EXPECT_TRUE(sees(anna, "▾ Группа (2)"));
    EXPECT_TRUE(sees(otto, "▾ Группа (2)"));
    anna.say("#а теперь услышат");
    EXPECT_TRUE(reads(otto, "Anna: а теперь услышат"));

    // Anna drops two potions. Otto picks both up, and one is his.
    anna.net.send(ItemListRequest{});
    const auto bag = anna.hears<ItemList>([](const auto&) { return true; });
    ASSERT_TRUE(bag);
    const auto potions = std::ranges::find(bag->items, POTION, &ItemRecord::id);
    ASSERT_NE(potions, bag->items.end());
    // By turn, the first potion goes to Anna and the second to Otto, although Otto picks up both.
    // The news is awaited at the one who did not get it, which is why each name is paired with the
    // other player.
    for (const auto& [lucky, other] : {std::pair("Anna", &otto), {"Otto", &anna}}) {
        anna.net.send(DropItemRequest{potions->obj, 1});
        const auto potion = otto.hears<DropItem>([](const auto&) { return true; });
        ASSERT_TRUE(potion);
        otto.net.send(ActionRequest{potion->obj_id});
        if (other == &otto)  // he has to go there first
            anna.hears<ItemTaken>([](const auto&) { return true; }, 20);
        EXPECT_TRUE(other->hears<ServerMessage>([lucky](const auto& news) {
            return news.id == 300 && news.arguments[0].text == lucky;
        }));
    }

    // Two were in the party, so it is over for Anna as soon as Otto leaves.
    otto.module<Party>("60_party").leave();
    EXPECT_TRUE(until([&] { return !anna.module<Party>("60_party").in_party(); }));
}

TEST_F(TwoPlayers, fight_until_one_is_nearly_beaten) {
    constexpr std::int32_t SINGLE = 0;
    const auto any = [](const auto&) { return true; };
    anna.net.send(DuelRequest{"Otto", SINGLE});
    ASSERT_TRUE(sees(otto, "Anna вызывает вас на дуэль. Принять?"));
    otto.module<ServerDialogs>("64_dialogs").answer_question(true);
    EXPECT_TRUE(anna.hears<DuelEnd>(any, 50));
    const auto verdict = otto.hears<ServerMessage>([](const auto& m) { return m.id == 2401; });
    ASSERT_TRUE(verdict);
    EXPECT_EQ(verdict->arguments.at(0).text, "Anna") << "she has the higher level";
    EXPECT_TRUE(otto.hears<DuelEnd>(any, 50));
    // Asks for his state after the duel, which must show him hurt but alive.
    otto.net.send(Appearing{});
    EXPECT_TRUE(
        otto.hears<UserInfo>([](const auto& me) { return me.hp > 0 && me.hp < me.max_hp; }));
}

TEST_F(TwoPlayers, see_each_other_stop_when_a_chase_is_given_up) {
    const std::int32_t hunter = anna.net.me.obj_id;
    // Otto walks off for a second and a half, so that the attack has to begin with a chase and
    // there is something to give up.
    otto.net.send(MoveRequest{.target = scene_to_server({}), .by_click = false});
    ASSERT_TRUE(anna.hears<MoveToLocation>([](const auto&) { return true; }));
    for (int ms = 0; ms < 1500; ms += 50) anna.frame(50);
    anna.net.send(AttackRequest{{otto.net.me.obj_id}});
    ASSERT_TRUE(otto.hears<MoveToPawn>([&](const auto& way) { return way.obj_id == hunter; }));
    anna.net.send(TargetCancelRequest{});
    EXPECT_TRUE(otto.hears<StopMove>([&](const auto& end) { return end.obj_id == hunter; }));
}

TEST_F(TwoPlayers, are_where_and_how_they_were_when_a_line_breaks) {
    // Kept apart because Otto enters the world anew below, while Anna still has to know him by
    // this number.
    const std::int32_t victim = otto.net.me.obj_id;
    const auto lies = [&] {
        return anna.hears<Die>([&](const auto& dead) { return dead.obj_id == victim; }, 50);
    };
    otto.net.send(MoveRequest{.target = scene_to_server({}), .by_click = false});
    const auto way = anna.hears<MoveToLocation>([&](const auto& m) { return m.obj_id == victim; });
    ASSERT_TRUE(way);
    anna.net.send(AttackRequest{{victim}});
    ASSERT_TRUE(lies());
    // Otto comes back under the same login without having left properly, and Anna must be told
    // again that he lies dead.
    ASSERT_TRUE(otto.reach_characters("otto") && otto.enter_world());
    EXPECT_TRUE(lies());
    EXPECT_LT(glm::distance(Vec3(otto.net.me.pos), Vec3(way->target)), 50);
    // His way was longer than 100, so being within 50 of its end cannot be mistaken for lying
    // where he started.
    EXPECT_GT(glm::distance(Vec3(way->pos), Vec3(way->target)), 100);
    otto.net.send(RestartPointRequest{});
    EXPECT_TRUE(anna.hears<StatusUpdate>(
        [&](const auto& news) { return news.obj_id == victim && news.values[0].value > 0; }));
}

}  // namespace
}  // namespace kv
