/*
 * Turns touches into changes of a `HudDraft` and draws frames, titles and snap lines over the
 * screen. `press` stores the values at the start in a `Gesture`, and `drag` works out each new
 * place from these rather than from the last event, so that errors do not add up. A second finger
 * replaces the gesture by a pinch, and `release` settles the result. The bar changes the same
 * draft through its buttons.
 */
#include "hud/hud_editor.h"

#include <algorithm>
#include <array>
#include <glm/geometric.hpp>

#include "core/i18n.h"
#include "core/platform.h"
#include "engine/base/flow.h"
#include "engine/ui/ui.h"
#include "hud/hud_editor_bar.h"
#include "kit/palette.h"

namespace kv {
namespace {

constexpr float HANDLE = 46, SHORTEST = 20;  // of the distances that a scale is measured by
constexpr Colour HIDDEN = Colour::hex(0xff8a7a), GUIDE = Colour::hex(0x7fd4ff);

}  // namespace

HudEditor::HudEditor(HudLayout& layout, Files& files)
    : draft_(layout, files), bar_(make<HudEditorBar>(draft_)) {
    fill_parent();
    catches = Catch::stop;
    bar_.done.connect(*this, [this] { closed.emit(); });
}

void HudEditor::ready() { set_updating(true); }

void HudEditor::update(double) {
    // The bar's buttons change the draft too, so the frames cannot wait for a touch to be drawn
    // anew.
    redraw();
    bar_.refresh(gesture_.has_value());
}

void HudEditor::cancel() { bar_.cancel(); }

void HudEditor::select(const std::string& id) {
    draft_.select(id);
    // Put off by two frames to let the layout place the element first; if it still has no place
    // then, `leave_free` gets null and does nothing.
    next_frame([this] { next_frame([this] { bar_.leave_free(draft_.placed()); }); });
}

// --- gestures ---

void HudEditor::on_pointer(PointerEvent& event) {
    using Kind = PointerEvent::Kind;
    event.taken = true;
    if (!event.presses()) return;
    if (event.kind == Kind::down) {
        // A third finger is not entered, so its later moves and its lifting end at the lookup
        // below.
        if (fingers_.size() == 2) return;
        fingers_[event.pointer] = event.local;
        fingers_.size() == 2 ? begin_pinch() : press(event.local);
    }
    const auto finger = fingers_.find(event.pointer);
    if (finger == fingers_.end()) return;
    finger->second = event.local;
    if (event.kind == Kind::move) drag(event.local);
    if (event.kind != Kind::up) return;
    fingers_.erase(finger);
    // Lifting either finger of a pinch ends it. The one that stays is still in `fingers_`, but
    // moves nothing, as `drag` needs a gesture; the next finger down makes a pinch with it.
    release();
}

void HudEditor::press(Vec2 point) {
    const HudPlaced* placed = draft_.placed();
    // The handle is tested before `element_at`, so that it can be grabbed where it lies over
    // another element, and with 14 more around it for a finger.
    const bool corner = placed && handle_of(*placed).grown(14).contains(point);
    if (!corner) {
        draft_.select(element_at(point));
        placed = draft_.placed();
    }
    gesture_.reset();
    if (!placed) return;
    // The pivot is stored with its shift, as it lies on the screen, to be compared with the points
    // of the finger.
    gesture_ = {corner ? Gesture::corner : Gesture::move, point, draft_.place(), placed->rect,
                placed->move.pivot + placed->move.shift};
}

void HudEditor::begin_pinch() {
    const HudPlaced* placed = draft_.placed();
    if (!placed) return;
    // Carried over from the gesture of one finger: a drag that goes on as a pinch stays a single
    // step for `undo`.
    const bool changes = gesture_ && gesture_->changes;
    const float apart = glm::distance(fingers_.begin()->second, fingers_.rbegin()->second);
    gesture_ = {.kind = Gesture::pinch,
                .place = draft_.place(),
                .apart = std::max(apart, SHORTEST),
                .changes = changes};
    guides_ = {};
}

void HudEditor::drag(Vec2 point) {
    constexpr float SLOP = 8;
    if (!gesture_ || !draft_.placed()) return;
    const Gesture& from = *gesture_;
    HudPlace place = from.place;
    if (from.kind == Gesture::move) {
        const Vec2 way = point - from.start;
        // Travel under 8 is taken for a tap, which only selects. Once something has changed the
        // limit is off, so the element can be brought back close to its start.
        if (!from.changes && glm::length(way) < SLOP) return;
        place.shift += snapped(way);
    } else if (from.kind == Gesture::corner) {
        // A finger that starts 100 from the pivot and gets to 150 makes the scale 1.5 times that
        // of the start. A start nearer than 20 counts as 20, which avoids a division by nearly
        // zero and wild jumps.
        const float before = std::max(glm::distance(from.start, from.pivot), SHORTEST);
        place.scale *= glm::distance(point, from.pivot) / before;
    } else if (fingers_.size() == 2) {
        place.scale *=
            glm::distance(fingers_.begin()->second, fingers_.rbegin()->second) / from.apart;
    }
    // Runs `remember` at the first change only and before `put`, so one `undo` takes back the
    // whole gesture.
    if (!std::exchange(gesture_->changes, true)) draft_.remember();
    draft_.put(place);
}

void HudEditor::release() {
    if (!gesture_) return;
    // A tap that changed nothing writes nothing. After a change, `settle` stores the shift as
    // shown, without the part that the screen had no room for.
    if (gesture_->changes && draft_.placed()) draft_.settle();
    gesture_.reset();
    guides_ = {};
    bar_.leave_free(draft_.placed());
}

Vec2 HudEditor::snapped(Vec2 way) {
    guides_ = {};
    if (!draft_.profiles.snap_on()) return way;
    const Rect safe = service<Platform>().safe_rect();
    SnapLines lines;
    for (int axis = 0; axis < 2; ++axis) {
        auto& across = lines[static_cast<std::size_t>(axis)];
        // On a screen 1000 wide with a safe area from 40 to 960, the lines across x are 0, 1000,
        // 40, 500 and 960; the other elements add both their edges.
        across = {0, size()[axis], safe.at[axis], safe.centre()[axis], safe.end()[axis]};
        for (const auto& [id, placed] : draft_.layout().placed)
            if (placed.edit && id != draft_.selected() && !draft_.moves_along(placed))
                across.insert(across.end(), {placed.rect.at[axis], placed.rect.end()[axis]});
    }
    // The rectangle is that of the start, because `way` is measured from there as well.
    const Snapped found = snap(gesture_->rect, way, lines);
    guides_ = found.lines;
    return found.way;
}

// The smallest one, as it may lie on a larger one.
std::string HudEditor::element_at(Vec2 point) const {
    constexpr float AROUND = 6;
    std::string found;
    float smallest = 0;
    for (const auto& [id, placed] : draft_.layout().placed) {
        const float area = placed.rect.size.x * placed.rect.size.y;
        if (!placed.edit || !placed.rect.grown(AROUND).contains(point)) continue;
        // With equal areas the one found first stays.
        if (!found.empty() && area >= smallest) continue;
        found = id;
        smallest = area;
    }
    return found;
}

// At the corner that moves most when the element grows.
Rect HudEditor::handle_of(const HudPlaced& placed) const {
    const Rect& rect = placed.rect;
    const Vec2 pivot = placed.move.pivot + placed.move.shift;
    // A pivot to the right of the centre and below it puts the handle at the upper left; one
    // exactly in the centre puts it at the lower right.
    const Vec2 corner{pivot.x > rect.centre().x ? rect.at.x : rect.end().x,
                      pivot.y > rect.centre().y ? rect.at.y : rect.end().y};
    // Kept inside the screen to stay within reach, so it may lie away from the true corner.
    return Rect{corner - HANDLE / 2, Vec2(HANDLE)}.clamped_into(area());
}

// --- drawing ---

void HudEditor::draw(Canvas& canvas) {
    canvas.rect(area(), BLACK.with_alpha(0.28f));
    for (const float x : guides_[0]) canvas.line({x, 0}, {x, size().y}, GUIDE, 2);
    for (const float y : guides_[1]) canvas.line({0, y}, {size().x, y}, GUIDE, 2);
    const HudPlaced* selected = draft_.placed();
    for (const auto& [id, placed] : draft_.layout().placed)
        if (placed.edit && &placed != selected) draw_frame(canvas, placed);
    // Comes after the other frames, so that none of them is drawn over it.
    if (selected)
        canvas.box(selected->rect,
                   {.fill = GOLD.with_alpha(0.24f), .border = GOLD, .border_width = 3});
    std::vector<Rect> titles;
    for (const auto& [id, placed] : draft_.layout().placed)
        if (placed.edit || &placed == selected) draw_title(canvas, placed, titles);
    if (selected) draw_handle(canvas, handle_of(*selected));
}

float HudEditor::strength_of(const HudPlaced& placed) const {
    if (&placed == draft_.placed()) return 1;
    // An element that is not shown, while another one is selected, gets 0.5 * 0.55 = 0.275.
    return (draft_.selected().empty() ? 1.0f : 0.5f) * (placed.shown ? 1.0f : 0.55f);
}

void HudEditor::draw_frame(Canvas& canvas, const HudPlaced& placed) {
    const float strength = strength_of(placed);
    if (placed.hidden)
        canvas.dashed_frame(placed.rect, HIDDEN.with_alpha(strength), 2, 10);
    else
        canvas.box(placed.rect, {.fill = GOLD.with_alpha(0.08f * strength),
                                 .border = GOLD.with_alpha(strength),
                                 .border_width = 1.5f});
}

// Below those that are there already: panels that seldom show together have the same place. Single
// buttons are too small for theirs, and known by their pictures.
void HudEditor::draw_title(Canvas& canvas, const HudPlaced& placed, std::vector<Rect>& titles) {
    constexpr float FONT = 18, MARGIN = 5, HEIGHT = 24;
    const std::string title = hud_title(placed, service<I18n>());
    const Vec2 plate{ui().fonts().width(title, FONT) + 2 * MARGIN, HEIGHT};
    Rect at = Rect{placed.rect.at, plate}.clamped_into(area());
    const bool selected = &placed == draft_.placed();
    // Leaves out the title of a part when it is wider than the part itself, unless that part is
    // selected.
    if (!selected && !placed.whole.empty() && plate.x > placed.rect.size.x) return;
    if (selected)
        if (const Rect handle = handle_of(placed); handle.overlaps(at))
            at = Rect{{handle.end().x, at.at.y}, plate}.clamped_into(area());
    for (const Rect& other : titles)
        if (at.overlaps(other)) at.at.y = other.end().y;
    titles.push_back(at);

    const float strength = strength_of(placed);
    canvas.rect(at, BLACK.with_alpha(0.6f * strength));
    canvas.text(at.at + Vec2(MARGIN, HEIGHT - 7), title,
                {.size = FONT, .colour = (selected ? GOLD : TEXT).with_alpha(strength)});
}

void HudEditor::draw_handle(Canvas& canvas, const Rect& handle) {
    constexpr float INSET = 12, TIP = 10;
    canvas.box(handle, {.fill = GOLD, .border = BLACK, .border_width = 1.5f});
    // An arrow to both sides, along the way from the pivot.
    const HudPlaced& placed = *draft_.placed();
    const Vec2 out = glm::sign(handle.centre() - placed.rect.centre());
    // Equal signs, as (1, 1) or (-1, -1), give the diagonal from the upper left to the lower
    // right; (1, -1) gives the other one.
    const bool falls = out.x * out.y >= 0;
    const Rect inner = handle.shrunk(INSET);
    const Vec2 from = falls ? inner.at : Vec2(inner.at.x, inner.end().y);
    const Vec2 to = falls ? inner.end() : Vec2(inner.end().x, inner.at.y);
    canvas.line(from, to, BLACK, 3);
    for (const auto& [end, other] : {std::pair(from, to), std::pair(to, from)}) {
        // The tip is two strokes from the end, one along each axis, back towards the other end.
        // For an arrow from (0, 0) to (22, 22), `back` is (10, 10) at the first end, and the
        // strokes reach (10, 0) and (0, 10).
        const Vec2 back = glm::sign(other - end) * TIP;
        const std::array tip{end + Vec2(back.x, 0), end, end + Vec2(0, back.y)};
        canvas.line(tip, BLACK, 3);
    }
}

}  // namespace kv
