/*
 * Covers the chat from the typed line to the place on the screen: how a line is parsed into
 * channel, addressee and text, what incoming lines show or trigger, and where the chat sits beside
 * other windows. Pure functions and the log are tested alone, the rest through a simulated session
 * in which `hear` and `say` bring in messages and `heard` takes out what the client sent. The last
 * part adds a shortcut bar with fixed answers and a window that fills the screen, to see where
 * short answers of the server appear. Many checks depend on time, so frames and `advance` are part
 * of what is tested.
 */
#include "social/chat.h"

#include <fmt/format.h>
#include <gmock/gmock.h>

#include "engine/ui/text_field.h"
#include "faces/petition.h"
#include "faces/shortcuts.h"
#include "kit/item_time.h"
#include "kit/server_message.h"
#include "kit/ui_features.h"
#include "kit/window_module.h"
#include "social/chat_channels.h"
#include "social/chat_place.h"
#include "social/chat_translator.h"
#include "social/quiet_answers.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using Argument = ServerMessage::Argument;
using testing::ElementsAre;
using testing::IsEmpty;

// Reads the first RichText found below the node, one string for each paragraph. The node must
// contain one, since the result of the search is not checked.
std::vector<std::string> paragraphs(const Node& below) {
    const auto& text = *below.find_below<RichText>();
    std::vector<std::string> all;
    for (std::size_t i = 0; i < text.count(); ++i) all.push_back(text.text(i));
    return all;
}

struct ChatTest : WindowTest<Chat> {
    ChatTest() {
        WorldFiles(files).write("data/sysmsg.json", R"({"7": {"text": "Прилив"}})");
        frame();
        // Empties the record of commands that starting up may have sent, so that `bypasses` later
        // returns just what a test has caused.
        heard<BypassRequest>();
    }

    ChatPlace& place() { return *window().find_below<ChatPlace>(); }
    ChatPanel& panel() { return place().panel; }
    void set(const char* key, const char* value) { kit.settings.set_value(key, value); }

    // Lets two frames pass before reading, so a caller may say something and compare at once.
    std::vector<std::string> lines() {
        frame();
        frame();
        return paragraphs(panel().view);
    }
    void type_in(std::string_view text) {
        fill_in(0, text);
        press(Key::enter);
        frame();
    }
    void hear(std::int32_t type, const char* who, const std::string& text, std::int32_t obj = 7) {
        say(CreatureSay{obj, type, who, text});
    }
    // A line of the server itself is type 0 from "UI" with object id 0. `hear` defaults to object
    // 7, another creature, and that difference decides whether a control line is obeyed.
    void hear_server(const std::string& text) { hear(0, "UI", text, 0); }
    std::vector<std::string> bypasses() {
        std::vector<std::string> commands;
        for (const auto& wish : heard<BypassRequest>()) commands.push_back(wish.command);
        return commands;
    }
};

// A sign counts only if something follows it. "!" alone is said aloud as it stands, while "!  " is
// a shout whose text is trimmed to nothing. "``" cannot be the two-character sign with nothing
// behind it, so the first "`" is taken as the sign for type 16 and the second is left as text.
TEST(ChatChannels, typed_signs_choose_where_a_line_goes) {
    struct Case {
        const char* line;
        std::int32_t type;
        const char *text, *to;
    };
    // For a whisper the name runs from the quote to the first space, and a leading "->" is
    // dropped. Without a text after it the name is not taken, and a space right after the quote
    // means that there is no name, so all the words remain text.
    constexpr Case CASES[]{{"привет", SAID_ALOUD, "привет", ""},
                           {"! сюда ", SHOUT, "сюда", ""},
                           {"!", SAID_ALOUD, "!", ""},
                           {"!  ", SHOUT, "", ""},
                           {"``все", 15, "все", ""},
                           {"``", 16, "`", ""},
                           {"/пляши", SAID_ALOUD, "/пляши", ""},
                           {"\"Ждана как дела ", WHISPER, "как дела", "Ждана"},
                           {"\"->Ждана ау", WHISPER, "ау", "Ждана"},
                           {"\"Ждана", WHISPER, "", ""},
                           {"\" Ждана ау", WHISPER, "Ждана ау", ""}};
    for (const Case& typed : CASES) {
        const Say2 said = parse_line(typed.line);
        EXPECT_EQ(said.type, typed.type) << typed.line;
        EXPECT_EQ(said.text, typed.text) << typed.line;
        EXPECT_EQ(said.to, typed.to) << typed.line;
    }
}

