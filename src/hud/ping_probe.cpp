/*
 * Sends a small request on a five-second beat and measures the time until its answer is handled
 * here. From that it takes the network's share, as the game client's own ping record gives it, and
 * the rest goes into delay_ms. The field sent_ms_ ties the steps together: beat() sets it, take()
 * clears it, and while it is non-zero no further request goes out.
 */
#include "hud/ping_probe.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/device.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "engine/platform/window.h"
#include "net/game_client.h"
#include "net/net.h"

namespace kv {

void PingProbe::ready() {
    constexpr double EVERY = 5;  // seconds
    net_ = &service<Net>();
    net_->packet.connect(*this, &PingProbe::take);
    every(EVERY, [this] { beat(); });
    // An answer that came while the game was put away tells nothing of the way.
    service<Window>().notice.connect(*this, [this](Notice notice) {
        if (notice == Notice::resumed) sent_ms_ = 0;
    });
}

void PingProbe::beat() {
    constexpr std::int64_t LOST_AFTER_MS = 4000;
    GameClient* game = net_->game();
    const std::int64_t now = tree().clock().ms();
    // Sent at 10000 and looked at again at 15000, a request is past the limit. If waiting() gives
    // 80, delay_ms becomes 4920 and the answer is still awaited. If it gives a negative number,
    // the request is given up and this same beat sends a new one.
    if (sent_ms_ && now - sent_ms_ > LOST_AFTER_MS) {
        // It may have come already and wait for this thread.
        const int network_ms = game ? game->pings().waiting() : -1;
        if (network_ms >= 0)
            delay_ms = static_cast<float>(now - sent_ms_ - network_ms);
        else
            sent_ms_ = 0;
    }
    if (sent_ms_ || !game) return;
    sent_ms_ = now;
    game->ping_sent();
    net_->send(PingRequest{});
}

void PingProbe::take(ByteView packet) {
    constexpr float SMOOTHING = 0.4f;
    if (!sent_ms_ || !is<PingAnswer>(packet)) return;
    const int ms = static_cast<int>(tree().clock().ms() - std::exchange(sent_ms_, 0));
    const int network_ms = net_->game() ? net_->game()->pings().take(ms) : -1;
    if (network_ms >= 0) {
        const auto own = static_cast<float>(std::max(0, ms - network_ms));
        // The first measure is taken as it is, later ones pull the value 40 % of the way: from 20
        // with a new 70 it goes to 40.
        delay_ms = delay_ms ? *delay_ms + SMOOTHING * (own - *delay_ms) : own;
    }
    report(ms, network_ms);
}

void PingProbe::report(int ms, int network_ms) {
    constexpr int SPIKE = 300, JAM = 500, SILENCE = 15'000;  // ms
    const Clock& clock = tree().clock();
    // After one noted spike the next 15 seconds add no further note, whatever they bring.
    if (ms >= SPIKE && clock.ms() >= silent_until_ms_) {
        silent_until_ms_ = clock.ms() + SILENCE;
        service<Device>().note(fmt::format("скачок пинга {} мс: сеть {}, клиент {}, fps {}", ms,
                                           network_ms, ms - network_ms,
                                           clock.frames_last_second()));
    }
    if (ms <= JAM || !net_->game()) return;
    const auto& queue = net_->game()->connection().wire().queue;
    const auto backlog = queue.backlog();
    log::print("[net] пинг {} мс: в очереди {} пакетов ({} КБ), отставание {} мс, fps {}", ms,
               backlog.packets, backlog.bytes / 1024, queue.age_ms(clock.ms()),
               clock.frames_last_second());
}

}  // namespace kv
