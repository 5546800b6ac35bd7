/*
 * Gives a player company in chat: a round of fixed lines, one a minute, and a late reply to
 * whispers meant for residents. go_on starts at entry and sets itself up again after each line;
 * answer handles what the player says.
 */
#include <array>

#include "realm/refusals.h"
#include "realm/residents.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

enum Channel : std::int32_t { ALOUD = 0, SHOUT = 1, WHISPER = 2, TRADE = 8, HERO = 17, NEWS = 18 };

struct Word {
    std::int32_t channel;
    const char *who, *text;
};
constexpr std::array TALK{
    Word{NEWS, "", "The tide turns in an hour. Tikhon's ferry leaves whenever somebody asks him."},
    Word{TRADE, "Runa", "Buying potions, on the square. Paying in silver, not in promises."},
    Word{SHOUT, "Corwin", "Has anybody seen a grey mare? She answers to nothing."},
    Word{TRADE, "Oda", "Selling arrows, beside Runa. The deer have stopped laughing."},
    Word{WHISPER, "Ysolde", "New here? The innkeeper has soup for whoever asks."},
    Word{HERO, "Elric", "The north gate holds. Sleep well, Korvane."},
    Word{SHOUT, "Tamsin", "Found: one grey mare. She bites."},
};

// It goes round, and all hear the same at the same moment.
void go_on(World& world, Actor& player) {
    constexpr int PAUSE_MS = 60'000;
    // The line is chosen by the world's clock and not by a counter, which keeps players in step.
    // At 125000 ms next is 3 and the wait 55000 ms; then TALK[3] is said.
    const std::int64_t next = world.now_ms() / PAUSE_MS + 1;
    const auto left_ms = static_cast<int>(next * PAUSE_MS - world.now_ms());
    world.after(left_ms, player, [next](World& there, Actor& listener) {
        const Word& word = TALK[next % TALK.size()];
        const Actor* speaker = there.find(std::string_view(word.who));
        const std::int32_t somewhere = 1;
        // A line without a name gets 0, a speaker found in the world his own id, and one not found
        // 1.
        const std::int32_t obj = *word.who == 0 ? 0 : speaker ? speaker->obj_id : somewhere;
        listener.say(CreatureSay{obj, word.channel, word.who, word.text});
        go_on(there, listener);
    });
}

// Those who only live here answer a whisper, too.
void answer(World& world, Actor& player, const Say2& said) {
    constexpr int THINKING_MS = 2000;
    if (said.type != WHISPER || said.to.empty()) return;
    const Actor* other = world.find(std::string_view(said.to));
    if (other && other->line) return;
    if (!lives_here(world, said.to)) return refuse(player, IS_NOT_HERE, said.to);
    // The name is copied because the timer fires long after this call and its said are over.
    world.after(THINKING_MS, player, [name = said.to](World&, Actor& listener) {
        listener.say(CreatureSay{1, WHISPER, name, "Later, friend. My hands are full."});
    });
}

}  // namespace

void add_talk(Scene& scene) {
    scene.on_entry(go_on);
    scene.on<Say2>(answer);
}

}  // namespace kv::realm
