/*
 * Draws the clan page that lists what is known of the player's clan and offers invitations, the
 * crest, a refresh and leaving. fill() rebuilds the facts from the shared ClanRecords and decides
 * which buttons are open, so it has to run again after those records change. Both ways of inviting
 * first find an object id, then pass through invite(), which asks for a unit where there is a
 * choice, to send_invitation(). Nothing here writes to the records: requests go out through Net,
 * and their effect shows once the records have taken the server's news.
 */
#include <algorithm>

#include "core/i18n.h"
#include "core/residences.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "kit/crests.h"
#include "kit/forms.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/social.h"
#include "net/actor_info.h"
#include "net/net.h"
#include "social/chat.h"
#include "social/clan_tabs.h"
#include "social/crest_editor.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr std::int32_t CREST_LEVEL = 3;  // of the clan

// Compares folded names, so spellings that fold alike match, and passes over NPCs so that a
// namesake among them is not invited. The search covers the objects that the world holds at this
// moment. Returns 0 when there is no World service or no match, and the caller reads 0 as "not
// found".
std::int32_t find_player_nearby(const Node& from, const std::string& name) {
    const auto* world = from.tree().find_service<World>();
    if (!world) return 0;
    for (const auto& [obj, actor] : world->entities.objects())
        if (!actor->npc && text::fold(actor->info.name) == text::fold(name)) return obj;
    return 0;
}

class ClanOverview : public ClanTab {
public:
    explicit ClanOverview(ClanRecords& records)
        : ClanTab(records), facts_(make<List>()), actions_(make<Row>()) {
        invite_target_ = &add_action(actions_, "Пригласить цель", [this] { invite_target(); });
        invite_ = &add_action(actions_, "Пригласить по имени", [this] { ask_whom_to_invite(); });
        crest_ = &add_action(actions_, "Герб клана", [this] { change_crest(); });
        add_action(actions_, "Обновить", [this] { service<Net>().send(ClanListRequest{}); });
        leave_ = &add_action(actions_, "Выйти из клана", [this] { leave(); });
    }

    void fill() override;

private:
    void tell_facts();
    void invite_target();
    void ask_whom_to_invite();
    void invite(std::int32_t obj, const std::string& name);
    void send_invitation(std::int32_t obj, const std::string& name, std::int32_t unit);
    void change_crest();
    void leave();

    List& facts_;
    Row& actions_;
    // Set in the constructor and used by fill() to open or close the buttons. The refresh button
    // is not kept, because its state never changes.
    Button *invite_target_, *invite_, *crest_, *leave_;
};

// Starts from an empty list on each call, since the rows are made anew rather than updated.
// Without a clan the actions are hidden as a whole and their disabled states are left alone; they
// are set again on the first fill() with a clan.
void ClanOverview::fill() {
    facts_.rows.free_children();
    actions_.set_visible(clan.exists());
    if (!clan.exists()) {
        const auto& i18n = service<I18n>();
        const std::string how =
            i18n.t(
                "Вы не состоите в клане.\n\nСоздать клан можно у NPC Великого Мастера (Grand "
                "Master) ") +
            i18n.t(
                "в любом городе - с 10 уровня. Вступить - по приглашению лидера или офицера "
                "клана.");
        facts_.rows.make<Paragraph>(as_is(how), 20, TEXT);
        return;
    }
    tell_facts();
    const bool may_invite = clan.may(clan_right::INVITE);
    invite_target_->set_disabled(!may_invite);
    invite_->set_disabled(!may_invite);
    // The clan's level is not tested here: change_crest() does that and answers with a hint, so a
    // player with the right learns why the editor stays shut.
    crest_->set_disabled(!clan.may(clan_right::CHANGE_CREST) || clan.state.dissolving != 0);
    leave_->set_disabled(clan.is_leader());
}

void ClanOverview::tell_facts() {
    const ClanState& state = clan.state;
    auto& list = facts_.rows;
    add_fact(list, "Название", as_is(clan.clan_name()), GOLD);
    add_fact(list, "Уровень клана", std::to_string(state.level));
    add_fact(list, "Лидер", as_is(clan.leader));
    add_fact(list, "Репутация", group_digits(state.reputation));
    if (state.place > 0) add_fact(list, "Место в рейтинге", std::to_string(state.place));
    const auto online = std::ranges::count_if(
        clan.members, [](const auto& member) { return member.second.online; });
    add_fact(list, "Участники", {"%d в игре / %d", online, clan.members.size()});

    // Three outcomes: a castle in the table gives its name, 0 gives "нет", and an id that the
    // table lacks is shown as a number, so an unknown 77 reads "замок #77". The clan hall below
    // follows the same pattern.
    const Castle* castle = find_castle(state.castle);
    add_fact(list, "Замок клана",
             castle              ? Phrase(castle->name)
             : state.castle == 0 ? Phrase("нет")
                                 : Phrase("замок #%d", state.castle));
    const char* hall = clan_hall_name(state.hall);
    add_fact(list, "Клан-холл",
             hall              ? Phrase(hall)
             : state.hall == 0 ? Phrase("нет")
                               : Phrase("клан-холл #%d", state.hall));

    if (state.ally_id == 0) {
        add_fact(list, "Альянс", "нет");
    } else {
        Row& row = add_fact(list, "Альянс", as_is(state.ally_name), GOLD);
        if (auto crest = service<Crests>().tex(state.ally_crest, CrestOf::alliance))
            make_crest(row, crest, 26).move_to(1);
    }
    // Any of three signs counts as war: the flag in the state or a name in either war list. The
    // alarm colour follows the flag alone, so with at_war 0 and one name in wars[1] the row says
    // "идёт" in the ordinary colour.
    const bool fights = state.at_war != 0 || !clan.wars[0].empty() || !clan.wars[1].empty();
    add_fact(list, "Война", fights ? "идёт" : "нет", state.at_war ? BAD : TEXT);
    if (state.dissolving) add_fact(list, "Состояние", "клан распускается", BAD);
    // The player's own entry is looked up by name and may be absent until the member list has
    // come. Rank 0 means not known, so no row is added for it.
    const ClanMember* own = clan.find(clan.own().name);
    if (own && own->rank > 0) add_fact(list, "Ваш ранг", std::to_string(own->rank));
}

