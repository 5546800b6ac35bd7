#pragma once

#include <string>

namespace kv {

class MailWindow;
class PartyMatch;

// A room in which others may look for a party.
void make_room(const PartyMatch& match);

// The first letter of the shown list with exactly this topic.
void open_letter(MailWindow& window, const std::string& topic);

// "Undina;Hello;Some text;57:3;150": the receiver, the topic, the text, perhaps an item by its kind
// with a count, and a price.
void send_letter(MailWindow& window, const std::string& letter);

}  // namespace kv
