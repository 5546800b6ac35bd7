/*
 * Holds the client's picture of the player's party and draws it on the HUD. Server messages change
 * the member list, leader, loot and places; a change in who belongs asks for a rebuild of the
 * rows, while news of one member's state or effects goes straight to his existing row. What the
 * player taps becomes a request to the server, and the member list changes when the server's
 * message comes back, not before. Display options go to a config file when picked and are read
 * again in ready().
 */
#include "social/party.h"

#include <algorithm>

#include "core/game_data.h"
#include "core/hang_watch.h"
#include "core/i18n.h"
#include "core/platform.h"
#include "engine/base/log.h"
#include "engine/engine.h"
#include "engine/files/config_file.h"
#include "faces/chat.h"
#include "faces/hud_editor.h"
#include "kit/hud_element.h"
#include "kit/hud_layout.h"
#include "kit/invitations.h"
#include "kit/modal.h"
#include "kit/old_questions.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "social/chat.h"
#include "social/loot.h"
#include "social/party_line.h"
#include "social/target_menu.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr auto OPTIONS = "user:/party_ui.cfg", SECTION = "ui";

struct EffectsForm {
    const char *key, *title;
};
// The order must match enum Effects, because positions are cast to it and back: "debuffs" at 1 is
// Effects::harmful. The key is what gets saved, so renaming one makes read_options() ignore
// choices stored under the old word.
constexpr EffectsForm EFFECTS[]{{"buffs", "Баффы"}, {"debuffs", "Дебаффы"}, {"off", "Выкл"}};

}  // namespace

// Builds the fixed parts of the panel once; their texts, colours and visibility come later from
// rebuild(). The panel starts hidden, since nobody is known to be in a party yet.
Party::Party() {
    panel_ = &make<Column>(2);
    // The same id is used by place() to fetch the wished shift and scale, and by open_menu() to
    // open the editor on this element.
    mark_hud(*panel_, {.id = "party"});
    auto& head = panel_->make<Row>(4);
    title_ = &head.make<PushButton>(
        "",
        [this] {
            collapsed_ = !collapsed_;
            rebuild_soon_();
        },
        Vec2(130, 32), 16.0f);
    title_->set_text_align(Align::start);
    // Made in the order of EFFECTS, so that rebuild() can tell the active button by its index
    // alone.
    for (std::size_t i = 0; i < std::size(EFFECTS); ++i) {
        auto& button = head.make<PushButton>(
            EFFECTS[i].title, [this, i] { show_effects(static_cast<Effects>(i)); }, Vec2(0, 32),
            13.0f);
        button.hit_pad = {0, 18, 0, 6};
        effect_buttons_.push_back(&button);
    }
    auto& menu = head.make<PushButton>(
        "⋯", [this] { open_menu(); }, Vec2(36, 32), 16.0f);
    menu.hit_pad = {0, 18, 16, 6};
    // Shown only while somebody is assisted; a tap passes 0, which assist() takes as nobody.
    assist_chip_ = &head.make<PushButton>(
        "", [this] { assist(0); }, Vec2(0, 28), 14.0f);
    assist_chip_->set_style(Tone::text, Colour::hex(0x4fd1ff));
    assist_chip_->set_sizing({Fill::start, Fill::centre});
    assist_chip_->hit_pad = {0, 11, 0, 11};
    list_ = &panel_->make<List>(Phrase(), 2.0f);
    target_menu_ = &make<TargetMenu>(*this);
    panel_->set_visible(false);
}

