#pragma once

#include <functional>
#include <string_view>

#include "engine/ui/phrase.h"

namespace kv {

// What other players ask, one after the other.
struct QuestionsFace {
    static constexpr std::string_view MODULE = "64_dialogs";

    // Answers exactly once, with "no" when the player lets the time pass. 0 seconds: he has time.
    virtual void ask(Phrase text, int seconds, std::function<void(bool)> on_answer,
                     Phrase title = {}) = 0;

protected:
    ~QuestionsFace() = default;
};

}  // namespace kv
