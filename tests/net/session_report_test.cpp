/*
 * Drives a whole test session and reads back the text that SessionReport adds to the device
 * report. Connections and failures go in through net, time through advance. The assertions look
 * for fragments of the text, and for names and secrets that must be absent.
 */
#include "net/session_report.h"

#include <gmock/gmock.h>

#include "engine/base/text.h"
#include "support/test_session.h"
#include "support/wait_until.h"

namespace kv {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

class SessionReportTest : public testing::Test, protected TestSession {
protected:
    SessionReportTest() { tree.root().make<SessionReport>(net); }

    std::string text() { return core.report.report(); }
    void show(const std::string& scene) {
        scenes.add(scene, [] { return std::make_unique<Node>(); });
        scenes.change(scene);
    }
};

TEST_F(SessionReportTest, names_stages_and_gateways_but_no_address) {
    core.config.deployment.gateway = {.primary = "gate.example.games",
                                      .backups = {"b.example.games"}};
    net.connect_to("b.example.games", 443, "anna", "secret");
    // Gateways are numbered with the primary first, so the first backup is 2; a host in neither
    // place is told as outside the list, without its name.
    EXPECT_THAT(text(), AllOf(HasSubstr(" stage: "), HasSubstr(" endpoint login Korvane адрес 2")));
    net.connect_to("elsewhere", 443, "anna", "secret");
    EXPECT_THAT(text(), AllOf(HasSubstr(" endpoint login адрес вне списка"),
                              Not(HasSubstr("elsewhere")), Not(HasSubstr("secret"))));
    enter_world();
    EXPECT_THAT(text(),
                AllOf(HasSubstr(" endpoint game маршрут "), HasSubstr(" character_list_received"),
                      HasSubstr(" enter_world_received")));
}

TEST_F(SessionReportTest, looks_at_the_network_after_failures_but_not_too_often) {
    core.report.start();
    environment.variables["TYV_NET_PROBE"] = "1";
    core.config.update_url = "https://127.0.0.1/files";
    for (int i = 0; i < 2; ++i) net.failed.emit("нет ответа");
    // The probe answers in real time, so frames run until its result is in the report.
    wait_until([&] {
        frame(1);
        return text().find("проверка сети: сервер обновлений НЕДОСТУПЕН") != std::string::npos;
    });
    // Splitting gives one piece more than there are matches: 3 pieces mean two network lines, 2
    // pieces a single probe although two failures came.
    EXPECT_EQ(text::split(text(), " network: ").size(), 3u);
    EXPECT_EQ(text::split(text(), "проверка сети").size(), 2u);
}

TEST_F(SessionReportTest, tells_once_a_minute_how_the_world_runs) {
    show("lobby");
    advance(61'000);
    EXPECT_THAT(text(), AllOf(HasSubstr(" scene: lobby"), Not(HasSubstr("пинг"))));

    enter_world();
    show("world");
    core.report.counting.connect(net, [](DeviceReport::World& world) { world.objects += 12; });
    net.game()->pings().sent(clock.ms());
    // One answer after 40 ms makes average, minimum, p95 and maximum all 40; take(50) leaves 50 -
    // 40 = 10 for the client.
    net.game()->pings().answered(clock.ms() + 40);
    net.game()->pings().take(50);
    advance(60'000);
    EXPECT_THAT(text(), AllOf(HasSubstr(" scene: world packets_ready=true loading=false"),
                              HasSubstr(" пинг: сеть ср 40 мин 40 p95 40 макс 40 мс, клиент ср 10"),
                              HasSubstr(", объектов 12, эффектов 0,")));
}

}  // namespace
}  // namespace kv
