/*
 * Runs the villagers' errands from two tables: TALKS holds what is said at a step, HUNTS which
 * beasts must fall at the steps between. Each player's Journal keeps the present step of every
 * errand he has begun, and each change to those steps is followed by tell, which sends the quest
 * list and shows anew those who have lines. Talk comes in as a link that topics wrote and say
 * checks again; kills come in through hunt. The arrow's target is kept in the player's Goal, which
 * keep_pointing looks after on a timer. add_quests ties all of it to the scene.
 */
#include <fmt/format.h>

#include <algorithm>
#include <glm/geometric.hpp>
#include <map>
#include <set>

#include "engine/base/numbers.h"
#include "net/quest_messages.h"
#include "pages/page_messages.h"
#include "realm/bag.h"
#include "realm/residents.h"
#include "realm/spoils.h"
#include "realm/world.h"
#include "sampleworld/tables.h"

namespace kv::realm {
namespace {

// An item and how many of it. The default, count 0, means nothing: say tests the count before it
// takes or gives, and for topics owning 0 is enough.
struct Things {
    std::int32_t item = 0;
    int count = 0;
};
// What is said at a step: to whom, and what comes of it. Step 0: the quest has not begun.
struct Talk {
    int quest, step, npc;
    const char *says, *answer;
    Things takes = {}, gives = {};
    int next;  // step; 0: that was the end
};
// A quest's number is its key in the sample table, its bit in the done bytes of QuestList and what
// the client sends to abort it, so it can't be changed here alone.
constexpr int OIL = 1, BELL = 2, FERRY = 3, LANTERNS = 4, RUNE = 5, LADLE = 7;
constexpr int RADOMIR = 30000, OLKH = 30002, MIRTA = 30003, GORDEY = 30004, TIKHON = 30006,
              UNDINA = 30007, KORNEI = 30008, MARLA = 30021;
constexpr Things FLASKS{7101, 5}, TESTIMONIES{7102, 10}, HANDFULS{7103, 7}, REGRETS{7125, 5},
    SPLINTERS{7126, 6}, AMBER{7127, 3};
// The place in this list is the number in a link, so "quest 3" is Marla's first line. The order
// also decides whom next_npc names first. A step without a line, such as 1 of LADLE, must stand in
// HUNTS, or the quest would stop there.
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

    {.quest = LADLE,
     .step = 0,
     .npc = MARLA,
     .says = "Is there work for a strong arm?",
     .answer = "The boglings have taken my best ladle. I don't want it back, not after where it "
               "has been. I want them to <font color=LEVEL>regret</font> it, five times.<br><br>"
               "One sits by the harbour gardens, the others over the bridge. Follow the smell.",
     .next = 1},
    {.quest = LADLE,
     .step = 2,
     .npc = MARLA,
     .says = "They regret it",
     .answer = "This one even rhymes. I shall pin them up in the kitchen, where the other ladles "
               "can see them.",
     .takes = REGRETS,
     .next = 0},

    {.quest = BELL,
     .step = 0,
     .npc = MIRTA,
     .says = "I could question the crabs",
     .answer = "Ten statements, signed. They live along the shore, to the east. If one offers you "
               "a bribe, write that down, too.",
     .next = 1},
    {.quest = BELL,
     .step = 2,
     .npc = MIRTA,
     .says = "Ten crabs have talked",
     .answer = "It was in the water all the time. They say so, every one of them, and in the same "
               "words.<br><br>The bell has its tongue back, and I have my suspicions.",
     .takes = TESTIMONIES,
     .next = 0},

    {.quest = FERRY,
     .step = 0,
     .npc = TIKHON,
     .says = "I could cheer the bay up",
     .answer = "Amber, three pieces. It remembers when all of it was at the bottom.<br><br>Ask "
               "Olkh, by the square. Say that it is for the bay: he owes it a boat.",
     .next = 1},
    {.quest = FERRY,
     .step = 1,
     .npc = OLKH,
     .says = "The bay would like some amber",
     .answer = "Three pieces, the ones with flies in them. It likes company.<br><br>Now we are "
               "even, tell it that. Tell it twice.",
     .gives = AMBER,
     .next = 2},
    {.quest = FERRY,
     .step = 2,
     .npc = TIKHON,
     .says = "Three pieces, with flies",
     .answer = "One for the wind, one for the water, and one for me to drop by accident.<br><br>"
               "Hear that? It hums. It hasn't hummed since the bell went quiet.",
     .takes = AMBER,
     .next = 0},

