#include "core/device.h"

#include "engine/base/log.h"
#include "engine/engine.h"

namespace kv {

void Device::note(const std::string& text) {
    log::print("[device] {}", text);
    if (is_main_thread()) return noted.emit(text);
    engine_.schedule.defer(*this, [this, text] { noted.emit(text); });
}

}  // namespace kv