// --- invitations ---

void ClanOverview::invite_target() {
    if (const auto target = chosen_player(*this)) return invite(target->obj_id, target->name);
    hint(*this, service<I18n>().t("Выберите игрока целью, чтобы пригласить его в клан"));
}

void ClanOverview::ask_whom_to_invite() {
    ask_text(*this,
             {.title = "Пригласить в клан", .placeholder = "Имя игрока рядом", .max_length = 16},
             [this](const std::string& name) {
                 // An object id of 0 is the "not found" answer, so it falls through to the hint
                 // and never reaches invite().
                 if (const std::int32_t obj = find_player_nearby(*this, name))
                     return invite(obj, name);
                 hint(*this, service<I18n>().t("Игрок %s не найден рядом", name));
             });
}

// Who joins a clan with several units joins one of them.
void ClanOverview::invite(std::int32_t obj, const std::string& name) {
    const bool has_academy = clan.units.contains(ACADEMY);
    // The academy is listed even if the clan has none, so that the window can show it as a closed
    // choice. The loop then adds the further units and leaves out the main one, which is already
    // there.
    std::vector<std::int32_t> units{MAIN_UNIT, ACADEMY};
    for (const auto& [unit, called] : clan.units)
        if (unit > MAIN_UNIT) units.push_back(unit);
    // Size 2 means that no further units were added; without an academy that leaves the main unit
    // alone, and no question is asked. A clan with the main unit and unit 100 has three entries,
    // so the window opens with the academy button disabled.
    if (units.size() == 2 && !has_academy) return send_invitation(obj, name, MAIN_UNIT);

    auto& question = module_of(*this)->make<ModalWindow>(
        name.empty() ? Phrase("Пригласить в клан") : Phrase("Пригласить %s", name), 640.0f);
    question.box.make<Label>("Куда пригласить:", 19, TEXT);
    for (const std::int32_t unit : units) {
        std::string title = clan.unit_title(unit);
        if (unit == ACADEMY) title += " " + service<I18n>().t("(до 40 ур., без 2-й профессии)");
        // The closure holds its own copies of the object id, name and unit, because the click
        // comes after invite() has returned.
        auto& button =
            question.box.make<PushButton>(as_is(title), [this, &question, obj, name, unit] {
                question.close();
                send_invitation(obj, name, unit);
            });
        // The main unit stays open even when `units` does not hold it yet, as before the first
        // member list.
        button.set_disabled(unit != MAIN_UNIT && !clan.units.contains(unit));
    }
    if (!has_academy)
        question.box.make<Paragraph>(
            "Академии у клана нет: её создаёт лидер у NPC Великого Мастера (клан 5 уровня и выше).",
            17, DIM);
    question.box.make<PushButton>("Отмена", [&question] { question.close(); });
}

void ClanOverview::send_invitation(std::int32_t obj, const std::string& name, std::int32_t unit) {
    keep_deed(*this, name);
    service<Net>().send(InviteToClan{obj, unit});
    log::print("[clan] приглашение {} в подразделение {}", obj, unit);
}

// --- the rest ---

void ClanOverview::change_crest() {
    if (clan.state.level < CREST_LEVEL)
        return hint(*this, service<I18n>().t("Герб клана можно поставить с 3-го уровня клана"));
    open_crest_editor(*this, CrestOf::clan, service<Crests>().tex(clan.state.crest));
}

// Sends the request only after the player confirms. The records are not cleared here;
// ClanRecords::take_own() does that when the character's own data arrives with clan id 0.
void ClanOverview::leave() {
    confirm(*this,
            {"Выйти из клана «%s»? Вступить в другой клан можно будет только через сутки.",
             clan.clan_name()},
            [this] { service<Net>().send(LeaveClan{}); });
}

}  // namespace

ClanTab& make_clan_overview(Node& parent, ClanRecords& records) {
    return parent.make<ClanOverview>(records);
}

}  // namespace kv
