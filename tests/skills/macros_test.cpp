/*
 * Drives the bar's macros and slash commands through a simulated world in which the test also
 * speaks for the server. Macro news goes in through say(), commands start through the bar, and
 * results are read from the outgoing requests, the hint line and the words collected by Talk.
 * Reading the requests also takes them away, so the order of heard() calls matters: an early read
 * hides a request from a later check. Time passes only through run(), counted in seconds, and
 * frame(), counted in milliseconds.
 */
#include <gmock/gmock.h>

#include <set>

#include "activities/duel_messages.h"
#include "activities/duel_panel.h"
#include "faces/chat.h"
#include "faces/party.h"
#include "hud/ground_items.h"
#include "net/friend_messages.h"
#include "net/ground_item_messages.h"
#include "net/party_messages.h"
#include "net/world_messages.h"
#include "skills/bar_world.h"
#include "skills/order_messages.h"
#include "skills/shortcut_messages.h"

namespace kv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct Skills : Module, SkillsFace {
    const std::vector<SkillEntry>& skills() const override { return known; }
    std::vector<SkillEntry> known{{56, 1}, {57, 3}, {58, 1, true}};
};

// Keeps what would be said aloud in said, so a test can tell a spoken text from a slash command,
// which must not appear there.
struct Talk : Module, ChatFace {
    void send_text(const std::string& line) override { said.push_back(line); }
    void add_line(const std::string&, Colour) override {}
    float top() const override { return 0; }
    std::vector<std::string> said;
};

// A player with macros, and the part of the server played by the test.
class Macros : public BarWorld {
protected:
    static constexpr int COIN = 8;

    Macros() : BarWorld(modules_of<Talk, Skills, GroundItems, DuelPanel>()) {}

    // The revision stays 1 unless given: news of the same revision adds to the list, while another
    // revision begins it anew.
    void say_macro(std::int32_t id, std::vector<MacroCommand> commands, int revision = 1) {
        say(MacroNews{revision, 1, Macro{.id = id, .name = "Бой", .commands = commands}});
    }
    static MacroCommand skill(int id) { return {.type = MacroCommand::SKILL, .value = id}; }
    static MacroCommand text(std::string words) {
        return {.type = MacroCommand::TEXT, .text = std::move(words)};
    }
    static MacroCommand delay(int seconds) {
        return {.type = MacroCommand::DELAY, .value = seconds};
    }

    // Until that many requests of this kind have gone out, in whole hundredths of a second.
    template <class Message>
    int time_until_sent() {
        // The check comes before the frame, so a request that is already waiting gives 0. After
        // 2000 frames of 10 ms, which is 20 seconds, it gives up with -1, a value that no expected
        // delay comes near.
        for (int hundredths = 0; hundredths < 2000; ++hundredths) {
            if (!heard<Message>().empty()) return hundredths;
            frame(10);
        }
        return -1;
    }
    bool runs() const { return list.progress().has_value(); }

    Talk& chat = *module<Talk>(world);
    MacroList& list = bar.shortcuts.macros;
};

// --- the list ---

TEST_F(Macros, come_one_by_one_until_the_list_begins_anew) {
    for (const int id : {3, 1, 2}) say_macro(id, {});
    EXPECT_EQ(list.all().size(), 3u);
    // The same id under the same revision replaces the macro that was there. The description is
    // kept only up to the bar sign, so "|I:77" is dropped.
    say(MacroNews{1, 3, Macro{.id = 2, .name = "Отход", .desc = "Бегом|I:77"}});
    EXPECT_EQ(list.find(2)->name, "Отход");
    EXPECT_EQ(list.find(2)->desc, "Бегом");
    say_macro(9, {}, 2);
    EXPECT_EQ(list.all().size(), 1u);
    // News without a macro still carries a revision, and that alone empties the list.
    say(MacroNews{3});
    EXPECT_TRUE(list.all().empty());

    // Cut off within its second command.
    Packet packet = write(MacroNews{4, 1, Macro{.id = 5, .commands = {delay(1), delay(2)}}});
    // Four bytes less leave the second delay incomplete. The first one was read whole and must
    // survive, hence one command and not none.
    packet.data.resize(packet.data.size() - 4);
    say(packet);
    EXPECT_EQ(list.find(5)->commands.size(), 1u);
}

