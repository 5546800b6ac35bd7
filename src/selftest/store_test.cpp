/*
 * Times a crowd of made-up private stores twice, first drawn as people and then as chests, and
 * writes the comparison to the log and a text file before the program quits. store_demo prepares
 * the window and the view, then has hold_market feed in the same sellers under the same ids for
 * both rounds. measure samples the frames into a Frames, count adds the totals, and the text
 * functions turn the two Market records into report lines. The first round's sellers have to be
 * deleted before the second round begins.
 */
#include "selftest/self_test.h"

#include <algorithm>
#include <array>
#include <filesystem>
#include <glm/geometric.hpp>
#include <numeric>

#include "core/config.h"
#include "core/device.h"
#include "engine/base/bytes.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/engine.h"
#include "engine/render/graphics.h"
#include "engine/scene/mesh_node.h"
#include "net/actor_info.h"
#include "net/world_messages.h"
#include "selftest/fake_players.h"
#include "selftest/look_test.h"
#include "trade/store_messages.h"
#include "world/crowd.h"
#include "world/entities.h"
#include "world/figure_loader.h"
#include "world/play_camera.h"
#include "world/walker.h"
#include "world/world.h"

namespace kv {
namespace {

// Number i gets the id FIRST_TRADER - i, so 120 of them take -3000 to -3119. The deletion between
// the rounds relies on the same formula.
constexpr std::int32_t FIRST_TRADER = -3000;  // the others follow downwards

// measure() appends in order of time and sorts at its end; longest() and percentile() are right
// only after that.
struct Frames {
    std::vector<double> ms;                        // each, the shortest first
    double draws = 0, objects = 0, triangles = 0;  // of all together

    // With no frames the divisor is 1, so the mean is 0 rather than a division by zero.
    double mean(double sum) const { return sum / std::max(1.0, static_cast<double>(ms.size())); }
    double average() const { return mean(std::accumulate(ms.begin(), ms.end(), 0.0)); }
    double longest() const { return ms.empty() ? 0 : ms.back(); }
    // With 200 frames a share of 0.95 picks index 190, the tenth longest frame.
    double percentile(double share) const {  // from 0 to 1
        return ms.empty() ? 0
                          : ms[static_cast<std::size_t>(static_cast<double>(ms.size()) * share)];
    }
};

// One round: its settings above, its results below. The tag goes into the picture names, shown_as
// into the report.
struct Market {
    const char* tag;
    const char* shown_as;
    bool chests;

