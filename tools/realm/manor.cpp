/*
 * Sells seeds, lets them ripen and buys the crops back, for two castles. A purchase in sow puts a
 * batch into the player's Fields and starts a timer; harvest moves the oldest batch into the bag;
 * buy checks an offered crop against the bag and against what the castle still wants, then pays.
 * The lists that answer sends come from the same PLANTS table and the same left, so they must
 * change together with buy. Fields belongs to one player: his sales do not lessen what others may
 * sell.
 */
#include "activities/manor_messages.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "kit/server_message.h"
#include "realm/bag.h"
#include "realm/residents.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

struct Plant {
    std::int32_t seed, crop, level, price;  // of a seed; the crop is worth three
};
// Rows are found by seed when sowing and by crop when selling, so both ids must be unique here.
// The first row has a meaning of its own: the verge does not buy its crop.
constexpr Plant PLANTS[]{{5016, 5073, 10, 30}, {5017, 5074, 16, 45}, {5018, 5075, 22, 80}};
constexpr CropRewards REWARDS{{1864, 2130}};
constexpr std::int32_t VERGE = 1, FORD = 2;  // castles
constexpr int STOCK = 100;

struct Fields {
    std::vector<std::pair<std::int32_t, std::int32_t>> growing;          // crops and how many
    std::map<std::pair<std::int32_t, std::int32_t>, std::int32_t> sold;  // by castle and crop
};

// What a castle still wants of it. There is too much of the first crop, and the ford is small.
std::int32_t left(Actor& player, std::int32_t castle, std::int32_t crop) {
    // For crop 5074 the verge starts at 100 and the ford at 10, less what this player has sold
    // there. Crop 5073 at the verge, or a castle that is neither of the two, gives 0, which makes
    // buy refuse any count.
    const bool wanted = castle == FORD || (castle == VERGE && crop != PLANTS[0].crop);
    return wanted
               ? (castle == FORD ? STOCK / 10 : STOCK) - player.extra<Fields>().sold[{castle, crop}]
               : 0;
}

void sell_seeds(Actor& player) {
    SeedBuyList list{purse(player), VERGE, {}};
    for (const Plant& plant : PLANTS) list.seeds.push_back({0, plant.seed, STOCK, plant.price});
    player.say(list);
}

void ask_for_crops(Actor& player) {
    CropSellList list{VERGE, {}};
    for (const auto& [obj, item] : player.extra<Bag>().items) {
        const auto* plant = std::ranges::find(PLANTS, item.id, &Plant::crop);
        if (plant == std::end(PLANTS)) continue;
        const std::int32_t wanted = left(player, VERGE, item.id);
        list.crops.push_back({.obj = obj,
                              .id = item.id,
                              .level = plant->level,
                              .rewards = REWARDS,
                              .castle = wanted > 0 ? VERGE : -1,
                              .left = wanted,
                              .price = wanted > 0 ? plant->price * 3 : 0,
                              .count = item.count});
    }
    player.say(list);
}

void answer(World&, Actor& player, const BypassRequest& wish) {
    if (wish.command == "manor seeds") sell_seeds(player);
    if (wish.command == "manor crops") ask_for_crops(player);
    if (wish.command == "manor stock") {
        CastleSeedInfo info{VERGE, {}};
        for (const auto& [seed, crop, level, price] : PLANTS)
            info.seeds.push_back({seed, STOCK, 2 * STOCK, price, level, REWARDS});
        player.say(info);
    }
    if (wish.command == "manor wanted") {
        CastleCropInfo info{VERGE, {}};
        for (const auto& [seed, crop, level, price] : PLANTS)
            info.crops.push_back(
                {crop, left(player, VERGE, crop), 2 * STOCK, price * 3, level, REWARDS});
        player.say(info);
    }
    if (wish.command == "manor prices") {
        ManorDefaultPrices prices;
        for (const auto& [seed, crop, level, price] : PLANTS)
            prices.seeds.push_back({seed, level, price, price * 3, REWARDS});
        player.say(prices);
    }
    // One command for each crop: 5074 has a seed price of 45, so the verge offers 135 and the ford
    // 180.
    for (const auto& [seed, crop, level, price] : PLANTS)
        if (wish.command == fmt::format("manor_menu_select?ask=9&state={}&time=0", crop))
            player.say(CropBuyers{crop,
                                  {{VERGE, left(player, VERGE, crop), price * 3},
                                   {FORD, left(player, FORD, crop), price * 4}}});
}

