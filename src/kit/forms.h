#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/node.h"
#include "engine/ui/phrase.h"
#include "kit/amount_picker.h"

// Questions to the player, each on a darkened screen above the module that `from` belongs to. An
// answer comes once at most, and never after `from` is gone. Whoever keeps the frame, as a `Ref`,
// can close it when the question no longer matters.
namespace kv {

class ModalFrame;

struct Question {
    Phrase text;
    int seconds = 0;  // until the answer is no; 0: there is time
    Phrase yes = "Да", no = "Нет";
    Phrase title;  // also gives it a close button
};
ModalFrame& ask_yes_no(Node& from, Question question, std::function<void(bool)> on_answer);
ModalFrame& confirm(Node& from, Phrase text, std::function<void()> on_yes);

struct FormField {
    Phrase label;
    std::int64_t value = 1;
    std::int64_t max = AmountPicker::NO_END;
};
ModalFrame& number_form(Node& from, Phrase title, const std::vector<FormField>& fields,
                        std::function<void(const std::vector<std::int64_t>&)> on_done,
                        Phrase ok_text = "OK");

struct TextQuestion {
    Phrase title;
    std::string placeholder;
    std::string start;
    std::size_t max_length = 32;
    bool allow_empty = false;
    std::function<std::string(const std::string&)> check = {};  // says what is wrong with a text
};
ModalFrame& ask_text(Node& from, TextQuestion question,
                     std::function<void(const std::string&)> on_done);

}  // namespace kv
