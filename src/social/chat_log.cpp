/*
 * Keeps the lines in one list, numbers them from 1 upwards and builds the coloured runs that show
 * them. System lines and others have separate limits but share the list, so their common order is
 * kept.
 */
#include "social/chat_log.h"

#include <algorithm>

#include "social/chat_channels.h"

namespace kv {

std::vector<TextRun> ChatLine::runs() const {
    constexpr float SIZE = 17, LANGUAGE_SIZE = 13;
    constexpr Colour LANGUAGE = Colour::hex(0x9aa4b0);
    std::vector<TextRun> runs;
    if (!who.empty()) {
        runs.push_back({.text = who, .colour = colour, .size = SIZE, .link = std::to_string(id)});
        runs.push_back({.text = ": ", .colour = colour, .size = SIZE});
    }
    const bool translated = translation && translation->shown;
    if (translated)
        runs.push_back(
            {.text = "[" + translation->from + "] ", .colour = LANGUAGE, .size = LANGUAGE_SIZE});
    runs.push_back({.text = translated ? translation->text : text, .colour = colour, .size = SIZE});
    return runs;
}

const ChatLine& ChatLog::add(ChatLine line) {
    const bool is_system = line.type == SYSTEM_LINE;
    line.id = ++newest_;
    lines_.push_back(std::move(line));
    system_ += is_system ? 1 : 0;
    const std::size_t count = is_system ? system_ : lines_.size() - system_;
    if (count > (is_system ? MOST_SYSTEM : MOST_OTHERS)) {
        // The oldest line of the same kind goes: a 201st system line pushes out the first system
        // line, even if older talk stands before it. The new line is last and stays, so the
        // returned reference holds.
        lines_.erase(std::ranges::find_if(
            lines_, [&](const ChatLine& old) { return (old.type == SYSTEM_LINE) == is_system; }));
        system_ -= is_system ? 1 : 0;
    }
    return lines_.back();
}

ChatLine* ChatLog::find(std::int64_t id) {
    const auto found = std::ranges::find(lines_, id, &ChatLine::id);
    return found == lines_.end() ? nullptr : &*found;
}

}  // namespace kv
