/*
 * Stages a frozen main thread or a lost connection for tests, as the configuration hooks ask.
 * arrange_trouble() reads the hooks once and arms timers on entering the world; freeze() and
 * drop() look up the game client again when the timer fires, as it may be gone by then.
 */
#include "net/trouble.h"

#include <chrono>
#include <thread>
#include <utility>

#include "core/config.h"
#include "engine/base/log.h"
#include "engine/base/numbers.h"
#include "engine/base/tree.h"
#include "net/game_client.h"
#include "net/net.h"

namespace kv {
namespace {

void freeze(Net& net, std::int64_t ms) {
    if (!net.game()) return;
    net.game()->on_app_paused();
    log::print("[net] тест: главный поток стоит {} мс", ms);
    std::this_thread::sleep_for(std::chrono::milliseconds(ms));
    net.game()->on_app_resumed();
}

void drop(const Net& net) {
    if (!net.game()) return;
    log::print("[net] тест: обрыв соединения");
    net.game()->connection().wire().stop(0, "обрыв связи (тест)");
}

}  // namespace

void arrange_trouble(Net& net) {
    const Config& config = net.service<Config>();
    const auto freeze_ms = leading_int(config.hook("TYV_NET_FREEZE"));
    const auto freeze_after = strict_real(config.hook("TYV_NET_FREEZE_AT")).value_or(5);
    const auto drop_after = strict_real(config.hook("TYV_NET_DROP"));
    if (freeze_ms > 0)
        net.entered.connect(net, [&net, freeze_ms, freeze_after, last = Id(0)](const Me&) mutable {
            const Id client = net.game() ? net.game()->id() : 0;
            // Entering again with the same client arms no second freeze, but a new client gets its
            // own. Without a client the id is 0, which equals the initial value, so nothing is
            // armed.
            if (std::exchange(last, client) == client) return;
            net.after_real(freeze_after, [&net, freeze_ms] { freeze(net, freeze_ms); });
        });
    if (drop_after)
        net.entered.connect(
            net,
            [&net, after = *drop_after](const Me&) {
                net.after_real(after, [&net] { drop(net); });
            },
            Once::yes);
}

}  // namespace kv
