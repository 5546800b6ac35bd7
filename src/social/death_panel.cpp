/*
 * Offers a dead player the places where he can return to life. The constructor makes one button
 * for each way, and show() reveals those that the server offers for this death. Pressing one sends
 * its number as a RestartPointRequest.
 */
#include "social/death_panel.h"

#include <algorithm>

#include "core/config.h"
#include "engine/base/log.h"
#include "engine/base/tree.h"
#include "engine/ui/label.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "social/question_messages.h"

namespace kv {

DeathPanel::DeathPanel() {
    constexpr const char* WAYS[]{"В город", "В клан-холл", "В замок", "К флагу", "Фиксированно"};
    dock({0.5f, 0.5f});
    set_min_size({340, 0});
    set_visible(false);
    auto& column = make<Column>(10.0f);
    column.make<Label>("Вы погибли", 30, GOLD).set_align(Align::centre);
    // The position in WAYS is the number sent, from 0 for the first to 4 for the last, so
    // reordering the titles would change what the buttons request.
    for (std::int32_t type = 0; const char* way : WAYS) {
        const auto go = [this, type] {
            if (service<Config>().build.development)
                log::print("[dialogs] RequestRestartPoint {}", type);
            service<Net>().send(RestartPointRequest{type});
        };
        auto& button = column.make<PushButton>(way, go, Vec2(300, 62), 24.0f);
        button.set_sizing({.x = Fill::centre});
        ways_.push_back(&button);
        ++type;
    }
    waiting_ = &column.make<Label>("Ожидайте воскрешения", 20, DIM);
    waiting_->set_align(Align::centre);
}

void DeathPanel::show(const OwnDeath& death) {
    for (std::size_t i = 0; i < death.offered.size(); ++i)
        ways_[i]->set_visible(death.offered[i] != 0);
    // The last way comes in a field of its own, and a missing value counts as not offered.
    ways_.back()->set_visible(death.offers_fixed.value_or(0) != 0);
    // Tested after all buttons are set: the waiting text appears only if none is visible.
    waiting_->set_visible(std::ranges::none_of(ways_, &Control::visible));
    set_visible(true);
}

}  // namespace kv
