/*
 * Follows a whisper along its two routes and checks how typographic signs are replaced. With no
 * chat module open, typed text leaves as a network message on Enter; once a root holds one,
 * whispers and hints are handed to that module instead.
 */
#include "kit/social.h"

#include <gtest/gtest.h>

#include "engine/ui/text_field.h"
#include "faces/chat.h"
#include "kit/ui_root.h"
#include "net/world_messages.h"
#include "support/test_session.h"

namespace kv {
namespace {

// Both calls append to the same list, so a test sees their texts and their order together.
struct Chat : Module, ChatFace {
    void send_text(const std::string& line) override { lines.push_back(line); }
    void add_line(const std::string& text, Colour) override { lines.push_back(text); }
    float top() const override { return 0; }
    std::vector<std::string> lines;
};

TEST(Social, whispers_go_through_the_chat_when_there_is_one) {
    TestSession session;
    session.enter_world();
    Control& screen = session.open<Control>();
    whisper_to(screen, "Ждана");
    session.frame();
    session.type("Привет");
    session.press(Key::enter);
    session.frame();
    const auto sent = session.heard<Say2>();
    ASSERT_EQ(sent.size(), 1);
    EXPECT_EQ(sent[0].text + " / " + sent[0].to, "Привет / Ждана");
    EXPECT_EQ(sent[0].type, Say2::WHISPER);

    const Modules modules = modules_of<Chat>();
    session.open<UiRoot>(modules);
    // The chat gets a command line: a quote sign, the name, a space, the text.
    send_whisper(screen, "Ждана", "Ау");
    hint(screen, "Отправлено");
    EXPECT_EQ(module<Chat>(screen)->lines, (std::vector<std::string>{"\"Ждана Ау", "Отправлено"}));
}

TEST(Social, signs_that_no_keyboard_has_become_plain) {
    // The no-break space becomes an ordinary one, and the single ellipsis sign grows to three
    // dots.
    EXPECT_EQ(plain_punct("«При\u00a0вет» — ‘да’…"), "\"При вет\" - 'да'...");
}

}  // namespace
}  // namespace kv
