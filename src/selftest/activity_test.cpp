/*
 * Tests of the game's side activities, which mostly feed made-up server messages to the client and
 * take pictures of what it shows. Each flow waits until the world is shown, puts its messages in,
 * gives the windows time to settle and takes the pictures. The exception is the live fishing,
 * which uses the player's own rod and logs what comes of it. The table at the end ties each flow
 * to the name that starts it.
 */
#include <algorithm>

#include "activities/duel_messages.h"
#include "activities/fishing.h"
#include "activities/henna_messages.h"
#include "activities/manor_messages.h"
#include "activities/olympiad_messages.h"
#include "activities/records_messages.h"
#include "core/config.h"
#include "core/game_data.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "faces/coordinates.h"
#include "kit/amount_picker.h"
#include "kit/items.h"
#include "kit/server_message.h"
#include "kit/shot.h"
#include "kit/ui_root.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "selftest/buttons.h"
#include "selftest/self_test.h"
#include "selftest/stages.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

// --- fishing ---

std::vector<Stage> fight_stages(std::int32_t me) {
    // The stages follow one another in a single fight: the fish fights, then rests with the
    // deceptive flag set, then the fight is over. The last stage holds two messages, since the
    // final update with its 0 has to come before the end itself.
    constexpr std::uint8_t FIGHTS = 1, RESTS = 0, GOOD = 1, BAD = 2;
    return {
        {"_combat", {write(FishingFightUpdate{me, 24, 1060, FIGHTS, GOOD, true})}},
        {"_deceptive", {write(FishingFightUpdate{me, 22, 1150, RESTS, BAD, true, 0, true})}},
        {"_end",
         {write(FishingFightUpdate{me, 20, 0, RESTS, GOOD, true}), write(FishingEnd{me, true})}}};
}

// With a fish that the server knows nothing of.
Flow test_fishing(World& world, std::string prefix) {
    constexpr float AWAY = 0.9f;
    constexpr int NOON = 12 * 60, RATE = 6;
    co_await finished(world_shown(world));
    // Without an avatar there is neither a place nor a direction to cast in, so the test ends here
    // and leaves the game running.
    if (!world.avatar()) {
        log::print("[fish test] нет персонажа");
        co_return;
    }
    close_npc_page(world);
    const std::int32_t me = world.service<Net>().player_obj_id();
    const float yaw = world.avatar()->yaw();
    // The line ends 0.9 in front of the player. A yaw of 0 points along +x, and a quarter turn
    // points along -z, hence the minus before the sine.
    const Vec3 line_end = world.entities.own.at() + AWAY * Vec3(std::cos(yaw), 0, -std::sin(yaw));
    look_at(world, line_end, 0.45f, 1.5f, 0.35f);
    // The point was worked out in the scene, while the message carries places as the server counts
    // them.
    feed(world, write(FishingStart{me, 1, scene_to_server(line_end)}));
    co_await seconds(2);
    co_await finished(shot(world, prefix + "_cast.png"));
    // The clock is set to minute 12 * 60 = 720, so the pictures after this one do not depend on
    // the hour at which the test is run.
    feed(world, write(ClientSetTime{NOON, RATE}));
    feed(world, write(FishingFightStart{me, 25, 1200, 1, 1}));
    co_await finished(shoot(world, prefix, fight_stages(me)));
    co_await seconds(2.5);
    world.service<UiRoot>().open_window("fishing");
    co_await seconds(0.6);
    co_await finished(shot(world, prefix + "_prep.png"));
    log::print("[fish test] готово");
    // The game quits unless the hook holds some text, which leaves the last state open to be
    // looked at.
    if (world.service<Config>().hook("TYV_FISH_TEST_KEEP").empty()) world.service<Engine>().quit();
}

// Finds anglers by their words alone: the name from the game data, the actor's own name and the
// title are joined and put in lower case, and "fish" may stand anywhere in them. "Fisherman" is a
// match. It only logs them with their distance.
void tell_of_anglers(const World& world) {
    const auto& own = world.entities.own;
    for (const auto& [obj, actor] : world.entities.objects()) {
        const std::string name = world.service<GameData>().npc_name(actor->info.npc_id);
        if (text::lower(name + actor->info.name + actor->info.title).find("fish") !=
            std::string::npos)
            log::print("[fish live] рыбак {} {} {} {:.1f}", obj, name, actor->info.npc_id,
                       level_distance(actor->at(), own.at()));
    }
}

