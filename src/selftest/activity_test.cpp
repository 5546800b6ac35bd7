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
    constexpr std::uint8_t FIGHTS = 1, RESTS = 0, GOOD = 1, BAD = 2;
    return {
        {"_combat",
         {write(FishingFightStart{me, 25, 1200, FIGHTS, 1}),
          write(FishingFightUpdate{me, 24, 1060, FIGHTS, GOOD, true})}},
        {"_deceptive", {write(FishingFightUpdate{me, 22, 1150, RESTS, BAD, true, 0, true})}},
        {"_end",
         {write(FishingFightUpdate{me, 20, 0, RESTS, GOOD, true}), write(FishingEnd{me, true})}}};
}

// With a fish that the server knows nothing of.
Flow test_fishing(Node& root, std::string prefix) {
    constexpr float AWAY = 0.9f;
    constexpr int NOON = 12 * 60, RATE = 6;
    co_await finished(world_shown(root));
    const auto& world = root.service<World>();
    if (!world.avatar()) {
        log::print("[fish test] нет персонажа");
        co_return;
    }
    close_npc_page(root);
    const std::int32_t me = root.service<Net>().player_obj_id();
    const float yaw = world.avatar()->yaw();
    const Vec3 line_end = world.entities.own.at() + AWAY * Vec3(std::cos(yaw), 0, -std::sin(yaw));
    look_at(world, line_end, 0.45f, 1.5f, 0.35f);
    feed(root, write(FishingStart{me, 1, scene_to_server(line_end)}));
    co_await seconds(2);
    co_await finished(shot(root, prefix + "_cast.png"));
    feed(root, write(ClientSetTime{NOON, RATE}));
    co_await finished(shoot(root, prefix, fight_stages(me)));
    co_await seconds(2.5);
    root.service<UiRoot>().open_window("fishing");
    co_await seconds(0.6);
    co_await finished(shot(root, prefix + "_prep.png"));
    log::print("[fish test] готово");
    if (root.service<Config>().hook("TYV_FISH_TEST_KEEP").empty()) root.service<Engine>().quit();
}

void tell_of_anglers(const Node& root) {
    const auto& own = root.service<World>().entities.own;
    for (const auto& [obj, actor] : root.service<World>().entities.objects()) {
        const std::string name = root.service<GameData>().npc_name(actor->info.npc_id);
        if (text::lower(name + actor->info.name + actor->info.title).find("fish") !=
            std::string::npos)
            log::print("[fish live] рыбак {} {} {} {:.1f}", obj, name, actor->info.npc_id,
                       level_distance(actor->at(), own.at()));
    }
}

// With the player's own rod. Pictures are taken where the value is a path.
Flow fish(Node& root, std::string path) {
    co_await finished(world_shown(root));
    tell_of_anglers(root);
    auto& fishing = *module<Fishing>(root);
    log::print("[fish live] денег {}, удочка {}, предметов {}", count_owned(inventory(root), MONEY),
               fishing.wears_rod(), inventory(root).size());
    fishing.use_skill(CAST_LINE);
    const bool shoots = path.ends_with(".png") || path.find('/') != std::string::npos;
    for (int i = 0; i < 6; ++i) {
        co_await seconds(5);
        const FishingState& state = fishing.state();
        log::print("[fish live] рыбачит {} бой {} HP {}", state.fishing, state.fight, state.hp);
        if (shoots)
            co_await finished(
                shot(root, fmt::format("{}_live{}.png", path.substr(0, path.rfind(".png")), i)));
    }
    root.service<Engine>().quit();
}

// --- a duel ---