    {.quest = LANTERNS,
     .step = 0,
     .npc = KORNEI,
     .says = "I shall wait for the dark with you",
     .answer = "It comes down Crook Street, behind the houses in the north-west. Catch it. Seven "
               "handfuls should do.",
     .next = 2},
    {.quest = LANTERNS,
     .step = 3,
     .npc = KORNEI,
     .says = "Seven handfuls of dark",
     .answer = "So that is what it looks like. Smaller than I thought.<br><br>I light them again, "
               "and you need not tell anybody that I was afraid.",
     .takes = HANDFULS,
     .next = 0},

    {.quest = RUNE,
     .step = 0,
     .npc = GORDEY,
     .says = "I could count your runes for you",
     .answer =
         "Twenty-four. I have counted twenty-five, and on the Weeping Stones there stood one "
         "more, until the stone-eaters came.<br><br>North-east, behind the old stones. Bring me "
         "the six pieces of it. Don't read them on the way.",
     .next = 1},
    {.quest = RUNE,
     .step = 2,
     .npc = GORDEY,
     .says = "Six splinters, unread",
     .answer = "So. And so. And this one upside down...<br><br>It says \"please knock\". I shall "
               "think about what to knock at.",
     .takes = SPLINTERS,
     .next = 0},
};

// What beasts leave to those who need it; with all of it begins the next step.
struct Hunt {
    int quest, step, beast;  // its kind, wherever it is from
    Things wanted;
};
constexpr int CRAB = 0, BOGLING = 3, GHOST = 8, STONE_EATER = 11;
// A hunt ends by raising the step by one, so each needs a line at the step after it: LANTERNS
// hunts at 2 and is handed in at 3.
constexpr Hunt HUNTS[]{{LADLE, 1, BOGLING, REGRETS},
                       {BELL, 1, CRAB, TESTIMONIES},
                       {LANTERNS, 2, GHOST, HANDFULS},
                       {RUNE, 1, STONE_EATER, SPLINTERS}};

struct Journal {
    bool begun = false;
    // While this is false and no errand is under way, entering the world again shows no arrow.
    bool led = false;          // by the arrow, which first belongs to the tutorial
    std::map<int, int> steps;  // by quest
    std::set<int> done;
};

int kind_of_beast(int npc_id) {  // below 0: it is none
    if (npc_id < sample::FIRST_BEAST || npc_id > sample::LAST_BEAST) return -1;
    // The ids run through the kinds again and again: with K kinds, FIRST_BEAST + 3 and FIRST_BEAST
    // + K + 3 both answer 3, a BOGLING.
    return (npc_id - sample::FIRST_BEAST) % sample::BEAST_KINDS;
}

// --- who has something to say to whom ---

int lowest_level(int quest) {
    static const Value TABLE = sample::quests(sample::Tongue::english);
    return static_cast<int>(TABLE[std::to_string(quest)]["lvl_min"].as_int());
}

// They follow one another: whoever has done one is fit for the next, whatever his level.
bool is_fit_for(const Actor& player, int quest) {
    constexpr int ERRANDS[]{OIL, LADLE, BELL, FERRY, LANTERNS, RUNE};
    const int* own = std::ranges::find(ERRANDS, quest);
    // own[-1] is the errand before this one. OIL stands first and has none, so the comparison with
    // ERRANDS must come before the access; OIL opens by level alone.
    return player.info.level >= lowest_level(quest) ||
           (own != ERRANDS && player.extra<Journal>().done.contains(own[-1]));
}

bool can_say(const Actor& player, const Talk& talk) {
    const Journal& journal = player.extra<Journal>();
    const auto known = journal.steps.find(talk.quest);
    // This must come before the last test: a finished quest is no longer in steps, and would look
    // as if it had never begun and be offered again.
    if (journal.done.contains(talk.quest)) return false;
    if (known != journal.steps.end()) return talk.step == known->second;
    return talk.step == 0 && is_fit_for(player, talk.quest);
}

// Has work for him, or waits for what he was to bring.
bool expects(const Actor& npc, const Actor& player) {
    return std::ranges::any_of(TALKS, [&](const Talk& talk) {
        return talk.npc == npc.person.npc_id && can_say(player, talk);
    });
}

std::string mark(const Actor& player, const Actor& other) {
    return expects(other, player) ? "! " + title_of(other.person.npc_id) : "";
}

void tell(World& world, Actor& player) {
    const Journal& journal = player.extra<Journal>();
    QuestList list;
    for (const auto& [quest, step] : journal.steps) list.quests.push_back({quest, step});
    for (const int quest : journal.done) {
        // One bit for each quest, eight to a byte, lowest first: with FERRY (3) and RUNE (5) done,
        // byte 0 is 8 + 32 = 40.
        const auto place = static_cast<std::size_t>(quest) / 8;
        if (list.done.size() <= place) list.done.resize(place + 1);
        list.done[place] |= static_cast<std::uint8_t>(1 << quest % 8);
    }
    player.say(list);
    for (const Actor& other : world.actors())
        if (std::ranges::count(TALKS, other.person.npc_id, &Talk::npc) > 0)
            world.show(other, player);
}

// Whom the arrow points at.
struct Goal {
    std::int32_t obj = 0;  // 0: nobody
    Vec3i place{};
    bool reached = false;
};

float distance(Vec3i a, Vec3i b) { return glm::distance(Vec3(a), Vec3(b)); }

// A const player will do, as extra still hands out a Goal that can be written. With nobody to
// point at, the arrow goes and the goal is emptied. A new goal also clears reached, so the player
// has to arrive again.
void point_at(World& world, const Actor& player, const Actor* whom) {
    player.say(RadarControl{RadarControl::REMOVE_ALL, 0, Vec3i()});
    player.extra<Goal>() = whom ? Goal{whom->obj_id, world.place(*whom)} : Goal{};
    if (whom) player.say(RadarControl{RadarControl::ADD, 1, world.place(*whom)});
}
// The nearest of them. Beasts that lie dead come last: they return, but not at once.
const Actor* find(World& world, const Actor& player, const std::function<bool(int npc)>& wanted) {
    const auto way = [&](const Actor& to) {
        // Pairs compare their first part first, and false is less than true: a living beast at 900
        // is preferred to a dead one at 100.
        return std::pair(to.info.hp <= 0, distance(world.place(player), world.place(to)));
    };
    const Actor* best = nullptr;
    // Actors whose npc_id is 0 are passed over, so the 0 that next_npc may answer finds nobody.
    for (const Actor& one : world.actors())
        if (one.person.npc_id && wanted(one.person.npc_id) && (!best || way(one) < way(*best)))
            best = &one;
    return best;
}

// One beast is as good as another of its kind, if it is much nearer.
const Actor* better_prey(World& world, const Actor& player, const Actor& prey) {
    const int beast = kind_of_beast(prey.person.npc_id);
    if (beast < 0) return nullptr;
    const Actor* other =
        find(world, player, [beast](int npc) { return kind_of_beast(npc) == beast; });
    const auto way = [&](const Actor& to) {
        return distance(world.place(player), world.place(to));
    };
    // The prey itself matches too, so other isn't null while the prey is in the world. Another
    // must be nearer than half the way: with the prey at 1000, one at 400 wins (800 < 1000) and
    // one at 600 doesn't, which keeps the arrow from jumping between two.
    return other->info.hp > 0 && 2 * way(*other) < way(prey) ? other : nullptr;
}

// Some walk about, and the arrow goes with them; they stop when the player is near. It ends where
// the player arrives, and begins anew when he leaves again.
void keep_pointing(World& world, Actor& player) {
    constexpr int EVERY_MS = 2000;
    // Between NEAR and FAR lies a gap on purpose: one who came within 250 may stray to 300 and the
    // arrow stays as it is; beyond 400 it is set anew. BESIDE replaces NEAR as the drift allowed
    // to a target that was told to wait, so the arrow ends close to where he stands.
    constexpr float BESIDE = 30, NEAR = 250, FAR = 400, IN_SIGHT = 700;
    // References into the player's Goal, all three overwritten when point_at is called below. The
    // way is measured to where the arrow was put, not to where the target stands by now.
    auto& [obj, place, reached] = player.extra<Goal>();
    Actor* whom = world.find(obj);
    const float way = distance(world.place(player), place);
    const bool waits = whom && !whom->person.attackable && way < IN_SIGHT;
    if (waits) world.wait_for(*whom, player);
    reached |= way < NEAR;
    if (const Actor* prey = whom ? better_prey(world, player, *whom) : nullptr)
        point_at(world, player, prey);
    else if (whom && (distance(world.place(*whom), place) > (waits ? BESIDE : NEAR) ||
                      (reached && way > FAR)))
        point_at(world, player, whom);
    world.after(EVERY_MS, player, keep_pointing);
}

// With an arrow to whoever has to be talked to or hunted.
void show_way(World& world, const Actor& player, int quest, int step) {
    // Fits a Talk as well as a Hunt, as both have a quest and a step. If neither table has this
    // step, the search finds nobody and point_at takes the arrow away.
    const auto is_now = [&](const auto& one) { return one.quest == quest && one.step == step; };
    const auto talk = std::ranges::find_if(TALKS, is_now);
    const auto* prey = std::ranges::find_if(HUNTS, is_now);
    point_at(world, player, find(world, player, [&](int npc) {
                 return talk != TALKS.end()
                            ? npc == talk->npc
                            : prey != std::end(HUNTS) && kind_of_beast(npc) == prey->beast;
             }));
}

// Who has work for him; 0: nobody.
int next_npc(const Actor& player) {
    const auto next =
        std::ranges::find_if(TALKS, [&](const Talk& talk) { return can_say(player, talk); });
    return next == TALKS.end() ? 0 : next->npc;
}

// To what he has begun, else to the next who has work for him.
void show_next(World& world, const Actor& player) {
    const auto& steps = player.extra<Journal>().steps;
    // The map is ordered by number: with BELL (2) and LADLE (7) under way, the arrow leads on with
    // BELL.
    if (!steps.empty()) return show_way(world, player, steps.begin()->first, steps.begin()->second);
    const int next = next_npc(player);
    point_at(world, player, find(world, player, [next](int npc) { return npc == next; }));
}

void go_to(World& world, Actor& player, int quest, int step) {
    player.extra<Journal>().steps[quest] = step;
    tell(world, player);
    player.say(QuestMarked{quest});
    show_way(world, player, quest, step);
}

std::string topics(World&, Actor& player, const Actor& other) {
    std::string links;
    // A line that takes something is offered only to those who have enough of it: with four flasks
    // out of five, Radomir's last line stays hidden.
    for (std::size_t i = 0; i < TALKS.size(); ++i)
        if (TALKS[i].npc == other.person.npc_id && can_say(player, TALKS[i]) &&
            owned(player, TALKS[i].takes.item) >= TALKS[i].takes.count)
            links += fmt::format("<br><a action=\"bypass -h quest {}\">{}</a>", i, TALKS[i].says);
    return links;
}

void say(World& world, Actor& player, const Talk& talk) {
    const Actor* other = world.find(player.target);
    // The link comes from the client and may be old or sent twice, so the target must still be the
    // one who has this line, and its step the present one.
    if (!other || other->person.npc_id != talk.npc || !can_say(player, talk)) return;
    if (talk.takes.count && !take(player, talk.takes.item, talk.takes.count)) return;
    if (talk.gives.count) give(world, player, talk.gives.item, talk.gives.count);
    if (talk.next) {
        constexpr auto TAKEN = "<br><br>(A new errand. It stands under Quests.)";
        world.answer(player, talk.answer + std::string(talk.step == 0 ? TAKEN : ""));
        return go_to(world, player, talk.quest, talk.next);
    }
    Journal& journal = player.extra<Journal>();
    // The quest must have moved to done before tell and next_npc look, because having finished it
    // makes him fit for the errand after it, whatever his level.
    journal.steps.erase(talk.quest);
    journal.done.insert(talk.quest);
    const int level = lowest_level(talk.quest);
    give(world, player, MONEY, 1500 * level);
    // Both rewards go by the quest's lowest level, not the player's. For a quest from level 4 on,
    // that is 6000 of MONEY, then 12000 and 800 here.
    gain(world, player, 750 * level * level, 200 * level);  // enough for the next one
    tell(world, player);
    const int next = next_npc(player);
    const std::string hint = !journal.steps.empty() ? ""
                             : next                 ? where_to(next)
                                    : "<br><br>(Nobody else has work for you today.)";
    world.answer(player, talk.answer + hint);
    show_next(world, player);
}

// All that he has for a quest.
void give_back(Actor& player, int quest) {
    const auto part_with = [&player](std::int32_t item) {
        take(player, item, owned(player, item));
    };
    // Gifts and trophies together cover every item that a line in TALKS takes, so nothing stays
    // behind to shorten a second try.
    for (const Talk& talk : TALKS)
        if (talk.quest == quest && talk.gives.count) part_with(talk.gives.item);
    for (const Hunt& hunt : HUNTS)
        if (hunt.quest == quest) part_with(hunt.wanted.item);
}

void hunt(World& world, Actor& winner, const Actor& loser) {
    const int beast = kind_of_beast(loser.person.npc_id);
    if (beast < 0) return;
    const auto& steps = winner.extra<Journal>().steps;
    for (const auto& [quest, step, wanted_beast, wanted] : HUNTS) {
        const auto at = steps.find(quest);
        if (beast != wanted_beast || at == steps.end() || at->second != step) continue;
        // Two pieces a kill, or one if only one is missing: LADLE wants 5, so three beasts give 2,
        // 2 and 1. Who already has enough still gets one. As missing was counted before the gift,
        // 2 or less means that he now has them all.
        const std::int64_t missing = wanted.count - owned(winner, wanted.item);
        give(world, winner, wanted.item, std::clamp<std::int64_t>(missing, 1, 2));
        missing <= 2 ? go_to(world, winner, quest, step + 1)
                     : show_way(world, winner, quest, step);  // to another one
    }
}

}  // namespace

