/*
 * Plays a command channel with one guard party that exists just as a list of names. A player's
 * party invitation starts a timer, the timer sends him the guards' invitation, and his yes lets
 * him in; the user commands then show the channel or let him leave. How far he has come is kept
 * per player in Channel.
 */
#include "net/party_messages.h"
#include "net/world_messages.h"
#include "realm/party.h"
#include "realm/world.h"
#include "social/match_messages.h"
#include "social/question_messages.h"

namespace kv::realm {
namespace {

// Those who keep the north gate, with whom every party may fight side by side.
constexpr const char* LEADER = "Elric";
// Also the number by which a request for members means the guards.
constexpr std::int32_t LEADER_OBJ = 1;
const std::vector<ChannelMembers::Member> GUARDS{
    {LEADER, LEADER_OBJ, 5}, {"Oswin", 2, 16}, {"Maud", 3, 24}, {"Piers", 4, 9}};

struct Channel {
    // asked covers the wait for the timer too, and holds back further invitations.
    bool asked = false, joined = false;
};

void show(Actor& player) {
    if (!player.extra<Channel>().joined) return;
    // A party of three makes seven in all with the four guards.
    const auto own = static_cast<std::int32_t>(party_of(player).size());
    const auto guards = static_cast<std::int32_t>(GUARDS.size());
    player.say(ChannelInfo{LEADER,
                           own + guards,
                           {{LEADER, LEADER_OBJ, guards}, {player.info.name, player.obj_id, own}}});
}

void show_members(World& world, Actor& player, const ChannelMembersRequest& wish) {
    // Any other number gets the player's own party, without those the world cannot find.
    if (wish.number == LEADER_OBJ) return player.say(ChannelMembers{GUARDS});
    ChannelMembers list;
    for (const std::int32_t obj : party_of(player))
        if (const Actor* member = world.find(obj))
            list.members.push_back({member->info.name, obj, member->info.class_id});
    player.say(list);
}

}  // namespace

// Whoever has a party is soon asked to join the others.
void add_channel(Scene& scene) {
    constexpr int SOON_MS = 15'000;
    scene.on<InviteToParty>([](World& world, Actor& player, const InviteToParty&) {
        // Set before the timer starts, so several invitations within the 15 seconds lead to one
        // question.
        if (std::exchange(player.extra<Channel>().asked, true)) return;
        world.after(SOON_MS, player, [](World&, Actor& leader) {
            const bool has_party = !party_of(leader).empty();
            // Without a party by then, the flag is cleared and a later invitation tries again.
            leader.extra<Channel>().asked = has_party;
            if (has_party) leader.say(ChannelInvitation{LEADER});
        });
    });
    scene.on<ChannelAnswer>([](World&, Actor& player, const ChannelAnswer& answer) {
        if (!answer.yes || party_of(player).empty()) return;
        player.extra<Channel>().joined = true;
        player.say(ChannelEntered{});
        show(player);
    });
    scene.on<UserCommand>([](World&, Actor& player, const UserCommand& wish) {
        if (wish.command == UserCommand::SHOW_CHANNEL) return show(player);
        if (wish.command == UserCommand::DISSOLVE_CHANNEL)
            return player.say(CreatureSay{LEADER_OBJ, Say2::WHISPER, LEADER,
                                          "The channel is mine to close. You may leave it."});
        if (wish.command != UserCommand::LEAVE_CHANNEL) return;
        // Leaves joined false but asked true, so he is not invited again.
        player.extra<Channel>() = {.asked = true};
        player.say(ChannelLeft{});
    });
    scene.on<ChannelMembersRequest>(show_members);
}

}  // namespace kv::realm
