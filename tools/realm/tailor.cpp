/*
 * Sells a brief look at other clothes. The page's bypass sends the list from offers, and the
 * preview request that follows goes to dress, which charges for it, starts the preview and sets a
 * timer to end it.
 */
#include "realm/bag.h"
#include "realm/residents.h"
#include "realm/world.h"
#include "trade/preview_messages.h"

namespace kv::realm {
namespace {

// offers sends this number, and dress refuses a request that names another.
constexpr std::int32_t LIST = 3000601;
constexpr int PRICE = 10;

PreviewList offers(Actor& player) {
    constexpr std::int32_t THINGS[]{806, 62, 398, 63, 399, 396, 397, 64, 400, 120, 177, 110};
    PreviewList list{static_cast<std::int32_t>(owned(player, MONEY)), LIST, {}};
    for (const std::int32_t item : THINGS)
        list.items.push_back({item, 1, static_cast<std::uint16_t>(body_of(item)), PRICE});
    return list;
}

void dress(World& world, Actor& player, const PreviewRequest& wish) {
    constexpr int SHOWN_MS = 10'000;
    if (wish.list != LIST || wish.items.empty()) return player.say(ActionRefused{});
    // The price is for each piece, so three cost 30; if pay fails, no preview starts.
    if (!pay(player, PRICE * std::ssize(wish.items))) return;
    player.say(PreviewStart{});
    // Then everybody sees him in his own clothes again.
    world.after(SHOWN_MS, player, [](World& now, Actor& same) { show_dressed(now, same); });
}

}  // namespace

// Liv lets people see themselves in other clothes.
void add_tailor(Scene& scene) {
    Person& person = resident(scene, 30059);
    person.page =
        "<html><body>Look first, regret later. Or not at all.<br><br>"
        "<a action=\"bypass try_on\">Try something on</a></body></html>";
    scene.on<BypassRequest>([](World&, Actor& player, const BypassRequest& wish) {
        if (wish.command == "try_on") player.say(offers(player));
    });
    scene.on<PreviewRequest>(dress);
}

}  // namespace kv::realm
