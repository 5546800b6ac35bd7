/*
 * Shows the alliance of the player's clan and sends the orders of its leaders to the server. The
 * buttons are made once, in the constructor; fill() rebuilds the list from the shared clan records
 * and decides which buttons can be pressed. ask() only sends a request, and what the tab shows
 * comes from clan.state and clan.alliance at the next fill(). Orders that cannot be taken back
 * lightly go through a question first.
 */
#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/crests.h"
#include "kit/forms.h"
#include "kit/peoples.h"
#include "kit/social.h"
#include "net/net.h"
#include "social/chat.h"
#include "social/clan_tabs.h"
#include "social/crest_editor.h"
#include "social/quiet_answers.h"

namespace kv {
namespace {

class ClanAlliance : public ClanTab {
public:
    explicit ClanAlliance(ClanRecords& records);
    void ask() override;
    void fill() override;

private:
    bool leads() const;  // the whole alliance
    void tell_nothing();
    void add_clan(const Alliance::Clan& member);
    void invite();
    void ask_whom_to_expel();
    void expel(const std::string& name);

    // Members are initialised in the order of their declaration, so the list is made before the
    // row of buttons.
    List& list_ = make<List>();
    Row& actions_ = make<Row>();
    // Enabled only while leads() holds.
    std::vector<Button*> for_leader_;
    Button* leave_;
};

ClanAlliance::ClanAlliance(ClanRecords& records) : ClanTab(records) {
    const auto change_crest = [this] {
        open_crest_editor(*this, CrestOf::alliance,
                          service<Crests>().tex(clan.state.ally_crest, CrestOf::alliance));
    };
    const auto leave = [this] {
        confirm(*this, {"Вывести клан из альянса «%s»?", clan.state.ally_name},
                [this] { service<Net>().send(LeaveAlliance{}); });
    };
    const auto dissolve = [this] {
        confirm(*this, {"Распустить альянс «%s»?", clan.state.ally_name},
                [this] { service<Net>().send(DissolveAlliance{}); });
    };
    add_action(actions_, "Обновить", [this] { ask(); });
    // A braced list is evaluated from left to right, so the buttons are added in the order written
    // here. The one for leaving is made apart, as another rule enables it.
    for_leader_ = {&add_action(actions_, "Пригласить цель", [this] { invite(); }),
                   &add_action(actions_, "Исключить клан", [this] { ask_whom_to_expel(); }),
                   &add_action(actions_, "Герб альянса", change_crest)};
    leave_ = &add_action(actions_, "Выйти", leave);
    for_leader_.push_back(&add_action(actions_, "Распустить", dissolve));
}

// The answer is for this tab alone: the chat keeps quiet about it.
void ClanAlliance::ask() {
    constexpr int QUIET_MS = 3000;
    if (clan.state.ally_id == 0) return;
    auto& net = service<Net>();
    // Set before the request goes out, so that it is in place when the answer comes. Asked at
    // 10000 ms, the quiet lasts until 13000.
    net.set_extra(QuietAlliance{tree().clock().awake_ms() + QUIET_MS});
    net.send(AllianceInfoRequest{});
}

bool ClanAlliance::leads() const {
    const std::string name = clan.clan_name();
    // False until the details of the alliance are there. The test for an empty name keeps two
    // unknown names from passing as equal.
    return clan.is_leader() && clan.alliance && !name.empty() &&
           clan.alliance->leading_clan == name;
}

void ClanAlliance::fill() {
    const ClanState& state = clan.state;
    list_.rows.free_children();
    actions_.set_visible(state.ally_id != 0);
    if (state.ally_id == 0) return tell_nothing();
    for (Button* button : for_leader_) button->set_disabled(!leads());
    // Leaving is for the leader of a clan that does not lead the alliance; the leading one has the
    // button to dissolve it.
    leave_->set_disabled(!clan.is_leader() || leads());

    auto& head = list_.rows.make<Row>();
    if (auto crest = service<Crests>().tex(state.ally_crest, CrestOf::alliance))
        make_crest(head, crest, 36);
    // The clan's own state also carries the alliance's name, which serves until the details
    // arrive.
    const bool named = clan.alliance && !clan.alliance->name.empty();
    expand(head.make<Label>(as_is(named ? clan.alliance->name : state.ally_name), 24, GOLD))
        .set_ellipsis(true);
    // The heading is already in place here; the facts below need the details.
    if (!clan.alliance) {
        list_.rows.make<Label>("Сведения загружаются...", 18, DIM);
        return;
    }
    const Alliance& all = *clan.alliance;
    add_fact(list_.rows, "Лидер", {"%s (клан %s)", all.leader, all.leading_clan});
    add_fact(list_.rows, "В игре", {"%d / %d", all.online, all.members});
    add_fact(list_.rows, "Кланов", std::to_string(all.clans.size()));
    for (const Alliance::Clan& member : all.clans) add_clan(member);
}

void ClanAlliance::tell_nothing() {
    list_.rows.make<Label>(clan.exists() ? "Клан не состоит в альянсе." : "Вы не состоите в клане.",
                           20, DIM);
    if (clan.is_leader())
        list_.rows.make<Paragraph>(
            "Создать альянс может лидер клана 5-го уровня у NPC Великого Мастера.", 18, DIM);
}

void ClanAlliance::add_clan(const Alliance::Clan& member) {
    // An empty action and a disabled row: the entry is only to be read.
    auto& row = list_.rows.make<ListRow>(std::function<void()>(), 58);
    row.set_disabled(true);
    expand(row.content.make<Label>(as_is(member.name), 20, GOLD)).set_ellipsis(true);
    const auto add = [&row](Phrase text, Colour colour, float width) {
        row.content.make<Label>(std::move(text), 18, colour).set_min_size({width, 0});
    };
    // Fixed widths keep the columns of all rows in line, while the name takes the space that is
    // left.
    add({"лидер %s", member.leader}, TEXT, 240);
    add({"ур. %d", member.level}, DIM, 70);
    add({"%d / %d", member.online, member.members}, ONLINE, 80);
}

void ClanAlliance::invite() {
    // Without a chosen player nothing is sent, and a hint tells what to do.
    if (const auto target = chosen_player(*this)) {
        keep_deed(*this, target->name);
        return service<Net>().send(InviteToAlliance{target->obj_id});
    }
    hint(*this,
         service<I18n>().t("Выберите целью лидера клана, чтобы пригласить его клан в альянс"));
}

void ClanAlliance::ask_whom_to_expel() {
    ask_text(*this,
             {.title = "Исключить клан из альянса",
              .placeholder = "Название клана",
              .max_length = peoples::LONGEST_NAME},
             [this](const std::string& name) { expel(name); });
}

void ClanAlliance::expel(const std::string& name) {
    // The name is copied, because the question is answered after this method has returned.
    confirm(*this, {"Исключить клан «%s» из альянса?", name}, [this, name] {
        keep_deed(*this, name);
        service<Net>().send(ExpelFromAlliance{name});
        // Nothing here takes the clan off the list, so the details are asked for again half a
        // second later.
        after(0.5, [this] { ask(); });
    });
}

}  // namespace

ClanTab& make_clan_alliance(Node& parent, ClanRecords& records) {
    return parent.make<ClanAlliance>(records);
}

}  // namespace kv
