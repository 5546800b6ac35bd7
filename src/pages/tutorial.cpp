#include "pages/tutorial.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "core/platform.h"
#include "engine/base/tree.h"
#include "engine/ui/ui.h"
#include "kit/hud_element.h"
#include "kit/hud_guest.h"
#include "kit/settings_ui.h"
#include "kit/widgets.h"
#include "net/net.h"
#include "net/world_messages.h"
#include "pages/html_view.h"
#include "pages/npc_dialog.h"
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
    mark_.make<HudGuest>(Vec2(0, 0), Vec2(400, 172));
    every(0.5, [this] { open_when_quiet(); });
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
    // Not upon what somebody says, unless it is his answer. Where the player sees one page already,
    // the next takes its place.
    const auto* talk = module<NpcDialog>(*this);
    const bool talks = talk && talk->is_open() && !talk->awaits_answer() && !asked_.running();
    asked_.stop();
    waits_ = talks && !is_open();
    if (!talks) open();
    place();
}

void Tutorial::open_when_quiet() {
    if (!waits_ || module<NpcDialog>(*this)->is_open()) return;
    waits_ = false;
    open();
    place();
}

void Tutorial::take_end(const TutorialEnd&) {
    waits_ = false;
    close();
}

// Once its frame has been laid out.
void Tutorial::place() {
    if (!is_open()) return;
    defer([this] {
        const Rect place = find_place();
        window.dock({0, 0}, place.at);
        window.set_size(place.size);
    });
}

// On no part of the HUD, nor where a target shows, nor on the player's character and the arrow
// ahead of him. A narrower page is also lower, and its letters are smaller, which a large interface
// makes up for. Where there is no such place, it may lie on the character, and then on a target.
Rect Tutorial::find_place() const {
    constexpr float WIDEST = 450, NARROWEST = 400, STEP = 40;
    constexpr float CHARACTER = 50, FEET = 150;  // to both sides, and below the middle
    constexpr float LETTERS = 62, DUELS = 24;    // are told of beside and below the small map
    const auto& settings = service<SettingsUi>();
    const auto narrowest = NARROWEST / static_cast<float>(settings.value("ui_scale").as_real());
    const bool on_left = settings.value("lefty").as_bool();
    const Rect room = service<Platform>().safe_rect();
    std::vector<Rect> others = places_of(other_parts(*this));
    if (const auto map = hud_rect(*this, "minimap"))
        others.push_back({map->at - Vec2(LETTERS, 0), map->size + Vec2(LETTERS, DUELS)});
    const Control* target = hud_control(*this, "target");
    others.push_back(target ? target->screen_rect() : Rect());
    others.push_back(
        {{room.centre().x - CHARACTER, room.at.y}, {2 * CHARACTER, room.size.y / 2 + FEET}});

    const Vec2 frame = window.size() - view_.size(), corner = free_corner(*this);
    const auto usual = [&](float width) {
        const Vec2 need(width, frame.y + view_.height_for(width - frame.x));
        return as_planned(*this, {{size().x - corner.x - width, corner.y}, need});
    };
    for (int left_out = 0; left_out < 3; ++left_out) {
        for (float width = WIDEST; width >= narrowest; width -= STEP) {
            const Rect wanted = usual(width);
            if (const auto free = free_place(room, wanted, on_left, others))
                return {*free, wanted.size};
        }
        if (!others.empty()) others.pop_back();
    }
    const Rect wanted = usual(WIDEST);
    return Rect{wanted.at, glm::min(wanted.size, room.size)}.clamped_into(room);
}

// --- hints ---

void Tutorial::take_hint(const HintNotice& notice) {
    if (notice.hint && std::ranges::count(hints_, *notice.hint) == 0)
        hints_.push_back(*notice.hint);
    show_mark();
}

void Tutorial::show_mark() { mark_.set_visible(!hints_.empty()); }

void Tutorial::ask_for_hint() {
    constexpr double PATIENCE = 10;  // seconds
    service<Net>().send(HintRequest{hints_.front()});
    asked_ = after(PATIENCE, [] {});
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