// Options are read before the handlers are connected, because a row takes its size from look_ at
// the moment it is made.
void Party::ready() {
    read_options();
    auto& net = service<Net>();
    net.on(*this, &Party::take_all);
    net.on(*this, &Party::take_added);
    net.on(*this, &Party::take_ended);
    net.on(*this, &Party::take_left);
    net.on(*this, &Party::take_update);
    net.on(*this, &Party::take_places);
    net.on(*this, &Party::take_effects);
    net.on(*this, &Party::take_target);
    net.on(*this, &Party::take_invitation);
    net.on(*this, &Party::take_outcome);
    if (auto* world = tree().find_service<World>()) {
        // The entities get a function rather than a list, so each call sees the present members.
        // The player's own id is not among them.
        world->entities.party_members = [this] {
            std::vector<std::int32_t> objs;
            for (const Member& member : members_) objs.push_back(member.obj);
            return objs;
        };
        // A new target changes only how rows are framed, so they are marked again in place without
        // a rebuild. A member may have no row yet when a rebuild is still pending, hence the null
        // check.
        world->entities.targeting.target_changed.connect(*this, [this](const TargetInfo&) {
            for (const Member& member : members_)
                if (PartyLine* shown = line(member.obj)) mark(*shown);
        });
    }
    set_updating(true);
}

// --- what the server tells ---

Party::Member* Party::find(std::int32_t obj) {
    const auto found = std::ranges::find(members_, obj, &Member::obj);
    return found == members_.end() ? nullptr : &*found;
}

// Replaces the whole list. The records carry no effects, so those already known are carried over
// by obj, and the player's own record is dropped.
void Party::take_all(const PartyAll& all) {
    std::vector<Member> now;
    for (const PartyRecord& record : all.members) {
        if (record.obj == service<Net>().player_obj_id()) continue;
        const Member* known = find(record.obj);
        now.push_back({record, known ? known->effects : std::vector<LastingEffect>()});
    }
    // Must come after the loop: find() looks in the old list, and known points into it.
    members_ = std::move(now);
    leader_ = all.leader;
    loot_ = all.loot;
    rebuild_soon_();
}

// With no leader known, the first addition means that the player's own invitation was accepted. If
// he offered loot way 2, he becomes leader and loot_ becomes 2. After take_all() has set a leader,
// both stay as they are.
void Party::take_added(const PartyAdded& added) {
    const std::int32_t me = service<Net>().player_obj_id();
    if (leader_ == 0) {  // he has founded it
        leader_ = me;
        loot_ = offered_loot_;
    }
    // Keeps obj unique in members_ and the player out of it; find(), line() and the count in the
    // title rely on that.
    if (added.member.obj != me && !find(added.member.obj)) members_.push_back({added.member, {}});
    rebuild_soon_();
}

// Resetting leader_ to 0 is what lets take_added() recognise the next party as newly founded.
// assisted_ is not touched here: the rebuild clears it, as it no longer finds him.
void Party::take_ended(const PartyEnded&) {
    members_.clear();
    places_.clear();
    leader_ = 0;
    dismiss_questions(*this);
    rebuild_soon_();
}

// The party also ends when the last of the others goes: with one entry in members_, his leaving
// empties the list and the same cleanup runs as for the player's own departure.
void Party::take_left(const PartyLeft& left) {
    if (left.obj == service<Net>().player_obj_id()) return take_ended({});
    std::erase_if(members_, [&](const Member& member) { return member.obj == left.obj; });
    if (members_.empty()) return take_ended({});
    places_.erase(left.obj);
    rebuild_soon_();
}

// News of somebody not in the list is ignored. If his row is not made yet, the pending rebuild
// will draw the new values.
void Party::take_update(const PartyUpdate& news) {
    Member* member = find(news.member.obj);
    if (!member) return;
    // Assigns only the base part, so the effects kept in Member survive the update.
    static_cast<PartyRecord&>(*member) = news.member;
    if (PartyLine* shown = line(member->obj)) shown->show(*member);
}

// Merges rather than replaces: whoever is not mentioned keeps his last known place. Ids are not
// checked here, as members() looks up only those in the list.
void Party::take_places(const PartyPlaces& news) {
    for (const auto& [obj, pos] : news.places) places_[obj] = pos;
}

// The news replaces the member's whole effect list. Pets are turned away before the lookup, so
// their effects cannot land on a member.
void Party::take_effects(const PartySpelled& news) {
    constexpr int PLAYER = 0;  // of `kind`; others are pets
    Member* member = news.kind == PLAYER ? find(news.obj_id) : nullptr;
    if (!member) return;
    member->effects = lasting_effects(*this, news.effects);
    if (PartyLine* shown = line(member->obj)) shown->show_effects(*member, look_.effects);
}

