/*
 * Builds the modal questions of the game: yes or no, numbers, and a line of text. Each function
 * finds where the form belongs, wraps the caller's answer so that it is dropped once the caller is
 * gone, and makes the form there. The form closes itself before it answers, so the answer may open
 * another form. Cancelling a number or text form calls nothing, while leaving a yes-or-no question
 * counts as a no.
 */
#include "kit/forms.h"

#include <utility>

#include "core/power.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "engine/platform/process.h"
#include "kit/fitting_area.h"
#include "kit/modal.h"
#include "kit/module.h"
#include "kit/palette.h"
#include "kit/widgets.h"

namespace kv {
namespace {

// The module; outside of the world the whole screen.
Node& place_for(Node& from) {
    // Without a module, climbs for as long as the parent is a Control and takes the topmost one.
    // At the root the parent is null, the cast gives null, and the climb ends.
    if (Module* module = module_of(from)) return *module;
    Node* top = &from;
    while (dynamic_cast<Control*>(top->parent())) top = top->parent();
    return *top;
}

// The form hangs from the module or the screen, not from the node that asked, so it can outlive
// that node. An answer that refers to the node would then reach into freed memory; the Ref is
// checked first.
template <class... A>
std::function<void(A...)> while_alive(const Node& from, std::function<void(A...)> answer) {
    return [from = Ref<const Node>(from), answer = std::move(answer)](A... values) {
        if (from) answer(values...);
    };
}

void add_buttons(ModalFrame& form, Phrase ok_text, std::function<void()> on_ok) {
    auto& row = form.box.make<Row>(10.0f, Align::end);
    row.make<PushButton>(
        "Отмена", [&form] { form.close(); }, Vec2(150, 56));
    row.make<PushButton>(std::move(ok_text), std::move(on_ok), Vec2(170, 56));
}

// --- yes or no ---

class YesNoForm : public ModalFrame {
public:
    // The whole question is moved in, and its parts are moved on one by one. A closing cross
    // exists only with a title, and the long text scrolls beyond half of the screen's height.
    YesNoForm(Question question, std::function<void(bool)> on_answer)
        : ModalFrame(600), on_answer_(std::move(on_answer)), seconds_(question.seconds) {
        if (!question.title.empty())
            box.make<TitleBar>(std::move(question.title)).close.pressed.connect(*this, [this] {
                answer(false);
            });
        box.make<FittingArea>(0.5f)
            .make<Paragraph>(std::move(question.text), 22, TEXT)
            .set_align(Align::centre);
        countdown_ = &box.make<Label>("", 18, DIM);
        countdown_->set_align(Align::centre);
        countdown_->set_visible(seconds_ > 0);
        auto& answers = box.make<Row>(24.0f, Align::centre);
        for (const bool yes : {true, false})
            answers.make<PushButton>(
                yes ? question.yes : question.no, [this, yes] { answer(yes); }, Vec2(200, 64), 22);
    }

    void ready() override {
        // Without a time limit there is no timer, and the label stays hidden.
        if (seconds_ <= 0) return;
        show_seconds();
        every(1, [this] {
            if (service<Power>().world.covered) return;  // nobody sees the question
            // From 3 the label goes to 2, 1 and 0, and at 0 the answer is no. Seconds in which the
            // world is covered don't count.
            --seconds_;
            show_seconds();
            if (seconds_ == 0) answer(false);
        });
    }

    void dismiss() override { answer(false); }

private:
    void show_seconds() { countdown_->set_text("%d с", seconds_); }

    // Several ways lead here: two buttons, the cross, dismiss() and the timer. Taking the function
    // out first means that only the first of them answers, even if a second comes while the form
    // is closing. It also keeps the function in a local, apart from the form.
    void answer(bool yes) {
        const auto on_answer = std::exchange(on_answer_, {});
        if (!on_answer) return;
        close();
        on_answer(yes);
    }

    std::function<void(bool)> on_answer_;
    int seconds_;
    Label* countdown_;
};

// --- numbers ---

class NumberForm : public ModalFrame {
public:
    using Done = std::function<void(const std::vector<std::int64_t>&)>;
    // Static, so the numbers behind the list last as long as the program, whoever keeps the list.
    static constexpr std::initializer_list<int> STEPS{1, 10};

