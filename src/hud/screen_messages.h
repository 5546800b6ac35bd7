#pragma once

#include <array>
#include <vector>

#include "engine/ui/tween.h"
#include "faces/screen_messages.h"
#include "kit/module.h"
#include "net/world_messages.h"

namespace kv {

class Label;

// Large texts that the server, or the game itself, puts on the screen for a
// while.
class ScreenMessages : public Module, public ScreenMessagesFace {
public:
    void show_message(const std::string& text, std::int32_t place, int ms, bool small) override;

    void ready() override;

private:
    void take(const ScreenMessage& message);
    void show_unseen();

    static constexpr std::size_t PLACES = 9;
    std::array<Ref<Label>, PLACES> shown_;  // by place; 0 is for all that there are not
    std::vector<ScreenMessage> unseen_;     // they have come while the world loads
};

}  // namespace kv
