/*
 * Shows the clan's wars in two columns, those it declared and those declared on it, and lets a
 * player with the right to wage war begin or stop one. The lists travel in a circle: ask()
 * requests both from the server, the answers reach the shared clan records, and fill() draws from
 * these. Declaring and stopping go through a confirmation first and then ask again, so the columns
 * follow the server's lists and are not edited here.
 */
#include "engine/base/tree.h"
#include "kit/forms.h"
#include "kit/module.h"
#include "kit/peoples.h"
#include "net/net.h"
#include "social/chat.h"
#include "social/clan_tabs.h"

namespace kv {
namespace {

// A war has begun or ended, whichever it was.
bool tells_of_war(ByteView body) { return body[0] == 0x65 || body[0] == 0x67 || body[0] == 0x69; }

class ClanWars : public ClanTab {
public:
    explicit ClanWars(ClanRecords& records);
    void ready() override;
    void ask() override;
    void fill() override;

private:
    void ask_after(double seconds) {
        after(seconds, [this] { ask(); });
    }
    void ask_whom_to_fight();
    void declare(const std::string& enemy);
    void stop(const std::string& enemy);

    // Index 0 is for wars this clan declared, 1 for those declared on it. The titles in the
    // constructor, clan.wars and the number in ClanWarListRequest keep the same order.
    std::vector<List*> lists_;
    Button* declare_;
};

ClanWars::ClanWars(ClanRecords& records) : ClanTab(records) {
    auto& columns = expand(make<Row>(12), 1, 1);
    for (const char* title : {"Мы объявили войну", "Нам объявили войну"}) {
        auto& column = expand(columns.make<Column>(), 1, 1);
        column.make<Label>(title, 20, GOLD);
        lists_.push_back(&column.make<List>("нет"));
    }
    auto& actions = make<Row>();
    declare_ = &add_action(actions, "Объявить войну", [this] { ask_whom_to_fight(); });
    add_action(actions, "Обновить", [this] { ask(); });
}

void ClanWars::ready() {
    service<Net>().packet.connect(*this, [this](ByteView body) {
        // With the window closed the news can be dropped, because showing this tab asks for the
        // lists anyway. While it is open the request goes out whichever tab is in front.
        if (tells_of_war(body) && module_of(*this)->is_open()) ask_after(0.3);
    });
}

void ClanWars::ask() {
    // The buttons and timers of this tab call ask() directly, so the test for a clan is needed
    // here as well as in the window.
    if (!clan.exists()) return;
    for (const std::int32_t list : {0, 1}) service<Net>().send(ClanWarListRequest{list});
}

void ClanWars::fill() {
    const bool may_fight = clan.exists() && clan.may(clan_right::WAGE_WAR);
    declare_->set_disabled(!may_fight);
    for (std::size_t list = 0; list < lists_.size(); ++list)
        lists_[list]->renew(clan.wars[list], [this, list, may_fight](const std::string& enemy) {
            auto& row = lists_[list]->rows.make<Row>();
            expand(row.make<Label>(as_is(enemy), 20, BAD)).set_ellipsis(true);
            // A war declared by the other side has no stop button, whatever the player's rights.
            if (list == 0 && may_fight)
                row.make<PushButton>("Прекратить", [this, enemy] { stop(enemy); });
        });
}

void ClanWars::ask_whom_to_fight() {
    ask_text(*this,
             {.title = "Объявить войну клану",
              .placeholder = "Название клана",
              .max_length = peoples::LONGEST_NAME},
             [this](const std::string& enemy) { declare(enemy); });
}

void ClanWars::declare(const std::string& enemy) {
    confirm(*this, {"Объявить войну клану «%s»?", enemy}, [this, enemy] {
        keep_deed(*this, enemy);
        service<Net>().send(DeclareClanWar{enemy});
        // The lists are requested half a second after the declaration, while stop() requests them
        // right away.
        ask_after(0.5);
    });
}

void ClanWars::stop(const std::string& enemy) {
    confirm(*this, {"Прекратить войну с кланом «%s»?", enemy}, [this, enemy] {
        keep_deed(*this, enemy);
        service<Net>().send(StopClanWar{enemy});
        ask();
    });
}

}  // namespace

ClanTab& make_clan_wars(Node& parent, ClanRecords& records) {
    return parent.make<ClanWars>(records);
}

}  // namespace kv
