#pragma once

#include <string>

#include "engine/base/tree.h"
#include "faces/sound.h"

namespace kv {

// Something has happened that can be heard, by its name in the content's index: "sys_siege_start".
inline void play_event(const Node& from, const std::string& name) {
    if (auto* sounds = from.tree().find_service<SoundBoard>()) sounds->play_event(name);
}

}  // namespace kv
