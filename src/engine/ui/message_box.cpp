/*
 * Builds a dialog with a title, a wrapped text and one or two answers, where yes is reported by a
 * signal and no dismisses it.
 */
#include "engine/ui/message_box.h"

#include "engine/ui/button.h"
#include "engine/ui/label.h"

namespace kv {

MessageBox::MessageBox(std::string title, std::string text, std::string yes, std::string no)
    : panel_(sheet_.make<Panel>()) {
    panel_.dock({0.5f, 0.5f});
    panel_.set_min_size({560, 200});
    auto& column = panel_.make<Column>(16);
    auto& heading = column.make<Label>(std::move(title));
    heading.set_style(Type::face, Face::title);
    heading.set_align(Align::centre);
    expand(column.make<Paragraph>(std::move(text)), 0, 1).set_align(Align::centre);

    auto& answers = column.make<Row>(16, Align::centre);
    constexpr Vec2 LEAST{160, 0};
    answers.make<Button>(std::move(yes), [this] { accept(); }).set_min_size(LEAST);
    // An empty text for no leaves this button out, which suits a plain notice.
    if (!no.empty()) answers.make<Button>(std::move(no), [this] { dismiss(); }).set_min_size(LEAST);
}

void MessageBox::accept() {
    // The box is given up before listeners hear of the answer.
    free();
    accepted.emit();
}

}  // namespace kv
