/*
 * Plays the character lobby as a player does, by pressing buttons found by their text and reading
 * the texts shown. One fixture template prepares small content files and the scenes, and two kinds
 * of session stand behind it. With RealmSession a realm answers by itself and can be disturbed, so
 * those tests wait with until. With TestSession the test sends the server's packets through say
 * and reads the client's through heard, which fixes their exact order. A test first reaches the
 * character list and then opens the screen, usually through arrive; the demo needs no connection.
 */
#include <gmock/gmock.h>

#include "engine/base/scenes.h"
#include "engine/ui/label.h"
#include "engine/ui/text_field.h"
#include "faces/scene_names.h"
#include "faces/sound.h"
#include "figures/figures.h"
#include "hud/disconnect_dialog.h"
#include "kit/peoples.h"
#include "lobby/lobby_screen.h"
#include "net/world_messages.h"
#include "support/realm_session.h"
#include "support/shown_texts.h"
#include "support/test_session.h"
#include "support/world_files.h"

namespace kv {
namespace {

using realm::Fault;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

// The screen in front of an empty place.
template <class Session>
class Lobby : public testing::Test, protected Session {
protected:
    // Session is a dependent base here, so its members are found only through this->; the fixtures
    // derived from a concrete session name them directly.
    Lobby() {
        WorldFiles content(this->files);
        for (const char* table : {"data/sysstring", "characters/players_index",
                                  "characters/items_index", "characters/npc_index"})
            content.write(table + std::string(".json"), "{}");
        content.write("maps/22_22/actors.json", "[]");
        content.write("maps/22_22/square.json", "{}");
        this->scenes.add(scene::CHARACTERS, [] { return std::make_unique<LobbyScreen>(); });
        // The world and the login are bare nodes, as the tests look only at the name of the scene
        // reached.
        for (const char* name : {scene::WORLD, scene::LOGIN})
            this->scenes.add(name, [] { return std::make_unique<Node>(); });
    }
    // Leaves while figures still exists, since members are destroyed only after this body has run.
    ~Lobby() override { this->leave(); }

    void open() {
        this->scenes.change(scene::CHARACTERS);
        this->frame();
        this->frame();
    }
    // The cast is not checked, so this may be called only while the lobby is the current scene,
    // not after reaches_world has succeeded.
    LobbyScreen& screen() { return static_cast<LobbyScreen&>(*this->scenes.current()); }
    // The button must exist, because the pointer is used as it is; ask offers first where it may
    // be missing.
    void press(std::string_view text) {
        this->tap(*this->button(text));
        this->frame();
    }
    // False for a button that is missing, hidden or disabled alike, so a denied offer does not
    // tell which of them it was.
    bool offers(std::string_view text) {
        const Button* button = this->button(text);
        return button && button->shown() && !button->disabled();
    }

    // A plain string has to equal a whole shown text, since it becomes an equality matcher;
    // StartsWith, EndsWith and HasSubstr ask for a part.
    bool says(const testing::Matcher<std::string>& text) {
        return testing::Matches(testing::Contains(text))(shown_texts(screen()));
    }
    // The name is only a label; the tap goes to the button that holds it, so the name has to be on
    // the screen.
    void choose(const std::string& name) {
        this->tap(*find_label(screen(), name)->template ancestor<Button>());
        this->frame();
    }
    // Starts from the character list, and emits changed after set_text so that listeners hear of
    // the name. It orders the creation but does not wait for the answer.
    void name_character(const std::string& name) {
        press("+  Создать");
        auto& field = *screen().template find_below<TextField>();
        field.set_text(name);
        field.changed.emit();
        press("Создать персонажа");
    }

