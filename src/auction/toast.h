#pragma once

#include "engine/ui/button.h"
#include "kit/palette.h"

namespace kv {

// News of the auction near the top of the screen, also while its window is closed.
class AuctionToast : public Button {
public:
    AuctionToast();
    // What a press does; without it the toast only goes away.
    void show(Phrase text, std::function<void()> when_pressed = {});

private:
    Task task_;
    Timer end_;
};

}  // namespace kv
