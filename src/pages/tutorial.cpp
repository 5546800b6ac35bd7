#include "pages/tutorial.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/platform.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "kit/hud_element.h"
#include "kit/news_line.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "pages/html_view.h"
#include "pages/mobile_controls.h"
#include "pages/page_messages.h"
#include "world/play_camera.h"
#include "world/world.h"

namespace kv {

constexpr auto TITLE = "Обучение";

Tutorial::Tutorial()
    : WindowModule(TITLE),
      view_(expand(window.body.make<HtmlView>(HtmlView::Form{.design = 300}), 1, 1)),
      mark_(make<PushButton>(
          "?", [this] { ask_for_hint(); }, Vec2(64), 34)) {
    mark_.set_tooltip("Подсказка");
    mark_.set_visible(false);
    view_.requested.connect(*this, [this](const PageRequest& request) {
        using Kind = PageRequest::Kind;
        auto& net = service<Net>();
        if (request.kind == Kind::link) net.send(TutorialLink{request.value});
        if (request.kind == Kind::bypass) net.send(BypassRequest{request.value});
        if (request.kind == Kind::url) view_.open_url(request.value);
    });
    // Nobody asks newcomers whether they are sure.
    view_.asked.connect(
        *this, [this](const std::string&, const std::string& action) { view_.run(action); });
    resized.connect(*this, &Tutorial::place);
}

void Tutorial::ready() {
    mark_hud(mark_, {.id = "tutorial_mark", .title = "Подсказка"});
    place_mark();
    every(0.5, [this] {
        if (mark_.visible()) place_mark();
    });
    auto& net = service<Net>();
    net.on(*this, &Tutorial::take_page);
    net.on(*this, &Tutorial::take_end);
    net.on(*this, &Tutorial::take_hint);
    net.on(*this, &Tutorial::take_awaited);
    net.on(*this, &Tutorial::take_move);
    net.on(*this, &Tutorial::take_rest);
    service<Ui>().input.listen_unhandled(*this, [this](const Event& event) {
        if (const auto* pointer = std::get_if<PointerEvent>(&event)) follow_drag(*pointer);
    });
}

// --- pages ---

void Tutorial::take_page(const TutorialPage& page) {
    view_.show(page.html);
    window.bar.title.set_text(view_.title().empty() ? Phrase(TITLE) : as_is(view_.title()));
    open();
    place();
}

void Tutorial::take_end(const TutorialEnd&) { close(); }

// As high as the page needs, which the next layout tells: if there is no room for it below the
// small map, it begins further up.
void Tutorial::place() {
    constexpr float LEFT = 640, BELOW = 150, LEAST = 440, HIGHEST = 16;
    const Vec2 corner = free_corner(*this);
    const float width = std::max(LEFT - corner.x, LEAST), lowest = size().y - BELOW;
    const auto put = [=, this](float height) {
        const float top = std::clamp(lowest - height, HIGHEST, corner.y);
        window.dock({1, 0}, {corner.x, top});
        window.set_size({width, std::min(height, lowest - top)});
    };
    put(lowest);
    defer([this, put] { put(window.size().y - spare_height(view_)); });
}

// --- hints ---

void Tutorial::take_hint(const HintNotice& notice) {
    if (notice.hint && std::ranges::count(hints_, *notice.hint) == 0)
        hints_.push_back(*notice.hint);
    show_mark();
}

// Clear of the player's effects, his party and his pet, and of a target and fighters where there is
// little room.
void Tutorial::place_mark() {
    constexpr float LEFT = 400, TOP = 172, GAP = 6;
    const Rect screen = service<Platform>().safe_rect();
    float left = screen.at.x + LEFT, top = screen.at.y + TOP;
    if (const auto party = hud_rect(*this, "party")) left = std::max(left, party->end().x + GAP);
    if (const auto target = hud_rect(*this, "target")) top = std::max(top, target->end().y + GAP);
    mark_.set_position({left, below_news(*this, {{left, top}, mark_.size()})});
}

void Tutorial::show_mark() { mark_.set_visible(!hints_.empty()); }

void Tutorial::ask_for_hint() {
    service<Net>().send(HintRequest{hints_.front()});
    hints_.pop_front();
    show_mark();
}

// --- first deeds ---

void Tutorial::take_awaited(const AwaitedDeeds& awaited) {
    awaited_ = awaited.deeds;
    dragged_.reset();
}

void Tutorial::take_move(const MoveToLocation& move) {
    if (move.obj_id == service<Net>().player_obj_id()) notice(Deed::MOVE);
}

void Tutorial::take_rest(const WaitTypeChange& change) {
    if (change.obj_id == service<Net>().player_obj_id() && change.kind == WaitTypeChange::SIT)
        notice(Deed::SIT);
}

void Tutorial::notice(std::int32_t deed) {
    if (!(awaited_ & deed)) return;
    awaited_ &= ~deed;
    service<Net>().send(DeedDone{deed});
}

// The player looks around: with one finger or the mouse.
void Tutorial::follow_drag(const PointerEvent& event) {
    constexpr float FAR = 40;
    const bool turns = event.pointer == PointerEvent::RIGHT || event.presses();
    if (!turns || !(awaited_ & (Deed::TURN | Deed::TURN_AGAIN))) return;
    if (event.kind == PointerEvent::Kind::down) dragged_ = 0;
    const auto* world = tree().find_service<World>();
    const bool alone = !event.touch || !world || world->view.touches().size() <= 1;
    if (event.kind != PointerEvent::Kind::move || !dragged_ || !alone) return;
    *dragged_ += glm::length(event.relative);
    if (*dragged_ < FAR) return;
    dragged_.reset();
    notice(awaited_ & Deed::TURN ? Deed::TURN : Deed::TURN_AGAIN);
}

}  // namespace kv
