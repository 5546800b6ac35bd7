#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <set>

#include "engine/base/numbers.h"
#include "net/quest_messages.h"
#include "pages/page_messages.h"
#include "realm/bag.h"
#include "realm/features.h"
#include "realm/spoils.h"
#include "realm/world.h"
#include "sampleworld/tables.h"

namespace kv::realm {
namespace {

struct Things {
    std::int32_t item = 0;
    int count = 0;
};
// What is said at a step: to whom, and what comes of it. Step 0: the quest has not begun.
struct Talk {
    int quest, step, npc;
    const char *says, *answer;
    Things takes = {}, gives = {};
    int next;       // step; 0: that was the end
    int level = 1;  // of the player, from which on it is said
};
constexpr int OIL = 1, BELL = 2, LANTERNS = 4;
constexpr int RADOMIR = 30000, MIRTA = 30003, UNDINA = 30007, KORNEI = 30008;
constexpr Things FLASKS{7101, 5}, TESTIMONIES{7102, 10}, HANDFULS{7103, 7};
const std::vector<Talk> TALKS{
    {.quest = OIL,
     .step = 0,
     .npc = RADOMIR,
     .says = "I shall fetch you oil",
     .answer = "Five flasks. Tell Undina that I sent you, and that I am awake.<br><br>I would go "
               "myself, but the lamp doesn't like to be alone.",
     .next = 1},
    {.quest = OIL,
     .step = 1,
     .npc = UNDINA,
     .says = "Radomir needs oil for the lighthouse",
     .answer = "Is he still awake? Here, five flasks. Hold them upright: they know when one "
               "doesn't.",
     .gives = FLASKS,
     .next = 2},
    {.quest = OIL,
     .step = 2,
     .npc = RADOMIR,
     .says = "Here is your oil",
     .answer = "Two hundred steps. I have always said one hundred, or nobody would come.<br><br>"
               "Tonight the ships would thank you. They can't, so I do.",
     .takes = FLASKS,
     .next = 0},
    {.quest = BELL,
     .step = 0,
     .npc = MIRTA,
     .says = "I could question the crabs",
     .answer = "Ten statements, signed. They live along the shore, to the east. If one offers you "
               "a bribe, write that down, too.",
     .next = 1,
     .level = 5},
    {.quest = BELL,
     .step = 2,
     .npc = MIRTA,
     .says = "Ten crabs have talked",
     .answer = "It was in the water all the time. They say so, every one of them, and in the same "
               "words.<br><br>The bell has its tongue back, and I have my suspicions.",
     .takes = TESTIMONIES,
     .next = 0},
    {.quest = LANTERNS,
     .step = 0,
     .npc = KORNEI,
     .says = "I shall wait for the dark with you",
     .answer = "It comes down Crook Street, behind the houses in the north-west. Catch it. Seven "
               "handfuls should do.",
     .next = 2,
     .level = 20},
    {.quest = LANTERNS,
     .step = 3,
     .npc = KORNEI,
     .says = "Seven handfuls of dark",
     .answer = "So that is what it looks like. Smaller than I thought.<br><br>I light them again, "
               "and you need not tell anybody that I was afraid.",
     .takes = HANDFULS,
     .next = 0},
};

// What beasts leave to those who need it; with all of it begins the next step.
struct Hunt {
    int quest, step, beast;  // its kind, wherever it is from
    Things wanted;
};
constexpr int CRAB = 0, GHOST = 8;
constexpr Hunt HUNTS[]{{BELL, 1, CRAB, TESTIMONIES}, {LANTERNS, 2, GHOST, HANDFULS}};

struct Journal {
    bool begun = false;
    std::map<int, int> steps;  // by quest
    std::set<int> done;
};

void tell(Actor& player) {
    const Journal& journal = player.extra<Journal>();
    QuestList list;
    for (const auto& [quest, step] : journal.steps) list.quests.push_back({quest, step});
    for (const int quest : journal.done) {
        const auto place = static_cast<std::size_t>(quest) / 8;
        if (list.done.size() <= place) list.done.resize(place + 1);
        list.done[place] |= static_cast<std::uint8_t>(1 << quest % 8);
    }
    player.say(list);
}

int kind_of_beast(int npc_id) {  // below 0: it is none
    if (npc_id < sample::FIRST_BEAST || npc_id > sample::LAST_BEAST) return -1;
    return (npc_id - sample::FIRST_BEAST) % sample::BEAST_KINDS;
}

// With an arrow to whoever has to be talked to or hunted.
void show_way(World& world, const Actor& player, int quest, int step) {
    player.say(RadarControl{RadarControl::REMOVE_ALL, 0, Vec3i()});
    const auto is_now = [&](const auto& one) { return one.quest == quest && one.step == step; };
    const auto talk = std::ranges::find_if(TALKS, is_now);
    const auto* prey = std::ranges::find_if(HUNTS, is_now);
    const Actor* goal = world.find_npc([&](int npc) {
        return talk != TALKS.end() ? npc == talk->npc
                                   : prey != std::end(HUNTS) && kind_of_beast(npc) == prey->beast;
    });
    if (goal) player.say(RadarControl{RadarControl::ADD, 1, world.place(*goal)});
}

void go_to(World& world, Actor& player, int quest, int step) {
    player.extra<Journal>().steps[quest] = step;
    tell(player);
    player.say(QuestMarked{quest});
    show_way(world, player, quest, step);
}

bool can_say(Actor& player, const Talk& talk) {
    const Journal& journal = player.extra<Journal>();
    const auto known = journal.steps.find(talk.quest);
    if (player.info.level < talk.level || journal.done.contains(talk.quest)) return false;
    return talk.step == (known == journal.steps.end() ? 0 : known->second);
}

std::string topics(World&, Actor& player, const Actor& other) {
    std::string links;
    for (std::size_t i = 0; i < TALKS.size(); ++i)
        if (TALKS[i].npc == other.person.npc_id && can_say(player, TALKS[i]) &&
            owned(player, TALKS[i].takes.item) >= TALKS[i].takes.count)
            links += fmt::format("<br><a action=\"bypass -h quest {}\">{}</a>", i, TALKS[i].says);
    return links;
}

void say(World& world, Actor& player, const Talk& talk) {
    const Actor* other = world.find(player.target);
    if (!other || other->person.npc_id != talk.npc || !can_say(player, talk)) return;
    if (talk.takes.count && !take(player, talk.takes.item, talk.takes.count)) return;
    if (talk.gives.count) give(world, player, talk.gives.item, talk.gives.count);
    world.answer(player, talk.answer);
    if (talk.next) return go_to(world, player, talk.quest, talk.next);
    Journal& journal = player.extra<Journal>();
    journal.steps.erase(talk.quest);
    journal.done.insert(talk.quest);
    tell(player);
    player.say(RadarControl{RadarControl::REMOVE_ALL, 0, Vec3i()});
    const int level = player.info.level;
    give(world, player, MONEY, 1500 * level);
    gain(world, player, 200 * level * level, 200 * level);
}

void hunt(World& world, Actor& winner, const Actor& loser) {
    const int beast = kind_of_beast(loser.person.npc_id);
    if (!winner.line || beast < 0) return;
    const auto& steps = winner.extra<Journal>().steps;
    for (const auto& [quest, step, wanted_beast, wanted] : HUNTS) {
        const auto at = steps.find(quest);
        if (beast != wanted_beast || at == steps.end() || at->second != step) continue;
        const std::int64_t missing = wanted.count - owned(winner, wanted.item);
        give(world, winner, wanted.item, std::clamp<std::int64_t>(missing, 1, 2));
        if (missing <= 2) go_to(world, winner, quest, step + 1);
    }
}

}  // namespace

// Those who have been around for a while are in the middle of some.
void add_quests(Scene& scene) {
    constexpr int NEWCOMER = 10;
    scene.on_entry([](World& world, Actor& player) {
        Journal& journal = player.extra<Journal>();
        if (!std::exchange(journal.begun, true) && player.info.level > NEWCOMER) {
            journal.steps = {{OIL, 1}, {BELL, 1}, {LANTERNS, 2}};
            journal.done = {3, 5};
        } else if (!journal.steps.empty()) {
            const auto& [quest, step] = *journal.steps.begin();
            show_way(world, player, quest, step);
        }
        tell(player);
    });
    scene.on<QuestListRequest>(
        [](World&, Actor& player, const QuestListRequest&) { tell(player); });
    scene.on<QuestAbort>([](World&, Actor& player, const QuestAbort& wish) {
        player.extra<Journal>().steps.erase(wish.id);
        tell(player);
    });
    scene.on_talk(topics);
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& wish) {
        constexpr std::string_view QUEST = "quest ";
        if (!wish.command.starts_with(QUEST)) return;
        const auto chosen = strict_int(wish.command.substr(QUEST.size()));
        if (chosen && *chosen >= 0 && *chosen < std::ssize(TALKS))
            say(world, player, TALKS[static_cast<std::size_t>(*chosen)]);
    });
    scene.on_fall(hunt);
}

}  // namespace kv::realm
