/*
 * Shows pages from the server in one window, on the board or in the plain view, and finds a place
 * for it. A page message leads to show(), which picks the form, fills in title, money and back
 * button, and then calls place(). Talk is placed twice: up to full height first, then with the
 * height that its layout turned out to need.
 */
#include "pages/npc_dialog.h"

#include <algorithm>
#include <cmath>

#include "core/game_data.h"
#include "core/platform.h"
#include "engine/base/tree.h"
#include "faces/character.h"
#include "faces/shortcuts.h"
#include "kit/hud_element.h"
#include "kit/settings_ui.h"
#include "net/actor_info.h"
#include "net/game_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "pages/card_page.h"
#include "pages/html_parser.h"
#include "pages/mobile_board.h"
#include "pages/mobile_controls.h"
#include "pages/page_messages.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
NpcDialog::NpcDialog() : PageWindow("Диалог", GameWindow::Size::content, {}) {
    // The command is read at the press, so one connection serves every page. The view runs it even
    // while the board is shown.
    back_.pressed.connect(*this, [this] { view_.run(board_.back()); });
    resized.connect(*this, &NpcDialog::place);
}

void NpcDialog::ready() {
    board_.means.owned = [this](std::int32_t item) { return owned(item); };
    auto& net = service<Net>();
    net.on(*this, &NpcDialog::take_page);
    net.on(*this, &NpcDialog::take_teleport);
    net.on(*this, &NpcDialog::take_website);
    next_frame([this] {
        if (auto* bar = module<ShortcutsFace>(*this)) bar->moved.connect(*this, &NpcDialog::place);
    });
    place();
}

// --- what the server says ---

void NpcDialog::take_page(const NpcPage& page) {
    // Compared before speaker_ changes, so that only a page from the same speaker keeps the
    // command.
    if (page.obj_id != speaker_) forget_command();
    speaker_ = page.obj_id;
    show(page.html, name_of(speaker_));
}

// On the board whatever is written for it, and plain talk if the player likes that.
void NpcDialog::show(const std::string& html, const std::string& speaker) {
    if (is_taken(html)) return close();
    // Pages with an mpage tag that are not for the board go to the view and don't count as talk.
    // Plain pages are talk even when npc_wide turns them into cards for the board.
    const bool for_board = MobileBoard::is_for(html);
    const bool plain = !for_board && html.find("<mpage") == html.npos;
    std::optional<HtmlNode> page;
    if (for_board) page = parse_html(html, service<GameData>());
    if (plain && service<SettingsUi>().value("npc_wide").as_bool())
        page = card_page(parse_html(html, service<GameData>()));
    talks_ = plain;
    begin_page(html, page.has_value());
    if (page) {
        const auto* character = module<CharacterFace>(*this);
        // Cleared first, so that no old level remains when there is no character module. It must
        // be set before board_.show(), as rows compare it while they are built.
        board_.means.level.reset();
        if (character) board_.means.level = character->info().level;
        board_.show(std::move(*page));
    } else {
        view_.show(html);
    }
    const bool on_board = board_.visible();
    back_.set_visible(on_board && !board_.back().empty());
    show_money(on_board ? board_.money() : std::vector<std::int32_t>{});
    const std::string& own = on_board ? board_.title() : view_.title();
    const std::string& title = own.empty() ? speaker : own;
    window.bar.title.set_text(title.empty() ? Phrase("Диалог") : as_is(title));
    open();
    place();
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

void NpcDialog::place() {
    // Starts from full height each time, so a window that shrank for a short page can grow again.
    // If it gets 630 and has 200 to spare, 430 remain.
    constexpr float MOST = 630;
    place(MOST);
    // Talk takes no more room than it needs, which the next layout tells.
    if (!talks_) return;
    defer([this] {
        const Control& page = board_.visible() ? static_cast<Control&>(board_) : view_;
        place(window.size().y - spare_height(page));
    });
}

// In the middle of the screen, between the target and the shortcuts where these leave enough room.
void NpcDialog::place(float most_height) {
    constexpr float EDGE = 16, BELOW = 30, LEAST = 300, LEAST_TALK = 180;
    const Rect screen = service<Platform>().safe_rect();
    const float usual = board_.visible() ? std::min(1180.0f, screen.size.x - 2 * EDGE) : 600;
    const float width = std::max(usual, window.measure().x);
    float left = std::floor(std::max(screen.at.x + EDGE, screen.centre().x - width / 2));
    float first = screen.at.y + EDGE, last = screen.end().y - BELOW;
    if (const auto* bar = module<ShortcutsFace>(*this)) {
        // The window goes beside the panel if it fits there, else above it if at least 300 remain:
        // on a screen that starts at 0, a panel at 346 leaves room from 16 to 316. If neither
        // works, it covers the panel.
        constexpr float BESIDE = 8, ABOVE = 46;
        const Rect panel = bar->panel();
        const bool on_left = panel.centre().x < screen.centre().x;
        const float beside = on_left ? panel.end().x + BESIDE : panel.at.x - BESIDE - width;
        const bool fits = beside >= screen.at.x + EDGE && beside + width <= screen.end().x - EDGE;
        const bool in_the_way =
            panel.size.x > 0 && panel.at.x < left + width + BESIDE && panel.end().x > left - BESIDE;
        if (in_the_way && fits)
            left = std::floor(beside);
        else if (in_the_way && panel.at.y - ABOVE >= LEAST)
            last = std::min(last, panel.at.y - BELOW);
    }
    // Talk that needs more room covers the target, whose name it tells anyway.
    if (const auto target = hud_rect(*this, "target"); target && target->end().y < LEAST / 2) {
        // Other pages always start below the target, talk only if it fits there: with last at 700
        // and the target ending at 100, a height of 596 fits and 630 does not.
        const float below = std::max(first, target->end().y + 4);
        if (!talks_ || most_height <= last - below) first = below;
    }
    // The least height wins over the room there is, so last - height may lie before first. The
    // inner max then keeps the bounds in order, which std::clamp requires.
    const float height = std::max(talks_ ? LEAST_TALK : LEAST, std::min(last - first, most_height));
    const float top =
        std::clamp(screen.centre().y - height / 2, first, std::max(first, last - height));
    window.dock({0, 0}, {left, std::floor(top)});
    window.set_size({width, height});
}

// A page that has a speaker stays open.
void NpcDialog::form_sent() {
    if (speaker_ == 0) close();
}

}  // namespace kv
