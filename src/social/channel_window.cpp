/*
 * Shows the command channel: its leader, its parties and the members of one of them. Buttons and
 * rows send requests; the server's replies are stored and the whole content is then laid anew from
 * that state. Opening the window also asks for fresh news, and leaving the channel empties and
 * hides it.
 */
#include "social/channel_window.h"

#include <algorithm>

#include "engine/base/tree.h"
#include "kit/forms.h"
#include "kit/modal.h"
#include "kit/palette.h"
#include "kit/peoples.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {

ChannelWindow::ChannelWindow() : GameWindow("Командный канал") {
    set_min_size({640, 460});
    about_ = &body.make<Paragraph>("", 18, TEXT);
    list_ = &body.make<List>();
    auto& buttons = body.make<Row>();
    // A button without a question sends its command at once. Otherwise the command waits for the
    // player's consent, and the open question is kept so that it can be withdrawn if the channel
    // ends first.
    const auto button = [this, &buttons](const char* title, UserCommand::Kind wish,
                                         const char* question) {
        return &expand(buttons.make<PushButton>(title, [this, wish, question] {
            if (!question) return command(wish);
            question_ = confirm(*this, question, [this, wish] { command(wish); });
        }));
    };
    button("Обновить", UserCommand::SHOW_CHANNEL, nullptr);
    leave_ = button("Выйти", UserCommand::LEAVE_CHANNEL, "Выйти из командного канала?");
    dissolve_ = button("Распустить", UserCommand::DISSOLVE_CHANNEL, "Распустить командный канал?");
}

void ChannelWindow::ready() {
    GameWindow::ready();
    auto& net = service<Net>();
    net.on(*this, &ChannelWindow::take_info);
    net.on(*this, &ChannelWindow::take_members);
    net.on(*this, &ChannelWindow::leave_channel);
    net.on(*this, &ChannelWindow::enter_channel);
}

// Shows what is already known straight away; the reply to the request then replaces it.
void ChannelWindow::toggle() {
    if (visible()) return set_visible(false);
    fill();
    open();
    command(UserCommand::SHOW_CHANNEL);
}

void ChannelWindow::command(std::int32_t command) {
    // Only this command expects news that may open the window, so leaving or dissolving doesn't
    // mark it.
    if (command == UserCommand::SHOW_CHANNEL) awaited_.ask();
    service<Net>().send(UserCommand{command});
}

void ChannelWindow::ask_members(std::int32_t leader) {
    // fill() uses this to put the members beneath the right row.
    asked_ = leader;
    service<Net>().send(ChannelMembersRequest{leader});
}

// --- what the server tells ---

void ChannelWindow::take_info(const ChannelInfo& info) {
    info_ = info;
    in_channel_ = true;
    // The members belonged to the former list of parties, so they go before the rows are laid.
    members_.clear();
    fill();
    // News that nobody asked for updates the content but doesn't bring up the window.
    if (awaited_.take()) open();
}

void ChannelWindow::take_members(const ChannelMembers& members) {
    members_ = members.members;
    fill();
}

void ChannelWindow::enter_channel(const ChannelEntered&) {
    in_channel_ = true;
    fill();
}

void ChannelWindow::leave_channel(const ChannelLeft&) {
    in_channel_ = false;
    info_ = {};
    members_.clear();
    // A question about leaving or dissolving has no sense once the channel is gone.
    if (question_) question_->free();
    set_visible(false);
}

// --- what the player sees ---

void ChannelWindow::fill() {
    for (Button* button : {leave_, dissolve_}) button->set_disabled(!in_channel_);
    const auto& parties = info_.parties;
    if (!parties.empty())
        about_->set_text("Лидер канала: %s\nГрупп: %d   Участников: %d", info_.leader,
                         parties.size(), info_.total);
    else
        about_->set_text(in_channel_ ? "Загрузка..." : "Вы не состоите в командном канале.");
    // The members stand beneath the party asked for, or beneath the last row if that party isn't
    // listed. With parties 11, 12 and 13, asking for 12 puts them under 12, while an `asked_` of 0
    // puts them under 13.
    const bool asked_is_there =
        std::ranges::find(parties, asked_, &ChannelInfo::Party::obj) != parties.end();
    list_->renew(parties, [this, asked_is_there, last = parties.size() - 1](
                              const ChannelInfo::Party& party, std::size_t i) {
        const auto& [leader, obj, count] = party;
        auto& row = list_->rows.make<ListRow>([this, obj] { ask_members(obj); }, 54.0f).content;
        expand(row.make<Label>(Phrase("Группа %s", leader), 19, GOLD)).set_ellipsis(true);
        row.make<Label>(Phrase("%d чел.", count), 17, DIM);
        if (asked_is_there ? obj == asked_ : i == last) show_members();
    });
}

void ChannelWindow::show_members() {
    // Before the members arrive there is nothing to show, and no empty paragraph is left among the
    // rows.
    if (members_.empty()) return;
    std::string names;
    for (const auto& [name, obj, class_id] : members_)
        names +=
            (names.empty() ? "" : "\n") + name + " (" + peoples::class_title(*this, class_id) + ")";
    list_->rows.make<Paragraph>(as_is(names), 17, TEXT);
}

}  // namespace kv
