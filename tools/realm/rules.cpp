/*
 * Holds the ground rules that a scene gets from add_rules: selecting, talking, fighting, gestures,
 * speech, moving and returning after a fall. Clicks go through act and attacks through attack,
 * which set a foe, start a conversation or refuse. player.target holds what is selected and
 * player.foe whom he fights; a wish to move drops the foe, and cancelling drops the target and
 * ends the fight.
 */
#include <fmt/format.h>

#include <algorithm>

#include "kit/ui_features.h"
#include "realm/refusals.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

void select(World& world, Actor& player, std::int32_t obj_id) {
    player.target = obj_id;
    player.say(TargetSelected{obj_id});
    Actor* target = world.find(obj_id);
    if (!target) return;
    if (target->person.attackable)
        player.say(health(*target));
    else
        world.wait_for(*target, player);
}

void speak_with(World& world, Actor& player, Actor& other) {
    world.face(other, world.place(player));
    world.wait_for(other, player);
    world.talk_to(player, other);
}

void describe(const Actor& player, const Actor& beast) {
    const UserInfo& who = beast.info;
    player.say(NpcPage{
        beast.obj_id,
        fmt::format("<html><body>Level {}, and {} of {} health.<br><br>It hits for {}, less what "
                    "your armour keeps off, and for twice that on a good day.</body></html>",
                    who.level, who.hp, who.max_hp, who.patk)});
}

// The order of the branches matters. The first click on somebody only selects him, and the next
// one acts. Shift is looked at before attackable, so a shift-click on a selected beast describes
// it instead of starting a fight.
void act(World& world, Actor& player, const ActionRequest& action) {
    const Actor* other = world.find(action.obj_id);
    if (!other) {
        player.say(ActionRefused{});
    } else if (player.target != other->obj_id) {
        select(world, player, other->obj_id);
    } else if (action.shift && other->person.npc_id && other->person.page.empty()) {
        describe(player, *other);
    } else if (other->person.attackable) {
        player.foe = other->obj_id;
    } else if (!other->person.page.empty()) {
        world.come_to(player, *other, speak_with);
    } else {
        player.say(ActionRefused{});
    }
}

// Nobody lays hands on those who only live here: they ask what he wants, if they talk at all.
void attack(World& world, Actor& player, const AttackRequest& attack) {
    // With the target set here, act below gets past its selecting branch and goes straight on to
    // the conversation.
    if (player.target != attack.obj_id) select(world, player, attack.obj_id);
    const Actor* other = world.find(attack.obj_id);
    if (!other || world.can_harm(player, *other))
        player.foe = attack.obj_id;
    else if (other->person.page.empty())
        refuse(player, WRONG_TARGET);
    else
        act(world, player, attack);
}

void use(World& world, Actor& player, const ActionUse& use) {
    constexpr int SIT_OR_STAND = 0, WALK_OR_RUN = 1;
    // What he shows, and the number under which others see it.
    constexpr std::pair<int, int> EMOTES[]{{12, 2},  {13, 3},  {14, 4},  {25, 5},
                                           {24, 6},  {26, 7},  {29, 8},  {30, 9},
                                           {31, 10}, {33, 11}, {34, 12}, {35, 13}};
    if (player.info.hp <= 0) return;
    if (use.action == SIT_OR_STAND) {
        if (player.person.mount) return refuse(player, IN_THE_SADDLE);
        if (player.sits) return world.stand_up(player);
        player.sits = true;
        world.tell_all(WaitTypeChange{player.obj_id, WaitTypeChange::SIT, {}});
    }
    if (use.action == WALK_OR_RUN) {
        // The present place and time become the new start of his movement before the pace flips,
        // so that the stretch behind him isn't reckoned at the new speed.
        player.from = world.place(player);
        player.started_ms = world.now_ms();
        player.info.running = !player.info.running;
        world.tell_all(MoveTypeChange{player.obj_id, player.info.running != 0});
        world.show(player);  // he himself reads it there
    }
    // Action 12 is told as emote 2 and action 25 as 5; numbers outside the table show nothing.
    for (const auto& [action, emote] : EMOTES)
        if (use.action == action) world.tell_all(SocialAction{player.obj_id, emote});
}

// What is said to a clan or an alliance stays there.
bool is_meant(Actor& listener, Actor& speaker, const Say2& said) {
    constexpr std::int32_t CLAN = 4, ALLIANCE = 9;
    const UserInfo &one = speaker.info, &other = listener.info;
    // 0 means no clan, so without the first test all the clanless would hear each other's clan
    // talk.
    if (said.type == CLAN) return one.clan_id != 0 && one.clan_id == other.clan_id;
    return said.type != ALLIANCE || (one.ally_id != 0 && one.ally_id == other.ally_id);
}

// "FEATURES:mail=1;auction=0": what a client isn't told of, it may believe to be there.
std::string features_of(const Scene& scene) {
    std::string line = "FEATURES:";
    // count turns an offer into 1 and a missing one into 0, so that the line names each feature
    // either way.
    for (const UiFeatures::Feature& feature : UiFeatures::all())
        line += fmt::format("{}={};", feature.key, std::ranges::count(scene.offers, feature.key));
    return line;
}

}  // namespace

void add_rules(Scene& scene) {
    // The line is built once, when add_rules runs, so what a scene offers must be in place before
    // that.
    scene.on<BypassRequest>([line = features_of(scene)](World&, Actor& player, const auto& wish) {
        constexpr std::int32_t ALOUD = 0;
        if (wish.command == "interface?features") player.say(CreatureSay{0, ALOUD, "UI", line});
    });
    scene.on<ActionRequest>(act);
    scene.on<ActionUse>(use);
    scene.on_hearing(is_meant);
    scene.on<Say2>([](World& world, Actor& player, const Say2& said) {
        if (!said.text.starts_with('.')) world.speak(player, said);  // else a command
    });
    scene.on<AttackRequest>(attack);
    scene.on<MoveRequest>([](World& world, Actor& player, const MoveRequest& request) {
        // Any wish to move drops the foe, even where the next line forbids the step.
        player.foe = 0;
        if (player.info.hp <= 0 || player.info.private_store) return;
        request.by_click ? world.walk(player, request.target)
                         : world.walk_straight(player, request.target);
    });
    scene.on<TargetCancelRequest>([](World& world, Actor& player, const TargetCancelRequest&) {
        player.target = 0;
        world.end_fight(player);
        player.say(TargetCleared{player.obj_id});
    });
    scene.on<RestartPointRequest>([](World& world, Actor& player, const RestartPointRequest&) {
        // Only the fallen are restored; from the living the request is ignored.
        if (player.info.hp <= 0) world.restore(player);
    });
    // The client has forgotten everybody.
    scene.on<Appearing>(
        [](World& world, Actor& player, const Appearing&) { world.show_all(player); });
}

}  // namespace kv::realm