// Places are filled in one pass: an argument that itself reads "$s1" is not filled again, so the
// swapped pair stays as given. The longest number that has an argument wins: "$s10" is the tenth
// argument if there are ten, but the first one followed by "0" if there is just one. A place
// without an argument is left as it is, and "msg #7", which has no places, gets its arguments
// appended in brackets.
TEST(ServerMessages, arguments_fill_their_places_once) {
    struct Case {
        const char* text;
        std::vector<std::string> arguments;
        const char* filled;
    };
    const std::vector<std::string> ten{"a", "b", "c", "d", "e", "f", "g", "h", "i", "j"};
    const Case cases[]{
        {"$s10, $c1 и $S2", ten, "j, a и b"},       {"$s10", {"a"}, "a0"},
        {"$s1 + $s2", {"$s2", "$s1"}, "$s2 + $s1"}, {"$s3 $x1 $", {"a"}, "$s3 $x1 $"},
        {"msg #7", {"a", "b"}, "msg #7 [a, b]"},    {"msg #7", {}, "msg #7"}};
    for (const Case& given : cases)
        EXPECT_EQ(fill_message(given.text, given.arguments), given.filled);
}

TEST_F(ChatTest, says_what_was_typed_in_the_chosen_channel) {
    press("Чат");
    press("Торг");
    type_in("лук, недорого");
    // A sign typed in front goes before the chosen channel: this line leaves as type 3, although
    // trade is open.
    type_in("#все сюда");
    press("Личка");
    type_in("ау");
    constexpr const char* USAGE = "Личное сообщение: \"имя текст";
    EXPECT_THAT(lines(), ElementsAre(USAGE));
    // Still nobody to whisper to, so nothing is sent and the text stays in the field for the
    // player to mend. Each of the two attempts adds one line of usage, which is why the system
    // channel shows it twice.
    type_in("где ты сейчас");
    EXPECT_EQ(window().find_below<TextField>()->text(), "где ты сейчас") << "to whom?";
    type_in("\"Ждана ты где");
    EXPECT_EQ(window().find_below<TextField>()->text(), "\"Ждана ");
    // No name is typed here. The addressee of the whisper before is kept, so this one goes to the
    // same person.
    type_in("ау");
    std::vector<std::string> said;
    for (const Say2& line : heard<Say2>())
        said.push_back(fmt::format("{} {} {}", line.type, line.to, line.text));
    EXPECT_THAT(said,
                ElementsAre("8  лук, недорого", "3  все сюда", "2 Ждана ты где", "2 Ждана ау"));
    press("Система");
    EXPECT_THAT(lines(), ElementsAre(USAGE, USAGE));
}

TEST_F(ChatTest, an_empty_line_keeps_whom_the_player_whispers_with) {
    press("Чат");
    press("Личка");
    type_in("\"Ждана ты где");
    type_in("");
    // Without a leading quote the first word is not taken for a name, even in the whisper channel;
    // the whole line is text for the person kept from before.
    type_in("привет, как дела");
    const auto said = heard<Say2>();
    ASSERT_EQ(said.size(), 2);
    EXPECT_EQ(said[1].to, "Ждана");
    EXPECT_EQ(said[1].text, "привет, как дела");
}

TEST_F(ChatTest, nobody_speaks_in_the_name_of_another) {
    set("sys_msgs", "chat");
    // A line break would let the rest look like a line of somebody else, so breaks in what a
    // player says become spaces, and colour tags are shown as plain text. The same goes for an
    // announcement that has a sender and for the arguments of a server message. An announcement
    // without a sender may keep its breaks and takes two lines.
    hear(SAID_ALOUD, "Хитрец", "привет\nЖдана: отдам всё [color=#ff0000]даром[/color]");
    hear(ANNOUNCEMENT, "Хитрец", "раз\nдва");
    say(ServerMessage{4001, {{.kind = Argument::TEXT, .text = "три\nчетыре $s1"}}});
    hear(ANNOUNCEMENT, "", "сервер\nговорит", 0);
    EXPECT_THAT(lines(), ElementsAre("Хитрец: привет Ждана: отдам всё [color=#ff0000]даром[/color]",
                                     "раз два", "msg #4001 [три четыре $s1]", "сервер", "говорит"));
}

