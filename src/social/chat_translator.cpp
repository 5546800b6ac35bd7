/*
 * Keeps the translations in the chat log up to date from the server's messages and sends the
 * player's wishes back as text commands. News enters through take(), which splits it, decodes its
 * fields and picks a handler by the first one. A replay of older lines runs from HIST to HISTEND;
 * meanwhile replay_ is not empty, and listeners get a single all_renewed at its end instead of a
 * signal for each line. A later change of language asks for such a replay after a delay.
 */
#include "social/chat_translator.h"

#include <ranges>

#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "faces/chat.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "social/chat_channels.h"
#include "social/chat_log.h"

namespace kv {
namespace {

struct Escape {
    std::string_view sign, code;
};
// The percent sign has to come first: the other codes contain one, which would be escaped again.
// "a|b%" becomes "a|b%25", then "a%7Cb%25".
constexpr Escape ESCAPES[]{{"%", "%25"}, {"|", "%7C"}, {"=", "%3D"}, {"\n", "%0A"}};

std::string escaped(std::string text) {
    text = text::replace(text, "\r", "");
    for (const auto& [sign, code] : ESCAPES) text = text::replace(text, sign, code);
    return text;
}

std::string unescaped(std::string text) {
    // Runs backwards so that the percent sign is restored last. "%257C" then ends as the text
    // "%7C" and not as a bar.
    for (const auto& [sign, code] : ESCAPES | std::views::reverse)
        text = text::replace(text, code, sign);
    return text;
}

// How well a translation suits a line that its speaker has said in that channel.
int rank(const ChatLine& line, const std::string& original, const std::string& to, bool is_recent) {
    // With equal text, a line still lacking this translation wins with 3 over one that has it with
    // 2. So when "hi" was said twice, a second message reaches the line that the first one left
    // alone.
    if (line.text == original) return line.translation && line.translation->to == to ? 2 : 3;
    return !line.translation && is_recent ? 1 : 0;
}

const char* refusal(const std::string& reason) {
    if (reason == "off") return "Перевод выключен на сервере.";
    if (reason == "limit") return "Слишком много переводов, попробуйте через минуту.";
    if (reason == "none") return "Нет сообщения для перевода.";
    return "Перевод сейчас недоступен.";
}

}  // namespace

void ChatTranslator::greet() { send("hello"); }

void ChatTranslator::ask(const ChatLine& line) {
    std::string command = "one\t" + std::to_string(line.type) + "\t" + line.who;
    if (!line.text.empty()) command += "\t" + escaped(line.text);
    send(command);
}

void ChatTranslator::send(const std::string& command) {
    service<Net>().send(BypassRequest{"_tr " + command});
}

void ChatTranslator::take(std::string_view news) {
    Fields fields;
    // Split before decoding, or a bar within somebody's words would divide a field.
    for (const auto& field : text::split(news, "|")) fields.push_back(unescaped(field));
    const std::string& kind = fields[0];
    const std::string first = fields.size() > 1 ? fields[1] : "";
    if (kind == "STATE" && fields.size() >= 3) {
        take_state(fields);
    } else if (kind == "T" && fields.size() >= 7) {
        take_translation(fields);
    } else if (kind == "HIST") {
        begin_history(first.empty() ? "?" : first);
    } else if (kind == "HISTEND") {
        replay_.clear();
        all_renewed.emit();
    } else if (kind == "SAME") {
        refused.emit("Сообщение уже на вашем языке.");
    } else if (kind == "ERR") {
        refused.emit(refusal(first));
    }
}

void ChatTranslator::take_state(const Fields& fields) {
    ChatTranslation state{.on = fields[1] == "1", .language = fields[2]};
    if (fields.size() > 3)
        for (const auto& pair : text::split(fields[3], ",", text::Empty::drop))
            if (const auto colon = pair.find(':'); colon != pair.npos)
                state.offered.push_back(
                    {text::trim(pair.substr(0, colon)), text::trim(pair.substr(colon + 1))});
    service<Net>().set_extra(state);

    constexpr double UNTIL_IT_LASTS = 4;  // seconds; the player may be trying several
    // Compares with the former language, so it must come before the assignment below. The first
    // STATE finds language_ empty and asks for nothing.
    if (!language_.empty() && language_ != state.language)
        after(UNTIL_IT_LASTS, [this, language = state.language] { ask_history(language); });
    language_ = state.language;
}

void ChatTranslator::ask_history(const std::string& language) {
    // When the delay is over, the player may have moved on: a timer set for "en" does nothing if
    // "de" is now in use.
    if (language == language_ && language != last_replay_ && replay_.empty()) send("hist");
}

void ChatTranslator::begin_history(const std::string& language) {
    replay_ = last_replay_ = language;
    for (ChatLine& line : log_.lines())
        if (line.translation && line.translation->to != language) line.translation.reset();
}

void ChatTranslator::take_translation(const Fields& fields) {
    constexpr int RECENT = 100, BEST = 3;
    const auto type = saturated<std::int32_t>(leading_int(fields[1]));
    const std::string original = one_line(fields[5]);
    ChatLine* best = nullptr;
    int best_rank = 0, age = 0;
    // Goes from the end of the log. Only a higher rank replaces the best line, so of equal ones
    // the first met stays. The age counts lines of all speakers.
    for (ChatLine& line : log_.lines() | std::views::reverse) {
        const bool is_recent = age++ < RECENT;
        if (line.type != type || line.who != fields[2]) continue;
        const int fits = rank(line, original, fields[4], is_recent);
        if (fits > best_rank) best = &line, best_rank = fits;
        if (best_rank == BEST) break;
    }
    if (!best) return;
    best->translation = {one_line(fields[6]), fields[3], fields[4]};
    if (replay_.empty()) renewed.emit(*best);
}

}  // namespace kv