void harvest(World& world, Actor& player) {
    auto& growing = player.extra<Fields>().growing;
    if (growing.empty()) return;
    // Copied, not referred to, because the next line destroys the entry.
    const auto [crop, count] = growing.front();
    growing.erase(growing.begin());
    give(world, player, crop, count);
}

// What is sown in the morning ripens before the tea is cold.
constexpr int RIPENS_MS = 30'000;

void sow(World& world, Actor& player, const SeedBuyRequest& wish) {
    constexpr std::int32_t SOWN = 125;
    for (const auto& [seed, count] : wish.lines) {
        const auto* plant = std::ranges::find(PLANTS, seed, &Plant::seed);
        // pay comes last, so a line with an unknown seed or a bad count never gets as far as
        // costing anything. A refused line is skipped and the rest still count. Four of seed 5017
        // cost 45 * 4 = 180.
        if (plant == std::end(PLANTS) || count < 1 || count > STOCK ||
            !pay(player, std::int64_t{plant->price} * count))
            continue;
        player.extra<Fields>().growing.emplace_back(plant->crop, count);
        player.say(ServerMessage{
            SOWN,
            {{ServerMessage::Argument::ITEM, seed}, {ServerMessage::Argument::NUMBER, count}}});
        world.after(RIPENS_MS, player, harvest);
    }
}

void buy(World& world, Actor& player, const CropSellRequest& offer) {
    for (const auto& [obj, id, castle, count] : offer.lines) {
        const ItemRecord* item = belonging(player, obj);
        const auto* plant = std::ranges::find(PLANTS, id, &Plant::crop);
        // The id comes with the request and must match the item that is really in the bag. Because
        // left is 0 for an unknown castle, only the verge and the ford get past this.
        if (!item || item->id != id || plant == std::end(PLANTS) || count < 1 ||
            count > item->count || count > left(player, castle, id))
            continue;
        // Booked before the next line is looked at: if the ford has 10 left and one line sells 6,
        // a second line for 5 of the same crop fails against 4.
        player.extra<Fields>().sold[{castle, id}] += count;
        remove(player, obj, count);
        give(world, player, MONEY, std::int64_t{plant->price} * (castle == FORD ? 4 : 3) * count);
    }
}

}  // namespace

void add_manor(Scene& scene) {
    Person& person = resident(scene, 30014);
    person.says = {"Rye, flax and beet! The castle pays by the sack."};
    person.page =
        "<html><body>The fields belong to the castle, the work to everybody.<br><br>"
        "<a action=\"bypass -h manor seeds\">I want to sow something</a><br>"
        "<a action=\"bypass -h manor crops\">I bring a harvest</a><br>"
        "<a action=\"bypass -h manor stock\">Which seeds are there?</a><br>"
        "<a action=\"bypass -h manor wanted\">Which crops does the castle buy?</a><br>"
        "<a action=\"bypass -h manor prices\">What is usual?</a></body></html>";
    // It also grows while he is away.
    scene.on_entry([](World& world, Actor& player) {
        // One timer for each batch, because a harvest takes only one from the front. Each waits a
        // full 30 seconds from the entry, however long the batch had grown before.
        for (std::size_t i = 0; i < player.extra<Fields>().growing.size(); ++i)
            world.after(RIPENS_MS, player, harvest);
    });
    scene.on<ManorCastleListRequest>([](World&, Actor& player, const ManorCastleListRequest&) {
        player.say(ManorCastleList{{{VERGE, "northern_verge"}, {FORD, "three_stone_ford"}}});
    });
    scene.on<BypassRequest>(answer);
    scene.on<SeedBuyRequest>(sow);
    scene.on<CropSellRequest>(buy);
}

}  // namespace kv::realm
