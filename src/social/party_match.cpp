/*
 * Runs the window for finding a party: the rooms on offer, the players who wait, and the room that
 * the player is in. One list and one row of buttons serve all three views, and each show_ method
 * fills them anew. Answers from the server are stored first and drawn only when tab_ and room_ say
 * that their view is up. A value in room_ means that the player is in a room; show_room() and
 * add_leader_buttons() read it unchecked, so call them only then.
 */
#include "social/party_match.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "kit/forms.h"
#include "kit/invitations.h"
#include "kit/old_questions.h"
#include "kit/palette.h"
#include "kit/peoples.h"
#include "kit/social.h"
#include "net/net.h"
#include "social/channel_window.h"
#include "social/chat.h"
#include "social/loot.h"
#include "social/party.h"
#include "social/room_editor.h"
#include "world/own_character.h"

namespace kv {
namespace {

struct Region {
    std::int32_t id;
    const char* name;
};
// Serves as a filter for the list and also as the region sent when a room is entered by its own
// id.
constexpr std::int32_t ANYWHERE = -1;
// region_ is a position in this table, not an id: position 2 holds id 1, and id 8 does not occur.
// Send REGIONS[region_].id, never region_ itself.
constexpr Region REGIONS[]{
    {ANYWHERE, "Все регионы"}, {-2, "Мой регион"},        {1, "Янтарная Гавань"},
    {2, "Вересковый Брод"},    {3, "Сторожевые Холмы"},   {4, "Соляной Берег"},
    {5, "Ольховый Край"},      {6, "Медные Копи"},        {7, "Туманная Топь"},
    {9, "Седой Лес"},          {10, "Пепельная Пустошь"}, {11, "Долина Мельниц"},
    {12, "Ветреный Мыс"},      {13, "Каменный Перевал"},  {14, "Лунные Озёра"},
    {15, "Ледяной Предел"}};

struct State {
    const char* text;
    Colour colour;
};
// Indexed by a member's state, which add_member() clamps to these three entries.
constexpr State STATES[]{{"Ожидает", DIM}, {"Лидер", DIM}, {"В группе", GOOD}};

}  // namespace

PartyMatch::PartyMatch() : WindowModule("Поиск группы"), channel_(make<ChannelWindow>()) {
    window.set_min_size({860, 600});
    about_ = &window.bar.head.make<Label>("", 18, DIM);
    auto& head = window.body.make<Row>();
    // The tab's index goes straight to ask_list(), so the titles must stand in the order of ROOMS
    // and SEEKERS.
    tabs_ = &expand(head.make<Tabs>(std::vector<std::string>{"Комнаты", "Ожидающие"},
                                    [this](int tab) { ask_list(tab); }));
    region_button_ = &head.make<PushButton>(
        "", [this] { next_region(); }, Vec2(240, 52), 18.0f);
    list_ = &window.body.make<List>();
    buttons_ = &window.body.make<Row>();
}

void PartyMatch::ready() {
    register_window("partymatch");
    register_window("channel", [this] { channel_.toggle(); });
    auto& net = service<Net>();
    net.on(*this, &PartyMatch::take_rooms);
    net.on(*this, &PartyMatch::take_seekers);
    net.on(*this, &PartyMatch::take_own_room);
    net.on(*this, &PartyMatch::take_members);
    net.on(*this, &PartyMatch::take_invitation);
    net.on(*this, &PartyMatch::leave_room);
    // Texts already drawn are in the old language, so the present view is filled again. The
    // seekers are tested first because a leader can look at them while in a room.
    service<I18n>().changed.connect(*this, [this] {
        if (is_open()) tab_ == SEEKERS ? show_seekers() : room_ ? show_room() : show_rooms();
    });
}

// In a room the stored state is shown at once; otherwise the window begins at the list of rooms.
void PartyMatch::open() {
    WindowModule::open();
    room_ ? show_room() : tabs_->show(ROOMS);
}

// Outside a room, closing the window tells the server that the player has stopped looking. In a
// room nothing is sent, so he stays in it with the window closed.
void PartyMatch::close() {
    WindowModule::close();
    if (!room_) service<Net>().send(SeekerExit{});
}

// --- what the player asks for ---

void PartyMatch::invite_to_channel() {
    const std::string name = target_player(*this);
    if (name.empty()) return;
    keep_deed(*this, name);
    service<Net>().send(ChannelInviteRequest{name});
}

// tab_ is set before the request, so a late answer for the other tab is stored but not drawn over
// this one. The note stands until the right answer refills the list.
void PartyMatch::ask_list(int tab) {
    tab_ = tab;
    list_->clear();
    write_note("Загрузка...");
    if (tab == ROOMS)
        service<Net>().send(RoomListRequest{REGIONS[region_].id});
    else
        service<Net>().send(SeekerListRequest{});
}

// Wraps after the last of the 16 entries: (15 + 1) % 16 is 0, all regions again.
void PartyMatch::next_region() {
    region_ = (region_ + 1) % std::size(REGIONS);
    ask_list(tab_);
}

void PartyMatch::enter_room(std::int32_t id, std::int32_t region) {
    service<Net>().send(RoomEntryRequest{id, region});
}

RoomRequest PartyMatch::new_room() const {
    // Proposes levels within five of the player's own, cut to 1..85: level 3 gives 1-8, level 83
    // gives 78-85. The level itself is clamped first, so 0 counts as 1.
    constexpr std::int32_t MEMBERS = 9, AROUND = 5, HIGHEST = 85;
    const UserInfo& own = service<OwnCharacter>().info;
    const std::int32_t level = std::clamp(own.level, 1, HIGHEST);
    const auto& i18n = service<I18n>();
    return {{.most = MEMBERS,
             .min_level = std::max(1, level - AROUND),
             .max_level = std::min(HIGHEST, level + AROUND)},
            own.name.empty() ? i18n.t("Ищу группу") : i18n.t("Группа %s", own.name)};
}

void PartyMatch::edit_room(RoomRequest room) {
    // Serves both a new room and a change. new_room() leaves the id in the terms at its default,
    // while the leader's button passes the terms of the existing room with its id.
    make<RoomEditor>(std::move(room),
                     [this](const RoomRequest& terms) { service<Net>().send(terms); });
}

// --- what the server tells ---

void PartyMatch::take_rooms(const RoomList& list) {
    rooms_ = list;
    if (!room_ && tab_ == ROOMS) show_rooms();
}

// Unlike the rooms, these are shown even when the player is in a room, since its leader picks
// people to invite from here.
void PartyMatch::take_seekers(const SeekerList& list) {
    seekers_ = list;
    if (tab_ == SEEKERS) show_seekers();
}

void PartyMatch::take_own_room(const OwnRoom& room) {
    room_ = room;
    // An empty member list means that he has only just come in, so the window opens by itself.
    // Once members are known, a window that he has closed stays closed when the terms change.
    if (!is_open() && !members_.members.empty()) return;
    window.open();
    show_room();
}

// Does not redraw while the seekers are shown, or the leader would be thrown out of that list
// whenever somebody joins.
void PartyMatch::take_members(const RoomMembers& members) {
    members_ = members;
    if (room_ && is_open() && tab_ == ROOMS) show_room();
}

// Members are emptied along with the room, because take_own_room() takes an empty list as the sign
// of a fresh entry. The stored rooms are drawn at once, and an open window then turns to the rooms
// tab.
void PartyMatch::leave_room(const RoomClosed&) {
    room_.reset();
    members_ = {};
    dismiss_questions(*this);
    show_rooms();
    if (is_open()) tabs_->show(ROOMS);
}

void PartyMatch::take_invitation(const RoomInvitation& invitation) {
    constexpr int SECONDS = 10;
    ask_in_turn(*this,
                {.text = {"%s приглашает вас в комнату поиска группы. Войти?", invitation.from},
                 .seconds = SECONDS,
                 .title = "Поиск группы"},
                [this](bool yes) { service<Net>().send(RoomAnswer{yes}); });
}

// --- rooms ---

std::string PartyMatch::region_name(std::int32_t id) const {
    // An id that is not in the table still gets a readable name, such as "Регион 8".
    const auto* region = std::ranges::find(REGIONS, id, &Region::id);
    const auto& i18n = service<I18n>();
    return region == std::end(REGIONS) ? i18n.t("Регион %d", id) : i18n.t(region->name);
}

Button& PartyMatch::add_button(const char* title, std::function<void()> press) {
    return expand(buttons_->make<PushButton>(title, std::move(press), Vec2(0, 56), 19.0f));
}

void PartyMatch::write_note(const char* text) {
    list_->rows.make<Label>(text, 18, DIM).set_align(Align::centre);
}

void PartyMatch::show_rooms() {
    window.bar.title.set_text("Поиск группы");
    about_->set_text("Комнат: %d", rooms_.total);
    region_button_->set_text(REGIONS[region_].name);
    region_button_->set_visible(true);
    // The parent is the whole head row, so this governs the tabs and the region button together.
    tabs_->parent_control()->set_visible(true);
    list_->when_empty = "Комнат нет. Создайте свою.";
    list_->fill(rooms_.rooms, [this](const RoomList::Room& room) { add_room(room); });

    buttons_->free_children();
    add_button("Обновить", [this] { ask_list(tab_); });
    // Id 0 names no particular room, so here the region does matter and the chosen one is sent.
    add_button("Автоподбор", [this] { enter_room(0, REGIONS[region_].id); });
    add_button("Создать комнату", [this] { edit_room(new_room()); });
}

void PartyMatch::add_room(const RoomList::Room& room) {
    // Id and title are copied, since a new list may replace rooms_ while the question is open.
    const auto enter = [this, id = room.id, title = room.title] {
        confirm(*this, {"Войти в комнату «%s»?", title}, [this, id] { enter_room(id, ANYWHERE); });
    };
    auto& row = list_->rows.make<ListRow>(enter);
    auto& texts = expand(row.content.make<Column>(0, Align::centre));
    texts.make<Label>(as_is(room.title), 19, GOLD).set_ellipsis(true);
    texts
        .make<Label>(Phrase("Лидер: %s   %s   Ур. %d-%d", room.leader, region_name(room.region),
                            room.min_level, room.max_level),
                     16, DIM)
        .set_ellipsis(true);
    row.content.make<Label>(Phrase("%d/%d", room.members.size(), room.most), 19, TEXT);
    std::string names;
    for (const auto& member : room.members) names += (names.empty() ? "" : ", ") + member.name;
    row.set_tooltip(names);
}

// --- players without a party ---

void PartyMatch::show_seekers() {
    about_->set_text("Ожидают: %d", seekers_.total);
    region_button_->set_visible(false);
    // In a room the tabs are hidden, so the extra button below is the way back to it.
    tabs_->parent_control()->set_visible(!room_);
    list_->when_empty = "Никто не ищет группу.";
    list_->fill(seekers_.seekers, [this](const SeekerList::Seeker& seeker) { add_seeker(seeker); });

    buttons_->free_children();
    add_button("Обновить", [this] { ask_list(tab_); });
    if (room_) add_button("К комнате", [this] { show_room(); });
}

void PartyMatch::add_seeker(const SeekerList::Seeker& seeker) {
    const auto invite = [this, name = seeker.name] {
        // Tested at the press and not when the row is made, because the lead may change while the
        // list is shown. For anyone else the tap does nothing.
        if (!leads()) return;
        confirm(*this, {"Пригласить %s в комнату?", name}, [this, name] {
            keep_deed(*this, name);
            service<Net>().send(SeekerInvitation{name});
        });
    };
    add_person(seeker.name, GOLD, seeker.class_id, seeker.level, invite);
}

// Shared by seekers and room members. It returns the row so that add_member() can append the state
// at its end.
ListRow& PartyMatch::add_person(const std::string& name, Colour colour, std::int32_t class_id,
                                std::int32_t level, std::function<void()> press) {
    auto& row = list_->rows.make<ListRow>(std::move(press), 54.0f);
    expand(row.content.make<Label>(as_is(name), 19, colour)).set_ellipsis(true);
    auto& calling = row.content.make<Label>(as_is(peoples::class_title(*this, class_id)), 17, TEXT);
    calling.set_min_size({220, 0});
    row.content.make<Label>(Phrase("Ур. %d", level), 17, DIM).set_min_size({80, 0});
    return row;
}

// --- the room that the player is in ---

void PartyMatch::show_room() {
    // Needed when coming back from the seekers: take_members() redraws the room only while tab_ is
    // ROOMS.
    tab_ = ROOMS;
    const OwnRoom& room = *room_;
    window.bar.title.set_text(as_is(room.title));
    about_->set_text("%s   Ур. %d-%d   %s", region_name(room.region), room.terms.min_level,
                     room.terms.max_level, service<I18n>().t(loot_text(room.terms.loot)));
    tabs_->parent_control()->set_visible(false);
    list_->when_empty = {};
    list_->renew(members_.members, [this](const Member& member) { add_member(member); });
    // The heading is made after the members, as filling the list replaces its rows, and is then
    // moved to the top.
    list_->rows
        .make<Label>(Phrase("Участники: %d/%d", members_.members.size(), room.terms.most), 17, DIM)
        .move_to(0);

    buttons_->free_children();
    if (leads()) return add_leader_buttons();
    add_button("Выйти из комнаты",
               [this, id = room.terms.id] { service<Net>().send(RoomExit{id}); });
}

void PartyMatch::add_member(const Member& member) {
    // A state beyond the table is shown as the nearest entry: 7 reads as 2.
    const State& state = STATES[std::clamp(member.state, 0, 2)];
    // Fills the room again, which lights the chosen row and enables or disables the leader's
    // buttons to suit.
    const auto choose = [this, obj = member.obj] {
        chosen_ = obj;
        show_room();
    };
    auto& row = add_person(member.name, member.state == Member::LEADER ? GOLD : TEXT,
                           member.class_id, member.level, choose);
    row.content.make<Label>(state.text, 17, state.colour).set_min_size({100, 0});
    row.set_on(member.obj == chosen_);
}

// Null when nobody is chosen, when the chosen one has left, or when it is the player himself.
// chosen_ may keep the id of someone gone, so ask here before using it.
const PartyMatch::Member* PartyMatch::chosen() const {
    const auto found = std::ranges::find(members_.members, chosen_, &Member::obj);
    const bool is_other = chosen_ != service<Net>().player_obj_id();
    return found != members_.members.end() && is_other ? &*found : nullptr;
}

void PartyMatch::add_leader_buttons() {
    const auto& net = service<Net>();
    const RoomTerms& terms = room_->terms;
    const Member* other = chosen();
    add_button("Изменить", [this, room = RoomRequest{terms, room_->title}] { edit_room(room); });
    // The name is copied, as `other` points into a list that the next message replaces. The
    // invitation uses the room's loot and not the player's usual choice, so the party shares as
    // the room promised. A member already in a party cannot be invited.
    add_button("В группу", [this, name = other ? other->name : "", loot = terms.loot] {
        if (auto* party = module<Party>(*this)) party->invite(name, loot);
    }).set_disabled(!other || other->state == Member::IN_PARTY);
    add_button("Выгнать", [&net, obj = chosen_] {
        net.send(RoomExpulsion{obj});
    }).set_disabled(!other);
    add_button("Ожидающие", [this] { ask_list(SEEKERS); });
    // The id is taken now, because room_ may be empty by the time the question is answered.
    add_button("Распустить", [this, &net, id = terms.id] {
        confirm(*this, "Распустить комнату?", [&net, id] { net.send(RoomDissolution{id}); });
    });
}

}  // namespace kv
