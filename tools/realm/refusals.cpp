/*
 * Lets a player switch the refusal of trades and party invitations, by typed command or by a link
 * on a settings page, and tells players why a wish of theirs fails. Chat lines and links both run
 * through obey, which changes the player's own Refusals and answers with a fresh page, whose links
 * lead back to obey.
 */
#include "realm/refusals.h"

#include <fmt/format.h>

#include "engine/base/text.h"
#include "kit/server_message.h"
#include "net/world_messages.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

struct Option {
    const char *name, *what;
    bool Refusals::*refused;
};
constexpr Option OPTIONS[]{{"blocktrade", "trades", &Refusals::trades},
                           {"blockparty", "party invitations", &Refusals::parties}};

std::string page(const Refusals& refusals) {
    std::string html = "<html><title>Settings</title><body>";
    for (const auto& [name, what, refused] : OPTIONS) {
        const bool now = refusals.*refused;
        // The link offers the opposite of what holds: while trades are refused it reads "Welcome
        // trades" and sends ".cfg blocktrade of".
        html += fmt::format("You {} {}.<br1><a action=\"bypass -h .cfg {} {}\">{} {}</a><br>",
                            now ? "refuse" : "welcome", what, name, now ? "of" : "on",
                            now ? "Welcome" : "Refuse", what);
    }
    return html + "</body></html>";
}

// ".cfg blocktrade on", or "of"; alone it only shows the page.
void obey(Actor& player, const std::string& command) {
    const auto words = text::split(command, " ", text::Empty::drop);
    if (words.empty() || words[0] != ".cfg") return;
    auto& refusals = player.extra<Refusals>();
    // Without a third word nothing changes; with it, "on" refuses and anything else welcomes. An
    // unknown option changes nothing, yet the page still follows.
    for (const Option& option : OPTIONS)
        if (words.size() > 2 && words[1] == option.name)
            refusals.*option.refused = words[2] == "on";
    player.say(NpcPage{0, page(refusals)});
}

}  // namespace

void refuse(const Actor& player, Reason why, const std::string& who) {
    ServerMessage message{why};
    if (!who.empty()) message.arguments = {{.kind = ServerMessage::Argument::PLAYER, .text = who}};
    player.say(message);
}

void add_refusals(Scene& scene) {
    scene.on<Say2>([](World&, Actor& player, const Say2& said) { obey(player, said.text); });
    scene.on<BypassRequest>(
        [](World&, Actor& player, const BypassRequest& wish) { obey(player, wish.command); });
}

}  // namespace kv::realm
