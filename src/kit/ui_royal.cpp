/*
 * Brings the boxes and text colours that controls have set for themselves in line with the chosen
 * look. New controls are gathered and restyled together a little later, while a change of look
 * goes through the whole tree. Notes on the boxes and an extra on the controls keep what was there
 * before, so that each look starts from the original values and not from those of the last look.
 */
#include "kit/ui_royal.h"

#include <algorithm>
#include <map>
#include <utility>

#include "engine/engine.h"
#include "kit/lobby_ui.h"
#include "kit/ui_style.h"

namespace kv {
namespace {

constexpr Box BOXES[]{Box::panel,         Box::normal,   Box::hover,   Box::pressed,
                      Box::hover_pressed, Box::disabled, Box::focus,   Box::read_only,
                      Box::background,    Box::fill,     Box::grabber, Box::scroll,
                      Box::slider};
constexpr Tone TONES[]{Tone::text, Tone::text_hover, Tone::text_pressed, Tone::text_hover_pressed,
                       Tone::text_focus};

// Note of a royal box: the flat one whose place it took.
struct InPlaceOf {
    // Kept alive here, as the control itself holds the royal box meanwhile.
    StyleBoxPtr flat;
};

// Note of a flat box that was adapted to a look.
struct Adapted {
    BoxShape own;         // as its screen made it
    Colour fill, border;  // as they were set here
    const Look* look;
};

// Extra of a control whose text colours were adapted: as it chose them, and as they were set here.
struct AdaptedTones {
    std::map<Tone, std::pair<Colour, Colour>> tones;
};

bool is_lobby_panel(const StyleBox& box) {
    const auto* adapted = std::any_cast<Adapted>(&box.note);
    // An adapted box no longer has the lobby's colours, so its own shape is asked.
    const BoxShape& shape = adapted ? adapted->own : box->shape;
    return shape.fill.near(LobbyUi::PANEL) && shape.border.near(LobbyUi::GOLD_DIM) &&
           shape.radius[0] == 8;
}

}  // namespace

UiRoyal::UiRoyal(UiStyle& style, Engine& engine) : style_(style), engine_(engine) {
    engine.tree.provide(*this);
    engine.tree.node_added(Node::CONTROL).connect(*this, [this](Node& node) {
        // Only the first control of a batch asks for the call. Being deferred, it also sees styles
        // that are set right after a control was added.
        if (waiting_.empty()) engine_.schedule.defer(*this, [this] { restyle_waiting(); });
        waiting_.emplace_back(static_cast<Control&>(node));
    });
    style.look_changed.connect(*this, [this] { restyle_tree(engine_.tree.root()); });
}

void UiRoyal::restyle_waiting() {
    // The list is emptied before the work, so controls added meanwhile start a new batch with a
    // call of its own. Some may have gone or left the tree since they were noted.
    for (const auto& control : std::exchange(waiting_, {}))
        if (control && control->in_tree()) restyle(*control);
}

void UiRoyal::restyle_tree(Node& root) {
    if (root.kinds() & Node::CONTROL) restyle(static_cast<Control&>(root));
    for (const auto& child : root.children()) restyle_tree(*child);
}

void UiRoyal::restyle(Control& control) {
    // Only what the control has set itself; the rest is not touched here.
    for (const Box slot : BOXES)
        if (control.has_own_style(slot)) restyle(control, slot);
    for (const Tone tone : TONES)
        if (control.has_own_style(tone)) restyle(control, tone);
}

void UiRoyal::restyle(Control& control, Box slot) {
    const StyleBoxPtr box = control.style(slot);
    if (const auto* replaced = std::any_cast<InPlaceOf>(&box->note)) {
        // Back to the very box that was replaced; under a royal look the control is done already.
        if (!style_.royal()) control.set_style(slot, replaced->flat);
        return;
    }
    if (const auto* built = std::any_cast<BuiltBox>(&box->note)) {
        // Built from a recipe for another look: it is made again from the same recipe, and if the
        // style has no box for it the old one stays.
        if (built->look == &style_.look()) return;
        if (const auto again = style_.box(built->recipe)) control.set_style(slot, again);
        return;
    }
    if ((*box)->kind != StyleBox::Kind::flat) return;

    const auto* wanted = std::any_cast<Recipe>(&box->note);
    const Recipe lobby_panel = WindowBox{0.92f, 12};
    // A flat panel without a recipe that has the lobby's colours is treated as a window box.
    if (!wanted && slot == Box::panel && control.widget() == Widget::panel && is_lobby_panel(*box))
        wanted = &lobby_panel;
    if (!wanted || !style_.royal()) return adapt_flat(*box);
    const auto better = style_.box(*wanted);
    // The flat box lends its margins and shape to the new one. The note then leads the next run
    // into the first branch above, where the flat one can return.
    better->edit().margins = (*box)->margins;
    better->edit().shape = (*box)->shape;
    better->note = InPlaceOf{box};
    control.set_style(slot, better);
}

void UiRoyal::restyle(Control& control, Tone tone) {
    auto* adapted = control.extra<AdaptedTones>();
    const Colour now = control.style(tone);
    Colour own = now;
    // If the colour is still the one set here, the control's first choice is the start; any other
    // colour was chosen since and counts as its own. So red shown as pink goes on from red, but
    // green set over the pink goes on from green.
    if (adapted && adapted->tones.contains(tone))
        if (const auto& [chosen, set] = adapted->tones[tone]; set == now) own = chosen;
    const Colour wanted = style_.look().adapted_text(own);
    if (wanted == now) return;
    if (!adapted) adapted = &control.set_extra(AdaptedTones{});
    adapted->tones[tone] = {own, wanted};
    control.set_style(tone, wanted);
}

void UiRoyal::adapt_flat(StyleBox& box) {
    const Look& look = style_.look();
    const auto* last = std::any_cast<Adapted>(&box.note);
    const BoxShape now = box->shape;
    BoxShape own = now;
    if (last) {
        const bool filled = now.fill != last->fill, framed = now.border != last->border;
        // Also ends the work on a box that several controls share: the second visit finds it
        // adapted to this look.
        if (!filled && !framed && last->look == &look) return;
        own = last->own;  // but for what its screen has changed since
        // Fill and border are judged apart: if only the border was changed since, the new border
        // counts, but the fill still comes from `own`.
        if (filled) own.fill = now.fill;
        if (framed) own.border = now.border;
    }
    const BoxShape shape = look.adapted(own);
    if (shape == now) return;
    // Holds both the original and the colours set, which the next run needs to tell a screen's
    // change from its own.
    box.note = Adapted{own, shape.fill, shape.border, &look};
    box.edit().shape = shape;
}

}  // namespace kv