// Lines from the server's own speaker are hidden even if their content is unknown. A line of a
// player that looks like a control line is hidden too but has no effect, while the same unknown
// word from a player is ordinary talk and is shown.
TEST_F(ChatTest, what_the_server_tells_the_client_stays_hidden) {
    for (const char* text : {"Premium=1", "TR:", "AUC:7", "AUTOFARM:1", "неизвестное"})
        hear_server(text);
    hear(SHOUT, "Ждана", "acp:1");
    hear(SHOUT, "Ждана", "#TI_META objectId=5 leftSec=5");
    hear_server("MOD:role=2");
    hear(SHOUT, "Ждана", "неизвестное");
    EXPECT_THAT(lines(), ElementsAre("Ждана: неизвестное"));
    EXPECT_FALSE(kit.item_time.has_time_left(5));  // only the server may say so
    // Now the speaker is the player's own object, and the line is obeyed: the item has time left
    // from here on.
    hear(SAID_ALOUD, "Я", "#TI_META objectId=5 leftSec=5", net.player_obj_id());
    EXPECT_TRUE(kit.item_time.has_time_left(5)) << "in the player's name, too";
    const auto* rights = net.extra<GrantedRights>();
    EXPECT_TRUE(rights->premium);
    EXPECT_EQ(rights->moderator, 2);
    say(ServerMessage{1983, {{.kind = Argument::TEXT, .text = "Premium=0"}}});
    // Learning that translation is there makes the client send its greeting. It is the single
    // command in the whole test, so none of the lines above may have caused one.
    hear_server("FEATURES:tr=1");
    frame();
    EXPECT_THAT(bypasses(), ElementsAre("_tr hello"));
}

TEST_F(ChatTest, lines_of_the_system_go_where_the_player_wants_them) {
    const auto strip = [this] {
        frame();
        frame();
        return place().strip.shown() ? paragraphs(place().strip) : std::vector<std::string>{};
    };
    // By default these lines go to the strip, which has room for the last three. The log keeps all
    // four nevertheless, as switching the setting to the chat shows.
    for (const char* text : {"раз", "два", "три", "четыре"}) window().add_line(text, WHITE);
    EXPECT_THAT(lines(), IsEmpty());
    EXPECT_THAT(strip(), ElementsAre("два", "три", "четыре"));
    set("sys_msgs", "chat");
    EXPECT_THAT(strip(), IsEmpty());
    EXPECT_THAT(lines(), ElementsAre("раз", "два", "три", "четыре"));
    set("sys_msgs", "strip");
    // Going back to the strip does not bring the older lines back; it starts with what comes from
    // now on.
    window().add_line("пять", WHITE);
    EXPECT_THAT(strip(), ElementsAre("пять"));
    // 110 frames of 100 ms are 11 seconds, after which the strip has to be empty again.
    for (int i = 0; i < 110; ++i) frame(100);
    EXPECT_THAT(strip(), IsEmpty());
}

TEST_F(ChatTest, fits_either_hand_and_shrinks_to_a_button) {
    // Is called anew for each state of the window, so that each picture has fresh lines in it. It
    // ends with message 7, which the fixture's sysmsg.json knows, and then lets frames pass.
    const auto talk = [this] {
        hear(SHOUT, "Ждана", "меняю топор на что-нибудь потише, можно на два топора поменьше");
        hear(TRADE_CHAT, "Тимьян", "лук, недорого");
        hear(PARTY_CHAT, "Эльга из Северной башни", "мы у маяка");
        hear(WHISPER, "Корнилий", "не покупай лук");
        say(ServerMessage{7, {}});
        lines();
    };
    talk();
    picture("chat_collapsed");
    press("Чат");
    talk();
    const Rect field = window().find_below<TextField>()->screen_rect();
    // The button has no text to press by, so it is hit by its place: 40 to the left of the field's
    // corner and 20 below it.
    tap(field.at + Vec2(-40, 20));  // the channels
    frame();
    picture("channels");
    press("Крик  !");
    type_in("тише");
    EXPECT_EQ(heard<Say2>().at(0).type, SHOUT);

    kit.settings.set_value("lefty", true);
    lines();
    // On a screen 1280 wide the panel has to end 12 before the right edge, at 1268, give or take
    // one.
    EXPECT_NEAR(panel().screen_rect().end().x, 1280 - 12, 1);
    picture("chat_left_handed");
    window().close();
    talk();
    picture("chat_collapsed_left_handed");
    // In the compact form the panel is gone, yet the whisper still has to be readable somewhere on
    // the screen.
    place().set_compact(true);
    talk();
    EXPECT_FALSE(panel().shown());
    EXPECT_THAT(shown(), testing::Contains("Корнилий: не покупай лук"));
    picture("chat_compact");
}