// With the player's own rod. Pictures are taken where the value is a path.
Flow fish(World& world, std::string path) {
    co_await finished(world_shown(world));
    tell_of_anglers(world);
    auto& fishing = *module<Fishing>(world);
    log::print("[fish live] денег {}, удочка {}, предметов {}",
               count_owned(inventory(world), MONEY), fishing.wears_rod(), inventory(world).size());
    fishing.use_skill(CAST_LINE);
    // A value such as "1" only asks for the log. One that ends in ".png" or has a slash in it is
    // taken for a path.
    const bool shoots = path.ends_with(".png") || path.find('/') != std::string::npos;
    // Six looks, five seconds apart, follow the fishing for half a minute.
    for (int i = 0; i < 6; ++i) {
        co_await seconds(5);
        const FishingState& state = fishing.state();
        log::print("[fish live] рыбачит {} бой {} HP {}", state.fishing, state.fight, state.hp);
        if (shoots)
            co_await finished(
                shot(world, fmt::format("{}_live{}.png", path.substr(0, path.rfind(".png")), i)));
    }
    world.service<Engine>().quit();
}

// --- a duel ---

Flow test_duel(World& world, std::string prefix) {
    DuelParticipant rival{"Undina", -777'003, 25, 41, 1800, 2000, 900, 1000, 700, 700};
    std::vector<Stage> stages{{"_ready", {write(DuelReady{}), write(rival)}}};
    // The first stage already holds its message, so these changes show only in the second one.
    rival.hp = 640, rival.mp = 300, rival.cp = 0;
    stages.push_back({"_fight", {write(DuelStart{}), write(rival)}});
    co_await finished(world_shown(world));
    close_npc_page(world);
    co_await finished(shoot(world, prefix, std::move(stages)));
    // Ends the duel on the client too, for the case that the game goes on after the test.
    feed(world, write(DuelEnd{}));
    quit_if(world, "TYV_DUEL_QUIT");
}

// --- a fight in the arena, watched and fought ---

// The nearest two, or such as are not there.
std::array<std::int32_t, 2> choose_fighters(const World& world) {
    // The two made-up ids lie infinitely far away, so they sort behind any real actor and there
    // are always two to return. With a single actor at a distance of 5 the result is that actor
    // and 900'000. Equal distances are ordered by id.
    std::vector<std::pair<float, std::int32_t>> near{{INFINITY, 900'000}, {INFINITY, 900'001}};
    for (const auto& [obj, actor] : world.entities.objects())
        near.emplace_back(level_distance(actor->at(), world.entities.own.at()), obj);
    std::ranges::sort(near);
    return {near[0].second, near[1].second};
}

using Argument = ServerMessage::Argument;

std::vector<Stage> preparation(const OlympiadFighter& first, const OlympiadFighter& second) {
    // Only the first fighter gets effects, so the picture has one side with them and one without.
    const std::vector<EffectInfo> effects{{9, 1, 300}, {10, 1, 40}, {11, 1, 90}};
    return {{"_observer",
             {write(OlympiadMode{OlympiadMode::SPECTATOR}), write(first), write(second),
              write(OlympiadFighterEffects{first.obj, effects}),
              write(ServerMessage{1495, {{.kind = Argument::NUMBER, .number = 10}}})}}};
}

// Takes the fighter by value, so the lowered hp stays out of the caller's copy. Message 1496 goes
// without arguments, while 1497 needs the winner's name as text.
std::vector<Stage> arena_fight(OlympiadFighter first, const std::string& winner) {
    first.hp = 900;
    return {{"_fight", {write(ServerMessage{1496}), write(first)}},
            {"_result", {write(ServerMessage{1497, {{.kind = Argument::TEXT, .text = winner}}})}}};
}

Flow test_arena(World& world, std::string prefix) {
    co_await finished(world_shown(world));
    close_npc_page(world);
    // Lives in the frame of the coroutine, so it lasts through all the waits below and ends with
    // the flow.
    const Silence silence(world);
    // Real actors are preferred, so that the fighters in the messages can be found in the world.
    // The made-up ids still let the windows be shown in an empty place.
    const auto [blue, red] = choose_fighters(world);
    log::print("[oly test] бойцы {} {}", blue, red);
    const OlympiadFighter first{OlympiadMode::BLUE, blue, "Undina", 25, 2600, 3000, 1100, 1200},
        second{OlympiadMode::RED, red, "Radomir", 1, 3100, 3400, 900, 1500};
    co_await finished(shoot(world, prefix, preparation(first, second)));
    // The button is looked for by its translated label, so this works in other languages as well.
    // If it is not there, the test goes on with the camera as it is.
    if (Button* camera = find_button(world, world.service<I18n>().t("Камера: бойцы")))
        camera->press();
    co_await finished(shoot(world, prefix, arena_fight(first, second.name)));
    world.service<UiRoot>().open_window("olympiad");
    co_await seconds(0.5);
    co_await finished(shot(world, prefix + "_window.png"));
    world.service<UiRoot>().open_window("olympiad");
    // The default mode comes between the two roles and once more at the end, so the player stops
    // watching before taking part as BLUE.
    feed(world, write(OlympiadMode{}));
    const std::int32_t me = world.service<Net>().player_obj_id();
    feed(world, write(OlympiadMode{OlympiadMode::BLUE}));
    feed(world, write(OlympiadFighter{OlympiadMode::BLUE, me, "Anna", 0, 900, 930, 465, 465}));
    co_await seconds(0.5);
    co_await finished(shot(world, prefix + "_participant.png"));
    feed(world, write(OlympiadMode{}));
    log::print("[oly test] готово");
    if (world.service<Config>().hook("TYV_OLY_TEST_KEEP").empty()) world.service<Engine>().quit();
}

// --- how the player stands in contests ---

std::vector<Stage> contest_stages() {
    using Status = SealContestStatus;
    // `page` tells which half of the message is filled: `state` here, `seals` in the next one. The
    // numbers of the sides agree with each other: 312 + 200 = 512 and 270 + 160 = 430, which are
    // 54 and 46 percent of the 942 together. Change them together.
    const Status state{.page = Status::STATE,
                       .state = {.cycle = 14,
                                 .side = 1,
                                 .seal = 2,
                                 .stones = 1500,
                                 .money = 120'000,
                                 .sides = {{{312, 200, 512, 54}, {270, 160, 430, 46}}}}};
    const Status seals{.page = Status::SEALS,
                       .seals = {{1, 2, {40, 60}}, {2, 0, {5, 4}}, {3, 1, {35, 10}}}};
    return {{"_state", {write(state)}}, {"_seals", {write(seals)}}};
}

Flow test_records(World& world, std::string prefix) {
    // Positions of the tabs in the window, which have to follow any change of their order.
    constexpr int RAIDS = 1, CLUB = 2;
    co_await finished(world_shown(world));
    const Silence silence(world);
    world.service<UiRoot>().open_window("records");
    // Neither pointer is checked: the module has to be there under this name and hold the tabs.
    auto& tabs = *module<Module>(world, "84_records")->find_below<Tabs>();
    co_await finished(shoot(world, prefix, contest_stages()));
    tabs.show(RAIDS);
    // The total fits its parts: 120 + 4200 + 240 = 4560.
    feed(world, write(RaidPoints{7, 4560, {{20010, 120}, {20011, 4200}, {20012, 240}}}));
    co_await seconds(0.5);
    co_await finished(shot(world, prefix + "_raids.png"));
    tabs.show(CLUB);
    feed(world, write(PcClubPoints{1250, 25, 1, 48}));
    co_await seconds(0.5);
    co_await finished(shot(world, prefix + "_club.png"));
    quit_if(world, "TYV_RECORDS_QUIT");
}

// --- what castles and masters of symbols offer ---

Flow test_manor(World& world, std::string prefix) {
    constexpr int RYE_SEED = 5016, RYE = 5073, FLAX = 5074;
    const CropRewards rewards{{1864, 1865}};
    // These stages are put together first but shown last, after the picture of the seeds.
    std::vector<Stage> stages{
        {"_crops",
         {write(CropSellList{
             1, {{1, RYE, 12, rewards, 1, 500, 250, 37}, {2, FLAX, 16, rewards, -1, 0, 0, 8}}})}},
        {"_seed_info",
         {write(CastleSeedInfo{
             1,
             {{RYE_SEED, 400, 1500, 30, 12, rewards}, {RYE_SEED + 1, 0, 20, 90, 24, rewards}}})}}};
    co_await finished(world_shown(world));
    close_npc_page(world);
    const Silence silence(world);
    auto& window = *module<Module>(world, "82_manor");
    feed(world, write(ManorCastleList{{{1, "amber_harbour"}, {2, "west_harbour"}}}));
    feed(world,
         write(SeedBuyList{
             1'250'000,
             1,
             {{1, RYE_SEED, 500, 30}, {2, RYE_SEED + 1, 40, 95}, {3, RYE_SEED + 2, 0, 120}}}));
    auto& amount = *window.find_below<AmountPicker>();
    // Setting the value is followed by the signal, so that whatever listens to the picker learns
    // of the 20 as it would from the player's hand.
    amount.set_value(20);
    amount.changed.emit();
    co_await seconds(0.5);
    co_await finished(shot(world, prefix + "_seeds.png"));
    co_await finished(shoot(world, prefix, std::move(stages)));
    window.close();
    quit_if(world, "TYV_MANOR_QUIT");
}

// Of somebody who is thirty in everything.
template <class Details>
Details details_of(const World& world, const HennaOffer& offer, int sign) {
    // The order of these names is the order of `stats` in the message, so the two must stay in
    // step. Each stat is a pair of the value now and the value after: a symbol with 1 for "str"
    // gives 30 and 31 with a sign of 1, and 30 and 29 with -1. The result has to fit into eight
    // bits.
    constexpr std::array STATS{"int", "str", "con", "men", "dex", "wit"};
    constexpr int EACH = 30;
    const Value& symbol = world.service<GameData>().entry("henna", offer.symbol);
    Details details;
    // Fills the part that the details share with the offer and leaves the rest to the lines below.
    static_cast<HennaOffer&>(details) = offer;
    details.money = 1'234'567;
    for (std::size_t i = 0; i < STATS.size(); ++i)
        details.stats[i] = {EACH,
                            static_cast<std::uint8_t>(EACH + sign * symbol[STATS[i]].as_int())};
    return details;
}

Flow test_symbols(World& world, std::string prefix) {
    // Makes offers that differ only in their symbol and dye. The dye comes from the game data, so
    // that it belongs to the symbol; the count and the price are the same for all.
    const auto offers = [&world](std::initializer_list<std::int32_t> symbols, int dyes, int price) {
        std::vector<HennaOffer> all;
        for (const std::int32_t symbol : symbols) {
            const Value& dye = world.service<GameData>().entry("henna", symbol)["dye"];
            all.push_back({symbol, static_cast<std::int32_t>(dye.as_int()), dyes, price});
        }
        return all;
    };
    const auto drawn = offers({1, 2, 7, 13}, 10, 37'000), own = offers({1, 7}, 5, 12'000);
    // The game data is read here, before the wait for the world, so it must be loaded by the time
    // the flow starts. Drawing adds the stats of the first offer, and removal below takes away
    // those of the second symbol owned.
    const auto details = details_of<HennaDrawDetails>(world, drawn[0], 1);
    std::vector<Stage> stages{{"_equip_list", {write(HennaDrawList{{details.money, 2, drawn}})}},
                              {"_equip_info", {write(details)}},
                              {"_unequip",
                               {write(HennaRemovalList{{details.money, 1, own}}),
                                write(details_of<HennaRemovalDetails>(world, own[1], -1))}}};
    co_await finished(world_shown(world));
    close_npc_page(world);
    const Silence silence(world);
    co_await finished(shoot(world, prefix, std::move(stages)));
    quit_if(world, "TYV_HENNA_QUIT");
}

// A new test needs a line here to be found. Every flow takes the world and a text, which most use
// as the start of their picture names.
constexpr SelfTest TESTS[]{{"TYV_FISH_TEST", test_fishing},    {"TYV_FISH_LIVE", fish},
                           {"TYV_DUEL_TEST", test_duel},       {"TYV_OLY_TEST", test_arena},
                           {"TYV_RECORDS_TEST", test_records}, {"TYV_MANOR_TEST", test_manor},
                           {"TYV_HENNA_TEST", test_symbols}};

}  // namespace

const SelfTests ACTIVITY_TESTS = TESTS;

}  // namespace kv