// Those who have been around for a while are in the middle of some.
void add_quests(Scene& scene) {
    scene.on_entry([](World& world, Actor& player) {
        Journal& journal = player.extra<Journal>();
        // The exchange stands first so that begun is set whatever his level. Otherwise a newcomer
        // who returns above NEWCOMER would have his own progress replaced by the one below.
        if (!std::exchange(journal.begun, true) && player.info.level > NEWCOMER) {
            journal.steps = {{OIL, 1}, {BELL, 1}, {LANTERNS, 2}};
            journal.done = {FERRY, RUNE};
        } else if (journal.led || !journal.steps.empty()) {
            show_next(world, player);
        }
        tell(world, player);
    });
    scene.on_entry(keep_pointing);
    scene.on<QuestListRequest>(
        [](World& world, Actor& player, const QuestListRequest&) { tell(world, player); });
    scene.on<QuestAbort>([](World& world, Actor& player, const QuestAbort& wish) {
        // Erased but not done: the quest can begin again at step 0, and show_next may point
        // straight back to its giver.
        player.extra<Journal>().steps.erase(wish.id);
        give_back(player, wish.id);
        tell(world, player);
        show_next(world, player);
    });
    scene.on_title(mark);
    // When the tutorial is over, work begins.
    scene.on<TutorialLink>([](World& world, Actor& player, const TutorialLink& wish) {
        if (wish.link != "end") return;
        player.extra<Journal>().led = true;
        world.after(0, player, show_next);
    });
    scene.on_talk(topics);
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& wish) {
        constexpr std::string_view QUEST = "quest ";
        if (wish.command == "tutorial") {
            // With an empty goal, keep_pointing leaves the arrow to the tutorial.
            player.extra<Goal>() = {};
            player.extra<Journal>().led = false;
        }
        if (!wish.command.starts_with(QUEST)) return;
        const auto chosen = strict_int(wish.command.substr(QUEST.size()));
        // The number comes from outside, so both bounds are checked before it becomes an index.
        if (chosen && *chosen >= 0 && *chosen < std::ssize(TALKS))
            say(world, player, TALKS[static_cast<std::size_t>(*chosen)]);
    });
    scene.on_fall([](World& world, Actor& winner, const Actor& loser) {
        if (!winner.line) return;
        hunt(world, winner, loser);
        world.after(0, winner, tell);  // he may have risen to a level that somebody waits for
    });
}

}  // namespace kv::realm
