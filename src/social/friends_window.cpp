/*
 * Keeps the friend list and the block list and shows each on its own tab. Server packets and
 * numbered system messages change friends_ and blocked_, then call fill_, which leads to fill()
 * and redraws the tab in front. The player's buttons send requests; some also change the local
 * list at once, without waiting for the answer. Both tabs share the same handling of rows and
 * selection, where chosen() means the name picked on the current tab.
 */
#include "social/friends_window.h"

#include <algorithm>
#include <utility>

#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "faces/party.h"
#include "kit/forms.h"
#include "kit/palette.h"
#include "kit/server_message.h"
#include "kit/social.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "social/quiet_answers.h"

namespace kv {
namespace {

constexpr std::size_t LONGEST_NAME = 16;

}  // namespace

FriendsWindow::FriendsWindow() : WindowModule("Друзья", GameWindow::Size::screen) {
    count_ = &window.bar.head.make<Label>("", 18, DIM);
    window.body.make<Tabs>(std::vector<std::string>{"Друзья", "Блок-лист"},
                           [this](int tab) { show_tab(tab); });
    const auto button = [](const Page& page, const char* title, std::function<void()> press) {
        return &expand(page.buttons->make<PushButton>(title, std::move(press), Vec2(0, 56), 19.0f));
    };

    const Page& friends = friend_page_ = make_page(
        "Список друзей пуст. «Добавить» - пригласить игрока (он должен быть в игре и "
        "согласиться).");
    button(friends, "Добавить", [this] { invite(); });
    // These work only with a friend who is in the game, so fill_friends() switches them together.
    for_online_ = {button(friends, "Написать", [this] { whisper_to(*this, chosen()); }),
                   button(friends, "В группу", [this] {
                       if (auto* party = module<PartyFace>(*this)) party->invite(chosen());
                   })};
    remove_ = button(friends, "Удалить", [this] { remove(); });
    button(friends, "Обновить", [this] { service<Net>().send(FriendListRequest{}); });

    const Page& blocked = block_page_ =
        make_page("Список блокировки пуст. Сообщения заблокированных игроков не показываются.");
    nobody_heard_ = &blocked.all->make<Label>("Включён отказ от всех сообщений", 18, BAD);
    // make_page() has already added the list and the buttons, so the warning has to be moved above
    // them.
    nobody_heard_->move_to(0);
    button(blocked, "Заблокировать", [this] { ask_whom_to_block(); });
    unblock_ = button(blocked, "Разблокировать", [this] { unblock(); });
    block_all_ = button(blocked, "Блокировать всё", [this] { block_all(); });
    button(blocked, "Обновить", [this] { ask_blocked(); });
}

FriendsWindow::Page FriendsWindow::make_page(const char* when_empty) {
    auto& all = expand(window.body.make<Column>(), 1, 1);
    auto& list = all.make<List>(when_empty);
    return {&all, &list, &all.make<Row>()};
}

void FriendsWindow::ready() {
    register_window("friends");
    auto& net = service<Net>();
    net.on(*this, &FriendsWindow::take_list);
    net.on(*this, &FriendsWindow::take_update);
    net.on(*this, &FriendsWindow::take_status);
    net.on(*this, &FriendsWindow::take_message);
}

void FriendsWindow::open() {
    WindowModule::open();
    show_tab(tab_);
}

// --- what the server tells ---

void FriendsWindow::take_list(const FriendList& list) {
    friends_ = list.friends;
    fill_();
}

// An update other than a removal adds the friend or refreshes his online state.
void FriendsWindow::take_update(const FriendUpdate& update) {
    if (update.action == FriendUpdate::REMOVED)
        std::erase_if(friends_, [&](const Friend& who) { return who.name == update.who.name; });
    else
        set_friend(update.who);
    fill_();
}

void FriendsWindow::take_status(const FriendStatus& status) {
    set_friend({.name = status.name, .online = status.online});
    fill_();
}

// For a known name only the online state is taken over. A FriendStatus carries just name and
// state, and replacing the whole entry would wipe its other fields.
void FriendsWindow::set_friend(Friend who) {
    const auto known = std::ranges::find(friends_, who.name, &Friend::name);
    if (known == friends_.end())
        friends_.push_back(std::move(who));
    else
        known->online = who.online;
}

// Lists can arrive as a header, one message per name and an end mark, so the reading state has to
// last between calls. For example, BLOCKED, TEXT with "Anna", TEXT with "Boris" and END make
// blocked_ hold Anna and Boris. A TEXT outside such a run is ignored.
void FriendsWindow::take_message(const ServerMessage& message) {
    enum : std::int32_t {
        FRIENDS = 487,
        ONLINE = 488,
        OFFLINE = 489,
        END = 490,
        BLOCKED = 613,
        NOW_BLOCKED = 617,
        UNBLOCKED = 618,
        TEXT = 1983,
    };
    const std::string name =
        message.arguments.empty() ? "" : shown_argument(*this, message.arguments[0]);
    if (message.id == FRIENDS) reads_friends_ = true;
    // A new header starts from an empty list, even if an earlier run never reached its end.
    if (message.id == BLOCKED) read_blocked_.emplace();
    if (message.id == END) end_lists();
    // Headers and the end mark are handled above this line because they need no name; everything
    // below does.
    if (name.empty()) return;
    if (reads_friends_ && (message.id == ONLINE || message.id == OFFLINE))
        set_friend({.name = name, .online = message.id == ONLINE});
    if (read_blocked_ && message.id == TEXT) read_blocked_->push_back(name);
    if (message.id != NOW_BLOCKED && message.id != UNBLOCKED) return;
    // The name may already be listed, and a second entry would give two rows for one player.
    const bool listed = std::ranges::find(blocked_, name) != blocked_.end();
    if (message.id == UNBLOCKED) std::erase(blocked_, name);
    if (message.id == NOW_BLOCKED && !listed) blocked_.push_back(name);
    fill_();
}

// The end mark does not tell which list it closes, so both readings stop. A block list that was
// begun but brought no names still replaces the old one with an empty one; without a beginning,
// blocked_ stays as it was.
void FriendsWindow::end_lists() {
    if (read_blocked_) {
        blocked_ = *std::exchange(read_blocked_, {});
        service<Net>().set_extra(QuietBlockList{});
    }
    reads_friends_ = false;
    fill_();
}

// --- the lists ---

void FriendsWindow::show_tab(int tab) {
    tab_ = tab;
    if (tab == 1) ask_blocked();
    fill_();
}

void FriendsWindow::fill() {
    if (!is_open()) return;
    friend_page_.all->set_visible(tab_ == 0);
    block_page_.all->set_visible(tab_ == 1);
    tab_ == 0 ? fill_friends() : fill_blocked();
}

// The row keeps its own copy of the name, as the list's entries may move or vanish before it is
// pressed. chosen() depends on tab_, so rows must be made for the tab in front.
ListRow& FriendsWindow::add_row(List& list, const std::string& name, float height) {
    const auto choose = [this, name] {
        chosen() = name;
        fill_();
    };
    auto& row = list.rows.make<ListRow>(choose, height);
    row.set_on(name == chosen());
    return row;
}

void FriendsWindow::fill_friends() {
    // false sorts before true, so those online come first: Boris in the game stands above Anna who
    // is not. Within each group the folded name decides.
    std::ranges::sort(friends_, {}, [](const Friend& who) {
        return std::pair(who.online == 0, text::fold(who.name));
    });
    // The search must follow the sort, which moves the entries. If the chosen friend is gone, the
    // selection is cleared so that no button acts on him.
    const auto found = std::ranges::find(friends_, chosen(), &Friend::name);
    if (found == friends_.end()) chosen().clear();
    for (Button* button : for_online_)
        button->set_disabled(found == friends_.end() || !found->online);
    remove_->set_disabled(chosen().empty());
    const auto online = std::ranges::count_if(friends_, [](auto& who) { return who.online != 0; });
    count_->set_text("в игре %d из %d", online, friends_.size());
    friend_page_.list->renew(friends_, [this](const Friend& who) {
        const bool is_here = who.online != 0;
        Row& content = add_row(*friend_page_.list, who.name, 58).content;
        make_dot(content, is_here);
        auto& name = expand(content.make<Label>(as_is(who.name), 21, is_here ? TEXT : DIM));
        name.set_ellipsis(true);
        content.make<Label>(is_here ? "в игре" : "не в игре", 18, is_here ? GOOD : DIM);
    });
}

void FriendsWindow::fill_blocked() {
    // This also drops the selection after unblock() has erased the name.
    if (std::ranges::find(blocked_, chosen()) == blocked_.end()) chosen().clear();
    nobody_heard_->set_visible(all_blocked_);
    unblock_->set_disabled(chosen().empty());
    block_all_->set_text(all_blocked_ ? "Снять «всё»" : "Блокировать всё");
    count_->set_text("заблокировано %d", blocked_.size());
    block_page_.list->renew(blocked_, [this](const std::string& name) {
        Row& content = add_row(*block_page_.list, name, 56).content;
        expand(content.make<Label>(as_is(name), 21, BAD)).set_ellipsis(true);
    });
}

// --- what the player wants ---

void FriendsWindow::invite() {
    const auto send = [this](const std::string& name) {
        service<Net>().send(FriendInviteRequest{name});
        hint(*this, service<I18n>().t("Приглашение в друзья отправлено: %s", name));
    };
    ask_text(*this,
             {.title = "Пригласить в друзья",
              .placeholder = "Имя персонажа",
              .start = target_player(*this),
              .max_length = LONGEST_NAME},
             send);
}

void FriendsWindow::remove() {
    // The name is copied when the question is asked, so a later change of selection cannot
    // redirect the removal.
    confirm(*this, {"Удалить %s из друзей?", chosen()}, [this, name = chosen()] {
        service<Net>().send(FriendRemoval{name});
        std::erase_if(friends_, [&](const Friend& who) { return who.name == name; });
        fill_();
    });
}

void FriendsWindow::ask_whom_to_block() {
    ask_text(*this,
             {.title = "Заблокировать (не видеть сообщений)",
              .placeholder = "Имя персонажа",
              .start = target_player(*this),
              .max_length = LONGEST_NAME},
             [this](const std::string& name) { block(name); });
}

// The name is not added to blocked_ here; it comes with the server's NOW_BLOCKED message or with
// the next full list.
void FriendsWindow::block(const std::string& name) {
    service<Net>().send(BlockRequest{BlockRequest::BLOCK, name});
    ask_blocked_soon();
}

void FriendsWindow::unblock() {
    // The request needs chosen() before the redraw, which clears it once the name has left
    // blocked_.
    service<Net>().send(BlockRequest{BlockRequest::UNBLOCK, chosen()});
    std::erase(blocked_, chosen());
    fill_();
    ask_blocked_soon();
}

void FriendsWindow::block_all() {
    // The flag is turned first, and its new value selects the request: from false it becomes true
    // and BLOCK_ALL is sent.
    all_blocked_ = !all_blocked_;
    service<Net>().send(
        BlockRequest{all_blocked_ ? BlockRequest::BLOCK_ALL : BlockRequest::UNBLOCK_ALL});
    fill_();
}

void FriendsWindow::ask_blocked() {
    constexpr int QUIET_MS = 5000;
    auto& net = service<Net>();
    // The mark holds a time five seconds ahead, so at 12000 ms it reads 17000. It is set before
    // the request goes out, and end_lists() resets it when the list is complete.
    net.set_extra(QuietBlockList{tree().clock().awake_ms() + QUIET_MS});
    net.send(BlockRequest{BlockRequest::LIST});
}

void FriendsWindow::ask_blocked_soon() {
    after(0.4, [this] {
        // Tested after the wait, since the player may have closed the window or changed the tab by
        // then. Showing the block list asks for it anyway.
        if (is_open() && tab_ == 1) ask_blocked();
    });
}

}  // namespace kv
