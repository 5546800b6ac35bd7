#include "engine/ui/message_box.h"

#include "engine/ui/button.h"
#include "engine/ui/label.h"

namespace kv {

MessageBox::MessageBox(std::string title, std::string text, std::string yes, std::string no)
    : panel_(sheet_.make<Panel>()) {
    panel_.dock({0.5f, 0.5f});
    panel_.set_min_size({560, 200});
    auto& column = panel_.make<Column>(16.0f);
    auto& heading = column.make<Label>(std::move(title));
    heading.set_style(Type::face, Face::title);
    heading.set_align(Align::centre);
    auto& message = expand(column.make<Label>(std::move(text)), 0, 1);
    message.set_wrap(true);
    message.set_align(Align::centre);
    auto& answers = column.make<Row>(16.0f, Align::centre);
    add_answer(answers, std::move(yes), accepted);
    if (!no.empty()) add_answer(answers, std::move(no), cancelled);
}

void MessageBox::add_answer(Control& row, std::string text, const Signal<>& answer) {
    auto& button = row.make<Button>(std::move(text));
    button.set_min_size({160, 0});
    button.pressed.connect(*this, [this, &answer] {
        free();
        answer.emit();
    });
}

void MessageBox::dismiss() {
    free();
    cancelled.emit();
}

}  // namespace kv