    Figures figures{Session::core, *this};
};

// --- on the way to the realm ---

class LobbyInRealm : public Lobby<RealmSession> {
protected:
    // A failed ASSERT_TRUE returns from this helper alone: the screen is then not opened, but the
    // calling test goes on.
    void arrive(const std::string& login = "anna") {
        ASSERT_TRUE(reach_characters(login));
        open();
    }
    bool reaches_world() {
        return until([&] { return scenes.current_name() == scene::WORLD; }, 20);
    }
};

TEST_F(LobbyInRealm, one_press_leads_into_the_world) {
    arrive();
    EXPECT_TRUE(says("3 / 7"));
    press("Играть");
    EXPECT_FALSE(offers("Играть"));
    EXPECT_TRUE(reaches_world());
    EXPECT_EQ(net.me.name, "Anna");
}

TEST_F(LobbyInRealm, each_view_and_people_has_its_music) {
    struct Board final : SoundBoard {
        std::vector<std::string> themes;
        void click() override {}
        void play_event(const std::string&) override {}
        // Joins the view and the people with a blank, so a view without a people ends in one, as
        // in "charselect ".
        void play_theme(std::string_view screen, std::string_view people) override {
            themes.push_back(std::string(screen) + " " + std::string(people));
        }
    } board;
    // Has to be provided before the lobby opens, or the first theme would not be recorded.
    tree.provide<SoundBoard>(board);
    arrive();
    press("+  Создать");
    press("Гном");
    press("‹  Назад");
    EXPECT_THAT(board.themes,
                testing::ElementsAre("charselect ", "create human", "create dwarf", "charselect "));
}

TEST_F(LobbyInRealm, a_new_character_is_chosen_as_soon_as_it_exists) {
    arrive("newcomer");
    EXPECT_FALSE(offers("Играть"));
    EXPECT_TRUE(says(StartsWith("На аккаунте нет персонажей")));
    // The blanks around the name are dropped: both the message and the world name Rook.
    name_character("  Rook ");
    ASSERT_TRUE(until([&] { return says("Персонаж Rook создан."); }));
    press("Играть");
    EXPECT_TRUE(reaches_world());
    EXPECT_EQ(net.me.name, "Rook");
}

TEST_F(LobbyInRealm, a_name_that_is_taken_can_be_changed) {
    arrive("newcomer");
    name_character("Anna");
    ASSERT_TRUE(until([&] { return says(peoples::create_failure(2)); }));
    EXPECT_TRUE(offers("Создать персонажа"));
    press("‹  Назад");
    EXPECT_TRUE(offers("‹  Сервер"));
}

TEST_F(LobbyInRealm, a_character_is_deleted_after_a_question_and_restored_without_one) {
    arrive();
    choose("Torvin");
    press("Удалить");
    press("Да");
    ASSERT_TRUE(until([&] { return says(HasSubstr("удал. 1 д 0 ч")); }));
    EXPECT_FALSE(offers("Играть"));
    press("Восстановить");
    EXPECT_TRUE(until([&] { return offers("Играть"); }));
    // Messages about work under way end in three dots, as "Создание персонажа..." does; none may
    // remain once the order is done.
    EXPECT_FALSE(says(EndsWith("...")));
}

TEST_F(LobbyInRealm, a_silent_server_is_given_up_and_can_be_tried_again) {
    arrive();
    // Only the game line falls silent. Nothing is refused or closed, so the lobby itself has to
    // stop waiting and offer the button again.
    realm.disturb({.kind = Fault::SILENCE, .where = "/game"});
    press("Играть");
    ASSERT_TRUE(until([&] { return offers("Играть"); }, 100));
    EXPECT_TRUE(offers("Скопировать лог и написать в поддержку"));
    realm.disturb({});
    press("Играть");
    EXPECT_TRUE(reaches_world());
}

TEST_F(LobbyInRealm, a_new_connection_waits_where_the_server_asks_for_it) {
    // The wait is shown in seconds rounded up: 1500 ms give 2 s, and after 1100 ms the remaining
    // 400 or so give 1 s.
    core.login_servers.cooldown_ms = [](const std::string&) { return 1500; };
    arrive();
    net.game()->connection().close("test");
    press("Играть");
    EXPECT_TRUE(says("Защита сервера: подключение через 2 с"));
    advance(1100);
    EXPECT_TRUE(says("Защита сервера: подключение через 1 с"));
    // No login may be under way before the wait is over.
    EXPECT_FALSE(net.login());
    EXPECT_TRUE(reaches_world());
}

TEST_F(LobbyInRealm, a_lost_line_is_replaced_when_the_player_goes_on) {
    arrive();
    realm.disturb({.kind = Fault::DROP, .where = "/game"});
    press("Играть");
    ASSERT_TRUE(until([&] { return says(StartsWith("Соединение с сервером потеряно")); }));
    realm.disturb({});
    press("Играть");
    EXPECT_TRUE(reaches_world());
}

TEST_F(LobbyInRealm, who_was_given_up_can_enter_by_a_new_login) {
    arrive();
    // Names no place, unlike the faults limited to the game line, so replacing the closed line
    // fails too and the game client is given up.
    realm.disturb({.kind = Fault::DROP});
    net.game()->connection().close("test");
    press("Играть");
    ASSERT_TRUE(until([&] { return offers("Играть"); }));
    EXPECT_FALSE(net.game());
    // Deleting needs a game client and only reports that there is none, whereas playing logs in
    // anew.
    press("Удалить");
    EXPECT_TRUE(says("Нет соединения с игровым сервером."));
    realm.disturb({});
    press("Играть");
    EXPECT_TRUE(reaches_world());
}

TEST_F(LobbyInRealm, goes_on_after_the_dialog_of_a_lost_connection) {
    DisconnectDialog::follow(net);
    arrive();
    choose("Torvin");
    realm.disturb({.kind = Fault::DROP, .where = "/game"});
    press("Играть");
    ASSERT_TRUE(until([&] { return net.child<DisconnectDialog>() != nullptr; }));
    realm.disturb({});
    // Nothing is pressed in the dialog: it goes by itself once the realm answers again, and Torvin
    // must still be the one chosen.
    ASSERT_TRUE(until([&] { return !net.child<DisconnectDialog>(); }, 20));
    press("Играть");
    EXPECT_TRUE(reaches_world());
    EXPECT_EQ(net.me.name, "Torvin");
}

// --- with a server that the test plays ---

class LobbyWithServer : public Lobby<TestSession> {
protected:
    void arrive(const std::vector<CharacterSummary>& characters) {
        reach_characters(characters);
        // Reading takes away what was heard, so that later calls find only what the lobby sends.
        lines.back().heard();
        open();
    }
    // Expects exactly one request to enter, so a doubled one fails as well. The slot is the place
    // in the latest list, counted from 0.
    void play(int slot = 0) {
        press("Играть");
        const auto asked = heard<CharacterSelect>();
        ASSERT_EQ(asked.size(), 1u);
        EXPECT_EQ(asked[0].slot, slot);
    }
};

TEST_F(LobbyWithServer, the_character_played_last_is_chosen) {
    arrive({{.name = "Anna"}, {.name = "Rook", .last_used = 1}, {.name = "Una"}});
    play(1);
}

TEST_F(LobbyWithServer, a_later_list_leaves_the_choice_alone) {
    arrive({});
    say(CharSelectionInfo{{{.name = "Anna"}, {.name = "Rook", .last_used = 1}}});
    // The second list names Anna as the last one played, but the first has already settled the
    // choice on Rook in slot 1.
    say(CharSelectionInfo{{{.name = "Anna", .last_used = 1}, {.name = "Rook"}}});
    play(1);
}

TEST_F(LobbyWithServer, the_chosen_character_stays_chosen_when_another_one_vanishes) {
    arrive({{.name = "Anna"}, {.name = "Rook"}, {.name = "Una"}});
    choose("Rook");
    // Rook moves from slot 1 to slot 0, so the choice has to follow the character and not the
    // place.
    say(CharSelectionInfo{{{.name = "Rook"}, {.name = "Una"}}});
    play(0);
}

TEST_F(LobbyWithServer, nobody_enters_by_himself_when_the_line_is_lost_before) {
    environment.variables["TYV_SLOT"] = "0";
    reach_characters();
    scenes.change(scene::CHARACTERS);
    // One frame instead of the two in open, so that the line closes before the entry asked for by
    // TYV_SLOT has begun.
    frame();
    net.close();
    advance(100);
    EXPECT_TRUE(offers("Играть"));
}

TEST_F(LobbyWithServer, a_refusal_without_a_word_is_tried_again_once) {
    arrive({{.name = "Anna"}, {.name = "Rook"}});
    play();
    choose("Rook");  // changes nothing for who is on the way
    say(ActionRefused{});
    advance(1600);
    // The second try comes by itself within the 1600 ms and asks for slot 0 again, although Rook
    // was tapped meanwhile.
    EXPECT_EQ(heard<CharacterSelect>().at(0).slot, 0);
    // The one repetition is used up, so this refusal ends the attempt and is shown.
    say(ActionRefused{});
    EXPECT_TRUE(says(StartsWith("Сервер не пустил персонажа")));
    EXPECT_TRUE(offers("Играть"));
    EXPECT_TRUE(net.backlog.empty());
}

TEST_F(LobbyWithServer, a_refusal_is_shown_in_the_words_of_the_server_if_it_has_any) {
    constexpr auto REFUSED = "Сервер не пустил персонажа в игру. Попробуйте ещё раз.";
    // Pages lose their tags, and a break or a run of blanks becomes one blank. A page with only a
    // picture and a message without text in the table have no words, so the general text stands in
    // for them.
    const std::pair<Packet, const char*> CASES[]{
        {write(NpcPage{7, "<html>The gate  is<br>closed.</html>"}), "The gate is closed."},
        {write(NpcPage{7, "<html><img src=gate></html>"}), REFUSED},
        {write(ScreenMessage{.message = 7}), "The gate is locked."},
        {write(ScreenMessage{.type = 1}), REFUSED}};
    WorldFiles(files).write("data/sysmsg.json", R"({"7": {"text": "The gate is locked."}})");
    arrive({{.name = "Anna"}});
    for (const auto& [told, shown] : CASES) {
        play();
        say(told);
        // The attempt ends at this first refusal in all four cases: a message that came before it,
        // even one without words, rules out the silent second try.
        say(ActionRefused{});
        EXPECT_TRUE(says(shown));
        EXPECT_TRUE(offers("Играть"));
        EXPECT_TRUE(net.backlog.empty());
    }
}

TEST_F(LobbyWithServer, a_new_list_in_place_of_the_world_lets_the_player_choose_again) {
    arrive({{.name = "Anna"}});
    play();
    say(CharSelectionInfo{{{.name = "Anna"}}});
    EXPECT_TRUE(offers("Играть"));
}

TEST_F(LobbyWithServer, the_server_is_also_heard_out_by_who_comes_from_the_world) {
    enter_world();
    say(RestartResponse{1});
    net.leave_world();
    // Opened without arrive, because the session has its characters already and comes back from
    // the world on the same connection.
    open();
    play();
    lines.back().say(write(NpcPage{7, "The gate is closed."}));
    say(ActionRefused{});
    EXPECT_TRUE(says("The gate is closed."));
    EXPECT_TRUE(net.backlog.empty());
}

TEST_F(LobbyWithServer, what_was_meant_for_the_lobby_never_reaches_the_world) {
    arrive({{.name = "Anna"}});
    // Put in by hand, as if it had been kept for the world. Of the three packets only the page may
    // remain, so both the old and the new lobby packet have to be left out.
    net.backlog.push_back(write(CharacterDeleted{}).data);
    say(NpcPage{7, "Hello"});
    say(CharacterCreated{});
    ASSERT_EQ(net.backlog.size(), 1u);
    EXPECT_TRUE(is<NpcPage>(net.backlog.front()));
}

TEST_F(LobbyWithServer, the_character_that_the_question_was_about_is_deleted_and_no_other) {
    const CharacterSummary anna{.name = "Anna", .obj_id = 1}, rook{.name = "Rook", .obj_id = 2};
    arrive({anna, rook});
    // Sends the list twice: first while the question is open, so that places can change under it,
    // and then as the answer that ends the order.
    const auto deleted_from = [&](const std::vector<CharacterSummary>& list) {
        press("Удалить");
        say(CharSelectionInfo{list});
        press("Да");
        say(CharSelectionInfo{list});
        return heard<CharacterDelete>();
    };
    // The question was about Anna, who moved from slot 0 to slot 1 while it was open; the order
    // must name her new place.
    EXPECT_EQ(deleted_from({rook, anna}).at(0).slot, 1);
    choose("Rook");
    // Rook has vanished by the time of the answer, so nothing may be sent, least of all for Anna
    // in his stead.
    EXPECT_TRUE(deleted_from({anna}).empty());
}

TEST_F(LobbyWithServer, nobody_is_chosen_by_his_place_until_the_list_after_an_order_is_there) {
    const CharacterSummary anna{.name = "Anna", .obj_id = 1};
    const CharacterSummary doomed{.name = "Rook", .obj_id = 2, .delete_timer = 90};
    // True as soon as one of the actions is offered, so EXPECT_FALSE on it demands that all three
    // are withheld.
    const auto idle = [&](const char* order) {
        return offers("Играть") || offers(order) || offers("+  Создать");
    };
    arrive({anna, doomed});
    const auto order_deletion = [&] {
        press("Удалить");
        press("Да");
        EXPECT_FALSE(idle("Удалить"));
    };
    order_deletion();
    say(CharacterDeleted{});
    EXPECT_FALSE(idle("Удалить")) << "the places are still those of the old list";
    say(CharSelectionInfo{{anna, doomed}});
    EXPECT_TRUE(offers("Играть"));

    order_deletion();
    // A refusal brings no new list, yet it has to free the lobby, as the places have not changed.
    say(Packet(0x24).d(1));
    EXPECT_TRUE(offers("Играть")) << "refused";
    order_deletion();
    // Longer than the lobby waits for an answer; without such a limit a lost answer would block it
    // for good.
    advance(21'000);
    EXPECT_TRUE(offers("Играть")) << "never answered";
    EXPECT_FALSE(says(EndsWith("...")));

    choose("Rook");
    press("Восстановить");
    EXPECT_FALSE(idle("Восстановить"));
    say(CharSelectionInfo{{anna, doomed}});
    EXPECT_TRUE(offers("Восстановить"));
}

TEST_F(LobbyWithServer, a_creation_fails_without_the_new_character_or_an_answer) {
    arrive({{.name = "Anna"}});
    name_character("Rook");
    EXPECT_EQ(heard<CharacterCreate>().at(0).name, "Rook");
    // A list counts as an answer: when it comes without Rook, the creation has failed even though
    // no failure packet was sent.
    say(CharSelectionInfo{{{.name = "Anna"}}});
    EXPECT_TRUE(says(peoples::create_failure(0)));
    press("Создать персонажа");
    EXPECT_FALSE(offers("Создать персонажа"));
    advance(21'000);
    EXPECT_TRUE(offers("Создать персонажа"));
}

TEST_F(LobbyWithServer, a_character_that_exists_has_not_failed_without_a_new_list) {
    arrive({{.name = "Anna"}});
    name_character("Rook");
    say(CharacterCreated{});
    // The character exists, but its place is unknown until the list comes, so the form stays
    // locked. When the time runs out the success is still reported.
    EXPECT_FALSE(offers("Создать персонажа"));
    advance(21'000);
    EXPECT_TRUE(offers("Создать персонажа"));
    EXPECT_TRUE(says("Персонаж Rook создан."));
}

TEST_F(LobbyWithServer, a_creation_that_is_answered_late_has_not_failed) {
    arrive({{.name = "Anna"}});
    name_character("Rook");
    advance(21'000);
    press("Создать персонажа");
    // The list answers the first order, which had already been given up. The refusal after it
    // belongs to the second order and must not cover the success.
    say(CharSelectionInfo{{{.name = "Anna"}, {.name = "Rook"}}});
    say(CharacterCreateFail{2});
    EXPECT_TRUE(says("Персонаж Rook создан.")) << "only the second one is refused";

    name_character("Wren");
    advance(21'000);
    // A list without Wren after the time has run out does not settle the matter; the next one,
    // which has her, still reports the creation.
    say(CharSelectionInfo{{{.name = "Anna"}, {.name = "Rook"}}});
    say(CharSelectionInfo{{{.name = "Anna"}, {.name = "Rook"}, {.name = "Wren"}}});
    EXPECT_TRUE(says("Персонаж Wren создан."));
}

TEST_F(LobbyWithServer, nothing_else_is_done_while_a_character_is_being_created) {
    arrive({{.name = "Anna"}});
    name_character("anna");
    // Going back does not end the creation, so the list must withhold its actions until the answer
    // is there.
    press("‹  Назад");
    for (const char* action : {"Играть", "Удалить", "+  Создать"}) EXPECT_FALSE(offers(action));
    EXPECT_TRUE(says("Создание персонажа..."));
    say(CharacterCreateFail{2});
    EXPECT_TRUE(says(peoples::create_failure(2)));
    EXPECT_TRUE(offers("Играть"));

    name_character("anna");
    // The names differ only in case, so the new character has to be told apart exactly; it is
    // chosen at once, in slot 1.
    say(CharSelectionInfo{{{.name = "Anna"}, {.name = "anna"}}});
    EXPECT_TRUE(says("Персонаж anna создан."));
    heard<CharacterCreate>();
    play(1);
}

TEST_F(LobbyWithServer, a_full_account_takes_no_more) {
    // Asks for the form at the start, but seven characters fill the account, so the list is shown
    // instead.
    environment.variables["TYV_LOBBY"] = "create";
    arrive(std::vector(7, CharacterSummary{.name = "Anna"}));
    EXPECT_TRUE(says("На аккаунте уже 7 персонажей."));
    EXPECT_TRUE(offers("Играть"));
    EXPECT_FALSE(offers("+  Создать"));
    EXPECT_FALSE(offers("Создать персонажа"));
}

TEST_F(LobbyWithServer, an_account_filled_elsewhere_is_told_so_by_the_server) {
    // Six leave room for one more by the lobby's own count, so only the server can tell that the
    // account is full.
    arrive(std::vector(6, CharacterSummary{.name = "Anna"}));
    name_character("Rook");
    say(CharacterCreateFail{1});
    EXPECT_TRUE(says("На аккаунте уже максимум персонажей."));
    EXPECT_TRUE(offers("Создать персонажа"));
}

TEST_F(LobbyWithServer, the_demo_needs_none) {
    environment.variables["TYV_LOBBY_DEMO"] = "1";
    ui.set_content_scale(1.25f);  // of the world
    open();
    EXPECT_EQ(screen().size(), Vec2(1280, 720));
    EXPECT_TRUE(says("4 / 7"));
    EXPECT_TRUE(says("SP 120 000     PvP 3  /  PK 0"));
}

TEST_F(LobbyWithServer, its_self_test_deletes_only_when_told_to) {
    // An order is an action and a name. Another action, a misspelt one or an unknown name must
    // delete nothing, as the account may be a real one.
    const std::pair<const char*, std::size_t> CASES[]{
        {"restore:Anna", 0}, {"delte:Anna", 0}, {"delete:Rook", 0}, {"delete:Anna", 1}};
    for (const auto& [told, deleted] : CASES) {
        SCOPED_TRACE(told);
        environment.variables["TYV_LOBBY_TEST"] = told;
        arrive({{.name = "Anna"}});
        advance(7000);
        EXPECT_EQ(heard<CharacterDelete>().size(), deleted);
    }
}

TEST_F(LobbyWithServer, a_name_is_written_above_the_keyboard) {
    arrive({});
    press("+  Создать");
    process.answers.keyboard = {.present = true, .height = 300};
    auto& field = *screen().template find_below<TextField>();
    field.grab_focus();
    advance(1500);
    // The keyboard covers the lowest 300 of 720, so the field has to end above 420.
    EXPECT_LT(field.screen_rect().end().y, 720 - 300);
}

TEST_F(LobbyWithServer, the_back_key_closes_the_question_first) {
    arrive({{.name = "Anna"}});
    press("Удалить");
    // True means that the key was used up by closing the question; the second press finds nothing
    // to close and is left to the caller.
    EXPECT_TRUE(screen().on_go_back());
    frame();
    EXPECT_FALSE(screen().on_go_back());
    EXPECT_TRUE(heard<CharacterDelete>().empty());
}

// Other servers tell the new list a moment after the end of the game.
TEST_F(LobbyWithServer, who_comes_back_from_the_world_is_still_chosen) {
    CharacterSummary anna{.name = "Anna", .obj_id = 1, .last_used = 1};
    CharacterSummary rook{.name = "Rook", .obj_id = 2};
    reach_characters({anna, rook});
    net.game()->select_character(1);
    say(CharSelected{"Rook", 2});
    say(Me{.obj_id = 2, .name = "Rook"});
    net.drain();
    say(RestartResponse{1});
    net.leave_world();
    open();
    // The list known when the lobby opens still names Anna as the last one played; only this later
    // one names Rook, who must be chosen by then.
    std::swap(anna.last_used, rook.last_used);
    say(CharSelectionInfo{{anna, rook}});
    lines.back().heard();
    press("Играть");
    EXPECT_EQ(heard<CharacterSelect>().at(0).slot, 1);
}

TEST_F(LobbyWithServer, what_was_told_to_one_character_is_not_told_to_the_next) {
    const std::vector<CharacterSummary> both{{.name = "Anna", .obj_id = 1},
                                             {.name = "Rook", .obj_id = 2}};
    reach_characters(both);
    open();
    press("Играть");
    say(CharSelected{"Anna", 1});
    say(NpcPage{7, "Hello"});
    say(CharSelectionInfo{both});
    choose("Rook");
    press("Играть");
    // Entering with Rook empties what was kept for Anna. Her own entry, arriving late, must not
    // lead into the world either.
    EXPECT_EQ(net.backlog.size(), 0);
    say(Me{.obj_id = 1, .name = "Anna"});
    EXPECT_FALSE(net.game()->in_world());
}

TEST_F(LobbyWithServer, what_came_before_a_second_try_reaches_the_world) {
    reach_characters({{.name = "Anna", .obj_id = 1}});
    open();
    press("Играть");
    say(CharSelected{"Anna", 1});
    say(ActionRefused{});
    say(NpcPage{7, "Hello"});
    advance(1600);
    say(Me{.obj_id = 1, .name = "Anna"});
    // The second try is for the same character, so it must not empty the backlog as a change of
    // character does.
    EXPECT_EQ(net.backlog.size(), 2);
}

}  // namespace
}  // namespace kv
