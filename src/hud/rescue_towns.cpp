/*
 * Shows a text with a button for each town that lies far enough from the character, and asks the
 * server to move him when one is pressed. The timer refusal_ doubles as the state: while it runs,
 * a request is out and neither offer() nor go_to() does anything. withdraw() ends it all; if the
 * timer runs out first, the towns are offered again with an explanation.
 */
#include "hud/rescue_towns.h"

#include <fmt/format.h>

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/device.h"
#include "core/i18n.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "faces/coordinates.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"

namespace kv {
namespace {

struct Town {
    const char* name;
    int point;    // the server's number for it
    Vec3 centre;  // server units
};
// The constructor fills buttons_ by index into this table, so that array must have room for as
// many entries as stand here.
constexpr std::array TOWNS{Town{"Янтарная Гавань", 1, {-71'338, 258'271, 0}},
                           Town{"Вересковый Брод", 2, {-39'200, 231'500, 0}}};

}  // namespace

RescueTowns::RescueTowns() : Column(12), text_(make<Paragraph>("", 23, TEXT)) {
    text_.set_align(Align::centre);
    auto& row = make<Row>(16, Align::centre);
    for (std::size_t i = 0; i < TOWNS.size(); ++i)
        buttons_[i] = &row.make<PushButton>(
            TOWNS[i].name, [this, i] { go_to(i); }, Vec2(260, 68), 26);
    set_visible(false);
}

void RescueTowns::offer(Vec3 character) {
    // While the offer is visible, a further call does not move character_: the distances stay
    // those of the call that opened it.
    if (pending() || visible()) return;
    character_ = character;
    text_.set_text("Долго грузится? Можно появиться в другом городе:");
    show_far();
}

void RescueTowns::show_far() {
    constexpr float SAME_TOWN = 80;
    for (std::size_t i = 0; i < TOWNS.size(); ++i) {
        // Measured on the ground, without the height: a way of (30, 500, 40) is 50 long and hides
        // the button, (90, 0, 0) leaves it.
        const Vec3 way = server_to_scene(TOWNS[i].centre) - character_;
        buttons_[i]->set_visible(glm::length(Vec2(way.x, way.z)) > SAME_TOWN);
        buttons_[i]->set_disabled(false);
    }
    // With no town left to offer, the text disappears along with the buttons.
    set_visible(std::ranges::any_of(buttons_, &Button::visible));
}

void RescueTowns::withdraw() {
    // Without this the timer would still fire, report a failure and bring the column back.
    refusal_.stop();
    set_visible(false);
}

void RescueTowns::go_to(std::size_t town) {
    constexpr double ANSWER_WITHIN = 6;  // seconds
    if (pending() || !visible()) return;
    const auto& [name, point, centre] = TOWNS[town];
    for (Button* button : buttons_) button->set_disabled(true);
    const auto& i18n = service<I18n>();
    text_.set_text(i18n.t("Переносим: %s…", i18n.t(name)));
    service<Device>().note(
        fmt::format("загрузка: игрок выбрал другой город - {} (goto {})", name, point));
    log::print("[loading] другой город: {}", name);
    service<Net>().send(BypassRequest{fmt::format("goto {}", point)});
    // No answer is listened for here. Unless withdraw() stops the timer in time, the request
    // counts as refused, and show_far() enables the buttons again.
    refusal_ = after(ANSWER_WITHIN, [this] {
        service<Device>().note(fmt::format("загрузка: сервер не перенёс в другой город за {} с",
                                           static_cast<int>(ANSWER_WITHIN)));
        text_.set_text(
            "Перенести не удалось: телепорт недоступен в бою, на ивенте и без кесты. Можно "
            "попробовать ещё раз.");
        show_far();
    });
}

}  // namespace kv
