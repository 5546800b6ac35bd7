/*
 * Notes the course of a session in the device report. ready() ties notes to the signals of Net and
 * starts a beat of one second. A failure may also start a network probe, which runs on as a
 * coroutine, while the beat notes scene changes and, once a minute, pings, frames, packets and
 * world counts. scene_ and seconds_ carry the beat from call to call; probe_ and probed_at_ hold
 * back repeated probes.
 */
#include "net/session_report.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/address_mask.h"
#include "core/config.h"
#include "core/device.h"
#include "core/device_report.h"
#include "core/frame_report.h"
#include "core/network_text.h"
#include "core/platform.h"
#include "core/power.h"
#include "engine/engine.h"
#include "engine/net/tcp_probe.h"
#include "faces/scene_names.h"
#include "net/game_client.h"
#include "net/login_client.h"
#include "net/net.h"

namespace kv {
namespace {

// The login client wins while it exists; the result is null when there is neither.
const ServerClient* client_of(const Net& net) {
    if (net.login()) return net.login();
    return net.game();
}

// Its place in the list of gateways, from 1; addresses are not for the report.
std::string label_of(const std::string& host, const GatewaySettings& gateways) {
    // The primary comes first, so it is number 1 and the first backup number 2.
    std::vector<std::string> known{gateways.primary};
    known.insert(known.end(), gateways.backups.begin(), gateways.backups.end());
    const auto found = std::ranges::find(known, host);
    if (found == known.end()) return "адрес вне списка";  // untranslated
    return fmt::format("Korvane адрес {}", found - known.begin() + 1);
}

}  // namespace

std::string ping_summary(const Net& net) {
    // Having no game client and having no statistics yet both end in "", which note_minute()
    // relies on.
    const auto pings = net.game() ? net.game()->pings().stats() : std::nullopt;
    if (!pings) return {};
    return fmt::format("сеть ср {} мин {} p95 {} макс {} мс, клиент ср {} макс {} мс, замеров {}",
                       pings->net_avg, pings->net_min, pings->net_p95, pings->net_max,
                       pings->client_avg, pings->client_max, pings->samples);
}

void SessionReport::ready() {
    net_.status.connect(*this, [this](const std::string& text) {
        note("stage: " + text);
        note_endpoint();
    });
    net_.failed.connect(*this, &SessionReport::take_failure);
    net_.characters.connect(*this, [this](const auto&) { note("character_list_received"); });
    net_.entered.connect(*this, [this](const Me&) {
        note("enter_world_received");
        service<DeviceReport>().note_memory();
    });
    net_.connection_lost.connect(
        *this, [this](const std::string& reason) { note("game_disconnected: " + reason); });
    every(1, [this] { beat(); });
}

void SessionReport::note(const std::string& text) const { service<DeviceReport>().note(text); }

void SessionReport::note_endpoint() const {
    const ServerClient* client = client_of(net_);
    if (!client || client->host().empty()) return;
    // The game server is named by its id and the login server by its place in the gateway list, so
    // the host itself stays out of the note.
    note(client == net_.game()
             ? fmt::format("endpoint game маршрут {}", net_.game()->session.server_id)
             : fmt::format("endpoint login {}",
                           label_of(client->host(), service<Config>().deployment.gateway)));
}

// --- after a failure ---

void SessionReport::take_failure(const std::string& reason) {
    constexpr int PROBE_INTERVAL_MS = 60'000;
    note("connection_failed: " + reason);
    note_endpoint();
    service<DeviceReport>().note_memory();
    note("network: " + network_text(service<Process>()));

    const auto now = service<Engine>().clock.ms();
    const bool wanted =
        service<Platform>().is_mobile() || !service<Config>().hook("TYV_NET_PROBE").empty();
    // At most one probe a minute, and none while the last one runs: emplace() below would destroy
    // the unfinished Flow.
    if (!wanted || now - probed_at_ < PROBE_INTERVAL_MS || (probe_ && !probe_->done())) return;
    probed_at_ = now;
    const ServerClient* client = client_of(net_);
    // The host is passed by value because the coroutine outlives this call and may outlive the
    // client.
    probe_.emplace(probe(client ? client->host() : ""));
}

// Whether names are found at all, and whether anything else than the game can be reached.
Flow SessionReport::probe(std::string login_host) {
    constexpr int LOOKUP_MS = 60'000, PROBE_CONNECT_MS = 5000, HTTPS = 443;
    const Clock& clock = service<Engine>().clock;
    // Captures a reference to the engine's clock, not a time, so the duration is measured when the
    // result is told.
    const auto tell = [this, &clock](const char* what, const char* result, std::int64_t since) {
        service<Device>().note(
            fmt::format("проверка сети: {} {}, {} мс", what, result, clock.ms() - since));
    };
    constexpr auto UNKNOWN = "НЕ РАЗРЕШАЕТСЯ";  // untranslated

    // A numeric address needs no lookup, so it would say nothing about DNS.
    if (!login_host.empty() && !is_numeric_address(login_host)) {
        const auto start = clock.ms();
        const Lookup lookup = service<Resolver>().resolve(login_host, true);
        // The wait ends with the lookup or after a minute; either way the address list alone
        // decides the verdict.
        co_await until([&lookup] { return lookup.done(); }, LOOKUP_MS);
        tell("DNS сервера входа", lookup.addresses().empty() ? UNKNOWN : "есть",  // untranslated
             start);
    }

    const std::string update_host = host_of(service<Config>().update_url);
    if (update_host.empty()) co_return;
    // Taken once for both steps: when the connection is tried, the time told covers the lookup and
    // the connecting together.
    const auto start = clock.ms();
    const Lookup lookup = service<Resolver>().resolve(update_host);
    co_await until([&lookup] { return lookup.done(); }, LOOKUP_MS);
    const auto addresses = lookup.addresses();
    if (addresses.empty()) {
        tell("DNS сервера обновлений", UNKNOWN, start);  // untranslated
        co_return;
    }
    // One address is tried, the first. The list is known not to be empty here.
    TcpProbe server(addresses.front(), HTTPS);
    co_await until([&server] { return server.state() != TcpProbe::State::connecting; },
                   PROBE_CONNECT_MS);
    // A probe still connecting when the wait runs out counts as unreachable, like one that was
    // refused.
    const bool reached = server.state() == TcpProbe::State::connected;
    tell("сервер обновлений", reached ? "доступен" : "НЕДОСТУПЕН", start);  // untranslated
}

// --- as time goes by ---

void SessionReport::beat() {
    constexpr int MINUTE = 60;
    // Without a scene the second is not counted either, so the minute notes come after 60 beats
    // with a scene, not after 60 seconds of running.
    if (!service<Scenes>().current()) return;
    // In the world the text includes two flags, so a change of packets_ready or loading is noted
    // like a change of scene.
    if (std::string scene = scene_text(); scene != scene_) {
        // Compares beginnings, not whole texts, so that a changed flag within the world does not
        // throw away the current minute's frames.
        if (scene.starts_with(scene::WORLD) && !scene_.starts_with(scene::WORLD))
            service<FrameProf>().minute_summary();  // what came before was no play
        scene_ = std::move(scene);
        note("scene: " + scene_);
        service<DeviceReport>().note_memory();
    }
    // Counts first and tests afterwards: the first minute note comes at 60, the next at 120.
    if (++seconds_ % MINUTE == 0) note_minute();
}

std::string SessionReport::scene_text() const {
    const std::string& scene = service<Scenes>().current_name();
    if (scene != scene::WORLD) return scene;
    return fmt::format("{} packets_ready={} loading={}", scene, net_.world_ready(),
                       service<Power>().world.covered);
}

void SessionReport::note_minute() {
    const std::string pings = ping_summary(net_);
    // Pings exist only with a game client, so this return also protects the dereference of
    // net_.game() below.
    if (pings.empty()) return;
    const Clock& clock = service<Engine>().clock;
    GameClient& game = *net_.game();
    note(fmt::format("пинг: {}, fps {}, очередь {} мс, сеть: {}", pings, clock.frames_last_second(),
                     game.connection().wire().queue.age_ms(clock.ms()),
                     network_text(service<Process>())));
    FrameProf& frames = service<FrameProf>();
    // An empty line means there is nothing to tell of the frames; the report is then not offered
    // the minute either.
    if (const std::string line = frames.minute_summary(); !line.empty()) {
        note(line);
        service<FrameReport>().offer(frames.minute());
    }
    for (const std::string& row : game.op_report()) note(row);
    if (service<Scenes>().current_name() == scene::WORLD) note_world();
}

void SessionReport::note_world() {
    DeviceReport::World world;
    // The listeners fill in the counts during this call, so world must not be read before it.
    service<DeviceReport>().counting.emit(world);
    const Engine& engine = service<Engine>();
    // The shift by 20 divides the video memory by 1048576: 268435456 becomes 256.
    note(
        fmt::format("мир: узлов {}, объектов {}, эффектов {}, моделей в кэше {} (освобождено {}), "
                    "квадратов {}, память {} МБ, видео {} МБ, перегрев {}",
                    tree().node_count(), world.objects, world.effects, world.cached_models,
                    world.freed_models, world.squares, service<Device>().allocated_mb(),
                    engine.gpu->memory() >> 20, engine.process->thermal_status()));
}

}  // namespace kv
