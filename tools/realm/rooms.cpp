/*
 * Runs the rooms in which players gather before they form a party: listing, opening, joining,
 * inviting, leaving and closing. One map of rooms, shared by the handlers that add_rooms
 * registers, holds their state. Handlers find a player's room there by his object id, and changes
 * to the membership go through join, part and close, which tell the members what has become of the
 * room. A player is in one room at most, and the member at the front leads it.
 */
#include <algorithm>
#include <map>
#include <memory>

#include "net/party_messages.h"
#include "realm/party.h"
#include "realm/world.h"
#include "social/match_messages.h"

namespace kv::realm {
namespace {

using Member = RoomMembers::Member;

// members is never empty: a leader who leaves takes the whole room with him, so members[0] can be
// read unchecked.
struct Room {
    OwnRoom terms;
    std::vector<Member> members;  // who leads it comes first
};
using Rooms = std::map<std::int32_t, Room>;  // by id

constexpr std::int32_t HARBOUR = 1, FORD = 2;  // regions

// Those who play somewhere else.
Room far_room(std::int32_t id, std::int32_t region, const char* title, RoomTerms terms,
              std::vector<Member> members) {
    // The id is kept twice, as key of the map and here, and the two must agree, since close erases
    // by this one.
    terms.id = id;
    for (Member& member : members) member.region = region;
    members[0].state = Member::LEADER;
    return {{terms, region, title}, std::move(members)};
}

Rooms first_rooms() {
    Rooms rooms;
    rooms[1] = far_room(1, HARBOUR, "Boglings by the water. Bring a ladle",
                        {.most = 7, .min_level = 10, .max_level = 40, .loot = 3},
                        {{1, "Corwin", 4, 27}, {2, "Halvard", 22, 31}});
    rooms[2] = far_room(2, FORD, "To the ford and back before supper",
                        {.most = 9, .min_level = 1, .max_level = 85}, {{3, "Tamsin", 56, 33}});
    return rooms;
}

Member member_of(const Actor& actor) {
    const UserInfo& who = actor.info;
    return {actor.obj_id, who.name, who.class_id, who.level, HARBOUR, Member::WAITING};
}

// The one that he is in; null: none.
Room* room_of(Rooms& rooms, std::int32_t obj) {
    for (auto& [id, room] : rooms)
        if (std::ranges::count(room.members, obj, &Member::obj)) return &room;
    return nullptr;
}
Room* room_led_by(Rooms& rooms, const Actor& player) {
    Room* room = room_of(rooms, player.obj_id);
    return room && room->members[0].obj == player.obj_id ? room : nullptr;
}

// Works out afresh who is in the leader's party, then sends terms and members to those whom the
// world can find. The states must be complete before the first message, because each one carries
// the whole list. With the leader out of the world the party counts as empty, and the others are
// shown as waiting.
void show(World& world, Room& room) {
    Actor* leader = world.find(room.members[0].obj);
    const auto party = leader ? party_of(*leader) : std::vector<std::int32_t>();
    for (Member& member : room.members)
        if (member.state != Member::LEADER)
            member.state =
                std::ranges::count(party, member.obj) ? Member::IN_PARTY : Member::WAITING;
    for (const Member& member : room.members) {
        const Actor* actor = world.find(member.obj);
        if (!actor) continue;
        actor->say(room.terms);
        actor->say(RoomMembers{member.state == Member::LEADER, room.members});
    }
}

void join(World& world, Rooms& rooms, Room& room, const Actor& player) {
    // A room with most = 7 takes a seventh member and turns away an eighth. std::cmp_greater_equal
    // compares by value whatever the signs, so a negative limit would count as full rather than as
    // a huge number.
    if (room_of(rooms, player.obj_id) ||
        std::cmp_greater_equal(room.members.size(), room.terms.terms.most))
        return;
    room.members.push_back(member_of(player));
    show(world, room);
}

// Erasing destroys the room that the argument refers to, so callers must not touch it afterwards.
void close(World& world, Rooms& rooms, const Room& room) {
    for (const Member& member : room.members)
        if (const Actor* actor = world.find(member.obj)) actor->say(RoomClosed{});
    rooms.erase(room.terms.terms.id);
}

void part(World& world, Rooms& rooms, std::int32_t obj) {
    Room* room = room_of(rooms, obj);
    if (!room) return;
    // A leader's leaving closes the room for everyone. Others are taken out first, so that show no
    // longer writes to them, and get RoomClosed instead.
    if (room->members[0].obj == obj) return close(world, rooms, *room);
    std::erase_if(room->members, [obj](const Member& member) { return member.obj == obj; });
    if (const Actor* actor = world.find(obj)) actor->say(RoomClosed{});
    show(world, *room);
}

void show_list(Rooms& rooms, const Actor& player, std::int32_t region) {
    constexpr std::int32_t ANYWHERE = -1, MINE = -2;
    if (region == MINE) region = HARBOUR;
    RoomList list;
    for (const auto& [id, room] : rooms) {
        const auto& [terms, where, title] = room.terms;
        if (region != ANYWHERE && region != where) continue;
        RoomList::Room entry{
            id, room.members[0].name, where, terms.min_level, terms.max_level, terms.most, title,
            {}};
        for (const Member& member : room.members)
            entry.members.push_back({member.class_id, member.name});
        list.rooms.push_back(entry);
    }
    list.total = static_cast<std::int32_t>(list.rooms.size());
    player.say(list);
}

struct Asked {
    std::int32_t room = 0;
};

}  // namespace

// Rooms in which players look for a party. Those who live here like to come.
void add_rooms(Scene& scene) {
    constexpr int THINKING_MS = 2000;
    const auto rooms = std::make_shared<Rooms>(first_rooms());
    scene.on<RoomListRequest>([rooms](World&, Actor& player, const RoomListRequest& wish) {
        show_list(*rooms, player, wish.region);
    });
    scene.on<RoomRequest>([rooms](World& world, Actor& player, const RoomRequest& wish) {
        // Who leads a room changes its terms, who is in none opens one, and who is a plain member
        // gets no answer.
        Room* room = room_led_by(*rooms, player);
        if (!room && !room_of(*rooms, player.obj_id)) {
            // One above the highest id, which is the last in the sorted map: rooms 1 and 2 are
            // followed by 3.
            const std::int32_t id = rooms->empty() ? 1 : rooms->rbegin()->first + 1;
            room = &(*rooms)[id];
            room->terms = {{.id = id}, HARBOUR, {}};
            room->members = {member_of(player)};
            room->members[0].state = Member::LEADER;
        }
        if (!room) return;
        // The client's terms bring an id of their own, which must not replace the room's.
        const std::int32_t id = room->terms.terms.id;
        room->terms = {wish.terms, HARBOUR, wish.title};
        room->terms.terms.id = id;
        show(world, *room);
    });
    scene.on<RoomEntryRequest>([rooms](World& world, Actor& player, const RoomEntryRequest& wish) {
        // Id 0 takes the room with the lowest id; if join finds that one full, no other is tried.
        for (auto& [id, room] : *rooms)
            if (wish.id == id || wish.id == 0) return join(world, *rooms, room, player);
    });
    scene.on<RoomExit>([rooms](World& world, Actor& player, const RoomExit&) {
        part(world, *rooms, player.obj_id);
    });
    scene.on<RoomDissolution>([rooms](World& world, Actor& player, const RoomDissolution&) {
        if (Room* room = room_led_by(*rooms, player)) close(world, *rooms, *room);
    });
    scene.on<RoomExpulsion>([rooms](World& world, Actor& player, const RoomExpulsion& wish) {
        const Room* room = room_led_by(*rooms, player);
        // The expelled must be in this very room, and not the leader himself, whose parting would
        // close it.
        if (room && room == room_of(*rooms, wish.number) && wish.number != player.obj_id)
            part(world, *rooms, wish.number);
    });
    scene.on<SeekerListRequest>([rooms](World& world, Actor& player, const SeekerListRequest&) {
        SeekerList list;
        for (const char* name : {"Brannoc", "Ysolde"})
            if (const Actor* actor = world.find(std::string_view(name));
                actor && !room_of(*rooms, actor->obj_id))
                list.seekers.push_back({name, actor->info.class_id, actor->info.level});
        list.total = static_cast<std::int32_t>(list.seekers.size());
        player.say(list);
    });
    scene.on<SeekerInvitation>([rooms](World& world, Actor& player, const SeekerInvitation& wish) {
        Actor* other = world.find(std::string_view(wish.name));
        const Room* room = room_led_by(*rooms, player);
        if (!room || !other || other->person.npc_id) return;
        if (other->line) {
            other->extra<Asked>().room = room->terms.terms.id;
            return other->say(RoomInvitation{player.info.name});
        }
        // The guest is kept by id and everything is looked up again, since guest, host or room may
        // be gone after two seconds; join then checks the space once more.
        world.after(THINKING_MS, player, [rooms, obj = other->obj_id](World& now, Actor& host) {
            const Actor* guest = now.find(obj);
            Room* there = room_led_by(*rooms, host);
            if (guest && there) join(now, *rooms, *there, *guest);
        });
    });
    scene.on<RoomAnswer>([rooms](World& world, Actor& player, const RoomAnswer& answer) {
        // An answer of either kind uses up the invitation. Without one the search is for 0, which
        // finds nothing because ids start at 1.
        const auto room = rooms->find(std::exchange(player.extra<Asked>().room, 0));
        if (answer.yes && room != rooms->end()) join(world, *rooms, room->second, player);
    });
    scene.on<InviteToParty>([rooms](World& world, Actor& player, const InviteToParty&) {
        world.after(THINKING_MS, player, [rooms](World& now, Actor& leader) {
            if (Room* room = room_led_by(*rooms, leader)) show(now, *room);
        });
    });
    scene.on_exit([rooms](World& world, Actor& player) { part(world, *rooms, player.obj_id); });
}

}  // namespace kv::realm
