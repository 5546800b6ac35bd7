#pragma once

#include <string_view>

#include "engine/base/signal.h"

namespace kv {

// The arrow that shows the way to a quest.
struct QuestPointer {
    static constexpr std::string_view MODULE = "04_effects";

    virtual bool has_quest_arrow() const = 0;  // the server has given a way, shown or not
    virtual void clear_quest_arrow() = 0;
    Signal<> quest_changed;

protected:
    ~QuestPointer() = default;
};

}  // namespace kv
