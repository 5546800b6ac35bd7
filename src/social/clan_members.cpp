/*
 * Lists the clan's members and sends the player's orders about the chosen one. The choice is kept
 * as a name in chosen_, and fill() is where all comes together: it looks the name up again, sorts
 * the members, renews the rows and enables the buttons that suit the choice and the player's
 * rights. A button opens a dialog or sends its request at once, and the dialogs copy the name they
 * are about. Details of a member come back as a message, which show_info() turns into a card.
 */
#include <algorithm>
#include <map>

#include "core/i18n.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "kit/forms.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/peoples.h"
#include "kit/social.h"
#include "net/actor_info.h"
#include "net/net.h"
#include "social/chat.h"
#include "social/clan_tabs.h"

namespace kv {
namespace {

// Also the limit for what is typed as a title.
constexpr std::size_t LONGEST_NAME = 16;
// Below it, the right to give titles does not enable the button.
constexpr std::int32_t TITLE_LEVEL = 3;  // of the clan

std::string problem_of_title(const std::string& typed) {
    // Checks the text in the form in which ask_title() sends it.
    const std::string title = plain_punct(typed);
    // Only printable ASCII passes, so the count of bytes is that of characters. An empty title
    // passes too, as all_of holds for an empty range.
    const bool fits = title.size() <= 16 && std::ranges::all_of(title, [](char sign) {
                          return sign >= ' ' && sign <= '~';
                      });
    return fits ? "" : "Титул: только латинские буквы, цифры, пробел и знаки, до 16 символов";
}

class ClanMembers : public ClanTab {
public:
    explicit ClanMembers(ClanRecords& records);
    void ready() override;
    void ask() override { service<Net>().send(RankListRequest{}); }
    void fill() override;

private:
    using Entry = std::pair<std::string, ClanMember>;

    void add_row(const Entry& entry);
    void enable_actions(const ClanMember* member);
    void show_info(const ClanMemberInfo& info);
    // The window is made under the module and not under this tab.
    ModalWindow& question(Phrase title) {
        return module_of(*this)->make<ModalWindow>(title, 640.0f);
    }

    // What is done with the chosen one.
    void ask_info();
    void ask_rank();
    void ask_title();
    void ask_unit();
    void ask_sponsor();
    void name_sponsor(bool on);
    void expel();

