/*
 * Leads new players through six lessons, each a page with links, some with an arrow on the radar.
 * Pupil holds where a player stands. teach shows the current lesson; a reported deed or the link
 * "next" moves on through go_on, while a talk with the right person goes through let_talk, which
 * sends the arrow ahead and leaves the next page to the player's next step. After the last lesson
 * teach gives coins, once. Players above the newcomer level get a hint instead, and may start the
 * lessons by a command. The list of heroes is served here too.
 */
#include <fmt/format.h>

#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "realm/bag.h"
#include "realm/residents.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

// Ends when the player has done it, or has spoken to somebody.
struct Lesson {
    // deed and npc are alternatives: a lesson in the list sets one and leaves the other at 0.
    const char *title, *text;
    std::int32_t deed = 0;
    int npc = 0;
};
const std::vector<Lesson> LESSONS{
    {"Ashore",
     "So this is Korvane. Your ship has sailed already: it never was one for farewells.<br><br>"
     "Take a few steps. <font color=LEVEL>Tap the planks</font> where you want to stand, or push "
     "the round <font color=LEVEL>stick</font>.",
     Deed::MOVE},
    {"A Look Around",
     "Good, the pier holds. It doesn't hold everybody.<br><br><font color=LEVEL>Drag</font> across "
     "the world to look around. The sea is the large, wet part. You have seen it.",
     Deed::TURN},
    {"Into the Book",
     "The <font color=LEVEL>arrow</font> leads to Mirta, the harbour master, who decides what has "
     "arrived and what was washed up.<br><br>Tap her once to look at her, and once more to speak.",
     0, 30003},
    {"Soup",
     "You are in the book now, so you exist, and whoever exists gets hungry.<br><br>Marla keeps "
     "the inn in the middle of the village. She knows everybody, and what they owe her.",
     0, 30021},
    {"Things for the Road",
     "Olkh sells amber. Behind the amber he sells what one really needs.<br><br>Look at his "
     "shelves. Looking is free until you touch something.",
     0, 30002},
    {"A Moment's Rest",
     "That was a long way for somebody who came by ship.<br><br><font color=LEVEL>Sit down</font>: "
     "it stands among the actions, between what is polite and what is not.",
     Deed::SIT},
};
constexpr int GIFT = 500;
constexpr int KEEPER = 30000;  // has work for everybody

struct Pupil {
    // LESSONS.size(), here 6, means that no lesson is running: not begun, finished or skipped.
    // Check for it before using lesson as an index.
    std::size_t lesson = LESSONS.size();
    bool greeted = false, taught = false;
};

void show_page(const Actor& player, const char* title, const std::string& text) {
    player.say(
        TutorialPage{fmt::format("<html><title>{}</title><body>{}</body></html>", title, text)});
}

void point_at(World& world, const Actor& player, int npc_id) {  // 0: at nobody
    // The old arrow goes first, so that two never stand side by side; if nobody has the id, none
    // is left.
    player.say(RadarControl{RadarControl::REMOVE_ALL, 0, Vec3i()});
    if (const Actor* goal = world.find_npc([&](int npc) { return npc == npc_id; }))
        player.say(RadarControl{RadarControl::ADD, 1, world.place(*goal)});
}

void teach(World& world, Actor& player) {
    Pupil& pupil = player.extra<Pupil>();
    if (pupil.lesson == LESSONS.size()) {
        player.say(AwaitedDeeds{});
        // taught outlives a second round, since begin resets only the lesson. The first finish
        // pays 500 and points at the keeper; a later one brings neither.
        if (std::exchange(pupil.taught, true)) {
            point_at(world, player, 0);
            return show_page(player, "The Rest Is Yours",
                             "You can walk, look, speak and sit. You could before, but it is good "
                             "to be sure.<br><br><a action=\"link end\">Thank you</a>");
        }
        give(world, player, MONEY, GIFT);
        point_at(world, player, KEEPER);
        return show_page(
            player, "The Rest Is Yours",
            "You can walk, look, speak and sit. Some people here get by with two of "
            "these.<br><br>Take these coins. They were found on the pier, and so were you. Should "
            "you want more of them: the <font color=LEVEL>arrow</font> leads to Radomir, who keeps "
            "the light and has not slept for three nights.<br><br><a action=\"link "
            "end\">Thank you</a>");
    }
    const Lesson& lesson = LESSONS[pupil.lesson];
    player.say(AwaitedDeeds{lesson.deed});
    point_at(world, player, lesson.npc);
    show_page(player, lesson.title,
              std::string(lesson.text) +
                  "<br><br><a action=\"link next\">Skip this page</a>&nbsp;&nbsp;&nbsp;&nbsp;&nbsp;"
                  "&nbsp;<a action=\"link end\">Skip them all</a>");
}

