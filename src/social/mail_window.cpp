/*
 * Shows the player's letters on three pages, of which show_page() leaves one visible: the lists,
 * an opened letter and the draft. Most actions just send a request; the page changes when the
 * answer reaches one of the handlers registered in ready(). Lists are stored whenever they come,
 * but drawn only if the player is looking at them. tab_ says which list is meant, and to_list_
 * that the next one should bring him back from a letter he has dealt with. The draft reports
 * through its signals, and the server's outcomes and messages are passed on to it.
 */
#include "social/mail_window.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/platform.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "kit/forms.h"
#include "kit/hud_element.h"
#include "kit/hud_guest.h"
#include "kit/palette.h"
#include "kit/server_message.h"
#include "kit/ui_features.h"
#include "kit/ui_root.h"
#include "kit/ui_style.h"
#include "net/net.h"
#include "social/letter_draft.h"

namespace kv {
namespace {

// "3 дн." or "5 ч.", and nothing of what is over.
Phrase time_left(std::int64_t seconds) {
    // 200000 seconds give 2 days and 7200 give 2 hours. Parts are dropped, but the last hour still
    // counts as 1, so 1800 seconds do not read as 0.
    constexpr std::int64_t HOUR = 3600, DAY = 24 * HOUR;
    if (seconds <= 0) return {};
    if (seconds >= DAY) return {"%d дн.", seconds / DAY};
    return {"%d ч.", std::max<std::int64_t>(1, seconds / HOUR)};
}

// What the server says of letters.
bool concerns_mail(std::int32_t message) {
    constexpr std::int32_t OTHERS[]{351, 1228, 2988, 3002, 3009, 3011, 3012, 3019};
    return (message >= 2969 && message <= 2985) || std::ranges::count(OTHERS, message);
}
// take_message() asks concerns_mail() first, so an id added here must be known there too, as these
// three are.
bool is_success(std::int32_t message) {
    return message == 3009 || message == 3011 || message == 3012;
}

// Marks a topic once, however long the exchange goes on. The sign takes four characters, so a
// topic of 118 would grow to 122 and is cut to the 120 that the field of the draft allows.
std::string answer_to(const std::string& topic) {
    constexpr std::string_view SIGN = "Re: ";
    if (topic.starts_with(SIGN)) return topic;
    return text::cut(std::string(SIGN) + topic, LetterDraft::LONGEST_TOPIC);
}

}  // namespace

MailWindow::MailWindow()
    : WindowModule("Почта", GameWindow::Size::screen),
      arrival_(make<SlotButton>("",
                                [this] {
                                    // Set first, because open() shows whichever tab is stored
                                    // here.
                                    tab_ = INBOX;
                                    is_open() ? tabs_->show(INBOX) : open();
                                })),
      arrival_place_(arrival_.make<HudGuest>(Vec2(1, 0))) {
    const auto page = [this] { return &expand(window.body.make<Column>(), 1, 1); };
    list_page_ = page();
    tabs_ = &list_page_->make<Tabs>(std::vector<std::string>{"Входящие", "Отправленные"},
                                    [this](int tab) { show_tab(tab); });
    list_ = &list_page_->make<List>("Писем нет");
    auto& buttons = list_page_->make<Row>();
    remove_ = &buttons.make<PushButton>("Удалить прочитанные", [this] {
        confirm(*this, {"Удалить письма без вложений (%d)?", removable().size()},
                [this, tab = tab_, letters = removable()] { remove(tab, letters); });
    });
    expand(buttons.make<Control>());
    buttons.make<PushButton>(
        "Написать", [this] { write_to("", ""); }, Vec2(180, 56));

    letter_page_ = page();
    draft_ = &expand(window.body.make<LetterDraft>(), 1, 1);
    draft_->left.connect(*this, [this] { tabs_->show(tab_); });
    draft_->remark.connect(*this, &MailWindow::remark);
    remark_ = &window.body.make<Label>("", 17, DIM);
    remark_->set_ellipsis(true);
    arrival_.set_min_size(Vec2(56));
    arrival_.set_visible(false);
}

void MailWindow::ready() {
    register_window("mail");
    // No op is named here: the message that each handler gets is told by the type of its
    // parameter.
    auto& net = service<Net>();
    net.on(*this, &MailWindow::take_inbox);
    net.on(*this, &MailWindow::take_outbox);
    net.on(*this, &MailWindow::take_received);
    net.on(*this, &MailWindow::take_sent);
    net.on(*this, &MailWindow::take_arrival);
    net.on(*this, &MailWindow::take_items);
    net.on(*this, &MailWindow::take_read);
    net.on(*this, &MailWindow::take_outcome);
    net.on(*this, &MailWindow::take_message);
    service<UiRoot>().buttons_changed.connect(*this, &MailWindow::follow_offer);
    if (const TexturePtr picture = service<UiStyle>().tex("ZrUI_CH3.consolebtn.mailbtn_light"))
        arrival_.set_icon(picture);
    else
        arrival_.set_text("✉");
}

// Asks at once, so that the menu tells of unread letters before the player looks.
void MailWindow::follow_offer() {
    // Runs whenever the buttons change, so has_asked_ keeps the inbox from being requested each
    // time.
    const bool offered = service<UiFeatures>().enabled("mail");
    if (!offered) announce(false);
    if (has_asked_ || !offered) return;
    has_asked_ = true;
    // A letter that came before mail was offered is replayed now; take_arrival() then shows the
    // button and sends the same request itself.
    came_early_ ? take_arrival({}) : service<Net>().send(InboxRequest{});
}

void MailWindow::open() {
    // Must come first: the handlers ignore what arrives for a closed window.
    WindowModule::open();
    announce(false);
    remark({}, DIM);
    tabs_->show(tab_);
}

void MailWindow::write_to(const std::string& name, const std::string& topic) {
    // Calls the base and not the open() above, which would turn to the lists and request one.
    WindowModule::open();
    announce(false);
    remark({}, DIM);
    draft_->begin(name, topic);
    show_page(*draft_);
}

void MailWindow::show_page(const Control& page) {
    // Any change of page cancels the pending return, so a late list does not pull the player away
    // from where he has gone since.
    to_list_ = false;
    for (Control* one : std::initializer_list<Control*>{list_page_, letter_page_, draft_})
        one->set_visible(one == &page);
}

void MailWindow::remark(const Phrase& text, Colour colour) {
    remark_->set_visible(!text.empty());
    remark_->set_text(text);
    remark_->set_colour(colour);
}

// --- lists ---

void MailWindow::show_tab(int tab) {
    // fill() and removable() read tab_, so it is set before them. The stored list is shown at once
    // and replaced when the answer to the request comes.
    tab_ = tab;
    show_page(*list_page_);
    list_->scroll_to({0, 0});
    fill();
    const auto& net = service<Net>();
    tab == INBOX ? net.send(InboxRequest{}) : net.send(OutboxRequest{});
}

void MailWindow::take_inbox(const Inbox& inbox) {
    // Copies just the LetterHead part of each entry; the kind is in that part and survives.
    take_list(INBOX, inbox.now, {inbox.letters.begin(), inbox.letters.end()});
    unread_ = static_cast<int>(std::ranges::count_if(
        lists_[INBOX], [](const auto& letter) { return letter.unread != 0; }));
    if (unread_ == 0) announce(false);
}

void MailWindow::take_outbox(const Outbox& outbox) {
    take_list(OUTBOX, outbox.now, outbox.letters);
}

void MailWindow::take_list(Tab tab, std::int32_t now, std::vector<LetterHead> letters) {
    // Stored even if the window is closed or shows the other tab, since the unread count and the
    // next show_tab() rely on it.
    lists_[tab] = std::move(letters);
    now_ = now;
    if (!is_open() || tab_ != tab) return;
    // Has to precede the test below: it makes the list page visible, and so the new list is drawn.
    if (to_list_) show_page(*list_page_);
    if (list_page_->visible()) fill();
}

void MailWindow::fill() {
    const auto& letters = lists_[tab_];
    list_->renew(letters, [this](const LetterHead& letter) { add_letter(letter); });
    remove_->set_visible(!letters.empty());
    remove_->set_disabled(removable().empty());
}

void MailWindow::add_letter(const LetterHead& letter) {
    const bool received = tab_ == INBOX;
    auto& row = list_->rows.make<ListRow>([this, id = letter.id] { ask_for(id); });
    auto& texts = expand(row.content.make<Column>(0, Align::centre));
    const Phrase topic = letter.topic.empty() ? Phrase("(без темы)") : as_is(letter.topic);
    texts.make<Label>(topic, 19, received && letter.unread ? GOLD : TEXT).set_ellipsis(true);
    texts.make<Label>(Phrase(received ? "От: %s" : "Кому: %s", letter.who), 16, DIM)
        .set_ellipsis(true);
    // Something to be paid for is marked as payment only, even if it has items.
    if (letter.asks_money)
        row.content.make<Label>("Оплата", 17, BAD);
    else if (letter.has_items)
        row.content.make<Label>("Вложение", 17, GOOD);
    // Both times are the server's, so a wrong clock on the device does not matter. The age of the
    // list itself is not taken off.
    row.content.make<Label>(time_left(letter.expires - now_), 17, DIM).set_min_size({64, 0});
}

void MailWindow::ask_for(std::int32_t letter) {
    const auto& net = service<Net>();
    tab_ == INBOX ? net.send(ReceivedLetterRequest{letter}) : net.send(SentLetterRequest{letter});
}

std::vector<std::int32_t> MailWindow::removable() const {
    std::vector<std::int32_t> letters;
    // Letters with items stay, and so do unread ones in the inbox; for sent letters the unread
    // mark does not count.
    for (const LetterHead& letter : lists_[tab_])
        if (!letter.has_items && (tab_ == OUTBOX || !letter.unread)) letters.push_back(letter.id);
    return letters;
}

// Takes the tab as an argument, because tab_ may have changed before the player confirmed.
void MailWindow::remove(int tab, const std::vector<std::int32_t>& letters) {
    to_list_ = true;
    const auto& net = service<Net>();
    tab == INBOX ? net.send(ReceivedLetterRemoval{letters}) : net.send(SentLetterRemoval{letters});
}

// --- a letter ---

// Unless the player has gone on to something else since he asked for it.
void MailWindow::show_letter(Tab tab, const Letter& letter) {
    if (!is_open() || tab != tab_ || draft_->visible()) return;
    remark({}, DIM);
    letter_page_->free_children();
    letter_page_->make<Label>(Phrase(tab == INBOX ? "От: %s" : "Кому: %s", letter.who), 17, DIM);
    letter_page_->make<Paragraph>(as_is(letter.topic), 21, GOLD);
    make_divider(*letter_page_);
    auto& content = letter_page_->make<List>().rows;
    content.make<Paragraph>(as_is(letter.text), 19, TEXT);
    for (const ItemRecord& item : letter.items) content.make<ItemRow>(line_of(item), [] {});
    if (letter.price > 0)
        letter_page_->make<Label>(
            Phrase("Оплата при получении: %s vaded", group_digits(letter.price)), 18, BAD);
    add_choices(tab, letter);
    show_page(*letter_page_);
}

// The player has dealt with the letter: the next list shows that it is gone.
template <class Wish>
void MailWindow::finish(std::int32_t letter) {
    // Set before sending; take_list() turns to the list when the next one for this tab arrives.
    to_list_ = true;
    service<Net>().send(Wish{letter});
}

// Besides the way back, a received letter from a player offers answer, return and take if it has
// items, or delete and answer if not. A sent one can be recalled with items and deleted without.
// The buttons copy what they need, as the letter does not outlive the handler.
void MailWindow::add_choices(Tab tab, const Letter& letter) {
    auto& row = letter_page_->make<Row>();
    const auto button = [&row](const char* title, Task press) {
        row.make<PushButton>(title, std::move(press), Vec2(150, 56));
    };
    const auto id = letter.id;
    const bool has_items = !letter.items.empty(), received = tab == INBOX;
    button("К списку", [this] { tabs_->show(tab_); });
    expand(row.make<Control>());
    if (!has_items)
        button("Удалить", [this, tab, id] {
            confirm(*this, "Удалить письмо?", [this, tab, id] { remove(tab, {id}); });
        });
    if (!received && has_items)
        button("Отозвать", [this, id] {
            confirm(*this, "Отозвать письмо? Вложения вернутся в инвентарь.",
                    [this, id] { finish<LetterRecall>(id); });
        });
    if (!received) return;
    if (letter.kind == 0)
        button("Ответить",
               [this, who = letter.who, topic = answer_to(letter.topic)] { write_to(who, topic); });
    if (letter.kind == 0 && has_items)
        button("Вернуть", [this, id] {
            confirm(*this, "Вернуть письмо с вложениями отправителю?",
                    [this, id] { finish<LetterReturn>(id); });
        });
    if (has_items)
        button("Забрать", [this, id, price = letter.price] {
            // Nothing to pay, so nothing to confirm.
            if (price <= 0) return finish<ItemsTake>(id);
            confirm(*this, {"Заплатить %s vaded и забрать вложения?", group_digits(price)},
                    [this, id] { finish<ItemsTake>(id); });
        });
}

// --- news ---

void MailWindow::take_items(const SendableItems& items) {
    if (is_open() && draft_->visible()) draft_->offer(items.items);
}

void MailWindow::take_read(const LettersRead& news) {
    if (!news.received) return;
    for (LetterHead& letter : lists_[INBOX])
        if (letter.unread && std::ranges::count(news.letters, letter.id, &LettersRead::Entry::id)) {
            // Letters already read are passed over above, so one reported twice lowers the count
            // once.
            letter.unread = 0;
            --unread_;
        }
}

// The player may be reading by now, or writing the next one.
void MailWindow::take_outcome(const LetterOutcome& outcome) {
    constexpr std::int32_t SENT = 1;
    draft_->take_answer();
    // With the draft open, leave it only if it is the letter that was sent: begin() resets
    // is_sent() for a new one. Otherwise go on only from the lists, so that an opened letter
    // stays.
    const bool is_over = draft_->visible() ? draft_->is_sent() : list_page_->visible();
    if (outcome.sent == SENT && is_over) tabs_->show(OUTBOX);
}

void MailWindow::take_message(const ServerMessage& message) {
    if (!is_open() || !concerns_mail(message.id)) return;
    // A refusal may come as a message, and the player must be able to correct the letter and send
    // it again.
    draft_->take_answer();
    const std::string text = service<GameData>().chat_message(message.id).text;
    const std::string receiver[]{draft_->receiver()};
    remark(as_is(fill_message(text, receiver)), is_success(message.id) ? GOOD : BAD);
    // The request failed, so the letter is still there and its page stays.
    if (!is_success(message.id)) to_list_ = false;
}

void MailWindow::take_arrival(const MailArrived&) {
    // Kept for follow_offer(), which calls this again once mail is enabled and so clears the flag.
    came_early_ = !service<UiFeatures>().enabled("mail");  // the server may yet offer it
    if (came_early_) return;
    if (!is_open()) announce(true);
    service<Net>().send(InboxRequest{});
}

// Left of the small map.
void MailWindow::announce(bool arrived) {
    constexpr float RIGHT = 270, TOP = 30, GAP = 6;
    const Rect safe = service<Platform>().safe_rect();
    const auto map = hud_rect(*this, "minimap");
    // Measured from the right edge of the safe area. If that ends at 1900 and the map starts at
    // 1700, the distance is 200 + 6 = 206. Without a map the fixed place serves.
    arrival_place_.distance =
        map ? Vec2(safe.end().x - map->at.x + GAP, map->at.y - safe.at.y) : Vec2(RIGHT, TOP);
    arrival_.set_visible(arrived);
}

}  // namespace kv
