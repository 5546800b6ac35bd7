/*
 * Carries out what leaders of clans ask about alliances, from the invitation to the end. No record
 * of an alliance exists apart from its clans: it is the same number, name and crest in the state
 * of each `House` in the shared `ClanBook`. So `join` and `part` change one house and then call
 * `book.renew`, and what concerns all of them runs over the result of `allies`. An invitation
 * waits among the extras of the invited player until `answer` takes it out.
 */
#include "kit/server_message.h"
#include "net/crest_messages.h"
#include "realm/clan_book.h"
#include "realm/refusals.h"
#include "social/question_messages.h"

namespace kv::realm {
namespace {

struct AllianceOffer {
    std::int32_t alliance = 0;
};

// An alliance has the number of the clan that leads it.
bool leads(const House* house) { return house && house->state.ally_id == house->id; }

// The house itself is in the result too, if it has an alliance. Number 0 means none, and without
// the first test all clans on their own would count as allies of each other. The pointers lead
// into the book and own nothing.
std::vector<House*> allies(ClanBook& book, const House& house) {
    std::vector<House*> all;
    for (House& other : book.houses)
        if (other.state.ally_id != 0 && other.state.ally_id == house.state.ally_id)
            all.push_back(&other);
    return all;
}

void join(ClanBook& book, World& world, const House& leading, House& house) {
    // Whoever joined another alliance between invitation and answer stays there.
    if (house.state.ally_id != 0) return;
    house.state.ally_id = leading.id;
    // Name and crest are copies, so a later change has to reach each house, as in `set_crest`.
    house.state.ally_name = leading.state.ally_name;
    house.state.ally_crest = leading.state.ally_crest;
    book.renew(world, house);
}

void part(ClanBook& book, World& world, House& house) {
    house.state.ally_id = house.state.ally_crest = 0;
    house.state.ally_name.clear();
    book.renew(world, house);
}

void invite(ClanBook& book, World& world, Actor& player, const InviteToAlliance& wish) {
    const House* own = book.led_by(player);
    const Actor* other = world.find(wish.obj);
    House* house = other ? book.led_by(*other) : nullptr;
    if (!leads(own)) return player.say(ActionRefused{});
    // The one asked must lead a clan, and that clan must be free.
    if (!house || house->state.ally_id != 0) return refuse(player, DECLINED);
    // Without a client nobody could answer, so such a leader agrees at once.
    if (!other->line) return join(book, world, *own, *house);
    // The number is kept and not a pointer, as the answer may come much later. A second invitation
    // replaces the first.
    world.find(wish.obj)->extra<AllianceOffer>().alliance = own->id;
    other->say(AllianceInvitation{player.info.name, own->state.ally_name});
}

void answer(ClanBook& book, World& world, Actor& player, const AllianceAnswer& answer) {
    // Taken out before anything is checked: an offer is good for one answer, and a no uses it up
    // as well.
    const auto [id] = std::exchange(player.extra<AllianceOffer>(), {});
    const House* leading = book.numbered(id);
    House* house = book.led_by(player);
    // The inviting clan must still lead its alliance now, not just when it asked.
    if (answer.yes && house && leads(leading)) join(book, world, *leading, *house);
}

// It comes as a run of messages.
void tell(ClanBook& book, World&, Actor& player, const AllianceInfoRequest&) {
    const House* house = book.of(player.info.name);
    const House* leading = house ? book.numbered(house->state.ally_id) : nullptr;
    if (!leading) return;
    using Argument = ServerMessage::Argument;
    const auto say = [&](std::int32_t id, const std::vector<std::string>& texts = {}) {
        ServerMessage message{id};
        for (const auto& text : texts)
            message.arguments.push_back({.kind = Argument::TEXT, .text = text});
        player.say(message);
    };
    // Sums over all the houses it gets. Two clans with 3 of 10 and 1 of 5 online give "4" and
    // "15". It serves for the whole alliance first and then for each clan alone.
    const auto say_online = [&](const std::vector<const House*>& houses) {
        int online = 0, all = 0;
        for (const House* each : houses)
            for (const auto& [name, mate] : each->mates) ++all, online += mate.online;
        say(493, {std::to_string(online), std::to_string(all)});
    };
    const std::vector<House*> all = allies(book, *house);
    say(491);
    say(492, {leading->state.ally_name});
    say_online({all.begin(), all.end()});
    say(494, {leading->name, leading->leader});
    say(495, {std::to_string(all.size())});
    say(496);
    for (const House* each : all) {
        say(497, {each->name});
        say(498, {each->leader});
        say(499, {std::to_string(each->state.level)});
        say_online({each});
        say(500);
    }
    say(490);
}

void set_crest(ClanBook& book, World& world, Actor& player, const SetAllyCrest& wish) {
    const House* own = book.led_by(player);
    if (!leads(own)) return;
    // The picture is kept once, and all allies get the same number for it.
    const std::int32_t crest = book.keep_crest(wish.picture);
    for (House* each : allies(book, *own)) {
        each->state.ally_crest = crest;
        book.renew(world, *each);
    }
}

void expel(ClanBook& book, World& world, Actor& player, const ExpelFromAlliance& wish) {
    const House* own = book.led_by(player);
    House* house = book.named(wish.name);
    // The leading clan can't expel itself, since its number is that of the alliance.
    if (!leads(own) || house == own) return;
    if (!house || house->state.ally_id != own->id) return refuse(player, IS_NOT_HERE, wish.name);
    part(book, world, *house);
}

void leave(ClanBook& book, World& world, Actor& player, const LeaveAlliance&) {
    House* own = book.led_by(player);
    // For the same reason a leading clan doesn't leave; it can only dissolve.
    if (own && !leads(own)) part(book, world, *own);
}

void dissolve(ClanBook& book, World& world, Actor& player, const DissolveAlliance&) {
    const House* own = book.led_by(player);
    // `allies` has gathered the houses before the first `part` clears a number. The leading clan
    // is among them and loses its own too.
    if (leads(own))
        for (House* each : allies(book, *own)) part(book, world, *each);
}

}  // namespace

void add_alliances(Scene& scene, const std::shared_ptr<ClanBook>& book) {
    scene.on<AllyCrestRequest>([book](World&, Actor& player, const AllyCrestRequest& wish) {
        player.say(AllyCrest{{wish.crest_id, book->crests[wish.crest_id]}});
    });
    on(scene, book, invite);
    on(scene, book, answer);
    on(scene, book, tell);
    on(scene, book, set_crest);
    on(scene, book, expel);
    on(scene, book, leave);
    on(scene, book, dissolve);
}

}  // namespace kv::realm
