/*
 * Changes how a realm talks to its players, so that tests can run against the manners of other
 * servers. with_habit() looks a name up in HABITS and lets that row alter the scene. Most rows put
 * a Teller in place of each entering player's line: it gathers packets, lets a habit function edit
 * the batch and passes the result to the line it replaced. The refusals instead hook into the
 * scene's answers to wishes.
 */
#include "support/habits.h"

#include <algorithm>
#include <memory>
#include <stdexcept>

#include "activities/pet_messages.h"
#include "kit/bag_messages.h"
#include "net/crest_messages.h"
#include "net/effect_messages.h"
#include "net/friend_messages.h"
#include "net/ground_item_messages.h"
#include "net/party_messages.h"
#include "net/quest_messages.h"
#include "realm/bag.h"
#include "realm/world.h"
#include "skills/auto_messages.h"
#include "skills/shortcut_messages.h"
#include "skills/skill_messages.h"
#include "social/clan_messages.h"

namespace kv {
namespace {

using realm::Actor;
using realm::World;
using Said = std::vector<Packet>;

// True if the packet is one of the listed messages. With its types given it serves as a predicate
// for the algorithms below.
template <class... Messages>
bool is_any(const Packet& packet) {
    return (is<Messages>(packet.data) || ...);
}

// Stands before the line to a player. What the realm says to him between two of its ticks, mostly
// the answer to one wish, is told anew.
class Teller : public realm::Line {
public:
    using Habit = void (*)(Teller& teller, Said& said);

    // Has to be made while player.line is still the line to the client, because that is where
    // line_ gets it from.
    Teller(World& world, Actor& player, Habit habit)
        : Line({}, "", clock_, none_),
          world_(world),
          player_(player),
          line_(*player.line),
          habit_(habit) {}

    void send(const Packet& packet) override {
        // Only the first packet of a batch schedules the retelling; the others join it until then.
        if (said_.empty()) world_.after(0, player_, [this](World&, Actor&) { retell(); });
        said_.push_back(packet);
    }
    // Goes straight to the client's line, past the habit, which would otherwise delay the same
    // packet again and again.
    void tell_later(int ms, const Packet& packet) {
        world_.after(ms, player_, [this, packet](World&, Actor&) { line_.send(packet); });
    }

    const Actor& player() const { return player_; }

private:
    void retell() {
        // Emptied before anything is passed on, so that the next packet opens a new batch.
        Said said = std::exchange(said_, {});
        habit_(*this, said);
        for (const Packet& packet : said) line_.send(packet);
    }