TEST_F(Macros, a_removed_one_leaves_the_bar_and_stops) {
    const Shortcut macro{Shortcut::MACRO, 4};
    say_macro(4, {delay(5)});
    bar.shortcuts.put(0, macro);
    // The macro lies in two slots, so its removal has to send two ShortcutDelete requests but a
    // single MacroRemoval.
    bar.shortcuts.put(30, macro);
    bar.press(0);
    EXPECT_TRUE(runs());
    list.remove(4);
    EXPECT_FALSE(runs());
    EXPECT_EQ(bar.shortcuts.find(Shortcut::MACRO, 4), -1);
    std::multiset<int> sent;
    // Gathers the first byte of each packet, its opcode, over two seconds, since the requests need
    // not leave in the same frame. A multiset keeps the repeated ones countable.
    for (int i = 0; i < 20; ++i, run(0.1))
        for (const Bytes& packet : lines.back().heard()) sent.insert(packet[0]);
    EXPECT_EQ(sent.count(MacroRemoval::op.code), 1u);
    EXPECT_EQ(sent.count(ShortcutDelete::op.code), 2u);
}

// --- running ---

TEST_F(Macros, carry_out_their_commands_one_after_the_other) {
    own({{.obj = POTION, .id = POTION_KIND}});
    // The SHORTCUT command names page 1 and cell 2, both counted from 0: with 12 cells to a page
    // that is slot 1 * 12 + 2 = 14.
    bar.shortcuts.put(14, {Shortcut::ACTION, 42});
    say_macro(1, {{.type = MacroCommand::ITEM, .value = POTION_KIND},
                  {.type = MacroCommand::SHORTCUT, .value = 1, .cell = 2},
                  text("Вперёд"),
                  {.type = MacroCommand::ACTION, .value = 12},
                  text("/useskill лечение РАНЫ"),
                  text("/delay 2.5"),
                  text("/LOC")});
    bar.macros.start_or_stop(1);
    EXPECT_THAT(used(), ElementsAre(POTION));
    // The first command goes out at once, and the next follows about 0.15 s later.
    EXPECT_NEAR(time_until_sent<ActionUse>(), 15, 2);
    run(0.2);
    EXPECT_THAT(chat.said, ElementsAre("Вперёд"));
    // Steps count from 0: the item was 0, the shortcut 1, and the text just said is 2.
    EXPECT_EQ(list.progress()->step, 2);
    // Text, action and skill come 15 hundredths apart, so the skill is due 45 after the shortcut.
    // The run above has used 20 of them, which leaves 25.
    EXPECT_NEAR(time_until_sent<SkillRequest>(), 25, 3);
    // No cast is reported, so the macro waits 80 hundredths for the skill, and then 250 more for
    // the written delay of 2.5 seconds.
    EXPECT_NEAR(time_until_sent<UserCommand>(), 80 + 250, 4);
    run(0.2);
    EXPECT_FALSE(runs());
}