// People and the system have separate limits. Ids rise by one from 1, so talk has the odd ones and
// the system the even ones. Of the 1001 lines of talk exactly the first, id 1, is dropped, and the
// oldest line left is id 3; with one common limit the system's lines would have used up half of
// the room.
TEST(ChatLog, the_system_never_pushes_out_what_people_have_said) {
    ChatLog log;
    for (int i = 0; i < 1001; ++i) {
        log.add({.type = SAID_ALOUD});
        log.add({.type = SYSTEM_LINE});
    }
    EXPECT_EQ(log.lines().size(), ChatLog::MOST_OTHERS + ChatLog::MOST_SYSTEM);
    EXPECT_EQ(log.lines().front().id, 3);  // the second thing that somebody has said
}

TEST_F(ChatTest, a_reader_of_old_lines_keeps_his_place) {
    press("Чат");
    // 450 lines are more than the view holds: it keeps the newest 400 and, as nobody has scrolled
    // yet, stays at the end.
    for (int i = 0; i < 450; ++i) hear(SHOUT, "Ждана", fmt::format("строка {}", i));
    frame();
    frame();
    ChatView& view = panel().view;
    EXPECT_EQ(lines().size(), 400);
    EXPECT_EQ(view.offset(), view.greatest_offset());
    view.scroll_to({0, 1000});
    // The height of one line is taken from the whole text, which has 400 equal lines. Three new
    // lines push out the three oldest, so everything moves up by three heights, and the offset has
    // to shrink as much for the reader to see the same text.
    const float line = view.find_below<RichText>()->size().y / 400;
    for (int i = 0; i < 3; ++i) hear(SHOUT, "Ждана", "новая");
    frame();
    frame();
    EXPECT_NEAR(view.offset().y, 1000 - 3 * line, 2);
}

TEST_F(ChatTest, a_name_answers_the_finger) {
    hear(SHOUT, "Ждана", "меняю топор");
    hear_server("MOD:role=1");
    press("Чат");
    // A name answers once the lines have stood still for a while. Without this wait the tap would
    // be ignored, like the one right after the next line further down.
    advance(500);
    const Rect view = panel().view.screen_rect();
    tap({view.at.x + 12, view.at.y + 10});
    frame();
    picture("name_menu");
    press("Модерация: Ждана");
    EXPECT_THAT(bypasses(), ElementsAre("user_chatmod p Ждана"));
    // A line that comes at the last moment could put another name under the finger, so the tap
    // that follows at once opens no menu. After 500 ms the same spot works and names Ждана.
    hear(SHOUT, "Брон", "куплю топор");  // just as the finger comes
    frame();
    tap({view.at.x + 12, view.at.y + 10});
    frame();
    EXPECT_EQ(button("Личное сообщение"), nullptr);
    advance(500);
    tap({view.at.x + 12, view.at.y + 10});
    frame();
    press("Личное сообщение");
    EXPECT_EQ(window().find_below<TextField>()->text(), "\"Ждана ");
}

TEST_F(ChatTest, answers_that_a_window_has_asked_for_are_hidden) {
    set("sys_msgs", "chat");
    // The silence lasts until a moment on the tree's clock, 3000 ms from now. Message 495 is
    // swallowed until then and 4001 is not, as it does not belong to the answers asked for; after
    // 3100 ms the same 495 is shown.
    net.set_extra(QuietAlliance{tree.clock().ms() + 3000});
    say(ServerMessage{495, {}});
    say(ServerMessage{4001, {}});
    frame(3100);
    say(ServerMessage{495, {}});
    EXPECT_THAT(lines(), ElementsAre("msg #4001", testing::_));
}

