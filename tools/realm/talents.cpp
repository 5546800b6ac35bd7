/*
 * Lets a player spend ability points on talents, in two separate profiles. Each ability command
 * goes through answer, which changes Learned, copies the current profile into Skills, and then
 * sends the whole state back as text. Both profiles draw on the same total without sharing what
 * they spend, so the points left are worked out from the levels and not stored.
 */
#include <fmt/format.h>

#include <array>
#include <map>
#include <numeric>

#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "kit/server_message.h"
#include "realm/prowess.h"
#include "realm/skills.h"
#include "realm/world.h"
#include "sampleworld/tables.h"

namespace kv::realm {
namespace {

constexpr int BLOCKS = 3, FIRST_POINTS = 20;

struct Learned {
    int points = FIRST_POINTS;  // for each profile
    std::size_t profile = 0;
    std::array<std::map<std::int32_t, std::int32_t>, 2> levels;  // by skill

    // Looking up a skill not yet learned adds it to the map at level 0, which leaves the sum in
    // left unchanged.
    int& level_of(const std::string& skill) {
        return now()[static_cast<std::int32_t>(leading_int(skill))];
    }
    std::map<std::int32_t, std::int32_t>& now() { return levels[profile]; }
    // Each level costs one point: 20 points with levels 2 and 3 leave 15.
    int left() {
        return std::accumulate(now().begin(), now().end(), points,
                               [](int sum, const auto& level) { return sum - level.second; });
    }
};

const Value::Map& talents() {
    static const Value::Map TABLE = sample::talents(sample::Tongue::english);
    return TABLE.find("talents")->map();
}

void say(const Actor& player, std::string text) {
    constexpr std::int32_t TALENTS = 1983;
    player.say(
        ServerMessage{TALENTS, {{.kind = ServerMessage::Argument::TEXT, .text = std::move(text)}}});
}

void tell(Actor& player) {
    auto& learned = player.extra<Learned>();
    say(player, fmt::format("Ability Points: {}", learned.left()));
    for (int block = 1; block <= BLOCKS; ++block) {
        std::string line = fmt::format("Ability {},{},0:", "AB"[learned.profile], block);
        for (const auto& [skill, talent] : talents())
            if (talent["block"].as_int() == block)
                line += fmt::format("{},{},{},{}/{},true;", talent["id"].as_int(),
                                    talent["slot"].as_int(), skill, learned.level_of(skill),
                                    talent["max"].as_int());
        say(player, line);
    }
}

// "5@2,9@1": skills, and how far he wants to know them.
void teach(Actor& player, std::string_view wishes) {
    auto& learned = player.extra<Learned>();
    // Wishes are taken in order, and each level gained lowers what is left for the next.
    for (const std::string& wish : text::split(wishes, ",", text::Empty::drop)) {
        const std::string skill = wish.substr(0, wish.find('@'));
        const Value* talent = talents().find(skill);
        // min keeps substr within the text when there is no @.
        const auto level = leading_int(wish.substr(std::min(skill.size() + 1, wish.size())));
        if (!talent) continue;
        int& known = learned.level_of(skill);
        // Only the difference is paid: going from 1 to 4 needs 3 points left. A wish below the
        // known level changes nothing, because of max.
        if (level <= (*talent)["max"].as_int() && level - known <= learned.left())
            known = std::max(known, static_cast<int>(level));
    }
}

void gain_point(Actor& player) {
    int& points = player.extra<Learned>().points;
    // The total, spent or not, may reach 20 plus the level: 25 at level 5.
    if (points >= FIRST_POINTS + player.info.level)
        return say(player, "The next point comes with your next level.");
    ++points;
    say(player, "One more point. Spend it well.");
}

void answer(World& world, Actor& player, const BypassRequest& wish) {
    constexpr std::string_view START = "interface?ability_";
    if (!wish.command.starts_with(START)) return;
    const auto parts = text::split(wish.command.substr(START.size()), ":");
    // With no colon, value is the same part as what.
    const std::string &what = parts[0], &value = parts.back();
    auto& learned = player.extra<Learned>();
    if (what == "learn_batch") teach(player, value);
    if (what == "switchprofile") learned.profile = value == "1";
    if (what == "reset_ask") learned.now().clear();
    if (what == "gainpoint") gain_point(player);
    // Runs after whichever command came, so a reset or a switch of profile replaces the talents in
    // Skills too.
    player.extra<Skills>().talents = learned.now();
    measure(player);
    world.show(player);
    tell(player);
}

}  // namespace

// Only clients that know of talents ask for them.
void add_talents(Scene& scene) {
    scene.offer("ability");
    scene.on<BypassRequest>(answer);
}

}  // namespace kv::realm
