#pragma once

#include <cstdint>
#include <list>
#include <optional>
#include <string>
#include <vector>

#include "engine/render/runs.h"

namespace kv {

struct ChatLine {
    std::int32_t type{};
    Colour colour;
    std::string who;   // "": nobody whom the player could answer
    std::string text;  // one line, without the name

    struct Translation {
        std::string text, from, to;  // codes of the languages
        bool shown = true;
    };
    std::optional<Translation> translation{};
    int tab = -1;         // shows it, too: the player was looking there when it answered him
    std::int64_t id = 0;  // grows from line to line

    std::vector<TextRun> runs() const;  // the name is a link with the id
};

// What has been said, the newest last. Lines of the system never push out those of people.
class ChatLog {
public:
    static constexpr std::size_t MOST_SYSTEM = 200, MOST_OTHERS = 1000;  // that are kept
    static constexpr std::size_t MOST_SHOWN = 400;                       // of those, in each tab

    const ChatLine& add(ChatLine line);
    ChatLine* find(std::int64_t id);
    std::list<ChatLine>& lines() { return lines_; }
    std::int64_t newest() const { return newest_; }  // its id

private:
    std::list<ChatLine> lines_;
    std::size_t system_ = 0;  // of them
    std::int64_t newest_ = 0;
};

}  // namespace kv