    Frames coming, standing;
    double ready_s = 0;  // from their coming until all are dressed
    // A chest is never counted as plain as well, though either may also count as a figure if it
    // has a node.
    int figures = 0, boxes = 0, plain = 0;
    std::int64_t memory_mb = 0;
    double video_mb = 0;
};

Flow measure(World& world, double seconds, Frames& frames) {
    auto& engine = world.service<Engine>();
    const auto& drawn = engine.graphics.statistics();
    std::int64_t last = engine.clock.us();
    // The end is fixed once from the start, so 4 seconds mean 4,000,000 microseconds of clock time
    // however many frames fit in; the last frame may run past it.
    for (const auto end = last + static_cast<std::int64_t>(seconds * 1e6); last < end;) {
        engine.clock.set_frame_cap(0);  // against the settings, which come back every second
        co_await frame_drawn();
        const std::int64_t now = engine.clock.us();
        frames.ms.push_back(static_cast<double>(now - last) / 1000);
        frames.draws += drawn.draws;
        frames.objects += drawn.objects;
        frames.triangles += static_cast<double>(drawn.triangles);
        last = now;
    }
    // Percentiles and the longest frame are read by position, which needs this order.
    std::ranges::sort(frames.ms);
}

// Counts everybody who is not an npc, so other players who happen to be near are included with the
// made-up ones.
void count(const World& world, Market& market) {
    for (const auto& [obj, actor] : world.entities.objects()) {
        if (actor->npc) continue;
        market.boxes += actor->chest;
        market.plain += actor->lite && !actor->chest;
        market.figures += actor->node.get() != nullptr;
    }
    market.memory_mb = world.service<Device>().allocated_mb();
    market.video_mb =
        static_cast<double>(world.service<Engine>().graphics.statistics().memory) / 1048576;
}

// Repeats every twelve, as the pattern of store_of does, so the buying signs at 3 and 7 fall on
// those who buy. A sign added or removed would shift them apart.
constexpr std::array SIGNS{"Руда и уголь",  // untranslated
                           "SHOTS CHEAP",
                           "Шкуры, кость, нить",
                           "Куплю янтарь",
                           "D grade, ask me",
                           "",
                           "ВСЁ ПО СЕРЕБРУ",
                           "Buying iron",
                           "Зелья",
                           "Bows and arrows",
                           "Рецепты мастера",
                           ""};

// Sellers, some who buy, and a few who only stand there.
int store_of(int i) { return i % 6 == 5 ? 0 : i % 4 == 3 ? 3 : 1; }

Flow hold_market(World& world, Market& market, const DemoRows& rows, int n, std::string prefix) {
    // In place of the player's own setting.
    world.service<Engine>().environment.variables["TYV_STORE_CHEST"] = market.chests ? "1" : "0";
    for (int i = 0; i < n; ++i) {
        // Of twelve in a row, eight sell (1), numbers 3 and 7 buy (3), and numbers 5 and 11 keep
        // no store (0).
        const int store = store_of(i);
        PlayerInfo player =
            rows.player(i, FIRST_TRADER - i, fmt::format("{}{}", store ? "Trader" : "Player", i));
        player.private_store = static_cast<std::uint8_t>(store);
        player.standing = store == 0;
        feed(world, write(player));
        // The sign travels in its own message and names the player by id, so it follows the
        // player's own message.
        const StoreSign sign{player.obj_id, SIGNS[static_cast<std::size_t>(i) % SIGNS.size()]};
        if (store == 1) feed(world, write(SellingSign{sign}));
        if (store == 3) feed(world, write(BuyingSign{sign}));
    }
    // Taken once all messages are fed in. The wait for the figures starts only after the 4 seconds
    // of measuring, so ready_s cannot come out below about 4.
    const std::int64_t start = world.tree().clock().ms();
    co_await finished(measure(world, 4, market.coming));
    co_await until([&world] { return world.entities.figures.waiting() == 0; }, 60'000);
    market.ready_s = static_cast<double>(world.tree().clock().ms() - start) / 1000;
    // Keeps the end of the dressing out of the figures for the standing crowd.
    co_await seconds(3);
    co_await finished(measure(world, 8, market.standing));
    // Counted before the pictures, while the view is still the one that was measured.
    count(world, market);

    const char* lead = "store demo: shot ";
    const Vec3 from = rows.start, ahead = rows.forward;
    co_await finished(shoot_from(world, from - ahead * 1.5f + Vec3(0, 4, 0), from + ahead * 10.0f,
                                 fmt::format("{}store_{}.png", prefix, market.tag), lead));
    co_await finished(shoot_from(world, from + ahead + Vec3(0, 2, 0), from + ahead * 5.0f,
                                 fmt::format("{}store_{}_close.png", prefix, market.tag), lead));
    // Leaves the walker updating for whatever follows, the second round included.
    world.walker.set_updating(true);
}

std::string costs(const Market& m) {
    const Frames& f = m.standing;
    return fmt::format(
        "{}: кадр {:.1f} мс (95% {:.1f}, худший {:.1f}), вызовов отрисовки {:.0f}, "
        "объектов {:.0f}, примитивов {:.0f} тыс., полных моделей {}, сундуков {}, "
        "упрощённых {}, память {} МБ, видео {:.0f} МБ",
        m.shown_as, f.average(), f.percentile(0.95), f.longest(), f.mean(f.draws),
        f.mean(f.objects), f.mean(f.triangles) / 1000, m.figures, m.boxes, m.plain, m.memory_mb,
        m.video_mb);
}

// The 50 ms and the 4 s stand in the text as well, so they must change together with the
// comparison here and the first measure() in hold_market.
std::string arrival(const Market& m) {
    const auto slow = std::ranges::count_if(m.coming.ms, [](double ms) { return ms > 50; });
    return fmt::format(
        "{} - появление: худший кадр {:.0f} мс, кадров дольше 50 мс {} из {} за 4 с, всё собрано "
        "за {:.0f} с",
        m.shown_as, m.coming.longest(), slow, m.coming.ms.size(), m.ready_s);
}

std::string summary(const World& world, int traders, int others) {
    return fmt::format(
        "торговцев {}, обычных игроков {}, счёт живых моделей (crowd_limit) {}, FPS-ограничение "
        "снято",
        traders, others, world.entities.crowd.live_limit());
}

// Its mesh, and where it is drawn, from a seller's feet on.
void tell_chest(const World& world) {
    // There is nothing to tell unless chests are being drawn, so this belongs after the second
    // round.
    const auto* chests = dynamic_cast<const BatchNode*>(world.entities.crowd.child("store_chests"));
    if (!chests || chests->instances.empty()) return;
    const Box3& box = chests->mesh()->bounds();
    const Transform3 place = chests->instances.front().place();
    const Actor* seller = world.entities.actor(FIRST_TRADER);
    // The lowest point of the mesh is scaled by the length of the vertical axis: -0.5 with a
    // length of 2 gives -1.
    log::print("store demo: chest aabb {} {}, feet_y {:.3f}, top {:.3f}, node feet {}",
               text_of(box.least), text_of(box.most - box.least),
               box.least.y * glm::length(place.basis[1]), world.entities.crowd.chest_top(),
               seller ? fmt::format("{:.3f}", seller->feet) : "?");
}

std::string touchable(const World& world) {
    int owners = 0, with_area = 0;
    for (const auto& [obj, actor] : world.entities.objects()) {
        owners += actor->store != 0;
        with_area += actor->store != 0 && actor->area;
    }
    return fmt::format("торговцев с капсулой касания: {} из {}", with_area, owners);
}

Flow store_demo(World& world, std::string prefix) {
    co_await finished(world_shown(world));
    close_npc_page(world);
    // With vertical sync on, frame times would follow the screen's refresh and hide the difference
    // between the rounds.
    world.service<Engine>().window->set_vertical_sync(false);
    const std::string wanted = world.service<Config>().hook("TYV_STORE_N");
    const int n = wanted.empty() ? 120 : saturated<int>(leading_int(wanted));
    const Wardrobe items = demo_wardrobe(world);
    log::print("store demo: items chest {} legs {} gloves {} feet {} weapons {}",
               items.at(SLOT_CHEST).size(), items.at(SLOT_LEGS).size(),
               items.at(SLOT_GLOVES).size(), items.at(SLOT_FEET).size(),
               items.at(SLOT_RHAND).size());
    const DemoRows rows(world, items, 15);
    // A forward of (0, 0, -1) gives a yaw of 0, and (-1, 0, 0) a quarter turn.
    world.view.yaw = std::atan2(-rows.forward.x, -rows.forward.z);
    Market people{"off", "персонажами", false}, chests{"on", "сундуками", true};
    co_await finished(hold_market(world, people, rows, n, prefix));
    // The second round uses these ids again, so the first sellers have to go before they can
    // arrive anew.
    for (int i = 0; i < n; ++i) feed(world, write(DeleteObject{FIRST_TRADER - i}));
    co_await seconds(3);
    co_await finished(hold_market(world, chests, rows, n, prefix));

    tell_chest(world);
    // Recounted by the same rule that placed them: 120 give 100 traders and 20 others.
    int traders = 0;
    for (int i = 0; i < n; ++i) traders += store_of(i) != 0;
    std::string report;
    // Both Market records are complete by now, but summary() and touchable() read the world as it
    // stands, with the chests.
    for (const std::string& line :
         {summary(world, traders, n - traders), costs(people), costs(chests), arrival(people),
          arrival(chests), touchable(world)}) {
        log::print("store demo: {}", line);
        report += line + "\n";
    }
    const auto path = std::filesystem::absolute(prefix + "store_demo.txt");
    world.service<Engine>().files.write_whole(path.string(), bytes_of(report));
    world.service<Engine>().quit();
}

constexpr SelfTest TESTS[]{{"TYV_STORE_DEMO", store_demo}};

}  // namespace

const SelfTests STORE_TESTS = TESTS;

}  // namespace kv
