#include "kit/awaited.h"

#include <utility>

#include "engine/base/tree.h"
#include "engine/ui/control.h"

namespace kv {

void Awaited::ask(int what) { asked_[what] = {place_.tree().clock().awake_ms(), !place_.shown()}; }

// The server leaves some requests unanswered, and answers others twice.
bool Awaited::take(int what) {
    constexpr int PATIENCE_MS = 10'000;
    const auto asked = asked_.find(what);
    const std::int64_t now = place_.tree().clock().awake_ms();
    if (asked == asked_.end() || now - asked->second.asked_ms >= PATIENCE_MS) return true;
    return std::exchange(asked->second.called, false) || place_.shown();
}

}  // namespace kv
