/*
 * Lays the player's arrangement of the HUD over the places that the modules give their controls.
 * Before each drawing apply() runs the stages in order: sync() takes over the settings, collect()
 * groups the marked controls into elements when the tree no longer matches, look() measures them,
 * and place() works out the moves and hands each piece its overlay. Elements are placed in the
 * order of `elements_`, and one that follows or is mirrored about another finds it in `placed`
 * only if that one came earlier. While `editing` is on, `data` is not reloaded from the settings.
 */
#include "kit/hud_layout.h"

#include <algorithm>
#include <typeinfo>

#include "core/i18n.h"
#include "core/platform.h"
#include "engine/engine.h"
#include "kit/hud_element.h"
#include "kit/settings_ui.h"

namespace kv {

// A control that is marked.
struct HudLayout::Piece {
    Ref<Control> control;
    // Copied from the mark, so that is_outdated() can notice when the mark changes.
    std::string part;
    bool inner;   // lies in another of the same element, and moves with that
    Rect rect{};  // on the screen, where its module has put it
    bool shown = false;

    const HudElement& mark() const { return *control->extra<HudElement>(); }
    bool look();
    void go(const Goal& goal) const;
};

struct HudLayout::Element : HudKind {
    std::vector<Piece> pieces;  // an inner one after that which it lies in

