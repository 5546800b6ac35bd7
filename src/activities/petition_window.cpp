/*
 * Lets the player write a petition to the administrators, choose its type and send it, cancel one
 * or ask which of them are in the game. The type is kept as an index in type_, which the buttons
 * set and send() puts into the message. report() opens the same window from elsewhere, with the
 * type and text filled in, and leaves the sending to the player.
 */
#include "activities/petition_window.h"

#include "activities/petition_messages.h"
#include "engine/base/text.h"
#include "engine/ui/text_area.h"
#include "kit/palette.h"
#include "kit/widgets.h"
#include "net/net.h"

namespace kv {
namespace {

// Both the limit of the text field and the total in the counter.
constexpr std::size_t PETITION_MAX = 255;  // characters

// The server knows them by their places.
constexpr const char* PETITION_TYPES[]{"Застрял",        "Восстановление", "Ошибка",
                                       "Квест",          "Нарушитель",     "Предложение",
                                       "Вопрос по игре", "Работа сервера", "Другое"};
// Places in the list above, counted from 0. They have to move with their entries.
constexpr int VIOLATOR = 4, OTHER = 8;

}  // namespace

PetitionWindow::PetitionWindow() : WindowModule("Петиция") {
    window.set_min_size({760, 0});
    Column& body = window.body;
    body.make<Paragraph>(
        "Опишите проблему - сообщение получат администраторы в игре. Ответ придёт в чат или "
        "личным сообщением.",
        18, DIM);

    auto& types = body.make<Grid>(3);
    const auto one_of_them = std::make_shared<ButtonGroup>();
    for (const char* type : PETITION_TYPES) {
        // The size is taken before the button is added, so it equals the button's own place: 0 for
        // the first.
        auto& button = expand(types.make<PushButton>(
            type, [this, i = types_.size()] { type_ = static_cast<int>(i); }));
        button.set_group(one_of_them);
        types_.push_back(&button);
    }
    // Sets the index and lights the button together, so that the two agree from the start.
    types_[type_ = OTHER]->set_on(true);

    text_ = &body.make<TextArea>("Текст петиции");
    text_->set_min_size({0, 180});
    text_->set_limit(PETITION_MAX);
    text_->changed.connect(*this, &PetitionWindow::show_length);

    auto& buttons = body.make<Row>();
    length_ = &expand(buttons.make<Label>("", 18, DIM));
    // The service is looked up at the press, not while the window is being built.
    const auto net = [this]() -> Net& { return service<Net>(); };
    buttons.make<PushButton>("GM в игре", [net] { net().send(GmListRequest{}); });
    buttons.make<PushButton>("Отменить петицию", [net] { net().send(PetitionCancel{}); });
    buttons.make<PushButton>("Отправить", [this] { send(); });
    show_length();
}

void PetitionWindow::ready() { register_window("petition"); }

// Replaces whatever text and type were there before.
void PetitionWindow::report(const std::string& text) {
    types_[type_ = VIOLATOR]->set_on(true);
    text_->set_text(text);
    show_length();
    open();
}

void PetitionWindow::show_length() {
    length_->set_text("%d / %d", text::length(text_->text()), PETITION_MAX);
}

void PetitionWindow::send() {
    const std::string text = text::trim(text_->text());
    auto& net = service<Net>();
    // Text of nothing but spaces is not sent. Without a game the window also stays open and keeps
    // the text, so nothing written is lost.
    if (text.empty() || !net.game()) return;
    net.send(PetitionSend{text, type_});
    // The text is cleared after sending, but the chosen type stays for the next petition.
    text_->set_text("");
    show_length();
    close();
}

}  // namespace kv
