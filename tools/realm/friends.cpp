/*
 * Keeps for each actor the names of friends and of those he won't hear, and the one question that
 * waits for his answer. People are kept by name and looked up in the world when needed, so entries
 * outlast their visits. An invitation puts the question to a player with a client, and his answer
 * makes the friendship on both sides; an actor without a client agrees by himself after a pause.
 * The hearing filter at the end uses the blocked names for each listener.
 */
#include <algorithm>
#include <string>
#include <vector>

#include "kit/server_message.h"
#include "net/friend_messages.h"
#include "realm/refusals.h"
#include "realm/residents.h"
#include "realm/world.h"
#include "social/question_messages.h"

namespace kv::realm {
namespace {

// She is recognised by this name, so it must match the one she has among the residents.
constexpr const char* SOCIABLE = "Ysolde";

struct Circle {
    std::vector<std::string> friends, blocked;
    bool hears_nobody = false, was_asked = false;  // by the one who asks everybody
    std::string asked_by;                          // who waits for an answer
};

// A name that isn't in the world now counts as away and gets object 0.
FriendList::Friend state_of(World& world, const std::string& name) {
    const Actor* who = world.find(std::string_view(name));
    return {name, who ? 1 : 0, who ? who->obj_id : 0};
}

FriendList friends_of(World& world, Actor& player) {
    FriendList list;
    for (const auto& name : player.extra<Circle>().friends)
        list.friends.push_back(state_of(world, name));
    return list;
}

// Works on one side only; for a friendship of two players it is called once for each. A known name
// isn't added twice, but the client still gets the update.
void make_friends(World& world, Actor& player, const std::string& name) {
    constexpr std::int32_t ADDED = 1;
    auto& friends = player.extra<Circle>().friends;
    if (std::ranges::find(friends, name) == friends.end()) friends.push_back(name);
    player.say(FriendUpdate{ADDED, state_of(world, name)});
}

// Friends hear who comes and who goes.
void greet_friends(World& world, Actor& player, bool comes) {
    // Goes by the list of the one who comes or goes, not by the lists of those who hear it.
    for (const auto& name : player.extra<Circle>().friends)
        if (Actor* other = world.find(std::string_view(name)); other && other->line)
            other->say(FriendStatus{comes, player.info.name});
}

// There is room for one question: a newer one replaces the name that waited before.
void ask(Actor& player, const std::string& from) {
    player.extra<Circle>().asked_by = from;
    player.say(FriendInvitation{from});
}

void tell(const Actor& player, std::int32_t id, const std::string& name = {}) {
    ServerMessage message{id};
    if (!name.empty()) message.arguments = {{.kind = ServerMessage::Argument::TEXT, .text = name}};
    player.say(message);
}

void block(World&, Actor& player, const BlockRequest& wish) {
    constexpr std::int32_t LIST = 613, ENTRY = 1983, END = 490, BLOCKED = 617, UNBLOCKED = 618;
    auto& blocked = player.extra<Circle>().blocked;
    if (wish.action == BlockRequest::LIST) {
        tell(player, LIST);
        // A list goes out as a heading, one message for each name and an end.
        for (const auto& name : blocked) tell(player, ENTRY, name);
        tell(player, END);
    } else if (wish.action == BlockRequest::BLOCK || wish.action == BlockRequest::UNBLOCK) {
        // Taking the name out first serves both wishes: unblocking is then done, and blocking
        // twice leaves a single entry.
        std::erase_if(blocked, [&](const auto& name) { return same_name(name, wish.name); });
        const bool is_new = wish.action == BlockRequest::BLOCK;
        if (is_new) blocked.push_back(wish.name);
        tell(player, is_new ? BLOCKED : UNBLOCKED, wish.name);
    } else {
        // Any action left over, other than BLOCK_ALL, opens his ears again.
        player.extra<Circle>().hears_nobody = wish.action == BlockRequest::BLOCK_ALL;
    }
}

}  // namespace

// One of the village asks whoever has turned to her for his friendship; others gladly give theirs.
void add_friends(Scene& scene) {
    constexpr int THINKING_MS = 2000, MAKING_UP_HER_MIND_MS = 15'000;
    scene.on_entry([](World& world, Actor& player) {
        player.say(friends_of(world, player));
        greet_friends(world, player, true);
    });
    scene.on_exit([](World& world, Actor& player) { greet_friends(world, player, false); });
    scene.on<ActionRequest>([](World& world, Actor& player, const ActionRequest& action) {
        const Actor* other = world.find(action.obj_id);
        if (!other || other->info.name != SOCIABLE) return;
        Circle& circle = player.extra<Circle>();
        // The exchange marks him even if he is turned away for having friends, so she doesn't come
        // back to him later.
        if (std::exchange(circle.was_asked, true) || !circle.friends.empty()) return;
        world.after(MAKING_UP_HER_MIND_MS, player, [](World&, Actor& one) {
            // A calm of 0 lets her ask. Otherwise the mark is taken back, and turning to her again
            // starts the wait anew.
            if (one.calm_ms == 0) return ask(one, SOCIABLE);
            one.extra<Circle>().was_asked = false;  // not in the middle of a fight
        });
    });
    scene.on<FriendAnswer>([](World& world, Actor& player, const FriendAnswer& answer) {
        // Emptied as it is read, so one question takes one answer and a second yes does nothing.
        const std::string from = std::exchange(player.extra<Circle>().asked_by, {});
        Actor* other = world.find(std::string_view(from));
        if (!answer.yes && other) refuse(*other, DECLINED);
        if (from.empty() || !answer.yes) return;
        make_friends(world, player, from);
        // The asker may have left in the meantime; then only the one who answered gets the friend.
        if (other && other->line) make_friends(world, *other, player.info.name);
    });
    scene.on<FriendInviteRequest>([](World& world, Actor& player, const FriendInviteRequest& wish) {
        Actor* other = world.find(std::string_view(wish.name));
        // Actors with an npc_id are no friends to be had: a name that lives here declines, another
        // is reported as not here.
        if (!other || other->person.npc_id)
            return refuse(player, lives_here(world, wish.name) ? DECLINED : IS_NOT_HERE, wish.name);
        if (other == &player) return;
        if (other->line) return ask(*other, player.info.name);
        // Carries a copy of the name, so it needs nothing from the other actor when the time is
        // up.
        world.after(THINKING_MS, player, [name = other->info.name](World& there, Actor& one) {
            make_friends(there, one, name);
        });
    });
    scene.on<FriendRemoval>([](World&, Actor& player, const FriendRemoval& wish) {
        // Leaves the other's list as it is.
        std::erase(player.extra<Circle>().friends, wish.name);
    });
    scene.on<FriendListRequest>([](World& world, Actor& player, const FriendListRequest&) {
        player.say(friends_of(world, player));
    });
    scene.on<BlockRequest>(block);
    // True lets the words through to this listener.
    scene.on_hearing([](Actor& listener, Actor& speaker, const Say2&) {
        const Circle& circle = listener.extra<Circle>();
        return !circle.hears_nobody && std::ranges::none_of(circle.blocked, [&](const auto& name) {
            return same_name(name, speaker.info.name);
        });
    });
}

}  // namespace kv::realm
