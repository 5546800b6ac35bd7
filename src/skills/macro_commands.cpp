/*
 * Turns a line written behind a slash into a message to the server or a call on Orders.
 * SlashCommands::carry_out trims the line, sends what stands behind a double slash straight to the
 * server, and cuts the rest into a Line. The word is then sought in the special words, in
 * COMMANDS, in ACTIONS and last in the game's own table, and the first hit decides. Casting goes
 * through cast_request, which reads force and stand from the first word, whether the skill was
 * found by name or through a shortcut. Complaints to the player go through tell.
 */
#include "skills/macro_commands.h"

#include <algorithm>
#include <span>

#include "core/config.h"
#include "core/game_data.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "faces/party.h"
#include "kit/module.h"
#include "net/friend_messages.h"
#include "net/net.h"
#include "net/party_messages.h"
#include "net/world_messages.h"
#include "skills/orders.h"
#include "skills/shortcuts.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {
namespace {

// Words stand here in small letters, as the lookup compares them exactly and carry_out has lowered
// the player's word before.
struct Numbered {
    std::string_view word;
    std::int32_t id;
};
// The server's own.
constexpr Numbered COMMANDS[]{
    {"loc", 0},
    {"unstuck", 52},
    {"time", 77},
    {"partyinfo", 81},
    {"attacklist", 88},
    {"underattacklist", 89},
    {"warlist", 90},
    {"clanpenalty", 100},
    {"olympiadstat", 109},
    {"instancezone", 114},
};
// Words for actions beside those of the game's table.
constexpr Numbered ACTIONS[]{
    {"sitstand", 0},
    {"walkrun", 1},
    {"attack", 2},
    {"attackforce", 2},
    {"trade", 3},
    {"targetnext", 4},
    {"nexttarget", 4},
    {"pickup", 5},
    {"assist", 6},
    {"leave", 8},
    {"vendor", 10},
    {"partymatching", 11},
    {"buy", 28},
    {"dwarvenmanufacture", 37},
    {"mount", 38},
    {"dismount", 38},
    {"mountdismount", 38},
    {"evaluate", 40},
    {"generalmanufacture", 51},
};

// The result points into the table that was handed in, so that table must outlive it. Both tables
// here are constants of the whole program.
const Numbered* numbered(std::span<const Numbered> words, std::string_view word) {
    const auto found = std::ranges::find(words, word, &Numbered::word);
    return found == words.end() ? nullptr : &*found;
}

}  // namespace

// Only the first word decides, so a skill whose name ends in "force" changes nothing.
// "/UseSkillForce Bolt" gives the word "/useskillforce": force is true, stand is false. A line
// without a space is taken whole as the word.
SkillRequest cast_request(std::int32_t skill, const std::string& line) {
    const std::string said = text::lower(text::trim(line)), word = said.substr(0, said.find(' '));
    return {skill, word.ends_with("force"), word.ends_with("stand")};
}

// Goes through the whole table and keeps the lowest id, so where several actions share a word the
// answer does not hang on the table's order. An empty word finds nothing; else it would match
// actions that have no word. The table's side is lowered here, the caller's word is not.
std::int32_t action_of_word(const Node& from, const std::string& word) {
    constexpr std::int32_t NONE = -1;
    std::int32_t lowest = NONE;
    for (const auto& [key, action] : from.service<GameData>().table("actions").map()) {
        const auto id = saturated<std::int32_t>(leading_int(key));
        if (!word.empty() && text::lower(action["cmd"].text()) == word &&
            (lowest == NONE || id < lowest))
            lowest = id;
    }
    return lowest;
}

// Without a skills module the list is empty, so callers need no check of their own.
std::vector<SkillEntry> active_skills(const Node& from) {
    const auto* known = module<SkillsFace>(from);
    return known ? known->active_skills() : std::vector<SkillEntry>();
}

// --- lines ---

void SlashCommands::send(const auto& message) const { service<Net>().send(message); }

// A plain function pointer cannot carry captures, so each entry is handed the SlashCommands it
// works on. Being nested, the type lets the entries reach private methods.
struct SlashCommands::Special {
    std::string_view word;
    void (*carry_out)(SlashCommands& self, const Line& line);
};

