/*
 * Turns what players ask about clans into changes of one ClanBook and sends the answers. add_clans
 * makes the book, enters a first clan and shares it with all handlers. Most handlers that change
 * something go the same way: they find the house or the member through a check of the player's
 * rights, change the entry in place, and let renew or tell_wars spread the news. The grand
 * master's talk runs on the table ENTRIES, which decides both what she offers and what she carries
 * out.
 */
#include <fmt/format.h>

#include <memory>

#include "engine/base/text.h"
#include "kit/crest_image.h"
#include "net/crest_messages.h"
#include "realm/bag.h"
#include "realm/clan_book.h"
#include "realm/refusals.h"
#include "realm/residents.h"
#include "social/question_messages.h"

namespace kv::realm {
namespace {

constexpr int GRAND_MASTER = 30013;
constexpr int FEE = 1000;  // for a new clan

// Who has invited a player, and to which unit.
struct ClanOffer {
    // Kept with the invited player until he answers. Clan 0 means that there is no offer, since
    // the book numbers clans from 1; from is the object of the one who invited.
    std::int32_t clan{}, unit{}, from{};
};

// A wave below the moon.
Bytes crest_of_the_watch() {
    constexpr Colour NIGHT = Colour::hex(0x1c3c6e), MOON = Colour::hex(0xf0e0a0),
                     SEA = Colour::hex(0x58b0b8);
    const auto [width, height] = crest_size(CrestOf::clan);
    Image crest(width, height, NIGHT);
    // The moon covers columns 9 to 12 and rows 2 to 5, so it stays clear of the sea, which begins
    // at row 7 at the highest.
    crest.copy(Image(4, 4, MOON), {0, 0, 4, 4}, 9, 2);
    for (int x = 0; x < width; ++x) {
        // Each step is two columns wide: columns 0 and 1 begin at row 7, 2 and 3 at row 8, 4 and 5
        // at row 9, 6 and 7 at row 8 again, and then it repeats. A smaller row is a higher crest
        // of the wave.
        const int top = x / 2 % 4 == 0 ? 7 : x / 2 % 2 ? 8 : 9;
        crest.copy(Image(1, height - top, SEA), {0, 0, 1, height - top}, x, top);
    }
    return encode_crest_dds(crest, CrestOf::clan);
}

// --- coming and going ---

std::string found(ClanBook& book, World& world, Actor& player, const std::string& name) {
    // The name is checked before the fee is taken, so a name that is taken costs nothing.
    if (book.named(name)) return "That name is taken.";
    if (!take(player, MONEY, FEE)) return "A thousand for each clan. Silver, not words.";
    // Only level and class are given here; the rest keeps its defaults, apart from the rank, which
    // the book sets to 1 for a leader.
    House& house = book.found(name, player.info.name, {player.info.level, player.info.class_id});
    house.mates["Corwin"] = {.level = 31, .class_id = 9};
    house.mates["Halvard"] = {.level = 18, .class_id = 7, .online = false};
    player.say(ClanJoined{house.id});
    player.say(ClanSkillList{{{374, 1}, {375, 2}}});
    return name +
           ". It stands in the book now, so it exists.<br><br>Corwin and Halvard have joined "
           "already. They join everything, and bring the good name of their last five clans along.";
}

std::string open_academy(ClanBook& book, World&, Actor& player, const std::string& name) {
    // led_by can't be null here: obey calls this only right after the entry's own test has found a
    // clan that the player leads. The same holds for ally.
    book.led_by(player)->units[ACADEMY] = name;
    return name + " is open. The first lesson is finding pupils.";
}

std::string ally(ClanBook& book, World&, Actor& player, const std::string& name) {
    House& house = *book.led_by(player);
    // An alliance bears the number of the clan that founded it. Since that is never 0, the entry
    // is no longer offered afterwards.
    house.state.ally_id = house.id;
    house.state.ally_name = name;
    return name + ". So far you are allied with yourself, which never lasts: invite others.";
}

// What the grand master puts into her book, and for whom. Returns what she says to it.
struct Entry {
    // The command is compared as the beginning of what the client sends, so no command may be the
    // beginning of another one.
    std::string_view command, link;
    bool (*may)(ClanBook& book, const Actor& player);
    std::string (*write)(ClanBook& book, World& world, Actor& player, const std::string& name);
};
// The test comes before the action in each entry, and the action relies on it. A new entry needs
// both.
constexpr Entry ENTRIES[]{
    {"clan_found", "Found a clan (1000)",
     [](ClanBook& book, const Actor& player) { return !book.of(player.info.name); }, found},
    {"clan_academy", "Open an academy",
     [](ClanBook& book, const Actor& player) {
         const House* own = book.led_by(player);
         return own && !own->units.contains(ACADEMY);
     },
     open_academy},
    {"clan_ally", "Found an alliance",
     [](ClanBook& book, const Actor& player) {
         const House* own = book.led_by(player);
         return own && own->state.ally_id == 0;
     },
     ally}};

std::string offers(ClanBook& book, const Actor& player) {
    std::string links;
    // Only what the player may do now becomes a link. $name in it stands for the edit field called
    // name below.
    for (const auto& [command, link, may, write] : ENTRIES)
        if (may(book, player))
            links += fmt::format("<a action=\"bypass {} $name\">{}</a><br>", command, link);
    return links.empty()
               ? "Your clan has all that I can write down for it."
               : "How shall it be called?<br><edit var=name length=16 width=200><br>" + links;
}

void obey(ClanBook& book, World& world, Actor& player, const BypassRequest& wish) {
    constexpr std::size_t LONGEST_NAME = 16;
    for (const auto& [command, link, may, write] : ENTRIES) {
        // The test is repeated, for the client may send a command that was not offered, or one
        // from a page that is out of date. Commands that fit no entry pass without an answer.
        if (!wish.command.starts_with(command) || !may(book, player)) continue;
        // What follows the command is the name: "clan_found Dawn" leaves " Dawn", and trimmed
        // "Dawn".
        const std::string name = text::trim(wish.command.substr(command.size()));
        // The edit field has the same limit, but only this check binds the client. The length
        // counts bytes.
        if (name.empty() || name.size() > LONGEST_NAME)
            return world.answer(player, "It needs a name first, and a short one.");
        const std::string answer = write(book, world, player, name);
        // The clan is looked up after the writing, since it may have been founded just now.
        if (const House* house = book.of(player.info.name)) book.renew(world, *house);
        return world.answer(player, answer);
    }
}

void invite(ClanBook& book, World& world, Actor& player, const InviteToClan& wish) {
    House* house = book.where_may(player, clan_right::INVITE);
    Actor* other = world.find(wish.obj);
    if (!house || !other || other->person.npc_id) return player.say(ActionRefused{});
    if (book.of(other->info.name)) return refuse(player, HAS_A_CLAN, other->info.name);
    // Who has no client can't answer a question, so he joins at once.
    if (!other->line) return book.join(world, *house, *other, wish.unit);
    // A later invitation replaces an earlier one that is still open.
    other->extra<ClanOffer>() = {house->id, wish.unit, player.obj_id};
    other->say(ClanInvitation{player.obj_id, house->name});
}

void answer(ClanBook& book, World& world, Actor& player, const ClanAnswer& answer) {
    // Taking the offer out means that it can be answered only once. An answer without an offer
    // finds clan 0, and so no house.
    const auto [clan, unit, from] = std::exchange(player.extra<ClanOffer>(), {});
    House* house = book.numbered(clan);
    if (const Actor* other = world.find(from); other && !answer.yes) refuse(*other, DECLINED);
    // join checks again that he has no clan, for he may have entered one since he was invited.
    if (house && answer.yes) book.join(world, *house, player, unit);
}

void expel(ClanBook& book, World& world, Actor& player, const ExpelFromClan& wish) {
    House* house = book.where_may(player, clan_right::EXPEL);
    // part looks for the clan by the member's name alone. Without the test for this house, the
    // right to expel would reach into other clans. The leader stays in any case, because part
    // refuses him.
    if (house && house->mates.contains(wish.name)) book.part(world, wish.name);
}

// --- members ---

// Somebody whom the player may treat like that, or null.
ClanMate* mate(ClanBook& book, const Actor& player, std::int32_t right, const std::string& name) {
    House* house = book.where_may(player, right);
    // The empty iterator only fills the other branch; it is never compared, since house is tested
    // first. The pointer returned leads into the book itself, so what is written through it counts
    // at once.
    const auto found =
        house ? house->mates.find(name) : std::map<std::string, ClanMate>::iterator();
    return house && found != house->mates.end() ? &found->second : nullptr;
}

void set_rank(ClanBook& book, World& world, Actor& player, const SetMemberRank& wish) {
    ClanMate* other = mate(book, player, clan_right::MANAGE_RANKS, wish.name);
    if (!other) return;
    other->rank = wish.rank;
    // Rights hang on the rank, so renew has to work them out anew. The search can't give null, as
    // mate has just found this name in a house.
    book.renew(world, *book.of(wish.name));
    player.say(MemberRankChanged{wish.rank, wish.name});
}

void move(ClanBook& book, World& world, Actor& player, const MoveToUnit& wish) {
    // Asking for ALL demands every single right, which the leader has by renew.
    ClanMate* other = mate(book, player, clan_right::ALL, wish.name);
    // In a unit that the house lacks, the member would vanish from all lists.
    if (!other || !book.of(wish.name)->units.contains(wish.unit)) return;
    other->unit = wish.unit;
    book.renew(world, *book.of(wish.name));
}

void set_sponsor(ClanBook& book, World& world, Actor& player, const SetSponsor& wish) {
    ClanMate* other = mate(book, player, clan_right::CHOOSE_SPONSORS, wish.apprentice);
    if (!other) return;
    // An empty sponsor means none; the member lists show only whether there is one.
    other->sponsor = wish.on ? wish.sponsor : "";
    book.renew(world, *book.of(wish.apprentice));
}

void set_title(ClanBook& book, World& world, Actor& player, const SetTitle& wish) {
    Actor* other = world.find(std::string_view(wish.name));
    // The title belongs to the actor and not to the book, so it can be given only to a member who
    // is in the world, and showing him is enough.
    if (!other || !mate(book, player, clan_right::GIVE_TITLES, wish.name)) return;
    other->info.title = wish.title;
    world.show(*other);
}

void tell_member(ClanBook& book, World& world, Actor& player, const ClanMemberInfoRequest& wish) {
    // Right 0 lets every member ask, but only about his own clan.
    const ClanMate* other = mate(book, player, 0, wish.name);
    if (!other) return;
    const Actor* actor = world.find(std::string_view(wish.name));
    player.say(ClanMemberInfo{other->unit, wish.name, actor ? actor->info.title : "", other->rank,
                              book.of(wish.name)->units[other->unit], other->sponsor});
}

void tell_ranks(ClanBook& book, World&, Actor& player, const RankListRequest&) {
    const House* house = book.of(player.info.name);
    if (!house) return;
    std::map<std::int32_t, std::int32_t> ranks;
    // Every rank gets its line, even if nobody holds it: with one leader and two mates of rank 5,
    // rank 1 counts 1, rank 5 counts 2 and the others 0.
    for (int rank = 1; rank <= ACADEMY_RANK; ++rank) ranks[rank] = 0;
    for (const auto& [name, mate] : house->mates) ++ranks[mate.rank];
    ClanRankList list;
    for (const auto& [rank, members] : ranks) list.ranks.push_back({rank, members});
    player.say(list);
}

void read_or_write_rights(ClanBook& book, World& world, Actor& player,
                          const RankRightsRequest& wish) {
    House* house = book.of(player.info.name);
    if (!house) return;
    // Every member may read. A rank that has no entry yet reads as 0, which is also what renew
    // makes of it.
    if (wish.action == RankRightsRequest::READ)
        return player.say(RankRights{house->rights[wish.rank]});
    if (!book.where_may(player, clan_right::MANAGE_RANKS)) return;
    // A wish without rights takes all of them from the rank. Its members feel it through renew.
    house->rights[wish.rank] = wish.rights.value_or(0);
    book.renew(world, *house);
}

// --- wars ---

void declare_war(ClanBook& book, World& world, Actor& player, const DeclareClanWar& wish) {
    House *house = book.where_may(player, clan_right::WAGE_WAR), *enemy = book.named(wish.name);
    // house may still be null here, which does no harm as it is only compared. An unknown name or
    // the own clan is answered before the missing right.
    if (!enemy || house == enemy) return refuse(player, IS_NOT_HERE, wish.name);
    if (!house) return player.say(ActionRefused{});
    house->enemies.insert(enemy->name);
    // Both clans are told, since each sees its own declarations and those against it.
    book.tell_wars(world, *house);
    book.tell_wars(world, *enemy);
    // The watch does not take that lying down.
    constexpr int THINKING_MS = 4000;
    const Actor* leader = world.find(std::string_view(enemy->leader));
    // A leader with a client decides for himself whether to strike back; only one who is in the
    // world without a client does so by the timer below.
    if (!leader || leader->line) return;
    world.after(THINKING_MS, player, [&book, house, enemy](World& now, Actor&) {
        // The war may have been stopped within the four seconds; then there is nothing to answer.
        if (!house->enemies.contains(enemy->name)) return;
        enemy->enemies.insert(house->name);
        book.tell_wars(now, *house);
    });
}

void stop_war(ClanBook& book, World& world, Actor& player, const StopClanWar& wish) {
    House *house = book.where_may(player, clan_right::WAGE_WAR), *enemy = book.named(wish.name);
    if (!house || !enemy) return;
    // Both declarations go, whoever made them, so that mark_enemies counts 0 for the two clans
    // again.
    house->enemies.erase(enemy->name);
    enemy->enemies.erase(house->name);
    book.tell_wars(world, *house);
    book.tell_wars(world, *enemy);
}

// --- crests and names ---

void set_crest(ClanBook& book, World& world, Actor& player, const SetClanCrest& wish) {
    House* house = book.where_may(player, clan_right::CHANGE_CREST);
    if (!house) return;
    // A picture that is empty or too large gives 0, and the clan then has no crest.
    house->state.crest = book.keep_crest(wish.picture);
    book.renew(world, *house);
}

void tell_name(ClanBook& book, World&, Actor& player, const ClanNameRequest& wish) {
    if (const House* house = book.numbered(wish.clan_id))
        player.say(ClanName{house->id, house->name, house->state.ally_name});
}

}  // namespace

// The watch of the village has a clan, and who pays founds another: two of the village join it.
void add_clans(Scene& scene) {
    // The handlers below each hold a share of the book, so it lives on after this function
    // returns.
    const auto book = std::make_shared<ClanBook>();
    House& watch = book->found("Night Watch", "Brannoc", {.level = 44, .class_id = 5});
    watch.state.crest = book->keep_crest(crest_of_the_watch());
    watch.mates["Tamsin"] = {.level = 27, .class_id = 8};

    resident(scene, GRAND_MASTER).page =
        "<html><body>Alone one is a traveller. With a name that one shares, one is news.<br><br>"
        "</body></html>";
    scene.on_talk([book](World&, const Actor& player, const Actor& other) {
        return other.person.npc_id == GRAND_MASTER ? offers(*book, player) : "";
    });
    on(scene, book, obey);
    scene.on_entry([book](World& world, Actor& player) {
        // The flag comes before renew, because the member lists that renew sends are made from it.
        // The same order holds on exit.
        if (House* own = book->of(player.info.name)) own->mates[player.info.name].online = true;
        for (const House& house : book->houses) book->renew(world, house);
    });
    scene.on_exit([book](World& world, Actor& player) {
        House* own = book->of(player.info.name);
        if (!own) return;
        own->mates[player.info.name].online = false;
        book->renew(world, *own);
    });
    on(scene, book, invite);
    on(scene, book, answer);
    on(scene, book, expel);
    on(scene, book, set_rank);
    on(scene, book, move);
    on(scene, book, set_sponsor);
    on(scene, book, set_title);
    on(scene, book, tell_member);
    on(scene, book, tell_ranks);
    on(scene, book, read_or_write_rights);
    on(scene, book, declare_war);
    on(scene, book, stop_war);
    on(scene, book, set_crest);
    on(scene, book, tell_name);
    // These handlers need no function of their own above: they pass the wish straight on to the
    // book.
    scene.on<ClanListRequest>([book](World& world, Actor& player, const ClanListRequest&) {
        book->tell_members(world, player);
    });
    scene.on<ClanWarListRequest>([book](World& world, Actor& player, const ClanWarListRequest&) {
        if (const House* house = book->of(player.info.name)) book->tell_wars(world, *house);
    });
    scene.on<LeaveClan>([book](World& world, Actor& player, const LeaveClan&) {
        book->part(world, player.info.name);
    });
    scene.on<ClanCrestRequest>([book](World&, Actor& player, const ClanCrestRequest& wish) {
        player.say(ClanCrest{wish.crest_id, book->crests[wish.crest_id]});
    });
    add_alliances(scene, book);
}

}  // namespace kv::realm
