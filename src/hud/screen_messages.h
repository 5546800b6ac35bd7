#pragma once

#include <array>

#include "engine/ui/tween.h"
#include "faces/screen_messages.h"
#include "kit/module.h"

namespace kv {

class Label;
struct ScreenMessage;

// Large texts that the server, or the game itself, puts on the screen for a
// while.
class ScreenMessages : public Module, public ScreenMessagesFace {
public:
    void show_message(const std::string& text, std::int32_t place, int ms, bool small) override;

    void ready() override;

private:
    void take(const ScreenMessage& message);
    void place(std::size_t at);

    static constexpr std::size_t PLACES = 9;
    std::array<Ref<Label>, PLACES> shown_;  // by place; 0 is for all that there are not
};

}  // namespace kv
