#pragma once

#include <string_view>

#include "engine/base/node.h"

namespace kv {

class ChatLog;
struct ChatLine;

// What others say, in the player's language: the server translates it, by itself or when asked.
class ChatTranslator : public Node {
public:
    explicit ChatTranslator(ChatLog& log) : log_(log) {}

    Signal<const ChatLine&> renewed;  // one line reads differently
    Signal<> all_renewed;
    Signal<const char*> refused;  // what to tell the player

    void greet();                      // the server offers it
    void take(std::string_view news);  // from the server
    void ask(const ChatLine& line);

private:
    using Fields = std::vector<std::string>;
    void take_state(const Fields& fields);
    void take_translation(const Fields& fields);
    void begin_history(const std::string& language);
    void ask_history(const std::string& language);
    void send(const std::string& command);

    ChatLog& log_;
    std::string language_;  // "" until the server has told
    std::string replay_;    // language in which the server repeats what has been said; "": no
    std::string last_replay_{};
};

}  // namespace kv