void go_on(World& world, Actor& player) {
    std::size_t& lesson = player.extra<Pupil>().lesson;
    // Without this, a deed reported after the end would count lesson up to 7, past the value that
    // means finished, and teach would index beyond the list.
    if (lesson == LESSONS.size()) return;
    ++lesson;
    teach(world, player);
}

// The arrow leads on at once. The next page waits until he walks on, so that it lies upon nothing
// that he reads or buys.
std::string let_talk(World& world, Actor& player, const Actor& other) {
    const std::size_t lesson = player.extra<Pupil>().lesson;
    if (lesson == LESSONS.size() || LESSONS[lesson].npc != other.person.npc_id) return "";
    player.say(TutorialEnd{});
    // lesson is not raised here. The client is asked to report the next MOVE, and that DeedDone
    // takes go_on to the next page.
    player.say(AwaitedDeeds{Deed::MOVE});
    // From lesson 3 the arrow goes on to 30002. After lesson 4 comes one without a person, so next
    // is 0: the arrow vanishes and the closing line tells the player to walk on.
    const int next = lesson + 1 < LESSONS.size() ? LESSONS[lesson + 1].npc : KEEPER;
    point_at(world, player, next);
    return next ? where_to(next) : "<br><br>(Walk on when you are done: there is one thing more.)";
}

void begin(World& world, Actor& player) {
    player.extra<Pupil>().lesson = 0;
    teach(world, player);
}

// Newcomers are taught at once, and where they stopped if they come back; others get a hint, which
// waits until they ask.
void greet(World& world, Actor& player) {
    constexpr int PAUSE_MS = 4000;
    Pupil& pupil = player.extra<Pupil>();
    // greeted is set at the first entry, so the level is looked at just once. Whoever comes back
    // skips this part, and the lesson he left decides below whether a page is shown again.
    if (!std::exchange(pupil.greeted, true)) {
        if (player.info.level > NEWCOMER) return player.say(HintNotice{1});
        pupil.lesson = 0;
    }
    if (pupil.lesson < LESSONS.size()) world.after(PAUSE_MS, player, teach);
}

const std::vector<Hero> HEROES{
    {"Elric", 88, "Northern Verge", 0, "Lanterns", 0, 7},
    {"Sunniva", 92, "Northern Verge", 0, "Lanterns", 0, 4},
    {"Old Corwin", 90, "Keepers of the Light", 0, "", 0, 3},
    {"Thora", 94, "", 0, "", 0, 2},
    {"Isbrand", 98, "Widow's Luck", 0, "", 0, 1},
    {"Ysolde", 93, "", 0, "", 0, 1},
};

}  // namespace

// From the pier to the people of the village, step by step; and those who have gone much farther.
void add_newcomers(Scene& scene) {
    scene.on_entry(greet);
    // teach and let_talk have said which deed they wait for, so the report itself is not looked
    // at.
    scene.on<DeedDone>([](World& world, Actor& player, const DeedDone&) { go_on(world, player); });
    scene.on<TutorialLink>([](World& world, Actor& player, const TutorialLink& wish) {
        if (wish.link == "next") go_on(world, player);
        if (wish.link != "end") return;
        // The exchange tells whether lessons were still running. On the farewell page they are
        // not, so a thank-you leaves the arrow to the keeper standing, while skipping in the
        // middle takes it away.
        if (std::exchange(player.extra<Pupil>().lesson, LESSONS.size()) < LESSONS.size())
            player.say(RadarControl{RadarControl::REMOVE_ALL, 0, Vec3i()});
        player.say(AwaitedDeeds{});
        player.say(TutorialEnd{});
    });
    scene.on_talk(let_talk);
    scene.on<HintRequest>([](World&, Actor& player, const HintRequest&) {
        show_page(player, "A Word from the Harbour Master",
                  "News, ferries, soup and complaints stand under "
                  "<font color=LEVEL>Service</font>, the lowest button at the right.<br><br>Should "
                  "you have forgotten how to walk, "
                  "that is no shame here.<br><br><a action=\"bypass tutorial\">Show me "
                  "again</a><br><a action=\"link end\">I still can</a>");
    });
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& wish) {
        if (wish.command == "tutorial") {
            player.say(ShowBoard{});
            begin(world, player);
        }
        if (wish.command == "heroes") player.say(HeroList{HEROES});
    });
}

}  // namespace kv::realm
