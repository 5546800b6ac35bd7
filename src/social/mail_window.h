#pragma once

#include <array>

#include "faces/news.h"
#include "kit/widgets.h"
#include "kit/window_module.h"
#include "social/mail_messages.h"

namespace kv {

class HudGuest;
class LetterDraft;
struct ServerMessage;

// Letters that the player has got and sent. The server keeps them.
class MailWindow : public WindowModule, public NewsFace {
public:
    static constexpr std::string_view MODULE = "89_mail";

    MailWindow();
    void ready() override;
    void open() override;

    bool has_news() const override { return unread_ > 0; }
    void write_to(const std::string& name, const std::string& topic);
    const std::vector<LetterHead>& letters() const { return lists_[tab_]; }  // of the shown list
    void ask_for(std::int32_t letter);                                       // to read it

private:
    enum Tab { INBOX, OUTBOX };

    void take_inbox(const Inbox& inbox);
    void take_outbox(const Outbox& outbox);
    void take_received(const ReceivedLetter& letter) { show_letter(INBOX, letter); }
    void take_sent(const SentLetter& letter) { show_letter(OUTBOX, letter); }
    void take_arrival(const MailArrived&);
    void take_items(const SendableItems& items);
    void take_read(const LettersRead& news);
    void take_outcome(const LetterOutcome& outcome);
    void take_message(const ServerMessage& message);

    void follow_offer();  // of mail, which only some servers have
    void show_tab(int tab);
    void show_page(const Control& page);
    void take_list(Tab tab, std::int32_t now, std::vector<LetterHead> letters);
    void fill();
    void add_letter(const LetterHead& letter);
    std::vector<std::int32_t> removable() const;  // letters of the present list
    void remove(int tab, const std::vector<std::int32_t>& letters);

    void show_letter(Tab tab, const Letter& letter);
    void add_choices(Tab tab, const Letter& letter);
    template <class Wish>
    void finish(std::int32_t letter);

    void remark(const Phrase& text, Colour colour);
    void announce(bool arrived);

    std::array<std::vector<LetterHead>, 2> lists_;
    std::int64_t now_ = 0;  // of the server, when it sent the last list
    int unread_ = 0;
    bool has_asked_ = false;   // since the server offers mail
    bool came_early_ = false;  // a letter, before that
    bool to_list_ = false;     // as soon as the next one comes: a letter is dealt with
    int tab_ = INBOX;

    Button& arrival_;  // beside the small map
    HudGuest& arrival_place_;
    Column *list_page_, *letter_page_;
    Tabs* tabs_;
    List* list_;
    Button* remove_;
    LetterDraft* draft_;
    Label* remark_;
};

}  // namespace kv
