/*
 * Carries out single commands on the party search and the mail window: it requests a room, asks
 * for a listed letter by its topic, and fills in and sends a letter described by one line of text.
 */
#include "selftest/people_console.h"

#include <algorithm>

#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/ui/text_area.h"
#include "kit/items.h"
#include "kit/number_field.h"
#include "net/net.h"
#include "social/letter_draft.h"
#include "social/mail_window.h"
#include "social/party_match.h"

namespace kv {

void make_room(const PartyMatch& match) {
    RoomRequest room = match.new_room();
    room.title = "Mobile test room";
    match.service<Net>().send(room);
}

void open_letter(MailWindow& window, const std::string& topic) {
    const auto letter = std::ranges::find(window.letters(), topic, &LetterHead::topic);
    if (letter == window.letters().end()) return log::print("[mail] нет письма {}", topic);
    window.ask_for(letter->id);
}

void send_letter(MailWindow& window, const std::string& letter) {
    auto fields = text::split(letter, ";");
    // Fields left out become empty and surplus ones are dropped, so the indexes 0 to 4 below are
    // valid.
    fields.resize(5);
    window.write_to(fields[0], fields[1]);
    auto& draft = *window.find_below<LetterDraft>();
    draft.find_below<TextArea>()->set_text(fields[2]);
    const std::string& kind = fields[3];
    const auto& bag = inventory(window);
    const auto item = std::ranges::find_if(
        bag, [&kind](const auto& entry) { return entry.value.id == leading_int(kind); });
    const bool attaches = !kind.empty() && item != bag.end();
    const auto colon = kind.find(':');
    // "57:3" adds 3 of the first bag entry with id 57, and "57" adds 1. Without such an entry the
    // letter goes out with no item and the log line ends in 0.
    if (attaches)
        draft.add(item->value, colon == kind.npos ? 1 : leading_int(kind.substr(colon + 1)));
    draft.find_below<NumberField>()->set_value(leading_int(fields[4]));
    log::print("[mail] send {} {}", letter, attaches ? 1 : 0);
    draft.send();
}

}  // namespace kv