    Clock clock_;
    realm::Fault none_;
    World& world_;
    Actor& player_;
    Line& line_;
    const Habit habit_;
    Said said_;
};

// The habit is a template argument, so each instance is a plain function that fits into the table
// of habits.
template <Teller::Habit HABIT>
void retell(realm::Scene& scene) {
    const auto begin = [](World& world, Actor& player) {
        // The player's line is a bare pointer, so this shared pointer stored with the player keeps
        // the teller alive.
        auto& teller = player.extra<std::shared_ptr<Teller>>();
        teller = std::make_shared<Teller>(world, player, HABIT);
        player.line = teller.get();
    };
    // Placed before the other entries, so that what they say to the player passes through the
    // teller too.
    scene.entries.insert(scene.entries.begin(), begin);
}

// How things are, and not what happens: a blow that is told twice has hit twice.
bool is_state(const Packet& packet) {
    return is_any<UserInfo, NpcInfo, PlayerInfo, SummonInfo, PetInfo, PetStatus, PetFed,
                  RelationChanged, StatusUpdate, MountChange, DeleteObject, SummonRemoved,
                  MoveToLocation, StopMove, MoveTypeChange, CombatStanceOn, CombatStanceOff, Die,
                  Revived, TargetSelected, TargetCleared>(packet) ||
           is_any<DoorSpawn, DoorInfo, DoorState, SpawnItem, ClientSetTime>(packet) ||
           is_any<ItemList, ItemUpdate, PetItems, PetItemUpdate, SkillList, SkillCooldowns,
                  AbnormalStatusUpdate, PartySpelled, ShortcutList, ShortcutRegistered,
                  AutoShotState, QuestList>(packet) ||
           is_any<PartyAll, PartyAdded, PartyUpdate, PartyPlaces, PartyLeft, PartyEnded, FriendList,
                  FriendUpdate, FriendStatus, ClanUpdate, ClanMemberList, ClanMemberUpdate,
                  ClanSkillList, ClanWarList, ClanName, ClanCrest>(packet);
}

// Messages that carry single values such as a status, as opposed to full descriptions.
bool is_figure(const Packet& packet) {
    return is_any<StatusUpdate, PartyUpdate, PetStatus, PetFed>(packet);
}

void say_twice(Teller&, Said& said) {
    Said all;
    // The copy follows its original directly, so the order stays: a state A and an event B become
    // A, A, B.
    for (const Packet& packet : said) all.insert(all.end(), is_state(packet) ? 2 : 1, packet);
    said = std::move(all);
}

void keep_targets(Teller&, Said& said) {
    // Only a batch with a teleport loses its cleared targets; elsewhere they are told as usual.
    if (std::ranges::any_of(said, is_any<TeleportNotice>))
        std::erase_if(said, is_any<TargetCleared>);
}

// None passes a description, which has them all: of the two the older one would be the last word.
template <class Order>
void arrange_figures(Said& said, Order order) {
    const auto describes = is_any<UserInfo, PetInfo, PartyAll>;
    for (auto begin = said.begin(); begin != said.end();) {
        const auto end = std::find_if(begin, said.end(), describes);
        // Sorts each stretch between two descriptions by itself. With figures first, move, status,
        // UserInfo, chat, status becomes status, move, UserInfo, status, chat. It must be stable,
        // so that of two figures the newer one stays the later.
        std::stable_partition(begin, end, order);
        begin = end == said.end() ? end : end + 1;
    }
}

void say_figures_first(Teller&, Said& said) { arrange_figures(said, is_figure); }

void say_figures_last(Teller&, Said& said) { arrange_figures(said, std::not_fn(is_figure)); }

void say_whole_bag(Teller& teller, Said& said) {
    // Read from the bag at the time of retelling, so every update in the batch becomes the same
    // full list. An item that is gone shows only by its absence.
    ItemList all;
    for (const auto& [obj, item] : teller.player().extra<realm::Bag>().items)
        all.items.push_back(item);
    std::ranges::replace_if(said, is_any<ItemUpdate>, write(all));
}

void say_values_one_by_one(Teller&, Said& said) {
    Said all;
    for (const Packet& packet : said) {
        if (!is_any<StatusUpdate>(packet)) {
            all.push_back(packet);
            continue;
        }
        const auto status = read<StatusUpdate>(packet.data);
        // Three values become three packets for the same object, in their old order; an update
        // without values disappears.
        for (const auto& value : status.values)
            all.push_back(write(StatusUpdate{status.obj_id, {value}}));
    }
    said = std::move(all);
}

void tell_of_things_late(Teller& teller, Said& said) {
    constexpr int MS = 250;
    // The predicate also schedules the packet. That works because erase_if asks once for each
    // element; the rest of the batch overtakes the items by 250 ms.
    std::erase_if(said, [&](const Packet& packet) {
        const bool late = is_any<ItemList, ItemUpdate, PetItems, PetItemUpdate>(packet);
        if (late) teller.tell_later(MS, packet);
        return late;
    });
}

// Only who walks hears no such thing: a refusal would mean his next step.
void refuse_at_last(realm::Scene& scene) {
    scene.answers.emplace_back([](World& world, Actor& player, ByteView wish) {
        if (is<MoveRequest>(wish) || is<PositionReport>(wish)) return;
        // Delayed to come after the wish has been handled, not before its answer.
        world.after(0, player, [](World&, Actor& same) { same.say(ActionRefused{}); });
    });
}

const struct {
    std::string_view name;
    void (*add)(realm::Scene& scene);
} HABITS[]{
    {"twice", retell<say_twice>},
    {"targets_stay", retell<keep_targets>},
    {"figures_first", retell<say_figures_first>},
    {"figures_last", retell<say_figures_last>},
    {"whole_bag", retell<say_whole_bag>},
    {"one_by_one", retell<say_values_one_by_one>},
    {"late_things", retell<tell_of_things_late>},
    {"refusals", refuse_at_last},
};

}  // namespace

std::vector<std::string_view> all_habits() {
    std::vector<std::string_view> names;
    for (const auto& habit : HABITS) names.push_back(habit.name);
    return names;
}

// Works on its own copy of the scene. An unknown name throws, so that a typing error can't quietly
// test the plain realm.
realm::Scene with_habit(std::string_view name, realm::Scene scene) {
    const auto* found = std::ranges::find(HABITS, name, [](const auto& row) { return row.name; });
    if (found == std::end(HABITS))
        throw std::invalid_argument("no server has the habit \"" + std::string(name) + "\"");
    found->add(scene);
    return scene;
}

}  // namespace kv
