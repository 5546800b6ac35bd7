#include "kit/awaited.h"

#include "engine/base/tree.h"
#include "engine/ui/control.h"

namespace kv {

// The server leaves some requests unanswered.
bool Awaited::late() const {
    constexpr int PATIENCE_MS = 10'000;
    return place_.tree().clock().awake_ms() - asked_ms_ >= PATIENCE_MS;
}

void Awaited::ask() {
    due_ = late() ? 1 : due_ + 1;
    asked_ms_ = place_.tree().clock().awake_ms();
    called_ = !place_.shown();
}

bool Awaited::take() {
    const bool asked = due_ > 0 && !late();
    due_ = asked ? due_ - 1 : 0;
    return !asked || called_ || place_.shown();
}

}  // namespace kv