// Follows the assisted member when he picks something new. Losing his target (0) leaves the
// player's own choice alone, and so does his picking the player, who would otherwise target
// himself.
void Party::take_target(const ActorTargetSelected& news) {
    if (assisted_ == 0 || news.obj_id != assisted_ || news.target == 0) return;
    auto* world = tree().find_service<World>();
    if (world && news.target != service<Net>().player_obj_id())
        world->entities.targeting.choose(news.target, true);
}

// The answer is sent for yes and for no alike. An invitation that names no loot is worded as way
// 0.
void Party::take_invitation(const PartyInvitation& invitation) {
    constexpr int SECONDS = 10;
    ask_in_turn(*this,
                {.text = {"%s приглашает вас в группу.\nДобыча: %s", invitation.inviter,
                          loot_name(invitation.loot.value_or(0))},
                 .seconds = SECONDS,
                 .title = "Группа"},
                [this](bool yes) { service<Net>().send(PartyAnswer{yes}); });
}

// Only a refusal is told, as a line in the chat; a successful joining shows itself through the
// panel.
void Party::take_outcome(const PartyOutcome& outcome) {
    constexpr int REFUSED = 305;  // message
    auto* chat = module<ChatFace>(*this);
    if (outcome.joined || !chat) return;
    const SystemMessage message = service<GameData>().chat_message(REFUSED);
    chat->add_line(message.text, message.colour);
}

// --- what the player does ---

std::vector<PartyMember> Party::members() const {
    std::vector<PartyMember> all;
    for (const Member& member : members_) {
        const auto place = places_.find(member.obj);
        // A member whose place has not been told yet gets an empty optional, so callers can tell
        // "unknown" from a real position at the origin.
        all.push_back({member.obj, member.name,
                       place == places_.end() ? std::nullopt : std::optional(place->second)});
    }
    return all;
}

// Without in_party() a leader_ of 0 would match a player id that is still 0.
bool Party::is_leader() const { return in_party() && leader_ == service<Net>().player_obj_id(); }

// The offered loot is kept before sending, since take_added() reads it from here and not from the
// server's message.
void Party::invite(const std::string& name, int loot) {
    if (name.empty()) return;
    offered_loot_ = loot;
    log::print("[party] {} {}", name, loot);
    keep_deed(*this, name);
    service<Net>().send(InviteToParty{name, loot});
}

void Party::leave() { service<Net>().send(LeaveParty{}); }

void Party::select(std::int32_t obj) {
    if (auto* world = tree().find_service<World>())
        world->entities.targeting.action(obj, false, true);
}

// An unknown id, 0 included, turns assisting off. Nothing is targeted at this moment;
// take_target() acts on the member's next selection.
void Party::assist(std::int32_t obj) {
    assisted_ = find(obj) ? obj : 0;
    rebuild_soon_();
}

std::string Party::loot_name(int way) const { return service<I18n>().t(loot_text(way)); }

// --- options ---

void Party::read_options() {
    ConfigFile file;
    file.load(service<Engine>().files, OPTIONS);
    // A missing or unknown word leaves the default in look_.
    const auto effects =
        std::ranges::find(EFFECTS, file.get(SECTION, "buffs").as_text(),
                          [](const EffectsForm& form) { return std::string(form.key); });
    if (effects != std::end(EFFECTS))
        look_.effects = static_cast<Effects>(effects - std::begin(EFFECTS));
    look_.big = file.get(SECTION, "big").as_bool();
    // Clamped while still 64 bits wide, so a huge number in the file cannot wrap round in the
    // cast; -3 becomes 0.
    invite_loot_ = static_cast<int>(
        std::clamp<std::int64_t>(file.get(SECTION, "loot").as_int(), 0, LOOT_WAYS - 1));
}

// Loads the file again before setting the key, so that the other options in it are kept and not
// overwritten by a file with one entry.
void Party::remember(const std::string& key, const Value& value) {
    auto& files = service<Engine>().files;
    ConfigFile file;
    file.load(files, OPTIONS);
    file.set(SECTION, key, value);
    file.save_soon(files, OPTIONS);
}