Flow test_duel(Node& root, std::string prefix) {
    DuelParticipant rival{"Undina", -777'003, 25, 41, 1800, 2000, 900, 1000, 700, 700};
    std::vector<Stage> stages{{"_ready", {write(DuelReady{}), write(rival)}}};
    rival.hp = 640, rival.mp = 300, rival.cp = 0;
    stages.push_back({"_fight", {write(DuelStart{}), write(rival)}});
    co_await finished(world_shown(root));
    close_npc_page(root);
    co_await finished(shoot(root, prefix, std::move(stages)));
    feed(root, write(DuelEnd{}));
    quit_if(root, "TYV_DUEL_QUIT");
}

// --- a fight in the arena, watched and fought ---

// The nearest two, or such as are not there.
std::array<std::int32_t, 2> choose_fighters(const World& world) {
    std::vector<std::pair<float, std::int32_t>> near{{INFINITY, 900'000}, {INFINITY, 900'001}};
    for (const auto& [obj, actor] : world.entities.objects())
        near.emplace_back(level_distance(actor->at(), world.entities.own.at()), obj);
    std::ranges::sort(near);
    return {near[0].second, near[1].second};
}

using Argument = ServerMessage::Argument;

std::vector<Stage> preparation(const OlympiadFighter& first, const OlympiadFighter& second) {
    const std::vector<EffectInfo> effects{{9, 1, 300}, {10, 1, 40}, {11, 1, 90}};
    return {{"_observer",
             {write(OlympiadMode{OlympiadMode::SPECTATOR}), write(first), write(second),
              write(OlympiadFighterEffects{first.obj, effects}),
              write(ServerMessage{1495, {{.kind = Argument::NUMBER, .number = 10}}})}}};
}

std::vector<Stage> arena_fight(OlympiadFighter first, const std::string& winner) {
    first.hp = 900;
    return {{"_fight", {write(ServerMessage{1496}), write(first)}},
            {"_result", {write(ServerMessage{1497, {{.kind = Argument::TEXT, .text = winner}}})}}};
}

Flow test_arena(Node& root, std::string prefix) {
    co_await finished(world_shown(root));
    close_npc_page(root);
    const Silence silence(root);
    const auto [blue, red] = choose_fighters(root.service<World>());
    log::print("[oly test] бойцы {} {}", blue, red);
    const OlympiadFighter first{OlympiadMode::BLUE, blue, "Undina", 25, 2600, 3000, 1100, 1200},
        second{OlympiadMode::RED, red, "Radomir", 1, 3100, 3400, 900, 1500};
    co_await finished(shoot(root, prefix, preparation(first, second)));
    if (Button* camera = find_button(root, root.service<I18n>().t("Камера: бойцы")))
        camera->press();
    co_await finished(shoot(root, prefix, arena_fight(first, second.name)));
    root.service<UiRoot>().open_window("olympiad");
    co_await seconds(0.5);
    co_await finished(shot(root, prefix + "_window.png"));
    root.service<UiRoot>().open_window("olympiad");
    feed(root, write(OlympiadMode{}));
    const std::int32_t me = root.service<Net>().player_obj_id();
    feed(root, write(OlympiadMode{OlympiadMode::BLUE}));
    feed(root, write(OlympiadFighter{OlympiadMode::BLUE, me, "Anna", 0, 900, 930, 465, 465}));
    co_await seconds(0.5);
    co_await finished(shot(root, prefix + "_participant.png"));
    feed(root, write(OlympiadMode{}));
    log::print("[oly test] готово");
    if (root.service<Config>().hook("TYV_OLY_TEST_KEEP").empty()) root.service<Engine>().quit();
}

// --- how the player stands in contests ---

std::vector<Stage> contest_stages() {
    using Status = SealContestStatus;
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

Flow test_records(Node& root, std::string prefix) {
    constexpr int RAIDS = 1, CLUB = 2;
    co_await finished(world_shown(root));
    const Silence silence(root);
    root.service<UiRoot>().open_window("records");
    auto& tabs = *module<Module>(root, "84_records")->find_below<Tabs>();
    co_await finished(shoot(root, prefix, contest_stages()));
    tabs.show(RAIDS);
    feed(root, write(RaidPoints{7, 4560, {{20010, 120}, {20011, 4200}, {20012, 240}}}));
    co_await seconds(0.5);
    co_await finished(shot(root, prefix + "_raids.png"));
    tabs.show(CLUB);
    feed(root, write(PcClubPoints{1250, 25, 1, 48}));
    co_await seconds(0.5);
    co_await finished(shot(root, prefix + "_club.png"));
    quit_if(root, "TYV_RECORDS_QUIT");
}

// --- what castles and masters of symbols offer ---

Flow test_manor(Node& root, std::string prefix) {
    constexpr int RYE_SEED = 5016, RYE = 5073, FLAX = 5074;
    const CropRewards rewards{{1864, 1865}};
    std::vector<Stage> stages{
        {"_crops",
         {write(CropSellList{
             1, {{1, RYE, 12, rewards, 1, 500, 250, 37}, {2, FLAX, 16, rewards, -1, 0, 0, 8}}})}},
        {"_seed_info",
         {write(CastleSeedInfo{
             1,
             {{RYE_SEED, 400, 1500, 30, 12, rewards}, {RYE_SEED + 1, 0, 20, 90, 24, rewards}}})}}};
    co_await finished(world_shown(root));
    close_npc_page(root);
    const Silence silence(root);
    auto& window = *module<Module>(root, "82_manor");
    feed(root, write(ManorCastleList{{{1, "amber_harbour"}, {2, "west_harbour"}}}));
    feed(root,
         write(SeedBuyList{
             1'250'000,
             1,
             {{1, RYE_SEED, 500, 30}, {2, RYE_SEED + 1, 40, 95}, {3, RYE_SEED + 2, 0, 120}}}));
    auto& amount = *window.find_below<AmountPicker>();
    amount.set_value(20);
    amount.changed.emit();
    co_await seconds(0.5);
    co_await finished(shot(root, prefix + "_seeds.png"));
    co_await finished(shoot(root, prefix, std::move(stages)));
    window.close();
    quit_if(root, "TYV_MANOR_QUIT");
}

// Of somebody who is thirty in everything.
template <class Details>
Details details_of(const Node& root, const HennaOffer& offer, int sign) {
    constexpr std::array STATS{"int", "str", "con", "men", "dex", "wit"};
    constexpr int EACH = 30;
    const Value& symbol = root.service<GameData>().entry("henna", offer.symbol);
    Details details;
    static_cast<HennaOffer&>(details) = offer;
    details.money = 1'234'567;
    for (std::size_t i = 0; i < STATS.size(); ++i)
        details.stats[i] = {EACH,
                            static_cast<std::uint8_t>(EACH + sign * symbol[STATS[i]].as_int())};
    return details;
}

Flow test_symbols(Node& root, std::string prefix) {
    const auto offers = [&root](std::initializer_list<std::int32_t> symbols, int dyes, int price) {
        std::vector<HennaOffer> all;
        for (const std::int32_t symbol : symbols) {
            const Value& dye = root.service<GameData>().entry("henna", symbol)["dye"];
            all.push_back({symbol, static_cast<std::int32_t>(dye.as_int()), dyes, price});
        }
        return all;
    };
    const auto drawn = offers({1, 2, 7, 13}, 10, 37'000), own = offers({1, 7}, 5, 12'000);
    const auto details = details_of<HennaDrawDetails>(root, drawn[0], 1);
    std::vector<Stage> stages{{"_equip_list", {write(HennaDrawList{{details.money, 2, drawn}})}},
                              {"_equip_info", {write(details)}},
                              {"_unequip",
                               {write(HennaRemovalList{{details.money, 1, own}}),
                                write(details_of<HennaRemovalDetails>(root, own[1], -1))}}};
    co_await finished(world_shown(root));
    close_npc_page(root);
    const Silence silence(root);
    co_await finished(shoot(root, prefix, std::move(stages)));
    quit_if(root, "TYV_HENNA_QUIT");
}

constexpr SelfTest TESTS[]{{"TYV_FISH_TEST", test_fishing},    {"TYV_FISH_LIVE", fish},
                           {"TYV_DUEL_TEST", test_duel},       {"TYV_OLY_TEST", test_arena},
                           {"TYV_RECORDS_TEST", test_records}, {"TYV_MANOR_TEST", test_manor},
                           {"TYV_HENNA_TEST", test_symbols}};

}  // namespace

const SelfTests ACTIVITY_TESTS = TESTS;

}  // namespace kv
