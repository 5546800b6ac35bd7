#include "pages/npc_dialog.h"

#include <algorithm>
#include <cmath>

#include "core/game_data.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/ui/picture.h"
#include "engine/ui/scroll_area.h"
#include "faces/character.h"
#include "faces/shortcuts.h"
#include "kit/forms.h"
#include "kit/hud_element.h"
#include "kit/items.h"
#include "kit/settings_ui.h"
#include "net/actor_info.h"
#include "net/game_messages.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "pages/card_page.h"
#include "pages/html_parser.h"
#include "pages/html_view.h"
#include "pages/mobile_board.h"
#include "pages/mobile_controls.h"
#include "pages/page_messages.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

// By how much all lists in it could be lower and still show everything.
float spare_height(const Node& node) {
    const auto* scroll = dynamic_cast<const ScrollArea*>(&node);
    auto* content = scroll ? scroll->child<Control>() : nullptr;
    if (content) return scroll->view().size.y - content->needed_height(content->size().x);
    float spare = INFINITY;
    for (const auto& child : node.children()) spare = std::min(spare, spare_height(*child));
    return spare;
}

}  // namespace

NpcDialog::NpcDialog()
    : WindowModule("Диалог"),
      view_(expand(window.body.make<HtmlView>(), 1, 1)),
      board_(expand(window.body.make<MobileBoard>(), 1, 1)),
      back_(window.bar.head.make<PushButton>(
          "‹", [this] { view_.press(board_.back()); }, Vec2(52, 44), 28)),
      money_(window.bar.head.make<Row>()) {
    back_.move_to(0);
    board_.pressed.connect(view_, &HtmlView::press);
    board_.embedded.connect(*this, [this](HtmlView& view) {
        view.requested.connect(*this, &NpcDialog::send);
        view.asked.connect(*this, &NpcDialog::ask);
    });
    view_.requested.connect(*this, &NpcDialog::send);
    view_.asked.connect(*this, &NpcDialog::ask);
    view_.form_sent.connect(*this, [this] {
        if (speaker_ == 0) close();
    });
    resized.connect(*this, &NpcDialog::place);
}

void NpcDialog::ready() {
    board_.set_visible(false);
    board_.means.owned = [this](std::int32_t item) { return count_owned(inventory(*this), item); };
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
    open();
    std::string title = show(page.html);
    if (title.empty()) title = name_of(speaker_);
    window.bar.title.set_text(title.empty() ? Phrase("Диалог") : as_is(title));
    place();
}

// On the board whatever is written for it, and plain talk if the player likes that.
std::string NpcDialog::show(const std::string& html) {
    view_.clear();
    const bool for_board = MobileBoard::is_for(html);
    const bool plain = !for_board && html.find("<mpage") == html.npos;
    std::optional<HtmlNode> page;
    if (for_board) page = parse_html(html, service<GameData>());
    if (plain && service<SettingsUi>().value("npc_wide").as_bool(true))
        page = card_page(parse_html(html, service<GameData>()));
    talks_ = plain && page;
    view_.set_visible(!page);
    board_.set_visible(page.has_value());
    if (page) {
        const auto* character = module<CharacterFace>(*this, "41_character");
        board_.means.level.reset();
        if (character) board_.means.level = character->info().level;
        board_.show(std::move(*page));
    } else {
        view_.show(html);
    }
    back_.set_visible(page && !board_.back().empty());
    show_money();
    return board_.visible() ? board_.title() : view_.title();
}

void NpcDialog::show_money() {
    money_.free_children();
    if (!board_.visible()) return;
    for (const std::int32_t item : board_.money()) {
        const auto box = card_box({0.12f, 0.1f, 0.07f, 0.95f}, GOLD.with_alpha(0.3f), 1, 6);
        auto& row = money_.make<Panel>(box).make<Row>(6);
        row.make<Picture>(service<GameData>().item_icon(item), Vec2(28));
        row.make<Label>(group_digits(count_owned(inventory(*this), item)), 18, TEXT);
    }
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
    constexpr float MOST = 630;
    place(MOST);
    // Talk takes no more room than it needs, which the next layout tells.
    if (talks_) defer([this] { place(window.size().y - std::max(0.0f, spare_height(board_))); });
}

// In the middle of the screen, between the target and the shortcuts where these leave enough room.
void NpcDialog::place(float most_height) {
    constexpr float EDGE = 16, BELOW = 30, LEAST = 300;
    const Vec2 screen = size();
    const float width = board_.visible() ? std::min(1180.0f, screen.x - 2 * EDGE) : 600;
    const float left = std::floor(std::max(EDGE, (screen.x - width) / 2));
    float first = EDGE, last = screen.y - BELOW;
    const auto target = hud_rect(*this, "target");
    if (target && target->end().y < LEAST / 2) first = std::max(first, target->end().y + 4);
    if (const auto* bar = module<ShortcutsFace>(*this, "30_shortcuts")) {
        constexpr float BESIDE = 8, ABOVE = 46;
        const Rect panel = bar->panel();
        const bool in_the_way =
            panel.size.x > 0 && panel.at.x < left + width + BESIDE && panel.end().x > left - BESIDE;
        if (in_the_way && panel.at.y - ABOVE >= LEAST) last = std::min(last, panel.at.y - BELOW);
    }
    const float height = std::max(LEAST, std::min(last - first, most_height));
    const float top = std::clamp((screen.y - height) / 2, first, std::max(first, last - height));
    window.dock({0, 0}, {left, std::floor(top)});
    window.set_size({width, height});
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