// Wraps both ways, and open_menu() relies on it when it passes the present way plus one. In C++
// the remainder of a negative number is negative: with n ways, -1 % n is -1, adding n gives n - 1,
// and the second % brings n itself back to 0.
void Party::set_invite_loot(int way) {
    invite_loot_ = (way % LOOT_WAYS + LOOT_WAYS) % LOOT_WAYS;
    remember("loot", invite_loot_);
}

void Party::show_effects(Effects which) {
    look_.effects = which;
    remember("buffs", EFFECTS[static_cast<int>(which)].key);
    rebuild_soon_();
}

// --- the panel ---

PartyLine* Party::line(std::int32_t obj) const {
    // The cast is unchecked, so list_->rows may hold nothing but PartyLine; a label put there
    // would have its memory read as obj.
    for (const auto& child : list_->rows.children())
        if (auto* found = static_cast<PartyLine*>(child.get()); found->obj == obj) return found;
    return nullptr;
}

// Brings the whole panel in line with the state. A vanished assisted member is dropped first,
// because the chip and the marks of the rows below both read assisted_.
void Party::rebuild() {
    if (!find(assisted_)) assisted_ = 0;
    panel_->set_visible(in_party());
    // One is added for the player, who is not in members_: three others give "Группа (4)".
    title_->set_text({"%s Группа (%d)", collapsed_ ? "▸" : "▾", members_.size() + 1});
    title_->set_tooltip(service<I18n>().t("Добыча: %s", loot_name(loot_)));
    for (std::size_t i = 0; i < effect_buttons_.size(); ++i)
        effect_buttons_[i]->set_style(
            Tone::text, static_cast<Effects>(i) == look_.effects ? GOLD : DIM.with_alpha(0.8f));
    if (const Member* member = find(assisted_))
        assist_chip_->set_text({"Ассист: %s  ×", member->name});
    assist_chip_->set_visible(assisted_ != 0);

    list_->set_visible(!collapsed_);
    list_->renew(members_, [this](const Member& member) {
        auto& made = list_->rows.make<PartyLine>(member, look_);
        made.show(member);
        made.show_effects(member, look_.effects);
        mark(made);
        // The handlers keep the id and not the Member, since members_ may be moved or replaced
        // while the row still stands.
        made.chosen.connect(*this, [this, obj = member.obj] { select(obj); });
        made.held.connect(*this, [this, obj = member.obj] { open_member_menu(obj); });
        made.assist.connect(*this,
                            [this, obj = member.obj] { assist(obj == assisted_ ? 0 : obj); });
    });
}

// Reads leader, target and assisted member afresh, so it serves a rebuild and a mere change of
// target alike.
void Party::mark(PartyLine& line) const {
    line.mark(line.obj == leader_, line.obj == target_id(*this), line.obj == assisted_);
}

void Party::update(double) {
    service<HangWatch>().at(HangWatch::PHASE_PARTY);
    target_menu_->place();
    // The player may arrange it without a party, too.
    if (in_party() || service<HudLayout>().editing) place();
}

