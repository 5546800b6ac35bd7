#include "pages/npc_dialog.h"

#include <algorithm>

#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "faces/shortcuts.h"
#include "kit/forms.h"
#include "kit/hud_element.h"
#include "net/game_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "pages/html_view.h"
#include "pages/page_messages.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {

NpcDialog::NpcDialog() : WindowModule("Диалог"), view_(expand(window.body.make<HtmlView>(), 1, 1)) {
    view_.requested.connect(*this, &NpcDialog::send);
    view_.asked.connect(*this, &NpcDialog::ask);
    view_.form_sent.connect(*this, [this] {
        if (speaker_ == 0) close();
    });
    resized.connect(*this, &NpcDialog::place);
}

void NpcDialog::ready() {
    auto& net = service<Net>();
    net.on(*this, &NpcDialog::take_page);
    net.on(*this, &NpcDialog::take_teleport);
    net.on(*this, &NpcDialog::take_website);
    next_frame([this] {
        if (auto* bar = module<ShortcutsFace>(*this, "30_shortcuts"))
            bar->moved.connect(*this, &NpcDialog::place);
    });
    place();
}

// --- what the server says ---

void NpcDialog::take_page(const NpcPage& page) {
    speaker_ = page.obj_id;
    place();
    open();
    view_.show(page.html);
    const std::string title = view_.title().empty() ? name_of(speaker_) : view_.title();
    window.bar.title.set_text(title.empty() ? Phrase("Диалог") : as_is(title));
}

std::string NpcDialog::name_of(std::int32_t obj) const {
    const auto* world = tree().find_service<World>();
    const Actor* speaker = world ? world->entities.actor(obj) : nullptr;
    return speaker ? speaker->info.name : "";
}

void NpcDialog::take_teleport(const TeleportNotice& notice) {
    if (notice.obj_id == service<Net>().player_obj_id()) close();
}

void NpcDialog::take_website(const WebsiteNotice& notice) {
    if (notice.kind == WebsiteNotice::WEBSITE) view_.open_url(notice.url);
}

// --- its place ---

// In the middle of the screen, between the target and the shortcuts where these leave enough room.
void NpcDialog::place() {
    constexpr float EDGE = 16, BELOW = 30, LEAST = 300, MOST = 630, WIDTH = 600;
    const Vec2 screen = size();
    const float left = std::floor(std::max(EDGE, (screen.x - WIDTH) / 2));
    float first = EDGE, last = screen.y - BELOW;
    const auto target = hud_rect(*this, "target");
    if (target && target->end().y < LEAST / 2) first = std::max(first, target->end().y + 4);
    if (const auto* bar = module<ShortcutsFace>(*this, "30_shortcuts")) {
        constexpr float BESIDE = 8, ABOVE = 46;
        const Rect panel = bar->panel();
        const bool in_the_way =
            panel.size.x > 0 && panel.at.x < left + WIDTH + BESIDE && panel.end().x > left - BESIDE;
        if (in_the_way && panel.at.y - ABOVE >= LEAST) last = std::min(last, panel.at.y - BELOW);
    }
    const float height = std::clamp(last - first, LEAST, MOST);
    const float top = std::clamp((screen.y - height) / 2, first, std::max(first, last - height));
    window.dock({0, 0}, {left, std::floor(top)});
    window.set_size({WIDTH, height});
}

// --- what the player does ---

void NpcDialog::send(const PageRequest& request) {
    using Kind = PageRequest::Kind;
    auto& net = service<Net>();
    if (request.kind == Kind::bypass) net.send(BypassRequest{request.value});
    if (request.kind == Kind::link) net.send(LinkRequest{request.value});
    if (request.kind == Kind::url) view_.open_url(request.value);
}

void NpcDialog::ask(const std::string& question, const std::string& action) {
    std::string text = text::trim(question);
    if (text.ends_with('?')) text.pop_back();
    confirm(*this, as_is(text + "?"), [this, action] { view_.run(action); });
}

}  // namespace kv
