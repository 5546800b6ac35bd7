/*
 * Adds a line to the target panel with the crests and names of the target's clan and alliance. A
 * new target, arrived crest data or a player's info packet triggers show_, which leads to show().
 * That asks content() what should be seen now and rebuilds the line only when the answer differs
 * from shown_.
 */
#include "social/clan_target_line.h"

#include <algorithm>

#include "core/i18n.h"
#include "engine/base/tree.h"
#include "engine/ui/containers.h"
#include "engine/ui/label.h"
#include "faces/target_panel.h"
#include "kit/crests.h"
#include "kit/module.h"
#include "kit/social.h"
#include "net/actor_info.h"
#include "net/net.h"
#include "world/entities.h"
#include "world/targeting.h"
#include "world/world.h"

namespace kv {

void ClanTargetLine::ready() {
    auto* panel = module<TargetPanelFace>(*this);
    auto* world = tree().find_service<World>();
    // Leaving here connects no signal, so show() is not reached while line_ is still null.
    if (!panel || !world) return;
    line_ = &panel->add_line();
    line_->set_visible(false);
    auto& targeting = world->entities.targeting;
    targeting.target_changed.connect(*this, [this](const TargetInfo&) { show_(); });
    service<Crests>().arrived.connect(*this, [this](Crests::News, std::int32_t) { show_(); });
    service<Net>().packet.connect(*this, [this](ByteView body) {
        if (is<PlayerInfo>(body) || is<UserInfo>(body)) show_();
    });
}

// Default content stands for "no clan to show", and its empty text is what hides the line. A clan
// whose name is still unknown gets a placeholder text, so its line appears at once.
ClanTargetLine::Content ClanTargetLine::content() const {
    auto& entities = service<World>().entities;
    const Actor* target = entities.actor(entities.targeting.target_id());
    if (!target || !target->plate || target->plate->clan().clan_id == 0) return {};
    const ClanPlate& clan = target->plate->clan();
    auto& crests = service<Crests>();
    const std::string name = crests.clan_name(clan.clan_id), ally = crests.ally_name(clan.clan_id);
    return {.ally_crest = clan.ally_id ? crests.tex(clan.ally_crest, CrestOf::alliance) : nullptr,
            .crest = crests.tex(clan.crest),
            .text = (name.empty() ? service<I18n>().t("клан...") : name) +
                    (ally.empty() ? "" : "  [" + ally + "]")};
}

void ClanTargetLine::show() {
    constexpr float WIDEST = 220;  // of the names
    Content now = content();
    // The packet handler does not look whose info came, so equal content is common and must not
    // rebuild the widgets.
    if (now == shown_) return;
    shown_ = std::move(now);
    line_->free_children();
    line_->set_visible(!shown_.text.empty());
    for (const auto& crest : {shown_.ally_crest, shown_.crest})
        if (crest) make_crest(*line_, crest, 18);
    auto& label = line_->make<Label>(as_is(shown_.text), 16, Colour::hex(0xa8c8ff));
    // A text 150 wide keeps its 150; one of 300 is held to 220 and ends in an ellipsis.
    label.set_min_size({std::min(label.measure().x, WIDEST), 0});
    label.set_ellipsis(true);
}

}  // namespace kv