const SlashCommands::Special* SlashCommands::special(std::string_view word) {
    // Numbers of actions, as Orders::act takes them. The first two are the same as those of
    // "sitstand" and "walkrun" in ACTIONS.
    enum Action : std::int32_t {
        SIT_OR_STAND,
        WALK_OR_RUN,
        INVITE = 7,
        EXPEL = 9,
        MAKE_LEADER = 50
    };
    using Self = SlashCommands&;
    using Line = const Line&;
    // These words come before COMMANDS, ACTIONS and the game's table, so an entry here hides the
    // same word there. They need more than a fixed number: the rest of the line, or the player's
    // state.
    static constexpr Special ALL[]{
        {"target", [](Self self, Line line) { self.orders_.choose(line.rest); }},
        {"attackstand", [](Self self, Line) { self.attack_standing(); }},
        {"sit",
         [](Self self, Line) {
             // One action serves both ways, so the state is looked at first; "/sit" from a sitting
             // player must not make him stand up. The three words below keep to the same rule.
             if (!self.me().sitting) self.orders_.act(SIT_OR_STAND);
         }},
        {"stand",
         [](Self self, Line) {
             if (self.me().sitting) self.orders_.act(SIT_OR_STAND);
         }},
        {"walk",
         [](Self self, Line) {
             if (self.me().running) self.orders_.act(WALK_OR_RUN);
         }},
        {"run",
         [](Self self, Line) {
             if (!self.me().running) self.orders_.act(WALK_OR_RUN);
         }},
        {"invite",
         [](Self self, Line line) {
             auto* party = module<PartyFace>(self);
             // The message by name needs both a name and a party module. Lacking either, the
             // numbered action is ordered instead.
             line.rest.empty() || !party ? self.orders_.act(INVITE) : party->invite(line.rest);
         }},
        {"dismiss",
         [](Self self, Line line) {
             line.rest.empty() ? self.orders_.act(EXPEL) : self.send(ExpelFromParty{line.rest});
         }},
        {"changepartyleader",
         [](Self self, Line line) {
             line.rest.empty() ? self.orders_.act(MAKE_LEADER)
                               : self.send(ChangePartyLeader{line.rest});
         }},
        {"useskill", [](Self self, Line line) { self.use_skill(line); }},
        {"useskillforce", [](Self self, Line line) { self.use_skill(line); }},
        {"useskillstand", [](Self self, Line line) { self.use_skill(line); }},
        {"useshortcut", [](Self self, Line line) { self.use_shortcut(line); }},
        {"useshortcutforce", [](Self self, Line line) { self.use_shortcut(line); }},
        {"useshortcutstand", [](Self self, Line line) { self.use_shortcut(line); }},
        {"delay", [](Self, Line) {}},  // means something in a macro
        {"friendinvite",
         [](Self self, Line line) {
             if (!line.rest.empty()) self.send(FriendInviteRequest{line.rest});
         }},
        {"friendlist", [](Self self, Line) { self.send(FriendListRequest{}); }},
        {"block",
         [](Self self, Line line) {
             if (!line.rest.empty()) self.send(BlockRequest{BlockRequest::BLOCK, line.rest});
         }},
        {"unblock",
         [](Self self, Line line) {
             if (!line.rest.empty()) self.send(BlockRequest{BlockRequest::UNBLOCK, line.rest});
         }},
        {"blocklist", [](Self self, Line) { self.send(BlockRequest{BlockRequest::LIST}); }},
        {"allblock", [](Self self, Line) { self.send(BlockRequest{BlockRequest::BLOCK_ALL}); }},
        {"allunblock", [](Self self, Line) { self.send(BlockRequest{BlockRequest::UNBLOCK_ALL}); }},
    };
    // The table is static, so the pointer stays good after the return.
    const auto* found = std::ranges::find(ALL, word, &Special::word);
    return found == std::end(ALL) ? nullptr : found;
}