    // A name rather than a pointer, so it can be looked up again when the records have changed.
    std::string chosen_;                             // "": nobody
    // Lets a new answer replace the card that the same member already has.
    std::map<std::string, Ref<ModalWindow>> cards_;  // one for each member
    Label& count_;
    List& list_;
    Button *info_, *write_, *rank_, *title_, *unit_, *sponsor_, *expel_;
};

ClanMembers::ClanMembers(ClanRecords& records)
    : ClanTab(records), count_(make<Label>("", 18, DIM)), list_(make<List>()) {
    auto& actions = make<Row>();
    // These actions read chosen_ when pressed, so the buttons need not be made anew for another
    // choice.
    info_ = &add_action(actions, "Сведения", [this] { ask_info(); });
    write_ = &add_action(actions, "Написать", [this] { whisper_to(*this, chosen_); });
    rank_ = &add_action(actions, "Звание", [this] { ask_rank(); });
    title_ = &add_action(actions, "Титул", [this] { ask_title(); });
    unit_ = &add_action(actions, "Отряд", [this] { ask_unit(); });
    sponsor_ = &add_action(actions, "Наставник", [this] { ask_sponsor(); });
    expel_ = &add_action(actions, "Исключить", [this] { expel(); });
}

void ClanMembers::ready() { service<Net>().on(*this, &ClanMembers::show_info); }

// --- the list ---

void ClanMembers::fill() {
    const ClanMember* chosen = clan.find(chosen_);
    // Whoever has left the clan is no longer chosen, and the buttons below are set for nobody.
    if (!chosen) chosen_.clear();
    std::vector<Entry> sorted(clan.members.begin(), clan.members.end());
    std::ranges::stable_sort(sorted, {}, [](const Entry& entry) {
        // False sorts before true, so those in the game come first, then the lower unit, then the
        // higher level. An online member of level 40 in unit 0 stands before one of level 60 in
        // unit 100, and both before anyone offline. The level is widened so that its negation
        // cannot overflow.
        return std::tuple(!entry.second.online, entry.second.unit,
                          -std::int64_t{entry.second.level});
    });
    const auto online =
        std::ranges::count_if(sorted, [](auto& entry) { return entry.second.online; });
    count_.set_text(clan.exists() ? Phrase("В игре %d из %d", online, sorted.size())
                                  : Phrase("Вы не состоите в клане"));
    // The entries are moved away here, so both counts had to be taken before.
    list_.renew(std::move(sorted), [this](const Entry& entry) { add_row(entry); });
    enable_actions(chosen);
}

void ClanMembers::add_row(const Entry& entry) {
    const auto& [name, member] = entry;
    // Copies the name, so that the row does not depend on how long the entry lives.
    const auto choose = [this, name = name] {
        chosen_ = name;
        // Renews all rows, as the mark has to leave the member chosen before.
        fill();
    };
    auto& row = list_.rows.make<ListRow>(choose, 58);
    row.set_on(name == chosen_);
    const auto add = [&row](Phrase text, float size, Colour colour, float width = 0) -> Label& {
        auto& label = row.content.make<Label>(std::move(text), size, colour);
        label.set_min_size({width, 0});
        return label;
    };
    make_dot(row.content, member.online);
    // The leader's name is gold even when he is offline.
    const Colour colour = name == clan.leader ? GOLD : member.online ? TEXT : DIM;
    expand(add(as_is(name), 20, colour)).set_ellipsis(true);
    // The main unit goes without a label, and so does a rank of 0 below.
    if (member.unit != MAIN_UNIT) add(as_is(clan.unit_name(member.unit)), 16, DIM);
    if (member.rank > 0) add({"ранг %d", member.rank}, 16, DIM);
    add({"%d ур.", member.level}, 18, TEXT, 70);
    Label& calling = add(as_is(peoples::class_title(*this, member.class_id)), 18, DIM, 220);
    calling.set_ellipsis(true);
}

// With null nobody is chosen, and only the title button can be enabled, for a noble player's own
// title.
void ClanMembers::enable_actions(const ClanMember* member) {
    const UserInfo& own = clan.own();
    const bool self = member && chosen_ == own.name;
    const auto enable = [](Button* button, bool on) { button->set_disabled(!on); };
    enable(info_, member);
    enable(write_, member && member->online && !self);
    enable(rank_, member && clan.may(clan_right::MANAGE_RANKS));
    // Two ways lead to a title: a noble player may change his own in a clan of any level, while
    // titles for the chosen member need the right and a clan of level 3 or more.
    enable(title_,
           (own.noble && (!member || self)) ||
               (member && clan.may(clan_right::GIVE_TITLES) && clan.state.level >= TITLE_LEVEL));
    // Members of the academy and the clan's leader cannot be moved.
    enable(unit_, member && clan.is_leader() && member->unit != ACADEMY && chosen_ != clan.leader);
    enable(sponsor_, member && member->unit == ACADEMY && clan.may(clan_right::CHOOSE_SPONSORS));
    enable(expel_, member && !self && clan.may(clan_right::EXPEL));
}

void ClanMembers::show_info(const ClanMemberInfo& info) {
    // An answer that comes after the module was closed is dropped.
    if (!module_of(*this)->is_open()) return;
    Ref<ModalWindow>& shown = cards_[info.name];
    // The former card goes before its place in the map is given to the new one.
    if (shown) shown->free_now();
    auto& card = module_of(*this)->make<ModalWindow>(as_is(info.name), 560.0f);
    shown = card;
    // Level, class and presence are not in the message. They come from the records and are left
    // out if the member is not found there.
    if (const ClanMember* member = clan.find(info.name)) {
        add_fact(card.box, "Уровень", std::to_string(member->level));
        add_fact(card.box, "Класс", as_is(peoples::class_title(*this, member->class_id)));
        const auto answer = service<I18n>().t(member->online ? "Да" : "Нет");  // "нет" is "none"
        add_fact(card.box, "В игре", as_is(text::lower(answer)), member->online ? ONLINE : DIM);
    }
    add_fact(card.box, "Титул", as_is(info.title.empty() ? "-" : info.title));
    add_fact(card.box, "Ранг", std::to_string(info.rank));
    // A unit without a name of its own is shown by its kind.
    add_fact(card.box, "Подразделение",
             as_is(info.unit_name.empty() ? clan.unit_kind(info.unit) : info.unit_name));
    if (!info.relative.empty()) add_fact(card.box, "Спонсор/ученик", as_is(info.relative));
    card.box.make<PushButton>("Закрыть", [&card] { card.close(); });
}

// --- what is done with the chosen one ---

void ClanMembers::ask_info() {
    if (const ClanMember* member = clan.find(chosen_))
        service<Net>().send(ClanMemberInfoRequest{member->unit, chosen_});
}

void ClanMembers::ask_rank() {
    auto& form = question({"Ранг для %s", chosen_});
    auto& grid = form.box.make<Grid>(3);
    for (int rank = 1; rank <= ACADEMY_RANK; ++rank) {
        const auto known = clan.ranks.find(rank);
        // A rank 5 that four members hold reads "Ранг 5 (4)"; one missing from the list has no
        // number in brackets.
        const Phrase title = known == clan.ranks.end()
                                 ? Phrase("Ранг %d", rank)
                                 : Phrase("Ранг %d (%d)", rank, known->second);
        expand(grid.make<PushButton>(title, [this, &form, name = chosen_, rank] {
            form.close();
            auto& net = service<Net>();
            keep_deed(*this, name);
            net.send(SetMemberRank{name, rank});
            net.send(RankListRequest{});
            // The record is changed at once, so the list shows the new rank before the server has
            // answered. The member is looked up again, as he may have left while the dialog was
            // open.
            if (ClanMember* member = clan.find(name)) member->rank = rank;
            fill();
        }));
    }
    form.box.make<PushButton>("Отмена", [&form] { form.close(); });
}

void ClanMembers::ask_title() {
    const UserInfo& own = clan.own();
    // With nobody chosen, the title is the player's own.
    const std::string name = chosen_.empty() ? own.name : chosen_;
    if (name.empty()) return;
    const bool self = name == own.name;
    const ClanMember* member = clan.find(name);
    ask_text(*this,
             {.title = self ? Phrase("Титул") : Phrase("Титул для %s", name),
              .placeholder = "Титул (до 16 символов)",
              .start = self     ? own.title
                       : member ? member->title
                                : "",
              .max_length = LONGEST_NAME,
              .allow_empty = true,
              .check = problem_of_title},
             [this, name](const std::string& title) {
                 keep_deed(*this, name);
                 // Converted just as in problem_of_title(), so what is sent is what was checked.
                 service<Net>().send(SetTitle{name, plain_punct(title)});
             });
}

void ClanMembers::ask_unit() {
    auto& form = question({"Подразделение для %s", chosen_});
    const std::int32_t now = clan.find(chosen_)->unit;
    // The main unit is put in by hand, so the loop takes only units above it, which also leaves
    // out the academy. With units -1, 100 and 200 and a member in 100, the choice is 0 and 200.
    std::vector<std::int32_t> others{MAIN_UNIT};
    for (const auto& [unit, name] : clan.units)
        if (unit > MAIN_UNIT) others.push_back(unit);
    std::ranges::sort(others);
    // The unit in which the member already is would be no move.
    std::erase(others, now);
    for (const std::int32_t unit : others)
        form.box.make<PushButton>(as_is(clan.unit_title(unit)),
                                  [this, &form, name = chosen_, unit] {
                                      form.close();
                                      keep_deed(*this, name);
                                      service<Net>().send(MoveToUnit{name, unit});
                                  });
    if (others.empty())
        form.box.make<Paragraph>(
            "Других подразделений нет. Гвардию и ордена рыцарей создаёт лидер у NPC Великого "
            "Мастера.",
            18, TEXT);
    form.box.make<Paragraph>("Лидера подразделения назначает лидер клана у NPC Великого Мастера.",
                             17, DIM);
    form.box.make<PushButton>("Отмена", [&form] { form.close(); });
}

void ClanMembers::ask_sponsor() {
    auto& form = question({"Наставник ученика %s", chosen_});
    const ClanMember& member = *clan.find(chosen_);
    // The name of the sponsor if it is known, otherwise just whether there is one.
    const std::string now = !member.relative.empty()
                                ? member.relative
                                : service<I18n>().t(member.sponsored ? "есть" : "нет");
    form.box.make<Label>(Phrase("Текущий наставник: %s", now), 19, TEXT);
    const auto add = [this, &form](const char* title, bool on) -> Button& {
        return form.box.make<PushButton>(title, [this, &form, on] {
            form.close();
            // Opens a second dialog, which asks for the sponsor's name.
            name_sponsor(on);
        });
    };
    add("Назначить", true);
    // Can be pressed if either the mark or the name tells of a sponsor.
    add("Снять", false).set_disabled(!member.sponsored && member.relative.empty());
    form.box.make<PushButton>("Отмена", [&form] { form.close(); });
}

void ClanMembers::name_sponsor(bool on) {
    // Looked up again, since the records may have changed while the first dialog was open.
    const ClanMember* member = clan.find(chosen_);
    if (!member) return;
    ask_text(*this,
             {.title = {on ? "Наставник для %s" : "Снять наставника у %s", chosen_},
              .placeholder = on ? "Имя участника клана (не академии)" : "Имя наставника",
              .start = on ? "" : member->relative,
              .max_length = LONGEST_NAME},
             [this, on, apprentice = chosen_](const std::string& sponsor) {
                 // The apprentice's name was copied when the dialog opened, so choosing another
                 // row meanwhile does not redirect the order.
                 service<Net>().send(SetSponsor{on, sponsor, apprentice});
             });
}

void ClanMembers::expel() {
    // The question and the order use the same copied name. The row stays until the records change.
    confirm(*this, {"Исключить %s из клана?", chosen_}, [this, name = chosen_] {
        keep_deed(*this, name);
        service<Net>().send(ExpelFromClan{name});
    });
}

}  // namespace

ClanTab& make_clan_members(Node& parent, ClanRecords& records) {
    return parent.make<ClanMembers>(records);
}

}  // namespace kv