TEST_F(Macros, wait_for_the_end_of_a_cast) {
    // The pause is made of 20 before the server answers, the length of the cast and 18 after it. A
    // cast of 3000 ms gives 20 + 300 + 18 = 338. One of 20 seconds is waited for no longer than
    // 12, and a negative length counts as 0. Another creature's cast is no answer, so it ends in
    // the same 80 as a refusal.
    struct {
        std::optional<int> hit_ms;  // none: the server refuses
        int caster, pause;          // hundredths of a second until the next command
    } const cases[]{{3000, ME, 20 + 300 + 18},
                    {20'000, ME, 20 + 1200 + 18},
                    {-5, ME, 20 + 18},
                    {3000, WOLF, 80},
                    {{}, ME, 80}};
    say_macro(1, {skill(BOLT), skill(HEAL)});
    for (const auto& [hit_ms, caster, pause] : cases) {
        bar.macros.start_or_stop(1);
        EXPECT_EQ(heard<SkillRequest>().at(0).skill, BOLT);
        run(0.2);
        if (hit_ms) say(MagicSkillUse{.caster = caster, .skill = BOLT, .hit_ms = *hit_ms});
        EXPECT_NEAR(20 + time_until_sent<SkillRequest>(), pause, 5) << hit_ms.value_or(-1);
        // Without this the next start_or_stop(1) could stop a macro that is still running instead
        // of starting it.
        bar.macros.stop();
    }
}

TEST_F(Macros, another_press_stops_them_or_begins_another_one) {
    say_macro(1, {delay(1), text("Раз")});
    say_macro(2, {delay(1), text("Два")});
    bar.macros.start_or_stop(1);
    // Starting another macro replaces the running one, so "Раз" must never be said although its
    // delay would end at the same time.
    bar.macros.start_or_stop(2);
    EXPECT_TRUE(list.runs(2));
    run(1.1);
    // The first press starts the macro again, the second one stops it within its delay.
    bar.macros.start_or_stop(1);
    bar.macros.start_or_stop(1);
    EXPECT_EQ(hint(), "Макрос остановлен");
    run(2);
    EXPECT_THAT(chat.said, ElementsAre("Два"));
    bar.macros.start_or_stop(8);
    EXPECT_EQ(hint(), "Макрос не найден");
}

TEST_F(Macros, end_with_the_players_life_and_with_the_line) {
    say_macro(1, {text("/delay 3600"), text("Всё")});
    bar.macros.start_or_stop(1);
    run(1);
    // Somebody else's death must not stop the player's macro.
    say(Die{WOLF});
    EXPECT_TRUE(runs());
    say(Die{ME});
    EXPECT_FALSE(runs());

    bar.macros.start_or_stop(1);
    // The delay lasts 60 minutes. After 59 the macro must still be running, so that it is the lost
    // connection that ends it.
    for (int minute = 0; minute < 59; ++minute) frame(60'000);
    EXPECT_TRUE(runs());
    net.connection_lost.emit("");
    EXPECT_FALSE(runs());

    bar.macros.start_or_stop(1);
    bar.free();  // another character has another bar
    // Seventy minutes outlast the delay, so a macro that had survived the change of character
    // would have spoken by now.
    for (int minute = 0; minute < 70; ++minute) frame(60'000);
    EXPECT_THAT(chat.said, IsEmpty());
}

TEST_F(Macros, never_call_each_other) {
    const auto macro_in = [&](int slot, int id) { bar.shortcuts.put(slot, {Shortcut::MACRO, id}); };
    macro_in(0, 1);
    macro_in(1, 2);
    // Written pages and cells count from 1, so "1 1" is slot 0, the running macro itself, and "1
    // 2" is slot 1 with another one. Macro 2 is not even in the list: the refusal comes before it
    // is looked up. The delay keeps macro 1 running for the last check.
    say_macro(1, {text("/useshortcut 1 1"), text("/useshortcut 1 2"), delay(1)});
    bar.macros.start_or_stop(1);
    EXPECT_EQ(hint(), "");  // itself: nothing happens
    run(0.2);
    EXPECT_EQ(hint(), "Макрос из макроса не запускается");
    EXPECT_TRUE(list.runs(1));
}

// --- what is written behind a slash ---

TEST_F(Macros, slash_commands_reach_the_server) {
    constexpr int HELKA = 77;
    say_player(HELKA, {100, 0, 0}, "Helka");
    run(0.3);
    // A target and an item on the ground are needed by the commands written without a name:
    // /dismiss, /duel and /evaluate take the target, /pickup the item.
    say(TargetSelected{HELKA});
    say(SpawnItem{COIN, 57, {90, 0, 0}});
    // Case and surplus spaces do not matter, as in " /BLOCK  Rorik ", and a written name goes
    // before the target, as the two forms of /dismiss show.
    struct {
        const char* line;
        Packet sent;
    } const cases[]{
        {"/friendinvite Rorik", write(FriendInviteRequest{"Rorik"})},
        {" /BLOCK  Rorik ", write(BlockRequest{BlockRequest::BLOCK, "Rorik"})},
        {"/allunblock", write(BlockRequest{BlockRequest::UNBLOCK_ALL})},
        {"/dismiss", write(ExpelFromParty{"Helka"})},
        {"/dismiss Rorik", write(ExpelFromParty{"Rorik"})},
        {"/changepartyleader Rorik", write(ChangePartyLeader{"Rorik"})},
        {"/duel", write(DuelRequest{"Helka"})},
        {"/pickup", write(ActionRequest{COIN})},
        {"/evaluate", write(RecommendRequest{HELKA})},
        {"/unstuck", write(UserCommand{52})},
        {"/socialhello", write(ActionUse{99})},  // the lowest number with this word
        {"/sit", write(ActionUse{0})},
        {"/walk", write(ActionUse{1})},
        {"/useskillforce Молния", write(SkillRequest{BOLT, true})},
        {"/useskillstand Молния", write(SkillRequest{BOLT, false, true})},
        {"//look here", write(BypassRequest{"admin?comando=look here"})},
    };
    for (const auto& [line, sent] : cases) {
        // Empties the queue, because the check below wants exactly one packet and compares all its
        // bytes.
        lines.back().heard();
        EXPECT_TRUE(bar.commands.carry_out(line)) << line;
        EXPECT_THAT(lines.back().heard(), ElementsAre(sent.data)) << line;
    }
}

TEST_F(Macros, who_walks_already_is_not_made_to_run) {
    // The server says that the player walks. /walk would then change nothing and is not sent,
    // while /run is.
    say(MoveTypeChange{ME, false});
    bar.commands.carry_out("/walk");
    EXPECT_THAT(heard<ActionUse>(), IsEmpty());
    bar.commands.carry_out("/run");
    EXPECT_EQ(heard<ActionUse>().size(), 1);
}

TEST_F(Macros, slash_commands_tell_what_is_missing) {
    // Each of these is a known command, so carry_out() returns true, but nothing may be sent. An
    // empty second text means that not even a hint is shown. A page number too large for an int is
    // held at 2147483647 instead of wrapping round.
    const std::pair<const char*, const char*> cases[]{
        {"/stand", ""},
        {"/run", ""},
        {"/delay 5", ""},
        {"//", ""},
        {"/useshortcut 3", ""},
        {"/useshortcut 0 0", "Ярлык 0-0 пуст"},
        {"/useshortcut 99999999999 1", "Ярлык 2147483647-1 пуст"},
        {"/useskill Буря", "Нет умения: Буря"},
        {"/target", "Укажите имя: /target имя"},
        {"/target Никто", "Цель не найдена: Никто"},
        {"/assist", "Нет цели"},
        {"/attackstand", "Нет цели"},
        {"/invite", "Кого пригласить? /invite имя"},
        {"/dismiss", "Выберите целью члена группы"},
    };
    for (const auto& [line, words] : cases) {
        // Wipes the hint of the line before, or an expected empty hint would fail on old words.
        bar.hint("");
        lines.back().heard();
        EXPECT_TRUE(bar.commands.carry_out(line)) << line;
        EXPECT_EQ(hint(), words) << line;
        EXPECT_THAT(lines.back().heard(), IsEmpty()) << line;
    }
    // False tells the caller that the line is no command: an unknown word, plain talk, a lone
    // slash or nothing at all.
    for (const char* line : {"/nonsense", "hello", "/", ""})
        EXPECT_FALSE(bar.commands.carry_out(line)) << line;
}

TEST_F(Macros, a_target_is_found_by_its_name) {
    constexpr int NEAR = 11, FAR = 12, EXACT = 13;
    // The farther player is announced first, so the order of arrival cannot explain why the nearer
    // one is chosen.
    say_player(FAR, {0, -400, 0}, "Abcd");
    say_player(NEAR, {0, -200, 0}, "Abc");
    run(0.3);
    const auto chosen = [&](const char* name) {
        bar.orders.choose(name);
        const auto asked = heard<ActionRequest>();
        return asked.empty() ? 0 : asked[0].obj_id;
    };
    EXPECT_EQ(chosen("ab"), NEAR);
    // A whole name wins over a mere beginning, even at 900 against 200, and case is ignored.
    say_player(EXACT, {0, -900, 0}, "Ab");
    run(0.3);
    EXPECT_EQ(chosen("ab"), EXACT);
    EXPECT_EQ(chosen("ANNA"), ME);
}

}  // namespace
}  // namespace kv