// False means that the line has no slash or its word is unknown to all the tables. True says only
// that the word was known: "/useskill" with a skill the player lacks also gives true, after
// telling him.
bool SlashCommands::carry_out(const std::string& written) {
    const std::string whole = text::trim(written);
    const Net& net = service<Net>();
    // Must come before the test for one slash, which such a line would pass as well.
    if (whole.starts_with("//")) {  // to the server, for its masters
        // "//gm" goes out as "admin_gm" with the meta extensions and as "admin?comando=gm" without
        // them. In the second form an empty order is not sent, yet the line counts as carried out.
        const std::string order = whole.substr(2);
        if (service<Config>().build.meta_extensions)
            net.send(BypassRequest{"admin_" + order});
        else if (const std::string text = text::trim(order); !text.empty())
            net.send(BypassRequest{"admin?comando=" + text});
        return true;
    }
    if (!whole.starts_with('/')) return false;
    // Without a space the end is the line's length, so the rest comes out empty instead of substr
    // throwing. "/Target Bob" has its end at 7, which gives the word "target" and the rest "Bob".
    // The rest keeps its capitals.
    const std::size_t end = std::min(whole.find(' '), whole.size());
    const Line line{whole, text::lower(whole.substr(1, end - 1)), text::trim(whole.substr(end))};
    if (const Special* known = special(line.word)) {
        known->carry_out(*this, line);
    } else if (const Numbered* command = numbered(COMMANDS, line.word)) {
        net.send(UserCommand{command->id});
    } else {
        const Numbered* other = numbered(ACTIONS, line.word);
        // ACTIONS goes first, and its ids are not negative, so the -1 for an unknown word can only
        // come from the game's table. A lone "/" gives an empty word and ends there too.
        const std::int32_t action = other ? other->id : action_of_word(*this, line.word);
        if (action < 0) return false;
        orders_.act(action);
    }
    return true;
}

const Actor& SlashCommands::me() const { return service<World>().entities.own; }
void SlashCommands::tell(const Phrase& text) const {
    // The log gets the phrase through a translation that changes nothing, while listeners get the
    // Phrase itself and can put it in the player's language.
    log::print("[macros] {}", text.say([](const std::string& russian) { return russian; }));
    orders_.told.emit(text);
}

// --- fights ---

void SlashCommands::attack_standing() {
    constexpr bool STANDING = true;
    // Without a target the player is told so, and no attack is begun.
    if (orders_.target() == 0) return tell("Нет цели");
    service<World>().entities.targeting.attack(STANDING);
}

// Only the beginning is tested, so the force and stand forms pass as well. Everything behind the
// first space is the name, spaces included, and capitals do not count. The line must come without
// leading spaces. The first skill with that name wins; no name or no match gives an empty result.
std::optional<SkillRequest> SlashCommands::skill_of(const std::string& line) const {
    const std::string said = text::lower(line);
    const std::size_t end = said.find(' ');
    if (!said.starts_with("/useskill") || end == std::string::npos) return {};
    const std::string wanted = text::trim(said.substr(end));
    auto& data = service<GameData>();
    for (const SkillEntry& skill : active_skills(*this))
        if (text::lower(data.skill(skill.id, skill.level).name) == wanted)
            return cast_request(skill.id, line);
    return {};
}

void SlashCommands::use_skill(const Line& line) {
    // The whole line goes in, not just the name, because its first word also says how to cast.
    if (const auto skill = skill_of(line.whole)) return send(*skill);
    tell(Phrase("Нет умения: %s", line.rest));
}

// --- shortcuts ---

void SlashCommands::use_shortcut(const Line& line) {
    // Empty parts are dropped, so extra spaces between the numbers do no harm. With fewer than two
    // numbers nothing happens and nothing is told.
    const auto numbers = text::split(line.rest, " ", text::Empty::drop);
    if (numbers.size() < 2) return;
    // Players count from 1, slots from 0. The subtraction is done in 64 bits, as the lowest 32-bit
    // number less one would overflow.
    const auto number = [&](int i) -> std::int64_t {
        return saturated<std::int32_t>(leading_int(numbers[i])) - std::int64_t{1};
    };
    // "/useshortcut 2 3" becomes 1 * CELLS + 2.
    use_slot(number(0) * Shortcuts::CELLS + number(1), line.whole);
}

void SlashCommands::use_slot(std::int64_t slot, const std::string& line) {
    constexpr int CELLS = Shortcuts::CELLS;
    // A slot too large for an int is held at the int's limit; a plain cast could wrap it round to
    // some other slot.
    const Shortcut* shortcut = shortcuts_.at(saturated<int>(slot));
    // Turns the slot back into the player's numbers: CELLS + 2 is told as "2-3".
    if (!shortcut) return tell(Phrase("Ярлык %d-%d пуст", slot / CELLS + 1, slot % CELLS + 1));
    // Types without a case here do nothing.
    switch (shortcut->type) {
        case Shortcut::ITEM:
        case Shortcut::ACTION:
            return orders_.use(*shortcut);
        case Shortcut::SKILL:
            return send(cast_request(shortcut->id, line));
        case Shortcut::MACRO:  // they would call each other for ever
            // The shortcut's macro is not started in either case. The message is left out when
            // that macro is the very one being carried out.
            if (!shortcuts_.macros.runs(shortcut->id)) tell("Макрос из макроса не запускается");
    }
}

}  // namespace kv
