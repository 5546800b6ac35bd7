/*
 * Lays a dark sheet over a screen with a centred box for a question, and a variant with a title
 * bar. Entering takes the keyboard focus away and lifts the frame, and leaving lowers it again.
 */
#include "kit/modal.h"

#include <ranges>

#include "engine/ui/ui.h"
#include "kit/module.h"

namespace kv {

ModalFrame::ModalFrame(float width)
    : ColourRect(BLACK.with_alpha(0.45f)), box(make<Sheet>().make<Column>(12.0f)) {
    fill_parent();
    catches = Catch::stop;
    // The initialiser made the box inside a Sheet, so the cast holds.
    auto& sheet = static_cast<Sheet&>(*box.parent());
    sheet.dock({0.5f, 0.5f});
    sheet.set_min_size({width, 0});
}

void ModalFrame::enter() {
    ui().input.focus(nullptr);  // nobody types into what it covers
    lift_module(*this);
}

void ModalFrame::exit() { lower_module(*this); }

void ModalFrame::close() {
    // Hidden first, so open_question passes it over even while it is still among the children.
    set_visible(false);
    free();
}

ModalFrame* open_question(const Node& screen) {
    // Goes from the last child back, so the latest shown question wins.
    for (const auto& child : screen.children() | std::views::reverse)
        if (auto* modal = dynamic_cast<ModalFrame*>(child.get()); modal && modal->shown())
            return modal;
    return nullptr;
}

ModalWindow::ModalWindow(Phrase title, float width)
    : ModalFrame(width), bar(box.make<TitleBar>(std::move(title))) {
    bar.close.pressed.connect(*this, [this] {
        // Listeners of closed find the window hidden already.
        close();
        closed.emit();
    });
}

}  // namespace kv
