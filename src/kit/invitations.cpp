/*
 * Passes a question to the module that asks them one after another, or asks it directly with
 * ask_yes_no() where there is no such module.
 */
#include "kit/invitations.h"

#include <utility>

#include "faces/questions.h"
#include "kit/module.h"

namespace kv {

void ask_in_turn(Node& from, Question question, std::function<void(bool)> on_answer) {
    if (auto* questions = module<QuestionsFace>(from))
        questions->ask(question.text, question.seconds, std::move(on_answer), question.title);
    else
        ask_yes_no(from, std::move(question), std::move(on_answer));
}

}  // namespace kv