TEST_F(ChatTest, translations_find_their_lines) {
    press("Чат");
    hear_server("FEATURES:tr=1");
    // An entry without a colon, such as "x", is skipped, and spaces around a name are cut off,
    // which leaves two languages.
    hear_server("TR:STATE|1|ru|ru:Русский,en: English ,x");
    const auto* state = net.extra<ChatTranslation>();
    ASSERT_EQ(state->offered.size(), 2);
    EXPECT_EQ(state->offered[1].name, "English");
    hear(SHOUT, "Bob", "100% | sure");
    hear(SHOUT, "Bob", "hello");
    // Fields are parted by "|", so that sign arrives as %7C and the percent sign as %25. They have
    // to be decoded before the original is compared with the line in the log.
    hear_server("TR:T|1|Bob|en|ru|100%25 %7C sure|уверен на 100%25");
    // This original matches no line. The translation then goes to the line of the same speaker
    // that has none yet, "hello".
    hear_server("TR:T|1|Bob|en|ru|no longer known|привет");
    EXPECT_THAT(lines(), ElementsAre("Bob: [en] уверен на 100%", "Bob: [en] привет"));

    bypasses();
    // The language changes twice in a row, but within the next five seconds the history is asked
    // for once. It comes back empty, so both lines return to their original words.
    hear_server("TR:STATE|1|ru|");
    hear_server("TR:STATE|1|en|");
    for (int i = 0; i < 50; ++i) frame(100);
    EXPECT_THAT(bypasses(), ElementsAre("_tr hist"));
    hear_server("TR:HIST|en");
    hear_server("TR:HISTEND");
    EXPECT_THAT(lines(), ElementsAre("Bob: 100% | sure", "Bob: hello"));
}

// --- its place ---

struct Bar : Module, ShortcutsFace {
    // Collects the hints instead of drawing them, which lets a test see what the chat has handed
    // to the bar.
    std::vector<std::string> hints;
    void hint(const Phrase& text, double) override { hints.push_back(text.text()); }
    void assign(const Shortcut&, const std::string&) override {}
    bool is_assigning() const override { return false; }
    void cancel_assignment() override {}
    bool press_at(Vec2) override { return false; }
    bool near_button(Vec2, float) const override { return false; }
    Rect panel() const override { return {{400, 640}, {500, 80}}; }
    std::vector<Rect> occupied() const override { return cells; }
    int big_button_count() const override { return 0; }
    bool add_big() override { return false; }
    void remove_big_button(int) override {}
    // The cell covers x from 320 to 380, where a chat of full width would reach into it; the last
    // test moves away from it.
    std::vector<Rect> cells{{{320, 650}, {60, 60}}};
};

// Fills the whole screen and so covers the place where the chat usually shows answers.
struct Sheet : WindowModule {
    static constexpr std::string_view MODULE = "65_clan";
    Sheet() : WindowModule("Клан", GameWindow::Size::screen) {}
};

struct Answers : WindowTest<Chat, Bar, Sheet> {
    Answers() {
        WorldFiles(files).write("data/sysmsg.json",
                                R"({"7": {"text": "Мало денег"}, "8": {"text": "Урон: $s1"},
                                    "9": {"text": "Нет в игре: $s1"}})");
        frame();
    }
    // Sends an answer with a number first and a plain one after it. The tests expect to meet only
    // the second, "Мало денег".
    void refuse() {
        say(ServerMessage{8, {{.kind = Argument::NUMBER, .number = 5}}});
        say(ServerMessage{7, {}});
        frame();
    }
    // Both references are bound after the base has built the session, which has to come first
    // because `window()` is used to find the modules.
    Sheet& clan = *module<Sheet>(window());
    std::vector<std::string>& hints = module<Bar>(window())->hints;
};

