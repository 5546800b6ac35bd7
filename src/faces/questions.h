#pragma once

#include <functional>

#include "engine/ui/phrase.h"

namespace kv {

// Module "64_dialogs": what other players ask, one after the other.
struct QuestionsFace {
    // Answers exactly once, with "no" when the player lets the time pass. 0 seconds: he has time.
    virtual void ask(Phrase text, int seconds, std::function<void(bool)> on_answer,
                     Phrase title = {}) = 0;

protected:
    ~QuestionsFace() = default;
};

}  // namespace kv
