/*
 * Draws and removes henna symbols that shift a player's six stats. A bypass from the resident's
 * page opens a list, a details request previews the stats, and a draw or removal request takes the
 * payment and edits the ids kept in Skin. Both then call change, which moves player.info by that
 * one symbol and sends the client the whole set. On entry change runs for every id in Skin.
 */
#include "activities/henna_messages.h"

#include <algorithm>

#include "realm/bag.h"
#include "realm/prowess.h"
#include "realm/residents.h"
#include "realm/world.h"
#include "sampleworld/tables.h"

namespace kv::realm {
namespace {

constexpr std::int32_t SYMBOLS = 12;  // that she can draw
constexpr int SLOTS = 3, DYES = 10, PRICE = 5000, REMOVAL_PRICE = 1200;

// Ids in the order drawn, at most SLOTS of them. The same id may stand twice; remove_symbol then
// takes out the first.
struct Skin {
    std::vector<std::int32_t> symbols;
};

// The table is built on the first call and kept for later ones. Its keys are decimal text, so 7 is
// looked up as "7".
const Value& symbol_entry(std::int32_t symbol) {
    static const Value TABLE = sample::henna();
    return TABLE[std::to_string(symbol)];
}
std::int32_t dye_of(std::int32_t symbol) {
    return saturated<std::int32_t>(symbol_entry(symbol)["dye"].as_int());
}

// In the order of HennaDetails.
struct Stat {
    const char* key;
    std::int32_t UserInfo::*value;
    std::int8_t HennaInfo::*bonus;
};
// tell fills details.stats by row number, so the rows must not be reordered; change goes through
// the member pointers and would not notice.
constexpr Stat STATS[]{
    {"int", &UserInfo::int_, &HennaInfo::int_}, {"str", &UserInfo::str, &HennaInfo::str},
    {"con", &UserInfo::con, &HennaInfo::con},   {"men", &UserInfo::men, &HennaInfo::men},
    {"dex", &UserInfo::dex, &HennaInfo::dex},   {"wit", &UserInfo::wit, &HennaInfo::wit}};
int bonus(std::int32_t symbol, const Stat& stat) {
    return static_cast<int>(symbol_entry(symbol)[stat.key].as_int());
}

void offer(Actor& player) {
    const auto drawn = static_cast<int>(player.extra<Skin>().symbols.size());
    // The second number is the places still free: with one symbol drawn, 3 - 1 = 2.
    HennaDrawList list{{purse(player), SLOTS - drawn, {}}};
    for (std::int32_t symbol = 1; symbol <= SYMBOLS; ++symbol)
        list.offers.push_back({symbol, dye_of(symbol), DYES, PRICE});
    player.say(list);
}

void show_own(Actor& player) {
    HennaRemovalList list{{purse(player), 0, {}}};
    for (const std::int32_t symbol : player.extra<Skin>().symbols)
        list.offers.push_back({symbol, dye_of(symbol), DYES / 2, REMOVAL_PRICE});
    player.say(list);
}

// sign is 1 to preview drawing and -1 to preview removal; the player's own stats stay as they are.
// A stat of 40 with a bonus of 3 is sent as 40 and 43, or 40 and 37.
template <class Details>
void tell(Actor& player, std::int32_t symbol, int price, int sign) {
    Details details;
    static_cast<HennaOffer&>(details) = {symbol, dye_of(symbol), DYES, price};
    details.money = purse(player);
    for (std::size_t i = 0; i < std::size(STATS); ++i) {
        const std::int32_t now = player.info.*STATS[i].value;
        details.stats[i] = {now, static_cast<std::uint8_t>(now + sign * bonus(symbol, STATS[i]))};
    }
    player.say(details);
}

// Adds what a symbol gives, or takes it back.
void change(World& world, Actor& player, std::int32_t symbol, int sign) {
    // Skin must already be edited when this runs, because the message is rebuilt from it.
    HennaInfo info{.slots = SLOTS};
    for (const std::int32_t drawn : player.extra<Skin>().symbols)
        info.symbols.push_back({drawn, true});
    for (const Stat& stat : STATS) {
        // The player moves by this one symbol, while info sums all drawn ones: with bonuses of 1
        // and 3, drawing the second adds 3 here and sends 4.
        player.info.*stat.value += sign * bonus(symbol, stat);
        for (const auto& [drawn, active] : info.symbols)
            info.*stat.bonus = static_cast<std::int8_t>(info.*stat.bonus + bonus(drawn, stat));
    }
    player.say(info);
    measure(player);
    world.show(player);
}

void draw(World& world, Actor& player, const HennaDrawRequest& wish) {
    constexpr std::int32_t NO_DYE = 351;
    auto& symbols = player.extra<Skin>().symbols;
    // The range is tested first, so dye_of is asked only for ids from 1 to 12. Dye is counted
    // before paying, so a shortage costs nothing.
    if (wish.symbol < 1 || wish.symbol > SYMBOLS || symbols.size() >= SLOTS) return;
    if (owned(player, dye_of(wish.symbol)) < DYES) return player.say(MessageNumber{NO_DYE});
    if (!pay(player, PRICE)) return;
    take(player, dye_of(wish.symbol), DYES);
    symbols.push_back(wish.symbol);
    change(world, player, wish.symbol, 1);
    if (symbols.size() < SLOTS) offer(player);  // what he has left
}

void remove_symbol(World& world, Actor& player, const HennaRemovalRequest& wish) {
    auto& symbols = player.extra<Skin>().symbols;
    const auto found = std::ranges::find(symbols, wish.symbol);
    // The search comes before the payment, so asking for a symbol he does not bear costs nothing.
    if (found == symbols.end() || !pay(player, REMOVAL_PRICE)) return;
    symbols.erase(found);
    give(world, player, dye_of(wish.symbol), DYES / 2);
    change(world, player, wish.symbol, -1);
}

}  // namespace

void add_symbols(Scene& scene) {
    Person& person = resident(scene, 30011);
    person.says = {"Skin remembers what paper forgets."};
    person.page =
        "<html><body>Three lines and a wave: strength. It takes a little from somewhere "
        "else. Everything does.<br><br>"
        "<a action=\"bypass -h symbols dye\">Have you any dye to spare?</a><br>"
        "<a action=\"bypass -h symbols draw\">Draw me a symbol</a><br>"
        "<a action=\"bypass -h symbols remove\">Take one away again</a></body></html>";
    scene.on_entry([](World& world, Actor& player) {
        for (const std::int32_t symbol : player.extra<Skin>().symbols)
            change(world, player, symbol, 1);
    });
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& wish) {
        if (wish.command == "symbols draw") offer(player);
        if (wish.command == "symbols remove") show_own(player);
        if (wish.command != "symbols dye") return;
        // Ten more are given when fewer than ten are left: 9 becomes 19, 10 stays.
        for (const std::int32_t symbol : {1, 2, 6})
            if (owned(player, dye_of(symbol)) < DYES) give(world, player, dye_of(symbol), DYES);
    });
    scene.on<HennaDrawDetailsRequest>(
        [](World&, Actor& player, const HennaDrawDetailsRequest& wish) {
            tell<HennaDrawDetails>(player, wish.symbol, PRICE, 1);
        });
    scene.on<HennaRemovalDetailsRequest>(
        [](World&, Actor& player, const HennaRemovalDetailsRequest& wish) {
            tell<HennaRemovalDetails>(player, wish.symbol, REMOVAL_PRICE, -1);
        });
    scene.on<HennaDrawRequest>(draw);
    scene.on<HennaRemovalRequest>(remove_symbol);
}

}  // namespace kv::realm