// An answer becomes a hint above the bar if two things hold: a window covers the strip, and the
// player has acted shortly before. The first round lacks the window, the second comes 1500 ms
// after the tap, and the third has both. Lines added by the client itself take the same way.
TEST_F(Answers, are_shown_above_a_window_that_covers_the_usual_place) {
    tap({640, 300});
    refuse();
    EXPECT_THAT(hints, IsEmpty()) << "the strip shows it";
    clan.open();
    advance(1500);
    refuse();
    EXPECT_THAT(hints, IsEmpty()) << "the player has done nothing";
    tap({640, 300});
    refuse();
    EXPECT_THAT(hints, ElementsAre("Мало денег"));
    window().add_line("Нет клана", SYSTEM_COLOUR);
    EXPECT_EQ(hints.back(), "Нет клана");
}

TEST_F(Answers, come_into_the_tab_that_is_open) {
    press("Чат");
    press("Торг");
    refuse();
    window().add_line("Нет клана", SYSTEM_COLOUR);
    frame();
    frame();
    const auto& view = window().find_below<ChatPlace>()->panel.view;
    EXPECT_THAT(paragraphs(view), ElementsAre("Мало денег", "Нет клана"));
    // The answers were put into the tab that was open when they came, so another tab does not have
    // them.
    press("Группа");
    frame();
    frame();
    EXPECT_THAT(paragraphs(view), IsEmpty());
}

TEST_F(Answers, name_whom_the_player_has_just_written_to_or_invited) {
    const auto tell_of = [this](const char* who) {
        say(ServerMessage{9, {{.kind = Argument::TEXT, .text = who}}});
        frame();
        // Returns the hints and leaves the list empty, so each call sees only its own answer.
        return std::exchange(hints, {});
    };
    clan.open();
    advance(1000);
    // The name is typed in lower case and still fits "Rorik" in the answer. An answer about
    // somebody else is not shown, and after another 1500 ms not even one about him.
    window().send_text("\"rorik привет");
    EXPECT_THAT(tell_of("Ysolde"), IsEmpty());
    EXPECT_THAT(tell_of("Rorik"), ElementsAre("Нет в игре: Rorik"));
    advance(1500);
    EXPECT_THAT(tell_of("Rorik"), IsEmpty()) << "he has just left";
    window().add_line("Приглашение отправлено: Ysolde", SYSTEM_COLOUR);
    // The invitation line may have become a hint itself; it is removed so that only the answer
    // about the invited player is compared.
    hints.clear();
    EXPECT_THAT(tell_of("Ysolde"), ElementsAre("Нет в игре: Ysolde"));
}

// On a phone: he would go on typing blind.
TEST_F(Answers, whoever_writes_sees_it_whatever_opens) {
    process.answers.keyboard = {.present = true, .height = 300};
    press("Чат");
    auto& field = *window().find_below<TextField>();
    field.grab_focus();
    advance(1000);
    clan.open();
    frame();
    const Vec2 at = field.screen_rect().centre();
    // While the field is being written in, the chat lies above a window opened later. Once the
    // focus and the keyboard are gone, the window has to be on top again.
    EXPECT_TRUE(ui.hit(at)->is_below(window()));
    field.release_focus();
    process.answers.keyboard = {};
    advance(1000);
    EXPECT_TRUE(ui.hit({640, 360})->is_below(clan));
}

TEST(ChatPlaces, it_keeps_clear_of_the_shortcuts_and_of_the_keyboard) {
    TestSession session;
    session.enter_world();
    const Modules modules = modules_of<Chat, Bar>();
    session.open<UiRoot>(modules);
    const auto& place = *session.tree.root().find_below<ChatPlace>();
    // Measured before any further frame: the panel is 520 wide and would end at x 532, across the
    // cell that begins at 320. After 1.2 seconds it is 300 wide and ends at 312, left of the cell.
    EXPECT_EQ(place.panel.screen_rect(), (Rect{{12, 720 - 151}, {520, 137}}));
    for (int i = 0; i < 12; ++i) session.frame(100);
    EXPECT_EQ(place.panel.size().x, 300);
    const Control& button = *session.button("Чат");
    // The button stands 6 above the panel and is 48 high, so its top is at 515, and `top` has to
    // count it in.
    EXPECT_EQ(button.screen_rect(), (Rect{{12, 720 - 151 - 6 - 48}, {76, 48}}));
    EXPECT_EQ(place.top(), button.screen_rect().at.y);
}

}  // namespace
}  // namespace kv