    // Needs at least one piece; collect() drops elements that have none.
    const std::string& name() const { return title.empty() ? pieces.front().mark().title : title; }
    bool has_parts() const {
        return std::ranges::any_of(pieces, [](const Piece& p) { return !p.part.empty(); });
    }
};

// Where a piece is to be, and how it is to look there.
struct HudLayout::Goal {
    // go() uses only its corner; the size on the screen follows from `scale`.
    Rect rect;
    float scale = 1, alpha = 1;
    bool hidden = false;
};

// The order counts: the pivot lies in mirrored coordinates, and the shift comes after scaling, so
// it is in plain screen units.
Rect HudMove::operator()(Rect rect) const {
    // The old right edge becomes the new left one: about x = 500, a rect from 100 to 300 comes to
    // lie from 700 to 900.
    if (mirror) rect.at.x = 2 * *mirror - rect.end().x;
    if (scale != 1) rect = {pivot + (rect.at - pivot) * scale, rect.size * scale};
    return rect.moved(shift);
}

HudLayout::HudLayout(SettingsUi& settings, const Platform& platform, const I18n& i18n,
                     Engine& engine)
    : settings_(settings), platform_(platform), i18n_(i18n), engine_(engine) {
    engine.tree.provide(*this);
    engine.tree.before_draw.connect(*this, &HudLayout::apply);
}

// Defined here because the vector of elements can only be destroyed where Element is a complete
// type.
HudLayout::~HudLayout() = default;

// --- what the player wants ---

void HudLayout::sync() {
    // The editor's changes to `data` have no revision in the settings yet, so reloading now would
    // lose them.
    if (editing || rev_ == settings_.rev()) return;
    rev_ = settings_.rev();
    hand = settings_.value("lefty").as_bool() ? Hand::left : Hand::right;
    // Entries that are no longer in the settings, or belong to the other hand, must not survive.
    data.clear();
    for (const auto& [id, place] : settings_.hud_data(hand)) put_element(id, place);
}

void HudLayout::save() { settings_.set_hud_data(hand, data); }

HudPlace HudLayout::element_values(std::string_view id) const {
    const HudPlace* place = data.find(id);
    return place ? *place : HudPlace{};
}

// put_element() takes the hidden flag away from these two ids, whoever sets it.
bool HudLayout::can_hide(std::string_view id) { return id != "menu" && id != "menu/menu"; }

void HudLayout::put_element(std::string_view id, HudPlace place) {
    place.scale = std::clamp(place.scale, MIN_SCALE, MAX_SCALE);
    place.alpha = std::clamp(place.alpha, MIN_ALPHA, 1.0f);
    place.hidden = place.hidden && can_hide(id);
    // Places as good as the default are not kept, so an empty `data` means that the player wants
    // nothing changed; apply() relies on that.
    if (place.is_default())
        data.erase(id);
    else
        data.set(id, place);
}

void HudLayout::set_scale_alpha(std::string_view id, float scale, float alpha) {
    // Brings `data` up to date first, since save() writes all of it and not just this entry.
    sync();
    HudPlace place = element_values(id);
    place.scale = scale, place.alpha = alpha;
    put_element(id, place);
    save();
}

void HudLayout::set_hidden_saved(std::string_view id, bool hidden) {
    sync();
    HudPlace place = element_values(id);
    place.hidden = hidden;
    put_element(id, place);
    save();
}

// --- what there is ---

bool HudLayout::is_outdated() {
    std::size_t count = 0;
    for (const Element& element : elements_)
        for (const Piece& piece : element.pieces) {
            ++count;
            // The reference may have become empty, so it is tested before the mark is read through
            // it.
            if (!piece.control || !piece.control->in_tree()) return true;
            const HudElement& mark = piece.mark();
            if (mark.id != element.id || mark.part != piece.part) return true;
        }
    const std::uint64_t version = engine_.tree.structure_version();
    // Marks can change without a change in the tree, so they are compared above on every call.
    // Only the search for new controls is spared when the version is the same.
    if (std::exchange(tree_version_, version) == version) return false;
    // The known pieces have passed the checks above, so a different count means that others have
    // joined.
    return engine_.tree.group(HUD_GROUP).size() != count;
}

void HudLayout::collect() {
    elements_.clear();
    // The known kinds come first and in their own order, which is also the order of placing.
    for (const HudKind& kind : hud_kinds()) elements_.push_back({kind});
    for (Node* node : engine_.tree.group(HUD_GROUP)) {
        auto& control = static_cast<Control&>(*node);
        const auto& mark = *control.extra<HudElement>();
        auto element = std::ranges::find(elements_, mark.id, &Element::id);
        if (element == elements_.end()) {
            elements_.push_back({{.id = mark.id, .mirror = mark.mirror}});
            // push_back may move the storage of the vector, so the iterator is taken anew.
            element = elements_.end() - 1;
        }
        // Looks only at pieces found so far: a piece counts as inner only if the group lists the
        // outer one before it.
        const bool inner = std::ranges::any_of(
            element->pieces, [&](const Piece& p) { return control.is_below(*p.control); });
        element->pieces.push_back({control, mark.part, inner});
    }
    // name() and rest_of() read the first piece without asking whether there is one.
    std::erase_if(elements_, [](const Element& element) { return element.pieces.empty(); });
}

namespace {

// A bare holder is as large as what it holds.
Rect content_of(const Control& control, const HudElement& mark) {
    // Compares the exact type: a class derived from Control counts with its own area, whatever it
    // holds.
    if (typeid(control) != typeid(Control)) return control.area();
    std::optional<Rect> all;
    for_each_control(control, [&](const Control& child) {
        const Rect rect{child.position(), child.size() * child.scale};
        if (child.visible() && rect.size.x > 0) all = all ? all->united(rect) : rect;
    });
    if (all) return *all;
    // This rect has no width, so look() takes the piece as not shown but still knows where it
    // would be.
    return mark.empty_at ? Rect{*mark.empty_at, {0, 0}} : control.area();
}

Transform2 around(const Control& control) {
    const Control* parent = control.parent_control();
    return parent ? parent->to_screen() : Transform2{};
}

}  // namespace

// Whether it has changed.
bool HudLayout::Piece::look() {
    // Goes through the parent's transform, so an outer piece that has already been moved carries
    // its inner ones along in this measure.
    const Rect content = content_of(*control, mark()).moved(control->position());
    const Rect now = around(*control).bounds(content);
    const bool now_shown = control->shown() && now.size.x > 0;
    const bool changed = now != rect || now_shown != shown;
    rect = now, shown = now_shown;
    return changed;
}

void HudLayout::Piece::go(const Goal& goal) const {
    const Transform2 from_screen = around(*control).inverse();
    // An overlay scales from the corner of the control, the goal from that of its content.
    const Vec2 inside = from_screen * rect.at - control->position();
    // Scaling from the control's corner would also move content that lies `inside` it. With an
    // offset of 40 and a scale of 0.5 the content would start at 20, so 40 * (1 - 0.5) = 20 is
    // added to keep its corner. The hold that is already set is passed on, or this call would
    // overwrite it.
    control->set_overlay(
        {.shift = from_screen.direction(goal.rect.at - rect.at) + inside * (1 - goal.scale),
         .scale = goal.scale,
         .opacity = goal.alpha,
         .hidden = goal.hidden,
         .hold = control->overlay().hold});
}

bool HudLayout::look() {
    bool changed = false;
    for (Element& element : elements_)
        for (Piece& piece : element.pieces) changed |= piece.look();
    return changed;
}

// --- bringing both together ---

void HudLayout::apply() {
    sync();
    // Stores the new revision and compares the old one with it in one step.
    bool changed = std::exchange(placed_rev_, rev_) != rev_;
    const Stage now{{{0, 0}, engine_.ui.size()}, platform_.safe_rect(), editing};
    // With the right hand, no entries and no notch, the modules' own layout stands, and the work
    // below can be spared.
    const bool wanted = editing || hand == Hand::left || !data.empty() || now.safe != now.screen;
    // If something was still displaced, one more pass follows to put it back; that pass sets
    // `active_` to false, and later calls end here.
    if (!wanted && !active_) return;

    changed |= now != stage_;
    stage_ = now;
    if (is_outdated()) {
        collect();
        changed = true;
    }
    // Must run even if `changed` is already true, because place() works with the rects measured
    // here; `||` would skip it.
    changed |= look();
    // The editor changes `data` without a new revision, so while editing everything is placed at
    // each call.
    if (!changed && !editing) return;
    // Set before placing, as place() reads it to tell the last pass from the others.
    active_ = wanted;
    // Emptied first, so that leads and mirror lines are found only as this pass has placed them.
    placed.clear();
    for (Element& element : elements_) place(element);
}

void HudLayout::place(Element& element) {
    const HudPlace place = element_values(element.id);
    // Null when it follows nothing, or nothing placed so far; then only its own move counts.
    const HudPlaced* lead = placed.find(element.follow);
    HudPlaced result{.moves = lead ? lead->moves : std::vector<HudMove>{},
                     .title = i18n_.t(element.name()),
                     .follow = element.follow,
                     .hidden = place.hidden,
                     .has_parts = element.has_parts()};
    result.shown = std::ranges::any_of(element.pieces, &Piece::shown);

    const Rect rest = rest_of(element, result.moves);
    HudMove& move = result.move;
    move = {.mirror = mirror_of(element), .scale = place.scale, .shift = place.shift};
    // The pivot is sought on the mirrored rect, as the scale is applied after mirroring.
    move.pivot = pivot_of(HudMove{.mirror = move.mirror}(rest));
    // Whatever the player has moved may lie beside the notch.
    const Rect& room = place.is_moved() || !result.moves.empty() ? stage_.screen : stage_.safe;
    const Rect target = move(rest);
    // In the last pass all go home, wherever that will be.
    result.rect = active_ ? target.clamped_into(room) : target;
    // Takes the correction into the move, so that the pieces and all followers get it too: a
    // target at x = -20 that is held at 0 adds 20 to the shift.
    move.shift += result.rect.at - target.at;
    if (move.changes()) result.moves.push_back(move);

    const bool ghost = element.ghost || place.hidden;
    constexpr Vec2 GHOST_SIZE{150, 48};
    // Gives the editor something large enough to grasp. The pieces are not affected, as their
    // goals come from their own rects.
    if (editing && ghost && !result.shown)
        result.rect.size = glm::max(result.rect.size, GHOST_SIZE);
    result.edit =
        (result.shown || (ghost && result.rect.size.x > 0)) && !(edit_parts && result.has_parts);
    const auto& moves = placed.set(element.id, std::move(result)).moves;

    const bool parts = places_parts(element);
    for (Piece& piece : element.pieces) {
        // Measured again after the outer piece has got its overlay, which is why inner pieces come
        // later in the list. Its goal is then where it already is, unless it is a part with wishes
        // of its own.
        if (piece.inner) piece.look();  // it has moved with the whole
        Goal goal{piece.rect};
        if (!piece.inner) {
            // Scales multiply along the chain: a lead at 2 and an own scale of 0.5 give 1. Fading
            // and hiding are not taken over from the lead.
            for (const HudMove& step : moves) goal.rect = step(goal.rect), goal.scale *= step.scale;
            goal.alpha = place.alpha, goal.hidden = place.hidden;
        }
        if (parts && !piece.part.empty()) place_part(element, piece, goal);
        piece.go(goal);
    }
}

// The room that it takes before the player's own wishes, or would take if it showed.
Rect HudLayout::rest_of(const Element& element, const std::vector<HudMove>& moves) const {
    std::optional<Rect> all;
    for (const Piece& piece : element.pieces)
        if (piece.shown && !piece.inner) all = all ? all->united(piece.rect) : piece.rect;
    if (!all) {
        // With nothing shown, the first piece that has a width stands in, or else simply the
        // first.
        const auto wide =
            std::ranges::find_if(element.pieces, [](const Piece& p) { return p.rect.size.x > 0; });
        all = (wide == element.pieces.end() ? element.pieces.begin() : wide)->rect;
    }
    // These are the lead's moves; the element's own is worked out from the result.
    for (const HudMove& move : moves) all = move(*all);
    return *all;
}

std::optional<float> HudLayout::mirror_of(const Element& element) const {
    if (hand == Hand::right) return {};
    // The middle of the safe area, not of the screen, so a notch on one side shifts the line.
    if (element.mirror) return stage_.safe.centre().x;
    const HudPlaced* beside = placed.find(element.mirror_about);
    return beside ? std::optional(beside->rect.centre().x) : std::nullopt;
}

// It grows away from the nearest edges of the screen, and to both sides when it is in the middle.
Vec2 HudLayout::pivot_of(const Rect& rect) const {
    constexpr float MIDDLE = 0.12f;  // of the screen's width
    const Vec2 from_middle = rect.centre() - stage_.screen.centre();
    // On a screen 1000 wide, a centre between 380 and 620 counts as central. A rect centred at 300
    // keeps its left edge when scaled, one centred at 700 its right edge.
    const bool central = std::abs(from_middle.x) < MIDDLE * stage_.screen.size.x;
    return {central             ? rect.centre().x
            : from_middle.x < 0 ? rect.at.x
                                : rect.end().x,
            from_middle.y < 0 ? rect.at.y : rect.end().y};
}

bool HudLayout::places_parts(const Element& element) const {
    if (!element.has_parts()) return false;
    // The slash keeps "chat" from matching the parts of an element whose name merely begins with
    // it.
    const std::string start = element.id + "/";
    return editing || std::ranges::any_of(
                          data, [&](const auto& entry) { return entry.key.starts_with(start); });
}

// What the player wants of a part comes on top of what he wants of the whole.
void HudLayout::place_part(const Element& element, const Piece& piece, Goal& goal) {
    const std::string id = element.id + "/" + piece.part;
    const HudPlace place = element_values(id);
    // A part grows about its own centre, unlike a whole element.
    HudMove move{.scale = place.scale, .pivot = goal.rect.centre(), .shift = place.shift};
    const Rect target = move(goal.rect);
    const Rect rect = target.clamped_into(stage_.screen);
    move.shift += rect.at - target.at;

    const std::string& title = piece.mark().title;
    placed.set(id, {.rect = rect,
                    .move = move,
                    .title = i18n_.t(element.name()) + ": " +
                             (title.empty() ? hud_part_title(piece.part, i18n_) : i18n_.t(title)),
                    .whole = element.id,
                    .shown = piece.shown,
                    .hidden = place.hidden,
                    .edit = edit_parts && piece.shown && !element_values(element.id).hidden});
    // The rect already contains the part's move, while scale and opacity multiply: a whole at 0.5
    // with a part at 0.5 shows the part at 0.25.
    goal = {rect, goal.scale * place.scale, goal.alpha * place.alpha, goal.hidden || place.hidden};
}

}  // namespace kv