    NumberForm(Phrase title, const std::vector<FormField>& fields, Done on_done, Phrase ok_text)
        : ModalFrame(640), on_done_(std::move(on_done)) {
        box.make<Paragraph>(std::move(title), 22, GOLD);
        for (const FormField& field : fields) {
            auto& row = box.make<Row>(6);
            row.make<Label>(field.label, 18, DIM).set_min_size({110, 0});
            // The pickers belong to the row; these pointers only remember them in the order of the
            // fields.
            amounts_.push_back(&row.make<AmountPicker>(field.value, field.max, STEPS));
        }
        add_buttons(*this, std::move(ok_text), [this] { finish(); });
    }

    // Whoever has keys types at once, and Enter ends it. On phones a tap on a field opens a keypad,
    // whose OK is meant for that field alone.
    void ready() override {
        if (service<Process>().keyboard().present) return;
        for (const AmountPicker* amount : amounts_)
            amount->field().submitted.connect(*this, [this] { finish(); });
        amounts_.front()->field().grab_focus();
    }

private:
    // The values come in the order of the fields. They are read before close(), while the pickers
    // are sure to exist.
    void finish() {
        std::vector<std::int64_t> values;
        for (const AmountPicker* amount : amounts_) values.push_back(amount->value());
        close();
        on_done_(values);
    }

    const Done on_done_;
    std::vector<AmountPicker*> amounts_;
};

// --- a text ---

class TextForm : public ModalWindow {
public:
    using Done = std::function<void(const std::string&)>;

    // Only the title is moved out for the base class, then the rest goes to question_. That member
    // must stay declared before field_, whose placeholder is read from it.
    TextForm(TextQuestion question, Done on_done)
        : ModalWindow(std::move(question.title), 640),
          question_(std::move(question)),
          on_done_(std::move(on_done)),
          field_(box.make<TextField>(question_.placeholder)),
          error_(box.make<Paragraph>("", 18, Colour::hex(0xff7a6a))) {
        field_.set_min_size({0, 60});
        field_.set_style(Measure::font_size, 22);
        field_.set_limit(question_.max_length);
        // The first text is set before changed is connected, so it doesn't run that handler.
        field_.set_text(question_.start);
        field_.changed.connect(*this, [this] { error_.set_visible(false); });
        field_.submitted.connect(*this, [this] { finish(); });
        error_.set_visible(false);
        add_buttons(*this, "OK", [this] { finish(); });
    }

    void ready() override { field_.grab_focus(); }

private:
    // An empty text that isn't allowed closes the form like a cancel, without a check or an
    // answer. A text that fails the check keeps the form open, with the error shown until the next
    // change. So "  " is trimmed to "" and either answers with "" or just closes, by allow_empty.
    void finish() {
        const std::string text = text::trim(field_.text());
        const bool counts = !text.empty() || question_.allow_empty;
        // check is optional; without it every text that counts is accepted.
        const std::string error = counts && question_.check ? question_.check(text) : "";
        if (!error.empty()) {
            error_.set_text(error);
            error_.set_visible(true);
            return field_.grab_focus();
        }
        close();
        // on_done_ is read after close(), so the form must outlast that call.
        if (counts) on_done_(text);
    }

    const TextQuestion question_;
    const Done on_done_;
    TextField& field_;
    Label& error_;
};

}  // namespace

ModalFrame& ask_yes_no(Node& from, Question question, std::function<void(bool)> on_answer) {
    return place_for(from).make<YesNoForm>(std::move(question),
                                           while_alive(from, std::move(on_answer)));
}

ModalFrame& confirm(Node& from, Phrase text, std::function<void()> on_yes) {
    // A no, a cross or a timeout ends in silence here: the caller hears only of a yes.
    return ask_yes_no(from, {.text = std::move(text)}, [on_yes = std::move(on_yes)](bool yes) {
        if (yes) on_yes();
    });
}

ModalFrame& number_form(Node& from, Phrase title, const std::vector<FormField>& fields,
                        std::function<void(const std::vector<std::int64_t>&)> on_done,
                        Phrase ok_text) {
    return place_for(from).make<NumberForm>(
        std::move(title), fields, while_alive(from, std::move(on_done)), std::move(ok_text));
}

ModalFrame& ask_text(Node& from, TextQuestion question,
                     std::function<void(const std::string&)> on_done) {
    return place_for(from).make<TextForm>(std::move(question),
                                          while_alive(from, std::move(on_done)));
}

}  // namespace kv