// Below the player's own panel, above the stick and the chat, or for the left hand the skills, and
// beside a column of those where the screen is wide enough. It has one place: whoever taps a member
// means this one.
void Party::place() {
    // Runs at each update while the panel is needed, so it follows the other HUD parts when they
    // move, appear or vanish.
    constexpr float LEFT = 12, GAP = 6, BELOW = 4, USUAL_TOP = 140, LEAST = 27;
    constexpr float ENOUGH = 120, COLUMN = 104, SHARE = 0.55f;
    const Rect screen = service<Platform>().safe_rect();
    const auto own = hud_rect(*this, "hud");
    const HudPlace wish = service<HudLayout>().element_values("party");
    const float width = wish.scale * title_->parent_control()->size().x;
    Vec2 at{screen.at.x + LEFT, own ? own->end().y + GAP : screen.at.y + USUAL_TOP};
    // Free height for the rows, in the panel's own unscaled units. The nearest part that starts
    // lower and overlaps in width sets the end. With an end of 500, a seen top of 200, scale 1.5
    // and the list 34 below the panel's top: 300 / 1.5 - 34 = 166. It holds `at` by reference, so
    // a later call counts from the moved position.
    const auto room = [&] {
        const Vec2 seen = at + wish.shift;
        float end = screen.end().y - GAP;
        for (const char* part :
             {"joystick", "belt", "chat", "combat", "mods", "attack", "autouse"}) {
            const auto below = hud_rect(*this, part);
            if (below && below->at.y > seen.y && below->at.x < seen.x + width &&
                below->end().x > seen.x)
                end = std::min(end, below->at.y - BELOW);
        }
        return (end - seen.y) / wish.scale - list_->position().y;
    };
    const bool lefty = service<HudLayout>().hand == Hand::left;
    const auto* chat = module<Module>(*this, ChatFace::MODULE);
    // Steps aside only if it fits and there is little room below. A panel 400 wide needs 12 + 104
    // + 400 = 516, under 0.55 of a screen 1000 wide (550) but not of one 900 wide (495). While the
    // chat is open the last decision stands, so the panel does not jump sideways.
    if (!chat || !chat->is_open())  // an open one takes the place of the belt
        beside_column_ =
            lefty && LEFT + COLUMN + panel_->size().x < SHARE * screen.size.x && room() < ENOUGH;
    if (beside_column_) at.x += COLUMN;
    panel_->set_position(to_local(at));
    // As high as the rows need, but no higher than the room: rows of 200 in a room of 166 get 166.
    // In a room of 10 they still get 27, so that the list never shrinks to nothing.
    list_->set_min_size({0, std::min(list_->rows.measure().y, std::max(LEAST, room()))});
}

// --- menus ---

namespace {

// Closes the menu before acting, because the act may open another one. The act lives in the
// button's own callback, so this counts on close() not destroying the window on the spot.
void add_entry(ModalWindow& menu, Phrase text, std::function<void()> act) {
    menu.box.make<PushButton>(
        std::move(text),
        [&menu, act = std::move(act)] {
            menu.close();
            act();
        },
        Vec2(0, 56), 18.0f);
}

}  // namespace

// Name and id are copied into the entries, as the member may leave while the menu is open.
void Party::open_member_menu(std::int32_t obj) {
    const Member* member = find(obj);
    if (!member) return;
    const std::string name = member->name;
    auto& menu = make<ModalWindow>(as_is(name), 380.0f);
    add_entry(menu, "Выбрать целью", [this, obj] { select(obj); });
    // Fixed when the menu opens, so the entry does what its text says even if assisting has
    // changed since.
    const bool assisted = obj == assisted_;
    add_entry(menu, assisted ? "Снять автоассист" : "Автоассист: брать его цель",
              [this, obj, assisted] { assist(assisted ? 0 : obj); });
    if (!is_leader()) return;
    const Net& net = service<Net>();
    add_entry(menu, "Передать лидерство", [&net, name] { net.send(ChangePartyLeader{name}); });
    add_entry(menu, "Исключить из группы", [&net, name] { net.send(ExpelFromParty{name}); });
}

void Party::open_menu() {
    auto& menu = make<ModalWindow>(
        Phrase(is_leader() ? "Группа (вы лидер) - добыча: %s" : "Группа - добыча: %s",
               loot_name(loot_)),
        480.0f);
    add_entry(menu, "Покинуть группу", [this] { leave(); });
    // Opens the menu anew after each step, because the entry's text is set only when it is made.
    add_entry(menu, {"Добыча новой группы: %s", loot_name(invite_loot_)}, [this] {
        set_invite_loot(invite_loot_ + 1);
        open_menu();
    });
    // Needs a rebuild, as a row chooses its measures in its constructor.
    add_entry(menu, look_.big ? "Крупные строки: Вкл" : "Крупные строки: Выкл", [this] {
        look_.big = !look_.big;
        remember("big", look_.big);
        rebuild_soon_();
    });
    add_entry(menu, "Положение и размер окна", [this] {
        auto* editor = module<HudEditorFace>(*this);
        if (!editor) return;
        editor->enter_edit();
        editor->edit_element("party");
    });
}

}  // namespace kv
