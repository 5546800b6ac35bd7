#pragma once

#include "faces/chat.h"
#include "kit/module.h"
#include "social/chat_log.h"

namespace kv {

class ChatPlace;
class ChatTranslator;
struct CreatureSay;
struct NpcSay;
struct SaidByNumber;
struct ServerMessage;

// What players, the server and the game itself say.
class Chat : public Module, public ChatFace {
public:
    Chat();
    void ready() override;

    void send_text(const std::string& line) override;
    void add_line(const std::string& text, Colour colour) override;
    float top() const override;

    // What the player has just done, with whose name: a refusal that names him is an answer.
    void keep_deed(const std::string& words);

    // Open is what shows more than the latest lines.
    bool is_open() const override;
    bool stays_in_front() const override;
    void close() override;
    void toggle() override;  // by a key: the player may type at once

private:
    // --- what comes from the server ---

    void take_said(const CreatureSay& said);
    void take_number(const SaidByNumber& said);
    void take_npc(const NpcSay& said);
    void take_message(const ServerMessage& message);
    bool take_service(const std::string& text);
    void take_right(const std::string& text);
    void say_over(std::int32_t obj, const std::string& text, std::int32_t type);
    GrantedRights& rights();

    // --- lines ---

    void add(ChatLine line);
    void answer(ChatLine line);  // to what the player has just done: where he looks
    bool is_answer(const ServerMessage& message) const;
    void show(const ChatLine& line);
    void follow_setting(const std::string& key);
    void render();
    void render_anew();
    void renew(const ChatLine& line);

    // --- the menu of a name ---

    void open_name_menu(std::int64_t id);
    void turn_over(std::int64_t id);  // a translated line
    void block(const std::string& name);

    struct Shown {
        int tab = -1;
        bool with_system = false, expanded = false;
        friend bool operator==(const Shown&, const Shown&) = default;
    };

    ChatLog log_;
    ChatPlace& place_;
    ChatTranslator& translator_;
    Shown shown_;
    std::int64_t pressed_ms_ = 0;  // last, anything
    std::string deed_;  // whom the player has just written to, or what windows said; small letters
    Timer deed_ends_;
    std::int64_t newest_shown_ = 0;
    Timer renewing_;
    Coalesced render_{*this, &Chat::render};
};

// What the player does now names somebody: a refusal that does so, too, is shown where he looks.
void keep_deed(const Node& from, const std::string& name);

}  // namespace kv
